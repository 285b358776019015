// What speaks for and against the tables of a form.

#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/KeyValueTables.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <SeparatorsBoxesBuildingParams.h>
#include <SeparatorVariant.h>
#include <TextLayer.h>
#include <XTools.h>

namespace Folian {

namespace {

using CContext = CInstancesComparisonContext;
using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

constexpr CQuality MinSureWordQuality = 614;
// Shorter runs of underscores are not taken for a line to be filled in.
constexpr int MinUnderscores = 5;

// Rounds up, so that a started line counts as a whole one: 41 by 20 gives 3. Meant for a that is
// not negative and b above zero.
int divideUp(int a, int b) {
    return (a + b - 1) / b;
}

// Keys and values that the other instance reads as one text

// Collects the text blocks of the other instance, at their places on the page of the form.
CRegions getTextRegions(const CInstance& form, const CInstance& other) {
    // Works on copies, because the conversions change a region in place and the blocks still
    // belong to the other instance.
    CRegions regions;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(other, FBT_Text)) {
        const Kst::CPtr<Image::IRegion> region = block->GetRegion()->Copy();
        // Different page objects mean different coordinates. The region goes from those of the
        // other instance to the image and from there to those of the form, and the four steps only
        // make sense in this order.
        if (form.GetPageObjects() != other.GetPageObjects()) {
            other.GetPageObjects()->ConvertRegionToImagePrepare(*region);
            other.GetPageObjects()->ConvertRegionToImage(*region);
            form.GetPageObjects()->ConvertRegionFromImage(*region);
            form.GetPageObjects()->ConvertRegionFromImageFinish(*region);
        }
        regions.Add(region);
    }
    return regions;
}

// Gives votes only if one single text region holds both the key and its value; two regions that
// cover them together do not count.
int rateKeyAndValue(const CSRect& key, const CSRect& value, const CRegions& regions, int textHeight) {
    const CSRect rect = UniteRects(key, value);
    if (std::ranges::none_of(
            regions, [&rect](const Kst::CPtr<Image::IRegion>& region) { return region->ContainsRect(rect); }))
        return 0;
    // At a text height of 20 the gap is rated between 80 and 200 pixels. A key of 150 is 8 text
    // heights wide when rounded up, which is the end of its ramp.
    const CQuality quality = RisingQuality(value.Left - key.Right, {4 * textHeight, 10 * textHeight}) *
        RisingQuality(divideUp(key.Width(), textHeight), {1, 8});
    // The votes are limited by the height in lines, so a pair 50 pixels high can give at most 3.
    // Even a very low pair can give 1.
    return ToVotes(quality, std::max(divideUp(rect.Height(), textHeight), 1));
}

// Adds the votes of all pairs without an upper limit, so the longer the merged form, the more it
// counts.
int rateMergedKeysAndValues(const CContext&, const CInstance& instance, const CInstance& other) {
    const int textHeight = GetCommonTextHeight(instance, other);
    Kst::CArray<const CKeyValuePageInstance*> forms;
    CollectModelInstances(instance, forms);
    if (textHeight == -1 || forms.IsEmpty())
        return 0;
    int votes = 0;
    for (const CKeyValuePageInstance* form : forms) {
        // Fetched for each form anew, since the regions are converted to the page objects of that
        // form.
        const CRegions regions = getTextRegions(*form, other);
        CTableStructures tables;
        form->GetTableStructures(tables);
        for (const CTableStructure* table : tables) {
            const CTableSplitPoint* const split = FindKeyValueSplit(*table);
            if (split == nullptr)
                continue;
            for (const CTableCell* key : split->GetSegments().CellsBefore) {
                // A key beside several values, or none, has no single partner. This test must come
                // before GetSingleNeighbour.
                if (table->GetCells().GetNeighboursCount(*key, TCS_Right) != 1)
                    continue;
                const CSRect& value = table->GetCells().GetSingleNeighbour(*key, TCS_Right).GetContentRect();
                // A blank key or value cannot have been merged with anything.
                if (!key->GetContentRect().IsEmpty() && !value.IsEmpty())
                    votes += rateKeyAndValue(key->GetContentRect(), value, regions, textHeight);
            }
        }
    }
    return votes;
}

// Lines to be filled in

struct CLettersCount {
    // What countLetters finds in a word; both stay at zero for a word without readable characters.
    int Underscores = 0;
    int Others = 0;
};

CLettersCount countLetters(const CContext& context, const CWordFragment& word) {
    CLettersCount count;
    ForEachCharacter(word, *context.Context.GetPageObjects(), [&count](const CXCharacter& character) {
        count.Underscores += character.Char == u'_';
        // U+FFFD stands for a character that could not be decoded, so it counts neither as an
        // underscore nor as text.
        count.Others += character.Char != u'_' && character.Char != 0xFFFD;
    });
    return count;
}

// Searches a narrow strip to the left of the underscores for a word on the same line that has real
// characters. Another run of underscores there is not a label.
bool hasTextBefore(const CContext& context, const CWordFragment& underscores) {
    const CSRect& rect = underscores.GetRect();
    auto words = GetExtractedObjects(context).GetXWords().FindInRect(
        CSRect(rect.Left - ToPixels(context, 8), rect.Top, rect.Left, rect.Bottom));
    const CSRect kernel = underscores.CalculateRoughKernelRect();
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        // The underscores may touch the strip themselves and must not serve as their own label.
        // The kernels are compared instead of the full rectangles, so that a neighbouring line
        // which merely touches is less likely to match.
        return word != &underscores && OverlapVertically(word->CalculateRoughKernelRect(), kernel) &&
            countLetters(context, *word).Others > 0;
    });
}

