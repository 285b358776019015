/*
 * Looks for a drawn box that one vertical black rule divides into two columns and that a seal
 * touches. FindRequisitesFrame builds boxes from the black separators, tries again with gradient
 * ones added if there are none, and settles on one low box. It then runs the leftover lines
 * through isColumnRule, and gives no frame unless exactly one of them passes.
 */
#include "Models/BusinessDocuments/Requisites/FramedRequisites.h"

#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

// Text heights
constexpr int MinBoxWidth = 16;
constexpr int MinBoxHeight = 4;
constexpr int MinColumnWidth = 3;

// Used in the second try alone, and given in points, not in text heights like the sizes above.
constexpr int WideSeparatorsDistance = 100; // points

bool isColumnRule(const CSeparatorsBoxSide& line, const CSeparatorsBox& box, int textHeight) {
    // The emptiness test must come first, because First() needs an element.
    if (line.Separators.IsEmpty() || !line.Separators.First().IsVertical() ||
        (line.GetSeparatorKinds() & 1u << SK_Black) == 0)
        return false;
    const CSRect innerRect = box.GetInnerRect();
    // The rule may stick out of the box by one text height at either end, and need not reach its
    // edges. With a text height of 20 it must leave 60 pixels on both sides. A separator that is
    // itself a side of the box is refused.
    return box.Rect.Top <= line.Rect.Top + textHeight && line.Rect.Bottom - textHeight <= box.Rect.Bottom &&
        innerRect.Left <= line.Rect.Left - MinColumnWidth * textHeight &&
        line.Rect.Right + MinColumnWidth * textHeight <= innerRect.Right && !box.HasSeparator(line.Separators.First());
}

}

std::optional<CRequisitesFrame> FindRequisitesFrame(const CRequisitesArea& area, const CRequisitesArea::CSeals& seals) {
    if (seals.IsEmpty())
        return std::nullopt;
    const int resolution = area.ExtractedObjects.GetResolution();
    const int textHeight = area.GetTextHeight();
    CSeparatorsBoxesBuilder builder(&area.Region, resolution, {}, {});
    ISeparatorsBoxesBuildingParams& params = builder.GetParams();
    // The builder's sizes are in points, the text height in pixels. At 300 dpi a height of 25
    // pixels is 6 points, so a box must be at least 96 by 24 points.
    const Kst::rational textPoints = ConvertPixelsToPoints(textHeight, resolution);
    params.SetMinBoxSize(MinBoxWidth * textPoints, MinBoxHeight * textPoints);
    params.SetCrossedBoxesKept(true);
    builder.AddBlackSeparators(true, area.ExtractedObjects);
    Kst::CArray<CSeparatorsBox> boxes;
    Kst::CPointerArray<CSeparatorsBoxSide> lines;
    builder.BuildBoxes(boxes, &lines);
    if (boxes.IsEmpty()) {
        // The lines of the first try are deleted so that they do not mix with those of the second.
        lines.DeleteAll();
        params.SetSeparatorsDistance(WideSeparatorsDistance);
        builder.AddGradientSeparators(true, area.ExtractedObjects);
        builder.BuildBoxes(boxes, &lines);
    }
    if (boxes.IsEmpty())
        return std::nullopt;

    const CSeparatorsBox* lowest = &boxes.First();
    for (const CSeparatorsBox& box : boxes) {
        // A box takes over when it begins below the bottom of the current choice, so boxes that
        // overlap in height leave the earlier one in place.
        if (box.Rect.Top > lowest->Rect.Bottom)
            lowest = &box;
    }
    const CSeparatorsBoxSide* columnRule = nullptr;
    for (const CSeparatorsBoxSide* line : lines) {
        if (!isColumnRule(*line, *lowest, textHeight))
            continue;
        if (columnRule != nullptr)
            return std::nullopt; // three columns
        columnRule = line;
    }
    const bool isSealed =
        std::ranges::any_of(seals, [lowest](const auto& seal) { return seal->GetRect().Intersects(lowest->Rect); });
    if (columnRule == nullptr || !isSealed)
        return std::nullopt;
    // Box and rule are copied into the result, since the arrays they stand in end with this call.
    return CRequisitesFrame{*lowest, *columnRule};
}

}
