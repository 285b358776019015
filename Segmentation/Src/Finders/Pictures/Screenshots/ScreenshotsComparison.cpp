/*
 * Decides which of two candidates for a screenshot is kept. The tests run from the strongest sign
 * to the weakest, and the first that gives an answer ends the comparison: a header, then signs
 * that both are parts of one window, then a clear lead in quality, then one lying inside the
 * other, and last the plain quality. Grey level, header and quality come from the candidates,
 * while pixel tolerances and text lines come from the area.
 */
#include "Finders/Pictures/Screenshots/ScreenshotsComparison.h"

#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxLevelDifference = 20;
constexpr int MaxLevelDifferenceOfDocumentImages = 16;
const CQuality WorseShare = 896; // of the better one's quality
const CQuality MinTextQuality = 512;

bool areSidesWithin(const CSRect& a, const CSRect& b, int tolerance) {
    return std::abs(a.Left - b.Left) <= tolerance && std::abs(a.Top - b.Top) <= tolerance &&
        std::abs(a.Right - b.Right) <= tolerance && std::abs(a.Bottom - b.Bottom) <= tolerance;
}
bool containsWithin(const CSRect& outer, const CSRect& inner, int tolerance) {
    return InflatedRect(outer, tolerance).IncludesRect(inner);
}

class CScreenshotsPair {
public:
    using CScreenshot = CScreenshotDocumentModelObject;

    // Candidates whose sides differ by no more than about a point count as the same frame; tests
    // for containment are then skipped, as they would hold both ways.
    CScreenshotsPair(const CScreenshotsArea& area, const CScreenshot& a, const CScreenshot& b)
        : area(area), a(a), b(b), isSame(areSidesWithin(a.GetRect(), b.GetRect(), area.ToPixels(1) + 1)) {}

    bool IsFirstPreferred() const {
        const bool hasHeader = a.GetHeaderHeight() > 0;
        if (hasHeader != (b.GetHeaderHeight() > 0))
            return hasHeader;
        // From here on either both candidates have a header or neither has.
        if (const int choice = chooseOfOneWindow(); choice != 0)
            return choice > 0;
        const bool isFirstBetter = isClearlyBetter(a, b);
        // A clear lead does not decide when the other candidate is much larger; the choice is then
        // left to containment or plain quality.
        if (isFirstBetter && !isMuchLarger(b, a))
            return true;
        const bool isSecondBetter = isClearlyBetter(b, a);
        if (isSecondBetter && !isMuchLarger(a, b))
            return false;
        // With headers the outer one is the window, without them the inner one.
        const int tolerance = area.ToPixels(3) + 1;
        // The outer candidate does not win or lose by its place when the inner one is clearly
        // better, as that lead may have been held back by size above.
        if (!isSame && containsWithin(a.GetRect(), b.GetRect(), tolerance) && !isSecondBetter)
            return hasHeader;
        if (!isSame && containsWithin(b.GetRect(), a.GetRect(), tolerance) && !isFirstBetter)
            return !hasHeader;
        // On equal quality the second candidate is preferred.
        return a.GetQuality() > b.GetQuality();
    }

private:
    const CScreenshotsArea& area;
    const CScreenshot& a;
    const CScreenshot& b;
    const bool isSame;

    static bool isClearlyBetter(const CScreenshot& first, const CScreenshot& second) {
        return second.GetQuality() < first.GetQuality() * WorseShare;
    }
    // Yes, when it is so much larger that it stays in spite of its quality, unless only the other one has a sure
    // header.
    static bool isMuchLarger(const CScreenshot& first, const CScreenshot& second) {
        // More than two and a half times the area: against 10000 pixels the first needs over
        // 25000.
        return first.GetRect().Area() > 5 * second.GetRect().Area() / 2 &&
            (first.HasConfidentHeader() || !second.HasConfidentHeader());
    }

    // Answers a number above 0 for the first, and 0 when the two need not be parts of one window.
    int chooseOfOneWindow() const {
        const int maxDifference = a.GetDocumentImage() != nullptr && b.GetDocumentImage() != nullptr
            ? MaxLevelDifferenceOfDocumentImages
            : MaxLevelDifference;
        // Parts of one window share a background, so a difference of 19 still passes and one of 20
        // does not; between two document images the limit is 16.
        if (isSame || std::abs(a.GetContentLevel() - b.GetContentLevel()) >= maxDifference)
            return 0;
        // Where the larger one merely took in text of the page, the smaller one is the window.
        if (isTextBeside(a, b))
            return 1;
        if (isTextBeside(b, a))
            return -1;

        CSRect header = a.GetHeaderRect();
        const int margin = area.ToPixels(1) + 1;
        // Grown up and down, so that headers parted by a thin line still meet.
        header.InflateRect(0, margin);
        const CSRect& otherHeader = b.GetHeaderRect();
        if (!header.Intersects(otherHeader))
            return 0;
        const int tolerance = area.ToPixels(3) + 1;
        if (containsWithin(a.GetRect(), b.GetRect(), tolerance) && header.Top <= otherHeader.Top)
            return 1;
        return containsWithin(b.GetRect(), a.GetRect(), tolerance) && otherHeader.Top <= header.Top ? -1 : 0;
    }

    // Is the larger one the smaller one and text of the page at its side?
    bool isTextBeside(const CScreenshot& smaller, const CScreenshot& larger) const {
        const CSRect& rect = smaller.GetExtendedRect();
        const CSRect& largerRect = larger.GetExtendedRect();
        const int tolerance = area.ToPixels(2);
        // Top and bottom have to agree, and the smaller one must not stick out at the sides, so
        // that what the larger one has in addition lies to the left or right.
        if (std::abs(rect.Top - largerRect.Top) > tolerance || std::abs(rect.Bottom - largerRect.Bottom) > tolerance ||
            rect.Left < largerRect.Left - tolerance || rect.Right > largerRect.Right + tolerance)
            return false;
        // Lines that touch the window or its immediate border are not taken for text of the page.
        const CSRect windowRect = InflatedRect(rect, area.ToPixels(1));
        auto lines = area.GetLines().FindInRect(largerRect);
        long long mass = 0;
        for (const CLineFragment* line : lines) {
            if (!windowRect.Intersects(line->GetRect()) && line->GetTextQuality() >= MinTextQuality)
                mass += line->GetTextQuality().Scale(line->GetRect().Area());
        }
        // True when the text fills more than a quarter of the additional area. For 400 by 200
        // around 300 by 200 that area is 20000, so a mass above 5000 is needed. Without additional
        // text the answer is false.
        return largerRect.Area() - IntersectRects(rect, largerRect).Area() < 4 * mass;
    }
};

}

// True stands for the first candidate. The first call for an area may be slow, as it can set off
// the building of the text lines.
bool IsScreenshotPreferred(
    const CScreenshotsArea& area, const CScreenshotDocumentModelObject& a, const CScreenshotDocumentModelObject& b) {
    return CScreenshotsPair(area, a, b).IsFirstPreferred();
}

}
