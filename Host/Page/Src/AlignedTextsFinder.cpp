#include "AlignedTextsFinder.h"

#include <algorithm>
#include <climits>
#include <tuple>
#include <utility>

namespace Folian {

namespace {

// Text heights.
constexpr int MaxRowsDistance = 6;
constexpr int MaxGap = 8; // wider white does not show that a column begins
constexpr int FullLength = 8; // for the best quality

constexpr int MinPlainRows = 8; // that have no wider white than other lines
constexpr int MinIsolatedRows = 3; // the same where no text goes on above or below
constexpr int MinWordsOfSentence = 4;

void extend(CShortInterval& range, int value) {
    range = {std::min<int>(range.Begin, value), std::max<int>(range.End, value)};
}

}

// What the rows with a gap say.
struct CAlignedTextsFinder::CEvidence {
    int GapsCount = 0;
    int MarksCount = 0;
    int ListingsCount = 0; // whose words all stand far apart
    int WideCount = 0; // by a text height wider than the other spaces of the row
    int ApartCount = 0; // a little wider
    int LabelsCount = 0; // words with half a text height more white behind them
    int ShiftsCount = 0; // lines that begin elsewhere than the last one
    int WordsCount = 0; // before the gaps
    CShortInterval Lefts = {SHRT_MAX, SHRT_MIN}; // of the words before the gaps
    CShortInterval Rights = {SHRT_MAX, SHRT_MIN};
    CShortInterval TextRights = {SHRT_MAX, SHRT_MIN};
};

CAlignedTextsFinder::CAlignedTextsFinder(const Kst::CArray<CSRect>& texts, const CRowSpaces& spaces,
    const CSurroundings& surroundings, int textHeight, CIsMark isMark)
    : texts(texts),
      spaces(spaces),
      surroundings(surroundings),
      textHeight(textHeight),
      minWidth(std::max(textHeight / 4, 2)),
      tolerance(std::max(textHeight / 8, 1)),
      isMark(std::move(isMark)) {
}

void CAlignedTextsFinder::Find(Kst::CArray<CWhiteBand>& bands) const {
    std::vector<int> order(texts.Size());
    for (int i = 0; i < texts.Size(); i++)
        order[i] = i;
    std::sort(order.begin(), order.end(),
        [this](int a, int b) { return std::tie(texts[a].Top, a) < std::tie(texts[b].Top, b); });
    std::vector<bool> areUsed(texts.Size());
    for (auto place = order.begin(); place != order.end(); ++place) {
        const int first = *place;
        const CRowSpaces::CSpace* const gap = findGap(first);
        if (areUsed[first] || gap == nullptr || gap->Rect.Width() < minWidth)
            continue;
        CSRect band(gap->Rect.Left, texts[first].Top, texts[first].Left, texts[first].Bottom);
        CRows rows = {{first, gap, band.Left, 0}};
        for (auto next = place + 1; next != order.end() && isNear(texts[*next], band); ++next) {
            if (!isAlignedBelow(texts[*next], texts[first]))
                continue;
            if (!addRow(*next, band, rows))
                break;
            areUsed[*next] = true;
        }
        const CRows column = selectColumn(rows);
        if (!column.empty())
            bands.Add(makeBand(column));
    }
}

const CRowSpaces::CSpace* CAlignedTextsFinder::findGap(int text) const {
    const CRowSpaces::CSpace* const space = spaces.GetNearest(text);
    return space != nullptr && space->Rect.Width() <= MaxGap * textHeight ? space : nullptr;
}

bool CAlignedTextsFinder::isNear(const CSRect& text, const CSRect& band) const {
    return text.Top - band.Bottom <= MaxRowsDistance * textHeight;
}

bool CAlignedTextsFinder::isAlignedBelow(const CSRect& text, const CSRect& first) const {
    return text.Top > first.Top && std::abs(text.Left - first.Left) <= tolerance;
}

// Adds a row to the column if enough white before the column continues to the text.
bool CAlignedTextsFinder::addRow(int text, CSRect& band, CRows& rows) const {
    const CSRect& rect = texts[text];
    const int distance = rect.Top - band.Bottom;
    const int right = std::min(band.Right, rect.Left);
    const int bottom = std::max(band.Bottom, rect.Bottom);
    const int left = surroundings.FindWhiteLeft({band.Left, band.Bottom, right, bottom});
    if (right - left < minWidth)
        return false;
    band = {left, band.Top, right, bottom};
    rows.push_back({text, findGap(text), left, distance});
    return true;
}

// Selects the rows that are a column. Those that stand further apart than usual need not belong together: of such
// groups the first and the last one must be columns themselves, if any is. Sentences above or below a table may have a
// word at its column.
CAlignedTextsFinder::CRows CAlignedTextsFinder::selectColumn(const CRows& rows) const {
    if (rows.size() < 2)
        return {};
    std::vector<int> distances;
    for (auto row = rows.begin() + 1; row != rows.end(); ++row)
        distances.push_back(row->Distance);
    const auto middle = distances.begin() + distances.size() / 2;
    std::nth_element(distances.begin(), middle, distances.end());
    const int maxDistance = std::max(*middle, 0) + textHeight / 2;

    auto first = rows.end();
    auto last = rows.end();
    for (auto begin = rows.begin(); begin != rows.end();) {
        const auto end =
            std::find_if(begin + 1, rows.end(), [maxDistance](const CRow& row) { return row.Distance > maxDistance; });
        if (isColumn({begin, end})) {
            first = std::min(first, begin);
            last = end;
        }
        begin = end;
    }
    if (first == rows.end()) {
        if (!isColumn(rows))
            return {};
        first = rows.begin();
    }
    while (last - first > 2 && isInSentence(*(last - 1), {first, last - 1}))
        --last;
    while (last - first > 2 && isInSentence(*first, {first + 1, last}))
        ++first;
    return {first, last};
}

bool CAlignedTextsFinder::isColumn(const CRows& rows) const {
    const CEvidence found = collectEvidence(rows);
    const int gapsCount = found.GapsCount;
    if (3 * found.MarksCount > gapsCount || 2 * found.ListingsCount > gapsCount)
        return false;
    const int beginningsCount = static_cast<int>(rows.size()) - gapsCount;
    if (gapsCount > 0 && found.LabelsCount == gapsCount && beginningsCount > 0)
        return true; // the text of a label goes on below its beginning
    if (gapsCount < 2)
        return false;
    if (3 * std::max(found.Lefts.Length(), found.Rights.Length()) < textHeight)
        return false; // one word again and again

    const bool hasWideGap = found.WideCount > 0 && 3 * found.ApartCount >= gapsCount;
    if (hasWideGap && (gapsCount >= 3 || found.Lefts.Length() <= tolerance))
        return true;
    const bool areMostApart = found.ApartCount >= 3 && 3 * found.ApartCount >= 2 * gapsCount;
    if (areMostApart && 3 * found.Lefts.Length() >= 2 * textHeight)
        return true;
    if (found.ApartCount > 0 && beginningsCount >= 2)
        return true;

    if (found.TextRights.Length() <= tolerance)
        return false;
    // Lines that begin at different places and still meet the column are aligned to the right.
    if (gapsCount >= MinPlainRows)
        return found.ShiftsCount > 0;
    return gapsCount >= MinIsolatedRows && 2 * found.ShiftsCount >= gapsCount - 1 &&
        found.WordsCount <= 2 * gapsCount && isIsolated(rows);
}

CAlignedTextsFinder::CEvidence CAlignedTextsFinder::collectEvidence(const CRows& rows) const {
    CEvidence found;
    int lastLineLeft = 0;
    for (const CRow& row : rows) {
        if (row.Gap == nullptr)
            continue;
        const int lineLeft = findLine(row, found.WordsCount);
        found.ShiftsCount += found.GapsCount > 0 && 2 * std::abs(lineLeft - lastLineLeft) >= textHeight;
        lastLineLeft = lineLeft;
        found.GapsCount++;
        found.MarksCount += isMark(*row.Gap);
        found.ListingsCount += 2 * spaces.GetUsualWidth(row.Text) >= textHeight;
        found.WideCount += getExcess(row) >= textHeight;
        found.ApartCount += isApart(row);
        found.LabelsCount += 2 * getExcess(row) >= textHeight && row.Gap->Rect.Left - lineLeft >= textHeight;
        const CSRect& before = texts[row.Gap->Left];
        extend(found.Lefts, before.Left);
        extend(found.Rights, before.Right);
        extend(found.TextRights, texts[row.Text].Right);
    }
    return found;
}

// Tells by how much the gap is wider than the other spaces of its row.
int CAlignedTextsFinder::getExcess(const CRow& row) const {
    return row.Gap->Rect.Width() - spaces.GetUsualWidth(row.Text);
}

// Finds the left edge of the words that stand together before the gap, and adds their number.
int CAlignedTextsFinder::findLine(const CRow& row, int& wordsCount) const {
    int left = texts[row.Gap->Left].Left;
    wordsCount++;
    for (const CRowSpaces::CSpace* space = spaces.GetNearest(row.Gap->Left);
         space != nullptr && space->Rect.Width() < textHeight; space = spaces.GetNearest(space->Left)) {
        left = texts[space->Left].Left;
        wordsCount++;
    }
    return left;
}

// Whether no text continues the rows above or below them.
bool CAlignedTextsFinder::isIsolated(const CRows& rows) const {
    int pitch = SHRT_MAX;
    for (size_t i = 1; i < rows.size(); i++)
        pitch = std::min(pitch, texts[rows[i].Text].Top - texts[rows[i - 1].Text].Top);
    const int reach = pitch - textHeight / 2;
    const CSRect& first = texts[rows.front().Text];
    const CSRect& last = texts[rows.back().Text];
    return surroundings.IsFree({first.Left - textHeight, first.Top - reach, first.Left + textHeight, first.Top - 1}) &&
        surroundings.IsFree({last.Left - textHeight, last.Bottom + 1, last.Left + textHeight, last.Bottom + reach});
}

// Whether the row is a part of a sentence: it has many words before the column, or begins to the left of the other
// rows, but no wider white than they have.
bool CAlignedTextsFinder::isInSentence(const CRow& row, const CRows& others) const {
    if (row.Gap == nullptr || isApart(row))
        return false;
    int wordsCount = 0;
    const int left = findLine(row, wordsCount);
    return wordsCount >= MinWordsOfSentence || std::ranges::all_of(others, [&](const CRow& other) {
        return other.Gap == nullptr || (isApart(other) && findLine(other, wordsCount) >= left + textHeight);
    });
}

CWhiteBand CAlignedTextsFinder::makeBand(const CRows& rows) const {
    CSRect rect(rows.back().WhiteLeft, SHRT_MAX, SHRT_MAX, SHRT_MIN);
    for (const CRow& row : rows) {
        const CSRect& text = texts[row.Text];
        rect = {rect.Left, std::min(rect.Top, text.Top), std::min(rect.Right, text.Left),
            std::max(rect.Bottom, text.Bottom)};
    }
    const int fullLength = FullLength * textHeight;
    return {rect, 1024 * std::min<int>(rect.Height(), fullLength) / fullLength};
}

}
