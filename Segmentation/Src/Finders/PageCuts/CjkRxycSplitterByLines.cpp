/*
 * Separates the horizontal from the vertical text of one block in two independent ways, both
 * starting from the extents of the two texts. If these lie apart, the block is cut through the
 * widest gap between them, and the cut is recorded as a split point. Otherwise one text is taken
 * as an island: stretched to an edge of the block, checked for foreign words and white margins,
 * and grown over boxes and lines that it touches. The island and the rest then become two blocks
 * without a split point. Words are handed to the new blocks as the last step of both ways.
 */
#include "Finders/PageCuts/CjkRxycSplitterByLines.h"

#include "Finders/PageCuts/BlockTextExtentsCalculator.h"
#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <TextExtents.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

constexpr int MinTextArea = 6; // in squares of the text height
constexpr int SpecksArea = 16; // in squares of a point
constexpr int MarginSearchSize = 20; // points
constexpr int MinMargin = 3; // points
constexpr int UsualTextHeight = 9; // points
constexpr int LineReach = 2; // text heights

// Across and along are meant relative to the direction given: for a vertical one, across is the
// range of x and along that of y.
CSRect makeRect(bool isVertical, const CShortInterval& across, const CShortInterval& along) {
    return isVertical ? CSRect(across.Begin, along.Begin, across.End, along.End)
                      : CSRect(along.Begin, across.Begin, along.End, across.End);
}

// Answers the text stretched to either edge of the block, or as it is when it reaches one.
Kst::CArray<CSRect> getIslandCandidates(const CSRect& textRect, const CSRect& blockRect, bool isVertical) {
    // For vertical text from x 300 to 500 in a block from 0 to 1000, the candidates run from 0 to
    // 500 and from 300 to 1000. The stretch leaves white margins to be checked on three sides at
    // most.
    const CShortInterval textExtent = GetExtentAcross(textRect, isVertical);
    const CShortInterval blockExtent = GetExtentAcross(blockRect, isVertical);
    if (textExtent.Begin <= blockExtent.Begin || textExtent.End >= blockExtent.End)
        return {textRect};
    const CShortInterval along = GetExtentAlong(textRect, isVertical);
    return {makeRect(isVertical, {blockExtent.Begin, textExtent.End}, along),
        makeRect(isVertical, {textExtent.Begin, blockExtent.End}, along)};
}

// True also when both extents are equal.
bool spansAlong(const CSRect& rect, const CSRect& other, bool isVertical) {
    const CShortInterval extent = GetExtentAlong(rect, isVertical);
    const CShortInterval otherExtent = GetExtentAlong(other, isVertical);
    return extent.Begin <= otherExtent.Begin && extent.End >= otherExtent.End;
}

}

CCjkRxycSplitterByLines::CCjkRxycSplitterByLines(
    CRxycBlock& block, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects)
    : block(block),
      words(words),
      protectedRects(protectedRects),
      point(ConvertPointsToPixels(1, block.GetPage().GetExtractedObjects().GetResolution())) {
    Kst::Check(words != nullptr);
}

CCjkRxycSplitterByLines::~CCjkRxycSplitterByLines() = default;

bool CCjkRxycSplitterByLines::SplitByLineGaps(CRxycSplitResult& result) const {
    CSRect horzText;
    CSRect vertText;
    // Protected rectangles take part here as text, so the gap is not looked for between words
    // alone.
    CBlockTextExtentsCalculator(block, words.Ptr(), protectedRects).Calculate(horzText, vertText);
    if (horzText.IsEmpty() || vertText.IsEmpty())
        return false;
    Kst::CPtr<CSplitPoint> cut;
    // The first order that holds decides. Texts that lie apart both ways are cut horizontally, and
    // if that cut is refused, no vertical one is tried. Texts that just touch, such as one ending
    // at 400 and the other beginning at 400, give no cut.
    if (horzText.Bottom <= vertText.Top)
        cut = makeGapCut(false, horzText.Bottom, vertText.Top);
    else if (vertText.Bottom <= horzText.Top)
        cut = makeGapCut(false, vertText.Bottom, horzText.Top);
    else if (horzText.Right <= vertText.Left)
        cut = makeGapCut(true, horzText.Right, vertText.Left);
    else if (vertText.Right <= horzText.Left)
        cut = makeGapCut(true, vertText.Right, horzText.Left);
    if (cut == nullptr || !isCutAllowed(*cut))
        return false;
    result.SplitPoints.Add(cut);
    CreateChildBlocks(block, cut->IsVertical(), {}, result.SplitPoints, result.NewBlocks);
    DistributeWordFragments(block, result.NewBlocks);
    return !result.NewBlocks.IsEmpty();
}

