/*
 * Reads the text blocks and inverted zones of a form into paragraphs and rates how well they and
 * the leftover words are explained. ReadBlocks extracts the lines of one rectangle after another,
 * makes paragraphs of them and gathers the ratings that the getters hand out afterwards. Lines are
 * rated per rectangle and weighed by its height, while marks multiply into one rating for the
 * whole page. RateOtherWords needs none of this state, just the page and its arguments.
 */
#include "Models/KeyValue/KeyValueBlocksRating.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Objects/Tables/TableTools.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/FragmentTolerance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageInfo.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

constexpr CQuality MinSpacingQuality = 768;

// Rates the distances of the lines. Those far apart are hardly one block.
CQuality rateSpacing(const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& lines) {
    if (lines.Size() < 2)
        return CQuality::BestQuality;
    // The loop starts with the second line, so the height of the first is left out of the median.
    Kst::CArray<int> heights;
    int maxGap = 0;
    for (int i = 1; i < lines.Size(); i++) {
        heights.Add(lines[i]->GetRect().Height());
        maxGap = std::max(maxGap, lines[i]->GetTop() - lines[i - 1]->GetBottom());
    }
    const int height = CalculateMedian(heights);
    // With a median height of 20 the ramp runs from a gap of 60 to one of 160. Lines that overlap
    // count as a gap of 0, because maxGap starts there.
    return FallingQuality(maxGap, {3 * height, 8 * height}) | MinSpacingQuality;
}

// The line must lie within the rows of the box, so what sticks out does so at the left or right.
// Up to one kernel height is tolerated: with 10, a line from 95 to 200 does not cross a box from
// 100 to 300, one from 85 does.
bool isLineCrossingBox(const CLineDocumentModelObject& line, const CSRect& box) {
    const CSRect& rect = line.GetRect();
    if (rect.Top < box.Top || box.Bottom < rect.Bottom || !OverlapHorizontally(rect, box))
        return false;
    return !InflatedRect(box, line.GetKernelHeight()).IncludesRect(rect);
}

bool isInsideAny(const CSRect& rect, const CRects& rects) {
    return std::ranges::any_of(rects, [&rect](const CSRect& other) { return other.IncludesRect(rect); });
}

int sumHeights(const CRects& rects) {
    int sum = 0;
    for (const CSRect& rect : rects)
        sum += rect.Height();
    return sum;
}

}

CKeyValueBlocksRating::CKeyValueBlocksRating(const CKeyValuePage& page)
    : page(page), lineTolerance(GetFragmentTolerance(page.PageObjects)) {
}

// Meant to run once per object: a second call would append to the paragraphs and lower
// marksQuality further, while blocksQuality would be replaced.
void CKeyValueBlocksRating::ReadBlocks(const CRects& blocks) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CSRect& block : blocks)
        pieces.Add({readBlock(block, false), block.Height()});
    for (const CInvertedZone* zone : page.InvertedZones)
        pieces.Add({readBlock(zone->GetRect(), true), zone->GetRect().Height()});
    blocksQuality = CQuality::CombineGeometricQualities(pieces);
}

CQuality CKeyValueBlocksRating::readBlock(const CSRect& rect, bool isInverted) {
    Kst::Check(!rect.IsEmpty());
    const Kst::CPtr<Image::IRegion> region = IntersectRegions(*CreateRegion(rect), page.AnalysedArea);
    CExtractedLines lines;
    if (!region->IsEmpty()) {
        CLinesExtractor extractor(region.Ptr(), &page.PageObjects, nullptr, isInverted);
        extractor.SetSkipLinesMerging(true);
        extractor.Extract(lines);
    }
    // Fragments that the extractor left outside the lines. Their ratings multiply without regard
    // to the height of the block, so one bad mark in a small block counts as much as in a large
    // one.
    for (const Kst::CPtr<CWordFragment>& fragment : lines.Fragments)
        marksQuality = marksQuality * rateMark(*fragment);
    addParagraphs(lines.Lines, isInverted);
    return rateLines(rect, lines.Lines, lines.EmptyKernels);
}

// Makes paragraphs of the lines. One goes on as long as the analysed area holds the rectangle around its lines.
void CKeyValueBlocksRating::addParagraphs(const CLines& lines, bool isInverted) {
    // Inflate changes the region in place, so it works on a copy; the area of the page has to stay
    // exact for the other tests.
    const Kst::CPtr<Image::IRegion> area = page.AnalysedArea.Copy();
    area->Inflate(lineTolerance, lineTolerance);
    const int firstParagraph = paragraphs.Size();
    Kst::CPtr<CParagraphDocumentModelObject> paragraph;
    CSRect paragraphRect;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        Kst::Check(line->IsInverted() == isInverted && area->ContainsRect(line->GetRect()));
        // The united rectangle matters where the area is not rectangular. If a wide line is
        // followed by a narrow one beside a notch, the rectangle around both covers the notch, and
        // a new paragraph begins.
        const CSRect unitedRect = UniteRects(paragraphRect, line->GetRect());
        if (paragraph == nullptr || !area->ContainsRect(unitedRect)) {
            paragraph = CParagraphDocumentModelObject::Create(&page.PageObjects);
            paragraph->SetInverted(isInverted);
            paragraphs.Add(paragraph);
            paragraphRect = line->GetRect();
        } else {
            paragraphRect = unitedRect;
        }
        paragraph->AddLine(line.Ptr());
    }
    // Waits until the lines are complete, and leaves out the paragraphs of earlier blocks, which
    // have been calculated already.
    for (int i = firstParagraph; i < paragraphs.Size(); i++)
        paragraphs[i]->Calculate(page.PageObjects.GetPageInfo()->GetLanguageKind());
}