// Relies on the characters of the words, and therefore gives 0 unless the source image is
// synthetic. Other pages are left to countSeparatorExtensions.
int countUnderscoreExtensions(const CContext& context, const CSRect& table) {
    if (!context.Context.GetPageObjects()->IsSourceImageSynthetic())
        return 0;
    auto words = GetExtractedObjects(context).GetXWords().FindInRect(table);
    return static_cast<int>(std::ranges::count_if(words, [&](const CWordFragment* word) {
        const CLettersCount letters = countLetters(context, *word);
        // The label may be part of the word or stand before it: "Name:_____" has 5 underscores and
        // 5 other characters and counts alone, while "_____" needs text to its left.
        return letters.Underscores >= MinUnderscores && (letters.Others > 0 || hasTextBefore(context, *word));
    }));
}

// Finds out whether the separator also runs under a word in the strip. Each word is presented to
// the expert as a line of its own, so that its neighbours do not influence the answer, and
// doubtful words are passed over.
bool underlinesWord(const CContext& context, const CSeparatorVariant& separator, const CSRect& strip) {
    auto words = GetExtractedObjects(context).GetWordFragments().FindInRect<CWordFragment>(strip);
    const CUnderlineExpert expert(&GetExtractedObjects(context));
    return std::ranges::any_of(words, [&](CWordFragment* word) {
        const CUnderlineExpert::CLineInfo::CWords wordAlone{word};
        return word->GetQuality() >= MinSureWordQuality &&
            expert.IsUnderline(
                separator, CUnderlineExpert::CLineInfo(word->GetRect(), word->GetBottom(), word->GetTop(), wordAlone));
    });
}

// Counts horizontal rules that have nothing written on them and continue the underline of a word
// on their left, as a blank after its label does.
int countSeparatorExtensions(const CContext& context, const CSRect& table) {
    const int gap = ToPixels(context, 8);
    const int end = ToPixels(context, 4);
    const int height = ToPixels(context, 2);
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(GetExtractedObjects(context), table, {SK_Black, SK_Dotted}, separators);
    return static_cast<int>(std::ranges::count_if(separators, [&](const CSeparatorVariant& separator) {
        const CSRect& rect = separator.GetRect();
        // The search below cuts this much off both ends, so a shorter rule would leave a rectangle
        // with its sides swapped.
        if (rect.Width() <= 2 * end)
            return false;
        // The ends are left out because the label, or the word after the blank, may reach slightly
        // over the rule.
        auto wordsAbove = GetExtractedObjects(context).GetWordFragments().FindInRect(
            CSRect(rect.Left + end, rect.Top - height, rect.Right - end, rect.Bottom));
        return wordsAbove.IsEmpty() &&
            underlinesWord(context, separator, CSRect(rect.Left - gap, rect.Top, rect.Left, rect.Bottom));
    }));
}

