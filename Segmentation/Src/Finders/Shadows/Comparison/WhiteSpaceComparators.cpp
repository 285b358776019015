/*
 * Scores two document hypotheses by the white space around them. One comparison sets the narrowest
 * margins between document and region against each other. The other takes the strips that one
 * document cuts off and the other keeps, and CWhiteBandFinder rates each of them: it measures how
 * much of every row or column is white, picks the band nearest to the document, and rates the size
 * and place of that band and the text beyond it. Measuring has to come first, since the band
 * search reads the lengths it leaves behind. The four sides stay separate in the result.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Shares of the length of the document's side
const Kst::rational MinWhiteLength(328, 361);
const CQualityRange<Kst::rational> WhiteLengths{{573, 1150}, {1571, 2051}};

// Text heights
const CQualityRange<Kst::rational> DocumentDistances{{184, 265}, {1681, 536}};
const CQualityRange<Kst::rational> OuterDistances{{391, 924}, {3821, 1802}};

const CQualityRange<Kst::rational> OuterTextShares{{39, 605}, {1883, 3873}}; // of the free space
const CQuality MinTextQuality = 512;

enum TWhiteIsolation { WI_Left, WI_Top, WI_Right, WI_Bottom, WI_Count };

// Turns a range of ratios into one of lengths: DocumentDistances at a text height of 40 becomes 28
// to 125.
CQualityRange<long long> scale(const CQualityRange<Kst::rational>& range, int length) {
    return {(length * range.First).Round(), (length * range.Second).Round()};
}

// The narrowest of the four margins is the width, so a document that touches its region at one
// side has none, and one that sticks out counts as zero as well.
int getFrameWidth(const CShadowHypothesis& hypothesis) {
    const CSRect& document = hypothesis.FinderResult->Rect;
    const Kst::CRect region = hypothesis.FinderResult->Region->GetBoundingRect();
    return std::max(std::min({document.Left - region.Left, document.Top - region.Top, region.Right - document.Right,
                        region.Bottom - document.Bottom}),
        0);
}

// What one hypothesis cuts off at one side of its document and the other one keeps.
struct CCutStrip {
    CSRect Rect;
    bool IsBesideText; // left or right of the document, not above or below
    bool IsBeforeDocument; // left or above
    int SideLength; // of the document along the strip
};

// Looks for a white band that parts the document from what is cut off.
class CWhiteBandFinder {
public:
    CWhiteBandFinder(const CCutStrip& strip, const CComparatorsCommonData& data)
        : strip(strip),
          data(data),
          context(*data.ContextObjects),
          extractedObjects(*data.PageObjects->GetExtractedObjects()) {}

    CQuality CalculateIsolation();

private:
    const CCutStrip& strip;
    const CComparatorsCommonData& data;
    const CShadowContextObjects& context;
    const IExtractedObjects& extractedObjects;
    Kst::CArray<int> whiteLengths; // of each row or column of the strip, along the document

    void measureWhiteLengths();
    void cover(const CSRect& rect);
    CShortInterval findBand() const;
    CQuality calculateOuterQuality(const CSRect& rect) const;
    long long sumText(const CSRect& rect) const;
    bool isInNoiseZone(const CSRect& word) const;
    long long sumRules(const CSRect& rect) const;
    long long sumInvertedZones(const CSRect& rect) const;
};

CQuality CWhiteBandFinder::CalculateIsolation() {
    measureWhiteLengths();
    const CShortInterval band = findBand();
    if (band.IsEmpty())
        return CQuality::WorstQuality;
    const int before = band.Begin;
    const int behind = whiteLengths.Size() - band.End;
    // The document lies behind a strip that comes before it. In a strip of 200 columns left of the
    // document, a band from 120 to 170 has an outer distance of 120 and a document distance of 30;
    // right of it the two swap.
    const int outerDistance = strip.IsBeforeDocument ? before : behind;
    const int documentDistance = strip.IsBeforeDocument ? behind : before;
    const int meanLength = static_cast<int>(CalculateSum(whiteLengths.GetPtr(), band.Begin, band.End) / band.Length());
    const int textHeight = context.TextHeight;
    const CQuality quality = RisingQuality(meanLength, scale(WhiteLengths, strip.SideLength)) *
        RisingQuality(band.Length(), {textHeight, 9 * textHeight}) *
        RisingQuality(outerDistance, scale(OuterDistances, textHeight)) *
        FallingQuality(documentDistance, scale(DocumentDistances, textHeight));
    if (quality == CQuality::WorstQuality)
        return quality;

    // Keeps what lies on the far side of the band. With a band from 120 to 170, a left strip that
    // begins at 300 leaves 300 to 420, and a right one that begins at 2000 leaves everything from
    // 2170 on.
    CSRect outerRect = strip.Rect;
    if (strip.IsBesideText && strip.IsBeforeDocument)
        outerRect.Right = outerRect.Left + band.Begin;
    else if (strip.IsBesideText)
        outerRect.Left += band.End;
    else if (strip.IsBeforeDocument)
        outerRect.Bottom = outerRect.Top + band.Begin;
    else
        outerRect.Top += band.End;
    return quality * calculateOuterQuality(outerRect);
}

void CWhiteBandFinder::measureWhiteLengths() {
    const CSRect& rect = strip.Rect;
    const int count = GetSizeAcross(rect, strip.IsBesideText);
    // One element more than there are rows or columns takes the step of an object that ends at the
    // far edge; it is dropped after the running sum.
    whiteLengths.SetSize(count + 1);
    // All begin as fully white: in a strip 1000 long, a word 40 long over columns 10 to 30 lowers
    // columns 10 to 29 to 960.
    whiteLengths[0] = GetSizeAlong(rect, strip.IsBesideText);

    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    for (const CWordFragment* const word : words) {
        if (!word->HasFreeShape())
            cover(word->GetRect());
        else
            for (const CSRect& part : context.WordRegionRects.GetRects(*word))
                cover(part);
    }
    auto zones = extractedObjects.GetInvertedZones().FindInRect(rect);
    for (const CInvertedZone* const zone : zones) {
        Kst::CArray<CSRect> parts;
        GetRegionRects(*zone->GetRegion(), parts);
        for (const CSRect& part : parts)
            cover(part);
    }
    Kst::CFastArray<CSeparatorVariant, 64> separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, {SK_Black, SK_Dotted}, separators);
    CollectSeparatorVariantsOfSecondSet(extractedObjects, rect, {SK_Black, SK_Dotted}, separators);
    for (const CSeparatorVariant& separator : separators)
        cover(separator.GetRect());

    AccumulateInPlace(whiteLengths.GetPtr(), 0, count);
    whiteLengths.SetSize(count);
    for (int& length : whiteLengths)
        length = std::max(length, 0); // objects may overlap
}

// Writes steps, not lengths: the values are lengths only after the running sum in
// measureWhiteLengths.
void CWhiteBandFinder::cover(const CSRect& rect) {
    const CSRect visibleRect = IntersectRects(rect, strip.Rect);
    if (visibleRect.IsEmpty())
        return;
    const int start = GetExtentAcross(strip.Rect, strip.IsBesideText).Begin;
    const CShortInterval extent = GetExtentAcross(visibleRect, strip.IsBesideText);
    whiteLengths[extent.Begin - start] -= GetSizeAlong(visibleRect, strip.IsBesideText);
    whiteLengths[extent.End - start] += GetSizeAlong(visibleRect, strip.IsBesideText);
}

// The white band nearest to the document, in rows or columns of the strip.
CShortInterval CWhiteBandFinder::findBand() const {
    const int* const lengths = whiteLengths.GetPtr();
    const int count = whiteLengths.Size();
    const int minLength = (strip.SideLength * MinWhiteLength).Round();
    // A strip behind the document is searched from its start, one before it from its end. With a
    // side length of 1000 the limit is 909, and behind the document the lengths 800, 950, 960,
    // 700, 980 give a band of the second and third element.
    if (!strip.IsBeforeDocument) {
        const int begin = FindFirstNotLess(lengths, 0, count, minLength);
        return {begin, begin == count ? count : FindFirstNotGreater(lengths, begin, count, minLength - 1)};
    }
    const int end = FindLastNotLess(lengths, 0, count, minLength);
    return {end <= 0 ? 0 : std::max(FindLastNotGreater(lengths, 0, end, minLength - 1), 0), std::max(end, 0)};
}

// Rates how little of what lies beyond the band is text.
CQuality CWhiteBandFinder::calculateOuterQuality(const CSRect& rect) const {
    const long long textArea = sumText(rect);
    const long long freeArea = rect.Area() - textArea - sumRules(rect) - sumInvertedZones(rect);
    // Without free space the ratio could not be formed. Text of 20000 against a free area of 60000
    // gives 1/3, inside the ramp from about 0.06 to 0.49.
    return freeArea <= 0 ? CQuality::WorstQuality : FallingQuality(Kst::rational(textArea, freeArea), OuterTextShares);
}

// Words are weighed over the whole strip to find which direction prevails, but the area returned
// covers only the given rectangle. Beside the document the vertical words win if their weight is
// greater, and a tie goes to the others; above and below it they are not asked.
long long CWhiteBandFinder::sumText(const CSRect& rect) const {
    struct CText {
        long long Weight = 0;
        long long CoveredArea = 0;
    };
    const auto measure = [&](const CWordFragments& pageWords, bool isVertical) {
        CText text;
        auto words = pageWords.FindInRect(strip.Rect);
        for (const CWordFragment* const word : words) {
            const CSRect& wordRect = word->GetRect();
            // Words more than twice as large across their direction as along it are dropped, such
            // as one 10 wide and 30 high among the horizontal words.
            if (word->GetQuality() < MinTextQuality || isInNoiseZone(wordRect) ||
                GetSizeAcross(wordRect, isVertical) > 2 * GetSizeAlong(wordRect, isVertical))
                continue;
            text.Weight += word->GetQuality().Scale(wordRect.Area());
            text.CoveredArea += GetObjectAreaInRect(*word, rect);
        }
        return text;
    };
    const CText text = measure(extractedObjects.GetWordFragments(), false);
    if (!strip.IsBesideText)
        return text.CoveredArea;
    const CText vertText = measure(extractedObjects.GetVertWordFragments(), true);
    return vertText.Weight > text.Weight ? vertText.CoveredArea : text.CoveredArea;
}

bool CWhiteBandFinder::isInNoiseZone(const CSRect& word) const {
    for (const CInvertedZone* const zone : context.NoiseInvertedZones) {
        if (zone->GetRect().Intersects(word))
            return true;
    }
    return false;
}

// Measures the thin rules that run along the strip.
long long CWhiteBandFinder::sumRules(const CSRect& rect) const {
    Kst::CFastArray<CSeparatorVariant, 64> rules;
    CollectSeparatorVariants(extractedObjects, rect, strip.IsBesideText, {SK_Black, SK_Dotted}, rules);
    long long area = 0;
    for (const CSeparatorVariant& rule : rules) {
        // Black rules count up to half a text height in thickness, so 15 at a height of 30; others
        // count at any thickness.
        if (!rule.IsBlack() || std::min(rule.GetWidth(), rule.GetHeight()) <= context.TextHeight / 2)
            area += IntersectRects(rule.GetRect(), rect).Area();
    }
    return area;
}

long long CWhiteBandFinder::sumInvertedZones(const CSRect& rect) const {
    Kst::CArray<CInvertedZone*> zones;
    CollectInvertedZonesInRegion(extractedObjects, *data.AnalyzedArea, zones);
    long long area = 0;
    for (const CInvertedZone* const zone : zones) {
        // A free shape is solid if it fills more than 95 percent of its rectangle. Noise zones are
        // not subtracted, and sumText skips words that touch them, so their area stays in the free
        // space.
        const bool isSolid =
            !zone->HasFreeShape() || 100 * zone->GetOwnRegion()->GetArea() > 95 * zone->GetRect().Area();
        if (isSolid && !context.NoiseInvertedZones.Has(zone))
            area += GetObjectAreaInRect(*zone, rect);
    }
    return area;
}

}

int CompareByWhiteFrame(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const int difference = getFrameWidth(pair.First) - getFrameWidth(pair.Second);
    const int score = GetScore(RisingQuality(std::abs(difference), {0, 2 * data.ContextObjects->TextHeight}));
    // The ramp sees only the size of the difference; the sign is put back here, so exchanging the
    // pair negates the score.
    return difference > 0 ? score : -score;
}

std::array<double, 4> CompareByWhiteIsolation(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareMerits(pair, [&](const CShadowHypothesis& cutter, const CShadowHypothesis& keeper) {
        const CSRect& cut = cutter.FinderResult->Rect;
        const CSRect& kept = keeper.FinderResult->Rect;
        // The order must match TWhiteIsolation, whose values index the result. Strips span the
        // side of the cutting document, so the corners belong to none.
        const CCutStrip strips[] = {
            {{kept.Left, cut.Top, cut.Left, cut.Bottom}, true, true, cut.Height()},
            {{cut.Left, kept.Top, cut.Right, cut.Top}, false, true, cut.Width()},
            {{cut.Right, cut.Top, kept.Right, cut.Bottom}, true, false, cut.Height()},
            {{cut.Left, cut.Bottom, cut.Right, kept.Bottom}, false, false, cut.Width()},
        };
        std::array<double, WI_Count> isolations{};
        for (int side = 0; side < WI_Count; side++) {
            // Where the keeper reaches no further, the strip is empty and the isolation stays 0.
            if (!strips[side].Rect.IsEmpty())
                isolations[side] = CWhiteBandFinder(strips[side], data).CalculateIsolation().ToDouble();
        }
        return isolations;
    });
}

}
