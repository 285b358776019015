/*
 * Rates how a table block agrees with the text columns that another reading of the page finds in
 * its place. RateTableCutByColumns picks the columns with an object on the table and gives 0 for
 * fewer than two. It then adds votes for a drawn frame, for rules through several columns and for
 * row cuts that fit the columns, and takes votes away for gaps that table and columns share.
 * CCutClassifier tells what a row cut meets in one column, and rateRowCuts combines its answers
 * across the columns. At the end a negative sum is weakened when the columns have unequal widths,
 * and a positive one on rotated CJK pages.
 */
#include "FoundLayout/FoundTableBlock.h"
#include "Models/Comparison/BrokenTablesComparator.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CTable = CFoundTableBlock;
using CColumns = Kst::CArray<const CTextColumnDocumentModelObject*>;

constexpr int VotesOfRule = 22;
constexpr int VotesOfFrame = 65;
constexpr int VotesOfCommonGap = 80;
constexpr int MaxGapCutsVotes = 15;
constexpr int MaxAlignedCutsVotes = 94;
const Kst::rational MinDrawnShare(9, 10);

// What a cut between two rows of a table meets in a column of text.
enum TCutInColumn { CIC_Gap, CIC_RowBorder, CIC_Row, CIC_Text };

bool isDrawn(const CSplitPoint* split) {
    // The drawn length is compared with the longer side of the split's rectangle, so the test
    // suits both directions. The 1 keeps the denominator above zero for an empty rectangle.
    return split != nullptr &&
        Kst::rational(GetSplitPointLengthByKinds(*split, ExplicitKinds),
            std::max({split->GetRect().Width(), split->GetRect().Height(), 1})) >= MinDrawnShare;
}

int countColumns(const CColumns& columns, const CSRect& rect) {
    return static_cast<int>(std::ranges::count_if(columns,
        [&rect](const CTextColumnDocumentModelObject* column) { return DoRectsOverlap(column->GetRect(), rect); }));
}

// Rates a rule by the number of columns that it runs through.
int rateRule(const CSplitPoint& split, const CColumns& columns) {
    // A part scores for the columns it reaches beyond its first one, so a rule broken into pieces
    // that each stay within a column scores nothing. With four columns, a part through three of
    // them gives 2 of 3, about two thirds of VotesOfRule. There must be at least two columns, or
    // maxCount would be a zero denominator.
    int count = 0;
    for (const CSplitPointPart& part : split.GetParts()) {
        if ((part.Kind & ExplicitKinds) != 0)
            count += std::max(countColumns(columns, part.Rect) - 1, 0);
    }
    const int maxCount = columns.Size() - 1;
    return ToVotes(CQuality(std::min(count, maxCount), maxCount), VotesOfRule);
}

// Whether the table is a frame around all columns, with a rule through several of them.
bool isFrameOfColumns(const CTable& table, const CColumns& columns) {
    if (!std::ranges::all_of(
            columns, [&table](const auto* column) { return table.GetRect().IncludesRect(column->GetRect()); }) ||
        !isDrawn(table.GetLeftBorder()) || !isDrawn(table.GetTopBorder()) || !isDrawn(table.GetRightBorder()) ||
        !isDrawn(table.GetBottomBorder()))
        return false;
    for (int i = 0; i < table.GetHorzSplitsCount(); i++) {
        const CSplitPoint& split = *table.GetHorzSplit(i);
        // The rule must be drawn over most of its length and also have a single black separator
        // that reaches two columns; other explicit kinds are enough for the borders but not here.
        if (isDrawn(&split) && std::ranges::any_of(split.GetParts(), [&columns](const CSplitPointPart& part) {
                return (part.Kind & SPK_BlackSeparator) != 0 && countColumns(columns, part.Rect) > 1;
            }))
            return true;
    }
    return false;
}

bool holdsRow(const CSRect& rect, int y) {
    return rect.Top <= y && y < rect.Bottom;
}

// Tells what a cut meets. It lies in the page, so that its resolution says how exact it is.
class CCutClassifier {
public:
    CCutClassifier(const CSplitPoint& cut, int resolution)
        : rect(cut.GetRect()), y(cut.GetPosition()), resolution(resolution) {}

