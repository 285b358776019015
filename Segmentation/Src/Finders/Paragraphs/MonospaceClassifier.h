#pragma once

#include "Objects/Text/LineMeasures.h"
#include <Array.h>
#include <Quality.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFeaturesSet;
class CObjectFeatures;

// Measures the letters of text lines. In text of a typewriter the middles of neighbouring letters are all equally far
// apart, and those of different lines stand below each other. These are the features "Monospace".
class CMonospaceFeaturesCalculator {
public:
    CMonospaceFeaturesCalculator(const Scrivo::IPageObjects& pageObjects, const CLineObjects& lines);

    // Whether there are letters side by side. Without them there are no features.
    bool HasDistances() const { return distances.Total > 0; }
    CObjectFeatures CalculateFeatures(const CFeaturesSet& set) const;

    struct CHistogram {
        Kst::CArray<int> Counts;
        int Total = 0;
        int Median = -1;

        void CalculateStatistics();
    };

    // What the features are made of. Distances and widths are in pixels.
    const CHistogram& GetDistances() const { return distances; }
    const CHistogram& GetSureDistances() const { return sureDistances; } // between letters that are not too wide
    const CHistogram& GetWidths() const { return widths; }
    const Kst::CArray<int>& GetProjection() const { return projection; } // letters by the x of their middles

private:
    CHistogram distances;
    CHistogram sureDistances;
    CHistogram widths;
    Kst::CArray<int> projection;

    class CLettersCollector;
    void addLetters(const Kst::CArray<CSRect>& letters, int left);
    void calculateSureDistances(const Kst::CArray<Kst::CArray<CSRect>>& words);
};

// Tells how surely the lines are set in a monospaced font.
class CMonospaceClassifier {
public:
    // The lines must outlive the classifier.
    CMonospaceClassifier(Scrivo::IPageObjects* pageObjects, const CLineObjects& lines)
        : pageObjects(pageObjects), lines(lines) {}

    // How sure it is that all letters are of one width. Undefined for languages whose letters do not stand side by
    // side, and without such letters.
    CQuality CalculateQuality() const;

private:
    Scrivo::IPageObjects* const pageObjects;
    const CLineObjects& lines;
};

}
