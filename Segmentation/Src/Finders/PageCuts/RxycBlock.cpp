/*
 * Keeps the state of one block: its rectangle, the cut-outs, the cuts at its sides, its words and
 * the measures of its text. The region is derived from the rectangle and the cut-outs on demand
 * and kept until one of them changes. The measures are not kept up to date like that: they hold
 * what the last `CalculateTextProperties` found, so it has to run again after the words, the
 * rectangle or the direction change. It measures the text through a helper that gathers the
 * reliable words of one direction.
 */
#include "Finders/PageCuts/RxycBlock.h"

#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include "Objects/Tables/SplitPoint.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageInfo.h>
#include <RasterInfo.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Words of the other direction are left out, so a block of mixed text needs one call for each
// direction.
void collectReliableWords(const CRxycBlock& block, bool areVertical, CWords& words) {
    const TLanguageKind languageKind = block.GetPage().GetPageInfo().GetLanguageKind();
    for (CWordFragment* word : block.GetWordFragments()) {
        if (word->IsVertical() == areVertical && IsReliableTextFragment(languageKind, *word))
            words.Add(word);
    }
}

// Unites all objects that do not stick out of `outerRect`.
template <class TObjects> CSRect uniteInnerRects(const TObjects& objects, const CSRect& outerRect) {
    CSRect result;
    for (const CRectangularArea* object : objects) {
        // The tolerance lets an object stick out slightly, so the result may exceed `outerRect` by
        // as much. It stays empty when no object fits.
        if (!ExceedsRectWithTolerance(object->GetRect(), outerRect))
            result.UnionRect(object->GetRect());
    }
    return result;
}

template <class TSeparators> void addAreas(const TSeparators& separators, bool areVertical, CAreas& areas) {
    for (const CPageSeparator* separator : separators) {
        // Mixed up directions would let separators along the lines pass for separators between
        // words.
        Kst::Check(separator->IsVertical() == areVertical);
        areas.Add(separator);
    }
}

// Answers the mean of two measures, or the known one.
int combineMeasures(int a, int b) {
    // With 10 and 13 the answer is 11, with -1 and 13 it is 13; two unknown measures stay -1.
    return a == -1 ? b : b == -1 ? a : (a + b) / 2;
}

// The words of one direction of a block and their measures.
class CTextMeasurer {
public:
    CTextMeasurer(const CRxycBlock& block, bool isVertical)
        : isVertical(isVertical),
          objects(block.GetPage().GetExtractedObjects()),
          session(Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
                      ->CreateSession(&block.GetPage().GetPageInfo())) {
        collectReliableWords(block, isVertical, words);
        // Words that stick out too far are missing from the rectangle, but they stay in `words`
        // and are measured.
        rect = uniteInnerRects(words, block.GetRect());
    }

    const CSRect& GetWordsRect() const { return rect; }

    int MeasureTextHeight() const { return session->MeasureTextHeight(words, false, objects.GetResolution()); }
    int MeasureLineGap(int textHeight) const {
        return session->MeasureLineGap(words, false, objects.GetResolution(), textHeight);
    }
    // The separators are those that may stand between two words of a line.
    int MeasureWordGap(int textHeight) const {
        CAreas areas;
        // Lines of vertical text run downwards, so there the horizontal separators stand between
        // words, and the vertical ones in horizontal text.
        addAreas(isVertical ? objects.GetHorzBlackSeparators() : objects.GetVertBlackSeparators(), !isVertical, areas);
        addAreas(
            isVertical ? objects.GetHorzDottedSeparators() : objects.GetVertDottedSeparators(), !isVertical, areas);
        addAreas(isVertical ? objects.GetHorzWhiteSeparators() : objects.GetVertWhiteSeparators(), !isVertical, areas);
        return session->MeasureWordGap(words, areas, objects.GetResolution(), textHeight);
    }

private:
    const bool isVertical;
    const IExtractedObjects& objects;
    const Kst::CPtr<IObjectsExtractionSession> session;
    CWords words;
    CSRect rect;
};

}

// On a page with horizontal text only the direction is settled from the start, and
// `CalculateTextProperties` then measures just the horizontal words. The words start empty;
// whoever makes the block fills them.
CRxycBlock::CRxycBlock(CRxycPage& page, const CSRect& rect)
    : CRectangularArea(rect),
      TextDirection(page.IsHorizontalTextOnly() ? BD_Horizontal : BD_Unknown),
      DirectionEvidence(page.IsHorizontalTextOnly() ? TDE_Horizontal : TDE_None),
      page(page),
      wordFragments(new CWordFragments) {
}

