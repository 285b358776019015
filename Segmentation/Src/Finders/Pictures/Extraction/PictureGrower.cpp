/*
 * Enlarges a candidate's rectangle step by step over nearby boxes, separators, zones, textures,
 * text lines and stray pixels. Most steps go through absorb, which takes an object when it is
 * within a given reach and the good text newly touched stays under a given cost. Grow works
 * through the evidence lists in a fixed order, so each list starts from the rectangle the earlier
 * ones left. ExtendVertically goes up and down between the nearest texts, but not past a side that
 * has a frame separator, so a frame from AdoptFrame limits it.
 */
#include "Finders/Pictures/Extraction/PictureGrower.h"

#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// Low enough that hardly any paragraph is left out of the cost.
const CQuality AnyTextQuality = 16;

}

// Beside the rectangle with more than `MinRows` rows in common and less than `MaxGapX` between them, or above or below it
// by the same rule. A negative gap asks for an overlap.
struct CPictureGrower::CReach {
    int MinColumns;
    int MaxGapX;
    int MinRows;
    int MaxGapY;

    bool IsNear(const CSRect& rect, const CSRect& object) const {
        const auto reaches = [](int begin, int end, int otherBegin, int otherEnd, int distance) {
            // Both comparisons are strict. With a distance of 5, a gap of 4 is near and a gap of 5
            // is not; with a distance of -5, an overlap of 6 passes and one of 5 does not.
            return begin - distance < otherEnd && otherBegin < end + distance;
        };
        return (reaches(object.Top, object.Bottom, rect.Top, rect.Bottom, -MinRows) &&
                   reaches(object.Left, object.Right, rect.Left, rect.Right, MaxGapX)) ||
            (reaches(object.Left, object.Right, rect.Left, rect.Right, -MinColumns) &&
                reaches(object.Top, object.Bottom, rect.Top, rect.Bottom, MaxGapY));
    }
};

bool CPictureGrower::Grow(CPictureCandidate& candidate) const {
    const CSRect oldRect = candidate.Rect;
    CSRect& rect = candidate.Rect;
    const int n = area.TextHeight;
    const long long square = static_cast<long long>(n) * n;
    // A box must overlap the rectangle, and may not touch any new paragraph of quality 768 or
    // more.
    absorb(rect, evidence.BoxRects, {0, 0, 0, 0}, 768, 0);
    // At a text height of 20, a separator is in reach less than 80 pixels to the side or less than
    // 30 above or below, and may bring in up to 400 pixels of good text.
    absorb(rect, evidence.FreeSeparators, {0, 4 * n, 0, 3 * n / 2}, 512, square);
    absorb(rect, evidence.InvertedZones, {0, 2 * n, 0, n}, 512, 64 * square);
    absorb(rect, evidence.TextureAreas, {n / 2, 0, n / 2, 0}, 512, 128 * square);
    // A line may stand less than a text height to the side, but from above or below it must
    // overlap by more than a text height.
    absorb(rect, evidence.ParagraphLines, {n / 8, n, n / 8, -n}, 682, square);
    if (UseSideSeparators) {
        // The strips leave out a text height at the outer edges of the area. The second one is
        // built after the first call, so it has the rows the rectangle gained there.
        extendBySideSeparators(rect, {area.Rect.Left + n, rect.Top, rect.Left, rect.Bottom});
        extendBySideSeparators(rect, {rect.Right, rect.Top, area.Rect.Right - n, rect.Bottom});
    }
    return rect != oldRect;
}

// Grows the rectangle over the objects within reach. Each object is taken or refused once.
void CPictureGrower::absorb(CSRect& rect, const Kst::CArray<CSRect>& objects, const CReach& reach,
    CQuality minTextQuality, long long maxCost) const {
    // Marks objects that are settled. One that is merely out of reach stays open and is tried
    // again after the rectangle has grown.
    Kst::CArray<bool> areDone;
    areDone.SetSize(objects.Size());
    for (int i = 0; i < objects.Size(); i++) {
        if (areDone[i])
            continue;
        if (rect.IncludesRect(objects[i])) {
            areDone[i] = true;
            continue;
        }
        if (!reach.IsNear(rect, objects[i]))
            continue;
        areDone[i] = true;
        const CSRect grownRect = UniteRects(rect, objects[i]);
        if (grownRect != rect && calculateCost(rect, grownRect, minTextQuality) <= maxCost) {
            rect = grownRect;
            // This ends because the object just taken is marked, so each new start has fewer left
            // to try.
            i = -1; // others may have come into reach
        }
    }
}

// Calculates the cost of growing: the text that would be touched.
long long CPictureGrower::calculateCost(const CSRect& rect, const CSRect& grownRect, CQuality minTextQuality) const {
    // A paragraph that the rectangle already touches is free. A new one counts with its whole
    // area, even if a single row of it is touched: 200 by 40 pixels cost 8000.
    long long cost = 0;
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        const CSRect& text = paragraph.GetRect();
        if (!DoRectsOverlap(text, rect) && DoRectsOverlap(text, grownRect) &&
            area.GetTextQuality(paragraph) >= minTextQuality)
            cost += text.Area();
    }
    return cost;
}

