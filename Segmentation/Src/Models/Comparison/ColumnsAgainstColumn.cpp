/*
 * Weighs a single text column against a page that splits the same text into several, as a sum of
 * votes that is above 0 when the single column wins. RateColumnAgainstColumns walks the objects of
 * the single column: a run of paragraphs goes to rateColumnsInRows, whose result favours the
 * columns and is subtracted, and a table goes to CTableOverColumn once for each column it overlaps
 * sideways, whose result favours the table and is added. Other objects give no votes. Nothing is
 * kept between calls, but some steps walk two lists in parallel and need both ordered from top to
 * bottom.
 */
#include "Models/Comparison/ColumnsAgainstColumn.h"

#include "Finders/Lines/BulletExpert.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CColumn = CTextColumnDocumentModelObject;
using CLine = CLineDocumentModelObject;
using CObject = CDocumentModelObject;

// One line can give up to 10 votes against a gap, while it earns its own column at most 1 in
// rateColumnsInRows. A few lines with a gap like one between words therefore outweigh many
// straight edges.
constexpr int MaxVotesOfWordGap = 10;
// Caps what one line adds or takes in rateLine, so that a line crossed by many borders cannot
// decide the whole comparison.
constexpr int MaxVotesOfLine = 5;

// Collects the lines of the paragraphs that stand in these rows.
CLineObjects getLinesInRows(const CColumn& column, int top, int bottom) {
    CLineObjects lines;
    for (const Kst::CPtr<CObject>& object : column.GetObjects()) {
        // Only paragraphs that stand directly in the column are looked at, so lines inside other
        // objects are left out.
        const auto* const paragraph = Kst::TryCast<const CParagraphDocumentModelObject>(object);
        if (paragraph == nullptr)
            continue;
        for (const Kst::CPtr<CLine>& line : paragraph->GetLines()) {
            // Both tests are strict, so a line that merely touches the edge of the rows stays out.
            if (line->GetBottom() > top && line->GetTop() < bottom)
                lines.Add(line);
        }
    }
    // CColumnsGap::rateLines moves through two such lists without going back, so the lines must
    // run from top to bottom.
    lines.QuickSort(
        [](const Kst::CPtr<CLine>& a, const Kst::CPtr<CLine>& b) { return a->GetBottom() < b->GetBottom(); });
    return lines;
}

bool isAlignedLeft(const CColumn& column) {
    return column.GetPredominantAlignment() == PA_Left || column.GetPredominantAlignment() == PA_Justified;
}

// Does the gap between two columns look like one between the words of their lines?
class CColumnsGap {
public:
    CColumnsGap(const CColumn& left, const CColumn& right)
        : isWide(left.GetPredominantAlignment() == PA_Justified && isAlignedLeft(right)) {}

    // Each line beside the two lines of the other column around it.
    int Rate(const CLineObjects& leftLines, const CLineObjects& rightLines) const {
        // rateLines reads otherLines[i] and otherLines[i + 1] without a check of its own, so each
        // side needs two lines. With fewer there is no vote.
        if (leftLines.Size() < 2 || rightLines.Size() < 2)
            return 0;
        return rateLines(leftLines, rightLines, true) + rateLines(rightLines, leftLines, false);
    }

private:
    const bool isWide; // a usual gap between columns would be, as their edges are straight

    // Sums up over the lines how much the white towards the other column looks like a word gap.
    // isLeft tells on which side the lines stand, and so which edges face each other.
    int rateLines(const CLineObjects& lines, const CLineObjects& otherLines, bool isLeft) const {
        int votes = 0;
        int i = 0;
        for (const Kst::CPtr<CLine>& line : lines) {
            // Moves on to the pair of neighbours around the base line. The bound i + 2 keeps i + 1
            // valid, so a line above or below all the others gets the first or the last pair. With
            // other base lines at 10, 30, 50 and 70, a line at 42 moves i from 0 to 1 and gets 30
            // and 50.
            while (i + 2 < otherLines.Size() && otherLines[i + 1]->GetBaseLine() < line->GetBaseLine())
                i++;
            const CLine& upper = *otherLines[i];
            const CLine& lower = *otherLines[i + 1];
            // The neighbour that comes closer counts, which gives the narrowest white.
            const int gap = isLeft ? std::min(upper.GetLeft(), lower.GetLeft()) - line->GetRight()
                                   : line->GetLeft() - std::max(upper.GetRight(), lower.GetRight());
            // Below 0 the line reaches past the edge of a neighbour, so no white parts them and
            // all the votes are given without a look at the word gaps.
            votes += gap < 0 ? MaxVotesOfWordGap
                             : ToVotes(calculateWordGapLikeness(gap, {line.Ptr(), &upper, &lower}), MaxVotesOfWordGap);
        }
        return votes;
    }