CRxycBlock::~CRxycBlock() = default;

void CRxycBlock::SetBoundary(TRxycBlockSide side, CSplitPoint* splitPoint) {
    boundaries[side] = splitPoint;
}

// Copies the pointers, so both blocks refer to the same cuts. `GetInnerCutsQuality` relies on this
// to tell inherited sides from new ones.
void CRxycBlock::CopyBoundaries(const CRxycBlock& other) {
    std::copy(std::begin(other.boundaries), std::end(other.boundaries), boundaries);
}

CSRect CRxycBlock::GetInnerRect(unsigned partKinds) const {
    const auto getCutRect = [this, partKinds](TRxycBlockSide side) -> const CSRect* {
        const CSplitPoint* cut = GetBoundary(side);
        // The side of a box may be without separators.
        const bool isCounted = cut != nullptr && !cut->GetParts().IsEmpty() && (cut->GetPartKinds() & ~partKinds) == 0;
        return isCounted ? &cut->GetRect() : nullptr;
    };
    CSRect rect = GetRect();
    if (const CSRect* left = getCutRect(RBS_Left))
        rect.Left = std::max(rect.Left, left->Right);
    if (const CSRect* top = getCutRect(RBS_Top))
        rect.Top = std::max(rect.Top, top->Bottom);
    if (const CSRect* right = getCutRect(RBS_Right))
        rect.Right = std::min(rect.Right, right->Left);
    if (const CSRect* bottom = getCutRect(RBS_Bottom))
        rect.Bottom = std::min(rect.Bottom, bottom->Top);
    return rect;
}

void CRxycBlock::SetRegionRects(const Kst::CArray<CSRect>& newCutOutRects) {
    // Gathered in a new array before the old one is replaced, so the block's own
    // `GetCutOutRects()` may be passed in.
    Kst::CArray<CSRect> ownRects; // most blocks keep few of them
    for (const CSRect& rect : newCutOutRects) {
        if (rect.Intersects(GetRect()))
            ownRects.Add(rect);
    }
    cutOutRects = std::move(ownRects);
    // Must be reset here, since `GetRegion` notices a changed rectangle by itself but not changed
    // cut-outs.
    region = nullptr;
}

Kst::CPtr<const Image::IRegion> CRxycBlock::GetRegion() const {
    // A change makes a new region and leaves the old one as it was, so whoever still holds that
    // one sees the former shape.
    if (region == nullptr || regionRect != GetRect()) {
        region = buildRegion();
        regionRect = GetRect();
    }
    return region;
}

Kst::CPtr<const Image::IRegion> CRxycBlock::buildRegion() const {
    const Kst::CPtr<Image::IRegion> result = CreateRegion(GetRect());
    if (!cutOutRects.IsEmpty())
        result->SubtractRegion(*CreateRegionFromRects(cutOutRects));
    return result;
}

bool CRxycBlock::IntersectsRegion(const Image::IRegion& other) const {
    return cutOutRects.IsEmpty() ? other.IntersectsRect(GetRect()) : other.Intersects(*GetRegion());
}

bool CRxycBlock::IsInsideRegion(const Image::IRegion& other) const {
    // If the whole rectangle is inside, so is the region. Otherwise the block can be inside only
    // if cut-outs take away what sticks out, and the costly test is needed just then.
    return other.ContainsRect(GetRect()) || (!cutOutRects.IsEmpty() && other.ContainsRegion(*GetRegion()));
}

int CRxycBlock::CalculateUncutWidth(const CSRect& rect) const {
    return calculateUncutLength(rect, false);
}

int CRxycBlock::CalculateUncutHeight(const CSRect& rect) const {
    return calculateUncutLength(rect, true);
}

// Measures heights when `isVertical` is set, widths otherwise. A block spanning 0 to 100 and a
// rectangle spanning 10 to 60 share 50; cut-outs at 20 to 30 and 25 to 40 merge into 20 to 40,
// which leaves 30. A cut-out counts with its full extent even if it overlaps only a part of the
// rectangle's other dimension.
int CRxycBlock::calculateUncutLength(const CSRect& rect, bool isVertical) const {
    if (isVertical ? !OverlapHorizontally(GetRect(), rect) : !OverlapVertically(GetRect(), rect))
        return 0;
    Kst::CFastArray<CShortInterval, 16> cutIntervals;
    for (const CSRect& cutOutRect : cutOutRects) {
        const CSRect common = IntersectRects(IntersectRects(cutOutRect, GetRect()), rect);
        if (!common.IsEmpty())
            cutIntervals.Add(CSplitPoint::GetExtentAlong(isVertical, common));
    }
    // Without merging, places under two cut-outs would be subtracted twice, and the check below
    // could fail.
    MergeIntervals(cutIntervals, 0);
    const CShortInterval extent = CSplitPoint::GetExtentAlong(isVertical, rect);
    const CShortInterval blockExtent = CSplitPoint::GetExtentAlong(isVertical, GetRect());
    const int length = std::min(extent.End, blockExtent.End) - std::max(extent.Begin, blockExtent.Begin);
    const int uncutLength = std::max(length, 0) - CalculateIntervalsLength(cutIntervals);
    Kst::Check(uncutLength >= 0);
    return uncutLength;
}

