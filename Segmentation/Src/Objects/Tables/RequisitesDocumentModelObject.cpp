/*
 * Builds and queries a block of two columns of text lines with one vertical cut between them.
 * Create is the only way to make one: it takes over the lines, sorts both columns by base line and
 * then checks the whole with IsValid, so that later methods find the columns in order. Borders,
 * row splits and the caption are added afterwards by setters, which do not run that check again.
 * The medians and CollectParts read the lines, while the rectangles of the two parts come from the
 * cut and the block's own rectangle.
 */
#include "Objects/Tables/RequisitesDocumentModelObject.h"

#include "Objects/Tables/TableSplitPoint.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/FragmentTolerance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <RectTools.h>
#include <SeparatorsBox.h>

namespace Folian {

namespace {

constexpr int CaptionPosition = 0;

bool isSortedByBaseLine(const CLineObjects& lines) {
    return std::is_sorted(
        lines.begin(), lines.end(), [](const auto& a, const auto& b) { return a->GetBaseLine() < b->GetBaseLine(); });
}

bool areInside(const CLineObjects& lines, const Kst::CRect& area) {
    return std::ranges::all_of(lines, [&area](const auto& line) { return area.IncludesRect(line->GetRect()); });
}

// A separator of any kind but the three named here counts as a white gap, which is not among
// ExplicitKinds, so a border made only of such separators is not drawn.
unsigned getPartKind(const CSeparatorVariant& separator) {
    switch (separator.GetKind()) {
    case SK_Black:
        return SPK_BlackSeparator;
    case SK_Dotted:
        return SPK_DottedSeparator;
    case SK_Gradient:
        return SPK_GradientSeparator;
    default:
        return SPK_WhiteGap;
    }
}

}

CRequisitesDocumentModelObject::CRequisitesDocumentModelObject(
    const CSRect& rect, CSplitPoint* columnSplit, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_Requisites, pageObjects), columnSplit(columnSplit) {
    SetRect(rect);
}

CRequisitesDocumentModelObject::~CRequisitesDocumentModelObject() = default;

Kst::CPtr<CRequisitesDocumentModelObject> CRequisitesDocumentModelObject::Create(const CSRect& rect,
    CSplitPoint* columnSplit, Scrivo::IPageObjects* pageObjects, CLineObjects&& leftLines, CLineObjects&& rightLines) {
    const Kst::CPtr<CRequisitesDocumentModelObject> result =
        new CRequisitesDocumentModelObject(rect, columnSplit, pageObjects);
    result->leftLines = std::move(leftLines);
    result->rightLines = std::move(rightLines);
    // Sorting must come before the check, as IsValid refuses columns that are out of order, and
    // GetInterlineDistance pairs neighbours in the arrays.
    SortLinesByBaseLine(result->leftLines);
    SortLinesByBaseLine(result->rightLines);
    Kst::Check(result->IsValid());
    return result;
}

bool CRequisitesDocumentModelObject::IsValid() const {
    const CSRect& splitRect = columnSplit->GetRect();
    if (!columnSplit->IsVertical() || !GetRect().IncludesRect(splitRect))
        return false;
    if (!isSortedByBaseLine(leftLines) || !isSortedByBaseLine(rightLines))
        return false;
    // Lines may reach a little beyond their side of the cut. With a cut from x 100 to 110 and a
    // tolerance of 3, left lines may end at 103 and right lines may begin at 107.
    const int tolerance = GetFragmentTolerance(*GetPageObjects());
    Kst::CRect leftArea = GetRect();
    leftArea.Right = splitRect.Left + tolerance;
    Kst::CRect rightArea = GetRect();
    rightArea.Left = splitRect.Right - tolerance;
    return areInside(leftLines, leftArea) && areInside(rightLines, rightArea);
}

// The top comes from the cut, but the left edge and the bottom from the whole block, whose
// rectangle SetCaption enlarges.
CSRect CRequisitesDocumentModelObject::GetLeftPartRect() const {
    return {GetLeft(), columnSplit->GetTop(), columnSplit->GetLeft(), GetBottom()};
}

CSRect CRequisitesDocumentModelObject::GetRightPartRect() const {
    return {columnSplit->GetRight(), columnSplit->GetTop(), GetRight(), GetBottom()};
}

int CRequisitesDocumentModelObject::GetKernelHeight() const {
    Kst::CArray<int> heights;
    for (const CLineObjects* lines : {&leftLines, &rightLines}) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : *lines) {
            // A height of -1 means that the line has none; it is left out so that it does not pull
            // the median down.
            if (line->GetKernelHeight() != -1)
                heights.Add(line->GetKernelHeight());
        }
    }
    return heights.IsEmpty() ? -1 : CalculateMedian(heights);
}