    TCutInColumn Classify(const CTextColumnDocumentModelObject& column) const {
        const auto& objects = column.GetObjects();
        // The first object whose vertical range holds the cut decides. White space between
        // objects, or above and below them all, is a gap.
        const auto object =
            std::ranges::find_if(objects, [this](const auto& other) { return holdsRow(other->GetRect(), y); });
        if (object == objects.end())
            return CIC_Gap;
        switch ((*object)->GetType()) {
        case MOT_Paragraph:
            // A cut inside the paragraph's rectangle can still pass between two of its lines,
            // which counts as a gap.
            return isAnyCut(Kst::ClassCast<const CParagraphDocumentModelObject>(*object).GetLines()) ? CIC_Text
                                                                                                     : CIC_Gap;
        case MOT_TableOfContents:
            return isContentsCut(Kst::ClassCast<const CTableOfContentsDocumentModelObject>(*object)) ? CIC_Text
                                                                                                     : CIC_Gap;
        case MOT_Table:
            return classifyInTable(Kst::ClassCast<const CTableDocumentModelObject>(*object));
        default:
            return CIC_Text;
        }
    }

private:
    const CSRect rect;
    const int y;
    const int resolution;

    bool isLineCut(const CLineDocumentModelObject& line) const {
        // The cut's rectangle is narrowed by half a point at both ends before it is compared with
        // the kernel, so a slight touch is no hit. The second test catches a cut whose position
        // falls in the line's full rectangle, for instance among ascenders.
        const int margin = ConvertPointsToPixels(Kst::rational(1, 2), resolution);
        const CSRect kernel = line.GetKernelRect();
        return (rect.Top + margin < kernel.Bottom && kernel.Top < rect.Bottom - margin) || holdsRow(line.GetRect(), y);
    }
    bool isAnyCut(const CLineObjects& lines) const {
        return std::ranges::any_of(lines, [this](const auto& line) { return isLineCut(*line); });
    }

    // Works for tables and tables of contents alike: T needs HasCaption and GetCaption for the
    // sides 0 to 3. GetCaption is called after HasCaption has confirmed the side.
    template <class T> bool isCaptionCut(const T& object) const {
        for (int side = 0; side < 4; side++) {
            if (!object.HasCaption(side))
                continue;
            const auto& lines = object.GetCaption(side).GetLines();
            if (std::ranges::any_of(lines, [this](const auto& line) { return holdsRow(line->GetRect(), y); }))
                return true;
        }
        return false;
    }

    bool isContentsCut(const CTableOfContentsDocumentModelObject& contents) const {
        return isCaptionCut(contents) || isAnyCut(contents.GetOtherLines()) ||
            std::ranges::any_of(contents.GetEntries(), [this](const auto& entry) {
                // The number is tested by its kernel alone, with both ends included, while the
                // title goes through the wider test of isLineCut.
                const CSRect numberKernel = entry.GetNumberLine().GetKernelRect();
                return isLineCut(entry.GetTitleLine()) || (numberKernel.Top <= y && y <= numberKernel.Bottom);
            });
    }

    TCutInColumn classifyInTable(const CTableDocumentModelObject& table) const {
        // Captions come first, because they belong to the table object but may lie outside its
        // grid. A cut that is off the grid and misses the captions separates no row, so it counts
        // as a border.
        if (isCaptionCut(table))
            return CIC_Text;
        const CTableStructure& structure = *table.GetTableInfo().Structure;
        if (!holdsRow(structure.GetRect(), y))
            return CIC_RowBorder;
        // Two detections of the same row border seldom agree to the pixel. With a margin of 9, a
        // split from 500 to 504 accepts cuts from 491 up to 512.
        const int margin = ConvertPointsToPixels(2, resolution) + 1;
        const auto& splits = structure.GetGrid().GetHorzSplits();
        const bool isAtBorder = std::ranges::any_of(splits, [&](const CTableSplitPoint* split) {
            const CSRect& splitRect = split->GetSplitPoint().GetRect();
            return splitRect.Top - margin <= y && y < splitRect.Bottom + margin;
        });
        return isAtBorder ? CIC_RowBorder : CIC_Row;
    }
};

