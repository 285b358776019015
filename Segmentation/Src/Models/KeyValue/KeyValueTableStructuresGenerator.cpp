/*
 * Turns a form area of two columns into table structures, with the rows divided by the text of the
 * key column. The constructor brings the candidate row splits into their final order; later steps
 * refer to them by index, so the list must not change afterwards. Generate sets a header row
 * apart, gathers key lines into runs and runs into rows, then picks splits between these rows.
 * Drawn rules between all rows settle the division; otherwise colons divide the rows further, and
 * a second structure cut at the widest gaps may follow.
 */
#include "Models/KeyValue/KeyValueTableStructuresGenerator.h"

#include "Models/KeyValue/KeyCells.h"
#include "Objects/Tables/SplitPointsMerging.h"
#include "Objects/Text/LineTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Rounding.h>
#include <XTools.h>

namespace Folian {

namespace {

const Kst::rational MinInsideShare(4, 5); // of a line that lies in a rectangle
const Kst::rational MinExplicitShare(2, 3); // of a drawn split

// White between two lines of one key, in line heights.
const Kst::rational MaxGapInKey(7, 8);
const Kst::rational MaxGapInCjkKey(11, 10);
const Kst::rational MaxGapInDigitalKey(3, 10); // lines of such pages reach up and down beyond their letters
const Kst::rational GapFactorWithoutValue(12, 10); // the next line has no value of its own

// Enters only the two ends of the line; a running sum later spreads the weight over the rows from
// Top up to, but not including, Bottom. The profile therefore needs one element more than the
// height it covers.
void mark(Kst::CArray<int>& profile, const CSRect& line, int top, int weight) {
    profile[line.Top - top] += weight;
    profile[line.Bottom - top] -= weight;
}

// The added 1 keeps the weight positive even for a line of no width, so every marked row differs
// from zero. A width of 100 and a quality of 512 give 100 + 1 + 150 = 251.
int getWeight(const CLineFragment& line) {
    const int width = line.GetRect().Width();
    return width + 1 + DivideRounded(3LL * width * line.GetTextQuality().GetValue(), 1024);
}

// Whether the type is of one size: the larger of two kernels is at most 14 tenths of the smaller one.
bool areOfSimilarHeight(int a, int b) {
    // A height below 1 means that there is no kernel to compare, which counts as similar. Heights
    // 10 and 14 still match (140 <= 140), 10 and 15 do not (150 > 140).
    return a < 1 || b < 1 || 10 * std::max(a, b) <= 14 * std::min(a, b);
}

// Calculates the widest white between two lines of one key.
Kst::rational getMaxGapInKey(const Scrivo::IPageObjects& pageObjects, int lineHeight) {
    const Scrivo::IPageInfo& pageInfo = *pageObjects.GetPageInfo();
    // This is tested before the language, so a digital page without letter rectangles gets the
    // narrow limit even if its text is CJK.
    const bool isLoose = IsDigitalPage(pageInfo) && !HasLetterRects(pageObjects.GetTextLayer());
    const Kst::rational& gap = isLoose                  ? MaxGapInDigitalKey
        : IsCjkLanguageKind(pageInfo.GetLanguageKind()) ? MaxGapInCjkKey
                                                        : MaxGapInKey;
    // With a line height of 40 the limits are 36 by default, 45 for CJK text and 13 for loose
    // digital lines.
    return gap * lineHeight + 1;
}

}

// The initializer of maxGapInKey reads the member lineHeight, so lineHeight has to stay declared
// before it in the class.
CKeyValueTableStructuresGenerator::CKeyValueTableStructuresGenerator(
    Scrivo::IPageObjects* pageObjects, const CKeyValueTableArea& area)
    : pageObjects(pageObjects),
      resolution(pageObjects->GetExtractedObjects()->GetResolution()),
      rect(area.Rect),
      lines(area.Lines),
      lineHeight(area.LineHeight),
      maxGapInKey(getMaxGapInKey(*pageObjects, lineHeight)),
      leftBorder(area.Left),
      rightBorder(area.Right),
      keyValueSplit(area.KeyValueSplit),
      rowSplits(area.HorzSplitPoints) {
    Kst::Check(lines != nullptr && keyValueSplit != nullptr);
    // The order by position matters below: hasHeaderRow takes the first split as the lower edge of
    // the first row, and createStructureForRows walks the list from its end. The borders are taken
    // out last, so that they are not mistaken for row splits.
    MergeCloseSplitPoints(rowSplits, 0, SKM_Any);
    SortSplitPointsByPosition(rowSplits);
    ExtractHorzBorderSplitPoints(rect, lineHeight, rowSplits, topBorder, bottomBorder);
}

CKeyValueTableStructuresGenerator::~CKeyValueTableStructuresGenerator() = default;

Kst::CArray<Kst::CPtr<CTableStructure>> CKeyValueTableStructuresGenerator::Generate(bool withAlternative) const {
    const int headerRowsCount = hasHeaderRow();
    CSRect body = rect;
    // The count is 0 or 1, as it comes from a bool. With a header, the body starts at the first
    // split, and the header line cannot become a key.
    if (headerRowsCount > 0)
        body.Top = static_cast<short>(rowSplits[headerRowsCount - 1]->GetPosition());
    const CRows rows = findKeyRows(body);
    // Without key text there is nothing to divide by, so the body stays one row, below the header
    // if there is one.
    if (rows.IsEmpty())
        return {createStructure(headerRowsCount, {})};
    if (const Kst::CPtr<CTableStructure> structure = createExplicitStructure(headerRowsCount, body.Top, rows))
        return {structure};

    CRows entries;
    for (const CSRect& row : rows)
        splitRowByColons(row, entries);
    // Only this structure uses the entries cut at colons. The alternative below starts again from
    // the uncut rows.
    CStructures structures{createStructureForRows(headerRowsCount, entries)};
    const CTableCell& firstKey = GetFirstKeyCell(*structures[0]);
    // The first key cell is empty when a split above the first key has cut off a value standing
    // higher. Both the text and the kernels must be missing, so a key without recognized text does
    // not call for an alternative.
    if (withAlternative && !HasText(firstKey) && firstKey.GetKernelRect().IsEmpty()) {
        if (const Kst::CPtr<CTableStructure> alternative = createStructureOfWidestGaps(headerRowsCount, rows))
            structures.Add(alternative);
    }
    return structures;
}

CSRect CKeyValueTableStructuresGenerator::getKeysRect(int top, int bottom) const {
    return CSRect(rect.Left, top, keyValueSplit->GetLeft(), bottom);
}

CSRect CKeyValueTableStructuresGenerator::getValuesRect(int top, int bottom) const {
    return CSRect(keyValueSplit->GetRight(), top, rect.Right, bottom);
}

Kst::CArray<const CLineFragment*> CKeyValueTableStructuresGenerator::getLinesMostlyInside(const CSRect& area) const {
    auto found = lines->FindInRect(area);
    Kst::CArray<const CLineFragment*> result;
    for (const CLineFragment* line : found) {
        // A line of 100 by 20 has an area of 2000 and needs at least 1600 of it inside. This keeps
        // lines that stick out a little and drops those that merely touch the area.
        if (IntersectRects(line->GetRect(), area).Area() >= MinInsideShare * line->GetRect().Area())
            result.Add(line);
    }
    return result;
}

CSRect CKeyValueTableStructuresGenerator::getTextRect(const CSRect& area) const {
    return UniteRects(getLinesMostlyInside(area));
}

bool CKeyValueTableStructuresGenerator::isExplicit(const CSplitPoint& split) const {
    // The drawn part must exceed the share: of a split 900 wide, more than 600 must be drawn.
    return GetSplitPointLengthByKinds(split, ExplicitKinds) > MinExplicitShare * split.GetRect().Width();
}

// The range includes from but not to. The topmost match wins, and -1 means that there is none.
int CKeyValueTableStructuresGenerator::findExplicitSplit(int from, int to) const {
    for (int i = 0; i < rowSplits.Size(); i++) {
        const int position = rowSplits[i]->GetPosition();
        if (from <= position && position < to && isExplicit(*rowSplits[i]))
            return i;
    }
    return -1;
}

// Whether a line stands above each column, set off by a rule, by much white, or to the right of what follows.
bool CKeyValueTableStructuresGenerator::hasHeaderRow() const {
    if (rowSplits.IsEmpty())
        return false;
    const CSplitPoint& first = *rowSplits[0];
    const int bottom = first.GetPosition();
    const Kst::CArray<const CLineFragment*> keyLines = getLinesMostlyInside(getKeysRect(rect.Top, bottom));
    const Kst::CArray<const CLineFragment*> valueLines = getLinesMostlyInside(getValuesRect(rect.Top, bottom));
    // A header has exactly one line in each column; a second line on either side already makes it
    // an ordinary row.
    if (keyLines.Size() != 1 || valueLines.Size() != 1)
        return false;
    if (isExplicit(first) || first.GetRect().Height() > 2 * lineHeight)
        return true;

    // With neither a rule nor much white, the indent decides: a title must start more than two and
    // a half line heights to the right of the next row's text in the same column. For a line
    // height of 30 that is more than 75. An empty cell in the next row proves nothing and is
    // passed over.
    const int nextBottom = rowSplits.Size() > 1 ? rowSplits[1]->GetPosition() : rect.Bottom;
    const CSRect nextKey = getTextRect(getKeysRect(bottom, nextBottom));
    const CSRect nextValue = getTextRect(getValuesRect(bottom, nextBottom));
    const int minIndent = 5 * lineHeight / 2;
    return (!nextKey.IsEmpty() && keyLines[0]->GetLeft() > nextKey.Left + minIndent) ||
        (!nextValue.IsEmpty() && valueLines[0]->GetLeft() > nextValue.Left + minIndent);
}

Kst::CArray<CKeyValueTableStructuresGenerator::CKeyRun> CKeyValueTableStructuresGenerator::findKeyRuns(
    const CSRect& body) const {
    Kst::CArray<int> text;
    Kst::CArray<int> kernels;
    text.SetSize(body.Height() + 1);
    kernels.SetSize(body.Height() + 1);
    auto keyLines = lines->FindInRect(getKeysRect(body.Top, body.Bottom));
    for (const CLineFragment* line : keyLines) {
        // This also keeps the indices in mark within the profiles. The test is against the body,
        // not the key column, so a line is not rejected for reaching across the split.
        if (!body.IncludesRect(line->GetRect()))
            continue;
        const int weight = getWeight(*line);
        mark(text, line->GetRect(), body.Top, weight);
        mark(kernels, line->CalculateRoughKernelRect(), body.Top, weight);
    }
    // The sums turn the marks into weights per row. Lines at 10 to 30 and 25 to 50 with weights
    // 100 and 80 give 100, then 180 from 25, then 80 from 30: one run from 10 to 50. Lines that
    // just touch also share a run, since no zero row lies between them.
    AccumulateInPlace(text.begin(), 0, text.Size());
    AccumulateInPlace(kernels.begin(), 0, kernels.Size());

    Kst::CArray<CShortInterval> intervals;
    FindNonZeroRuns(text.begin(), 0, body.Height(), intervals);
    Kst::CArray<CKeyRun> runs;
    for (const CShortInterval& interval : intervals) {
        // The height spans from the first kernel row to the last one, including any white between
        // them. It is held at 0 when the run has no kernels.
        const int kernelTop = FindFirstNotLess(kernels.begin(), interval.Begin, interval.End, 1);
        const int kernelBottom = FindLastNotLess(kernels.begin(), interval.Begin, interval.End, 1) + 1;
        const int top = body.Top + interval.Begin;
        const int bottom = body.Top + interval.End;
        runs.Add({top, bottom, std::max(kernelBottom - kernelTop, 0), !getLinesOfValue(top, bottom).IsEmpty()});
    }
    return runs;
}

Kst::CArray<const CLineFragment*> CKeyValueTableStructuresGenerator::getLinesOfValue(int top, int bottom) const {
    // Only lines that start right of the middle of the split are values. With a split from 200 to
    // 240, a line starting at 220 is still taken for a key that runs across.
    const int middle = (keyValueSplit->GetLeft() + keyValueSplit->GetRight()) / 2;
    Kst::CArray<const CLineFragment*> stripLines;
    lines->GetObjectsInHorzStrip(top, bottom, stripLines);
    RemoveIf(stripLines, [middle](const CLineFragment* line) { return line->GetLeft() <= middle; });
    return stripLines;
}

bool CKeyValueTableStructuresGenerator::belongTogether(const CKeyRun& run, const CKeyRun& next) const {
    // A key often wraps below the line that has the value, so such a pair gets a fifth more room:
    // a limit of 36 grows to 43.2, and a gap of 43 still joins.
    const Kst::rational maxGap = maxGapInKey * (run.HasValue && !next.HasValue ? GapFactorWithoutValue : 1);
    // A heading in large type may stand over a key, but not in one.
    const CKeyRun& taller = run.KernelHeight > next.KernelHeight ? run : next;
    return next.Top - run.Bottom <= maxGap &&
        (taller.HasValue || areOfSimilarHeight(run.KernelHeight, next.KernelHeight));
}

CKeyValueTableStructuresGenerator::CRows CKeyValueTableStructuresGenerator::findKeyRows(const CSRect& body) const {
    const Kst::CArray<CKeyRun> runs = findKeyRuns(body);
    CRows rows;
    int nextRule = -1;
    for (int i = 0; i < runs.Size(); i++) {
        const CKeyRun& run = runs[i];
        // The rule is looked up once, when a row begins, as the first one at or below its top. If
        // its top is at 150, a run starting at 160 opens a new row however small the gap is. The
        // first run always takes the other branch, so rows.Last() exists here.
        const bool isBeforeRule = nextRule == -1 || run.Top <= rowSplits[nextRule]->GetTop();
        if (i > 0 && isBeforeRule && belongTogether(runs[i - 1], run)) {
            rows.Last().Bottom = static_cast<short>(run.Bottom);
        } else {
            rows.Add(getKeysRect(run.Top, run.Bottom));
            nextRule = findExplicitSplit(run.Top, body.Bottom);
        }
    }
    return rows;
}

// Splits a row into entries: every line that ends with a colon ends a key.
void CKeyValueTableStructuresGenerator::splitRowByColons(const CSRect& row, CRows& entries) const {
    auto found = lines->FindInRect(row);
    Kst::CArray<const CLineFragment*> rowLines;
    for (const CLineFragment* line : found) {
        if (row.IncludesRect(line->GetRect()))
            rowLines.Add(line);
    }
    // FindTextRowEnd groups neighbours in the list, so the lines must be sorted first. In a group,
    // only the rightmost line is asked for the colon.
    SortRectObjectsByPosition(rowLines, true);

    int top = row.Top;
    for (int first = 0, next = 0; first < rowLines.Size(); first = next) {
        next = FindTextRowEnd(rowLines, first);
        if (!LineEndsWithColon(*GetRightmostLine(rowLines, first, next - first)))
            continue;
        int bottom = 0;
        for (int i = first; i < next; i++)
            bottom = std::max(bottom, rowLines[i]->GetBottom());
        entries.Add(CSRect(row.Left, top, row.Right, bottom));
        // The next entry starts at the next line, leaving out the white between. Lines at 100 to
        // 130 with a colon, 140 to 170 without and 190 to 220 with one give entries 100 to 130 and
        // 140 to 220. After a colon at the end, top equals the row's bottom and no rest is added.
        top = next < rowLines.Size() ? rowLines[next]->GetTop() : row.Bottom;
    }
    if (top < row.Bottom)
        entries.Add(CSRect(row.Left, top, row.Right, row.Bottom));
}

Kst::CPtr<CTableStructure> CKeyValueTableStructuresGenerator::createStructure(
    int headerRowsCount, const Kst::CDynamicBitSet& splits) const {
    CSplitPoints rows;
    for (int i = 0; i < rowSplits.Size(); i++) {
        // The split below the header is added here, so callers need not include it. Without a
        // header the index is -1 and matches nothing.
        if (i == headerRowsCount - 1 || splits.Has(i))
            rows.Add(rowSplits[i]);
    }
    const Kst::CPtr<CTableStructure> structure =
        new CTableStructure(rect, lineHeight, TSM_KeyValueTableModel, lines, nullptr, {}, {}, resolution);
    structure->SetHeader(THM_UnModeled, 0, headerRowsCount, 0, 0);
    structure->SetGrid(Kst::CPtrOwner<CTableGridStructure>(new CTableGridStructure(
        leftBorder.Ptr(), topBorder.Ptr(), rightBorder.Ptr(), bottomBorder.Ptr(), rows, {keyValueSplit})));
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    return structure;
}

// Creates the structure with these rows. Each is divided from what stands above it by the last split there.
Kst::CPtr<CTableStructure> CKeyValueTableStructuresGenerator::createStructureForRows(
    int headerRowsCount, const CRows& rows) const {
    Kst::CDynamicBitSet splits;
    int split = rowSplits.Size() - 1;
    for (int i = rows.Size() - 1; i >= 0; i--) {
        // With splits at 100, 150 and 200 and rows starting at 120 and 210, the lower row takes
        // 200 and the upper one 100; 150 is left out. Rows with no split between them find the
        // same one and stay together. The first row gets a split above it too, which may leave a
        // value there without a key.
        while (split >= headerRowsCount && rowSplits[split]->GetPosition() >= rows[i].Top)
            split--;
        if (split >= headerRowsCount)
            splits.Include(split);
    }
    return createStructure(headerRowsCount, splits);
}

// Cuts the rows at their rules. Null unless there is a rule between all rows.
Kst::CPtr<CTableStructure> CKeyValueTableStructuresGenerator::createExplicitStructure(
    int headerRowsCount, int bodyTop, const CRows& rows) const {
    if (rows.Size() < 2)
        return nullptr;
    Kst::CDynamicBitSet splits;
    // The search starts one below the body's top to pass over the header's own split. A rule above
    // the first key is welcome but not required, unlike those between rows.
    if (const int split = findExplicitSplit(bodyTop + 1, rows[0].Top); split != -1)
        splits.Include(split);
    for (int i = 1; i < rows.Size(); i++) {
        const int split = findExplicitSplit(rows[i - 1].Bottom, rows[i].Top);
        if (split == -1)
            return nullptr;
        splits.Include(split);
    }
    return createStructure(headerRowsCount, splits);
}

// Cuts the rows at the widest gaps between them. Null when there is no split between two rows.
Kst::CPtr<CTableStructure> CKeyValueTableStructuresGenerator::createStructureOfWidestGaps(
    int headerRowsCount, const CRows& rows) const {
    Kst::CDynamicBitSet splits;
    // The loop starts with the second row, so nothing is cut above the first key, and a value
    // standing higher joins that key's row. Among splits of equal height the upper one stays.
    for (int i = 1; i < rows.Size(); i++) {
        int widest = -1;
        for (int j = 0; j < rowSplits.Size(); j++) {
            const int position = rowSplits[j]->GetPosition();
            if (rows[i - 1].Bottom <= position && position < rows[i].Top &&
                (widest == -1 || rowSplits[j]->GetRect().Height() > rowSplits[widest]->GetRect().Height()))
                widest = j;
        }
        if (widest == -1)
            return nullptr;
        splits.Include(widest);
    }
    return createStructure(headerRowsCount, splits);
}

}
