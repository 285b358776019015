#pragma once

#include "Finders/TextColumns/Analysis/ColumnSplitPoint.h"

namespace Folian::TextColumnAnalysis {

class CContext;

// Tells which of two later cuts is the better end for a strip that begins at a given one. A long column asks this many
// millions of times: what is known of the single cuts is prepared, and qualities are plain numbers.
class CArcsComparer {
public:
    CArcsComparer(const CContext& context, const Kst::CPointerArray<CSplitPoint>& splitPoints);

    static constexpr int MaxPreference = 100;

    // How much better the strip to `a` is than the one to `b`: up to `MaxPreference`, below 0 when it is worse.
    int Compare(int from, int a, int b) const;
    // Whether any later cut compares with both in the same way. `a` stands above `b`.
    bool AreAlike(int from, int a, int b) const;

private:
    struct CCut {
        int Middle = 0;
        int Height = 0;
        int Quality = 0;
        int FreeWidth = 0; // a quality: the part of the cut that no rule runs along
        bool IsAreaBound = false;
        int BoxesBegunAbove = 0; // tall boxes that begin or end above the middle
        int BoxesEndedAbove = 0;
        long long AreaAbove = 0; // pixels of the area above the middle
    };

    const CSRect areaRect;
    const long long area;
    const bool isAreaRectangular;
    Kst::CArray<CCut> cuts;
    Kst::CArray<Kst::CArray<int>> maxQualities; // of 1, 2, 4 ... cuts from each one on

    void prepareBoxes(const CContext& context);
    void prepareMaxQualities();
    int getMaxQuality(int begin, int end) const; // of the cuts [begin, end)

    static int compareQualities(const CCut& a, const CCut& b);
    static int compareHeights(const CCut& a, const CCut& b);
    int compareSkippedCuts(int from, int a, int b) const;
    static int rateBoxes(const CCut& from, const CCut& to);
    int compareShapes(const CCut& from, const CCut& a, const CCut& b) const;
    double calculateImpurity(const CCut& from, int top, int bottom, long long pixels) const;
    double calculateGain(const CCut& from, const CCut& to, double total) const;
};

}
