/*
 * Finds the tables, boxes of separators and pictures that a division of the page by text direction
 * should leave whole. Each search sets up a finder for the analysed area, runs it and reduces the
 * findings to rectangles or regions. Table candidates pass one more test, because columns of
 * vertical text can look like a grid: a candidate without sure signs of a table is rejected when
 * too many of its cells are crossed by vertical words or crowded with them.
 */
#include "Models/Text/CjkProtectedAreas.h"

#include "Finders/Pictures/PictureBuilder.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Finders/Tables/IndependentCellsAgglomeratesExtractor.h"
#include "Finders/Tables/TablesExtractor.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TableStructure.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorsBox.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

constexpr CQuality MinAgglomerateQuality = 409;
constexpr CQuality SureWordQuality = 768;
constexpr int MaxCellWordsCount = 16;
// Given to the builder as it is, together with the resolution of the page.
constexpr int SeparatorsDistance = 24; // points

// Whether the cell cuts the word, so that more than the area lies in the cell as well as beside it.
bool isCutByCell(const CWordFragment& word, const CSRect& cellRect, int minArea) {
    // Example: for text 20 high the least area is 100. A word of 20 by 100 with 60 of its length
    // in the cell has 1200 inside and 800 outside, so it is cut. One that sticks out by 5 has just
    // 100 outside and is not.
    const long long innerArea = IntersectRects(word.GetRect(), cellRect).Area();
    return word.GetQuality() >= SureWordQuality && innerArea > minArea && word.GetRect().Area() - innerArea > minArea;
}

bool areCellsCrossedByVertWords(const CTableCellsStructure& cells, int textHeight, const CWordFragments& vertWords) {
    // Up to 159 cells allow four crossed ones, and 320 cells allow ten. A table of four cells or
    // fewer can therefore never be rejected.
    const int maxCrossedCount = std::max(cells.GetCellsCount() / 32, 4);
    const int minArea = textHeight * textHeight / 4;
    int crossedCount = 0;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        auto words = vertWords.FindInRect(cell->GetRect());
        // A cell counts once, whether it holds more than 16 vertical words or cuts at least one.
        if (words.Size() > MaxCellWordsCount || std::ranges::any_of(words, [&](const CWordFragment* word) {
                return isCutByCell(*word, cell->GetRect(), minArea);
            }))
            crossedCount++;
        if (crossedCount > maxCrossedCount)
            return true;
    }
    return false;
}

// Whether the boundaries are drawn over more than two thirds of their length.
bool areMostlyDrawn(const Kst::CPointerArray<CTableSplitPoint>& splitPoints) {
    int drawnLength = 0;
    int length = 0;
    SumSplitPointLengths(splitPoints, SPK_BlackSeparator, drawnLength, length);
    // Example: of a length of 100, 67 must be drawn, as 66 > 66 fails. Without boundaries 0 > 0
    // fails too, so an empty list does not count as drawn.
    return drawnLength > 2 * length / 3;
}

}

bool IsTableOfVerticalText(const CTableStructure& structure, const CDocumentModelContext& context) {
    const CTableGridStructure& grid = structure.GetGrid();
    // In text extraction a candidate is sure unless tables are prohibited, and its lines do not
    // matter. Otherwise it is enough that the boundaries of one direction are mostly drawn.
    const bool isSureTable = context.IsTextExtractionMode()
        ? !context.HasAnalysisFlag(AF_ProhibitTables)
        : areMostlyDrawn(grid.GetHorzSplits()) || areMostlyDrawn(grid.GetVertSplits());
    return !isSureTable &&
        areCellsCrossedByVertWords(structure.GetCells(), structure.GetTextHeight(),
            context.GetPageObjects()->GetExtractedObjects()->GetVertWordFragments());
}

Kst::CArray<CSRect> FindCjkTables(const CDocumentModelContext& context) {
    Kst::CArray<CSRect> rects;
    // An analysis for text only protects no tables, so neither extractor is run.
    if (context.HasAnalysisFlag(AF_TextOnlyAnalysis))
        return rects;
    CTablesExtractor tablesExtractor(context.GetAnalysedArea(), context.GetPageObjects(), context.GetRecognizer(), ~0U,
        context.IsTextExtractionMode());
    tablesExtractor.SetSeparatorTablesOnly(true);
    tablesExtractor.SetSecondaryThresholds(false);
    Kst::CArray<Kst::CPtr<CTableDocumentModelObject>> tables;
    tablesExtractor.Extract(tables);
    for (const Kst::CPtr<CTableDocumentModelObject>& table : tables) {
        if (!IsTableOfVerticalText(*table->GetTableInfo().Structure, context))
            rects.Add(table->GetRect());
    }

    CIndependentCellsAgglomeratesExtractor agglomeratesExtractor(
        context.GetAnalysedArea(), context.GetPageObjects(), context.GetRecognizer());
    agglomeratesExtractor.MinQuality = MinAgglomerateQuality;
    Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>> agglomerates;
    agglomeratesExtractor.Extract(agglomerates);
    // Agglomerates are added without the test for vertical text, and their rectangles are not
    // compared with those of the tables.
    for (const Kst::CPtr<CIndependentCellsAgglomerate>& agglomerate : agglomerates)
        rects.Add(agglomerate->GetRect());
    return rects;
}

Kst::CArray<CSRect> FindCjkSeparatorsBoxes(const CDocumentModelContext& context) {
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    CSeparatorsBoxesBuilder builder(context.GetAnalysedArea(), extractedObjects.GetResolution(), {}, {});
    builder.GetParams().SetSeparatorsDistance(SeparatorsDistance);
    // Only visible separators form boxes; white ones are not added.
    builder.AddBlackSeparators(true, extractedObjects);
    builder.AddDottedSeparators(true, extractedObjects);
    builder.AddGradientSeparators(true, extractedObjects);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    Kst::CArray<CSRect> rects;
    for (const CSeparatorsBox& box : boxes)
        rects.Add(box.Rect);
    return rects;
}

Kst::CArray<Kst::CPtr<Image::IRegion>> FindCjkPictures(
    const CDocumentModelContext& context, const CWordFragments& words) {
    Kst::CArray<Kst::CPtr<CLineFragment>> lines;
    // The builder takes lines, so each word becomes a line of its own.
    for (CWordFragment* word : words)
        lines.Add(new CLineFragment(word));
    CPictureBuilder builder(context.GetAnalysedArea(), context.GetPageObjects(), lines, {});
    builder.Params.CoverByWords = true;
    builder.Params.CoverByVertWords = true;
    Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>> pictures;
    builder.Build(pictures);
    Kst::CArray<Kst::CPtr<Image::IRegion>> regions;
    // Pictures are returned as regions, not rectangles, so their shape is kept. Each is a copy
    // that the caller can change without touching the picture.
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : pictures)
        regions.Add(picture->GetPictureRect().Region->Copy());
    return regions;
}

}
