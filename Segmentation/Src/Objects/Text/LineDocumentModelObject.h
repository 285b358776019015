#pragma once

#include "Objects/DocumentModelObject.h"
#include <Array.h>
#include <Quality.h>

namespace Kst {
class rational;
}

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CWordFragment;
template <class T> class CFuzzyIntervalBase;

// A text line of the page: words, and the kernel that they have in common, between the upper line and the base line.
// As for words, these lie across the text: they are y for horizontal and x for vertical lines, and -1 while unset.
//
//     const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(pageObjects);
//     line->SetInverted(isInverted); // flags and kernel come first
//     line->SetBaseLines(upperLine, baseLine);
//     for (CWordFragment* word : words)
//         line->AddFragment(word);
//     line->Calculate(pageInfo, isWide, false);
//
// A line whose kernel misses its words comes out with lines of -1 and without quality.
class CLineDocumentModelObject : public CDocumentModelObject {
public:
    static Kst::CPtr<CLineDocumentModelObject> Create(Scrivo::IPageObjects* pageObjects);
    ~CLineDocumentModelObject() override;

    bool IsInverted() const { return isInverted; } // light on dark
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }
    bool IsSure() const { return isSure; } // taken for a line whatever its words look like
    void SetSure(bool value) { isSure = value; }

    int GetUpperLine() const { return upperLine; }
    int GetBaseLine() const { return baseLine; }
    void SetBaseLines(int upper, int base); // upper < base
    int GetKernelHeight() const { return baseLine - upperLine; }
    CSRect GetKernelRect() const;
    // The distance from this base line to the next kernel, at least 1. The next line must not end above this one.
    int GetInterlineDistance(const CLineDocumentModelObject& lowerLine) const;

    // The word must have the flags of the line.
    void AddFragment(CWordFragment* fragment);

    // Sorts the words along the line, narrows the kernel to them and measures gaps and quality. After more words were
    // added, the line must be calculated again. `areTolerancesWide` allows for uneven kernels; `isCovered` is only kept.
    void Calculate(const Scrivo::IPageInfo* pageInfo, bool areTolerancesWide, bool isCovered);
    bool IsCovered() const { return isCovered; }

    // These need a calculated line. A gap is white between two words, wider than half the kernel; without any all are
    // 0. The typical ones are those of similar width around the median.
    const Kst::CArray<Kst::CPtr<CWordFragment>>& GetFragments() const;
    int GetTypicalGap() const;
    int GetTypicalGapCount() const;
    int GetTypicalGapsSum() const;
    int GetMaxGap() const;

    // How much the words look like one line of text. The last factor is given from outside.
    CQuality GetQuality() const;
    void SetExternalQuality(CQuality value) { externalQuality = value; }
    // How well the words' height fits the kernel, which is one factor of the quality, and the quality with another one.
    CQuality GetHeightQuality() const { return heightQuality; }
    CQuality CalculateQualityWithHeight(CQuality otherHeightQuality) const;
    void CopyPartialQualities(const CLineDocumentModelObject& other);

    // How well something fits the kernel: an extent across the line, a word as a member of the line, and a rectangle by
    // its two edges, with intervals relative to upper line and base line in kernel heights.
    CQuality CalculateHeightQuality(int from, int to, const Scrivo::IPageInfo* pageInfo) const;
    CQuality CalculateFragmentQuality(const CWordFragment& fragment, const Scrivo::IPageInfo* pageInfo,
        bool useFragmentQuality, bool areTolerancesWide) const;
    CQuality CalculateRectFitQuality(const CRectangularArea& object, const CFuzzyIntervalBase<Kst::rational>& upper,
        const CFuzzyIntervalBase<Kst::rational>& base) const;

private:
    CQuality fragmentsQuality;
    CQuality heightQuality;
    CQuality fragmentHeightQuality;
    CQuality gapQuality;
    CQuality externalQuality = CQuality::BestQuality;
    int upperLine = -1;
    int baseLine = -1;
    int typicalGap = -1;
    int maxGap = -1;
    int typicalGapCount = -1;
    int typicalGapsSum = -1;
    Kst::CPreallocatedArray<Kst::CPtr<CWordFragment>, 1> fragments;
    bool isInverted = false;
    bool isVertical = false;
    bool isSure = false;
    bool isCovered = false;
    bool isCalculated = false;

    explicit CLineDocumentModelObject(Scrivo::IPageObjects* pageObjects);

    void sortFragments();
    bool clipKernel();
    void setDegenerate();
    void calculateGapStatistics();
    void calculateQualities(const Scrivo::IPageInfo& pageInfo, bool areTolerancesWide);
    CQuality calculateFragmentsQuality(const Scrivo::IPageInfo& pageInfo, bool areTolerancesWide) const;
    CQuality calculateFragmentHeightQuality(const Scrivo::IPageInfo& pageInfo) const;
    CQuality calculateGapQuality(const Scrivo::IPageInfo& pageInfo) const;
};

}
