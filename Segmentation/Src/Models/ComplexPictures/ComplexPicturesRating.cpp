/*
 * Rates the pictures of a page one by one and then the page as a whole. A picture gets a base
 * quality from the text on it, the answers of two classifiers and statistics of its components.
 * The page combines the picture qualities by area with the share of the page they cover and with a
 * penalty for words that are in no picture or block. Pictures must be rated before the page,
 * because the page reads their qualities.
 */
#include "Models/ComplexPictures/ComplexPicturesRating.h"

#include <algorithm>
#include <climits>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

const CQuality MinWordQuality = 384;
const CQuality WordInPictureBonus = 896; // a word on a picture says little against it
const CQuality NoTextBonus = 512;
const CQuality CoverageBonus = 256;
const CQuality MaxDistanceQuality = 768;

// See `FallingQuality`; areas may be too large for it.
CQuality rateArea(long long area, long long good, long long bad) {
    // The early answers leave only areas strictly between the limits, so the ratio stays between 0
    // and 1 and its divisor is positive, even when both limits are equal.
    if (area <= good)
        return CQuality::BestQuality;
    return area >= bad ? CQuality(CQuality::WorstQuality) : CQuality(bad - area, bad - good);
}

}

void CComplexPicturesRating::RatePicture(CPictureDocumentModelObject& picture) const {
    const CPicturePart& part = picture.GetPictureRect();
    picture.SetBaseQuality(rateTextOnPicture(picture));
    picture.SetClassifierQualities(page.RatePicture(*part.Region, u"Pictures.PictureDescriptive"),
        page.RatePicture(*part.Region, u"Pictures.PictureVsText"));
    picture.SetComponentStatistics(measureComponents(part));
    picture.UpdateRect();
}

CQuality CComplexPicturesRating::rateTextOnPicture(const CPictureDocumentModelObject& picture) const {
    const CPicturePart& part = picture.GetPictureRect();
    const auto& texts = picture.GetInnerObjects();
    long long textArea = 0;
    for (const Kst::CPtr<CDocumentModelObject>& text : texts)
        textArea += text->GetRect().Area();
    const long long area = part.Region->GetArea();
    // Text may take an eighth of the picture at no cost, and the quality then falls evenly. On a
    // picture of 800 pixels the limits are 100 and 1200, so texts of 650 give (1200 - 650) / 1100,
    // one half. The upper limit exceeds the picture because the texts are measured by their
    // rectangles, which can overlap or stick out.
    const CQuality freeAreaQuality = rateArea(textArea, area / 8, 3 * area / 2);
    // Words on a background are expected to belong to the blocks above it, so they are not looked
    // at one by one.
    if (picture.IsBackground())
        return freeAreaQuality;
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), part.Rect)) {
        const bool isInText = std::ranges::any_of(texts, [word](const Kst::CPtr<CDocumentModelObject>& text) {
            return text->GetRect().IncludesRect(word->GetRect());
        });
        // Words within the inner texts are passed over because their area has already been
        // counted.
        if (!isInText && IsObjectInsideRegion(*word, *part.Region))
            quality = quality * (rateAsNoText(*word) | WordInPictureBonus);
    }
    return freeAreaQuality * quality;
}

CPictureComponents CComplexPicturesRating::measureComponents(const CPicturePart& picture) const {
    CPictureComponents components{0, 0, 0, 0};
    const auto add = [&picture](const CRasterComponents& container, int& mass, int& extent) {
        for (const CRasterComponent* component : FindObjects(container, picture.Rect)) {
            // A component that sticks out of the bounds is left out, so a frame or shape that goes
            // on beyond the picture does not distort its statistics.
            if (picture.Rect.IncludesRect(component->GetRect()) &&
                picture.Region->IntersectsRect(component->GetRect())) {
                mass += component->BlackPixels;
                extent += component->RowRuns + component->ColumnRuns;
            }
        }
    };
    add(page.Objects.GetRasterComponents(), components.SmallMass, components.SmallExtent);
    add(page.Objects.GetExtraRasterComponents(), components.LargeMass, components.LargeExtent);
    return components;
}

// Rates whether the word is a mark and no text: unsure, high or small. The best quality means that it says nothing
// against a picture.
CQuality CComplexPicturesRating::rateAsNoText(const CWordFragment& word) const {
    if (word.GetQuality() > MinWordQuality && isIsolated(word))
        return CQuality::BestQuality;
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    const CQuality doubt = GetOppositeQuality(word.GetQuality());
    const CQuality heightQuality = FallingQuality(height, {page.ToPixels(3), page.ToPixels(6)});
    const CQuality widthQuality = FallingQuality(width, {page.ToPixels(8), page.ToPixels(16)});
    // Being small, badly read or narrow each speaks for a mark. Narrowness falls from the best at
    // width 0 to the worst at twice the height: a word 10 wide and 20 high gets (40 - 10) / 40,
    // three quarters.
    return (heightQuality | widthQuality) | (((doubt | NoTextBonus) | doubt) | FallingQuality(width, {0, 2 * height}));
}

