/*
 * Recognizes a page with a narrow column of line numbers between two text columns, and yields at
 * most one instance. Preparation finds the extent of the text, then looks near the middle of the
 * area for a strip of words between two gaps, and stops the generator if there is none or a rule
 * crosses it. Generation then recognizes the numbers, reads the text on either side as columns and
 * multiplies the ratings. The right column may be missing if hardly any text stands there. The
 * rectangles and the quality found in preparation are what generation works from, so the order is
 * fixed.
 */
#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenGenerator.h"
#include "Models/Columns/ColumnRestrictions.h"

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/PageCuts/GarbageRxycBlocksRemover.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Models/Columns/LineNumbersColumnQualityCalculator.h"
#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenInstance.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// At 300 dpi this gives 25 pixels, and findNumbers adds one. The limits in sizes of numbers then
// become 416 pixels for the least content width and 130 to either side of the middle.
constexpr int NumbersSize = 6; // points
constexpr int MinContentWidth = 16; // sizes of numbers
constexpr int StripHalfWidth = 5; // sizes of numbers around the middle
const Kst::rational StripMargin(3, 2); // points
constexpr int MaxNumberLength = 3;

const CQuality MinCutQuality = 768; // of the blocks of text
const CQuality MinTextBlockQuality = 768;
// Applied twice: to the place and look of the strip during the search, and again once the
// recognized quality is multiplied in.
const CQuality MinNumbersQuality = 64;
const CQuality MinColumnQuality = 128;

// Of a page that surely is of this kind.
const CQuality SureNumbersQuality = 768;
const CQuality SureColumnsQuality = 682;
const CQuality SureContentQuality = 768;

constexpr unsigned NotJustified = ~(1u << PA_Justified);

const CModelGeneratorMaker maker(
    DM_TwoColumnsWithLineNumbersColumnBetweenModel, [](const CModelGeneratorParams&) -> CDocumentModelGenerator* {
        return new CTwoColumnsWithLineNumbersColumnBetweenGenerator;
    });

// The runs of places where words take hardly any height.
Kst::CArray<CShortInterval> findGaps(const Kst::CArray<int>& profile, int maxHeight, int minWidth) {
    // The intervals are half-open and wider than minWidth. For the heights 0 0 0 9 9 0 0 0 with a
    // maxHeight of 2 and a minWidth of 2 the gaps are 0 to 3 and 5 to 8.
    Kst::CArray<CShortInterval> gaps;
    const int size = profile.Size();
    for (int begin = 0; begin < size;) {
        begin = FindFirstNotGreater(profile.GetPtr(), begin, size, maxHeight);
        if (begin == size)
            break;
        const int end = FindFirstNotLess(profile.GetPtr(), begin, size, maxHeight + 1);
        if (end - begin > minWidth)
            gaps.Add({begin, end});
        // The place at the end is known to be too high, so the search goes on behind it. After a
        // gap that reaches the end of the profile, this also ends the loop.
        begin = end + 1;
    }
    return gaps;
}

// Rates the place of the rectangle, which is best when it holds the middle.
CQuality calculatePlaceQuality(const CSRect& rect, int middle, int maxDistance) {
    // Zero or less when the rectangle holds the middle. With the middle at 1000, a rectangle from
    // 960 to 990 is 10 away, and one from 980 to 1020 gives -20, which rates as best.
    const int distance = rect.Left < middle ? middle - rect.Right : rect.Left - middle;
    return FallingQuality(distance, {0, maxDistance});
}

}

void CTwoColumnsWithLineNumbersColumnBetweenGenerator::DoPrepare() {
    // Has to come first: the search for numbers needs the content's width, and the test for
    // crossing rules its top and bottom.
    findContentRect();
    if (!findNumbers() || isNumbersColumnCrossed())
        SetStopped();
}

