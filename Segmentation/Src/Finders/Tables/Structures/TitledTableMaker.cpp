#include "Finders/Tables/Structures/TitledTableMaker.h"

#include "Finders/Tables/Quality/ComparisonTools.h"
#include "Finders/Tables/Quality/PrintBoldness.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <Histogram.h>
#include <RectTools.h>

namespace Folian {

namespace {

const Kst::rational MinRuleShare(9, 10);
const Kst::rational MinGap(4, 3); // in spaces
constexpr int MaxIndent = 2; // in line heights
constexpr int MaxRowsIndent = 4;
constexpr int MaxTextIndent = 4;
constexpr int MinPartedTexts = 2;
constexpr int MinSentenceSpaces = 2;
constexpr int MinBoldBegins = 2;
const Kst::rational MinBracketHeight(3, 2); // in heights of small letters

// Without a rule, in line heights:
constexpr int MaxTitleDistance = 3;
constexpr int MaxSingleName = 8;
// In heights of capitals:
const Kst::rational MinNamesGap(11, 10);
const Kst::rational MaxNamesGap(5, 2);
// Of the title, to the rows below it. One is enough:
const Kst::rational MinTitleHeight(5, 4);
constexpr double MinTitleBoldness = 1.15;

// Brackets reach higher and lower than capitals do, and don't count.
int measureTallestLetter(const CWordFragment& word) {
    if (word.GetRasterInfo() == nullptr)
        return word.GetRect().Height();
    int height = 0;
    for (const Kst::CPtr<CRasterComponent>& letter : word.GetRasterInfo()->GetComponents()) {
        const CSRect& rect = letter->GetRect();
        if (rect.Height() < 3 * rect.Width())
            height = std::max(height, rect.Height());
    }
    return height;
}

// The text of one height, from left to right.
struct CTextRow {
    CSRect Rect;
    Kst::CArray<const CWordFragment*> Fragments;
    Kst::CArray<CSRect> Words; // their places
    bool HasName = false;
    bool BeginsRow = true;
    bool IsWide = false; // runs across both columns
    bool IsBold = false; // begins in bold print, as the texts beside names do
    bool IsClosed = false; // ends with a bracket
    bool IsOpening = false; // begins with one
    bool IsBelowBracket = false; // and only begins a row for that
    bool IsPart = false; // of a declaration that stands in brackets over several rows
    int BracketsCount = 0; // with those in the lines above that go on here
    bool IsHead = false; // in the text beside a name, or below a line across both columns
};

// Narrow, and both higher and lower than letters.
bool isBracket(const CSRect& sign, const CSRect& kernel) {
    return MinBracketHeight * kernel.Height() <= sign.Height() && sign.Height() >= 3 * sign.Width() &&
        5 * (sign.Bottom - kernel.Bottom) >= kernel.Height() && 4 * (kernel.Top - sign.Top) >= kernel.Height();
}

class CTitledTable {
public:
    CTitledTable(const CTableStructuresGeneratorsCommonParams& allParams, const IExtractedObjects& extractedObjects)
        : params(allParams),
          extractedObjects(extractedObjects),
          tolerance(std::max(params.LineHeight / 8, 2)),
          lines(SelectTableLinesInRect(*params.Lines, params.Rect)) {}

    // Whether it is one, and where its cells are.
    bool Find() {
        if (!collectRows() || !(findRule() || isTitleAbove()) || !findEnd())
            return false;
        findTextsLeft();
        return textsLeft < params.Rect.Right && findCells() && namesRight > params.Rect.Left &&
            (rule != nullptr || (areNamesBesideTexts() && isTitleProminent()));
    }

    Kst::CPtr<CTableStructure> Make() { return Find() ? makeStructure() : nullptr; }

private:
    CTableStructuresGeneratorsCommonParams params;
    const IExtractedObjects& extractedObjects;
    const int tolerance; // of what begins or ends at one place
    Kst::CPtr<CLineFragments> lines;
    Kst::CArray<CTextRow> rows; // the first one is the title
    Kst::CPtr<CSplitPoint> rule;
    int textsLeft = INT_MAX;
    int minTextsGap = 0; // where the white before them is narrower, a text across both columns has a word there
    int namesRight = INT_MIN;

    static void addWords(const CLineFragment& line, CTextRow& row) {
        for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
            row.Fragments.Add(word.Ptr());
    }