// Rates whether the columns are text, which is wider than the gaps between them. Undefined without text.
CQuality calculateColumnsQuality(const CColumns& columns) {
    int kernelsSum = 0;
    int kernelsCount = 0;
    int gapsSum = 0;
    bool isAnyContents = false;
    bool isAnyTables = false;
    for (int i = 0; i < columns.Size(); i++) {
        const CTextColumnDocumentModelObject& column = *columns[i];
        // A height of -1 means that the column has no kernel height, so it must stay out of the
        // average.
        if (column.GetKernelHeight() != -1) {
            kernelsSum += column.GetKernelHeight();
            kernelsCount++;
        }
        if (i > 0)
            gapsSum += std::max(column.GetLeft() - columns[i - 1]->GetRight(), 0);
        const auto getHeight = [&column](TDocumentModelObjectType type) {
            int height = 0;
            for (const auto& object : column.GetObjects())
                height += object->GetType() == type ? object->GetRect().Height() : 0;
            return height;
        };
        // A column sets one of the two flags at most, so having both takes two different columns:
        // one with much contents and one that is mainly table.
        if (getHeight(MOT_TableOfContents) > column.GetRect().Height() / 3)
            isAnyContents = true;
        else
            isAnyTables |= getHeight(MOT_Table) > column.GetRect().Height() / 2;
    }
    if (kernelsCount == 0)
        return CQuality::UndefinedQuality;
    // The bar for a narrow column is the mean kernel height plus the mean gap. Kernels of 20 and
    // gaps of 30 give 20 + 1 + 30 = 51, and the quality rises for widths from 51 to 77. The
    // qualities are multiplied, so a single narrow column pulls down the whole result.
    const int narrow = kernelsSum / kernelsCount + 1 + (columns.Size() > 1 ? gapsSum / (columns.Size() - 1) : 0);
    CQuality quality = isAnyContents && isAnyTables ? CQuality(768) : CQuality::BestQuality;
    for (const CTextColumnDocumentModelObject* column : columns)
        quality = quality * RisingQuality(column->GetRect().Width(), {narrow, narrow * 3 / 2 + 1});
    return quality;
}

int rateRowCuts(const CTable& table, const CColumns& columns, int resolution) {
    int votes = 0;
    int gapCuts = 0;
    int alignedCuts = 0;
    int crossingCuts = 0;
    int mixedCuts = 0;
    for (int i = 0; i < table.GetHorzSplitsCount(); i++) {
        const CSplitPoint& split = *table.GetHorzSplit(i);
        // A drawn split is rated as a rule and is not classified, so it enters none of the four
        // counters below.
        if (split.IsDrawn()) {
            votes += rateRule(split, columns);
            continue;
        }
        const CCutClassifier classifier(split, resolution);
        bool isCrossing = false;
        bool isInGap = false;
        for (const CTextColumnDocumentModelObject* column : columns) {
            // Text sets both flags, so one column of cut text already makes the cut mixed, as does
            // a gap in one column beside a cut row in another. Rows without gaps make it crossing,
            // gaps without rows make it a gap cut, and borders in all columns make it aligned.
            const TCutInColumn cut = classifier.Classify(*column);
            isCrossing |= cut == CIC_Row || cut == CIC_Text;
            isInGap |= cut == CIC_Gap || cut == CIC_Text;
        }
        (isCrossing ? (isInGap ? mixedCuts : crossingCuts) : isInGap ? gapCuts : alignedCuts)++;
    }
    for (const CSplitPoint* border : {table.GetTopBorder(), table.GetBottomBorder()}) {
        if (border != nullptr)
            votes += rateRule(*border, columns);
    }
    // Mixed cuts weigh twice as much as crossing ones, and the bad cuts are charged to both sums.
    // Two crossing and five mixed cuts give 12 / 3 = 4; with 20 gap cuts and 3 aligned ones the
    // sums are 16 / 2 = 8 and 3 - 4 = -1. The limits hold upwards alone, so many bad cuts can make
    // the result negative.
    const int badCuts = (crossingCuts + 2 * mixedCuts) / 3;
    return votes + std::min((gapCuts - badCuts) / 2, MaxGapCutsVotes) +
        std::min(alignedCuts - badCuts, MaxAlignedCutsVotes);
}

