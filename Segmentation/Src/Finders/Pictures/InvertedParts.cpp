/*
 * Makes copies of page regions with light and dark exchanged and keeps up to sixteen of them per
 * thread, so that repeated requests for the same page and region get the same object. The cache
 * exists only between CreateInvertedPartsCache and DestroyInvertedPartsCache; outside that span
 * GetInvertedPart still works, but makes a new copy at each call.
 */
#include "Finders/Pictures/InvertedParts.h"

#include <Errors.h>
#include <ExtractedObjects.h>
#include <TextOrientation.h>
#include <utility>
#include <WordFragment.h>

namespace Folian {

namespace {

struct CInvertedPart {
    // Held as well as compared: while the entry lives, its address cannot pass to another page.
    Kst::CPtr<Scrivo::IPageObjects> Source;
    Kst::CPtr<const Image::IRegion> Region;
    Kst::CPtr<Scrivo::IPageObjects> Page;
};
constexpr int MaxParts = 16;
constexpr int AnySkew = 2; // see `CreateTurnedCopy`: the page stays as it is

constinit thread_local Kst::CArray<CInvertedPart>* parts = nullptr;

}

void CreateInvertedPartsCache() {
    Kst::Check(parts == nullptr);
    parts = new Kst::CArray<CInvertedPart>;
}

void DestroyInvertedPartsCache() {
    Kst::Check(parts != nullptr);
    delete std::exchange(parts, nullptr);
}

Kst::CPtr<Scrivo::IPageObjects> GetInvertedPart(Scrivo::IPageObjects& page, const Image::IRegion& imageRegion) {
    for (int i = 0; parts != nullptr && i < parts->Size(); i++) {
        const CInvertedPart& known = (*parts)[i];
        if (known.Source.Ptr() == &page && known.Region->Equals(imageRegion))
            return known.Page;
    }
    const Kst::CPtr<Scrivo::IPageObjects> part =
        page.CreateTurnedCopy(imageRegion, Scrivo::RT_None, AnySkew, true, false, false);
    if (parts != nullptr) {
        // The oldest entry goes first; being found again does not make an entry younger.
        if (parts->Size() == MaxParts)
            parts->DeleteAt(0);
        parts->Add({&page, imageRegion.Copy(), part});
    }
    return part;
}

bool HasLightWords(const IExtractedObjects& extractedObjects, const CSRect& rect) {
    const auto isLight = [](const CRectangularArea& area) {
        return static_cast<const CWordFragment&>(area).IsInverted();
    };
    return extractedObjects.GetWordFragments().GetMap().HasAreaInRect(rect, isLight) ||
        extractedObjects.GetVertWordFragments().GetMap().HasAreaInRect(rect, isLight);
}

}