    static void countBrackets(CTextRow& row) {
        int left = INT_MAX;
        int right = INT_MIN;
        for (const CWordFragment* word : row.Fragments) {
            if (word->GetRasterInfo() == nullptr)
                continue;
            for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents()) {
                const bool isFound = isBracket(component->GetRect(), row.Rect);
                row.BracketsCount += isFound;
                if (component->GetLeft() < left)
                    row.IsOpening = isFound;
                if (component->GetRight() >= right)
                    row.IsClosed = isFound;
                left = std::min<int>(left, component->GetLeft());
                right = std::max<int>(right, component->GetRight());
            }
        }
    }

    bool collectRows() {
        Kst::CArray<const CLineFragment*> byMiddle;
        for (const CLineFragment* line : *lines) {
            if (line->IsVertical() || line->IsInverted())
                return false;
            byMiddle.Add(line);
        }
        const auto getMiddle = [](const CLineFragment* line) {
            const CSRect kernel = line->CalculateRoughKernelRect();
            return kernel.Top + kernel.Bottom;
        };
        byMiddle.QuickSort([&](const CLineFragment* a, const CLineFragment* b) { return getMiddle(a) < getMiddle(b); });
        Kst::CArray<const CLineFragment*> marks;
        for (const CLineFragment* line : byMiddle) {
            const CSRect kernel = line->CalculateRoughKernelRect();
            if (2 * line->GetRect().Height() < params.LineHeight) {
                marks.Add(line);
                continue;
            }
            if (rows.IsEmpty() ||
                2 * GetCommonHeight(kernel, rows.Last().Rect) < std::min(kernel.Height(), rows.Last().Rect.Height()))
                rows.Add({kernel, {}, {}});
            rows.Last().Rect.UnionRect(kernel);
            addWords(*line, rows.Last());
        }
        // They may stand above the small letters.
        for (const CLineFragment* mark : marks) {
            const CSRect kernel = mark->CalculateRoughKernelRect();
            const auto row = std::ranges::find_if(rows, [&kernel](const CTextRow& other) {
                const int height = other.Rect.Height();
                return kernel.Bottom > other.Rect.Top - height / 2 && kernel.Top < other.Rect.Bottom + height / 4;
            });
            if (row != rows.end())
                addWords(*mark, *row);
        }
        for (CTextRow& row : rows) {
            row.Fragments.QuickSort(
                [](const CWordFragment* a, const CWordFragment* b) { return a->GetLeft() < b->GetLeft(); });
            for (const CWordFragment* word : row.Fragments)
                row.Words.Add(word->GetRect());
            countBrackets(row);
        }
        findParts();
        return rows.Size() > 1;
    }

    // It may stand alone, with no letters to compare it with.
    static bool beginsWithBracket(const CTextRow& row) {
        const CSRect& first = row.Words.First();
        return row.IsOpening || (row.Words.Size() == 1 && first.Height() > first.Width());
    }

    // Between a row that ends with a bracket and the next one that begins where it does, with the other bracket.
    void findParts() {
        for (int i = 1; i < rows.Size(); i++) {
            if (!rows[i].IsClosed || rows[i].BracketsCount != 1 || rows[i].IsPart)
                continue;
            const int left = rows[i].Words.First().Left;
            int end = i + 1;
            while (end < rows.Size() && rows[end].Words.First().Left > left + tolerance)
                end++;
            if (end == rows.Size() || rows[end].Words.First().Left < left - tolerance || !beginsWithBracket(rows[end]))
                continue;
            for (int part = i + 1; part < end; part++)
                rows[part].IsPart = true;
        }
    }

    bool findRule() {
        for (const Kst::CPtr<CSplitPoint>& cut : params.HorzSplitPoints) {
            if (rows[0].Rect.Bottom < cut->GetPosition() && cut->GetPosition() < rows[1].Rect.Top &&
                cut->CoversInterval(params.Rect.Left, params.Rect.Right, MinRuleShare, ExplicitKinds))
                rule = cut;
        }
        return rule != nullptr && 4 * rows[0].Rect.Width() <= 3 * params.Rect.Width() &&
            std::abs(rows[0].Rect.Left - params.Rect.Left) <= params.LineHeight;
    }

    // The usual height of the tallest letter in a word: that of a capital, or 0.
    static int measureLetters(const CTextRow* begin, const CTextRow* end) {
        Kst::CFastArray<int, 128> heights;
        for (const CTextRow* row = begin; row != end; row++) {
            for (const CWordFragment* word : row->Fragments)
                heights.Add(measureTallestLetter(*word));
        }
        RemoveIf(heights, [](int height) { return height == 0; });
        return heights.IsEmpty() ? 0 : SelectQuantile(heights, Kst::rational(1, 2));
    }