// Counts gaps between columns of text that are gaps between columns of the table as well.
int countCommonGaps(const CTable& table, const CColumns& columns, int resolution) {
    // Takes the two table splits around the middle of a text gap and asks whether both lie in that
    // gap, give or take the margin. For a gap from 400 to 440, splits at 402 and 438 count, but a
    // lone split at 420 does not, as its neighbour lies outside.
    const int margin = ConvertPointsToPixels(1, resolution) + 2;
    const int splitsCount = table.GetVertSplitsCount();
    int count = 0;
    int split = 0;
    for (int i = 1; i < columns.Size(); i++) {
        const int gapLeft = columns[i - 1]->GetRight();
        const int gapRight = columns[i]->GetLeft();
        // The index is not reset between gaps, so columns and splits must both run from left to
        // right.
        while (split < splitsCount && table.GetVertSplitPosition(split) < (gapLeft + gapRight) / 2)
            split++;
        // Beyond the first or last split the table's own edge takes the place of the missing one.
        const int left = split == 0 ? table.GetRect().Left : table.GetVertSplitPosition(split - 1);
        const int right = split == splitsCount ? table.GetRect().Right : table.GetVertSplitPosition(split);
        count += left >= gapLeft - margin && right <= gapRight + margin;
    }
    return count;
}

// Compares the widest objects of the columns beside the table: the narrowest of them to the widest.
Kst::rational getWidthsRatio(const CTable& table, const CColumns& columns) {
    // There must be at least one column, or these starting values would give a zero denominator. A
    // column with nothing beside the table has width 0 and makes the ratio 0.
    int minWidth = INT_MAX;
    int maxWidth = 0;
    for (const CTextColumnDocumentModelObject* column : columns) {
        int width = 0;
        for (const auto& object : column->GetObjects()) {
            if (OverlapVertically(object->GetRect(), table.GetRect()))
                width = std::max(width, object->GetRect().Width());
        }
        minWidth = std::min(minWidth, width);
        maxWidth = std::max(maxWidth, width);
    }
    return minWidth <= 0 ? Kst::rational(0) : Kst::rational(minWidth, maxWidth);
}

}

int RateTableCutByColumns(const CInstancesComparisonContext& context, const CFoundTableBlock& table,
    const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>& columns) {
    CColumns columnsAtTable;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        const auto& objects = column->GetObjects();
        // The objects are tested and not the column's rectangle, so a column that is merely blank
        // at the table does not count.
        if (std::ranges::any_of(
                objects, [&table](const auto& object) { return DoRectsOverlap(object->GetRect(), table.GetRect()); }))
            columnsAtTable.Add(column.Ptr());
    }
    // The functions below divide by the number of columns less one, so this check must come before
    // them.
    if (columnsAtTable.Size() < 2)
        return 0;

    const int resolution = GetExtractedObjects(context).GetResolution();
    const CQuality columnsQuality = calculateColumnsQuality(columnsAtTable);
    // Maps the quality to a range from 5 votes for the worst columns to -5 for the best. Without
    // any text to measure it stays neutral.
    int votes =
        columnsQuality == CQuality::UndefinedQuality ? 0 : ToVotes(CQuality(1024 - columnsQuality.GetValue()), 10) - 5;
    if (isFrameOfColumns(table, columnsAtTable))
        votes += VotesOfFrame;
    votes += rateRowCuts(table, columnsAtTable, resolution) -
        VotesOfCommonGap * countCommonGaps(table, columnsAtTable, resolution);
    if (votes < 0) {
        // Votes against the table count in full when the columns are equally wide. Widest objects
        // of 300 and 600 halve them, so -80 becomes -40.
        const Kst::rational scaled = getWidthsRatio(table, columnsAtTable) * votes;
        return scaled.Round();
    }
    const bool isVerticalText = context.Context.IsCjkLanguagePage() && context.Context.HasAnalysisFlag(AF_RotatedImage);
    return isVerticalText ? votes * 30 / 100 : votes;
}

}
