/*
 * Finds what stands at one side of a text column and pushes its lines aside, starting from the
 * fragments that no line holds. These are gathered into rectangular groups, which become incuts
 * themselves in one pass and in two others tell where to look for picture components and for
 * pictures of the text layer. A rectangle is then stretched to the neighbouring lines, given a
 * side by the text beside it, and handed to CIncutBuilder; picture incuts are afterwards cut or
 * trimmed around text. The extracted lines are required, and both lines and fragments must come
 * from top to bottom, since loops stop at the first one below.
 */
#include "Finders/TextColumns/Incuts/NoiseIncuts.h"

#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextLayer.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MaxNoiseQuality = 127;
// Words below this quality do not count as text when a picture is checked for text inside it.
const CQuality MinTextQuality = 768;
constexpr int MinNoiseRows = 2; // of text beside a wide fragment

constexpr int MinPictureSide = 6; // text heights
constexpr int UsualTextHeight = 10; // points
const Kst::rational PictureMargin(3, 2); // points
constexpr int MaxTextShare = 32; // of a picture, or 64 letters
constexpr int MaxLettersInPicture = 64;

// Whether all that meets the second rectangle meets the first one as well.
template <class TObjects> bool meetNothingNew(const TObjects& objects, const CSRect& rect, const CSRect& widerRect) {
    return std::ranges::none_of(objects, [&](const auto& object) {
        // The wider rectangle is expected to contain the first, so an object that meets both is no
        // obstacle; what counts is an object met by the added part alone.
        return DoRectsOverlap(object->GetRect(), widerRect) && !DoRectsOverlap(object->GetRect(), rect);
    });
}

}

// What no line holds, from top to bottom, and its indices in two orders: downward by top and upward by bottom.
struct CNoiseIncutsFinder::CFragments {
    // Held by reference: the fragments must outlive the index and keep their order.
    const Kst::CArray<Kst::CPtr<CWordFragment>>& All;
    // Filled with 0, 1, 2 and so on without sorting, so it is in order of top only because the
    // fragments already are.
    Kst::CArray<int> ByTop;
    Kst::CArray<int> ByBottom;
    // Bounds how far a fragment can reach below its top, which lets a binary search over tops skip
    // those that end above a group.
    int MaxHeight = 0;

    explicit CFragments(const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) : All(fragments) {
        for (int i = 0; i < fragments.Size(); i++) {
            ByTop.Add(i);
            MaxHeight = std::max(MaxHeight, fragments[i]->GetRect().Height());
        }
        ByBottom = ByTop;
        ByBottom.QuickSort([this](int a, int b) { return All[a]->GetBottom() > All[b]->GetBottom(); });
    }
};

CNoiseIncutsFinder::CNoiseIncutsFinder(const CIncutsSearch& search, bool cutsAtObjects)
    : search(search),
      builder(search),
      cutsAtObjects(cutsAtObjects),
      resolution(search.ExtractedObjects.GetResolution()) {
    // A search may come without lines, but the code below dereferences them freely, so that case
    // is stopped here. The builder keeps a reference to the search, which must therefore outlive
    // the finder.
    Kst::Check(search.Lines != nullptr);
}

// The groups are computed once and shared by the passes, so their order affects just the order in
// which incuts are added. The picture passes also get groups that a line crosses, because there a
// group is a place to look and not the incut itself.
void CNoiseIncutsFinder::Find(Kst::CArray<CTextColumnIncut>& incuts) const {
    CRects groups = findGroups();
    if (search.HasPass(IS_PictureObject) && search.ExtractedObjects.GetImage() != nullptr)
        findObjectIncuts(groups, incuts);
    if (search.HasPass(IS_RasterImageFragment))
        findRasterImageIncuts(groups, incuts);
    if (!search.HasPass(IS_NoiseCluster))
        return;
    for (const CSRect& group : groups) {
        CTextColumnIncut incut;
        incut.AddSource(IS_NoiseCluster);
        if (!isCrossedByLine(group) && buildGroupIncut(group, incut))
            incuts.Add(incut);
    }
}

// Groups

