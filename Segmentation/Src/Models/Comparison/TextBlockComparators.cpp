/*
 * Compares two readings of a page where one has tables or several texts and the other has text
 * blocks in the same place. The four public functions each hand one rate function to CompareRates,
 * which needs them to share the same parameters. A rate function looks for signs in favour of the
 * first instance: text blocks lined up under a drawn table header, white separators at the table's
 * column borders, white that parts two texts, or colours that differ by table column. The evidence
 * comes from the blocks of both instances and from the separators and words of the source page.
 */
#include "Models/Comparison/TextBlockComparators.h"

#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <Map.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>
#include <XTools.h>

namespace Folian {

namespace {

// Limits a single table header or a single white separator, so a sum over several of them can be
// larger.
constexpr int MaxVotesOfBlock = 50;
constexpr int MaxVotesOfTableParts = 75;
constexpr int MaxVotesOfColors = 60;

int countIntersectingBlocks(const CSRect& rect, const CLeafBlocks& blocks) {
    return static_cast<int>(std::ranges::count_if(
        blocks, [&rect](const Kst::CPtr<const CFoundBlock>& block) { return rect.Intersects(block->GetRect()); }));
}
bool intersectsAnyBlock(const CSRect& rect, const CLeafBlocks& blocks) {
    return countIntersectingBlocks(rect, blocks) > 0;
}

// Gathers tables from both single-column and multi-column models. The pointers do not own the
// tables, so the result must not be used after the instance is gone.
Kst::CArray<const CTableDocumentModelObject*> collectColumnTables(const CInstance& instance) {
    Kst::CArray<const CTableDocumentModelObject*> tables;
    Kst::CArray<const CSingleColumnDocumentModelInstance*> singleColumns;
    CollectModelInstances(instance, singleColumns);
    for (const CSingleColumnDocumentModelInstance* const column : singleColumns)
        CollectTables(column->GetTextColumn(), tables);
    Kst::CArray<const CMultyColumnDocumentModelInstance*> pages;
    CollectModelInstances(instance, pages);
    for (const CMultyColumnDocumentModelInstance* const page : pages) {
        for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : page->GetColumns())
            CollectTables(*column, tables);
    }
    return tables;
}

// Whether a line parts the table's header from its body.
bool hasDrawnHeader(const CTableStructure& table) {
    const int rowsCount = table.GetTopHeaderRowsCount();
    const Kst::CPointerArray<CTableSplitPoint>& splits = table.GetGrid().GetHorzSplits();
    // With as many header rows as there are splits or fewer, splits[rowsCount - 1] is the one
    // below the last header row: two header rows use splits[1]. More header rows than splits leave
    // no line to test.
    if (rowsCount < 1 || rowsCount > splits.Size())
        return false;
    const CSplitPoint& split = splits[rowsCount - 1]->GetSplitPoint();
    return GetSplitPointLengthByKinds(split, ExplicitKinds) > 9 * split.GetRect().Width() / 10;
}

// The context is not needed, but the parameter keeps the signature the same as that of the other
// rate functions.
int rateTableHeaders(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const int textHeight = GetCommonTextHeight(instance, other);
    const CLeafBlocks texts = GetLeafBlocks(other, FBT_Text);
    if (textHeight == -1 || texts.IsEmpty())
        return 0;
    int votes = 0;
    for (const CTableDocumentModelObject* const table : collectColumnTables(instance)) {
        const CTableStructure& structure = *table->GetTableInfo().Structure;
        if (!hasDrawnHeader(structure))
            continue;
        // Text blocks over the header are reduced to their horizontal extents, so blocks that
        // stand above one another become one column. Merging with a distance of two text heights
        // also joins blocks that are close side by side. What remains is the number of columns the
        // other instance split the header into, and the quality rises from 2 to 10 of them.
        Kst::CArray<CShortInterval> columns;
        for (const Kst::CPtr<const CFoundBlock>& text : texts) {
            if (text->GetRect().Intersects(structure.GetTopHeaderRect()))
                columns.Add({text->GetRect().Left, text->GetRect().Right});
        }
        MergeIntervals(columns, 2 * textHeight);
        votes += ToVotes(RisingQuality(columns.Size(), {2, 10}), MaxVotesOfBlock);
    }
    return votes;
}

bool isNearVertSplit(const CFoundTableBlock& table, const CSRect& rect, int margin) {
    for (int i = 0; i < table.GetVertSplitsCount(); i++) {
        const CSRect& split = table.GetVertSplit(i)->GetRect();
        // Widens the split on both sides by the margin; a rectangle that merely touches the
        // widened range is not near.
        if (split.Left - margin < rect.Right && rect.Left < split.Right + margin)
            return true;
    }
    return false;
}

// Rates a text that is a part of the other instance's table; votes speak against it.
int rateTextInTable(const CInstancesComparisonContext& context, const CFoundTextBlock& text,
    const CFoundTableBlock& table, bool isTableInBoth) {
    const CSRect& textRect = text.GetRect();
    const CSRect& tableRect = table.GetRect();
    if (!textRect.Intersects(tableRect) || table.GetHorzSplitsCount() == 0 || text.GetKind() == FTK_TableOfContents)
        return 0;
    const int unit = ToPixels(context, 8);
    const int splitMargin = ToPixels(context, 4);
    // If the other instance has a table here too, narrow white is enough; otherwise it must be
    // much wider. With a unit of 30 the ranges are 0 to 300 and 150 to 600, so white 140 wide
    // earns votes in the first case alone.
    const CQualityRange<long long> widths =
        isTableInBoth ? CQualityRange<long long>{0, 10 * unit} : CQualityRange<long long>{5 * unit, 20 * unit};

    auto separators =
        GetExtractedObjects(context).GetVertWhiteSeparators().FindInRect(IntersectRects(textRect, tableRect));
    int votes = 0;
    for (const CWhiteSeparator* const separator : separators) {
        const CSRect& rect = separator->GetRect();
        // The white must lie within the table's sides, but may stick out of the text by up to one
        // unit, since text edges are less exact.
        const bool isInside = tableRect.Left <= rect.Left && rect.Right <= tableRect.Right &&
            textRect.Left <= rect.Left + unit && rect.Right - unit <= textRect.Right;
        if (!isInside || !isNearVertSplit(table, rect, splitMargin))
            continue;
        // Width and height qualities are multiplied, so white that is wide but short, or tall but
        // thin, earns little.
        const CQuality widthQuality = RisingQuality(rect.Width(), widths);
        const CQuality heightQuality = RisingQuality(GetCommonHeight(textRect, rect), {unit, 10 * unit});
        votes += ToVotes(heightQuality * widthQuality, MaxVotesOfBlock);
    }
    return votes;
}

int rateTablesAgainstText(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CLeafBlocks texts = GetLeafBlocks(other, FBT_Text);
    const CLeafBlocks otherTables = GetLeafBlocks(other, FBT_Table);
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& table : GetLeafBlocks(instance, FBT_Table)) {
        // Asks whether the other instance has a table anywhere on this one, not whether the two
        // tables are alike.
        const bool isTableInBoth = intersectsAnyBlock(table->GetRect(), otherTables);
        for (const Kst::CPtr<const CFoundBlock>& text : texts)
            votes += rateTextInTable(context, Kst::ClassCast<const CFoundTextBlock>(text),
                Kst::ClassCast<const CFoundTableBlock>(table), isTableInBoth);
    }
    // Many separators in one large table could otherwise outweigh other evidence, so the total
    // over all pairs of table and text is limited.
    return std::min(votes, MaxVotesOfTableParts);
}

