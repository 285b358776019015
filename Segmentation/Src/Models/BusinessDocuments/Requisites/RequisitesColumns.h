#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesRules.h"
#include "Objects/Tables/SplitPoint.h"

namespace Folian {

// The columns of requisites stand side by side under the main text. A vertical split point divides them; its top is where
// they begin.
using CColumnSplit = Kst::CPtr<CSplitPoint>;

// Deals out the objects beside the split point by their middles.
template <class T>
void SplitByColumns(
    const Kst::CArray<T>& objects, const CSplitPoint& split, Kst::CArray<T>& left, Kst::CArray<T>& right) {
    for (const T& object : objects) {
        if (object->GetTop() >= split.GetBottom() || split.GetTop() >= object->GetBottom())
            continue;
        const int middle = (object->GetLeft() + object->GetRight()) / 2;
        (middle < split.GetPosition() ? left : right).Add(object);
    }
}

// The lines and rules of a page with requisites: those of both columns, and the main text above. All by bottom.
struct CRequisitesContent {
    CRequisitesArea::CLineRefs Lines;
    CRequisitesRules Rules;
    CRequisitesArea::CLineRefs LeftLines;
    CRequisitesArea::CLineRefs RightLines;
    CRequisitesRules LeftRules;
    CRequisitesRules RightRules;

    // Takes what stands beside the split point out of the main text.
    void TakeColumns(const CSplitPoint& split);
};

// By the deepest gap that reaches up between the lines from below; or null.
CColumnSplit FindColumnSplit(
    const CRequisitesArea& area, const CRequisitesArea::CLineRefs& lines, const CRequisitesRules& rules, int limit);

// Gives first lines that stand right under the main text back to it, and lets the split point begin with the columns.
CColumnSplit AdjustColumnsTop(const CRequisitesArea& area, const CRequisitesArea::CSeals& seals,
    const CSplitPoint& split, CRequisitesContent& content);

// Gives lines of one column that stand above the whole other one back to the main text.
CColumnSplit AlignColumns(const CColumnSplit& split, CRequisitesContent& content);

// The part of the split point inside the rectangle.
CColumnSplit ClipColumnSplit(const CSRect& rect, const CSplitPoint& split);

// Between the lines and seals of both sides; null when they leave no room.
CColumnSplit CreateSplitBetweenColumns(const CRequisitesArea& area, int top, int bottom,
    const CRequisitesContent& content, const CRequisitesArea::CSeals& leftSeals,
    const CRequisitesArea::CSeals& rightSeals);

Kst::CPtr<Image::IRegion> CreateColumnRegion(const CRequisitesArea& area, const CSplitPoint& split, bool isLeft);

}
