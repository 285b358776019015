#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Context.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality HalfQuality = 512;
constexpr CQuality MinNoInnerWhiteGapQuality = 768;
constexpr int FullParagraphLines = 5;

// The strip that a question is about.
class CStrip {
public:
    CStrip(const CContext& context, const Image::IRegion& region)
        : Region(region),
          Rect(region.GetBoundingRect()),
          Objects(context.GetObjects()),
          ExtractedObjects(*context.PageObjects->GetExtractedObjects()) {}

    const Image::IRegion& Region;
    const CSRect Rect;
    CContextObjects& Objects;
    const IExtractedObjects& ExtractedObjects;

    bool HasWord(const CWordFragment& word) const {
        return Rect.IncludesRect(word.GetRect()) && (Region.IsRectangular() || IsObjectInsideRegion(word, Region));
    }

    // Words that lie in the strip.
    Kst::CArray<const CWordFragment*> GetWords() const {
        auto words = ExtractedObjects.GetWordFragments().FindInRect(Rect);
        Kst::CArray<const CWordFragment*> result;
        for (const CWordFragment* word : words) {
            if (HasWord(*word))
                result.Add(word);
        }
        return result;
    }

    Kst::CArray<CSRect> GetContentRects() const {
        Kst::CArray<CSRect> rects = getSeparatorRects();
        for (const CWordFragment* word : GetWords())
            rects.Add(word->GetRect());
        return rects;
    }

    // The union of the same rectangles.
    CSRect CalculateContentRect() const {
        const CSRect wordsRect = Region.IsRectangular()
            ? ExtractedObjects.GetWordFragments().GetMap().UniteAreasInside(Rect)
            : UniteRects(GetWords());
        return UniteRects(wordsRect, UniteRects(getSeparatorRects()));
    }

    bool Meets(const CSRect& rect) const { return Rect.Intersects(rect) && Region.IntersectsRect(rect); }

private:
    Kst::CArray<CSRect> getSeparatorRects() const {
        Kst::CArray<CSeparatorVariant> separators;
        for (const bool isVertical : {true, false})
            CollectSeparatorVariants(
                ExtractedObjects, Rect, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
        Kst::CArray<CSRect> rects;
        for (const CSeparatorVariant& separator : separators) {
            if (Rect.IncludesRect(separator.GetRect()) && Region.ContainsRect(separator.GetRect()))
                rects.Add(separator.GetRect());
        }
        return rects;
    }
};

// Finds the highest rating; stops at the best quality, as nothing can exceed it.
template <class TItems, class TRate> CQuality findMaxQuality(const TItems& items, TRate rate) {
    CQuality result = CQuality::WorstQuality;
    for (const auto& item : items) {
        if (result >= CQuality::BestQuality)
            break;
        result = std::max(result, rate(item));
    }
    return result;
}

CQuality rateFall(CQuality quality) {
    return FallingQuality(quality.GetValue(), {512, 1024});
}

CQuality calculateInnerWhiteGap(const CStrip& strip) {
    const int kernelHeight = strip.Objects.GetMedianKernelHeight();
    Kst::CArray<CShortInterval> rows;
    for (const CSRect& rect : strip.GetContentRects())
        rows.Add({rect.Top, rect.Bottom});
    RemoveEmptyIntervals(rows);
    MergeIntervals(rows, 0);
    Kst::CArray<CShortInterval> gaps;
    GetIntervalGaps(rows, gaps);

    const int border = strip.Rect.Height() / 4;
    const CFuzzyIntervalBase<int> middle(
        strip.Rect.Top, strip.Rect.Top + border, strip.Rect.Top + 3 * strip.Rect.Height() / 4, strip.Rect.Bottom);
    return findMaxQuality(gaps, [&](const CShortInterval& gap) {
        return middle.CalculateQuality((gap.Begin + gap.End) / 2) * RisingQuality(gap.Length(), {0, 2 * kernelHeight});
    });
}

// How much a wide mark looks drawn: with a few thin lines, or filled.
CQuality calculateUnevenFilling(const CWordFragment& word) {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    if (info == nullptr)
        return CQuality::WorstQuality;
    const long long area = word.GetRect().Area();
    const int fifth = static_cast<int>(area / 5);
    const int fourFifths = static_cast<int>(4 * area / 5);
    return FallingQuality(info->BlackPixels, {0, fifth}) |
        RisingQuality(info->BlackPixels, {fourFifths, static_cast<int>(area)});
}

CQuality calculateChartMarks(const CStrip& strip) {
    const int kernelHeight = strip.Objects.GetMedianKernelHeight();
    const CQuality marks = findMaxQuality(strip.GetWords(), [kernelHeight](const CWordFragment* word) {
        const int width = word->GetRect().Width();
        const int height = word->GetRect().Height();
        const CQuality wide = RisingQuality(height, {kernelHeight / 2, 3 * kernelHeight / 2}) *
            RisingQuality(width, {height, 3 * height}) * calculateUnevenFilling(*word);
        return wide | RisingQuality(height, {kernelHeight, 3 * kernelHeight});
    });
    const CQuality boxes = findMaxQuality(strip.Objects.GetSeparatorsBoxes(), [&strip](const CSeparatorsBox& box) {
        if (!strip.Meets(box.Rect))
            return CQuality::WorstQuality;
        const int area = static_cast<int>(box.Rect.Area());
        const int areaInside = static_cast<int>(strip.Region.GetPixelCountInRect(box.Rect));
        return RisingQuality(areaInside, {area / 2, area});
    });
    return std::max(marks, boxes);
}

// How much the word looks like a thin stroke from its top left to its bottom right corner.
CQuality calculateDiagonalLineQuality(const CWordFragment& word) {
    const Image::IRegion* const region = word.GetOwnRegion();
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    if (region == nullptr || region->IsEmpty() || info == nullptr || info->GetComponents().Size() != 1)
        return CQuality::WorstQuality;
    const CSRect& rect = word.GetRect();
    const int tolerance = (rect.Width() + 19) / 20;
    if (info->BlackPixels > 2LL * rect.Height() * tolerance)
        return CQuality::WorstQuality;
    int maxDeviation = 0;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        const Image::CRleRun* run = region->GetRowRuns(y);
        if (*run == Image::RleRowEnd)
            return CQuality::WorstQuality;
        const int x = rect.Left + Kst::MulDiv(rect.Width(), y - rect.Top, rect.Height());
        for (; *run != Image::RleRowEnd; run++)
            maxDeviation = std::max({maxDeviation, run->Start - x, run->End - x});
        if (maxDeviation > tolerance)
            return CQuality::WorstQuality;
    }
    return FallingQuality(maxDeviation, {0, tolerance});
}

