#include "LibraryFolder.h"

#include <string>

#ifdef _WIN32
#include <windows.h>
extern "C" IMAGE_DOS_HEADER __ImageBase; // of this library
#else
#include <dlfcn.h>
#endif

namespace Folian {

#ifdef _WIN32

std::filesystem::path GetLibraryFolder() {
    std::wstring path(32768, L'\0');
    const DWORD length =
        GetModuleFileNameW(reinterpret_cast<HMODULE>(&__ImageBase), path.data(), static_cast<DWORD>(path.size()));
    path.resize(length);
    return std::filesystem::path(path).parent_path();
}

#else

std::filesystem::path GetLibraryFolder() {
    static const char mark = 0; // an address in this library
    Dl_info info;
    if (dladdr(&mark, &info) == 0 || info.dli_fname == nullptr)
        return {};
    return std::filesystem::path(info.dli_fname).parent_path();
}

#endif

}
