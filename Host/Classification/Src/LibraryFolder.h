#pragma once

#include <filesystem>

namespace Folian {

// The folder in which the file of the host library lies.
std::filesystem::path GetLibraryFolder();

}
