/*
 * Checks that the guard sets the mixin option for its scope and puts it back when an exception
 * leaves that scope. Extracted objects without the option must pass through unharmed.
 */
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <MixinOptionGuard.h>

#include <gtest/gtest.h>

using namespace Folian;

TEST(MixinOptionGuard, RestoresTheOptionAlsoOnExceptions) {
    for (const bool hasOption : {true, false}) {
        Support::CPageMaker maker(400, 300);
        maker.Options.HasMixinOption = hasOption;
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const auto getOption = [&] {
            // A failed cast is reported as -1, which differs from both values of the option.
            const auto* const option = Kst::TryCast<IExtractedObjectsMixinOption>(page->GetExtractedObjects());
            return option == nullptr ? -1 : option->GetMixinOption();
        };
        EXPECT_TRUE(Support::IsInternalError([&] {
            const CMixinOptionGuard guard(page->GetExtractedObjects(), true);
            EXPECT_EQ(getOption(), hasOption ? 1 : -1);
            // Throws while the guard is alive, so only its destructor can reset the option.
            Kst::Check(false);
        }));
        EXPECT_EQ(getOption(), hasOption ? 0 : -1);
    }
}