CQuality CKeyValueBlocksRating::rateLines(
    const CSRect& rect, const CLines& lines, const Kst::CArray<CShortInterval>& emptyRows) const {
    if (page.IsDigital && isBoxCrossed(rect, lines))
        return CQuality::WorstQuality;
    CQuality quality = FallingQuality(lines.Size(), {4, 32});
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        quality = quality * line->GetQuality();
    const int emptyHeight = CalculateIntervalsLength(emptyRows);
    // Also keeps the weight of the text below positive.
    if (emptyHeight >= rect.Height())
        return CQuality::WorstQuality;
    // Empty rows count as worst quality: of 100 rows with 25 empty ones, the lines weigh 75 and
    // the worst quality 25.
    quality = CQuality::CombineQualities(quality, rect.Height() - emptyHeight, CQuality::WorstQuality, emptyHeight);
    return quality * rateSpacing(lines);
}

// Whether a line sticks out of a box of shades, as in a table.
bool CKeyValueBlocksRating::isBoxCrossed(const CSRect& rect, const CLines& lines) const {
    CSeparatorsBoxesBuilder builder(CreateRegion(rect).Ptr(), page.ExtractedObjects.GetResolution(), {}, {});
    builder.AddGradientSeparators(false, page.ExtractedObjects);
    // Crossed boxes must stay in the result, as they are the very ones looked for here.
    builder.GetParams().SetConflictingBoxesKept(true);
    builder.GetParams().SetCrossedBoxesKept(true);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    return std::ranges::any_of(boxes, [&](const CSeparatorsBox& box) {
        return rect.Top <= box.Rect.Top && box.Rect.Bottom <= rect.Bottom &&
            std::ranges::any_of(lines,
                [&box](const Kst::CPtr<CLineDocumentModelObject>& line) { return isLineCrossingBox(*line, box.Rect); });
    });
}

// Rates a mark: 512 for a large one that is surely text.
CQuality CKeyValueBlocksRating::rateMark(const CWordFragment& mark) const {
    const int width = mark.GetRect().Width();
    const int height = mark.GetRect().Height();
    // The quality of the mark picks a size between a quarter of its shorter side and its longer
    // side. A mark of 40 by 20 counts as 6 at the worst quality and as 41 at the best, so a
    // doubtful speck does less harm than a sure word of the same extent.
    const int minSize = std::min(width, height) / 4 + 1;
    const int maxSize = std::max(width, height) + 1;
    const int size = minSize + static_cast<int>(mark.GetQuality().Scale(maxSize - minSize));
    const CQuality quality = FallingQuality(size, {page.LineHeight / 4, 2 * page.LineHeight + 1});
    // Maps 0..1024 to 512..1024. Subtracting the half rounds up: 1023 gives 512 + 1023 - 511 =
    // 1024.
    return 512 + quality.ToInt() - quality.ToInt() / 2;
}

// Rates the words that nothing explains. Square marks beside the text are check boxes of another kind of form.
CQuality CKeyValueBlocksRating::RateOtherWords(
    const CRects& blocks, const Kst::CArray<Kst::CPtr<CTableStructure>>& tables) const {
    CRects explained = blocks;
    for (const Kst::CPtr<CTableStructure>& table : tables)
        explained.Add(table->GetRect());
    for (const CInvertedZone* zone : page.InvertedZones)
        explained.Add(zone->GetRect());
    for (const CIncutEntry& entry : page.Incuts)
        explained.Add(entry.Incut.GetRect());

    auto words = page.ExtractedObjects.GetWordFragments().FindInRect(page.AreaRect);
    CQuality quality = CQuality::BestQuality;
    int squaresCount = 0;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        // A word has to lie in a single explained rectangle; one that straddles two of them still
        // counts as unexplained.
        if (!page.AreaRect.IncludesRect(rect) || !page.AnalysedArea.ContainsRect(rect) || isInsideAny(rect, explained))
            continue;
        quality = quality * rateMark(*word);
        squaresCount += IsSquareMarkWord(*word, page.LineHeight);
    }
    return quality * FallingQuality(squaresCount, {2, 10});
}

CQuality CombineBlocksAndTables(const CKeyValueAreas& areas, CQuality blocksQuality, CQuality tablesQuality) {
    const int blocksHeight = sumHeights(areas.Blocks);
    const int tablesHeight = sumHeights(areas.Tables);
    if (blocksHeight + tablesHeight == 0)
        return CQuality::WorstQuality;
    // Blocks of 100 rows and tables of 300 weigh 100 to 400. Without tables the weights are equal,
    // so tablesQuality has its say even then.
    return CQuality::CombineGeometricQualities(blocksQuality, blocksHeight, tablesQuality, blocksHeight + tablesHeight);
}

}