    int measureTitleLetters() const { return measureLetters(rows.begin(), rows.begin() + 1); }
    int measureRowLetters() const { return measureLetters(rows.begin() + 1, rows.end()); }

    // Without white that could part columns.
    bool isOneText(const CTextRow& row) const {
        const Kst::rational maxGap = MinNamesGap * measureLetters(&row, &row + 1);
        for (int i = 1; i < row.Words.Size(); i++) {
            if (row.Words[i].Left - row.Words[i - 1].Right > maxGap)
                return false;
        }
        return true;
    }

    // Without a rule: a line of its own, below which the rows are indented.
    bool isTitleAbove() const {
        const CTextRow& title = rows[0];
        if (!isOneText(title))
            return false;
        const int distance = rows[1].Rect.Top - title.Rect.Bottom;
        return title.Rect.Left - params.Rect.Left <= params.LineHeight && distance >= params.LineHeight &&
            distance <= MaxTitleDistance * params.LineHeight && title.Rect.Height() >= rows[1].Rect.Height();
    }

    bool isTitleProminent() const {
        if (measureTitleLetters() >= MinTitleHeight * measureRowLetters())
            return true;
        Kst::CArray<const CWordFragment*> titleWords;
        Kst::CArray<const CWordFragment*> rowWords;
        for (const CLineFragment* line : *lines) {
            const CSRect kernel = line->CalculateRoughKernelRect();
            const bool isTitle = rows[0].Rect.IncludesRect(kernel);
            if (!isTitle && !rows[1].Rect.IncludesRect(kernel))
                continue;
            for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
                (isTitle ? titleWords : rowWords).Add(word.Ptr());
        }
        const double boldness = MeasureBoldness(extractedObjects, rowWords);
        return boldness > 0 && MeasureBoldness(extractedObjects, titleWords) >= MinTitleBoldness * boldness;
    }

    // The rows end before the first one that begins where the title does, but for a remark right below the rule.
    bool findEnd() {
        const auto isIndented = [this](int row) {
            return row < rows.Size() && rows[row].Words.First().Left >= rows[0].Rect.Left + params.LineHeight / 5;
        };
        const int begin = rule != nullptr && !isIndented(1) && isOneText(rows[1]) ? 2 : 1;
        int end = begin;
        while (isIndented(end))
            end++;
        if (end == begin)
            return false;
        if (end < rows.Size()) {
            params.Rect.Bottom = static_cast<short>((rows[end - 1].Rect.Bottom + rows[end].Rect.Top) / 2);
            rows.SetSize(end);
            lines = SelectTableLinesInRect(*params.Lines, params.Rect);
        }
        return std::ranges::none_of(params.HorzSplitPoints, [this](const auto& cut) {
            return cut != rule && cut->GetPosition() > params.Rect.Top && cut->GetPosition() < params.Rect.Bottom &&
                cut->CoversInterval(params.Rect.Left, params.Rect.Right, MinRuleShare, ExplicitKinds);
        });
    }

    // The usual white between two words of a row, but for those that a cut at the position would part.
    int measureSpace(int position) const {
        Kst::CFastArray<int, 128> spaces;
        for (int i = 1; i < rows.Size(); i++) {
            const Kst::CArray<CSRect>& words = rows[i].Words;
            for (int j = 1; j < words.Size(); j++) {
                if (words[j].Left > words[j - 1].Right && std::abs(words[j].Left - position) > tolerance)
                    spaces.Add(words[j].Left - words[j - 1].Right);
            }
        }
        return spaces.IsEmpty() ? params.LineHeight / 3 : SelectQuantile(spaces, Kst::rational(1, 2));
    }