// How much a word looks like a picture: large and badly read.
CQuality calculatePictureQuality(const CWordFragment& word, int kernelHeight) {
    const int size = std::min(word.GetRect().Width(), word.GetRect().Height());
    const CQuality quality = FallingQuality(word.GetQuality().GetValue(), {341, 512}) *
        RisingQuality(size, {2 * kernelHeight, 4 * kernelHeight});
    if (quality == CQuality::WorstQuality)
        return quality;
    return quality * (CQuality::BestQuality.GetValue() - calculateDiagonalLineQuality(word).GetValue());
}

// How much the separators run through the middle of the strip. Their length counts from `minPart` to `maxPart` of its
// height on, both in quarters.
CQuality calculateInnerSeparator(const CStrip& strip, bool withWhite, int minPart, int maxPart) {
    const CSRect& rect = strip.Rect;
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(strip.ExtractedObjects, rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    if (withWhite) {
        for (const CWhiteSeparator* separator : strip.Objects.GetWhiteSeparators())
            separators.Add(separator);
    }
    const int border = rect.Width() / 4;
    const CFuzzyIntervalBase<int> middle(rect.Left, rect.Left + border, rect.Right - border, rect.Right);
    return findMaxQuality(separators, [&](const CSeparatorVariant& separator) {
        if (!strip.Meets(separator.GetRect()))
            return CQuality(CQuality::WorstQuality);
        const int length =
            std::min(int{rect.Bottom}, separator.GetBottom()) - std::max(int{rect.Top}, separator.GetTop());
        const CQuality extent =
            RisingQuality(std::max(length, 0), {minPart * rect.Height() / 4, maxPart * rect.Height() / 4});
        return separator.GetQuality() * middle.CalculateQuality(separator.GetCenterX()) * extent;
    });
}

bool liesInSourcePicture(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    return std::ranges::any_of(
        words, [&rect](const CWordFragment* word) { return word->IsXPicture() && word->GetRect().IncludesRect(rect); });
}

CQuality calculateNotMostlyText(const CStrip& content) {
    std::int64_t textArea = 0;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : content.Objects.GetParagraphs()) {
        const CSRect& rect = paragraph->GetRect();
        if (content.Meets(rect) && !liesInSourcePicture(rect, content.ExtractedObjects))
            textArea += paragraph->GetQuality().Scale(content.Region.GetPixelCountInRect(rect));
    }
    const std::int64_t area = content.Region.GetArea();
    return FallingQuality(
        static_cast<int>(std::min(textArea, area)), {static_cast<int>(area / 2), static_cast<int>(4 * area / 5)});
}

