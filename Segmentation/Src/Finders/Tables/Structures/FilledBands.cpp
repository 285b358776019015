/*
 * Looks for shaded stripes that span a table region as rows or columns, and drops the cuts that
 * lie inside such stripes. Candidates come from word fragments with too many short runs to be
 * letters and from texture areas; close ones are joined, and a joined band counts when shading
 * covers nearly its full stretch across the region. Both directions share one code path, with
 * areRows choosing which side of a rectangle is the length and which the thickness. The removal
 * takes its bands as an argument and does no search of its own.
 */
#include "Finders/Tables/Structures/FilledBands.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CQuality MaxShadeWordQuality = 256;
const CQuality MinSureRuleQuality = 922;
constexpr int MaxWordOverhang = 6; // points

class CFilledBandsFinder {
public:
    CFilledBandsFinder(const CSRect& rect, const IExtractedObjects& extractedObjects, int lineHeight, bool areRows)
        : rect(rect), extractedObjects(extractedObjects), lineHeight(std::max(lineHeight, 0)), areRows(areRows) {}

    void Find(Kst::CArray<CTableBand>& bands) const {
        Kst::CArray<CTableBand> candidates;
        addShadeWords(candidates);
        addTextureAreas(candidates);
        mergeCandidates(candidates);
        for (const CTableBand& candidate : candidates) {
            // Tested after merging, since one fragment may be too small to fill a stripe that
            // several fill together.
            if (isFilled(candidate))
                bands.Add(candidate);
        }
    }

private:
    const CSRect rect;
    const IExtractedObjects& extractedObjects;
    // An unknown height of -1 becomes 0, so that the limits below do not turn negative: shade
    // words may then not stick out of the region, and bands are joined when they touch or overlap
    // but not over a gap.
    const int lineHeight;
    const bool areRows;

    // A mark of so many short runs that it is a shade and no letter.
    static bool isShadeWord(const CWordFragment& word) {
        const CRasterObjectInfo* const info = word.GetRasterInfo();
        return info != nullptr && word.GetQuality() <= MaxShadeWordQuality &&
            (6 * word.GetRect().Height() < info->RowRuns || 6 * word.GetRect().Width() < info->ColumnRuns);
    }

    CTableBand getExtent(const CSRect& object) const {
        return areRows ? CTableBand{object.Top, object.Bottom} : CTableBand{object.Left, object.Right};
    }

    void addShadeWords(Kst::CArray<CTableBand>& bands) const {
        const int overhang =
            std::min(ConvertPointsToPixels(MaxWordOverhang, extractedObjects.GetResolution()) + 1, lineHeight);
        const CSRect extendedRect = InflatedRect(rect, overhang);
        auto words = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(rect);
        for (const CWordFragment* word : words) {
            if (isShadeWord(*word) && extendedRect.IncludesRect(word->GetRect()))
                bands.Add(getExtent(word->GetRect()));
        }
    }

    // Adds the shades that reach over most of the region and are thicker than text.
    void addTextureAreas(Kst::CArray<CTableBand>& bands) const {
        auto areas = extractedObjects.GetTextureAreas().FindInRect<CTextureArea>(rect);
        for (const CTextureArea* area : areas) {
            // Length and thickness are measured inside the region, while the band gets the area's
            // own extent. In a region 800 wide and 600 high with a line height of 20, a row shade
            // must be at least 600 long and from 41 to 299 thick.
            const CSRect common = IntersectRects(area->GetRect(), rect);
            const int length = areRows ? common.Width() : common.Height();
            const int thickness = areRows ? common.Height() : common.Width();
            if (length >= 3 * (areRows ? rect.Width() : rect.Height()) / 4 && thickness > 2 * lineHeight &&
                thickness < (areRows ? rect.Height() : rect.Width()) / 2)
                bands.Add(getExtent(area->GetRect()));
        }
    }

    void mergeCandidates(Kst::CArray<CTableBand>& bands) const {
        bands.QuickSort([](const CTableBand& a, const CTableBand& b) {
            return a.Begin != b.Begin ? a.Begin < b.Begin : a.End < b.End;
        });
        // Going from the end keeps the indices still to visit valid after a deletion. With a line
        // height of 30 a gap of up to 20 is bridged, so 100-140 and 155-200 become 100-200.
        for (int i = bands.Size() - 2; i >= 0; i--) {
            if (bands[i + 1].Begin > bands[i].End + 2 * lineHeight / 3)
                continue;
            bands[i].End = std::max(bands[i].End, bands[i + 1].End);
            bands.DeleteAt(i + 1);
        }
    }

