#include "Finders/Pictures/Extraction/PictureRater.h"

#include "Finders/Pictures/Extraction/PictureMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinQuality = 256;
const CQuality MinTextLineQuality = 205;

long long divideRounded(long long part, long long whole) {
    return (2 * part + whole) / (2 * whole);
}

// Rates whether the line is text. Long lines are, short ones may be anything.
CQuality calculateReadingQuality(const CLineFragment& line) {
    const CSRect& rect = line.GetRect();
    const int length = line.IsVertical() ? rect.Height() : rect.Width();
    const int thickness = line.IsVertical() ? rect.Width() : rect.Height();
    const int elongation = thickness < 1 ? 0 : length / thickness;
    return line.GetTextQuality() * RisingQuality(elongation, {3, 5}) * line.GetWordFragmentsPositionQuality();
}

}

CQuality CPictureRater::CalculateQuality(const CPictureCandidate& candidate, bool isConfirmed) const {
    const CSRect& rect = candidate.Rect;
    const CPictureQualityCalculator& calculator = area.QualityCalculator;
    CQuality quality = calculator.CalculateSizeQuality(rect);
    if (quality < MinQuality)
        return CQuality::WorstQuality;
    if (area.IsDigital && isConfirmed)
        return quality;

    Kst::CArray<const CLineFragment*> lines;
    evidence.CollectLines(rect, lines);
    quality =
        calculator.CalculateTextLayoutQuality(rect, isConfirmed, !candidate.XPictureWords.IsEmpty(), lines) * quality;
    if (quality < MinQuality)
        return CQuality::WorstQuality;

    Kst::CArray<CWordFragment*> pageWords;
    area.CollectPageWords(rect, pageWords);
    Kst::CArray<const CWordFragment*> words;
    for (const CWordFragment* word : pageWords) {
        if (area.Region->ContainsRect(word->GetRect()))
            words.Add(word);
    }
    quality = calculator.CalculateConfidentWordsQuality(words, isConfirmed) * quality;
    if (quality < MinQuality)
        return CQuality::WorstQuality;
    quality = quality * calculator.CalculateTextLayerQuality(rect) * calculateInkQuality(rect, lines);
    if (AreBoxesRated && !candidate.HasFrame())
        quality = calculateBoxesQuality(rect) * quality * calculateInnerBoxQuality(rect);
    return quality;
}

// Lowers the quality when much of the ink is text or thin strokes, and little is black as in a picture.
CQuality CPictureRater::calculateInkQuality(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines) const {
    if (area.IsDigital)
        return CQuality::BestQuality;
    long long allInk = 0;
    long long thinInk = 0;
    long long thickInk = 0;
    long long textInk = 0;
    for (const CLineFragment* line : lines) {
        const CQuality readingQuality = calculateReadingQuality(*line);
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            const CRasterObjectInfo* const info = word->GetRasterInfo();
            if (info == nullptr)
                return CQuality::BestQuality;
            const CSRect& wordRect = word->GetRect();
            const long long wordArea = word->HasFreeShape() ? word->GetOwnRegion()->GetArea() : wordRect.Area();
            if (std::max(wordRect.Width(), wordRect.Height()) < area.TextHeight || wordArea < 1)
                continue;
            const long long ink = divideRounded(GetObjectAreaInRect(*word, rect) * info->BlackPixels, wordArea);
            allInk += ink;
            if (readingQuality < MinTextLineQuality) {
                const CQuality thinness = RateFall(10ll * info->BlackPixels, wordRect.Area(), 2 * wordRect.Area());
                const long long thin = divideRounded(thinness.GetValue() * ink, 1024);
                thinInk += thin;
                thickInk += ink - thin;
            } else {
                textInk += divideRounded(readingQuality.GetValue() * ink, 1024);
            }
        }
    }
    if (allInk == 0)
        return CQuality::BestQuality;
    return GetOppositeQuality(RateRise(10 * textInk, allInk, 2 * allInk) *
        RateRise(10 * thinInk, 3 * allInk, 5 * allInk) * RateFall(100 * thickInk, 7 * allInk, 10 * allInk));
}

// Lowers the quality for several boxes that fill most of the picture, which is rather a table then.
CQuality CPictureRater::calculateBoxesQuality(const CSRect& rect) const {
    Kst::CArray<CSRect> rects = evidence.BoxRects;
    RemoveIf(rects, [&rect](const CSRect& box) { return !DoRectsOverlap(box, rect); });
    if (rects.IsEmpty())
        return CQuality::BestQuality;
    return GetOppositeQuality(RateRise(CreateRegionFromRects(rects)->GetArea(), rect.Area() / 2, 8 * rect.Area() / 10) *
        RisingQuality(rects.Size(), {1, 4}));
}

// Lowers the quality for a single box as large as the picture, which would have been its frame.
CQuality CPictureRater::calculateInnerBoxQuality(const CSRect& rect) const {
    if (evidence.BoxRects.Size() != 1 || !DoRectsOverlap(evidence.BoxRects.First(), rect))
        return CQuality::BestQuality;
    const CSRect& box = evidence.BoxRects.First();
    const int margin =
        std::max({box.Left - rect.Left, rect.Right - box.Right, box.Top - rect.Top, rect.Bottom - box.Bottom});
    if (margin < 0)
        return CQuality::BestQuality;
    const int point = area.ToPixels(1);
    return GetOppositeQuality(RateRise(IntersectRects(rect, box).Area(), 8 * rect.Area() / 10, rect.Area()) *
        RisingQuality(margin, {point, 5 * point}));
}

}