// Rates a fault: blanks to be filled in suggest running text and not a form. Tables that the other
// instance covers as well are removed, since they do not tell the two apart.
int rateExtensions(const CContext& context, const CInstance& instance, const CInstance& other) {
    if (FindModelInstance<CKeyValuePageInstance>(&instance) == nullptr)
        return 0;
    CFoundTables tables(instance);
    tables.RemoveCoveredBy(other);
    int votes = 0;
    for (const CFoundTableBlock* table : tables) {
        if (!IsTwoPlainColumnsTable(*table))
            continue;
        // The larger count is taken and not the sum, because the same blank can be found both as a
        // rule and as underscores.
        const int count = std::max(
            countSeparatorExtensions(context, table->GetRect()), countUnderscoreExtensions(context, table->GetRect()));
        // The ramp begins at 2, as a few blanks occur in forms too. Each table adds up to 100
        // votes.
        votes += ToVotes(RisingQuality(count, {2, 10}), 100);
    }
    return votes;
}

// Columns of equal width

bool hasBlockBeside(const CFoundTableBlock& table, const CLeafBlocks& blocks, int textHeight) {
    // The table is told from the other blocks by its address, so it must be the very object that
    // is in the list. A common height of up to one text height is tolerated as a mere touch.
    return std::ranges::any_of(blocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
        return block.Ptr() != &table && GetCommonHeight(block->GetRect(), table.GetRect()) > textHeight;
    });
}

// Columns of nearly equal width look like text in two columns, and the more so the more votes are
// returned. One table that the other instance covers too is enough to give up the comparison.
int rateColumnsWidth(const CContext&, const CInstance& instance, const CInstance& other) {
    const int textHeight = instance.GetKernelHeight();
    const CFoundTables tables(instance);
    if (textHeight < 1 || tables.IsEmpty() || !tables.HaveTwoPlainColumns() || tables.IsAnyCoveredBy(other))
        return 0;
    const CLeafBlocks blocks = GetLeafBlocks(instance);
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CFoundTableBlock* table : tables) {
        int keysWidth = 0;
        int valuesWidth = 0;
        for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells()) {
            // A reference, so that the next line updates the width of whichever column the cell
            // belongs to. The widest cell stands for its column.
            int& width = IsKeyCell(*cell) ? keysWidth : valuesWidth;
            width = std::max(width, cell->GetRect().Width());
        }
        // Explicit borders or a block at the side explain equal widths in another way, so such a
        // table is left out. The test for widths below 1 also keeps the divisor of the ratio above
        // zero.
        if (CountExplicitBorders(*table) > 0 || keysWidth < 1 || valuesWidth < 1 ||
            hasBlockBeside(*table, blocks, textHeight))
            continue;
        // Of a low table more is asked.
        const int rowsCount = std::max(table->GetRect().Height() / textHeight, 1);
        // At a text height of 20 a table 40 high has 2 rows and gets the full addition of 2, so
        // its ramp ends at 1.7. From 10 rows on it ends at 1.5.
        const int addition = ToVotes(GetOppositeQuality(RisingQuality(rowsCount, {2, 10})), 2);
        // Weighted by area, so that large tables decide; the cast keeps the product from
        // overflowing an int.
        pieces.Add({RisingQuality(Kst::rational(std::max(keysWidth, valuesWidth), std::min(keysWidth, valuesWidth)),
                        {Kst::rational(12, 10), Kst::rational(15 + addition, 10)}),
            static_cast<std::int64_t>(table->GetRect().Height()) * (keysWidth + valuesWidth)});
    }
    return pieces.IsEmpty() ? 0 : ToVotes(GetOppositeQuality(CQuality::CombineQualities(pieces)), 100);
}

// Values that are running text

struct CCellText {
    int LinesCount = 0;
    CQuality Quality; // best for short, ragged lines
};

