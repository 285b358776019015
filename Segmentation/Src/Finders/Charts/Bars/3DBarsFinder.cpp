/*
 * Reconstructs the bars of a column chart drawn in perspective from the straight lines and words
 * inside its frame. The constructor collects the horizontal and vertical lines once, and the other
 * methods only read them. FindBars first settles the width of a front face, since vertical lines
 * are paired by it, then filters the faces and adds bars found from flat lines or from words. Side
 * faces come last, because the checks before them measure front faces alone.
 */
#include "Finders/Charts/Bars/3DBarsFinder.h"

#include "Finders/Charts/Bars/BarsRestorer.h"
#include "Finders/Separators/CornersSeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

C3DBarsFinder::C3DBarsFinder(const IExtractedObjects* objects, int textHeight, const CBarChartFrame& frame)
    : objects(objects),
      textHeight(textHeight),
      frame(frame),
      resolution(objects->GetResolution()),
      searchRect(InflatedRect(frame.Box.GetInnerRect(), -1)) {
    Kst::Check(frame.Type == BCF_ThreeDimensional);
    CollectBarSeparators(*objects, searchRect, false, false, horzSeparators);
    CollectBarSeparators(*objects, searchRect, true, false, vertSeparators);
    // findFrontFaces and addSideFaces leave their loops at the first line that lies too far left,
    // so in another order they would miss lines.
    vertSeparators.QuickSort(
        [](const CSeparatorVariant& a, const CSeparatorVariant& b) { return a.GetRight() > b.GetRight(); });
}

// Writes `result` and `isBaseIrregular` only on success; a false return leaves both as they were.
bool C3DBarsFinder::FindBars(CBarsHypothesis& result, bool& isBaseIrregular) const {
    if (horzSeparators.IsEmpty() || vertSeparators.IsEmpty())
        return false;
    const int width = estimateBarWidth();
    if (width < 1)
        return false;
    CRects faces;
    findFrontFaces(width, faces);
    filterFrontFaces(width, faces);
    if (faces.IsEmpty())
        return false;

    // Y grows downward, so the smallest bottom belongs to the face that ends highest. The list is
    // not empty here, so both iterators can be read.
    const auto [highest, lowest] = std::minmax_element(
        faces.begin(), faces.end(), [](const CSRect& a, const CSRect& b) { return a.Bottom < b.Bottom; });
    // At a width of 50, bottoms at 400 and 404 still share a base, while 400 and 405 make it
    // irregular.
    const bool isIrregular = lowest->Bottom - highest->Bottom >= width / 10;
    const CBarsBase base{true, false, lowest->Bottom};
    CRects extras;
    // Words are extended down to a common base line, which an irregular chart lacks, so that one
    // gets flat bars instead.
    if (isIrregular)
        findFlatBars(faces, width, extras);
    else
        restoreBarsFromWords(base, width, extras);
    CRects newBars;
    SelectNonOverlappingBars(true, extras, faces, newBars);
    faces.Append(newBars);

    const CSRect rect = UniteRects(faces);
    // Faces that end at different heights cannot be tested against one base; they only have to lie
    // within the frame.
    if (isIrregular ? !frame.Box.Rect.IncludesRect(rect)
                    : !AreBarsAlignedAndLong(faces, base, width / 10, 2 * textHeight))
        return false;
    // Has to follow the checks and the choice of the base, as a side edge can move the right, top
    // and bottom of a bar. The reported width stays that of the front.
    addSideFaces(width, faces);
    result = {base, width, std::move(faces)};
    isBaseIrregular = isIrregular;
    return true;
}

// Measures the boxes that stand on the floor, in front of the back wall.
int C3DBarsFinder::estimateBarWidth() const {
    const int tolerance = textHeight / 6;
    Kst::CArray<CSeparatorsBox> boxes;
    CCornersSeparatorsBoxesBuilder(horzSeparators, vertSeparators, tolerance, tolerance).BuildBoxes(boxes);
    const int wallBottom = frame.Box.GetRightSide().Rect.Bottom + tolerance;
    const int floorBottom = frame.Box.GetBottomSide().Rect.Bottom;
    // With the wall's side ending at 500, a tolerance of 3 and the floor ending at 520, boxes with
    // bottoms from 504 to 520 are kept.
    RemoveIf(boxes,
        [=](const CSeparatorsBox& box) { return box.Rect.Bottom <= wallBottom || box.Rect.Bottom > floorBottom; });
    if (boxes.IsEmpty())
        return estimateBarWidthFromSeparators(tolerance);
    const auto [narrowest, widest] = std::minmax_element(boxes.begin(), boxes.end(),
        [](const CSeparatorsBox& a, const CSeparatorsBox& b) { return a.Rect.Width() < b.Rect.Width(); });
    // When the widths differ by the tolerance or more, no single box can stand for them all, and
    // the lengths of the lines decide.
    return widest->Rect.Width() - narrowest->Rect.Width() < tolerance ? boxes[0].Rect.Width()
                                                                      : estimateBarWidthFromSeparators(tolerance);
}

// Takes the most frequent length, which is that of the tops of the bars.
int C3DBarsFinder::estimateBarWidthFromSeparators(int tolerance) const {
    // Indexed by length in pixels. FindBars has already turned down an empty list of horizontal
    // lines, so there is at least one entry.
    Kst::CArray<int> counts;
    for (const CSeparatorVariant& separator : horzSeparators) {
        if (separator.GetWidth() >= counts.Size())
            counts.SetSize(separator.GetWidth() + 1);
        counts[separator.GetWidth()]++;
    }
    // Adds up neighbouring lengths, so that tops measured a few pixels apart support each other.
    SmoothBySlidingSum(counts, tolerance);
    return FindMaxIndex(counts.GetPtr(), 0, counts.Size());
}