    // Compares the gap with one typical of the three lines, each weighted by its number of
    // fragments. Lines without a known gap or without fragments are passed over; when none is
    // left, the worst quality is returned.
    CQuality calculateWordGapLikeness(int gap, std::initializer_list<const CLine*> lines) const {
        Kst::CArray<CWeightedValue> wordGaps;
        int sum = 0;
        for (const CLine* const line : lines) {
            if (line->GetTypicalGap() == -1 || line->GetFragments().IsEmpty())
                continue;
            wordGaps.Add({line->GetTypicalGap(), line->GetFragments().Size()});
            sum += line->GetFragments().Size();
        }
        if (wordGaps.IsEmpty())
            return CQuality::WorstQuality;
        wordGaps.QuickSort();
        int i = 0;
        // Takes the entry at which the weights reach three quarters of their sum. Weights of 8, 6
        // and 10 in sorted order put the mark at 18, and the running sums 8, 14 and 24 lead to the
        // third entry. The full sum is never below the mark, so i stays in range.
        for (int weight = wordGaps[0].Weight; weight < 3 * sum / 4; weight += wordGaps[i].Weight)
            i++;
        // For a typical word gap of 12 pixels the ramp ends at 18, or at 9 when isWide is set.
        // Between straight edges a gap must thus be narrower to pass for one between words.
        return FallingQuality(gap, {0, 3 * wordGaps[i].Value / (isWide ? 4 : 2)});
    }
};

// Rates the columns in these rows: straight edges speak for them, gaps like those between words against them.
int rateColumnsInRows(const CMultyColumnDocumentModelInstance& columnsPage, int top, int bottom) {
    int votes = 0;
    CLineObjects leftLines;
    for (int i = 0; i < columnsPage.GetColumns().Size(); i++) {
        const CColumn& column = *columnsPage.GetColumns()[i];
        CLineObjects lines = getLinesInRows(column, top, bottom);
        // A justified line counts 1 and a line with one straight edge a half, rounded down for the
        // column: 7 lines aligned to the left give 3 votes. Any other alignment gives none.
        if (column.GetPredominantAlignment() == PA_Justified)
            votes += lines.Size();
        else if (column.GetPredominantAlignment() == PA_Left || column.GetPredominantAlignment() == PA_Right)
            votes += lines.Size() / 2;
        // leftLines still holds the lines of the previous column here, so this has to come before
        // the move below. A column between two others has its lines rated twice, once for the gap
        // on each side.
        if (i > 0)
            votes -= CColumnsGap(*columnsPage.GetColumns()[i - 1], column).Rate(leftLines, lines);
        leftLines = std::move(lines);
    }
    return votes;
}

// A table of the single column, where it runs over one of the columns.
class CTableOverColumn {
public:
    // Keeps references, so the table, the column and the extracted objects must outlive this
    // object. RateColumnAgainstColumns uses it as a temporary within one expression.
    CTableOverColumn(
        const CTableDocumentModelObject& table, const CColumn& column, const IExtractedObjects& extractedObjects)
        : table(*table.GetTableInfo().Structure),
          column(column),
          extractedObjects(extractedObjects),
          kernelHeight(column.GetKernelHeight()) {}

    // Three independent sums, in each of which votes above 0 speak for the table and against the
    // column it runs over.
    int Rate() const { return rateRows() + rateColumns() + rateNarrowParagraphs(); }

private:
    const CTableStructure& table;
    const CColumn& column;
    const IExtractedObjects& extractedObjects;
    const int kernelHeight;

    int rateRows() const;
    int rateHorzSplit(const CSplitPoint& split, const CObject* object) const;
    int rateWhiteSplit(const CSplitPoint& split, const CObject* object) const;
    int rateSplitInText(const CSplitPoint& split, const CObject* object) const;
    bool isInContents(const CSRect& part) const;
    bool isAmongLines(const CSplitPoint& split, const CParagraphDocumentModelObject& paragraph) const;
    int getTableWeight() const;
    CQuality calculateLineGapQuality(int height) const;

    int rateColumns() const;
    int rateLine(const CLine& line, const Kst::CArray<const CSplitPoint*>& splits) const;
    int rateNarrowParagraphs() const;
};

