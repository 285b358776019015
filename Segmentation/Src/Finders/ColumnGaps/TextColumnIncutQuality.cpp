// Text runs on beside an incut. So the rows of the incut must be full of lines, as far as nothing else stands there.

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CColumn = CTextColumnDocumentModelObject;

const CQuality MinGapsQuality = 512;
const CQuality MinWideSpacesQuality = 512;
const CQuality NoParagraphQuality = 921;
const CQuality MinNeighbourDistanceQuality = 921;

// Takes the box around both sorts of words found in the rectangle. A word may reach over its
// border, so the box is cut back to it at the end.
CSRect calculateTextRect(const IExtractedObjects& objects, const CSRect& rect) {
    auto words = objects.GetWordFragments().FindInRect(rect);
    objects.GetXWords().GetObjectsIntersectingRect(rect, words);
    return IntersectRects(UniteRects(words), rect);
}

// What stands in the rows of the incut.
class CIncutBand {
public:
    CIncutBand(const CColumn& column, const CSRect& textRect, const Kst::CArray<const Image::IRegion*>& otherIncutAreas)
        : column(column), rows(textRect.Top, textRect.Bottom) {
        // Only rows are compared, so an object counts wherever it stands across the column.
        // Paragraphs are kept whole for their lines, while other objects leave just their rows.
        for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
            if (!OverlapVertically(object->GetRect(), textRect))
                continue;
            if (object->GetType() == MOT_Paragraph)
                paragraphs.Add(&Kst::ClassCast<const CParagraphDocumentModelObject>(object));
            else
                otherObjects.Add({object->GetTop(), object->GetBottom()});
            occupiedRows.Add({object->GetTop(), object->GetBottom()});
        }
        // Other incuts fill rows, so that these do not count as white, but they are not held
        // against the incut as tables or pictures of the column are.
        for (const Image::IRegion* const area : otherIncutAreas) {
            const Kst::CRect areaRect = area->GetBoundingRect();
            occupiedRows.Add({areaRect.Top, areaRect.Bottom});
        }
        // With rows 100 to 400 an object at 50 to 200 leaves 100 to 200. Merging keeps shared rows
        // from counting twice and gives calculateGapsQuality the separate stretches that it walks
        // from top to bottom.
        for (Kst::CArray<CShortInterval>* const intervals : {&otherObjects, &occupiedRows}) {
            ClipIntervals(rows, *intervals);
            MergeIntervals(*intervals, 0);
        }
    }

    // Does nothing stand there, neither of the column nor of the other incuts?
    bool IsFree() const { return occupiedRows.IsEmpty(); }

    CQuality Calculate() const {
        // Something stands here, as the caller asks IsFree first, but no text runs on beside the
        // incut.
        if (paragraphs.IsEmpty())
            return CQuality::WorstQuality;
        // Tables, pictures and the like may take few rows: of 300, the quality is at its lowest
        // once they fill 100.
        const CQuality objectsQuality = FallingQuality(CalculateIntervalsLength(otherObjects), {0, rows.Length() / 3});
        return objectsQuality * calculateGapsQuality() * calculateSpacesQuality();
    }

private:
    // The column is only referred to, and the paragraphs point into it, so it must outlive this
    // object.
    const CColumn& column;
    const CShortInterval rows;
    Kst::CArray<const CParagraphDocumentModelObject*> paragraphs;
    Kst::CArray<CShortInterval> otherObjects;
    Kst::CArray<CShortInterval> occupiedRows;

    // White rows much higher than those between lines.
    CQuality calculateGapsQuality() const {
        const int interline = column.GetInterlineDistance();
        // -1 means that the column has no known line distance, so there is nothing to compare gaps
        // with.
        if (interline == -1)
            return CQuality::BestQuality;
        int largestGap = 0;
        int gapsSum = 0;
        int end = rows.Begin;
        const auto addGapBefore = [&](int begin) {
            const int gap = begin - end;
            // Gaps up to one and a half line distances are normal: at a distance of 20 a gap of 30
            // is ignored and one of 31 counts in full.
            if (2 * gap <= 3 * interline)
                return;
            largestGap = std::max(largestGap, gap);
            gapsSum += gap;
        };
        for (const CShortInterval& interval : occupiedRows) {
            addGapBefore(interval.Begin);
            end = interval.End;
        }
        // The white rows between the last object and the end of the incut.
        addGapBefore(rows.End);
        const int halfHeight = rows.Length() / 2;
        // The worse of two views decides: one large gap or many smaller ones. For 300 rows and a
        // line distance of 20, both slopes end at 150, the first because half the height is less
        // than 8 * 20.
        return std::min(FallingQuality(largestGap, {0, std::min(8 * interline, halfHeight)}),
                   FallingQuality(gapsSum, {0, halfHeight})) |
            MinGapsQuality;
    }

    // Lines with wide spaces may be those of a table.
    CQuality calculateSpacesQuality() const {
        const int minSpace = std::max(column.GetWordGap(), column.GetKernelHeight() * 3 / 2);
        int linesCount = 0;
        int wideCount = 0;
        for (const CParagraphDocumentModelObject* const paragraph : paragraphs) {
            for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
                linesCount++;
                if (line->GetMaxGap() > 4 * std::max(minSpace, line->GetRect().Height() * 3 / 2))
                    wideCount++;
            }
        }
        // A fifth of the lines may be wide without loss: 2 of 10 cost nothing.
        return FallingQuality(wideCount, {linesCount / 5, linesCount}) | MinWideSpacesQuality;
    }
};

