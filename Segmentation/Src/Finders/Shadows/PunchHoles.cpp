#include "Finders/Shadows/PunchHoles.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points. Punches cut holes of 5 to 8 mm, at least 7 cm apart and near the edge of the sheet.
constexpr int MinHoleSize = 13;
constexpr int MaxHoleSize = 23;
constexpr int MaxHoleDistance = 71; // of its far side from the edge
constexpr int MinGap = 170; // between two holes
constexpr int MaxShift = 3; // out of line

constexpr int CornerShare = 8; // of the side of a hole; a round one has no ink there

class CHolesFinder {
public:
    CHolesFinder(const Scrivo::IPageObjects& pageObjects)
        : pageObjects(pageObjects), extractedObjects(*pageObjects.GetExtractedObjects()) {}

    // Appends those along one side.
    void Find(const CSRect& strip, bool isVertical, Kst::CArray<CSRect>& holes) const {
        auto words = extractedObjects.GetWordFragments().FindInRect(strip);
        Kst::CArray<CSRect> marks;
        for (const CWordFragment* const word : words) {
            if (strip.IncludesRect(word->GetRect()) && isRound(word->GetRect()))
                marks.Add(word->GetRect());
        }
        marks.QuickSort([=](const CSRect& a, const CSRect& b) {
            return GetExtentAlong(a, isVertical).Begin < GetExtentAlong(b, isVertical).Begin;
        });
        for (int i = 1; i < marks.Size(); i++) {
            if (!areInLine(marks[i - 1], marks[i], isVertical))
                return; // a column of letters or icons
        }
        if (marks.Size() >= 2)
            holes.Append(marks);
    }

private:
    const Scrivo::IPageObjects& pageObjects;
    const IExtractedObjects& extractedObjects;

    int toPixels(int points) const { return ConvertPointsToPixels(points, extractedObjects.GetResolution()); }

    bool isRound(const CSRect& rect) const {
        const auto [smaller, larger] = std::minmax({rect.Width(), rect.Height()});
        if (smaller < toPixels(MinHoleSize) || larger > toPixels(MaxHoleSize) || 4 * larger > 5 * smaller)
            return false;
        const int corner = smaller / CornerShare;
        const CSRect corners[] = {{rect.Left, rect.Top, rect.Left + corner, rect.Top + corner},
            {rect.Right - corner, rect.Top, rect.Right, rect.Top + corner},
            {rect.Left, rect.Bottom - corner, rect.Left + corner, rect.Bottom},
            {rect.Right - corner, rect.Bottom - corner, rect.Right, rect.Bottom}};
        return std::all_of(std::begin(corners), std::end(corners), [&](const CSRect& place) {
            return 4 * CountPageBlackPixelsInRect(place, extractedObjects) <= place.Area();
        });
    }

    bool areInLine(const CSRect& hole, const CSRect& next, bool isVertical) const {
        const auto getMiddle = [](const CShortInterval& extent) { return (extent.Begin + extent.End) / 2; };
        const int distance = getMiddle(GetExtentAlong(next, isVertical)) - getMiddle(GetExtentAlong(hole, isVertical));
        const int shift = getMiddle(GetExtentAcross(next, isVertical)) - getMiddle(GetExtentAcross(hole, isVertical));
        return distance >= toPixels(MinGap) &&
            std::abs(shift) <= toPixels(MaxShift) + CalculateLean(pageObjects.GetSkewAngle(), distance);
    }
};

}

Kst::CArray<CSRect> FindPunchHoles(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& sheet) {
    const CSRect rect(sheet.GetBoundingRect());
    const int width = ConvertPointsToPixels(MaxHoleDistance, pageObjects.GetExtractedObjects()->GetResolution());
    const CHolesFinder finder(pageObjects);
    Kst::CArray<CSRect> holes;
    finder.Find(CSRect(rect.Left, rect.Top, std::min(rect.Left + width, +rect.Right), rect.Bottom), true, holes);
    finder.Find(CSRect(std::max(rect.Right - width, +rect.Left), rect.Top, rect.Right, rect.Bottom), true, holes);
    finder.Find(CSRect(rect.Left, rect.Top, rect.Right, std::min(rect.Top + width, +rect.Bottom)), false, holes);
    finder.Find(CSRect(rect.Left, std::max(rect.Bottom - width, +rect.Top), rect.Right, rect.Bottom), false, holes);
    return holes;
}

}