// Answers null without an object, for an object that is no paragraph, and when y is outside of its
// rows. The bottom itself is already outside.
const CParagraphDocumentModelObject* findParagraphAt(const CObject* object, int y) {
    return object != nullptr && object->GetTop() <= y && y < object->GetBottom()
        ? Kst::TryCast<const CParagraphDocumentModelObject>(object)
        : nullptr;
}

// Pairs each horizontal cut of the table with the first object of the column that does not end
// above it. One pass over both lists does this, which is why the cuts are gathered from the top
// border down to the bottom one.
int CTableOverColumn::rateRows() const {
    Kst::CArray<const CSplitPoint*> splits;
    const CTableGridStructure& grid = table.GetGrid();
    if (grid.GetTopBorder() != nullptr)
        splits.Add(&grid.GetTopBorder()->GetSplitPoint());
    for (const CTableSplitPoint* const split : grid.GetHorzSplits())
        splits.Add(&split->GetSplitPoint());
    if (grid.GetBottomBorder() != nullptr)
        splits.Add(&grid.GetBottomBorder()->GetSplitPoint());

    const Kst::CArray<Kst::CPtr<CObject>>& objects = column.GetObjects();
    int votes = 0;
    int i = 0;
    for (const CSplitPoint* const split : splits) {
        while (i < objects.Size() && objects[i]->GetBottom() < split->GetPosition())
            i++;
        // Null below the last object. The cut is still rated then, because a drawn line can count
        // without any text beside it.
        const CObject* const object = i < objects.Size() ? objects[i].Ptr() : nullptr;
        if (object == nullptr || object->GetType() != MOT_Table)
            votes += rateHorzSplit(*split, object);
    }
    return votes;
}

// Above 0 for a line that is drawn through the column and ends outside of it.
int CTableOverColumn::rateHorzSplit(const CSplitPoint& split, const CObject* object) const {
    const CSRect& rect = split.GetRect();
    const CSRect& columnRect = column.GetRect();
    if (!OverlapVertically(rect, columnRect))
        return 0;
    // A cut that misses the column sideways or ends within it does not tie the column to its
    // neighbours, so it counts a little against the table.
    if (!OverlapHorizontally(rect, columnRect) || (columnRect.Left <= rect.Left && rect.Right <= columnRect.Right))
        return -2;
    // White shows no border, so it can only lower the votes, by as much as it looks like usual
    // line spacing.
    if (!split.IsDrawn())
        return -rateWhiteSplit(split, object);

    int votes = 0;
    // A drawn cut with none of these kinds is weaker evidence, so it is first checked against the
    // text that it passes through.
    if ((split.GetPartKinds() & (SPK_BlackSeparator | SPK_DottedSeparator | SPK_InvertedZoneEdge)) == 0)
        votes -= rateSplitInText(split, object);
    unsigned kinds = 0;
    // Only the parts over this column count, as a cut may change its kind along its way. Dots of a
    // table of contents cost 8 votes and are not added to the kinds, so they do not earn the votes
    // of a dotted border as well.
    for (const CSplitPointPart& part : split.GetParts()) {
        if (!OverlapHorizontally(part.Rect, columnRect))
            continue;
        if (part.Kind == SPK_DottedSeparator && isInContents(part.Rect))
            votes -= 8;
        else
            kinds |= part.Kind;
    }
    // The strongest kind alone decides, so black gives 6 even with dots beside it. If one of those
    // dotted parts belongs to a table of contents, the sum is 6 - 8 = -2.
    if ((kinds & SPK_BlackSeparator) != 0)
        return votes + 6;
    return votes + ((kinds & SPK_DottedSeparator) != 0 ? 2 : (kinds & SPK_GradientSeparator) != 0 ? 1 : 0);
}

// Answers votes against the table, which the caller subtracts. Without a paragraph at the cut or
// without known text measures there is nothing to compare the white with, and the answer is 0.
int CTableOverColumn::rateWhiteSplit(const CSplitPoint& split, const CObject* object) const {
    const CParagraphDocumentModelObject* const paragraph = findParagraphAt(object, split.GetPosition());
    if (paragraph == nullptr || kernelHeight == -1 || column.GetInterlineDistance() == -1)
        return 0;
    const int votes = ToVotes(calculateLineGapQuality(split.GetRect().Height()), getTableWeight());
    if (!table.IsBoundExplicit())
        return votes;
    return isAmongLines(split, *paragraph) ? 0 : votes / 2;
}

