#include <Errors.h>
#include <gtest/gtest.h>
#include <memory>
#include <MemoryManagers.h>
#include <Module.h>
#include <string>

using namespace Kst;

namespace {

template <class TException, class TAction> std::unique_ptr<TException> catchException(TAction action) {
    try {
        action();
    } catch (TException* exception) {
        return std::unique_ptr<TException>(exception);
    }
    return nullptr;
}

CUnicodeString tracedText;

}

TEST(Errors, CheckNamesTheCallersFileAndLine) {
    EXPECT_EQ(catchException<CException>([] { Check(true); }), nullptr);
    const int line = __LINE__ + 1;
    const auto exception = catchException<CException>([] { Check(false); });
    ASSERT_NE(exception, nullptr);
    EXPECT_EQ(exception->GetSource(), u"ErrorsTests.cpp");
    EXPECT_EQ(exception->GetLine(), line);
    EXPECT_EQ(dynamic_cast<CUserException*>(exception.get()), nullptr);
}

TEST(Errors, GenerateCheckCarriesMessageAndTexts) {
    const auto exception = catchException<CCheckException>([] { GenerateCheck(ERR_BAD_ARCHIVE, u"first", u"second"); });
    ASSERT_NE(exception, nullptr);
    EXPECT_EQ(exception->GetMessageId(), u"ERR_BAD_ARCHIVE");
    EXPECT_EQ(exception->GetParam(0), u"first");
    EXPECT_EQ(exception->GetParam(1), u"second");
    EXPECT_EQ(exception->GetParam(2), u"");
    EXPECT_EQ(exception->GetText(), u"ERR_BAD_ARCHIVE: first, second");
    EXPECT_NE(catchException<CException>([&] { exception->GetParam(3); }), nullptr);
}

TEST(Errors, ExceptionOutlivesThePrivateHeapThatWasCurrent) {
    CHeapManager heap;
    heap.Create(0);
    const auto exception = catchException<CException>([&] {
        const CMemoryManagerSwitcher switcher(&heap);
        GenerateInternalError("A source longer than any short string buffer", 7);
    });
    heap.Destroy(false);
    EXPECT_EQ(exception->GetSource(), u"A source longer than any short string buffer");
}

TEST(Errors, ReportGoesToTheTraceFunction) {
    SetTraceFunction([](const CUnicodeString& text) { tracedText = text; });
    CException("Source", 12).Report();
    SetTraceFunction(nullptr);
    EXPECT_EQ(tracedText, u"Internal error: Source, line 12.");

    testing::internal::CaptureStderr();
    Trace(u"\u0436\U0001F600");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "\xD0\xB6\xF0\x9F\x98\x80\n");
    EXPECT_EQ(tracedText, u"Internal error: Source, line 12.");
}

TEST(ErrorsDeathTest, InternalErrorEndsTheProcessWhileStaticObjectsAreBuilt) {
    EXPECT_DEATH(
        {
            BeginStaticPart();
            GenerateInternalError("Statics", 3);
        },
        "Internal error: Statics, line 3.");
}
