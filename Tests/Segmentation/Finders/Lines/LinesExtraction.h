#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <map>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Support {

// Extracts the lines of a part of a page:
//
//     CLinesExtraction extraction(maker.Build(), {100, 100, 700, 500});
//     extraction.Extractor.SetSkipLinesMerging(true);
//     const Folian::CExtractedLines& lines = extraction.Extract();
//     extraction.ExpectNoWordLost();
class CLinesExtraction {
public:
    using CBands = Kst::CArray<CShortInterval>;

    const Kst::CPtr<Scrivo::IPageObjects> Page;
    const Kst::CRect Rect;
    const CBands Bands;
    Folian::CLinesExtractor Extractor;
    Folian::CExtractedLines Result;

    CLinesExtraction(const Kst::CPtr<Scrivo::IPageObjects>& page, const Kst::CRect& rect, bool isInverted = false,
        const CBands& bands = {})
        : Page(page),
          Rect(rect),
          Bands(bands),
          Extractor(Folian::CreateRegion(rect).Ptr(), page.Ptr(), &Bands, isInverted, false, false),
          isInverted(isInverted) {}

    const Folian::CExtractedLines& Extract() {
        Extractor.Extract(Result);
        return Result;
    }

    // Every word inside the rectangle is in one line, one drop capital or among the free fragments, and only once.
    void ExpectNoWordLost() const {
        std::map<const Folian::CWordFragment*, int> counts;
        const auto count = [&counts](const auto& fragments) {
            for (const Kst::CPtr<Folian::CWordFragment>& fragment : fragments)
                counts[fragment.Ptr()]++;
        };
        for (const auto& line : Result.Lines)
            count(line->GetFragments());
        for (const auto& dropCap : Result.DropCaps)
            count(dropCap->GetFragments());
        count(Result.Fragments);
        for (const Folian::CWordFragment* word : Page->GetExtractedObjects()->GetWordFragments()) {
            const Kst::CRect rect = word->GetRect();
            if (Rect.IncludesRect(rect) && word->IsInverted() == isInverted) {
                EXPECT_EQ(counts[word], 1) << rect.Left << ' ' << rect.Top << ' ' << rect.Right << ' ' << rect.Bottom;
            }
        }
    }

private:
    const bool isInverted;
};

}
