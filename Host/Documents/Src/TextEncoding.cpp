#include "TextEncoding.h"

#include "HocrTitle.h"

#include <algorithm>
#include <cerrno>
#include <iconv.h>

namespace Scrivo {

namespace {

constexpr size_t MaxDeclarationsSize = 1024; // bytes, from the start of the document

// The value behind `name=`, with or without quotation marks; empty without the name.
std::string findValue(std::string_view text, std::string_view name) {
    const size_t found = text.find(name);
    if (found == std::string_view::npos)
        return {};
    text.remove_prefix(found + name.size());
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n='\""), text.size()));
    return std::string(text.substr(0, text.find_first_of(" \t\r\n;'\"/>?")));
}

std::string findEncoding(std::string_view document) {
    if (document.starts_with("\xFE\xFF") || document.starts_with("\xFF\xFE"))
        return "UTF-16";
    if (document.starts_with("\xEF\xBB\xBF"))
        return {};
    const std::string_view start = document.substr(0, MaxDeclarationsSize);
    if (start.starts_with("<?xml")) {
        const std::string encoding = findValue(start.substr(0, start.find("?>")), "encoding");
        if (!encoding.empty())
            return encoding;
    }
    const size_t meta = start.find("<meta");
    return meta == std::string_view::npos ? std::string() : findValue(start.substr(meta), "charset");
}

bool isUtf8(std::string encoding) {
    std::transform(encoding.begin(), encoding.end(), encoding.begin(),
        [](char letter) { return 'a' <= letter && letter <= 'z' ? static_cast<char>(letter - 'a' + 'A') : letter; });
    return encoding.empty() || encoding == "UTF-8" || encoding == "UTF8" || encoding == "US-ASCII";
}

class CConverter {
public:
    explicit CConverter(const std::string& encoding) : handle(iconv_open("UTF-8", encoding.c_str())) {
        if (handle == reinterpret_cast<iconv_t>(-1))
            throw CReason{"unknown encoding \"" + encoding + "\""};
    }
    CConverter(const CConverter&) = delete;
    CConverter& operator=(const CConverter&) = delete;
    ~CConverter() { iconv_close(handle); }

    std::string Convert(std::string_view text) const {
        std::string result;
        char* source = const_cast<char*>(text.data());
        size_t sourceSize = text.size();
        while (sourceSize > 0) {
            char buffer[4096];
            char* target = buffer;
            size_t targetSize = sizeof(buffer);
            if (iconv(handle, &source, &sourceSize, &target, &targetSize) == static_cast<size_t>(-1) && errno != E2BIG)
                throw CReason{"text that is not in the encoding of the document"};
            result.append(buffer, target);
        }
        return result;
    }

private:
    const iconv_t handle;
};

}

std::string ConvertToUtf8(std::string_view document) {
    const std::string encoding = findEncoding(document);
    return isUtf8(encoding) ? std::string(document) : CConverter(encoding).Convert(document);
}

}