void CPictureGrower::extendBySideSeparators(CSRect& rect, const CSRect& strip) const {
    if (strip.IsEmpty())
        return;
    // Separators are judged against the old rectangle and gathered here, so the order in which
    // they are found does not matter.
    CSRect extendedRect = rect;
    const auto extend = [&](const auto& container) {
        auto separators = container.FindInRect(strip);
        for (const CPageSeparator* separator : separators) {
            if (isSideSeparatorAcceptable(rect, separator->GetRect()))
                extendedRect.UnionRect(separator->GetRect());
        }
    };
    extend(area.ExtractedObjects.GetVertBlackSeparators());
    extend(area.ExtractedObjects.GetVertDottedSeparators());
    extend(area.ExtractedObjects.GetVertGradientSeparators());
    rect = extendedRect;
}

// Whether the rectangle may grow to the separator: it is as high as the rectangle and not far from it, with hardly any
// text between them.
bool CPictureGrower::isSideSeparatorAcceptable(const CSRect& rect, const CSRect& separator) const {
    const int tolerance = area.TextHeight / 2 + 1;
    // The common rows must make up 7/8 of the separator and half of the rectangle. For rows 100 to
    // 300, a separator on rows 95 to 290 shares 190 and passes this test, while one on rows 150 to
    // 230 shares just 80 and fails.
    const int common = std::min(separator.Bottom, rect.Bottom) - std::max(separator.Top, rect.Top);
    const CSRect wholeRect = UniteRects(rect, separator);
    if (rect.Top > separator.Top + tolerance || separator.Bottom - tolerance > rect.Bottom ||
        std::max(common, 0) < 7 * separator.Height() / 8 || std::max(common, 0) < rect.Height() / 2 ||
        wholeRect.Width() > 4 * rect.Width() || !area.Region->ContainsRect(separator))
        return false;
    // Each line is judged by itself, and by the part of it that would be newly covered. At a text
    // height of 20, more than 800 pixels of one line are too many.
    const long long maxText = 2ll * area.TextHeight * area.TextHeight;
    return std::ranges::none_of(evidence.ParagraphLines, [&](const CSRect& line) {
        return IntersectRects(line, wholeRect).Area() - IntersectRects(line, rect).Area() > maxText;
    });
}

CSRect CPictureGrower::calculateVerticalLimits(const CPictureCandidate& candidate) const {
    const CSRect& rect = candidate.Rect;
    CSRect limits = area.Rect;
    // Expects a rectangle that shares no rows with the candidate, so its middle is enough to tell
    // above from below. Columns are ignored: text far to the side limits the growth as well.
    const auto limitBy = [&](const CSRect& other) {
        if ((other.Top + other.Bottom) / 2 < rect.Top)
            limits.Top = std::max(limits.Top, other.Bottom);
        else
            limits.Bottom = std::min(limits.Bottom, other.Top);
    };
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        if (!OverlapVertically(paragraph.GetRect(), rect)) {
            limitBy(paragraph.GetRect());
            continue;
        }
        // A paragraph beside the candidate cannot limit it as a whole, but its lines further up or
        // down can.
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.Object->GetLines()) {
            if (!OverlapVertically(line->GetRect(), rect))
                limitBy(line->GetRect());
        }
    }
    for (const CSRect& occupied : area.OccupiedRects) {
        if (!OverlapVertically(occupied, rect))
            limitBy(occupied);
    }
    // A side with a frame separator is final, so stray pixels beyond it are left out.
    if (!candidate.SeparatorsBox.GetLeftSide().Separators.IsEmpty())
        limits.Left = rect.Left;
    if (!candidate.SeparatorsBox.GetRightSide().Separators.IsEmpty())
        limits.Right = rect.Right;
    return limits;
}

bool CPictureGrower::ExtendVertically(CPictureCandidate& candidate) const {
    const CSRect oldRect = candidate.Rect;
    const CSRect limits = calculateVerticalLimits(candidate);
    const int minSize = area.ToPixels(1) + 1;
    const int maxGapY = area.ToPixels(2) + 1;
    const auto extendInto = [&](const CSRect& strip) {
        auto components = area.ExtractedObjects.GetExtraRasterComponents().FindInRect(strip);
        Kst::CArray<CSRect> rects;
        for (const CRasterComponent* component : components) {
            const CSRect& rect = component->GetRect();
            if (std::max(rect.Width(), rect.Height()) >= minSize && limits.IncludesRect(rect))
                rects.Add(rect);
        }
        // Each component taken may bring the next into reach, so a chain with small gaps is
        // followed up to the limits. The zero cost forbids touching another paragraph of at least
        // the minimum quality.
        absorb(candidate.Rect, rects, {0, minSize, 0, maxGapY}, AnyTextQuality, 0);
    };
    if (candidate.SeparatorsBox.GetTopSide().Separators.IsEmpty())
        extendInto({limits.Left, limits.Top, limits.Right, candidate.Rect.Top});
    if (candidate.SeparatorsBox.GetBottomSide().Separators.IsEmpty())
        extendInto({limits.Left, candidate.Rect.Bottom, limits.Right, limits.Bottom});
    return candidate.Rect != oldRect;
}

void CPictureGrower::AdoptFrame(CPictureCandidate& candidate) const {
    const int maxDistance = area.TextHeight / 2;
    const CSRect& rect = candidate.Rect;
    // All four edges must lie within half a text height of the box. The last box that fits wins;
    // if none does, the present frame stays.
    for (const CSeparatorsBox& box : evidence.Boxes) {
        if (std::max({std::abs(rect.Left - box.Rect.Left), std::abs(rect.Top - box.Rect.Top),
                std::abs(rect.Right - box.Rect.Right), std::abs(rect.Bottom - box.Rect.Bottom)}) <= maxDistance)
            candidate.SeparatorsBox = box;
    }
}

}