CNoiseIncutsFinder::CRects CNoiseIncutsFinder::findGroups() const {
    const CFragments orderedFragments(search.Lines->Fragments);
    const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments = orderedFragments.All;
    CFlags isUsed;
    isUsed.SetSize(fragments.Size());

    CRects groups;
    for (int i = 0; i < fragments.Size(); i++) {
        // A fragment already taken by an earlier group does not start its own.
        if (isUsed[i] || !isSelected(*fragments[i]))
            continue;
        CSRect group = fragments[i]->GetRect();
        isUsed[i] = true;
        // The bottom is read anew at each step, so a group that has just grown downward reaches
        // further fragments. The top order makes it right to stop at the first one that begins
        // below.
        for (int j = i + 1; j < fragments.Size() && fragments[j]->GetTop() < group.Bottom; j++) {
            if (!isUsed[j] && DoRectsOverlap(fragments[j]->GetRect(), group) && isSelected(*fragments[j])) {
                group.UnionRect(fragments[j]->GetRect());
                isUsed[j] = true;
            }
        }
        groups.Add(group);
    }
    // Takes in the fragments that overlap a group but were not selected, or that were passed over
    // before the group had widened. This comes before growing, so that distances are measured from
    // the full groups.
    uniteOverlapping(orderedFragments, isUsed, groups);
    bool isAnyGrown = false;
    for (int i = 0; i < groups.Size(); i++) {
        // Downward first; the upward run then starts from the group as already grown. Earlier
        // groups also grow before later ones and mark what they take as used.
        for (const bool isDown : {true, false})
            isAnyGrown |= growGroup(orderedFragments, isDown, isUsed, i, groups);
    }
    // Growing may have widened a group over fragments at its sides that did not overlap it before.
    if (isAnyGrown)
        uniteOverlapping(orderedFragments, isUsed, groups);
    return groups;
}

// Whether a group may begin with the fragment: it is high, or it is lower and stands in the way of the text.
bool CNoiseIncutsFinder::isSelected(const CWordFragment& fragment) const {
    const CSRect& rect = fragment.GetRect();
    // With a size factor of 3/2 and a line height of 20, fragments lower than 30 are refused and
    // those higher than 60 accepted at once. Heights from 30 to 60 need one of the two further
    // reasons below.
    const int minHeight = (search.SizeFactor * search.LineHeight).Round();
    const int sureHeight = (search.SizeFactor * (2 * search.LineHeight)).Round();
    if (!DoRectsOverlap(rect, search.ColumnRect) || rect.Height() < minHeight)
        return false;
    if (rect.Height() > sureHeight)
        return true;
    const CExtractedLines& lines = *search.Lines;
    // A low but wide fragment, over 120 in the example, is accepted if its quality is poor and at
    // least two lines share its rows.
    if (rect.Width() > 2 * sureHeight && fragment.GetQuality() <= MaxNoiseQuality) {
        const auto linesCount = std::ranges::count_if(
            lines.Lines, [&rect](const auto& line) { return OverlapVertically(line->GetRect(), rect); });
        if (linesCount >= MinNoiseRows)
            return true;
    }
    // The other reason is that it shares rows with one of the empty kernels. Rows that merely
    // touch do not count.
    return std::ranges::any_of(lines.EmptyKernels,
        [&rect](const CShortInterval& rows) { return rows.Begin < rect.Bottom && rect.Top < rows.End; });
}

void CNoiseIncutsFinder::uniteOverlapping(const CFragments& fragments, CFlags& isUsed, CRects& groups) {
    const Kst::CArray<int>& order = fragments.ByTop;
    // Groups are united with fragments here, not with one another, and the used flag is not
    // consulted: a fragment that overlaps a group widens it even if another group has it.
    for (CSRect& group : groups) {
        // True only for fragments that surely end at or above the group's top, since none is
        // higher than MaxHeight. With a maximum of 50 and a group top of 200, the scan starts at
        // the first fragment whose top is past 150.
        const auto endsAbove = [&](int i) { return fragments.All[i]->GetTop() + fragments.MaxHeight <= group.Top; };
        for (const int* next = std::partition_point(order.begin(), order.end(), endsAbove); next != order.end();
             next++) {
            const CSRect& rect = fragments.All[*next]->GetRect();
            if (rect.Top >= group.Bottom)
                break;
            if (DoRectsOverlap(rect, group)) {
                group.UnionRect(rect);
                isUsed[*next] = true;
            }
        }
    }
}