// Answers votes against the table too. A cut that falls into a line of text gives the full weight,
// since a border would not run through letters; elsewhere the height of the cut decides. The line
// distance may be unknown here, as calculateLineGapQuality has a substitute for it.
int CTableOverColumn::rateSplitInText(const CSplitPoint& split, const CObject* object) const {
    const int y = split.GetPosition();
    const CParagraphDocumentModelObject* const paragraph = findParagraphAt(object, y);
    if (paragraph == nullptr || kernelHeight == -1)
        return 0;
    const bool isInLine = std::ranges::any_of(paragraph->GetLines(),
        [y](const Kst::CPtr<CLine>& line) { return line->GetTop() <= y && y < line->GetBottom(); });
    return isInLine ? getTableWeight() : ToVotes(calculateLineGapQuality(split.GetRect().Height()), getTableWeight());
}

// Whether the part of a cut is the dots of a table of contents, and so no border.
bool CTableOverColumn::isInContents(const CSRect& part) const {
    return std::ranges::any_of(column.GetObjects(), [&part](const Kst::CPtr<CObject>& object) {
        return object->GetType() == MOT_TableOfContents && object->GetLeft() <= part.Left &&
            part.Right <= object->GetRight();
    });
}

// True when the band of the cut covers a line or lies within one. Otherwise the first pair of
// successive lines around the band decides: one of them must be more than half covered, or both
// must be long. Without such a pair the answer is false.
bool CTableOverColumn::isAmongLines(const CSplitPoint& split, const CParagraphDocumentModelObject& paragraph) const {
    const CShortInterval band(split.GetRect().Top, split.GetRect().Bottom);
    const Kst::CArray<Kst::CPtr<CLine>>& lines = paragraph.GetLines();
    for (const Kst::CPtr<CLine>& line : lines) {
        if ((band.Begin <= line->GetTop() && line->GetBottom() <= band.End) ||
            (line->GetTop() <= band.Begin && band.End <= line->GetBottom()))
            return true;
    }
    for (int i = 1; i < lines.Size(); i++) {
        const CSRect& upper = lines[i - 1]->GetRect();
        const CSRect& lower = lines[i]->GetRect();
        if (upper.Bottom >= band.End || band.Begin >= lower.Top)
            continue;
        // Doubling the common length avoids a rounded half. A line from 100 to 120 and a band from
        // 108 to 125 share 12 rows, and 24 > 20.
        const auto isHalfCovered = [&band](const CSRect& rect) {
            return 2 * GetCommonLength(band, {rect.Top, rect.Bottom}) > rect.Height();
        };
        // In a column 500 wide both lines must be wider than 350, as lines that long look like
        // running text rather than cells.
        const int longWidth = 7 * column.GetRect().Width() / 10;
        return isHalfCovered(upper) || isHalfCovered(lower) || std::min(upper.Width(), lower.Width()) > longWidth;
    }
    return false;
}

// Answers how much the votes for the table count. Doubtful tables have more to lose.
int CTableOverColumn::getTableWeight() const {
    // Tables of these two models keep the lowest weight whatever their quality. For the others the
    // weight is 1 at a quality of 1024 and grows by up to 7 with the distance from it.
    if (table.GetModel() == TSM_DigitBodyModel || table.GetModel() == TSM_FilledLinesTableModel)
        return 1;
    return 1 + ToVotes(std::abs(1024 - table.GetQualityRef().ToInt()), 7);
}

// Whether white of this height is usual between the lines of the column.
CQuality CTableOverColumn::calculateLineGapQuality(int height) const {
    const int lineGap = column.GetInterlineDistance();
    // A text height of 20 and a line distance of 12 give a usual gap of 12 and a ramp from 3 to
    // 13; with an unknown distance the gap is 15 and the ramp runs from 4 to 16. The - 1 and + 1
    // keep its ends apart even for a gap of 0.
    const int usualGap = lineGap == -1 ? 3 * kernelHeight / 4 : std::min(lineGap, kernelHeight);
    return FallingQuality(height, {usualGap / 3 - 1, usualGap + 1});
}

