/*
 * Provokes failures inside lambdas, lets Support::Catch hand back the exception, or null if
 * nothing was thrown, and then reads its source, line and texts. The later tests follow an error
 * to its outlet: a trace function, stderr when none is set, or the end of the process. The trace
 * function is global state, so a test that sets it has to put nullptr back.
 */
#include "Support/Exceptions.h"
#include <Errors.h>
#include <gtest/gtest.h>
#include <MemoryManagers.h>
#include <Module.h>

using namespace Kst;

namespace {

// Kept outside the test because the trace function is a lambda without captures.
CUnicodeString tracedText;

}

TEST(Errors, CheckNamesTheCallersFileAndLine) {
    EXPECT_EQ(Support::Catch([] { Check(true); }), nullptr);
    // Holds only while the failing Check stays on the very next line.
    const int line = __LINE__ + 1;
    const auto exception = Support::Catch([] { Check(false); });
    ASSERT_NE(exception, nullptr);
    EXPECT_EQ(exception->GetSource(), u"ErrorsTests.cpp");
    EXPECT_EQ(exception->GetLine(), line);
    EXPECT_TRUE(Support::IsInternalError([] { Check(false); }));
}

TEST(Errors, GenerateCheckCarriesMessageAndTexts) {
    const auto exception = Support::Catch<CCheckException>([] { GenerateCheck(ERR_BAD_ARCHIVE, u"first", u"second"); });
    ASSERT_NE(exception, nullptr);
    EXPECT_EQ(exception->GetMessageId(), u"ERR_BAD_ARCHIVE");
    EXPECT_EQ(exception->GetParam(0), u"first");
    EXPECT_EQ(exception->GetParam(1), u"second");
    // A text that was not given reads as empty, while index 3 is out of range and raises an error
    // of its own.
    EXPECT_EQ(exception->GetParam(2), u"");
    EXPECT_EQ(exception->GetText(), u"ERR_BAD_ARCHIVE: first, second");
    EXPECT_TRUE(Support::IsInternalError([&] { exception->GetParam(3); }));
}

TEST(Errors, ExceptionOutlivesThePrivateHeapThatWasCurrent) {
    CHeapManager heap;
    heap.Create(0);
    const auto exception = Support::Catch([&] {
        // The exception is made while the private heap is current, and its source is too long to
        // fit inside a string object. Destroy(false) refuses a heap that still has blocks, so the
        // text must have been stored elsewhere to be readable afterwards.
        const CMemoryManagerSwitcher switcher(&heap);
        GenerateInternalError("A source longer than any short string buffer", 7);
    });
    heap.Destroy(false);
    EXPECT_EQ(exception->GetSource(), u"A source longer than any short string buffer");
}

TEST(Errors, ReportGoesToTheTraceFunction) {
    SetTraceFunction([](const CUnicodeString& text) { tracedText = text; });
    CException("Source", 12).Report();
    // From here on the text goes to stderr, which is why tracedText keeps its old value below.
    SetTraceFunction(nullptr);
    EXPECT_EQ(tracedText, u"Internal error: Source, line 12.");

    testing::internal::CaptureStderr();
    // The second character is a surrogate pair in UTF-16 and must come out as one four-byte UTF-8
    // sequence, not as two halves.
    Trace(u"\u0436\U0001F600");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "\xD0\xB6\xF0\x9F\x98\x80\n");
    EXPECT_EQ(tracedText, u"Internal error: Source, line 12.");
}

// The statement runs in a child process, so the static part it opens is not left open for later
// tests.
TEST(ErrorsDeathTest, InternalErrorEndsTheProcessWhileStaticObjectsAreBuilt) {
    EXPECT_DEATH(
        {
            BeginStaticPart();
            GenerateInternalError("Statics", 3);
        },
        "Internal error: Statics, line 3.");
}