// Grows the group over the fragments below or above it, as long as they stand near.
bool CNoiseIncutsFinder::growGroup(
    const CFragments& fragments, bool isDown, CFlags& isUsed, int index, CRects& groups) const {
    // Downward the fragments are met by rising top, upward by falling bottom. Both orders go away
    // from the group, so the binary search can find the start and the loop can end at the first
    // one too far off.
    const Kst::CArray<int>& order = isDown ? fragments.ByTop : fragments.ByBottom;
    const auto isBehind = [&](int i) {
        const CSRect& rect = fragments.All[i]->GetRect();
        return isDown ? rect.Top < groups[index].Top : rect.Bottom > groups[index].Bottom;
    };
    // The allowed white is about a line's height plus one point. It is measured from the group's
    // present edge, so a chain of fragments can lead further than this.
    const int maxDistance = search.LineHeight + 1 + ConvertPointsToPixels(1, resolution);
    bool isGrown = false;
    for (const int* next = std::partition_point(order.begin(), order.end(), isBehind); next != order.end(); next++) {
        const CSRect& rect = fragments.All[*next]->GetRect();
        CSRect& group = groups[index];
        if (isDown ? rect.Top > group.Bottom + maxDistance : rect.Bottom < group.Top - maxDistance)
            break;
        if (isUsed[*next])
            continue;
        if (canJoin(rect, index, groups)) {
            // A fragment inside the group is marked as used but is no growth, which spares the
            // caller a second round of uniting.
            isGrown |= !group.IncludesRect(rect);
            group.UnionRect(rect);
            isUsed[*next] = true;
        } else if (OverlapHorizontally(rect, group)) {
            // A refused fragment above or below the group bars the way to those behind it. One
            // that lies off to the side is merely passed over.
            break;
        }
    }
    return isGrown;
}

// Whether the rectangle may join the group: neither text nor another group lies between them.
bool CNoiseIncutsFinder::canJoin(const CSRect& rect, int index, const CRects& groups) const {
    const CSRect& group = groups[index];
    const CSRect united = UniteRects(group, rect);
    // Nothing new is covered, so the checks below could find no obstacle.
    if (united == group)
        return true;
    // Besides a free way, some line must share rows with the rectangle. Otherwise a group could
    // grow out of the text into the white above or below it.
    const CLineObjects& lines = search.Lines->Lines;
    if (!meetNothingNew(lines, group, united) || !meetNothingNew(search.Lines->DropCaps, group, united) ||
        std::ranges::none_of(lines, [&rect](const auto& line) { return OverlapVertically(line->GetRect(), rect); }))
        return false;
    for (int i = 0; i < groups.Size(); i++) {
        if (i != index && DoRectsOverlap(groups[i], united))
            return false;
    }
    return true;
}