int CRequisitesDocumentModelObject::GetInterlineDistance() const {
    Kst::CArray<int> distances;
    for (const CLineObjects* lines : {&leftLines, &rightLines}) {
        // Only neighbours within one column are paired, so a column with fewer than two lines adds
        // nothing, and the last left line is not measured against the first right one.
        for (int i = 1; i < lines->Size(); i++)
            distances.Add((*lines)[i - 1]->GetInterlineDistance(*(*lines)[i]));
    }
    return distances.IsEmpty() ? -1 : CalculateMedian(distances);
}

CSplitPoint* CRequisitesDocumentModelObject::GetLeftBorder() const {
    return leftBorder.Ptr();
}

CSplitPoint* CRequisitesDocumentModelObject::GetTopBorder() const {
    return topBorder.Ptr();
}

CSplitPoint* CRequisitesDocumentModelObject::GetRightBorder() const {
    return rightBorder.Ptr();
}

CSplitPoint* CRequisitesDocumentModelObject::GetBottomBorder() const {
    return bottomBorder.Ptr();
}

// Replaces all four borders at once; a side without separators sets its border back to null.
void CRequisitesDocumentModelObject::SetBorders(const CSeparatorsBox& box) {
    leftBorder = createBorderSplit(box.GetLeftSide());
    topBorder = createBorderSplit(box.GetTopSide());
    rightBorder = createBorderSplit(box.GetRightSide());
    bottomBorder = createBorderSplit(box.GetBottomSide());
}

Kst::CPtr<CSplitPoint> CRequisitesDocumentModelObject::createBorderSplit(const CSeparatorsBoxSide& side) {
    if (side.Separators.IsEmpty())
        return nullptr;
    Kst::CArray<CSplitPointPart> parts;
    for (const CSeparatorVariant& separator : side.Separators)
        parts.Add({separator.GetRect(), getPartKind(separator)});
    // The first separator decides the orientation of the whole border.
    return new CSplitPoint(side.Separators.First().IsVertical(), parts);
}

// Builds new horizontal cuts from the drawn parts alone and leaves the given ones unchanged. A cut
// with a black stretch from x 0 to 50 and a white gap from 50 to 80 keeps just the black stretch;
// one with no drawn part is dropped.
void CRequisitesDocumentModelObject::SetRowSplits(const Kst::CPointerArray<CTableSplitPoint>& splitPoints) {
    rowSplits.DeleteAll();
    for (const CTableSplitPoint* splitPoint : splitPoints) {
        Kst::CArray<CSplitPointPart> parts;
        for (const CSplitPointPart& part : splitPoint->GetSplitPoint().GetParts()) {
            if ((part.Kind & ExplicitKinds) != 0)
                parts.Add(part);
        }
        if (!parts.IsEmpty())
            rowSplits.Add(new CSplitPoint(false, parts));
    }
}

bool CRequisitesDocumentModelObject::HasCaption(int position) const {
    return position == CaptionPosition && caption != nullptr;
}

const CCaption& CRequisitesDocumentModelObject::GetCaption(int position) const {
    Kst::Check(HasCaption(position));
    return *caption;
}

void CRequisitesDocumentModelObject::SetCaption(CCaption* newCaption, int position) {
    Kst::Check(newCaption != nullptr && position == CaptionPosition && caption == nullptr);
    caption.Reset(newCaption);
    // The block grows to hold the caption, so its top may then lie above that of the column split.
    SetRect(UniteRects(GetRect(), caption->GetRect()));
}

// The order is the left column from top to bottom, then the right one; the caption and the cuts
// are not reported.
void CRequisitesDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const {
    for (const CLineObjects* lines : {&leftLines, &rightLines}) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : *lines)
            parts.Add(line.Ptr());
    }
}

}
