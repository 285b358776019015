/*
 * Scores the punch-hole noise that one hypothesis cuts off and the other one keeps. Holes that
 * share some of the document's height and reach past its left or right edge are sorted by side,
 * and each side is judged alone. Those that pass the size and count tests become noise pieces,
 * rated by the hole itself, by the lack of text on it and by the lack of text between it and the
 * border. CompareRemovedNoise runs this with each hypothesis as the removing one and subtracts the
 * two scores.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/RemovedNoise.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxHoleSize = 3; // text heights
constexpr int MinHolesCount = 2; // at one side
constexpr CQualityRange<long long> TextQuality{614, 819};
constexpr CQualityRange<long long> TextElongation{5, 15};

using CHoles = Kst::CFastArray<const CShadowPunchHypothesis*, 16>;

void collectLines(const CComparatorsCommonData& data, const CSRect& rect, Kst::CArray<const CLineFragment*>& lines) {
    CollectContextLines(*data.ContextObjects, rect, lines);
    data.DisputedLines->GetObjectsIntersectingRect(rect, lines);
}

CQuality rateText(const CLineFragment& line) {
    return RisingQuality(line.GetTextQuality().GetValue(), TextQuality);
}

CQuality rateTextAbsence(const CSRect& hole, const CComparatorsCommonData& data) {
    Kst::CFastArray<const CLineFragment*, 16> lines;
    collectLines(data, hole, lines);
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* const line : lines) {
        const CSRect& rect = line->GetRect();
        // The part of the hole that the line covers: 100 common pixels in a hole of 400 make a
        // quarter. A line that only grazes the hole thus counts little against it.
        const CQuality share(IntersectRects(rect, hole).Area(), hole.Area());
        // Long side by short side, so that vertical lines count like horizontal ones: 100 by 10
        // gives 10, the middle of the range.
        const Kst::rational elongation(std::max(rect.Width(), rect.Height()), std::min(rect.Width(), rect.Height()));
        const CQuality shape = RisingQuality(elongation, {TextElongation.First, TextElongation.Second});
        quality = quality * GetOppositeQuality((shape | rateText(*line)) * share);
    }
    return quality;
}

// Rates what a hole cuts off. It takes all with it that lies between it and the border of the page, where there should
// be no text.
CQuality rateSide(
    const CSRect& hole, bool isLeft, const Kst::CArray<CSRect>& strips, const CComparatorsCommonData& data) {
    // Spans the full height of the area and includes the hole: with an area from 0 and a left hole
    // at 40 to 80, the side is 0 to 80.
    CSRect side(data.AnalyzedArea->GetBoundingRect());
    if (isLeft)
        side.Right = hole.Right;
    else
        side.Left = hole.Left;
    Kst::CFastArray<const CLineFragment*, 64> lines;
    collectLines(data, side, lines);
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* const line : lines) {
        // A line that misses the strips is not cut off by this hypothesis, so it says nothing
        // against the hole.
        if (IntersectsAnyRect(line->GetRect(), strips))
            quality = quality * GetOppositeQuality(rateText(*line));
    }
    return quality;
}

void addHoles(CHoles& holes, bool isLeft, const CRemovedArea& area, const CComparatorsCommonData& data,
    Kst::CArray<CNoisePiece>& pieces) {
    const int maxSize = MaxHoleSize * data.ContextObjects->TextHeight;
    // Has to run before the count, or large blots would help a single hole to reach the minimum.
    // With a text height of 30, a hole longer than 90 pixels goes.
    RemoveIf(holes, [&](const CShadowPunchHypothesis* hole) {
        return std::max(hole->Rect.Width(), hole->Rect.Height()) > maxSize;
    });
    if (holes.Size() < MinHolesCount)
        return;
    for (const CShadowPunchHypothesis* const hole : holes) {
        const CQuality quality =
            hole->Quality * rateTextAbsence(hole->Rect, data) * rateSide(hole->Rect, isLeft, area.GetStrips(), data);
        // The whole hole is added, even if part of it lies in the document: ScoreNoise counts just
        // what falls into the strips.
        pieces.Add({CreateRegion(hole->Rect), quality});
    }
}

}

int CompareByRemovedPunchNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareRemovedNoise(pair, data, [&](const CRemovedArea& area, Kst::CArray<CNoisePiece>& pieces) {
        const CSRect& document = area.GetDocument();
        CHoles leftHoles;
        CHoles rightHoles;
        for (const CShadowPunchHypothesis* const hole : data.ContextObjects->PunchHoles) {
            if (!OverlapVertically(hole->Rect, document))
                continue;
            // Reaching over the edge is enough: with the document starting at 100, a hole at 90 to
            // 130 is a left one. A hole that reaches over both edges counts as left only.
            if (hole->Rect.Left < document.Left)
                leftHoles.Add(hole);
            else if (hole->Rect.Right > document.Right)
                rightHoles.Add(hole);
        }
        addHoles(leftHoles, true, area, data, pieces);
        addHoles(rightHoles, false, area, data, pieces);
    });
}

}