// Whether a line runs across the group: no white in it, as wide as between two words, lets the group's edge pass.
bool CNoiseIncutsFinder::isCrossedByLine(const CSRect& group) const {
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines) {
        const CSRect& rect = line->GetRect();
        const int height = line->GetKernelHeight();
        // A line that dips into the group by less than a third of its kernel height is ignored:
        // with a height of 12, an overlap of 3 is skipped and one of 4 is examined.
        if (!DoRectsOverlap(rect, group) ||
            3 * (std::min(rect.Bottom, group.Bottom) - std::max(rect.Top, group.Top)) < height)
            continue;
        // An overhang of up to one kernel height is tolerated. With a height of 10 and a group
        // that begins at 200, a line from 185 begins before it and a line from 190 does not.
        const bool beginsBefore = rect.Left < group.Left - height;
        const bool endsBehind = rect.Right > group.Right + height;
        if (beginsBefore && endsBehind)
            return true;
        if (!beginsBefore && !endsBehind)
            continue;

        // The words on both sides of the edge that the line runs over.
        const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line->GetFragments();
        int second = 0;
        if (beginsBefore) {
            while (second < words.Size() && words[second]->GetLeft() < group.Left)
                second++;
        } else {
            while (second < words.Size() && words[second]->GetRight() <= group.Right)
                second++;
        }
        // All words are on one side of the edge, so there is no gap to measure and the line counts
        // as crossing.
        if (second == 0 || second == words.Size())
            return true;
        const CSRect& before = words[second - 1]->GetRect();
        const CSRect& behind = words[second]->GetRect();
        const bool isOverEdge = beginsBefore ? before.Right > group.Left : behind.Left < group.Right;
        const int typicalGap = line->GetTypicalGap() > 0 ? line->GetTypicalGap() : height;
        // A quarter of the typical gap is enough to let the edge pass: for a typical gap of 12,
        // white of 3 separates the words and white of 2 does not. The height stands in when the
        // line has no typical gap.
        if (isOverEdge || 4 * (behind.Left - before.Right) < typicalGap)
            return true;
    }
    return false;
}

// Pictures that are seen as such

void CNoiseIncutsFinder::findObjectIncuts(const CRects& groups, Kst::CArray<CTextColumnIncut>& incuts) const {
    // The larger of the two heights counts, so small print does not lower the limit too far. At
    // 144 dpi ten points are 20 pixels; with a line height of 16 the shorter side must be at least
    // 120.
    const int minSide =
        MinPictureSide * std::max(search.LineHeight, ConvertPointsToPixels(UsualTextHeight, resolution));
    Kst::CArray<const CRasterComponent*> objects;
    for (const CSRect& group : groups) {
        auto components = search.ExtractedObjects.GetExtraRasterComponents().FindInRect(group);
        for (const CRasterComponent* component : components) {
            const CSRect& rect = component->GetRect();
            // The region is tested as well as the rectangle, because a column need not be
            // rectangular. A component may meet several groups, hence the search for duplicates.
            if (std::min(rect.Width(), rect.Height()) >= minSide && search.ColumnRect.IncludesRect(rect) &&
                search.Column.ContainsRect(rect) && objects.Find(component) == -1)
                objects.Add(component);
        }
    }
    for (const CRasterComponent* object : objects) {
        CTextColumnIncut incut;
        incut.AddSource(IS_PictureObject);
        if (buildObjectIncut(object->GetRect(), incut)) {
            incut.SetSingleObject(true);
            incuts.Add(incut);
        }
    }
}

bool CNoiseIncutsFinder::buildObjectIncut(const CSRect& objectRect, CTextColumnIncut& incut) const {
    if (isPartOfText(objectRect) || !buildGroupIncut(objectRect, incut))
        return false;
    // Must come before the text check: words of lines that have been cut out no longer meet the
    // region and so do not count against the picture.
    cutLinesOut(objectRect, incut);
    return isFreeOfText(incut);
}

// Leaves lines their place in the incut where they follow the outline of a picture. What they touch of the picture
// stays with it.
void CNoiseIncutsFinder::cutLinesOut(const CSRect& objectRect, CTextColumnIncut& incut) const {
    const CSRect& rect = incut.GetRect();
    const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);
    // Only lines that begin beyond the middle of the picture, seen from the incut's edge of the
    // column, are given room. A line reaching further in stays in the region and is left to the
    // text check.
    const int middle = (objectRect.Left + objectRect.Right) / 2;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines) {
        const CSRect& lineRect = line->GetRect();
        if (!DoRectsOverlap(lineRect, rect) || !OverlapVertically(lineRect, objectRect))
            continue;
        if (incut.IsLeft() && lineRect.Left > middle)
            region->SubtractRect({lineRect.Left, lineRect.Top, rect.Right, lineRect.Bottom});
        else if (incut.IsRight() && lineRect.Right < middle)
            region->SubtractRect({rect.Left, lineRect.Top, lineRect.Right, lineRect.Bottom});
    }
    // If what remains is a plain rectangle or nothing, the incut keeps the rectangle it had.
    if (region->IsRectangular() || region->IsEmpty())
        return;
    // Cutting by line rectangles can take away parts of the drawing, so marks of worst quality
    // that have their own shape are put back by that shape.
    auto marks = search.ExtractedObjects.GetWordFragments().FindInRect(objectRect);
    for (const CWordFragment* mark : marks) {
        if (mark->GetQuality() <= CQuality::WorstQuality && mark->HasFreeShape() && rect.IncludesRect(mark->GetRect()))
            region->Unite(*mark->GetOwnRegion());
    }
    incut.SetRegion(region.Ptr());
    // The rectangle has to follow the region, which may have become smaller.
    incut.SetRect(CSRect(region->GetBoundingRect()));
}