CSRect CRxycBlock::CalculateObjectsRect(bool isWordsOnly) const {
    CSRect result = uniteInnerRects(*wordFragments, GetRect());
    if (isWordsOnly)
        return result;
    if (!HasFlag(RBF_Inverted)) {
        auto pictures = page.GetExtractedObjects().GetExtraRasterComponents().FindInRect(result);
        result.UnionRect(uniteInnerRects(pictures, result));
    }
    const Kst::CPtr<const Image::IRegion> ownRegion = GetRegion();
    // The boxes are looked up in the block's region and not in the rectangle found so far, so they
    // can widen the result even where there are no words.
    for (const int kind : {SBK_Tight, SBK_Loose}) {
        Kst::CArray<CSeparatorsBox> boxes;
        page.GetSeparatorsBoxes(*ownRegion, kind, false, boxes);
        for (const CSeparatorsBox& box : boxes)
            result.UnionRect(box.Rect);
    }
    return result;
}

void CRxycBlock::CalculateTextProperties() {
    // Reset first, because the calculations below set only what they find; old measures would
    // otherwise survive.
    textHeight = lineGap = wordGap = -1;
    if (TextDirection == BD_Unknown)
        calculateMixedTextProperties();
    else
        calculateTextProperties(TextDirection == BD_Vertical);
    // The words may stick out by the tolerance of `uniteInnerRects`; this cuts the excess off.
    contentRect.IntersectRect(GetRect());
}

void CRxycBlock::calculateTextProperties(bool isVertical) {
    const CTextMeasurer measurer(*this, isVertical);
    contentRect = measurer.GetWordsRect();
    textHeight = measurer.MeasureTextHeight();
    // Both gaps are measured in relation to the text height, so without one they stay unknown.
    if (textHeight != -1) {
        lineGap = measurer.MeasureLineGap(textHeight);
        wordGap = measurer.MeasureWordGap(textHeight);
    }
}

void CRxycBlock::calculateMixedTextProperties() {
    const CTextMeasurer horizontal(*this, false);
    const CTextMeasurer vertical(*this, true);
    const int horizontalHeight = horizontal.MeasureTextHeight();
    const int verticalHeight = vertical.MeasureTextHeight();
    // Just one direction has measurable text, so the block is measured as if it had that
    // direction: with -1 and 20 it is taken as vertical. The other direction's words then do not
    // count in the content rectangle either.
    if ((horizontalHeight == -1) != (verticalHeight == -1)) {
        calculateTextProperties(horizontalHeight == -1);
        return;
    }
    contentRect = UniteRects(horizontal.GetWordsRect(), vertical.GetWordsRect());
    if (horizontalHeight == -1)
        return;
    // Both directions get the same mean height for their gaps: 20 and 24 make 22.
    textHeight = (horizontalHeight + verticalHeight) / 2;
    lineGap = combineMeasures(horizontal.MeasureLineGap(textHeight), vertical.MeasureLineGap(textHeight));
    wordGap = combineMeasures(horizontal.MeasureWordGap(textHeight), vertical.MeasureWordGap(textHeight));
}

CQuality CRxycBlock::GetInnerCutsQuality() const {
    if (GetFirstChild() == nullptr)
        return CQuality::WorstQuality;
    CQuality quality = CQuality::BestQuality;
    for (const CRxycBlock* child = GetFirstChild(); child != nullptr; child = child->GetNextSibling()) {
        for (const TRxycBlockSide side : {RBS_Left, RBS_Top, RBS_Right, RBS_Bottom}) {
            const CSplitPoint* cut = child->GetBoundary(side);
            // A side that a child shares with this block was cut further up the tree and says
            // nothing about the cuts in here. A cut between two children is met twice, which does
            // not change the minimum.
            if (cut != nullptr && cut != GetBoundary(side))
                quality = std::min(quality, cut->GetQuality());
        }
    }
    return quality;
}

}