// Answers null when there is no room between the texts.
Kst::CPtr<CSplitPoint> CCjkRxycSplitterByLines::makeGapCut(bool isVertical, int from, int to) const {
    if (from >= to)
        return nullptr;
    // Stray words may lie between the two texts, so the cut takes the widest free part rather than
    // the whole distance.
    const CShortInterval gap = findWidestGap(isVertical, from, to);
    return new CSplitPoint(
        isVertical, makeRect(isVertical, gap, GetExtentAlong(block.GetRect(), isVertical)), SPK_WhiteGap);
}

// Looks between the sure words of the block that reach into the interval; the whole interval is the gap when they fill
// it.
CShortInterval CCjkRxycSplitterByLines::findWidestGap(bool isVertical, int from, int to) const {
    const TLanguageKind languageKind = block.GetPage().GetPageInfo().GetLanguageKind();
    Kst::CArray<CShortInterval> extents;
    for (const CWordFragment* word : block.GetWordFragments()) {
        const CShortInterval extent = GetExtentAcross(word->GetRect(), isVertical);
        // Extents are clipped to the interval, so a word that reaches in from outside cannot move
        // the gap beyond it.
        if (extent.Begin < to && from < extent.End && IsReliableTextFragment(languageKind, *word))
            extents.Add({std::max<int>(extent.Begin, from), std::min<int>(extent.End, to)});
    }
    MergeIntervals(extents, 0);
    // An empty interval at the end makes the loop measure the space behind the last word too. From
    // 100 to 200 with words at 120 to 130 and 125 to 150, the merged extent is 120 to 150. The
    // gaps are then 20 and 50 wide, and 150 to 200 is answered. Of equal gaps the first is kept.
    extents.Add({to, to});
    CShortInterval widestGap(from, from);
    int begin = from;
    for (const CShortInterval& extent : extents) {
        if (extent.Begin - begin > widestGap.Length())
            widestGap = {begin, extent.Begin};
        begin = extent.End;
    }
    return widestGap.Length() > 0 ? widestGap : CShortInterval(from, to);
}

// The gap must be as thick as the text is high, but only its middle has to be free of reliable
// text. For a thickness of 60 and a text height of 40 the margin is (60 - 20) / 2 = 20 on either
// side, which leaves a strip of 20, half the text height.
bool CCjkRxycSplitterByLines::isCutAllowed(const CSplitPoint& cut) const {
    const int textHeight = block.GetTextHeight();
    const int thickness = GetSizeAcross(cut.GetRect(), cut.IsVertical());
    const int margin = (thickness - textHeight / 2) / 2;
    return thickness >= textHeight &&
        !HasReliableTextInRect(cut.GetRect(), block, cut.IsVertical() ? margin : 0, cut.IsVertical() ? 0 : margin);
}