// Gives null beyond either end, so a caller may step past the first or last object without a
// check.
const CDocumentModelObject* getObject(const CColumn& column, int index) {
    return index >= 0 && index < column.GetObjects().Size() ? column.GetObjects()[index].Ptr() : nullptr;
}

// The index of the nearest object that reaches beyond the text on one side; -1 when there is none.
int findNeighbour(const CColumn& column, const CSRect& textRect, bool isAbove) {
    int nearest = -1;
    int nearestDistance = 0;
    for (int i = 0; i < column.GetObjects().Size(); i++) {
        const CSRect& rect = column.GetObjects()[i]->GetRect();
        // An object that begins above the text and ends below it passes for both sides.
        if (!OverlapHorizontally(rect, textRect) ||
            (isAbove ? rect.Top >= textRect.Top : rect.Bottom <= textRect.Bottom))
            continue;
        const int distance = CalculateVertGap(rect, textRect);
        // Of equally near objects the first in the column is kept.
        if (nearest == -1 || distance < nearestDistance) {
            nearest = i;
            nearestDistance = distance;
        }
    }
    return nearest;
}

// Rates what stands above or below an incut: it should be a paragraph, and further from the incut than from the object
// beside it.
CQuality calculateNeighbourQuality(const CColumn& column, const CSRect& textRect, bool isAbove) {
    const int index = findNeighbour(column, textRect, isAbove);
    if (index == -1)
        return CQuality::BestQuality;
    const CDocumentModelObject& object = *column.GetObjects()[index];
    const CQuality quality = object.GetType() == MOT_Paragraph ? CQuality::BestQuality : NoParagraphQuality;
    // Beside the text there is no distance to judge, so only the type counts.
    if (OverlapVertically(object.GetRect(), textRect))
        return quality;
    // The object on the side of the incut, which relies on the column keeping its objects from top
    // to bottom.
    const CDocumentModelObject* const next = getObject(column, isAbove ? index + 1 : index - 1);
    if (next == nullptr)
        return quality * MinNeighbourDistanceQuality;
    const int usualDistance = CalculateVertGap(object.GetRect(), next->GetRect());
    const int extraDistance = CalculateVertGap(object.GetRect(), textRect) - usualDistance;
    const int interline = column.GetInterlineDistance();
    // If the object is 12 from its neighbour and 20 from the incut, the extra distance is 8. With
    // a line distance of 20, min(4, 10) = 4 is already enough for the best quality.
    const int enoughDistance = interline == -1 ? usualDistance / 3 : std::min(usualDistance / 3, interline / 2);
    return quality * (RisingQuality(extraDistance, {0, enoughDistance}) | MinNeighbourDistanceQuality);
}

}

CQuality CTextColumnQualityCalculator::CalculateIncutQuality(const CTextColumnDocumentModelObject& column,
    const Image::IRegion& incutArea, bool isSingleObject,
    const Kst::CArray<const Image::IRegion*>& otherIncutAreas) const {
    // Only the part of the incut inside the column is rated, as the rest displaces no text of it.
    const Kst::CPtr<Image::IRegion> commonArea = IntersectRegions(*CreateRegion(column.GetRect()), incutArea);
    const CSRect textRect = calculateTextRect(*extractedObjects, CSRect(commonArea->GetBoundingRect()));
    if (textRect.IsEmpty())
        return CQuality::BestQuality;
    const CIncutBand band(column, textRect, otherIncutAreas);
    // Rows that nothing else occupies give no evidence against the incut.
    if (band.IsFree())
        return CQuality::BestQuality;
    const CQuality quality = band.Calculate();
    // The neighbours could only lower the quality further, so they are not looked at when it is
    // already the worst.
    if (isSingleObject || quality == CQuality::WorstQuality)
        return quality;
    return quality * calculateNeighbourQuality(column, textRect, true) *
        calculateNeighbourQuality(column, textRect, false);
}

}