    // The place at which most texts begin, with clear white before them.
    void findTextsLeft() {
        Kst::CFastArray<int, 64> positions;
        for (int i = 1; i < rows.Size(); i++) {
            if (rows[i].IsPart)
                continue;
            for (const CSRect& word : rows[i].Words) {
                if (std::ranges::none_of(
                        positions, [&](int position) { return std::abs(position - word.Left) <= tolerance / 2; }))
                    positions.Add(word.Left);
            }
        }
        int maxCount = 0;
        int maxGap = 0;
        for (const int position : positions) {
            const int minGap = std::min(2 * params.LineHeight / 3, (MinGap * measureSpace(position)).Round());
            int count = 0;
            int namesCount = 0;
            int spacesCount = 0;
            int gap = INT_MAX;
            for (int i = 1; i < rows.Size(); i++) {
                const int index = findWordAt(rows[i], position);
                if (index == -1 || rows[i].IsPart)
                    continue;
                const int rowGap = index == 0 ? INT_MAX : rows[i].Words[index].Left - rows[i].Words[index - 1].Right;
                if (rowGap < minGap) {
                    spacesCount++;
                    continue;
                }
                count++;
                namesCount += index != 0;
                gap = std::min(gap, rowGap);
            }
            if (namesCount == 0 || namesCount < spacesCount || count < maxCount || (count == maxCount && gap <= maxGap))
                continue;
            maxCount = count;
            maxGap = gap;
            textsLeft = position;
            minTextsGap = minGap;
        }
    }

    int findWordAt(const CTextRow& row, int position) const {
        for (int i = 0; i < row.Words.Size(); i++) {
            if (std::abs(row.Words[i].Left - position) <= tolerance)
                return i;
        }
        return -1;
    }

    // The index of its first word, or -1.
    int findText(const CTextRow& row) const {
        const int index = findWordAt(row, textsLeft);
        return index > 0 && row.Words[index].Left - row.Words[index - 1].Right < minTextsGap ? -1 : index;
    }

    // Names stand close to their texts. What stands alone and ends before them runs across both columns.
    int findNamesEnd() const {
        int end = INT_MIN;
        for (int i = 1; i < rows.Size(); i++) {
            const int index = findText(rows[i]);
            if (index > 0)
                end = std::max<int>(end, rows[i].Words[index - 1].Right);
        }
        return end;
    }

    // Where the texts beside names begin in bold print and go on in light one.
    void findBoldBegins() {
        const auto measure = [this](const CTextRow& row, int index) {
            const Kst::CArray<const CWordFragment*> word = {row.Fragments[index]};
            return MeasureBoldness(extractedObjects, word);
        };
        Kst::CArray<double> begins;
        Kst::CArray<double> ends;
        for (int i = 1; i < rows.Size(); i++) {
            const int index = findText(rows[i]);
            if (index <= 0 || index + 1 == rows[i].Words.Size())
                continue;
            begins.Add(measure(rows[i], index));
            ends.Add(measure(rows[i], rows[i].Words.Size() - 1));
        }
        if (begins.Size() < MinBoldBegins)
            return;
        begins.QuickSort();
        ends.QuickSort();
        const double bold = begins[begins.Size() / 2];
        const double light = ends[ends.Size() / 2];
        if (bold < MinTitleBoldness * light)
            return;
        for (int i = 1; i < rows.Size(); i++) {
            const int index = findText(rows[i]);
            rows[i].IsBold = index == 0 && 2 * measure(rows[i], index) >= bold + light;
        }
    }

    bool findCells() {
        int left = INT_MAX;
        int wideCount = 0;
        const int namesEnd = findNamesEnd();
        findBoldBegins();
        for (int i = 1; i < rows.Size(); i++) {
            CTextRow& row = rows[i];
            left = std::min<int>(left, row.Words.First().Left);
            int nameRight = INT_MIN;
            for (const CSRect& word : row.Words) {
                if (word.Left < textsLeft - tolerance)
                    nameRight = std::max<int>(nameRight, word.Right);
            }
            row.HasName = nameRight != INT_MIN;
            const int right = row.Words.Last().Right;
            row.IsWide = row.HasName &&
                (nameRight >= textsLeft ||
                    (findText(row) == -1 && (right > textsLeft || right < namesEnd - params.LineHeight / 2)));
            wideCount += row.IsWide;
            if (row.HasName && !row.IsWide)
                namesRight = std::max(namesRight, nameRight);
            if (!row.HasName && row.Words.First().Left > textsLeft + MaxTextIndent * params.LineHeight)
                return false;
            const bool mayGoOn = i > 1 && row.IsWide == rows[i - 1].IsWide && (!row.HasName || row.IsWide);
            row.BeginsRow = !mayGoOn || !doesTextGoOn(rows[i - 1], row);
            row.IsBelowBracket = mayGoOn && row.BeginsRow && !row.IsBold && !hasRoom(rows[i - 1], row);
            if (!row.BeginsRow)
                row.BracketsCount += rows[i - 1].BracketsCount;
            row.IsHead =
                !row.IsWide && (row.HasName || i == 1 || rows[i - 1].IsWide || (!row.BeginsRow && rows[i - 1].IsHead));
        }
        partTextsFromNames();
        return wideCount < rows.Size() - 1 && left - rows[0].Rect.Left <= MaxRowsIndent * params.LineHeight;
    }

