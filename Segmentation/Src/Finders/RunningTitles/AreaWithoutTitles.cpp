/*
 * Cuts the running titles, and the empty space around them, out of a copy of the page area. The
 * lines of all titles are noted first, so that the tests for foreign text can skip them. Each side
 * is then handled by itself in up to three steps: a band that ends with a long rule, else a band
 * that ends with the titles, else the columns of the single titles with those gaps between them
 * that hold no text. The first two steps need a band free of other text, while the columns of the
 * titles are cut in any case.
 */
#include "Finders/RunningTitles/AreaWithoutTitles.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

constexpr CQuality MaxNoiseLineQuality = 512;
constexpr int CutBandShare = 4; // the rule lies in this part of the area's height
const Kst::rational MinCutLength(2, 3); // of the area's width
const Kst::rational BackgroundWordShare(7, 8); // of the area

// The heights come from the objects of the titles, not from the hypotheses, so each title must
// have its object by now.
int getMedianKernelHeight(const CHorzRunningTitleHypotheses& titles) {
    Kst::CArray<int> heights;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        Kst::Check(title->GetObject() != nullptr);
        for (const Kst::CPtr<CLineDocumentModelObject>& line : title->GetObject()->GetLines())
            heights.Add(line->GetKernelHeight());
    }
    return CalculateMedian(heights);
}

// Whether the word is a picture of the source document, but not the background.
bool isPictureInZone(const CTitlesSearchData& data, const CWordFragment& word, const CSRect& zone) {
    const CSRect& rect = word.GetRect();
    // A word that covers the whole zone or at least 7/8 of the area counts as background. In an
    // area of 800 by 1000 that means 700000 pixels or more.
    if (rect.IncludesRect(zone) || rect.Area() >= (BackgroundWordShare * data.AreaRect.Area()).Floor())
        return false;
    // On other than digital pages a word that lies wholly in the zone does not hinder the cut;
    // only one that reaches out of it can.
    if (!data.IsDigitalPage && zone.IncludesRect(rect))
        return false;
    return word.IsXPicture() && data.AreaRect.IncludesRect(rect) && IsObjectInsideRegion(word, *data.Area);
}

bool isZoneFreeOfText(const CTitlesSearchData& data, const CSRect& zone, int kernelHeight) {
    auto lines = data.Lines->FindInRect(zone);
    const auto isText = [&](const CLineFragment* line) {
        // Lines of the titles themselves are skipped, which relies on UsedLines being filled
        // before. Another line is ignored as noise only if its quality is 512 or less and both its
        // sides are shorter than a typical title kernel.
        return !data.UsedLines.Has(line) &&
            (line->GetTextQuality() > MaxNoiseLineQuality ||
                std::max(line->GetRect().Width(), line->GetRect().Height()) >= kernelHeight);
    };
    if (std::ranges::any_of(lines, isText))
        return false;
    if (!data.HasTextLayer)
        return true;
    auto words = data.ExtractedObjects->GetWordFragments().FindInRect(zone);
    data.ExtractedObjects->GetTextLayerWords().GetObjectsIntersectingRect(zone, words);
    return std::ranges::none_of(words, [&](const CWordFragment* word) { return isPictureInZone(data, *word, zone); });
}

// The titles of one side, and the band from the edge of the area that ends with them.
class CTitlesBand {
public:
    // The band keeps references to the data and the titles, so it must not outlive them. It is
    // made only for a side that has titles, since the united rectangle and the median height come
    // from them.
    CTitlesBand(const CTitlesSearchData& data, const CHorzRunningTitleHypotheses& titles, bool isTop)
        : data(data),
          titles(titles),
          isTop(isTop),
          titlesRect(UniteRects(titles)),
          kernelHeight(getMedianKernelHeight(titles)) {}

    void CutOut(Image::IRegion& area) const {
        CSeparatorVariant rule;
        if (findRule(rule)) {
            area.SubtractRect(getBand(data.AreaRect.Left, data.AreaRect.Right, rule.GetRect()));
            return;
        }
        const CSRect wholeBand = getBand(data.AreaRect.Left, data.AreaRect.Right, titlesRect);
        if (isZoneFreeOfText(data, wholeBand, kernelHeight))
            area.SubtractRect(wholeBand);
        else
            cutOutTitles(area);
    }

private:
    const CTitlesSearchData& data;
    const CHorzRunningTitleHypotheses& titles;
    const bool isTop;
    const CSRect titlesRect;
    const int kernelHeight;

