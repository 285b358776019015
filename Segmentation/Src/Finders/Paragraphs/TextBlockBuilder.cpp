#include "Finders/Paragraphs/TextBlockBuilder.h"

#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <MixinOptionGuard.h>
#include <PageAreas.h>
#include <PageInfo.h>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

using namespace TextBlockBuilder;

namespace {

constexpr int UsualLineHeight = 8; // points
const CQuality MinLineQuality = 102;
const CQuality MinSureLineQuality = 512;
constexpr int FarthestNeighbour = 3; // line heights, to the sides

// The middle half of the gaps, when most of them are about equal.
CGapStatistics getGapStatistics(Kst::CArray<int>& gaps, int tolerance) {
    const int count = gaps.Size();
    if (count == 0)
        return {};
    gaps.QuickSort();
    const int median = gaps[count / 2];
    const auto usualCount =
        std::ranges::count_if(gaps, [&](int gap) { return median - tolerance < gap && gap < median + tolerance; });
    if (usualCount <= count / 2)
        return {};
    return {gaps[count / 4], gaps[count / 4 + count / 2], median};
}

// Whether both are lines of running text in letters of about one size.
bool areLinesComparable(const CLineFragment& a, const CLineFragment& b, const CSRect& kernelA, const CSRect& kernelB) {
    const int minHeight = std::min(kernelA.Height(), kernelB.Height());
    const int maxHeight = std::max(kernelA.Height(), kernelB.Height());
    return std::max(a.GetTextQuality(), b.GetTextQuality()) >= MinSureLineQuality &&
        a.GetRect().Width() >= 3 * kernelA.Height() && b.GetRect().Width() >= 3 * kernelB.Height() &&
        10 * maxHeight <= 13 * minHeight;
}

int countRows(const CTextBlockPart& part) {
    Kst::CArray<CShortInterval> rows;
    for (const CLineFragment* line : part.GetLines()) {
        const CSRect& rect = line->GetRect();
        rows.Add(rect.IsEmpty() ? CShortInterval() : CShortInterval(rect.Top, rect.Bottom));
    }
    MergeIntervals(rows, 0);
    return rows.Size();
}

CAdditionalTextBlock* createTextBlock(
    const CTextBlockPart& part, const CTextBlockRegionCalculator::CPartRegions& regions) {
    const CLineFragment& line = *part.GetLines().First();
    const bool isSingleWord = part.GetLines().Size() == 1 && line.GetWordFragments().Size() == 1;
    CAdditionalTextBlock* const block =
        new CAdditionalTextBlock(part.GetRect(), line.IsInverted(), line.IsVertical(), isSingleWord);
    for (CLineFragment* partLine : part.GetLines())
        block->AddLine(partLine);
    if (const Kst::CPtr<Image::IRegion>* region = regions.Find(&part))
        block->SetRegion(region->Ptr());
    return block;
}

}

CTextBlockBuilder::CTextBlockBuilder(
    Scrivo::IPageObjects* pageObjects, const CLines& lines, const CBarriers& barriers, const CRegions& foreignRegions)
    : pageObjects(pageObjects),
      extractedObjects(*this->pageObjects->GetExtractedObjects()),
      resolution(extractedObjects.GetResolution()),
      lines(lines),
      barriers(barriers),
      foreignRegions(foreignRegions) {
}

CTextBlockBuilder::~CTextBlockBuilder() = default;

void CTextBlockBuilder::Build(Kst::CPointerArray<CAdditionalTextBlock>& blocks) {
    const int lineHeight = calculateLineHeight();
    const CMergedTextBlockCreator creator;
    CPartsContainer container(
        {100, 100, FarthestNeighbour * lineHeight, (lineHeight * VertNeighbourhood).Round()}, creator);
    addParts(container);
    mergeParts(container, calculateStatistics(lineHeight, container));

    CParts parts;
    for (CPart* part = container.GetFirstObject(); part != nullptr; part = container.GetNextObject(*part))
        parts.Add(part);
    CRegions regions = foreignRegions;
    if (isTextExtraction())
        addUncoveredWordRegions(parts, lineHeight, regions);
    CTextBlockRegionCalculator::CPartRegions partRegions;
    CTextBlockRegionCalculator(resolution, regions).CalculateRegions(parts, partRegions);
    for (const Kst::CPtr<CPart>& part : parts) {
        if (!isTooSmall(*part) && !isTooWeak(*part))
            blocks.Add(createTextBlock(*part, partRegions));
    }
}

// Whether the line is text of the source document, which needs no recognition.
bool CTextBlockBuilder::isSurePdfText(const CLineFragment& line) const {
    return pageObjects->IsSourceImageSynthetic() && line.IsPurePDFTextContainer();
}

bool CTextBlockBuilder::isPlainLanguage() const {
    return !HasIntricateLetters(pageObjects->GetPageInfo()->GetLanguageKind());
}

bool CTextBlockBuilder::isSmallCjkPage() const {
    return IsCjkPageCode(pageObjects->GetPageCode()) && pageObjects->GetPageKind() == PGK_MixedDirection &&
        IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind());
}

CQuality CTextBlockBuilder::getMinMergeQuality() const {
    if (!isTextExtraction())
        return 490;
    if (pageObjects->GetPageInfo()->IsCleanPage())
        return 128;
    return isPlainLanguage() ? 583 : 646;
}

CQuality CTextBlockBuilder::getMinPartQuality() const {
    if (IsQualityStrict)
        return 883;
    if (!isTextExtraction())
        return 500;
    if (isSmallCjkPage())
        return 256;
    return pageObjects->GetPageInfo()->IsCleanPage() ? 452 : 417;
}

