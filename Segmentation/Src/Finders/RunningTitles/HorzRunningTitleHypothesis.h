#pragma once

#include "Finders/RunningTitles/RunningTitleHypothesis.h"
#include <Array.h>
#include <HashTable.h>
#include <LineFragment.h>

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CInvertedZone;
class IExtractedObjects;

using CLinesSet = Kst::CHashTable<const CLineFragment*>;

// A header or footer that may grow over the lines towards the body of the page. The first line that joins decides how
// the others must be aligned.
class CHorzRunningTitleHypothesis : public CRunningTitleHypothesis {
public:
    using CLines = Kst::CArray<Kst::CPtr<CLineFragment>>;

    // The page must outlive the hypothesis.
    CHorzRunningTitleHypothesis(const IExtractedObjects& extractedObjects, const Scrivo::IPageInfo& pageInfo,
        bool isTop, CLineFragment* firstLine);
    ~CHorzRunningTitleHypothesis() override;

    bool IsVertical() const override { return false; }

    // Lines are offered from the title towards the body. `nextLine` is the one that will come after this one, or null.
    bool TryAddLine(CLineFragment* line, const CLineFragment* nextLine);
    CSRect GetSearchRect() const; // where further lines of the title may stand
    void Merge(const CHorzRunningTitleHypothesis& other);

    // Makes the dark area that the title is printed in part of it. From then on lines must stand in it.
    void ExpandToInvertedZone(const CInvertedZone& zone);
    bool IsZoneBound() const { return isZoneBound; }

    const CLines& GetLines() const { return lines; }
    bool HasLine(const CLineFragment* line) const;
    void AddLinesTo(CLinesSet& set) const;
    void RemoveLinesFrom(CLinesSet& set) const;

    int GetAverageLineHeight() const; // of the kernels
    CSRect GetKernelRect() const;
    int GetRowsCount() const; // of lines that do not stand side by side
    void CalculateTextQuality(int& width, CQuality& textQuality) const; // of all lines together

private:
    // How a line must stand to join.
    enum TAlignment { A_First, A_Left, A_Right, A_LeftRight, A_Centre, A_Closed };

    const IExtractedObjects& extractedObjects;
    const bool isCjk;
    const bool isDigitalPage;
    CLines lines;
    bool isZoneBound = false;
    TAlignment alignment = A_First;

    void addLine(CLineFragment* line);
    bool isVerticalGapAcceptable(const CLineFragment& line, const CLineFragment* nextLine) const;
    bool hasRuleBesideLineOnly(const CSRect& lineRect) const;
    bool alignLine(const CLineFragment& line);
    TAlignment findAlignment(const CSRect& lineRect) const;
    bool isIndentedBelow(const CLineFragment& line) const;
    int countRulesBefore(const CSRect& lineRect) const;
};

}
