#include "Models/Text/TextExtractionGenerator.h"

#include "Models/Text/TextExtractionObjects.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <IntervalTools.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

bool contains(const CUnconstrainedText& outer, const CUnconstrainedText& inner) {
    if (!outer.GetRect().IncludesRect(inner.GetRect()))
        return false;
    const Image::IRegion* const outerRegion = outer.GetOwnRegion();
    if (outerRegion == nullptr)
        return true;
    const Image::IRegion* const innerRegion = inner.GetOwnRegion();
    return innerRegion == nullptr ? outerRegion->ContainsRect(inner.GetRect())
                                  : outerRegion->ContainsRegion(*innerRegion);
}

}

bool CTextExtractionGenerator::IsMostlyInsideArea(const CDocumentModelGenerator& generator, const CWordFragment& word) {
    const CDocumentModelContext& context = generator.GetContext();
    const CSRect& rect = word.GetRect();
    if (!context.GetAnalysedAreaRect().Intersects(rect))
        return false;
    const long long inside = GetObjectAreaInRegion(word, *context.GetAnalysedArea());
    const long long total = word.GetOwnRegion() != nullptr ? word.GetOwnRegion()->GetArea() : rect.Area();
    return 5 * inside > 4 * total;
}

void CTextExtractionGenerator::RemoveEnclosedTexts(Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) {
    CRectangularAreasMapBody map(texts.Size());
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        map.AddObject(text.Ptr());
    for (int i = texts.Size() - 1; i >= 0; i--) {
        const CUnconstrainedText& text = *texts[i];
        Kst::CFastArray<const CUnconstrainedText*, 16> others;
        CollectObjectsIntersectingRect(map, text.GetRect(), others);
        const bool isEnclosed = std::any_of(others.begin(), others.end(),
            [&text](const CUnconstrainedText* other) { return other != &text && contains(*other, text); });
        if (!isEnclosed)
            continue;
        map.DeleteObject(&text);
        texts.DeleteAt(i);
    }
}

void CTextExtractionGenerator::CollectObjectRegions(
    const CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) {
    for (const auto& picture : objects.Pictures)
        regions.Add(picture->GetPictureRect().Region->Copy());
    for (const auto& table : objects.Tables)
        regions.Add(CreateRegion(table->GetTableInfo().Rect));
    for (const auto& chart : objects.Charts)
        regions.Add(CreateRegion(chart->GetChartRect()));
    for (const auto& screenshot : objects.Screenshots)
        regions.Add(CreateRegion(screenshot->GetRect()));
    for (const auto& mark : objects.HandwrittenMarks)
        regions.Add(mark->GetRegion()->Copy());
    for (const auto& checkmark : objects.Checkmarks)
        regions.Add(checkmark->GetRegion()->Copy());
}

Kst::CPtr<CWordFragment> CTextExtractionGenerator::CopyAsHorizontalWord(const CWordFragment& verticalWord) {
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

CTextExtractionGenerator::CWordPtrs CTextExtractionGenerator::GetWordsIntersectingRegion(
    const CWordRefs& words, const Image::IRegion& region, CQuality minQuality) {
    CWordPtrs result;
    const CSRect regionRect(region.GetBoundingRect());
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word != nullptr && word->GetQuality() >= minQuality && regionRect.Intersects(word->GetRect()) &&
            region.Intersects(*word->GetRegion()))
            result.Add(word.Ptr());
    }
    return result;
}

Kst::CArray<CShortInterval> CTextExtractionGenerator::GetWordExtents(const CWordPtrs& words, bool isVertical) {
    Kst::CArray<CShortInterval> extents;
    for (const CWordFragment* word : words) {
        const Kst::CRect rect = word->GetRegion()->GetBoundingRect();
        extents.Add(isVertical ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom));
    }
    MergeIntervals(extents, 0);
    return extents;
}

bool CTextExtractionGenerator::IsCoveredByBetterWord(
    const CWordFragment& word, const CWordPtrs& words, CQuality minQuality) {
    const Kst::CPtr<Image::IRegion> region = word.GetRegion();
    return std::any_of(words.begin(), words.end(), [&](const CWordFragment* other) {
        return other->GetQuality() >= minQuality && other->GetRegion()->ContainsRegion(*region);
    });
}

void CTextExtractionGenerator::RemoveWeakerCoveredWords(
    CWordRefs& words, const CWordFragment& newWord, CWordRefs& removedWords) {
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