    // From the edge of the area to the inner side of the rectangle.
    CSRect getBand(int left, int right, const CSRect& inner) const {
        // The inner rectangle itself belongs to the band. For top titles in an area that starts at
        // 100, a rule with its bottom at 160 gives the rows 100 to 160.
        return isTop ? CSRect(left, data.AreaRect.Top, right, inner.Bottom)
                     : CSRect(left, inner.Top, right, data.AreaRect.Bottom);
    }

    // The outermost long rule between titles and body.
    bool findRule(CSeparatorVariant& rule) const {
        const CSRect& areaRect = data.AreaRect;
        const int height = areaRect.Height() / CutBandShare;
        // Rules are sought from the inner side of the titles up to a quarter of the area's height.
        // In an area from 100 to 1100 with top titles that end at 160, that is 160 to 350.
        const CSRect searchRect = isTop
            ? CSRect(areaRect.Left, titlesRect.Bottom, areaRect.Right, areaRect.Top + height)
            : CSRect(areaRect.Left, areaRect.Bottom - height, areaRect.Right, titlesRect.Top);
        Kst::CFastArray<CSeparatorVariant, 16> rules;
        CollectSeparatorVariantsOfFirstSet(
            *data.ExtractedObjects, searchRect, {SK_Black, SK_Dotted, SK_Gradient}, rules);
        for (const CSeparatorVariant& other : rules) {
            if (other.GetWidth() > MinCutLength * areaRect.Width() &&
                (rule.IsEmpty() || (isTop ? other.GetTop() < rule.GetTop() : other.GetBottom() > rule.GetBottom())))
                rule = other;
        }
        // Only the outermost long rule is tested. If it belongs to a table or box, or has text
        // before it, no other rule is tried and the caller goes on without one.
        return !rule.IsEmpty() && !isPartOfFrame(rule.GetRect()) &&
            isZoneFreeOfText(data, getBand(areaRect.Left, areaRect.Right, rule.GetRect()), kernelHeight);
    }

    bool isPartOfFrame(const CSRect& rule) const {
        return std::ranges::any_of(
                   data.SeparatorsBoxes, [&rule](const CSRect& box) { return DoRectsOverlap(rule, box); }) ||
            std::ranges::any_of(data.TableHypotheses,
                [&rule](const CTableSplitLine& table) { return DoRectsOverlap(rule, table.Rect); });
    }

    // Works through the titles from left to right and decides on each gap separately, so text
    // beside one title does not keep the other gaps from being cut.
    void cutOutTitles(Image::IRegion& area) const {
        CHorzRunningTitleHypotheses orderedTitles = titles;
        orderedTitles.QuickSort([](const auto& a, const auto& b) { return a->GetLeft() < b->GetLeft(); });
        const auto cutGap = [&](const CSRect& gap) {
            if (isZoneFreeOfText(data, gap, kernelHeight))
                area.SubtractRect(gap);
        };
        for (int i = 0; i < orderedTitles.Size(); i++) {
            const CSRect& title = orderedTitles[i]->GetRect();
            if (i == 0) {
                cutGap(getBand(data.AreaRect.Left, title.Left, title));
            } else if (const CSRect& previous = orderedTitles[i - 1]->GetRect();
                       !OverlapHorizontally(previous, title)) {
                // A gap between two titles is cut only as deep as the title that ends nearer to
                // the edge. If top titles end at 150 and 180, the gap goes to 150, and text below
                // that row beside the deeper title stays. Titles that share columns have no gap
                // between them.
                const bool isPreviousOuter = isTop ? previous.Bottom < title.Bottom : previous.Top > title.Top;
                cutGap(getBand(previous.Right, title.Left, isPreviousOuter ? previous : title));
            }
            area.SubtractRect(getBand(title.Left, title.Right, title));
        }
        const CSRect& last = orderedTitles.Last()->GetRect();
        cutGap(getBand(last.Right, data.AreaRect.Right, last));
    }
};

}

Kst::CPtr<Image::IRegion> CreateAreaWithoutTitles(CTitlesSearchData& data, const CHorzRunningTitleHypotheses& topTitles,
    const CHorzRunningTitleHypotheses& bottomTitles) {
    // The set may hold lines from an earlier call. It must contain the titles of both sides before
    // the first band is tested, or their own lines would count as foreign text.
    data.UsedLines.DeleteAll();
    for (const CHorzRunningTitleHypotheses* titles : {&topTitles, &bottomTitles}) {
        for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : *titles)
            title->AddLinesTo(data.UsedLines);
    }
    const Kst::CPtr<Image::IRegion> area = data.Area->Copy();
    if (!topTitles.IsEmpty())
        CTitlesBand(data, topTitles, true).CutOut(*area);
    if (!bottomTitles.IsEmpty())
        CTitlesBand(data, bottomTitles, false).CutOut(*area);
    return area;
}

}