// Whether hardly any text stands in the incut; a picture may hold a few letters.
bool CNoiseIncutsFinder::isFreeOfText(const CTextColumnIncut& incut) const {
    const Kst::CPtr<Image::IRegion> region = incut.GetRegion();
    auto words = search.ExtractedObjects.GetWordFragments().FindInRect(incut.GetRect());
    long long textArea = 0;
    for (const CWordFragment* word : words) {
        // A word that meets the region at all counts with its whole area.
        if (word->GetQuality() >= MinTextQuality && DoesObjectIntersectRegion(*word, *region))
            textArea += word->GetRect().Area();
    }
    // With a line height of 20 this is 25600, so the share of 1/32 is the stricter limit for
    // regions under 819200 pixels. Computed in long long to keep the product from overflowing.
    const long long lettersArea = static_cast<long long>(MaxLettersInPicture) * search.LineHeight * search.LineHeight;
    return textArea < std::min<long long>(region->GetArea() / MaxTextShare, lettersArea);
}

// Pictures of the source document

void CNoiseIncutsFinder::findRasterImageIncuts(const CRects& groups, Kst::CArray<CTextColumnIncut>& incuts) const {
    Kst::CArray<CWordFragment*> objects;
    for (const CSRect& group : groups) {
        auto pictures = search.ExtractedObjects.GetTextLayerWords().FindInRect<CWordFragment>(group);
        for (CWordFragment* picture : pictures) {
            if (picture->IsXPicture() && picture->GetQuality() <= CQuality::WorstQuality &&
                search.ColumnRect.IncludesRect(picture->GetRect()) && search.Column.ContainsRect(picture->GetRect()) &&
                objects.Find(picture) == -1)
                objects.Add(picture);
        }
    }
    for (CWordFragment* object : objects) {
        CTextColumnIncut incut;
        incut.AddSource(IS_RasterImageFragment);
        if (buildRasterImageIncut(object->GetRect(), incut)) {
            incut.SetSingleObject(true);
            incut.SetObject(object);
            incuts.Add(incut);
        }
    }
}

bool CNoiseIncutsFinder::buildRasterImageIncut(const CSRect& objectRect, CTextColumnIncut& incut) const {
    if (isPartOfText(objectRect) || !buildGroupIncut(objectRect, incut))
        return false;
    // The text of the document goes around its pictures.
    CSRect rect = incut.GetRect();
    for (const CWordFragments* words :
        {&search.ExtractedObjects.GetXWords(), &search.ExtractedObjects.GetVertXWords()}) {
        auto obstacles = words->FindInRect(rect);
        for (const CWordFragment* obstacle : obstacles) {
            // The obstacles were found in the rectangle as it was at first. Each is tested again,
            // since an earlier trim may already have freed it.
            if (DoRectsOverlap(obstacle->GetRect(), rect) && !trim(obstacle->GetRect(), incut.IsLeft(), rect))
                return false;
        }
    }
    incut.SetRect(rect);
    // When cutting at objects, more than four fifths of the picture must be left: of an area of
    // 1000, more than 800.
    return !cutsAtObjects || IntersectRects(rect, objectRect).Area() > 16 * objectRect.Area() / 5 / 4;
}