    // Nearly all end at one place, and the white behind them is wider than the spaces of any print.
    bool areNamesBesideTexts() const {
        int count = 0;
        int endedCount = 0;
        int wideCount = 0;
        int left = INT_MAX;
        int minWidth = INT_MAX;
        for (int i = 1; i < rows.Size(); i++) {
            const CTextRow& row = rows[i];
            wideCount += row.IsWide;
            if (!row.HasName || row.IsWide)
                continue;
            int right = 0;
            for (const CSRect& word : row.Words) {
                if (word.Left < textsLeft - tolerance)
                    right = std::max<int>(right, word.Right);
            }
            count++;
            endedCount += namesRight - right <= tolerance;
            left = std::min<int>(left, row.Words.First().Left);
            minWidth = std::min(minWidth, right - row.Words.First().Left);
        }
        const int gap = textsLeft - namesRight;
        const int letterHeight = measureRowLetters();
        return 10 * endedCount >= 9 * count && 2 * wideCount <= count && minWidth >= letterHeight &&
            left - rows[0].Rect.Left <= MaxRowsIndent * params.LineHeight && gap >= MinNamesGap * letterHeight &&
            gap <= MaxNamesGap * letterHeight &&
            (count > 1 || (rows.Size() <= 3 && minWidth <= MaxSingleName * params.LineHeight && !isSentence(gap)));
    }

    // Whether the other words of the rows stand about as far apart as name and text do.
    bool isSentence(int gap) const {
        int spacesCount = 0;
        for (int i = 1; i < rows.Size(); i++) {
            const Kst::CArray<CSRect>& words = rows[i].Words;
            for (int j = 1; j < words.Size(); j++) {
                if (std::abs(words[j].Left - textsLeft) <= tolerance)
                    continue;
                if (gap >= MinGap * (words[j].Left - words[j - 1].Right))
                    return false;
                spacesCount++;
            }
        }
        return spacesCount >= MinSentenceSpaces;
    }

    // Below a full line, or indented, or as a bracket alone or the sign that closes indented lines.
    bool doesTextGoOn(const CTextRow& above, const CTextRow& row) const {
        const int indent =
            (row.IsWide ? rows[0].Rect.Left + MaxIndent * params.LineHeight : textsLeft) + params.LineHeight / 4;
        if (row.Words.First().Left >= indent ||
            ((row.Rect.Height() >= 3 * row.Rect.Width() || (above.Words.First().Left >= indent && !above.HasName)) &&
                2 * row.Rect.Width() <= params.LineHeight))
            return true;
        if (above.IsHead && above.IsClosed && !row.IsOpening && row.Words.Size() > 1)
            return false;
        if (row.IsBold && !row.IsWide && above.BracketsCount > 0 && above.BracketsCount % 2 == 0)
            return false;
        return !hasRoom(above, row);
    }

    bool hasRoom(const CTextRow& above, const CTextRow& row) const {
        return getTextsRight() - above.Rect.Right > row.Words.First().Width() + params.LineHeight;
    }

    // As far as the rule goes, or the words of the page.
    int getTextsRight() const {
        if (rule != nullptr)
            return rule->GetPartsRect(ExplicitKinds).Right;
        int right = params.Rect.Right;
        for (const CWordFragment* word : extractedObjects.GetWordFragments())
            right = std::max<int>(right, word->GetRight());
        return right;
    }