// Tells running text by many lines that fill the width of the cell. The lines are not taken from
// the layout but rebuilt from the vertical extents of the words.
CCellText rateCellText(const CContext& context, const CSRect& cell) {
    auto words = GetExtractedObjects(context).GetWordFragments().FindInRect(cell);
    Kst::CArray<CShortInterval> lines;
    long long wordsArea = 0;
    for (const CWordFragment* word : words) {
        // A word that sticks out of the cell belongs to it only in part and would distort the
        // filling.
        if (!cell.IncludesRect(word->GetRect()) || word->GetRect().IsEmpty())
            continue;
        wordsArea += word->GetRect().Area();
        lines.Add(CShortInterval(word->GetTop(), word->GetBottom()));
    }
    // Words that overlap in height become one line, so the number of intervals left is the number
    // of lines.
    MergeIntervals(lines, 0);
    const int count = lines.Size();
    // An empty cell is no running text, and going on would divide by an area of zero.
    if (count == 0)
        return {0, CQuality::BestQuality};
    // The area that the lines would have if they filled the cell from side to side. Two lines of
    // 20 in a cell 200 wide give 8000, so words of 4000 fill one half.
    const long long linesArea = static_cast<long long>(CalculateIntervalsLength(lines)) * cell.Width();
    // The filling that still passes as ragged falls with the number of lines: 80 percent for up to
    // 5 lines, 50 percent from 20 on.
    const Kst::rational raggedFilling(50 + ToVotes(FallingQuality(count, {5, 20}), 30), 100);
    const CQuality filling = FallingQuality(Kst::rational(wordsArea, linesArea), {raggedFilling, Kst::rational(1)});
    // Either reason is enough for a good rating, few lines or loose ones.
    return {count, FallingQuality(count, {1, 10}) | filling};
}

// A border may be missing, hence the test for null. One explicit piece on any of the four sides is
// enough.
bool hasExplicitBorderPart(const CFoundTableBlock& table) {
    for (const CSplitPoint* border :
        {table.GetLeftBorder(), table.GetTopBorder(), table.GetRightBorder(), table.GetBottomBorder()}) {
        if (border != nullptr && !border->GetPartsRect(ExplicitKinds).IsEmpty())
            return true;
    }
    return false;
}

// Rates only the values, as keys are seldom long. Tables with an explicit border are left out,
// since running text in a frame says little against a table.
int rateValueText(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    if (FindModelInstance<CKeyValuePageInstance>(&instance) == nullptr || tables.IsEmpty() ||
        !tables.HaveTwoPlainColumns() || tables.IsAnyCoveredBy(other))
        return 0;
    Kst::CArray<CQualityPerPiece> tablePieces;
    for (const CFoundTableBlock* table : tables) {
        if (hasExplicitBorderPart(*table))
            continue;
        Kst::CArray<CQualityPerPiece> pieces;
        long long area = 0;
        int linesCount = 0;
        for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells()) {
            // Without a split on its right the cell is in the last column, which holds the values.
            if (cell->GetRightSplitIndex() != -1 || cell->GetRect().IsEmpty())
                continue;
            const CCellText text = rateCellText(context, cell->GetRect());
            pieces.Add({text.Quality, cell->GetRect().Area()});
            area += cell->GetRect().Area();
            linesCount += text.LinesCount;
        }
        if (area == 0)
            continue;
        CQuality quality = CQuality::CombineQualities(pieces);
        // Without row splits the whole table is a single row, so the lines of its values also
        // count. Up to 10 lines change nothing; from 40 on the quality is in effect multiplied by
        // itself, which hurts doubtful tables and spares good ones.
        if (table->GetHorzSplitsCount() == 0)
            quality = quality * (quality | FallingQuality(linesCount, {10, 40}));
        tablePieces.Add({quality, area});
    }
    return tablePieces.IsEmpty() ? 0 : ToVotes(GetOppositeQuality(CQuality::CombineQualities(tablePieces)), 20);
}

// White columns through cells

// Measures the widest white column that the texts of the other instance leave in the cell; -1 for none.
int findWhiteColumn(const CSRect& cell, const CLeafBlocks& otherBlocks) {
    Kst::CArray<CShortInterval> texts;
    for (const Kst::CPtr<const CFoundBlock>& block : otherBlocks) {
        const CSRect& rect = block->GetRect();
        // A block with less than a quarter of its area in the cell only grazes it: of an area of
        // 400, a share of 99 is ignored.
        if (!rect.Intersects(cell) || IntersectRects(rect, cell).Area() < rect.Area() / 4)
            continue;
        // Only plain rectangles of text have a left and a right edge that can be trusted to bound
        // a white column, so any other block makes the cell unusable.
        if (block->GetType() != FBT_Text || !block->GetRegion()->IsRectangular())
            return -1;
        texts.Add(CShortInterval(rect.Left, rect.Right));
    }
    // The loop needs the intervals in order and apart. Texts at 100..200, 180..300 and 360..500
    // become 100..300 and 360..500, which gives a width of 60; a single interval leaves -1.
    MergeIntervals(texts, 0);
    int width = -1;
    for (int i = 1; i < texts.Size(); i++)
        width = std::max(width, texts[i].Begin - texts[i - 1].End);
    return width;
}