// Takes the obstacle out of the rectangle. False when nothing is left or the obstacle runs in from above or below.
bool CNoiseIncutsFinder::trim(const CSRect& obstacle, bool isLeft, CSRect& rect) const {
    if (cutsAtObjects) {
        const CSRect common = IntersectRects(obstacle, rect);
        // Cuts where the overlap is thinner, from the side to which the obstacle's centre is
        // nearer. In a square from 0 to 100, an obstacle at 10 to 20 across and 0 to 60 down moves
        // the left edge to 20.
        if (common.Width() < common.Height()) {
            if (obstacle.Left + obstacle.Right < rect.Left + rect.Right)
                rect.Left = common.Right;
            else
                rect.Right = common.Left;
        } else if (obstacle.Top + obstacle.Bottom < rect.Top + rect.Bottom) {
            rect.Top = common.Bottom;
        } else {
            rect.Bottom = common.Top;
        }
        return !rect.IsEmpty();
    }
    const bool crossesTop = obstacle.Top < rect.Top;
    const bool crossesBottom = obstacle.Bottom > rect.Bottom;
    // An obstacle that sticks out at just one end is refused. One that lies within the rows, or
    // spans them all, can be avoided by moving a side.
    if (crossesTop != crossesBottom)
        return false;
    const int margin = ConvertPointsToPixels(PictureMargin, resolution);
    // The edge away from the column's border moves, and a point and a half of white stays before
    // the obstacle. The minimum and maximum keep the rectangle from growing.
    if (isLeft)
        rect.Right = static_cast<short>(std::min<int>(rect.Right, obstacle.Left - margin));
    else
        rect.Left = static_cast<short>(std::max<int>(rect.Left, obstacle.Right + margin));
    return !rect.IsEmpty() && !DoRectsOverlap(obstacle, rect);
}

// Both

bool CNoiseIncutsFinder::isPartOfText(const CSRect& objectRect) const {
    const int height = search.LineHeight;
    const CExtractedLines& lines = *search.Lines;
    // The object must lie wholly within the widened text. For a height of 20, a line at rows 100
    // to 120 takes in objects within rows 80 to 140 that stick out by up to 10 at its ends.
    return std::ranges::any_of(lines.DropCaps,
               [&](const auto& dropCap) {
                   return InflatedRect(dropCap->GetRect(), height).IncludesRect(objectRect);
               }) ||
        std::ranges::any_of(lines.Lines, [&](const auto& line) {
            return InflatedRect(line->GetRect(), height / 2, height).IncludesRect(objectRect);
        });
}

// Makes an incut that reaches from the edge of the column to the other side of the group, up and down to the lines
// above and below it.
bool CNoiseIncutsFinder::buildGroupIncut(const CSRect& group, CTextColumnIncut& incut) const {
    const CSRect rows = widenToText(group);
    // A group that could not be stretched has text close above and below, and is used without its
    // neighbours.
    const CSRect rect = rows == group ? group : addNeighbours(rows);
    const TIncutSide side = findSide(rect);
    return side != IS_None && builder.BuildAtEdge(rect, side, incut);
}

CSRect CNoiseIncutsFinder::widenToText(const CSRect& rect) const {
    int above = search.ColumnRect.Top;
    int below = search.ColumnRect.Bottom;
    const auto add = [&](const CSRect& text) {
        // Text that passes the group at the side sets no limit to its height.
        if (!OverlapHorizontally(text, rect))
            return;
        if (text.Bottom <= rect.Top)
            above = std::max<int>(above, text.Bottom);
        if (text.Top >= rect.Bottom)
            below = std::min<int>(below, text.Top);
    };
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines)
        add(line->GetRect());
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : search.Lines->DropCaps)
        add(dropCap->GetRect());
    // One row of white is left at the text, and the group never shrinks. Rows 100 to 200 between a
    // line ending at 80 and one beginning at 230 become 81 to 229.
    return {rect.Left, std::min<int>(rect.Top, above + 1), rect.Right, std::max<int>(rect.Bottom, below - 1)};
}

