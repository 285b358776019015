#pragma once

#include <Array.h>
#include <BitSet.h>
#include <SeparatorVariant.h>

namespace Folian {

// Separators of one orientation that follow each other on a line. They may be a little apart: along the line by one
// tolerance, across it by the other.
class CSeparatorsConglomerate {
public:
    CSeparatorsConglomerate(const CSeparatorVariant& separator, int alongTolerance, int acrossTolerance);

    const CSRect& GetRect() const { return rect; }
    const Kst::CArray<CSeparatorVariant>& GetSeparators() const { return separators; }

    void AddSeparator(const CSeparatorVariant& separator);
    void Absorb(const CSeparatorsConglomerate& other);

private:
    friend class CSeparatorsConglomeratesSet;

    CSRect rect;
    Kst::CFastArray<CSeparatorVariant, 1> separators;
    int alongTolerance;
    int acrossTolerance;
    Kst::CArray<CSeparatorsConglomerate*> crossings;
    bool isMarked = false; // scratch of the set
};

// The horizontal and vertical lines of an area and how they cross: the skeleton of ruled tables and forms.
//
//     CSeparatorsConglomeratesSet set;
//     for (const CSeparatorVariant& separator : separators)
//         set.AddSeparator(separator, tolerance, tolerance);
//     set.FindCrossings();
//     set.RemoveWeaklyCrossed(2);
//     set.BuildConnectedGroups(grids);
class CSeparatorsConglomeratesSet {
public:
    CSeparatorsConglomeratesSet() = default;
    CSeparatorsConglomeratesSet(const CSeparatorsConglomeratesSet&) = delete;
    CSeparatorsConglomeratesSet& operator=(const CSeparatorsConglomeratesSet&) = delete;

    void AddSeparator(const CSeparatorVariant& separator, int alongTolerance, int acrossTolerance);
    void AddBlackSeparator(const CBlackSeparator* separator, int alongTolerance, int acrossTolerance);
    void AddDottedSeparator(const CDottedSeparator* separator, int alongTolerance, int acrossTolerance);

    // Joins what follows each other and sorts the lines: horizontal ones by top, vertical ones by left. What follows needs
    // the crossings.
    void FindCrossings();
    // Leaves the lines that cross at least so many others of those left.
    void RemoveWeaklyCrossed(int threshold);
    // Moves the lines to new sets, which are appended. Those of one set are connected by crossings.
    void BuildConnectedGroups(Kst::CPointerArray<CSeparatorsConglomeratesSet>& groups);

    const CSRect& GetRect() const { return rect; } // around all separators when the crossings were found

    int GetHorizontalCount() const { return conglomerates[false].Size(); }
    int GetVerticalCount() const { return conglomerates[true].Size(); }
    const CSeparatorsConglomerate& GetHorizontal(int index) const { return *conglomerates[false][index]; }
    const CSeparatorsConglomerate& GetVertical(int index) const { return *conglomerates[true][index]; }
    // In the order of the lines of the other orientation.
    const Kst::CArray<CSeparatorsConglomerate*>& GetHorizontalCrossings(int index) const {
        return GetHorizontal(index).crossings;
    }
    const Kst::CArray<CSeparatorsConglomerate*>& GetVerticalCrossings(int index) const {
        return GetVertical(index).crossings;
    }

    // The indices of the lines that cross both of two lines of the other orientation.
    void GetHorizontalsCrossingBoth(int verticalA, int verticalB, Kst::CDynamicBitSet& horizontals) const;
    void GetVerticalsCrossingBoth(int horizontalA, int horizontalB, Kst::CDynamicBitSet& verticals) const;

private:
    using CConglomerates = Kst::CPointerArray<CSeparatorsConglomerate>;

    CSRect rect;
    CConglomerates conglomerates[2]; // by orientation: 1 vertical

    void clearMarks();
    void crossLines();
    static void joinTouching(CConglomerates& lines, bool isVertical);
    static bool markWeaklyCrossed(const CConglomerates& lines, int threshold);
    static void markConnected(CSeparatorsConglomerate& first);
    void getCrossingBoth(int a, int b, bool isVertical, Kst::CDynamicBitSet& crossing) const;
};

}
