#pragma once

#include "Objects/Tables/TableColumnInfo.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <MapMergeableObjectsContainer.h>
#include <PageInfo.h>

namespace Folian {

// Finds lines that stand one below the other with a common left edge, right edge or centre.
class CTableColumnsBuilder {
public:
    // The line height is in pixels. Wide pairs are columns of two lines, or of lines of very different widths.
    CTableColumnsBuilder(const IExtractedObjects& extractedObjects, TLanguageKind languageKind, bool isDigitalPage,
        int lineHeight, bool allowWidePairs);

    void AddLine(const CLineFragment& line);
    void Build(Kst::CArray<CTableColumnInfo>& columns); // by top, then left

private:
    enum TAlignment { TCA_Left = 1, TCA_Right = 2, TCA_Center = 4 };

    // Lines, and how they stand. A merged column also counts its own rectangle as a line.
    class CColumn : public CRectangularObject {
    public:
        CColumn(const CSRect& rect, TAlignment alignment)
            : CRectangularObject(rect), alignment(alignment), positionsSum(GetRectPosition(rect, alignment)) {}

        static int GetRectPosition(const CSRect& rect, TAlignment alignment);
        int GetPosition() const;
        TAlignment GetAlignment() const { return alignment; }
        int GetSamplesCount() const { return samplesCount; }
        void Add(const CColumn& other);

    private:
        const TAlignment alignment;
        int positionsSum;
        int samplesCount = 1;
    };
    using CColumns = CMapMergeableObjectsContainer<CColumn>;
    class CColumnCreator;
    class CMergeQualityCalculator;

    static const CColumnCreator columnCreator;

    const CBlackSeparators& separators;
    const CQuality minWordQuality;
    const bool isDigitalPage;
    const int lineHeight;
    const bool allowWidePairs;
    CColumns leftColumns;
    CColumns rightColumns;
    CColumns centeredColumns;

    bool isLargeEnough(const CColumn& column) const;
    void removeNested(Kst::CArray<CTableColumnInfo>& columns) const;
};

}