// Rates how far the other instance's texts show white columns where this one has undivided cells.
// Tables that the other instance covers are passed over.
int rateWhiteGaps(const CContext&, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    const int textHeight = GetCommonTextHeight(instance, other);
    if (!tables.HaveTwoPlainColumns() || textHeight == -1)
        return 0;
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    CQuality quality = CQuality::BestQuality;
    for (const CFoundTableBlock* table : tables) {
        if (IsCoveredByOther(table->GetRect(), otherBlocks))
            continue;
        // A table without row splits may be just two columns of text, so a gap of 3 text heights
        // is already the worst for it. With row splits the limit is 40: at a height of 20, 60
        // pixels against 800.
        const int maxWidth = (table->GetHorzSplitsCount() == 0 ? 3 : 40) * textHeight;
        CQuality tableQuality = CQuality::BestQuality;
        for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells()) {
            const int width = findWhiteColumn(table->GetCellRect(*cell), otherBlocks);
            // The ratings are multiplied, so several moderate gaps add up to a strong sign. Cells
            // without a measurable column leave the rating as it is.
            if (width != -1)
                tableQuality = tableQuality * FallingQuality(width, {textHeight, maxWidth});
        }
        // Row splits can make up for the gaps. The ramp is over the number of rows, one more than
        // the splits, and from 20 rows on the gaps hardly matter.
        quality = quality * (RisingQuality(table->GetHorzSplitsCount() + 1, {2, 20}) | tableQuality);
    }
    return ToVotes(GetOppositeQuality(quality), 50);
}

// Rules that reach far beyond the table

bool hasTextBesideTable(const CSRect& table, const CSRect& separator, const CLeafBlocks& otherTexts) {
    // Looks for text that stands clear of the table but wholly within the height of the rule,
    // which shows that the rule also serves something outside.
    return std::ranges::any_of(otherTexts, [&](const Kst::CPtr<const CFoundBlock>& block) {
        const CSRect& rect = block->GetRect();
        return !DoRectsOverlap(rect, table) && separator.Top <= rect.Top && rect.Bottom <= separator.Bottom;
    });
}

// Vertical rules are rated by how far they stick out, horizontal ones by a fixed deduction. Both
// only lower the quality, so a table without such rules keeps the best one.
CQuality rateSeparatorsOfTable(
    const CContext& context, const CSRect& table, const CLeafBlocks& otherTexts, int textHeight) {
    CQuality quality = CQuality::BestQuality;
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(
        GetExtractedObjects(context), table, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        const CSRect& rect = separator.GetRect();
        if (table.Left <= rect.Left && rect.Right <= table.Right && hasTextBesideTable(table, rect, otherTexts)) {
            // Only the part above and below the table counts. At a text height of 20 the quality
            // falls while that part grows from 20 to 200 pixels.
            quality =
                quality * FallingQuality(rect.Height() - GetCommonHeight(table, rect), {textHeight, 10 * textHeight});
        }
    }
    // The array serves again for the horizontal rules, so the vertical ones must be gone before
    // the second loop.
    separators.DeleteAll();
    CollectSeparatorVariantsOfFirstSet(
        GetExtractedObjects(context), table, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        const int overlap =
            GetCommonLength({table.Left, table.Right}, CShortInterval(separator.GetLeft(), separator.GetRight()));
        // Both the part over the table and the part beside it must be longer than two text
        // heights. At a height of 20, a table at 100..500 and a rule at 300..700 share 200 and
        // leave 200 outside, so the rule counts; one that ends at 530 leaves only 30 and does not.
        if (overlap > 2 * textHeight && separator.GetWidth() - overlap > 2 * textHeight)
            quality = quality * 819;
    }
    return quality;
}