void CTwoColumnsWithLineNumbersColumnBetweenGenerator::findContentRect() {
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtrOwner<CRxycCoverage> coverage =
        context.GetRxycPage()->CreateCoverage(*context.GetAnalysedArea(), MinCutQuality, nullptr);
    Kst::CArray<CRxycBlock*> garbageBlocks;
    // Garbage is removed before the rectangles are united, since one stray block at the margin
    // would stretch the content.
    CGarbageRxycBlocksRemover(context.GetAnalysedArea(), context.GetPageObjects()->GetExtractedObjects(),
        context.GetPageObjects()->GetPageInfo(), context.HasAnalysisFlag(AF_RotatedImage))
        .RemoveGarbageBlocks(MinTextBlockQuality, *coverage, garbageBlocks);
    for (const CRxycBlock* const block : coverage->GetBlocks())
        contentRect.UnionRect(block->GetRect());
    // Blocks may reach beyond the analysed area.
    contentRect.IntersectRect(context.GetAnalysedAreaRect());
}

// Finds the column of numbers: it stands between two gaps, best in the middle.
bool CTwoColumnsWithLineNumbersColumnBetweenGenerator::findNumbers() {
    const CDocumentModelContext& context = GetContext();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    const int size =
        ConvertPointsToPixels(NumbersSize, context.GetPageObjects()->GetExtractedObjects()->GetResolution()) + 1;
    // Text this narrow has no room for two columns with numbers between them.
    if (contentRect.Width() < MinContentWidth * size)
        return false;
    // The middle of the analysed area, not of the content, so uneven margins do not shift the
    // search.
    const int middle = (areaRect.Left + areaRect.Right) / 2;
    CSRect strip(middle - StripHalfWidth * size, areaRect.Top, middle + StripHalfWidth * size, areaRect.Bottom);
    // Shrinks the strip in height only. Its left edge stays, so an index in the profile plus
    // strip.Left is still a place on the page.
    const Kst::CArray<int> profile = buildWordsProfile(strip);
    if (strip.IsEmpty())
        return false;
    // With a size of 26, a place belongs to a gap if words take at most 6 pixels of height there,
    // and a gap must be more than 4 pixels wide. A speck therefore does not close a gap.
    const Kst::CArray<CShortInterval> gaps = findGaps(profile, size / 4, size / 8 + 1);

    const CLineNumbersColumnQualityCalculator calculator(context.GetPageObjects(), context.GetRecognizer());
    bool isFound = false;
    // Each pair of neighbouring gaps encloses one candidate, so fewer than two gaps, as in a strip
    // without words, leave nothing to try.
    for (int i = 1; i < gaps.Size(); i++) {
        // Takes in one pixel of the gap at either side: gaps that end at 100 and begin at 140 give
        // a rectangle from 99 to 141.
        const CSRect rect(strip.Left + gaps[i - 1].End - 1, strip.Top, strip.Left + gaps[i].Begin + 1, strip.Bottom);
        const CQuality quality =
            calculatePlaceQuality(rect, middle, strip.Width() / 2 + 1) * calculator.CalculateQuality(rect);
        // Of equally good candidates the leftmost is kept.
        if (quality <= MinNumbersQuality || (isFound && quality <= numbersQuality))
            continue;
        isFound = true;
        numbersQuality = quality;
        numbersRect = rect;
    }
    return isFound;
}

