#include "Module/TaskOptions.h"
#include "Segmentation/Module/TaskHost.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const Kst::CEnum<int> names = {{0, u"Slow"}, {3, u"Quick"}};
int tracedCount = 0;

}

TEST(TaskOptions, ComeFromTheHostElseFromTheSettings) {
    Kst::ClearSetups();
    Kst::CSetupBase(u"Tq\\TaskOptions", u"Speed").SetString(u"quick");
    const CTaskOption<int> speed(u"Speed", 7, &names);
    EXPECT_EQ(speed.GetValue(), 3);
    {
        const CTaskOptionsHost host(u"Tq.TaskOptionsHost", {{u"Speed", u"Slow"}, {u"Count", u"12"}, {u"Yes", u"true"}});
        EXPECT_EQ(speed.GetValue(), 0);
        EXPECT_EQ(CTaskOption<int>(u"Count", 7).GetValue(), 12);
        EXPECT_TRUE(CTaskOption<bool>(u"Yes", false).GetValue());
        EXPECT_EQ(CTaskOption<int>(u"Missing", 7).GetValue(), 7);
        EXPECT_FALSE(FindTaskOption(u"Speed")); // only task processors are asked
    }
    Kst::ClearSetups();
    EXPECT_EQ(speed.GetValue(), 7);
}

TEST(TaskOptions, TaskProcessorIsTheOldWay) {
    Kst::SetTraceFunction([](const Kst::CUnicodeString&) { tracedCount++; });
    {
        const CTaskProcessorHost host(u"Tq.TaskProcessorHost", {{u"Speed", u"qUICK"}});
        EXPECT_TRUE(FindTaskOption(u"Speed"));
        EXPECT_FALSE(FindTaskOption(u"Missing"));
        EXPECT_EQ(tracedCount, 0);
        const CTaskOption<int> speed(u"Speed", 7, &names);
        EXPECT_EQ(speed.GetValue(), 3);
        EXPECT_EQ(speed.GetValue(), 3);
        EXPECT_EQ(tracedCount, 1); // a warning for each option that is read
    }
    Kst::SetTraceFunction(nullptr);
}

TEST(TaskOptions, TextThatIsNoValue) {
    const CTaskOptionsHost host(u"Tq.TaskOptionsHost", {{u"Count", u"many"}});
    const CTaskOption<int> count(u"Count", 7);
    for (int i = 0; i < 2; i++) { // it is tried again each time
        const auto error = Support::Catch<Kst::CCheckException>([&] { count.GetValue(); });
        ASSERT_NE(error, nullptr);
        EXPECT_EQ(error->GetMessageId(), u"ERR_TQ_FRAMEWORK_TASKOPTION_PARSE_ERROR");
        EXPECT_EQ(error->GetParam(0), u"Count");
        EXPECT_EQ(error->GetParam(1), u"many");
    }
}
