#pragma once

#include "Objects/DocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"

namespace Folian {

class CSeparatorsBox;
class CSeparatorsBoxSide;
class CSplitPoint;
class CTableSplitPoint;

// The names and addresses of the parties at the foot of a business document: two columns of text, which may have rows, a
// frame and a caption above. It becomes a table of the layout.
class CRequisitesDocumentModelObject : public CDocumentModelObject, public ICaptionedDocumentModelObject {
public:
    // Takes the lines, in any order. They must lie in their columns, which the vertical split point divides.
    static Kst::CPtr<CRequisitesDocumentModelObject> Create(const CSRect& rect, CSplitPoint* columnSplit,
        Scrivo::IPageObjects* pageObjects, CLineObjects&& leftLines, CLineObjects&& rightLines);
    ~CRequisitesDocumentModelObject() override;

    // Whether split point and lines are where they must be.
    bool IsValid() const;

    // The left part from the top of the split point on, without the caption.
    CSRect GetLeftPartRect() const;
    CSRect GetRightPartRect() const;
    const CLineObjects& GetLeftLines() const { return leftLines; }
    const CLineObjects& GetRightLines() const { return rightLines; }

    // Medians over the lines of both columns, -1 without any.
    int GetKernelHeight() const;
    int GetInterlineDistance() const;

    CSplitPoint& GetColumnSplit() const { return *columnSplit; }
    CSplitPoint* GetLeftBorder() const; // the borders may be null
    CSplitPoint* GetTopBorder() const;
    CSplitPoint* GetRightBorder() const;
    CSplitPoint* GetBottomBorder() const;
    void SetBorders(const CSeparatorsBox& box);
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& GetRowSplits() const { return rowSplits; }
    void SetRowSplits(const Kst::CPointerArray<CTableSplitPoint>& splitPoints); // takes the drawn ones

    // There is one caption, at position 0, and it is set only once.
    bool HasCaption(int position) const override;
    const CCaption& GetCaption(int position) const override;
    void SetCaption(CCaption* newCaption, int position) override;

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const override;

private:
    Kst::CPtr<CSplitPoint> columnSplit;
    Kst::CPtr<CSplitPoint> leftBorder;
    Kst::CPtr<CSplitPoint> topBorder;
    Kst::CPtr<CSplitPoint> rightBorder;
    Kst::CPtr<CSplitPoint> bottomBorder;
    Kst::CArray<Kst::CPtr<CSplitPoint>> rowSplits;
    CLineObjects leftLines;
    CLineObjects rightLines;
    Kst::CPtrOwner<CCaption> caption;

    CRequisitesDocumentModelObject(const CSRect& rect, CSplitPoint* columnSplit, Scrivo::IPageObjects* pageObjects);

    static Kst::CPtr<CSplitPoint> createBorderSplit(const CSeparatorsBoxSide& side);
};

}