    // Shades must fill the band, and with a fine pattern: many runs for its area.
    bool isFilled(const CTableBand& band) const {
        const CSRect bandRect = areRows ? CSRect(rect.Left, band.Begin, rect.Right, band.End)
                                        : CSRect(band.Begin, rect.Top, band.End, rect.Bottom);
        if (isInInvertedZone(bandRect))
            return false;
        long long wordsArea = 0;
        long long surelyFilledArea = 0;
        long long runsCount = 0;
        auto words = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(bandRect);
        for (const CWordFragment* word : words) {
            const long long area = GetObjectAreaInRect(*word, bandRect);
            if (!isShadeWord(*word) || area < 1)
                continue;
            wordsArea += area;
            // A word of exactly the limit quality still counts as a shade, but not as surely
            // filled.
            if (word->GetQuality() < MaxShadeWordQuality)
                surelyFilledArea += area;
            const int wordRuns = word->GetRasterInfo()->RowRuns + word->GetRasterInfo()->ColumnRuns;
            const bool sticksOut = !bandRect.IncludesRect(word->GetRect());
            // A word that is partly outside gives the share of its runs that matches its area
            // inside: with half of it in the band, 200 runs count as about 100. The max keeps that
            // share from exceeding one.
            runsCount += sticksOut ? CQuality(area, std::max(area, word->GetRect().Area())).Scale(wordRuns) : wordRuns;
        }
        long long texturesArea = 0;
        auto textures = extractedObjects.GetTextureAreas().FindInRect<CTextureArea>(bandRect);
        for (const CTextureArea* texture : textures) {
            const long long area = GetObjectAreaInRect(*texture, bandRect);
            if (area < 1)
                continue;
            texturesArea += area;
            // Width plus height stands in for the run count here, as if each pixel row and column
            // had one run.
            runsCount += texture->GetRect().Width() + texture->GetRect().Height();
        }
        const long long area = bandRect.Area();
        // Shades must cover more than 15/16 of the band, and the sure ones more than 3/4. A band
        // of 18000 pixels also needs more than 1000 runs, which a few solid blocks would not
        // reach.
        return 16 * (wordsArea + texturesArea) > 15 * area && 4 * (surelyFilledArea + texturesArea) > 3 * area &&
            area / 18 < runsCount;
    }

    bool isInInvertedZone(const CSRect& bandRect) const {
        auto zones = extractedObjects.GetInvertedZones().FindInRect<CInvertedZone>(bandRect);
        return std::ranges::any_of(zones, [&](const CInvertedZone* zone) {
            return InflatedRect(zone->GetRect(), lineHeight / 2).IncludesRect(bandRect);
        });
    }
};

}

void FindFilledBands(const CSRect& rect, const IExtractedObjects& extractedObjects, int lineHeight, bool areRows,
    Kst::CArray<CTableBand>& bands) {
    CFilledBandsFinder(rect, extractedObjects, lineHeight, areRows).Find(bands);
}

void RemoveSplitPointsInsideBands(
    const CSRect& rect, const Kst::CArray<CTableBand>& bands, bool areRows, CSplitPoints& splitPoints) {
    constexpr int Margin = 2;
    const auto isInside = [&](const CSplitPoint& splitPoint) {
        return std::ranges::any_of(bands, [&](const CTableBand& band) {
            // The margin spares the cuts at the band's own edges, which part it from its
            // neighbours. A band up to 4 pixels thick has nothing left between the margins and
            // removes no cut.
            const int begin = band.Begin + Margin;
            const int end = band.End - Margin;
            const CSRect bandRect = areRows ? CSRect(rect.Left - 1, begin, rect.Right + 1, end)
                                            : CSRect(begin, rect.Top - 1, end, rect.Bottom + 1);
            return begin < end && bandRect.IncludesRect(splitPoint.GetRect());
        });
    };
    CSplitPoints left;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        const bool isSureRule =
            (splitPoint->GetPartKinds() & SPK_BlackSeparator) != 0 && splitPoint->GetQuality() >= MinSureRuleQuality;
        if (isSureRule || !isInside(*splitPoint))
            left.Add(splitPoint);
    }
    // The kept cuts stay in their former order.
    splitPoints = std::move(left);
}

}