// How much height the words take in each column of pixels. The strip shrinks to their rows.
Kst::CArray<int> CTwoColumnsWithLineNumbersColumnBetweenGenerator::buildWordsProfile(CSRect& strip) const {
    const IExtractedObjects& objects = *GetContext().GetPageObjects()->GetExtractedObjects();
    auto words = objects.GetWordFragments().FindInRect(strip);
    Kst::CArray<int> profile;
    // The extra element takes the end of a word that reaches the right edge of the strip; it is
    // dropped once the sums are made.
    profile.SetSize(strip.Width() + 1);
    CSRect wordsRect;
    for (const CWordFragment* const word : words) {
        if (!DoesObjectIntersectRegion(*word, *GetContext().GetAnalysedArea()))
            continue;
        const CSRect& rect = word->GetRect();
        wordsRect.UnionRect(rect);
        // Notes only where a word begins and ends; the running sum below fills in the rest. In a
        // strip that starts at 100, a word from 103 to 106 with a height of 12 adds 12 at index 3
        // and takes it off at 6, so 3, 4 and 5 hold 12. Words that stick out of the strip are cut
        // to it.
        profile[std::max(rect.Left, strip.Left) - strip.Left] += rect.Height();
        profile[std::min(rect.Right, strip.Right) - strip.Left] -= rect.Height();
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    profile.DeleteLast();
    if (!wordsRect.IsEmpty()) {
        // The margin is about 7 pixels at 300 dpi. The limits below keep the strip from growing
        // beyond its old rows.
        wordsRect.InflateRect(0, ConvertPointsToPixels(StripMargin, objects.GetResolution()) + 1);
        strip.Top = std::max(strip.Top, wordsRect.Top);
        strip.Bottom = std::min(strip.Bottom, wordsRect.Bottom);
    }
    return profile;
}

// Whether a horizontal rule as wide as the numbers crosses their column.
bool CTwoColumnsWithLineNumbersColumnBetweenGenerator::isNumbersColumnCrossed() const {
    // Spans the full height of the content, not just the rows of numbers, so a rule above the
    // first number or below the last counts as well. Rules outside the content, or ones that end
    // within the numbers, do not.
    const CSRect rect(numbersRect.Left, contentRect.Top, numbersRect.Right, contentRect.Bottom);
    auto rules = GetContext().GetPageObjects()->GetExtractedObjects()->GetHorzBlackSeparators().FindInRect(rect);
    return std::ranges::any_of(rules, [&](const CBlackSeparator* rule) {
        return rule->GetTop() >= rect.Top && rule->GetBottom() <= rect.Bottom && rule->GetLeft() <= rect.Left &&
            rule->GetRight() >= rect.Right && DoesObjectIntersectRegion(*rule, *GetContext().GetAnalysedArea());
    });
}

Kst::CPtr<CDocumentModelInstance> CTwoColumnsWithLineNumbersColumnBetweenGenerator::DoGenerateNextInstance() {
    // Stops before trying, so there is no second attempt even if no instance comes out.
    SetStopped();
    return createInstance();
}

Kst::CPtr<CDocumentModelInstance> CTwoColumnsWithLineNumbersColumnBetweenGenerator::createInstance() {
    const CDocumentModelContext& context = GetContext();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    CLineNumbersColumnQualityCalculator calculator(context.GetPageObjects(), context.GetRecognizer());
    calculator.MaxNumberLength = MaxNumberLength;
    const CRecognizedColumnQuality recognizedQuality = calculator.CalculateRecognizedQuality(numbersRect);
    // Recognizing the numbers comes before the columns are read, so a strip that does not hold
    // numbers is given up without that work.
    const CQuality quality = numbersQuality * recognizedQuality.Quality;
    if (quality < MinNumbersQuality)
        return nullptr;

    // Set by readColumn only when it finds a column, so it is read after the null test.
    CQuality leftQuality;
    const Kst::CPtr<CTextColumnDocumentModelObject> left = readColumn(areaRect.Left, numbersRect.Left - 1, leftQuality);
    if (left == nullptr)
        return nullptr;
    CQuality columnsQuality = leftQuality;
    CQuality contentQuality = left->GetQuality();
    Kst::CPtr<CTextColumnDocumentModelObject> right;
    // Without enough text to the right the page is taken as one column with numbers beside it, and
    // right stays null. If the numbers are 40 wide, text that ends 15 pixels past them is too
    // little. If there is enough text, it must make a good column or the whole reading fails.
    if (contentRect.Right - numbersRect.Right >= numbersRect.Width() / 2) {
        CQuality rightQuality;
        right = readColumn(numbersRect.Right + 1, areaRect.Right, rightQuality);
        if (right == nullptr)
            return nullptr;
        const int leftHeight = left->GetRect().Height();
        const int rightHeight = right->GetRect().Height();
        // Both ratings weigh the columns by height, so a short column at the end of a text has
        // less say.
        columnsQuality = CQuality::CombineGeometricQualities(leftQuality, leftHeight, rightQuality, rightHeight);
        contentQuality = CQuality::CombineQualities(left->GetQuality(), leftHeight, right->GetQuality(), rightHeight);
    }

    const CLineObjects lines = extractNumbersLines();
    const CSRect linesRect = UniteRects(lines);
    // A single line is no numbering. The lines' common rectangle must also fit in the area, which
    // may have an irregular outline.
    if (lines.Size() < 2 || !context.GetAnalysedArea()->ContainsRect(linesRect))
        return nullptr;
    // A page without a right column is never sure. The null test must stay in front, as the last
    // condition uses the right column.
    isSureInstance = right != nullptr && quality >= SureNumbersQuality && columnsQuality >= SureColumnsQuality &&
        left->GetQuality() >= SureContentQuality && right->GetQuality() >= SureContentQuality;
    const Kst::CPtr<CNumberingColumnDocumentModelObject> numbers = new CNumberingColumnDocumentModelObject(
        CreateRegion(linesRect).Ptr(), lines, recognizedQuality, quality, context.GetPageObjects());
    return new CTwoColumnsWithLineNumbersColumnBetweenInstance(
        context, left.Ptr(), right.Ptr(), numbers.Ptr(), contentQuality * columnsQuality * quality);
}

// Reads a part of the area as a column. Null when it makes no good one.
Kst::CPtr<CTextColumnDocumentModelObject> CTwoColumnsWithLineNumbersColumnBetweenGenerator::readColumn(
    int left, int right, CQuality& quality) const {
    const CDocumentModelContext& context = GetContext();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    // Intersecting changes the region, so the context's own area is left alone.
    const Kst::CPtr<Image::IRegion> region = context.GetAnalysedArea()->Copy();
    region->IntersectRect({left, areaRect.Top, right, areaRect.Bottom});
    CTextColumnExtractor extractor(region.Ptr(), context.GetPageObjects(), context.GetRecognizer(),
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    ApplyRestrictions(context, extractor);
    Kst::CArray<CTextColumnIncut> noIncuts;
    const Kst::CPtr<CTextColumnDocumentModelObject> column =
        extractor.ExtractColumn(context.GetRxycPage(), {}, {}, noIncuts);
    if (column == nullptr)
        return nullptr;
    // The quality is written even if the column is then refused; the caller must go by the null
    // result.
    quality = calculateColumnQuality(*region, column);
    return quality < MinColumnQuality ? nullptr : column;
}

// Starts with the separators and the lost text and returns as soon as either gives the worst
// quality, since the further factors could not raise the product again.
CQuality CTwoColumnsWithLineNumbersColumnBetweenGenerator::calculateColumnQuality(
    const Image::IRegion& region, const Kst::CPtr<CTextColumnDocumentModelObject>& column) const {
    const CDocumentModelContext& context = GetContext();
    const CTextColumnQualityCalculator calculator(context.GetPageObjects(), context.HasAnalysisFlag(AF_RotatedImage));
    const CLineObjects lines = column->GetTextLines();
    CQuality quality = calculator.CalculateColumnSeparatorsQuality(lines, *column);
    if (quality == CQuality::WorstQuality)
        return quality;
    const Kst::CPtr<Image::IRegion> columnsRegion = calculator.CreateColumnsRegion(lines, {column});
    quality = quality * calculator.CalculateLostTextQuality(region, *columnsRegion, column->GetKernelHeight(), false);
    if (quality == CQuality::WorstQuality)
        return quality;
    // Justified text without spaces between words has wide gaps.
    const bool hasPhraseSpaces = HasPhraseSpaces(context.GetPageObjects()->GetPageInfo()->GetLanguageKind());
    return quality * calculator.CalculateInterlineGapsQuality(*column) *
        calculator.CalculateLinesGapsQuality(hasPhraseSpaces ? column->GetTextLines(NotJustified) : lines, *column) *
        calculator.CalculatePicturesAdjacencyQuality(*column);
}

CLineObjects CTwoColumnsWithLineNumbersColumnBetweenGenerator::extractNumbersLines() const {
    const Kst::CPtr<Image::IRegion> region = GetContext().GetAnalysedArea()->Copy();
    region->IntersectRect(numbersRect);
    // The empty list makes createInstance give up, as it asks for at least two lines.
    if (region->IsEmpty())
        return {};
    CLinesExtractor extractor(region.Ptr(), GetContext().GetPageObjects());
    // Has to be set before the lines are extracted.
    extractor.SetSkipLinesMerging(true);
    CExtractedLines result;
    extractor.Extract(result);
    return result.Lines;
}

}