// Finds the widest white that a cut from `from` to `to` may take.
int findGapAt(const Kst::CArray<int>& coverage, int from, int to) {
    // The cut may reach beyond the coverage and is pulled inside, which needs at least one element
    // there.
    from = std::clamp(from, 0, coverage.Size() - 1);
    to = std::clamp(to, from, coverage.Size() - 1);
    // White that begins before the cut or goes on behind it counts in full. For the coverage 1 0 0
    // 1 0 0 0 1 and a cut from 3 to 4, the start moves back to 1, the scan runs on to 6 and the
    // answer is 3.
    while (from > 0 && coverage[from - 1] == 0)
        from--;
    int widest = 0;
    int width = 0;
    for (int x = from; x <= to || (width > 0 && x < coverage.Size() && coverage[x] == 0); x++) {
        width = coverage[x] == 0 ? width + 1 : 0;
        widest = std::max(widest, width);
    }
    return widest;
}

// Counts one more object over each x of the rectangle, where begin is the x of the first element.
// What sticks out at either end is clipped, so a rectangle wholly outside changes nothing.
void cover(const CSRect& rect, int begin, Kst::CArray<int>& coverage) {
    const int end = std::min(rect.Right - begin, coverage.Size());
    for (int x = std::max(rect.Left - begin, 0); x < end; x++)
        coverage[x]++;
}

// Rates the vertical cuts that lie wholly within the column: first against the words of each line
// in the rows of the table, then, when there are at least two cuts, against the entries of tables
// of contents.
int CTableOverColumn::rateColumns() const {
    // The ramps below are measured in text heights and would have no width without one.
    if (kernelHeight < 1)
        return 0;
    const CSRect& columnRect = column.GetRect();
    const CSRect& tableRect = table.GetRect();
    Kst::CArray<const CSplitPoint*> splits;
    for (const CTableSplitPoint* const split : table.GetGrid().GetVertSplits()) {
        const CSRect& rect = split->GetSplitPoint().GetRect();
        if (columnRect.Left <= rect.Left && rect.Right <= columnRect.Right)
            splits.Add(&split->GetSplitPoint());
    }
    int votes = 0;
    for (const Kst::CPtr<CLine>& line : GetTextLines(column)) {
        if (tableRect.Top <= line->GetTop() && line->GetBottom() <= tableRect.Bottom)
            votes += rateLine(*line, splits);
    }
    if (splits.Size() < 2)
        return votes;

    // The entries of a table of contents show where its columns are.
    Kst::CArray<int> coverage;
    coverage.SetSize(columnRect.Width());
    for (const Kst::CPtr<CObject>& object : column.GetObjects()) {
        const auto* const contents = Kst::TryCast<const CTableOfContentsDocumentModelObject>(object);
        for (int i = 0; contents != nullptr && i < contents->GetEntries().Size(); i++) {
            const CTableOfContentsDocumentModelObject::CEntry& entry = contents->GetEntries()[i];
            if (entry.GetTop() < tableRect.Top || tableRect.Bottom < entry.GetBottom())
                continue;
            // Title, number and leader all go into one coverage for all entries, so white is left
            // only where a border could pass every entry.
            cover(entry.GetTitleLine().GetRect(), columnRect.Left, coverage);
            cover(entry.GetNumberLine().GetRect(), columnRect.Left, coverage);
            if (!entry.GetLeader().IsEmpty())
                cover(entry.GetLeader().GetRect(), columnRect.Left, coverage);
        }
    }
    for (int i = 0; i < splits.Size(); i++) {
        const CSRect& split = splits[i]->GetRect();
        const int gap = findGapAt(coverage, split.Left - columnRect.Left, split.Right - columnRect.Left);
        // A cut without white costs 4 votes, and one in white of two text heights or more gives 12
        // - 4 = 8.
        votes += ToVotes(RisingQuality(gap, {0, 2 * kernelHeight}), 12) - 4;
    }
    return votes;
}