// Adds up to 100 votes for each table, so several tables crossed by foreign rules weigh more than
// one.
int rateOutstandingSeparators(const CContext& context, const CInstance& instance, const CInstance& other) {
    const int textHeight = GetCommonTextHeight(instance, other);
    if (textHeight == -1)
        return 0;
    const CLeafBlocks otherTexts = GetLeafBlocks(other, FBT_Text);
    int votes = 0;
    for (const CTableStructure* table : GetKeyValueTables(instance)) {
        votes +=
            ToVotes(GetOppositeQuality(rateSeparatorsOfTable(context, table->GetRect(), otherTexts, textHeight)), 100);
    }
    return votes;
}

// Frames in a table that has none itself

int rateBoxes(const CContext& context, const CInstance& instance, const CInstance& other) {
    // Counts the boxes that can be built from the black separators inside the tables. Several of
    // them suggest a drawn layout that the form has overlooked.
    if (FindModelInstance<CKeyValuePageInstance>(&instance) == nullptr)
        return 0;
    CFoundTables tables(instance);
    if (!tables.HaveTwoPlainColumns())
        return 0;
    tables.RemoveCoveredBy(other);
    int count = 0;
    for (const CFoundTableBlock* table : tables) {
        // With three or four explicit borders the table itself is framed, and boxes in it are to
        // be expected.
        if (CountExplicitBorders(*table) > 2)
            continue;
        CSeparatorsBoxesBuilder builder(table->GetRegion(), GetExtractedObjects(context).GetResolution(), {}, {});
        builder.AddBlackSeparators(false, GetExtractedObjects(context));
        // Has to be set before BuildBoxes, so that boxes with a side missing are accepted too.
        builder.GetParams().SetOpenBoxesAllowed(true);
        Kst::CArray<CSeparatorsBox> boxes;
        builder.BuildBoxes(boxes, nullptr);
        count += boxes.Size();
    }
    // On a digital page the ramp begins at 1, so a single box is forgiven; elsewhere the first one
    // already counts. From three boxes on the votes are at their highest.
    return ToVotes(RisingQuality(count, {context.Context.IsDigitalPage() ? 1 : 0, 3}), 100);
}

// Tables that the other instance reads as keys with their values

int countTablesReadAsKeys(const CContext&, const CInstance& instance, const CInstance& other) {
    // Works for an instance without any form. It returns a plain number of tables, not votes
    // scaled by a quality.
    if (FindModelInstance<CKeyValuePageInstance>(&instance) != nullptr)
        return 0;
    const CFoundTables tables(instance);
    const CTableStructures keyTables = GetKeyValueTables(other);
    return static_cast<int>(std::ranges::count_if(keyTables, [&](const CTableStructure* keyTable) {
        const CSRect& rect = keyTable->GetRect();
        return std::ranges::any_of(tables, [&rect](const CFoundTableBlock* table) {
            // At least half of the key table must lie in one table of this instance: of an area of
            // 1000, 500 is enough. Halves spread over two tables do not add up.
            return 2 * IntersectRects(table->GetRect(), rect).Area() >= rect.Area();
        });
    }));
}

}

// Here the rate speaks for the instance with the form, because the other one has run its keys and
// values together, so the sign is kept.
int CompareByMergedKeyAndValue(const CInstancesComparison& comparison) {
    return CompareRates<rateMergedKeysAndValues>(comparison);
}
// The rate measures a fault of the instance, so the sign is turned to make it count for the other
// one. The comparators below that also negate do so for the same reason.
int CompareByExtensionsInKeyValueTable(const CInstancesComparison& comparison) {
    return -CompareRates<rateExtensions>(comparison);
}
int CompareByKeyValueColumnsWidth(const CInstancesComparison& comparison) {
    return -CompareRates<rateColumnsWidth>(comparison);
}
int CompareByValueTextAlignment(const CInstancesComparison& comparison) {
    return -CompareRates<rateValueText>(comparison);
}
int CompareByWhiteGapsInKeyValue(const CInstancesComparison& comparison) {
    return -CompareRates<rateWhiteGaps>(comparison);
}
int CompareByOutstandingExplicitSeparatorsFromKeyValue(const CInstancesComparison& comparison) {
    return -CompareRates<rateOutstandingSeparators>(comparison);
}
int CompareByBoxesInsideKeyValue(const CInstancesComparison& comparison) {
    return -CompareRates<rateBoxes>(comparison);
}

// Not negated: the count speaks for the instance with the ordinary tables.
int CompareByTablesReadAsKeys(const CInstancesComparison& comparison) {
    return CompareRates<countTablesReadAsKeys>(comparison);
}

}