bool CComplexPicturesRating::isIsolated(const CWordFragment& word) const {
    // Cut to the page, since a word at its edge would otherwise reach outside the image once it is
    // inflated.
    const CSRect rect = IntersectRects(InflatedRect(word.GetRect(), 1), page.Objects.GetPageRect());
    // An unknown line height of -1 makes the first operand 0 here and in the next line, so the
    // limits in points take over. A line height of 40 gives an ink limit of 400.
    const int inkLimit = std::max(lineHeight * lineHeight / 4, page.ToPixels(8));
    const int searchSize = std::max(lineHeight / 2, page.ToPixels(4)) + 1;
    const auto measure = word.IsInverted() ? MeasureInvertedRectIsolation : MeasureRectIsolation;
    return measure(rect, inkLimit, *page.Objects.GetRunLengthImage(), *page.Objects.GetTransposedImage(), searchSize,
               false) > 1;
}

CQuality CComplexPicturesRating::RatePage(
    const CPictures& pictures, const Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks) const {
    Kst::CArray<CQualityPerPiece> pieces;
    long long picturesArea = 0;
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : pictures) {
        const long long area = picture->GetPictureRect().Region->GetArea();
        pieces.Add({picture->GetQuality(), area});
        picturesArea += area;
    }
    const long long area = page.Area.GetArea();
    // Coverage rises from a sixteenth of the area to a third of it. For an area of 4800 the limits
    // are 300 and 1600, so pictures of 950 give 650 / 1300, one half; more than a third brings no
    // further gain.
    const CQuality coverage = picturesArea <= area / 16
        ? CQuality(CQuality::WorstQuality)
        : CQuality(std::min(picturesArea, area / 3) - area / 16, std::max(area / 3 - area / 16, 1LL));

    CQuality wordsQuality = CQuality::BestQuality;
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), page.AreaRect)) {
        const CSRect& rect = word->GetRect();
        // A block has to contain the whole word to explain it, while for a picture it is enough to
        // touch the word with its region.
        const bool isExplained = !page.Area.IntersectsRect(rect) ||
            std::ranges::any_of(
                blocks, [&rect](const Kst::CPtr<CFoundBlock>& block) { return block->GetRect().IncludesRect(rect); }) ||
            std::ranges::any_of(pictures, [&](const Kst::CPtr<CPictureDocumentModelObject>& picture) {
                const CPicturePart& part = picture->GetPictureRect();
                return DoRectsOverlap(part.Rect, rect) && DoesObjectIntersectRegion(*word, *part.Region);
            });
        if (!isExplained && (word->GetQuality() <= MinWordQuality || !isIsolated(*word)))
            wordsQuality = wordsQuality * rateLostWord(*word, pictures);
    }
    return wordsQuality * (coverage | CoverageBonus) * CQuality::CombineQualities(pieces);
}

// Rates a word that the instance loses. One far from the pictures, or too small to matter, gets the best quality.
CQuality CComplexPicturesRating::rateLostWord(const CWordFragment& word, const CPictures& pictures) const {
    const CSRect& rect = word.GetRect();
    int distance = INT_MAX;
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : pictures) {
        const CSRect& pictureRect = picture->GetPictureRect().Rect;
        distance = std::min(distance, CalculateHorzGap(rect, pictureRect) + CalculateVertGap(rect, pictureRect));
    }
    // The cap leaves a distant word some weight unless its size also excuses it. Without pictures
    // the distance stays `INT_MAX`, and the cap applies as well.
    const CQuality distanceQuality = std::min(RisingQuality(distance, {0, page.ToPixels(36)}), MaxDistanceQuality);
    // The braces matter: with a list `std::minmax` returns values, while with two arguments it
    // would return references to temporaries that are gone after this line.
    const auto [smaller, larger] = std::minmax({rect.Width(), rect.Height()});
    const CQuality sizeQuality = FallingQuality(smaller, {page.ToPixels(8), page.ToPixels(24)}) |
        FallingQuality(larger, {page.ToPixels(12), page.ToPixels(32)});
    const CQuality areaQuality =
        rateArea(GetObjectAreaInRegion(word, page.Area), page.ToPixels(128), page.ToPixels(16384));
    return std::max(sizeQuality, areaQuality) | distanceQuality;
}

}