CQuality calculateJustifiedParagraphs(const CStrip& strip, const CSRect& contentRect) {
    const int kernelHeight = strip.Objects.GetMedianKernelHeight();
    return findMaxQuality(
        strip.Objects.GetParagraphs(), [&](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
            const CSRect& rect = paragraph->GetRect();
            if (paragraph->GetAlignment() != PA_Justified || !strip.Rect.IncludesRect(rect) ||
                !strip.Region.ContainsRect(rect))
                return CQuality(CQuality::WorstQuality);
            const int margin = std::max(rect.Left - contentRect.Left, contentRect.Right - rect.Right);
            return FallingQuality(margin, {kernelHeight, 3 * kernelHeight}) * paragraph->GetQuality() *
                RisingQuality(paragraph->GetLines().Size(), {0, FullParagraphLines});
        });
}

}

CApriorQualityCalculator::CApriorQualityCalculator(const CContext& context) : context(context) {
}

CApriorQualityCalculator::~CApriorQualityCalculator() = default;

CQuality CApriorQualityCalculator::CalculateQuality(TApriorQualityKind kind, const Image::IRegion& region) {
    Kst::Check(kind >= 0 && kind < KindsCount);
    CQuality& quality = getAnswers(region).Qualities[kind];
    if (!quality.IsDefined())
        quality = calculateQuality(kind, region);
    return quality;
}

const Image::IRegion& CApriorQualityCalculator::GetContentRegion(const Image::IRegion& region) {
    Kst::CPtr<const Image::IRegion>& contentRegion = getAnswers(region).ContentRegion;
    if (contentRegion == nullptr) {
        const Kst::CPtr<Image::IRegion> newRegion = region.Copy();
        newRegion->IntersectRect(CStrip(context, region).CalculateContentRect());
        contentRegion = newRegion;
    }
    return *contentRegion;
}

// Answers what is known of the region. It is kept under a copy, which nobody can change.
CApriorQualityCalculator::CAnswers& CApriorQualityCalculator::getAnswers(const Image::IRegion& region) {
    if (CAnswers* const known = answers.Find(&region))
        return *known;
    return answers.Add(Kst::CPtr<const Image::IRegion>(region.Copy()), CAnswers());
}

// Answers the words that look like pictures. These are few, and long strips overlap: so each word is looked at once.
const Kst::CArray<CApriorQualityCalculator::CPictureWord>& CApriorQualityCalculator::getPictureWords() {
    if (arePictureWordsKnown)
        return pictureWords;
    arePictureWordsKnown = true;
    const int kernelHeight = context.GetObjects().GetMedianKernelHeight();
    for (const CWordFragment* word : CStrip(context, context.GetRegion()).GetWords()) {
        const CQuality quality = calculatePictureQuality(*word, kernelHeight);
        if (quality > CQuality::WorstQuality)
            pictureWords.Add({word, quality});
    }
    return pictureWords;
}

CQuality CApriorQualityCalculator::calculateQuality(TApriorQualityKind kind, const Image::IRegion& region) {
    const CStrip strip(context, region);
    const auto invert = [](CQuality quality) { return CQuality(1024 - quality.GetValue()); };
    switch (kind) {
    case AQK_NoInnerWhiteGap:
        return invert(calculateInnerWhiteGap(strip)) | MinNoInnerWhiteGapQuality;
    case AQK_ChartMarks:
        return calculateChartMarks(strip) | HalfQuality;
    case AQK_NoPictureWords:
        return rateFall(findMaxQuality(getPictureWords(),
                   [&strip](const CPictureWord& picture) {
                       return strip.HasWord(*picture.Word) ? picture.Quality : CQuality::WorstQuality;
                   })) |
            HalfQuality;
    case AQK_NoInnerVerticalSeparator:
        return rateFall(calculateInnerSeparator(strip, false, 0, 2)) | HalfQuality;
    case AQK_InnerVerticalSeparator:
        return calculateInnerSeparator(strip, true, 1, 3) | HalfQuality;
    case AQK_NotMostlyText:
        return calculateNotMostlyText(CStrip(context, GetContentRegion(region)));
    case AQK_NoJustifiedParagraphs:
        return rateFall(calculateJustifiedParagraphs(strip, CSRect(GetContentRegion(region).GetBoundingRect())));
    }
    Kst::GenerateInternalError(std::source_location::current());
}

}