int rateWhiteBesideTexts(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    CLeafBlocks texts, otherBlocks;
    // The instance's blocks are sorted into texts and the rest, because a table or picture at the
    // same place rules a text out below.
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance))
        (block->GetType() == FBT_Text ? texts : otherBlocks).Add(block);
    int textHeight = GetCommonTextHeight(instance, other);
    // The height is a divisor further down, so the missing value -1 has to be replaced.
    if (textHeight == -1)
        textHeight = ToPixels(context, 4);

    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(other, FBT_Text)) {
        const CSRect& rect = block->GetRect();
        // Goes on only where the instance has two or more texts, and no other kind of block, in
        // the place of one text of the other instance.
        if (intersectsAnyBlock(rect, otherBlocks) || countIntersectingBlocks(rect, texts) < 2)
            continue;
        auto separators = GetExtractedObjects(context).GetVertWhiteSeparators().FindInRect(rect);
        for (const CWhiteSeparator* const separator : separators) {
            const CSRect& white = separator->GetRect();
            // The white must leave at least 20 text heights of the block on either side, run
            // through its height but for one text height at most, and have texts of the instance
            // both left and right. This keeps out indents and short gaps inside a paragraph.
            if (std::min(white.Left - rect.Left, rect.Right - white.Right) >= 20 * textHeight &&
                rect.Height() - GetCommonHeight(rect, white) <= textHeight &&
                intersectsAnyBlock(CSRect(rect.Left, rect.Top, white.Left, rect.Bottom), texts) &&
                intersectsAnyBlock(CSRect(white.Right, rect.Top, rect.Right, rect.Bottom), texts))
                votes += std::max(rect.Height() / textHeight, 1);
        }
    }
    return votes;
}

// How many characters of the source text have each colour.
class CColors {
public:
    CColors(const CInstancesComparisonContext& context, const Image::IRegion& region) {
        const CSRect rect(region.GetBoundingRect());
        auto words = GetExtractedObjects(context).GetWordFragments().FindInRect(rect);
        for (const CWordFragment* const word : words) {
            // Words without source text information have no colour to offer. The rectangle test
            // comes before the region test and drops words that cross the region's outer edge.
            if (word->GetXObjectInfo() != nullptr && rect.IncludesRect(word->GetRect()) &&
                IsObjectInsideRegion(*word, region))
                add(*word->GetXObjectInfo());
        }
    }

