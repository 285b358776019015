/*
 * Rates the tables of a form by what stands around and between their cells: rules under text that
 * runs across the gap, frames, white gaps and the words beside them. Each criterion takes all
 * tables together and answers a quality that CalculateQuality multiplies with the others, so one
 * bad answer lowers the whole. The criteria keep no state and do not depend on each other's order.
 * They measure in line heights or points, so that the limits follow the size of the text and the
 * resolution.
 */
#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Models/KeyValue/KeyCells.h"
#include "Models/KeyValue/KeyValueTableQualityCalculator.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

constexpr CQuality MinSureWordQuality = 614;
constexpr CQuality MinNoiseWordQuality = 102;
constexpr CQuality UnderlineQuality = 819; // a rule that reaches into the gap is an underline
constexpr CQuality GapUnderlineQuality = 512; // one text is underlined across the gap

// Reaching out on one side is enough. With a margin of 10 and a box that ends at 500, text up to
// 510 is still inside and text up to 511 is not.
bool reachesBeyond(const CSRect& rect, const CSRect& box, int margin) {
    return rect.Left < box.Left - margin || rect.Right > box.Right + margin || rect.Top < box.Top - margin ||
        rect.Bottom > box.Bottom + margin;
}

// Both readings of the word must be poor, and the word must have some of its area within the band
// itself.
bool isNoise(const CWordFragment& word, const CSRect& band) {
    return word.GetQuality() < MinNoiseWordQuality && word.GetSecondQuality() == CQuality::WorstQuality &&
        GetObjectAreaInRect(word, band) > 0;
}

}

// The height of each table goes along with its quality, so that a tall table counts for more than
// a low one. Without tables there is nothing to combine and the answer is the worst quality.
CQuality CKeyValueTableQualityCalculator::calculateStructuresQuality(const CTables& tables) const {
    if (tables.IsEmpty())
        return CQuality::WorstQuality;
    Kst::CArray<CQualityPerPiece> pieces;
    for (const Kst::CPtr<CTableStructure>& table : tables)
        pieces.Add({table->GetQualityRef(), table->GetRect().Height()});
    return CQuality::CombineGeometricQualities(pieces);
}

// Widens the gap up to the text on both sides, unless some text reaches across its middle.
CSRect CKeyValueTableQualityCalculator::widenGap(const CTables& tables) const {
    const int middle = (gap.Left + gap.Right) / 2;
    // These two values mean that no text was found on that side. The gap is widened only if both
    // were replaced.
    int left = INT_MIN;
    int right = INT_MAX;
    for (const Kst::CPtr<CTableStructure>& table : tables) {
        const CTableCellsStructure& cells = table->GetCells();
        for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
            const CSRect& text = cell->GetLinesRect();
            if (!HasText(*cell))
                continue;
            // The left side moves to the rightmost end of the texts before the middle, the right
            // side to the leftmost beginning of those behind it. With a gap from 400 to 440 and
            // texts that end at 380 and begin at 470, the result runs from 380 to 470.
            if (text.Right < middle)
                left = std::max<int>(left, text.Right);
            else if (text.Left > middle)
                right = std::min<int>(right, text.Left);
            else
                return gap;
        }
    }
    // Text may also end inside the given gap. Then the new sides would narrow it, and the gap is
    // kept as it was.
    const bool isWider = left != INT_MIN && right != INT_MAX && left <= gap.Left && gap.Right <= right;
    return isWider ? CSRect(left, gap.Top, right, gap.Bottom) : gap;
}

// Lowers the quality for text that is underlined from the keys to the values, as it is read across the gap.
CQuality CKeyValueTableQualityCalculator::calculateUnderlinedGapQuality(const CTables& tables) const {
    const CSRect wideGap = widenGap(tables);
    Kst::CArray<CSeparatorVariant> rules;
    CollectSeparatorVariantsOfFirstSet(*extractedObjects, wideGap, {SK_Black, SK_Dotted}, rules);
    // A rule that only touches the side of the gap with less than one point belongs to the text
    // there and is dropped.
    const int minOverlap = ConvertPointsToPixels(1, extractedObjects->GetResolution());
    RemoveIf(rules, [&](const CSeparatorVariant& rule) {
        return std::min<int>(wideGap.Right, rule.GetRight()) - std::max<int>(wideGap.Left, rule.GetLeft()) < minOverlap;
    });
    if (rules.IsEmpty())
        return CQuality::BestQuality;

    // The text over a rule may begin well before it or end after it, so lines are looked for up to
    // five line heights to the left and right. The rows stay those of the rules.
    auto nearLines = lines.FindInRect(InflatedRect(UniteRects(rules), 5 * lineHeight, 0));
    Kst::CArray<CUnderlineExpert::CLineInfo> lineInfos;
    for (const CLineFragment* line : nearLines)
        lineInfos.Add(CUnderlineExpert::CLineInfo(*line));

    const CUnderlineExpert expert(extractedObjects.Ptr());
    int underlinesCount = 0;
    int gapUnderlinesCount = 0;
    for (const CSeparatorVariant& rule : rules) {
        // The answer is an index into lineInfos. A rule that underlines no line is passed over and
        // costs nothing.
        const int line = expert.FindUnderlinedLine(rule, lineInfos);
        if (line == -1)
            continue;
        underlinesCount++;
        gapUnderlinesCount += UniteRects(rule.GetRect(), lineInfos[line].Rect).Intersects(wideGap);
    }
    // One such text may be chance and costs less, while two or more give the worst quality and
    // with it bring down the whole product.
    const CQuality gapQuality = gapUnderlinesCount == 0 ? CQuality::BestQuality
        : gapUnderlinesCount == 1                       ? GapUnderlineQuality
                                                        : CQuality::WorstQuality;
    return underlinesCount == 0 ? gapQuality : gapQuality * UnderlineQuality;
}