bool CCjkRxycSplitterByLines::SplitByMargins(CRxycSplitResult& result) const {
    result.NewBlocks.DeleteAll();
    result.SplitPoints.DeleteAll();
    CSRect horzText;
    CSRect vertText;
    CBlockTextExtentsCalculator(block, words.Ptr(), protectedRects).Calculate(horzText, vertText);
    // A negative height counts as 0, which also makes the area limit 0. The wide type keeps the
    // product below from overflowing.
    const long long textHeight = std::max(block.GetTextHeight(), 0);
    // Both texts need some size, or a single odd word would be taken out as an island. At a height
    // of 30 the smaller one needs 6 * 30 * 30 = 5400 pixels, such as 60 by 90.
    if (horzText.IsEmpty() || vertText.IsEmpty() ||
        std::min(horzText.Area(), vertText.Area()) < MinTextArea * textHeight * textHeight)
        return false;
    // A text that covers the other along its own direction is not tried as an island: horizontal
    // text from x 0 to 1000 is passed over when the vertical text lies between 600 and 900.
    const auto tryToCut = [&](const CSRect& text, const CSRect& otherText, bool isVertical) {
        return !spansAlong(text, otherText, isVertical) &&
            cutIsland(getIslandCandidates(text, block.GetRect(), isVertical), isVertical, result);
    };
    // Horizontal text is tried first, and the vertical one only when that fails. A failed try adds
    // no blocks to the result.
    if (!tryToCut(horzText, vertText, false) && !tryToCut(vertText, horzText, true))
        return false;
    DistributeWordFragments(block, result.NewBlocks);
    return true;
}

bool CCjkRxycSplitterByLines::cutIsland(
    const Kst::CArray<CSRect>& candidates, bool isVertical, CRxycSplitResult& result) const {
    // Works on a copy, as the checks may grow the rectangle before the candidate is given up.
    for (CSRect island : candidates) {
        if (hasWords(island, !isVertical) || !hasWhiteMargins(island) || !extendBySeparatorsBoxes(isVertical, island))
            continue;
        extendToLines(isVertical, island);
        // One pixel is added around the island, then it is clipped, as the growth over boxes and
        // lines may have gone beyond the block.
        island.InflateRect(1, 1);
        island.IntersectRect(block.GetRect());
        result.NewBlocks.Add(new CRxycBlock(block.GetPage(), island));
        result.NewBlocks.Add(new CRxycBlock(block.GetPage(), block.GetRect()));
        // The rest keeps the full rectangle of the block, and only its region leaves out the
        // island.
        result.NewBlocks.Last()->SetRegionRects({island});
        return true;
    }
    return false;
}

bool CCjkRxycSplitterByLines::hasWords(const CSRect& rect, bool areVertical) const {
    auto rectWords = words->FindInRect(rect);
    return std::ranges::any_of(
        rectWords, [areVertical](const CWordFragment* word) { return word->IsVertical() == areVertical; });
}

// Whether there is white around the candidate. At the edges of the block no margin is needed.
bool CCjkRxycSplitterByLines::hasWhiteMargins(const CSRect& candidate) const {
    const IExtractedObjects& objects = block.GetPage().GetExtractedObjects();
    const CSRect& blockRect = block.GetRect();
    // Clipped to the page, so that no margin is measured from a side that lies outside it.
    const CSRect rect = IntersectRects(candidate, objects.GetPageRect());
    // At 144 dots per inch a point is 2 pixels. The ink limit is then 16 * 2 * 2 = 64 pixels, the
    // search goes 40 pixels far and a margin needs at least 6.
    const int inkLimit = SpecksArea * point * point;
    const int searchSize = ConvertPointsToPixels(MarginSearchSize, objects.GetResolution());
    const int minMargin = ConvertPointsToPixels(MinMargin, objects.GetResolution());
    const auto isWhite = [&](bool isHorizontal, bool isBackward) {
        return (isHorizontal
                       ? MeasureHorizontalWhiteMargin(rect, inkLimit, objects, searchSize, isBackward)
                       : MeasureVerticalWhiteMargin(rect, inkLimit, objects, searchSize, isBackward)) >= minMargin;
    };
    return (rect.Left == blockRect.Left || isWhite(true, true)) &&
        (rect.Right == blockRect.Right || isWhite(true, false)) &&
        (rect.Top == blockRect.Top || isWhite(false, true)) &&
        (rect.Bottom == blockRect.Bottom || isWhite(false, false));
}