    // Where most names have a text below them in a row of its own, the last line below the others is one too.
    // Where none surely has one, and a text of several lines ends otherwise, brackets end none.
    void partTextsFromNames() {
        int count = 0;
        int partedCount = 0;
        bool isSure = false;
        bool endsOtherwise = false;
        Kst::CFastArray<int, 32> lastLines;
        for (int i = 1; i < rows.Size();) {
            int end = i + 1;
            bool isParted = false;
            for (; end < rows.Size() && !rows[end].HasName; end++) {
                isParted = isParted || rows[end].BeginsRow;
                isSure = isSure || (rows[end].BeginsRow && !rows[end].IsBelowBracket);
            }
            if (rows[i].HasName && !rows[i].IsWide) {
                count++;
                partedCount += isParted;
                if (!isParted && end - i > 1) {
                    if (!rows[end - 1].IsClosed)
                        lastLines.Add(end - 1);
                    endsOtherwise = endsOtherwise || !rows[end - 1].IsClosed;
                }
            }
            i = end;
        }
        if (!isSure && endsOtherwise) {
            for (CTextRow& row : rows)
                row.BeginsRow = row.BeginsRow && !row.IsBelowBracket;
            return;
        }
        if (partedCount < MinPartedTexts || 2 * partedCount < count)
            return;
        for (const int i : lastLines)
            rows[i].BeginsRow = true;
    }

    Kst::CPtr<CTableStructure> makeStructure() const {
        CSplitPoints rowCuts;
        if (rule != nullptr)
            rowCuts.Add(rule);
        for (int i = rule == nullptr ? 1 : 2; i < rows.Size(); i++) {
            if (!rows[i].BeginsRow)
                continue;
            const auto [top, bottom] = std::minmax({+rows[i - 1].Rect.Bottom, +rows[i].Rect.Top});
            rowCuts.Add(
                MakeWhiteSplitPoint(false, {params.Rect.Left, top, params.Rect.Right, std::max(top + 1, bottom)}));
        }
        // Lines may reach over the area.
        if (std::ranges::any_of(rowCuts, [this](const auto& cut) {
                return cut->GetPosition() <= params.Rect.Top || cut->GetPosition() >= params.Rect.Bottom;
            }))
            return nullptr;
        CSplitPoints columnCuts;
        columnCuts.Add(MakeWhiteSplitPoint(true,
            {std::min(namesRight, textsLeft - 1), rowCuts.First()->GetPosition(), textsLeft, params.Rect.Bottom}));

        const Kst::CPtr<CTableStructure> result = MakeTableStructureOfLines(
            params, splitLines(columnCuts.First()->GetPosition()), TSM_GeneralModel, {}, rowCuts, columnCuts);
        for (int i = 0; i < rows.Size(); i++) {
            if (i == 0 || rows[i].IsWide)
                mergeRow(rows[i], *result);
        }
        result->RemoveRedundantSplits();
        result->UpdateGrid();
        return result;
    }

    // But for those across both columns.
    Kst::CPtr<CLineFragments> splitLines(int position) const {
        const Kst::CPtr<CLineFragments> result = new CLineFragments;
        for (CLineFragment* line : *lines) {
            const CSRect kernel = line->CalculateRoughKernelRect();
            const bool isWhole = std::ranges::any_of(rows, [&](const CTextRow& row) {
                return (&row == &rows.First() || row.IsWide) && OverlapVertically(row.Rect, kernel) &&
                    row.Rect.IncludesRect(kernel);
            });
            if (isWhole || line->GetLeft() >= position || line->GetRight() <= position) {
                result->AddObject(line);
                continue;
            }
            Kst::CPtr<CLineFragment> left;
            Kst::CPtr<CLineFragment> right;
            line->SplitAtPosition(position, left, right);
            for (const Kst::CPtr<CLineFragment>& part : {left, right}) {
                if (part != nullptr)
                    result->AddObject(part.Ptr());
            }
        }
        return result;
    }

    static void mergeRow(const CTextRow& row, CTableStructure& structure) {
        const int middle = (row.Rect.Top + row.Rect.Bottom) / 2;
        CSRect merged;
        ForEachCell(structure, [&](const CTableCell& cell) {
            if (cell.GetTop() <= middle && middle < cell.GetBottom())
                merged.UnionRect(cell.GetRect());
        });
        if (!merged.IsEmpty())
            structure.GetCellsForChange().MergeCells(merged);
    }
};

}

Kst::CPtr<CTableStructure> MakeTitledTableStructure(const CTableStructuresGeneratorsCommonParams& params) {
    return params.LineHeight < 1 ? nullptr : CTitledTable(params, *params.PageObjects->GetExtractedObjects()).Make();
}

bool HasProminentTitle(
    const CSRect& rect, CLineFragments& lines, int lineHeight, const IExtractedObjects& extractedObjects) {
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = rect;
    params.Lines = &lines;
    params.LineHeight = lineHeight;
    return lineHeight >= 1 && CTitledTable(params, extractedObjects).Find();
}

}
