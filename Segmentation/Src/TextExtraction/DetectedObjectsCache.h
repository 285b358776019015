#pragma once

namespace Folian {

// What networks saw on the page, kept while analyses are running.
void CreateDetectedObjectsCache();
void DestroyDetectedObjectsCache();

}
