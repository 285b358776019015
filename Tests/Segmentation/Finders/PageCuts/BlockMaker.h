#pragma once

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Support/PageMaker.h"
#include <RegionTools.h>
#include <WordFragment.h>

namespace Support {

// The whole page, not cut yet.
inline Kst::CPtr<Folian::CRxycPage> CreateRxycPage(const CPageMaker& maker, bool isHorizontalTextOnly = true) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    return new Folian::CRxycPage(Folian::CreateRegion(Kst::CRect(0, 0, 1600, 1200)).Ptr(), page->GetExtractedObjects(),
        page->GetPageInfo(), {}, isHorizontalTextOnly);
}

// A block with words at any place. Of the page it sees only the separators.
//
//     Support::CBlockMaker maker({0, 0, 1000, 1000});
//     maker.AddWord({100, 100, 200, 130});
//     maker.Block.CalculateTextProperties();
class CBlockMaker {
public:
    explicit CBlockMaker(const CSRect& rect, const CPageMaker& maker = CPageMaker())
        : page(CreateRxycPage(maker)), Block(*page, rect) {}

    Folian::CWordFragment* AddWord(const CSRect& rect, Folian::CQuality quality = Folian::CQuality::BestQuality) {
        const Kst::CPtr<Folian::CWordFragment> word = new Folian::CWordFragment(rect);
        word->SetQuality(quality);
        Block.GetWordFragments().AddObject(word.Ptr());
        return word.Ptr();
    }

private:
    const Kst::CPtr<Folian::CRxycPage> page;

public:
    Folian::CRxycBlock Block;
};

}
