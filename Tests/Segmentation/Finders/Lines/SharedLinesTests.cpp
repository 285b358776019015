#include "Finders/Lines/SharedLines.h"
#include "Session/AnalysisCaches.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>

namespace Folian {

TEST(SharedLines, AreBuiltOnceForTheSameWordsObstaclesAndParameters) {
    Support::CPageMaker maker;
    maker.AddLine(100, 200, u"one two three");
    const auto page = maker.Build();
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    CWords words;
    for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments())
        words.Add(word);
    const CRectangularArea rule({words[1]->GetRight() + 1, 150, words[1]->GetRight() + 3, 300});
    const CRectangularArea sameRule(rule.GetRect());
    const CRectangularArea lowerRule({words[1]->GetRight() + 1, 800, words[1]->GetRight() + 3, 900});
    const auto build = [&](const CAreas& obstacles, int textHeight = -1, bool hasFlag = false) {
        const Kst::CPtr<ILinesExtractionParams> params =
            extraction->CreateParameters(page->GetPageInfo()->GetLanguageKind());
        params->SetTextHeight(textHeight);
        params->SetFlagE(hasFlag);
        return BuildSharedLines(
            *extraction, page->GetPageInfo(), words, obstacles, page->GetExtractedObjects(), params.Ptr());
    };
    EXPECT_NE(build({&rule}), build({&rule})); // nobody remembers them

    const CAnalysisCachesScope cachesScope;
    const Kst::CPtr<CLineFragments> lines = build({&rule});
    EXPECT_EQ(lines->Size(), 2);
    EXPECT_EQ(build({&sameRule}), lines);
    EXPECT_EQ(build({&lowerRule})->Size(), 1);
    EXPECT_NE(build({&rule}, 40), lines);
    EXPECT_NE(build({&rule}, -1, true), lines); // another host may heed it
    words.DeleteLast();
    EXPECT_EQ(build({&rule})->Size(), 1);
}

}
