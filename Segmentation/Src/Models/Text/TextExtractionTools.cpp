#include "Models/Text/TextExtractionTools.h"

#include <algorithm>
#include <IntervalTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality RecognizedWordQuality = 512;
const Kst::rational MaxCoveredWidth(2, 10);
constexpr int CutMargin = 5; // pixels

using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;
using CWordPtrs = Kst::CArray<CWordFragment*>;

void addPart(const CWordFragment& word, const CSRect& part, CWordRefs& parts) {
    if (part.IsEmpty())
        return;
    if (const Kst::CPtr<CWordFragment> fragment = CutWordFragment(word, part))
        parts.Add(fragment);
}

}

CRecognizedWords::CRecognizedWords(const CWordRefs& words) : map(words.Size()) {
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word->GetQuality() >= RecognizedWordQuality)
            map.AddObject(word.Ptr());
    }
}

bool CRecognizedWords::DoCover(const CWhiteSeparator& separator) const {
    Kst::Check(separator.IsVertical());
    const CSRect& rect = separator.GetRect();
    return !rect.IsEmpty() && map.HasAreaInRect(rect, [&rect](const CRectangularArea& word) {
        const int overlap = std::min(rect.Right, word.GetRect().Right) - std::max(rect.Left, word.GetRect().Left);
        return Kst::rational(overlap, rect.Width()) > MaxCoveredWidth;
    });
}

Kst::CPtr<CWordFragment> CutWordFragment(const CWordFragment& word, const CSRect& part) {
    Kst::Check(!part.IsEmpty());
    const Kst::CPtr<CWordFragment> fragment = new CWordFragment(part);
    fragment->SetInverted(word.IsInverted());
    fragment->SetVertical(word.IsVertical());
    fragment->SetQuality(word.GetQuality());
    fragment->SetSecondQuality(word.GetSecondQuality());
    if (word.GetRasterInfo() == nullptr)
        return fragment;

    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    for (const Kst::CPtr<CRasterComponent>& component : word.GetRasterInfo()->GetComponents()) {
        if (component->GetRect().Intersects(part))
            info->AddComponent(component.Ptr());
    }
    if (info->BlackPixels == 0)
        return nullptr;
    fragment->SetRasterInfo(info.Ptr());
    return fragment;
}

Kst::CPtr<CWordFragment> CopyAsHorizontalWord(const CWordFragment& verticalWord) {
    Kst::Check(verticalWord.IsVertical());
    const Kst::CPtr<CWordFragment> word = new CWordFragment(verticalWord.GetRect());
    word->SetInverted(verticalWord.IsInverted());
    word->SetQuality(verticalWord.GetQuality());
    word->SetSecondQuality(verticalWord.GetSecondQuality());
    if (const CRasterObjectInfo* const source = verticalWord.GetRasterInfo()) {
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        for (const Kst::CPtr<CRasterComponent>& component : source->GetComponents())
            info->AddComponent(component.Ptr());
        word->SetRasterInfo(info.Ptr());
    }
    return word;
}

void CutPartsAtRect(const CWordFragment& word, const CSRect& rect, bool isVerticalCut, int margin, CWordRefs& parts) {
    CWordRefs newParts;
    for (const Kst::CPtr<CWordFragment>& part : parts) {
        const CSRect& whole = part->GetRect();
        if (!rect.Intersects(whole)) {
            newParts.Add(part);
        } else if (isVerticalCut) {
            const int end = std::max<int>(rect.Left - margin, whole.Left);
            const int start = std::min<int>(rect.Right + margin, whole.Right);
            addPart(word, {whole.Left, whole.Top, end, whole.Bottom}, newParts);
            addPart(word, {start, whole.Top, whole.Right, whole.Bottom}, newParts);
        } else {
            const int end = std::max<int>(rect.Top - margin, whole.Top);
            const int start = std::min<int>(rect.Bottom + margin, whole.Bottom);
            addPart(word, {whole.Left, start, whole.Right, whole.Bottom}, newParts);
            addPart(word, {whole.Left, whole.Top, whole.Right, end}, newParts);
        }
    }
    parts = std::move(newParts);
}

void CutWordAtAreas(CWordFragment& word, const CAreasList& areas, CWordRefs& parts) {
    CWordRefs pieces = {&word};
    for (const CRectangularArea* area : areas)
        CutPartsAtRect(word, area->GetRect(), !word.IsVertical(), CutMargin, pieces);
    parts.Append(pieces);
}

CWordPtrs GetWordsIntersectingRegion(const CWordRefs& words, const Image::IRegion& region, CQuality minQuality) {
    CWordPtrs result;
    const CSRect regionRect(region.GetBoundingRect());
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word != nullptr && word->GetQuality() >= minQuality && regionRect.Intersects(word->GetRect()) &&
            region.Intersects(*word->GetRegion()))
            result.Add(word.Ptr());
    }
    return result;
}

Kst::CArray<CShortInterval> GetWordExtents(const CWordPtrs& words, bool isVertical) {
    Kst::CArray<CShortInterval> extents;
    for (const CWordFragment* word : words) {
        const Kst::CRect rect = word->GetRegion()->GetBoundingRect();
        extents.Add(isVertical ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom));
    }
    MergeIntervals(extents, 0);
    return extents;
}

bool IsCoveredByBetterWord(const CWordFragment& word, const CWordPtrs& words, CQuality minQuality) {
    const Kst::CPtr<Image::IRegion> region = word.GetRegion();
    return std::ranges::any_of(words, [&](const CWordFragment* other) {
        return other->GetQuality() >= minQuality && other->GetRegion()->ContainsRegion(*region);
    });
}

void RemoveWeakerCoveredWords(CWordRefs& words, const CWordFragment& newWord, CWordRefs& removedWords) {
    const Kst::CPtr<Image::IRegion> newRegion = newWord.GetRegion();
    const CQuality maxQuality = newWord.GetQuality() * 512;
    for (Kst::CPtr<CWordFragment>& word : words) {
        if (word == nullptr || word == &newWord)
            continue;
        if (word->GetQuality() <= maxQuality && word->GetSecondQuality() <= word->GetQuality() &&
            newWord.GetRect().Intersects(word->GetRect()) && newRegion->ContainsRegion(*word->GetRegion())) {
            removedWords.Add(std::move(word));
            word = nullptr;
        }
    }
}

}
