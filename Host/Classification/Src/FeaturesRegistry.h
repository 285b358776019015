#pragma once

namespace Folian {

// Changes with every feature that is registered or withdrawn.
int GetFeaturesRegistryRevision();

}