void C3DBarsFinder::findFrontFaces(int width, CRects& faces) const {
    // A width of 60 gives a play of 5, so pairs from 56 to 65 pixels across become faces.
    const int play = width / 12;
    for (int i = 0; i < vertSeparators.Size(); i++) {
        const CSRect& right = vertSeparators[i].GetRect();
        for (int j = i + 1; j < vertSeparators.Size(); j++) {
            const CSRect& left = vertSeparators[j].GetRect();
            // The second line moves leftward, so the distance grows, apart from the thickness of
            // the lines, and the first pair that is too wide ends the search.
            const int distance = right.Right - left.Left;
            if (distance > width + play)
                break;
            // The lines must run side by side over more than a quarter of the right one. The union
            // spans both, so a partly broken line still gives a face of full height.
            if (distance > width - play && 4 * GetCommonLengthAlong(right, left, true) > right.Height())
                faces.Add(UniteRects(right, left));
        }
    }
}

// Keeps the faces that have an edge at their top and do not lie in another one.
void C3DBarsFinder::filterFrontFaces(int width, CRects& faces) const {
    const int tolerance = width / 10;
    RemoveIf(faces, [&](const CSRect& face) {
        // The edge must not stick out at the sides by more than the tolerance, so a grid line that
        // runs on past the face does not count as its top.
        return std::ranges::none_of(horzSeparators, [&](const CSeparatorVariant& separator) {
            const CSRect& rect = separator.GetRect();
            return OverlapHorizontally(rect, face) && face.Top < rect.Bottom && rect.Top < face.Top + tolerance &&
                face.Left - tolerance <= rect.Left && rect.Right <= face.Right + tolerance;
        });
    });
    // Going backward, a deletion shifts only faces already examined. Deleting at once also
    // matters: of two nearly equal faces each includes the other, and one must survive.
    for (int i = faces.Size() - 1; i >= 0; i--) {
        for (int j = 0; j < faces.Size(); j++) {
            if (j != i && InflatedRect(faces[j], tolerance).IncludesRect(faces[i])) {
                faces.DeleteAt(i);
                break;
            }
        }
    }
}

// Finds the bars without height: lines at the bottom of the others.
void C3DBarsFinder::findFlatBars(const CRects& faces, int width, CRects& bars) const {
    const int tolerance = width / 20;
    const int point = ConvertPointsToPixels(1, resolution);
    for (const CSeparatorVariant& separator : horzSeparators) {
        const CSRect& rect = separator.GetRect();
        const bool isBottom = std::ranges::any_of(faces,
            [&](const CSRect& face) { return rect.Top - point <= face.Bottom && face.Bottom < rect.Bottom + point; });
        // The line must be as long as a bar is wide and lie apart from the faces found. It is
        // raised by half a text height to give the bar an area.
        if (isBottom && std::abs(rect.Width() - width) < tolerance &&
            std::ranges::none_of(faces, [&](const CSRect& face) { return DoRectsOverlap(face, rect); }))
            bars.Add({rect.Left, rect.Top - textHeight / 2, rect.Right, rect.Bottom});
    }
}

// Makes bars of words. A word that the restorer cannot cut is divided evenly.
void C3DBarsFinder::restoreBarsFromWords(const CBarsBase& base, int width, CRects& bars) const {
    Kst::CArray<CWordFragment*> words;
    CollectWords(*objects, searchRect, words);
    FilterBarLikeWords(width, base.BaseLine, true, words);
    const CBarsRestorer restorer(objects.Ptr());
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (restorer.RestoreFromRect(rect, width, base, searchRect, bars) || rect.Top >= base.BaseLine)
            continue;
        // A word from 100 to 230 with a width of 60 gives bars at 100 and 160, and the last 10
        // pixels are dropped. The loop ends because FindBars refuses widths below 1.
        for (int left = rect.Left; left + width <= rect.Right; left += width)
            bars.Add({left, rect.Top, left + width, base.BaseLine});
    }
}

// Widens each bar to the nearest vertical line at its right that belongs to no front face.
void C3DBarsFinder::addSideFaces(int width, CRects& bars) const {
    Kst::CArray<CSeparatorVariant> edges = vertSeparators;
    // Needs the bars as bare front faces; once they are widened, the side edges would fall inside
    // them and be removed too.
    RemoveIf(edges, [&bars](const CSeparatorVariant& edge) {
        const CSRect& rect = edge.GetRect();
        return std::ranges::any_of(bars, [&rect](const CSRect& bar) {
            return DoRectsOverlap(bar, rect) && bar.Top <= rect.Top && rect.Bottom <= bar.Bottom;
        });
    });
    for (CSRect& bar : bars) {
        const CSRect* sideEdge = nullptr;
        for (const CSeparatorVariant& edge : edges) {
            const CSRect& rect = edge.GetRect();
            // Edges come from right to left, so each later match is nearer to the bar and replaces
            // the one before.
            if (rect.Right < bar.Right)
                break;
            // At a width of 50 the edge may stand up to 40 pixels away. More than half of its own
            // height must lie beside the bar.
            if (5 * CalculateHorzGap(rect, bar) <= 4 * width && rect.Height() > bar.Height() / 4 &&
                2 * GetCommonLengthAlong(rect, bar, true) > rect.Height())
                sideEdge = &rect;
        }
        if (sideEdge != nullptr)
            bar.UnionRect(*sideEdge);
    }
}

}