int CTextBlockBuilder::calculateLineHeight() const {
    Kst::CArray<int> heights;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        if (rect.Width() > 4 * rect.Height() && line->GetTextQuality() >= MinSureLineQuality)
            heights.Add(rect.Height());
    }
    return heights.IsEmpty() ? ConvertPointsToPixels(UsualLineHeight, resolution) : CalculateMedian(heights);
}

void CTextBlockBuilder::addParts(CPartsContainer& container) const {
    for (CLineFragment* line : lines) {
        if (line->GetTextQuality() >= MinLineQuality || isSurePdfText(*line))
            container.AddObject(new CPart(line), true);
    }
    container.ConnectAllNeighbours();
}

CTextStatistics CTextBlockBuilder::calculateStatistics(int lineHeight, const CPartsContainer& container) const {
    Kst::CArray<int> wordGaps;
    Kst::CArray<int> lineGaps;
    Kst::CArray<Kst::CPtr<CPart>> neighbours;
    for (const CPart* part = container.GetFirstObject(); part != nullptr; part = container.GetNextObject(*part)) {
        const CLineFragment& line = *part->GetLines().First();
        const CSRect& rect = line.GetRect();
        const CSRect kernel = line.CalculateRoughKernelRect();
        container.GetNeighbours(*part, neighbours);
        for (const Kst::CPtr<CPart>& neighbour : neighbours) {
            const CLineFragment& other = *neighbour->GetLines().First();
            const CSRect& otherRect = other.GetRect();
            if (!(rect < otherRect))
                continue;
            const CSRect otherKernel = other.CalculateRoughKernelRect();
            const bool isInColumn = OverlapHorizontally(rect, otherRect);
            const bool isInRow = OverlapVertically(rect, otherRect);
            if (isInColumn == isInRow || !areLinesComparable(line, other, kernel, otherKernel))
                continue;
            if (isInColumn)
                lineGaps.Add(CalculateVertGap(kernel, otherKernel));
            else
                wordGaps.Add(CalculateHorzGap(kernel, otherKernel));
        }
    }
    const int tolerance = ConvertPointsToPixels(1, resolution);
    return {lineHeight, getGapStatistics(wordGaps, tolerance), getGapStatistics(lineGaps, tolerance)};
}

void CTextBlockBuilder::mergeParts(CPartsContainer& container, const CTextStatistics& statistics) const {
    CRectangularAreasMapBody barriersMap(barriers.Size());
    for (const CRectangularArea* barrier : barriers)
        barriersMap.AddObject(barrier);
    CTextBlockMergeQualityCalculator calculator(Params, container, *pageObjects, barriersMap, statistics);
    CBestFoundBuilder<CPart>(calculator, getMinMergeQuality()).Run(container);
}

// Adds the regions of words that stand in a block and were not read as text: they may be pictures.
void CTextBlockBuilder::addUncoveredWordRegions(const CParts& parts, int lineHeight, CRegions& regions) const {
    CRectangularAreasMapBody linesMap(lines.Size());
    for (const CLineFragment* line : lines)
        linesMap.AddObject(line);
    for (const Kst::CPtr<CPart>& part : parts) {
        auto words = extractedObjects.GetWordFragments().FindInRect(part->GetRect());
        for (const CWordFragment* word : words) {
            const CSRect& rect = word->GetRect();
            if (word->GetQuality() > MinLineQuality || word->GetSecondQuality() > 512 ||
                std::min(rect.Width(), rect.Height()) < lineHeight)
                continue;
            Kst::CFastArray<const CRectangularArea*, 16> coveringLines;
            linesMap.FindAreasInRect(rect, coveringLines);
            const Kst::CPtr<Image::IRegion> region = word->GetRegion();
            const bool isCovered = std::ranges::any_of(coveringLines,
                [&region](const CRectangularArea* line) { return region->IntersectsRect(line->GetRect()); });
            if (!isCovered)
                regions.Add(region);
        }
    }
}

bool CTextBlockBuilder::isTooSmall(const CPart& part) const {
    if (pageObjects->IsSourceImageSynthetic())
        return false;
    int maxSize = ConvertPointsToPixels(2, resolution);
    if (isTextExtraction())
        maxSize = pageObjects->GetPageInfo()->IsCleanPage() ? ConvertPointsToPixels(1, resolution) : 1;
    return std::min(part.GetRect().Width(), part.GetRect().Height()) <= maxSize;
}

bool CTextBlockBuilder::isTooWeak(const CPart& part) const {
    const bool isSure =
        std::ranges::all_of(part.GetLines(), [this](const CLineFragment* line) { return isSurePdfText(*line); });
    return !isSure && calculatePartQuality(part) < getMinPartQuality();
}

CQuality CTextBlockBuilder::calculatePartQuality(const CPart& part) const {
    Kst::CFastArray<CQualityPerPiece, 16> pieces;
    for (const CLineFragment* line : part.GetLines()) {
        const bool isWithCheckmark =
            isTextExtraction() && line->GetWordFragments().Size() != 1 && holdsCheckmark(*line);
        pieces.Add({isWithCheckmark ? CQuality::BestQuality : line->GetTextQuality(), line->GetRect().Area()});
    }
    const CQuality quality = CQuality::CombineQualities(pieces);
    return IsQualityStrict ? quality | RisingQuality(countRows(part), {1, 4}) : quality;
}

bool CTextBlockBuilder::holdsCheckmark(const CLineFragment& line) const {
    const CMixinOptionGuard guard(pageObjects->GetExtractedObjects(), 0);
    auto checkmarks = extractedObjects.GetCheckmarks().FindInRect(line.GetRect());
    return std::ranges::any_of(checkmarks, [&line](const CCheckmark* checkmark) {
        return checkmark->GetKind() == CMK_BetweenLines && line.GetRect().IncludesRect(checkmark->GetRect());
    });
}

}
