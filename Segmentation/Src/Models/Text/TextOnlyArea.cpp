#include "Models/Text/TextOnlyArea.h"

#include "Models/Text/TextExtractionTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectsMap.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MinTextPixels = 8;
constexpr CQuality SureWordQuality = 614;
constexpr CQuality SureSeparatorQuality = 716;
constexpr CQuality MinCheckmarkQuality = 829;
constexpr int MaxLinesCount = 16384; // of more lines the small doubtful ones are dropped

template <class TSeparators> void addSeparators(const TSeparators& separators, const CSRect& rect, CAreas& obstacles) {
    separators.GetMap().FindAreasInRect(rect, obstacles);
}

Kst::CPtr<IObjectsExtraction> createObjectsExtraction() {
    return Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
}

}

CTextOnlyArea::CTextOnlyArea(const CDocumentModelContext& context, int minTextPoints)
    : context(context),
      extractedObjects(*context.GetPageObjects()->GetExtractedObjects()),
      rect(context.GetAnalysedAreaRect()),
      minTextHeight(std::max(ConvertPointsToPixels(minTextPoints, extractedObjects.GetResolution()), MinTextPixels)) {
}

bool CTextOnlyArea::Contains(const CRegionObject& object) const {
    return rect.IncludesRect(object.GetRect()) && IsObjectInsideRegion(object, *context.GetAnalysedArea());
}

bool CTextOnlyArea::IsMostlyInsideArea(const CRegionObject& object) const {
    if (!rect.Intersects(object.GetRect()))
        return false;
    const long long inside = GetObjectAreaInRegion(object, *context.GetAnalysedArea());
    const long long total =
        object.GetOwnRegion() != nullptr ? object.GetOwnRegion()->GetArea() : object.GetRect().Area();
    return 5 * inside > 4 * total;
}

bool CTextOnlyArea::Meets(const CRegionObject& object) const {
    return rect.Intersects(object.GetRect()) && DoesObjectIntersectRegion(object, *context.GetAnalysedArea());
}

Kst::CArray<CCheckmark*> CTextOnlyArea::FindCheckmarks(const CWordRefs& words) const {
    auto checkmarks = extractedObjects.GetCheckmarks().FindInRect<CCheckmark>(rect);
    const CRectsMap wordsMap(words, [](const auto& word) { return word->GetRect(); });
    RemoveIf(checkmarks, [&](const CCheckmark* checkmark) {
        const CSRect& box = checkmark->GetRect();
        const auto isInside = [&](int index) { return box.IncludesRect(words[index]->GetRect()); };
        return !Contains(*checkmark) || checkmark->GetQuality() < MinCheckmarkQuality ||
            (!context.HasAnalysisFlag(AF_ThoroughMode) && wordsMap.HasInRect(box, isInside));
    });
    return checkmarks;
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
        auto words = extractedObjects.GetWordFragments().FindInRect(separator->GetRect());
        const bool isCovered =
            std::ranges::any_of(words, [](const CWordFragment* word) { return word->GetQuality() > SureWordQuality; });
        if (!isCovered)
            obstacles.Add(separator);
    }
}

void CTextOnlyArea::AddBlackSeparators(bool areAllTrusted, CAreas& obstacles) const {
    const auto isTrusted = [areAllTrusted](const CBlackSeparator& separator) {
        return areAllTrusted || separator.GetQuality() > SureSeparatorQuality;
    };
    auto separators = extractedObjects.GetHorzBlackSeparators().FindInRect(rect);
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

Kst::CPtr<ILinesExtractionParams> CTextOnlyArea::CreateAllTextLinesParams(const Kst::rational& maxWordGap) const {
    const bool isCjkPage = context.IsCjkLanguagePage();
    const bool isVerticalText =
        context.HasAnalysisFlag(AF_RotatedImage) && context.GetPageObjects()->GetPageInfo()->IsVerticalTextPage();
    const Kst::CPtr<ILinesExtractionParams> params = CreateLinesParams();
    params->SetFlagC(true);
    params->SetRatioC(2);
    params->SetRatioB(isCjkPage ? Kst::rational(4, 5) : Kst::rational(685, 1000));
    params->SetRatioA(isCjkPage ? Kst::rational(7, 3) : maxWordGap);
    params->SetFlagD(isCjkPage ? !isVerticalText : context.HasAnalysisFlag(AF_ThoroughMode));
    params->SetFlagE(true);
    return params;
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

CTextOnlyArea::CLineRefs CTextOnlyArea::ExtractTextLines(const CWordRefs& words, const CAreas& obstacles,
    ILinesExtractionParams& params, const CTextLineThresholds& thresholds) const {
    CWordRefs lineWords = words;
    if (context.HasAnalysisFlag(AF_RotatedImage)) {
        for (Kst::CPtr<CWordFragment>& word : lineWords) {
            if (word->IsVertical())
                word = CopyAsHorizontalWord(*word);
        }
    }

    const bool isSynthetic = context.GetPageObjects()->IsSourceImageSynthetic();
    CLineRefs lines;
    const Kst::CPtr<CLineFragments> allLines = BuildLines(lineWords, obstacles, params);
    for (CLineFragment* line : *allLines) {
        if (IsTextLine(*line, thresholds) || (isSynthetic && line->IsPurePDFTextContainer()))
            lines.Add(line);
    }
    if (lines.Size() > MaxLinesCount) {
        CLineRefs goodLines;
        for (const Kst::CPtr<CLineFragment>& line : lines) {
            if (line->GetRect().Height() >= minTextHeight || line->GetTextQuality() > thresholds.Sure)
                goodLines.Add(line);
        }
        lines = std::move(goodLines);
    }
    CalculateKernels(lines);
    return lines;
}

int CTextOnlyArea::CalculateMedianLineHeight(const CLineRefs& lines) const {
    if (lines.IsEmpty())
        return minTextHeight;
    Kst::CArray<CWeightedValue> heights;
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        const CSRect& lineRect = line->GetRect();
        if (line->IsVertical())
            heights.Add({lineRect.Width(), lineRect.Height()});
        else
            heights.Add({lineRect.Height(), lineRect.Width()});
    }
    return CalculateWeightedMedian(heights);
}

}
