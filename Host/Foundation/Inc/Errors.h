#pragma once

#include "UnicodeString.h"
#include <cstddef>
#include <source_location>

namespace Kst {

// Exceptions are thrown by pointer, and whoever catches one deletes it:
//
//     try {
//         Analyze(page);
//     } catch (Kst::CUserException* exception) {
//         exception->Report();
//         delete exception;
//     }
//
// An internal error, that is a broken invariant, is thrown as this class itself. Exceptions live on the C runtime heap,
// whatever memory manager is current, and so outlive every private heap.
class CException {
public:
    CException() = default;
    CException(const char* source, int line);
    virtual ~CException();

    // The place where the internal error was noticed; "" and 0 for other errors.
    const CUnicodeString& GetSource() const { return source; }
    int GetLine() const { return line; }

    virtual CUnicodeString GetText() const;
    // Traces the text.
    void Report() const;

    static void* operator new(std::size_t size);
    static void operator delete(void* exception) noexcept;

private:
    CUnicodeString source;
    int line = 0;
};

// A failure that is expected to happen to users: bad data, a cancelled operation.
class CUserException : public CException {};

class CMemoryException : public CException {
public:
    CUnicodeString GetText() const override;
};

// The identifier of a message that users may see. The id is a literal.
class CMessage {
public:
    explicit constexpr CMessage(const char16_t* id) : id(id) {}

    CUnicodeString GetId() const { return id; }

private:
    const char16_t* id;
};

// A failure with a message of its own, thrown by GenerateCheck.
class CCheckException : public CUserException {
public:
    CCheckException(
        const CMessage& message, const CUnicodeString& text1, const CUnicodeString& text2, const CUnicodeString& text3);

    const CUnicodeString& GetMessageId() const { return id; }
    // The texts given with the message, by index 0 to 2.
    const CUnicodeString& GetParam(int index) const;

    CUnicodeString GetText() const override;

private:
    CUnicodeString id;
    CUnicodeString params[3];
};

// Broken or foreign data in an archive. The first text names the archive.
extern const CMessage ERR_BAD_ARCHIVE;

// While static objects of a module are being built or destroyed, an internal error ends the process: no exception may
// leave an initialiser.
[[noreturn]] void GenerateInternalError(const char* source, int line);
[[noreturn]] void GenerateInternalError(std::source_location place);

[[noreturn]] void GenerateCheck(const CMessage& message, const CUnicodeString& text1, const CUnicodeString& text2 = {},
    const CUnicodeString& text3 = {});

// The test of an invariant: an internal error that names the caller's file and line when it does not hold.
inline void Check(bool condition, const std::source_location place = std::source_location::current()) {
    if (!condition)
        GenerateInternalError(place);
}

// Writes a line to the standard error stream, or hands the text to the function that was set.
void Trace(const CUnicodeString& text);
void SetTraceFunction(void (*function)(const CUnicodeString&)); // null: the standard error stream again

}