// Above 0 when the words of the line stand apart where the table has its borders.
int CTableOverColumn::rateLine(const CLine& line, const Kst::CArray<const CSplitPoint*>& splits) const {
    const CSRect& rect = line.GetRect();
    Kst::CArray<const CWordFragment*> words;
    Kst::CArray<const CDottedSeparator*> dots;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
    extractedObjects.GetHorzDottedSeparators().GetObjectsIntersectingRect(rect, dots);
    Kst::CArray<int> coverage;
    coverage.SetSize(rect.Width());
    // Words, and dots below, that lie only partly in the line are passed over, as they may belong
    // to a neighbouring one.
    for (const CWordFragment* const word : words) {
        if (rect.IncludesRect(word->GetRect()))
            cover(word->GetRect(), rect.Left, coverage);
    }
    for (const CDottedSeparator* const separator : dots) {
        if (rect.IncludesRect(separator->GetRect()))
            cover(separator->GetRect(), rect.Left, coverage);
    }
    // White behind a bullet is usual in a list and shows no border. Exactly one word must end
    // before x, which also ensures that find_if has a word to dereference.
    const auto isBehindBullet = [&](int x) {
        const auto isLeft = [x](const Kst::CPtr<CWordFragment>& word) { return word->GetRight() <= x; };
        const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments = line.GetFragments();
        return line.GetKernelHeight() > 0 && std::ranges::count_if(fragments, isLeft) == 1 &&
            CBulletExpert(const_cast<IExtractedObjects*>(&extractedObjects), line.GetKernelHeight())
                .IsBulletLikeWord(**std::ranges::find_if(fragments, isLeft));
    };

    // White between phrases is wide.
    const int factor = HasPhraseSpaces(column.GetPageObjects()->GetPageInfo()->GetLanguageKind()) ? 2 : 1;
    int votes = 0;
    for (const CSplitPoint* const split : splits) {
        const CSRect& splitRect = split->GetRect();
        if (splitRect.Left < rect.Left || rect.Right < splitRect.Right || isBehindBullet(split->GetPosition()))
            continue;
        const int gap = findGapAt(coverage, splitRect.Left - rect.Left, splitRect.Right - rect.Left);
        // The ramp starts below 0, so a cut without any white is not yet at its worst end. With a
        // text height of 20 and a factor of 2, white of 80 pixels or more gives the full 8 - 4 = 4
        // votes.
        int splitVotes = ToVotes(RisingQuality(gap, {-kernelHeight, 2 * factor * kernelHeight}), 8) - 4;
        // A single cut may meet a wide gap by chance, so its votes have to hold on a wider ramp.
        // In the same example it runs from 20 to 160, and white of 80 pixels keeps only a part of
        // the 4 votes.
        if (splits.Size() == 1 && splitVotes > 0)
            splitVotes = ToVotes(RisingQuality(gap, {kernelHeight, 4 * factor * kernelHeight}), splitVotes);
        votes += splitVotes;
    }
    return std::clamp(votes, -MaxVotesOfLine, MaxVotesOfLine);
}

// Rates text that fills only a part of the column, as it may be one column of a table.
int CTableOverColumn::rateNarrowParagraphs() const {
    const int width = column.GetRect().Width();
    int votes = 0;
    for (const Kst::CPtr<CObject>& object : column.GetObjects()) {
        const auto* const paragraph = Kst::TryCast<const CParagraphDocumentModelObject>(object);
        // In a column 400 wide, a paragraph up to 99 wide gives one vote for each of its lines,
        // and one of 201 or more gives none. Paragraphs that stick out of the table do not count.
        if (paragraph != nullptr && table.GetRect().IncludesRect(paragraph->GetRect()))
            votes += ToVotes(FallingQuality(paragraph->GetRect().Width(), {width / 4 - 1, width / 2 + 1}),
                paragraph->GetLines().Size());
    }
    return votes;
}

}

int RateColumnAgainstColumns(const CTextColumnDocumentModelObject& column,
    const CMultyColumnDocumentModelInstance& columnsPage, const IExtractedObjects& extractedObjects) {
    const Kst::CArray<Kst::CPtr<CObject>>& objects = column.GetObjects();
    int votes = 0;
    for (int i = 0; i < objects.Size(); i++) {
        // Paragraphs in a row are rated together, since one short paragraph could leave a column
        // with fewer than the two lines that CColumnsGap needs. The inner loop leaves i at the
        // last of them, and the outer one goes on behind it.
        if (objects[i]->GetType() == MOT_Paragraph) {
            const int first = i;
            while (i + 1 < objects.Size() && objects[i + 1]->GetType() == MOT_Paragraph)
                i++;
            votes -= rateColumnsInRows(columnsPage, objects[first]->GetTop(), objects[i]->GetBottom());
        } else if (objects[i]->GetType() == MOT_Table) {
            // A table that runs over three columns is rated three times, so its votes grow with
            // the number of columns it joins.
            for (const Kst::CPtr<CColumn>& otherColumn : columnsPage.GetColumns()) {
                if (OverlapHorizontally(otherColumn->GetRect(), objects[i]->GetRect()))
                    votes += CTableOverColumn(
                        Kst::ClassCast<const CTableDocumentModelObject>(objects[i]), *otherColumn, extractedObjects)
                                 .Rate();
            }
        }
    }
    return votes;
}

}
