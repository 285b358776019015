#include "Errors.h"
#include "MemoryManagers.h"
#include "StaticPart.h"
#include "UnicodeStr.h"
#include <atomic>
#include <cstdio>
#include <cstdlib>

namespace Kst {

namespace {

constinit std::atomic<void (*)(const CUnicodeString&)> traceFunction = nullptr;

const char* withoutFolders(const char* path) {
    const char* name = path;
    for (; *path != 0; path++) {
        if (*path == '/' || *path == '\\')
            name = path + 1;
    }
    return name;
}

}

constinit const CMessage ERR_BAD_ARCHIVE(u"ERR_BAD_ARCHIVE");

CException::CException(const char* source, int line) : source(source), line(line) {
}

CException::~CException() = default;

CUnicodeString CException::GetText() const {
    if (source.IsEmpty())
        return u"The operation was not completed.";
    return CUnicodeString(u"Internal error: %0, line %1.").SubstParam(source, UnicodeStr(line));
}

void CException::Report() const {
    Trace(GetText());
}

CCheckException::CCheckException(
    const CMessage& message, const CUnicodeString& text1, const CUnicodeString& text2, const CUnicodeString& text3)
    : id(message.GetId()), params{text1, text2, text3} {
}

const CUnicodeString& CCheckException::GetParam(int index) const {
    Check(index >= 0 && index < 3);
    return params[index];
}

CUnicodeString CCheckException::GetText() const {
    CUnicodeString text = id;
    const char16_t* separator = u": ";
    for (const CUnicodeString& param : params) {
        if (param.IsEmpty())
            continue;
        text += separator;
        text += param;
        separator = u", ";
    }
    return text;
}

CUnicodeString CMemoryException::GetText() const {
    return u"Out of memory.";
}

void GenerateInternalError(const char* source, int line) {
    CException* const exception = new CException(source, line);
    if (GetOpenStaticPart() != 0) {
        exception->Report();
        std::abort();
    }
    throw exception;
}

void GenerateInternalError(const std::source_location place) {
    GenerateInternalError(withoutFolders(place.file_name()), static_cast<int>(place.line()));
}

void GenerateCheck(
    const CMessage& message, const CUnicodeString& text1, const CUnicodeString& text2, const CUnicodeString& text3) {
    throw new CCheckException(message, text1, text2, text3);
}

void Trace(const CUnicodeString& text) {
    if (const auto function = traceFunction.load()) {
        function(text);
        return;
    }
    // One call, so that lines of several threads do not mix.
    const std::string line = CUtfConverter::ToUtf8(text) + '\n';
    std::fwrite(line.data(), 1, line.size(), stderr);
}

void SetTraceFunction(void (*function)(const CUnicodeString&)) {
    traceFunction = function;
}

}