    long long GetCount() const { return count; }

    // The chance that two characters differ; 0 without any.
    double GetImpurity() const {
        double sameColor = count == 0 ? 1 : 0;
        for (const auto& [color, colorCount] : counts) {
            // Sums the squared shares of the colours and takes the rest from 1. With 60 black and
            // 40 red characters that is 1 - (0.36 + 0.16) = 0.48; a single colour gives 0.
            const double share = count == 0 ? 0 : static_cast<double>(colorCount) / static_cast<double>(count);
            sameColor += share * share;
        }
        return std::clamp(1 - sameColor, 0., 1.);
    }

private:
    Kst::CMap<int, long long> counts;
    long long count = 0;

    void add(const CXObjectInfo& info) {
        ForEachTextRun(&info, [this](const CXTextRunObjectInfo& run) {
            // A run counts with its length in characters, not as one item. Both totals must grow
            // together, because the shares are computed from their quotient.
            counts.GetOrAdd(run.GetColor()) += run.GetEnd() - run.GetBegin();
            count += run.GetEnd() - run.GetBegin();
        });
    }
};

// Cuts the region into what the columns of tables leave of it.
Kst::CArray<Kst::CPtr<Image::IRegion>> cutIntoColumns(const Image::IRegion& region, const CLeafBlocks& tables) {
    // A table with n vertical splits gives up to n + 1 parts, cut to the table's height. Parts
    // that come from different tables may overlap.
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    for (const Kst::CPtr<const CFoundBlock>& block : tables) {
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        if (table.GetVertSplitsCount() == 0 || !region.Intersects(*table.GetRegion()))
            continue;
        const CSRect& rect = table.GetRect();
        int left = rect.Left;
        for (int i = 0; i <= table.GetVertSplitsCount(); i++) {
            const int right = i < table.GetVertSplitsCount() ? table.GetVertSplitPosition(i) : rect.Right;
            // IntersectRect changes the region in place, so each column starts from a new copy and
            // the caller's region stays as it is.
            const Kst::CPtr<Image::IRegion> part = region.Copy();
            part->IntersectRect({left, rect.Top, right, rect.Bottom});
            if (!part->IsEmpty())
                parts.Add(part);
            left = right;
        }
    }
    return parts;
}

// Calculates how much less the colours differ inside the parts than over all.
CQuality calculateColorSplitQuality(
    const CInstancesComparisonContext& context, const Kst::CArray<Kst::CPtr<Image::IRegion>>& parts) {
    const Kst::CPtr<Image::IRegion> whole = CreateRegion();
    // The whole is the union of the parts and not the full text, so text above or below the tables
    // does not blur the comparison.
    for (const Kst::CPtr<Image::IRegion>& part : parts)
        whole->Unite(*part);
    const CColors colors(context, *whole);
    if (colors.GetCount() == 0)
        return CQuality::WorstQuality;
    double impurity = 0;
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const CColors partColors(context, *part);
        // Each part weighs by its share of the characters. Two equal columns, one black and one
        // red, have an impurity of 0.5 together and 0 apart, which gives a quality of 512.
        impurity += static_cast<double>(partColors.GetCount()) * partColors.GetImpurity() /
            static_cast<double>(colors.GetCount());
    }
    // Overlapping parts count their words more than once, so the sum can exceed 1 and is cut off
    // there. The absolute value keeps the quality from going negative when the parts are more
    // mixed than the whole.
    return std::abs(static_cast<int>(colors.GetImpurity() * 1024) - static_cast<int>(std::min(impurity, 1.) * 1024));
}

int rateTableColumnsByColor(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CLeafBlocks tables = GetLeafBlocks(instance, FBT_Table);
    if (tables.IsEmpty())
        return 0;
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& text : GetLeafBlocks(other, FBT_Text)) {
        const Kst::CArray<Kst::CPtr<Image::IRegion>> parts = cutIntoColumns(*text->GetRegion(), tables);
        // A single part has nothing to be compared with, as when the text lies within one column
        // of the table.
        if (parts.Size() >= 2)
            votes += ToVotes(calculateColorSplitQuality(context, parts), MaxVotesOfColors);
    }
    return votes;
}

}

int CompareByTableHeaderSplittedIntoTextBlocks(const CInstancesComparison& comparison) {
    return CompareRates<rateTableHeaders>(comparison);
}
int CompareByTextBlockAsTablePart(const CInstancesComparison& comparison) {
    return CompareRates<rateTablesAgainstText>(comparison);
}
int CompareByTextBlockCrossedByWhiteSeparator(const CInstancesComparison& comparison) {
    return CompareRates<rateWhiteBesideTexts>(comparison);
}
int CompareByTextBlocksWithDifferentColorText(const CInstancesComparison& comparison) {
    return CompareRates<rateTableColumnsByColor>(comparison);
}

}