// Widens a group by the rules beside it, and by pictures that it covers for the most part.
CSRect CNoiseIncutsFinder::addNeighbours(CSRect rect) const {
    auto separators =
        search.ExtractedObjects.GetVertBlackSeparators().FindInRect(InflatedRect(rect, search.LineHeight, 0));
    for (const CBlackSeparator* separator : separators) {
        const CSRect& line = separator->GetRect();
        const int overlap = std::min(line.Bottom, rect.Bottom) - std::max(line.Top, rect.Top);
        // The distance is tested again because the rectangle grows with each rule taken. At least
        // half of the rule's height must lie beside it, so a long rule of the page is not drawn in
        // by a small group.
        if (search.ColumnRect.IncludesRect(line) && line.Left - search.LineHeight < rect.Right &&
            rect.Left < line.Right + search.LineHeight && 2 * overlap >= line.Height())
            rect.UnionRect(line);
    }
    // Repeated until nothing is added, as a grown rectangle may reach further pictures. It ends
    // because each round must enlarge the rectangle and the pictures lie within the column.
    for (bool isGrown = true; isGrown;) {
        isGrown = false;
        auto components = search.ExtractedObjects.GetExtraRasterComponents().FindInRect(rect);
        for (const CRasterComponent* component : components) {
            const CSRect& picture = component->GetRect();
            const CSRect united = UniteRects(rect, picture);
            const int overlap = std::min(picture.Right, rect.Right) - std::max(picture.Left, rect.Left);
            if (united != rect && search.ColumnRect.IncludesRect(picture) && 2 * overlap > picture.Width() &&
                meetNothingNew(search.Lines->Lines, rect, united)) {
                rect = united;
                isGrown = true;
            }
        }
    }
    return rect;
}

// The side of the column on which no text stands beside the rectangle.
TIncutSide CNoiseIncutsFinder::findSide(const CSRect& rect) const {
    const CSRect bands[] = {search.GetLeftBand(rect), search.GetRightBand(rect)};
    // An empty band means that the rectangle already touches that edge of the column, which
    // settles the side. If it touches both edges, no text can be beside it.
    if (bands[0].IsEmpty() || bands[1].IsEmpty())
        return bands[0].IsEmpty() == bands[1].IsEmpty() ? IS_None : bands[0].IsEmpty() ? IS_Left : IS_Right;
    bool isAnyText[2] = {};
    for (int i = 0; i < 2; i++) {
        isAnyText[i] = search.ExtractedObjects.GetWordFragments().GetMap().HasAreaInRect(
            bands[i], [this](const CRectangularArea& word) {
                // Specks smaller than a quarter of the line height are no text.
                return std::max(word.GetRect().Width(), word.GetRect().Height()) >= search.LineHeight / 4;
            });
    }
    if (isAnyText[0] != isAnyText[1])
        return isAnyText[0] ? IS_Right : IS_Left;
    if (!isAnyText[0])
        return IS_None;

    // There are words on both sides, so the lines decide, weighed by area: stray words that belong
    // to no line lose their say here.
    long long areaBeside[2] = {};
    long long areaInside = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines) {
        const CSRect& lineRect = line->GetRect();
        if (lineRect.Bottom <= rect.Top)
            continue;
        // The lines come from top to bottom, so none further down can share the rows.
        if (lineRect.Top >= rect.Bottom)
            break;
        const long long height = lineRect.Height();
        areaBeside[0] += height * std::max(0, std::min(lineRect.Right, rect.Left) - lineRect.Left);
        areaBeside[1] += height * std::max(0, lineRect.Right - std::max(lineRect.Left, rect.Right));
        areaInside += IntersectRects(lineRect, rect).Area();
    }
    // Text must stand on exactly one side and amount to at least half of the line area inside the
    // rectangle. With 900 on the left, none on the right and 1500 inside, 1800 is enough and the
    // incut is a right one.
    if (2 * (areaBeside[0] + areaBeside[1]) < areaInside || (areaBeside[0] == 0) == (areaBeside[1] == 0))
        return IS_None;
    return areaBeside[0] > 0 ? IS_Right : IS_Left;
}

}