// Lowers the quality for tables that a frame divides, which do not belong together.
CQuality CKeyValueTableQualityCalculator::calculateSeparatorsBoxesQuality(const CTables& tables) const {
    CSeparatorsBoxesBuilder builder(analysedArea.Ptr(), extractedObjects->GetResolution(), {}, {});
    builder.AddBlackSeparators(true, *extractedObjects);
    builder.GetParams().SetOpenBoxesAllowed(true);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    for (const CSeparatorsBox& box : boxes) {
        for (const Kst::CPtr<CTableStructure>& table : tables) {
            // The text height is asked for before the cells are looked at, as the margin is a
            // third of it and -1 would give no usable one. The first table that a box divides
            // settles the answer.
            if (table->GetRect().Intersects(box.Rect) && table->GetTextHeight() != -1 &&
                hasCellBeyondBox(*table, box.Rect))
                return 512;
        }
    }
    return CQuality::BestQuality;
}

bool CKeyValueTableQualityCalculator::hasCellBeyondBox(const CTableStructure& table, const CSRect& box) const {
    // On a digital page the kernel rectangle is compared and may stand out by a third of the text
    // height, for example by 10 pixels at a height of 30. On other pages the rectangle of the
    // lines is taken without a margin.
    const int margin = isDigitalPage ? table.GetTextHeight() / 3 : 0;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        const CSRect& text = isDigitalPage ? cell->GetKernelRect() : cell->GetLinesRect();
        // Cells without text have an empty rectangle, which says nothing about the frame.
        if (!text.IsEmpty() && reachesBeyond(text, box, margin))
            return true;
    }
    return false;
}

// Rates the longest white gap within the tables: text along it, outside of them, shows that it divides text columns.
CQuality CKeyValueTableQualityCalculator::calculateWhiteGapQuality(const CTables& tables) const {
    CSRect tablesRect;
    for (const Kst::CPtr<CTableStructure>& table : tables)
        tablesRect.UnionRect(table->GetCells().GetTableRect());
    auto whiteGaps = extractedObjects->GetVertWhiteSeparators().FindInRect(CSRect(analysedArea->GetBoundingRect()));

    const CWhiteSeparator* longest = nullptr;
    // The larger side counts as the length, whichever way the rectangle lies.
    const auto getLength = [](const CWhiteSeparator& whiteGap) {
        return std::max(whiteGap.GetRect().Width(), whiteGap.GetRect().Height());
    };
    for (const CWhiteSeparator* whiteGap : whiteGaps) {
        // The gap must keep a line height from both sides of the tables, so that white at their
        // margins is not taken for one that divides them.
        if (tablesRect.Left <= whiteGap->GetLeft() - lineHeight &&
            whiteGap->GetRight() + lineHeight <= tablesRect.Right &&
            (longest == nullptr || getLength(*whiteGap) > getLength(*longest)))
            longest = whiteGap;
    }
    if (longest == nullptr)
        return CQuality::BestQuality;
    // Up to one line height of text beside the gap costs nothing, and from there the quality falls
    // until 20 line heights. At a line height of 30 that is from 30 to 600 rows.
    const int textLength = measureTextAlongGap(longest->GetRect(), tables);
    return FallingQuality(textLength, {lineHeight, 20 * lineHeight}) | CQuality(512);
}

int CKeyValueTableQualityCalculator::measureTextAlongGap(const CSRect& whiteGap, const CTables& tables) const {
    // Only words up to two line heights beside the gap are looked at, in the rows of the gap
    // itself.
    const CSRect band = InflatedRect(whiteGap, 2 * lineHeight, 0);
    auto words = extractedObjects->GetWordFragments().FindInRect(band);

    // The noise is collected in a pass of its own, since a word can only be judged when all the
    // noise in its rows is known.
    Kst::CArray<const CWordFragment*> noise;
    for (const CWordFragment* word : words) {
        if (isNoise(*word, band))
            noise.Add(word);
    }
    Kst::CArray<CShortInterval> textRows;
    for (const CWordFragment* word : words) {
        const bool isInTable = std::ranges::any_of(tables,
            [&](const Kst::CPtr<CTableStructure>& table) { return table->GetRect().Intersects(word->GetRect()); });
        const bool isBesideNoise = std::ranges::any_of(
            noise, [&](const CWordFragment* mark) { return OverlapVertically(mark->GetRect(), word->GetRect()); });
        // A word counts if it was read with certainty, meets no table and shares no rows with
        // noise.
        if (word->GetQuality() >= MinSureWordQuality && !isInTable && !isBesideNoise)
            textRows.Add(CShortInterval(word->GetTop(), word->GetBottom()));
    }
    // Words side by side must not count twice. The rows 100 to 130, 110 to 140 and 200 to 230
    // become two intervals with a length of 70 instead of 90.
    MergeIntervals(textRows, 0);
    return CalculateIntervalsLength(textRows);
}

}
