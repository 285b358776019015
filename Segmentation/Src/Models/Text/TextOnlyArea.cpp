#include "Models/Text/TextOnlyArea.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MinTextPoints = 2;
constexpr int MinTextPixels = 8;
constexpr CQuality SureWordQuality = 614;
constexpr CQuality SureSeparatorQuality = 716;

template <class TSeparators> void addSeparators(const TSeparators& separators, const CSRect& rect, CAreas& obstacles) {
    separators.GetMap().FindAreasInRect(rect, obstacles);
}

Kst::CPtr<IObjectsExtraction> createObjectsExtraction() {
    return Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
}

}

CTextOnlyArea::CTextOnlyArea(const CDocumentModelContext& context)
    : context(context),
      extractedObjects(*context.GetPageObjects()->GetExtractedObjects()),
      rect(context.GetAnalysedAreaRect()) {
}

bool CTextOnlyArea::Contains(const CRegionObject& object) const {
    return rect.IncludesRect(object.GetRect()) && IsObjectInsideRegion(object, *context.GetAnalysedArea());
}

bool CTextOnlyArea::Meets(const CRegionObject& object) const {
    return rect.Intersects(object.GetRect()) && DoesObjectIntersectRegion(object, *context.GetAnalysedArea());
}

int CTextOnlyArea::GetMinTextHeight() const {
    return std::max(ConvertPointsToPixels(MinTextPoints, extractedObjects.GetResolution()), MinTextPixels);
}

void CTextOnlyArea::AddDottedSeparators(CAreas& obstacles) const {
    addSeparators(extractedObjects.GetHorzDottedSeparators(), rect, obstacles);
    addSeparators(extractedObjects.GetVertDottedSeparators(), rect, obstacles);
}

void CTextOnlyArea::AddGradientSeparators(CAreas& obstacles) const {
    CAreas separators;
    addSeparators(extractedObjects.GetHorzGradientSeparators(), rect, separators);
    addSeparators(extractedObjects.GetVertGradientSeparators(), rect, separators);
    for (const CRectangularArea* separator : separators) {
        Kst::CFastArray<const CWordFragment*, 16> words;
        extractedObjects.GetWordFragments().GetObjectsIntersectingRect(separator->GetRect(), words);
        const bool isCovered = std::any_of(
            words.begin(), words.end(), [](const CWordFragment* word) { return word->GetQuality() > SureWordQuality; });
        if (!isCovered)
            obstacles.Add(separator);
    }
}

void CTextOnlyArea::AddBlackSeparators(bool areAllTrusted, CAreas& obstacles) const {
    const auto isTrusted = [areAllTrusted](const CBlackSeparator& separator) {
        return areAllTrusted || separator.GetQuality() > SureSeparatorQuality;
    };
    Kst::CArray<const CBlackSeparator*> separators;
    extractedObjects.GetHorzBlackSeparators().GetObjectsIntersectingRect(rect, separators);
    for (const CBlackSeparator* separator : separators) {
        if (isTrusted(*separator) && Contains(*separator))
            obstacles.Add(separator);
    }
    separators.DeleteAll();
    extractedObjects.GetVertBlackSeparators().GetObjectsIntersectingRect(rect, separators);
    for (const CBlackSeparator* separator : separators) {
        if (isTrusted(*separator) && Meets(*separator))
            obstacles.Add(separator);
    }
}

Kst::CPtr<ILinesExtractionParams> CTextOnlyArea::CreateLinesParams() const {
    return createObjectsExtraction()->CreateParameters(context.GetPageObjects()->GetPageInfo()->GetLanguageKind());
}

Kst::CPtr<CLineFragments> CTextOnlyArea::BuildLines(
    const CWordRefs& words, const CAreas& obstacles, ILinesExtractionParams& params) const {
    CWords plainWords;
    plainWords.SetBufferSize(words.Size());
    for (const Kst::CPtr<CWordFragment>& word : words)
        plainWords.Add(word.Ptr());
    return createObjectsExtraction()
        ->CreateSession(context.GetPageObjects()->GetPageInfo())
        ->BuildLines(plainWords, obstacles, &extractedObjects, &params, nullptr);
}

bool CTextOnlyArea::IsTextLine(const CLineFragment& line, const CTextLineThresholds& thresholds) const {
    const CQuality quality = line.GetTextQuality();
    return quality >= thresholds.Sure ||
        (line.GetRect().Height() > GetMinTextHeight() / 2 && quality > thresholds.Doubtful);
}

void CTextOnlyArea::CalculateKernels(const CLineRefs& lines) const {
    const bool isCjkPage = context.IsCjkLanguagePage();
    const bool isDigitalPage = context.IsDigitalPage();
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        int upperLine = -1;
        int baseLine = -1;
        line->CalculateKernelByLetters(isCjkPage, isDigitalPage, upperLine, baseLine);
        Kst::Check(upperLine != -1 && baseLine != -1);
        line->SetKernelLines(upperLine, baseLine);
    }
}

}
