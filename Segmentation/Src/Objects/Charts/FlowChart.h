#pragma once

#include "Objects/Charts/Chart.h"
#include <SeparatorsBox.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CInvertedZone;
class CRegionObject;

// A box of a flow chart: drawn with separators, filled with colour, or an outline that was taken for a word. It refers
// to the objects that lie in it and owns its text.
class CFlowChartElement {
public:
    explicit CFlowChartElement(const CWordFragment* word);
    explicit CFlowChartElement(const CInvertedZone* zone);
    explicit CFlowChartElement(const CSeparatorsBox& box);
    ~CFlowChartElement();

    const CSRect& GetRect() const { return rect; }
    const CWordFragment* GetWordFragment() const { return word; } // or null
    const CInvertedZone* GetInvertedZone() const { return zone; } // or null
    bool HasSeparatorsBox() const { return word == nullptr && zone == nullptr; }
    const CSeparatorsBox& GetSeparatorsBox() const; // there must be one

    int GetSize() const; // pixels of the word, else the area of the rectangle

    // By the shape of the word or zone. A word counts as its rectangle in the first one.
    bool IntersectsRect(const CSRect& other) const;
    bool IntersectsRegion(const Image::IRegion& region) const;
    bool Intersects(const CFlowChartElement& other) const;
    bool HasRectangularRegion() const;

    // All in the order of their rectangles.
    const Kst::CArray<const CWordFragment*>& GetWordFragments() const { return wordFragments; }
    const Kst::CArray<const CBlackSeparator*>& GetBlackSeparators() const { return blackSeparators; }
    const Kst::CArray<const CDottedSeparator*>& GetDottedSeparators() const { return dottedSeparators; }
    const Kst::CPointerArray<CAdditionalTextBlock>& GetTextBlocks() const { return textBlocks; }
    void AddObject(const CWordFragment* object);
    void AddObject(const CBlackSeparator* object);
    void AddObject(const CDottedSeparator* object);
    void AddTextBlock(CAdditionalTextBlock* block); // takes it over

    bool HasText() const { return !textBlocks.IsEmpty(); }
    CSRect GetOuterTextRect() const; // the part of the text that sticks out; empty when none does

private:
    CSRect rect;
    const CWordFragment* word = nullptr;
    const CInvertedZone* zone = nullptr;
    CSeparatorsBox box;
    Kst::CArray<const CWordFragment*> wordFragments;
    Kst::CArray<const CBlackSeparator*> blackSeparators;
    Kst::CArray<const CDottedSeparator*> dottedSeparators;
    Kst::CPointerArray<CAdditionalTextBlock> textBlocks;

    const CRegionObject* getObject() const; // null for a box
};

// Boxes that are joined to one figure. When the chart is finalized, its boxes take what lies in them, and the frame
// around the figure goes.
class CFlowChart : public CChart {
public:
    ~CFlowChart() override;

    TChartType GetType() const override { return CT_Flow; }
    const Kst::CPointerArray<CFlowChartElement>& GetElements() const { return elements; }

    // The chart grows over the new element.
    void AddSeparatorsBoxElement(const CSeparatorsBox& box);
    void AddInvertedZoneElement(const CInvertedZone* zone);
    void AddWordFragmentElement(const CWordFragment* word);

    void Finalize() override;

protected:
    Kst::CPointerArray<CFlowChartElement> elements; // the smaller ones first

    void mergeWith(CChart& other) override;

private:
    void addElement(CFlowChartElement* element);
    void dropBorderSeparators();
    void dropFrameElements();
    void dropElementWordFragments();
    void distributeObjects();
    void distributeTextBlocks();
};

}