// Takes in the boxes that the rectangle reaches into. False when one of them has text of the other direction.
bool CCjkRxycSplitterByLines::extendBySeparatorsBoxes(bool isVertical, CSRect& rect) const {
    Kst::CArray<CSeparatorsBox> boxes;
    block.GetPage().GetSeparatorsBoxes(*block.GetRegion(), SBK_Loose, false, boxes);
    for (const CSeparatorsBox& box : boxes) {
        CSRect innerRect = box.Rect;
        // A box that overlaps the rectangle by no more than its outermost point does not count as
        // reached.
        innerRect.DeflateRect(point);
        if (!innerRect.Intersects(rect))
            continue;
        if (hasWords(box.Rect, !isVertical))
            return false;
        // The rectangle grows while the boxes are visited, so a later box is compared with the
        // grown one. When the answer is false it may have grown already, and the caller has to
        // drop it.
        rect.UnionRect(box.Rect);
    }
    return true;
}

// Grows the rectangle over its text lines. When other words of the page continue those given, the lines are built anew.
void CCjkRxycSplitterByLines::extendToLines(bool isVertical, CSRect& rect) const {
    IExtractedObjects& objects = block.GetPage().GetExtractedObjects();
    const int textHeight = block.GetTextHeight() != -1
        ? block.GetTextHeight()
        : ConvertPointsToPixels(UsualTextHeight, objects.GetResolution());
    CSRect searchRect = rect;
    // Reaches out only along the lines, at both ends. With a height of 30, vertical text is
    // searched 60 pixels further up and down.
    searchRect.InflateRect(isVertical ? 0 : LineReach * textHeight, isVertical ? LineReach * textHeight : 0);
    searchRect.IntersectRect(block.GetRect());

    Kst::CArray<CWordFragment*> lineWords = collectFreeWords(searchRect, isVertical);
    // Also holds when there are no free words at all. Building lines is worth it only if a word
    // outside the rectangle might continue one inside.
    if (std::ranges::all_of(
            lineWords, [&rect](const CWordFragment* word) { return rect.IncludesRect(word->GetRect()); }))
        return;
    auto knownWords = words->FindInRect<CWordFragment>(searchRect);
    for (CWordFragment* word : knownWords) {
        // The known words join the free ones, so that a line can run through both. Those that are
        // only partly in the search area stay out.
        if (word->IsVertical() == isVertical && searchRect.IncludesRect(word->GetRect()))
            lineWords.Add(word);
    }
    Kst::CArray<CSeparatorVariant> separators;
    // Separators that run along the text are given to the line builder as obstacles.
    CollectSeparatorVariants(objects, searchRect, isVertical, {SK_Black, SK_Dotted}, separators);
    CAreas obstacles;
    for (const CSeparatorVariant& separator : separators) {
        Kst::Check(separator.IsVertical() == isVertical);
        obstacles.Add(separator.GetRectangularArea());
    }

    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    Scrivo::IPageInfo& pageInfo = block.GetPage().GetPageInfo();
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo.GetLanguageKind());
    params->SetRatioB(3);
    params->SetRatioA(2);
    const Kst::CPtr<CLineFragments> lines =
        extraction->CreateSession(&pageInfo)->BuildLines(lineWords, obstacles, &objects, params.Ptr(), nullptr);
    for (const CLineFragment* line : *lines) {
        // A line is taken in only if it touches the rectangle, holds a known word of this
        // direction and none of the other. A line of free words alone adds nothing.
        if (line->GetRect().Intersects(rect) && hasWords(line->GetRect(), isVertical) &&
            !hasWords(line->GetRect(), !isVertical))
            rect.UnionRect(line->GetRect());
    }
}

// Collects the words of the page that are none of those given.
Kst::CArray<CWordFragment*> CCjkRxycSplitterByLines::collectFreeWords(const CSRect& rect, bool areVertical) const {
    const IExtractedObjects& objects = block.GetPage().GetExtractedObjects();
    auto freeWords = objects.GetWordFragments().FindInRect<CWordFragment>(rect);
    objects.GetVertWordFragments().GetObjectsIntersectingRect(rect, freeWords);
    // Words from both lists are judged by their own direction. One that meets a given word of the
    // same direction is taken as known already and dropped.
    RemoveIf(freeWords,
        [&](const auto& word) { return word->IsVertical() != areVertical || hasWords(word->GetRect(), areVertical); });
    return freeWords;
}

}
