#pragma once

#include "Objects/Charts/Chart.h"
#include <SeparatorsBox.h>

namespace Folian {

class CInvertedZone;

// A box of a flow chart: drawn with separators, filled with colour, or an outline that was taken for a word.
class CFlowChartElement {
public:
    explicit CFlowChartElement(const CWordFragment* word);
    explicit CFlowChartElement(const CInvertedZone* zone);
    explicit CFlowChartElement(const CSeparatorsBox& box);
    ~CFlowChartElement();

    const CSRect& GetRect() const { return rect; }
    const CWordFragment* GetWordFragment() const { return word; } // or null
    const CInvertedZone* GetInvertedZone() const { return zone; } // or null
    const CSeparatorsBox& GetSeparatorsBox() const; // there must be one

    int GetSize() const; // pixels of the word, else the area of the rectangle

    void AddTextBlock(CAdditionalTextBlock* block); // takes it over
    bool HasText() const { return !textBlocks.IsEmpty(); }

private:
    CSRect rect;
    const CWordFragment* word = nullptr;
    const CInvertedZone* zone = nullptr;
    CSeparatorsBox box;
    Kst::CPointerArray<CAdditionalTextBlock> textBlocks;
};

// Boxes that are joined to one figure.
class CFlowChart : public CChart {
public:
    ~CFlowChart() override;

    TChartType GetType() const override { return CT_Flow; }
    const Kst::CPointerArray<CFlowChartElement>& GetElements() const { return elements; }

protected:
    Kst::CPointerArray<CFlowChartElement> elements; // the smaller ones first

    void mergeWith(CChart& other) override;
};

}
