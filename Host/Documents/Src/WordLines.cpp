#include "WordLines.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <iterator>
#include <set>
#include <Unicode.h>
#include <utility>

namespace Scrivo {

namespace {

constexpr int GapToOverlap = 16; // pixels of a gap that outweigh one on the same height

struct CInterval {
    int Begin;
    int End;

    int Length() const { return End - Begin; }
    std::int64_t TwiceCentre() const { return std::int64_t{Begin} + End; }
    // Below 0: how far the two are apart.
    int GetOverlap(const CInterval& other) const { return std::min(End, other.End) - std::max(Begin, other.Begin); }
    int GetDistance(const CInterval& other) const { return std::max(0, -GetOverlap(other)); }
    CInterval Negated() const { return {-End, -Begin}; }
};

// A word seen in the direction of reading: u runs along the lines, v from line to line.
struct CPlacedWord {
    const CDescribedWord* Word;
    CInterval U;
    CInterval V;
};

CPlacedWord placeWord(const CDescribedWord& word, int rotation, bool isVerticalWriting) {
    const CInterval x{word.Rect.Left, word.Rect.Right};
    const CInterval y{word.Rect.Top, word.Rect.Bottom};
    CPlacedWord placed{&word, x, y};
    if (rotation == RT_Clockwise)
        placed = {&word, y.Negated(), x};
    else if (rotation == RT_Counterclockwise)
        placed = {&word, y, x.Negated()};
    else if (rotation == RT_UpsideDown)
        placed = {&word, x.Negated(), y.Negated()};
    if (isVerticalWriting)
        placed = {&word, placed.V, placed.U.Negated()};
    return placed;
}

// Sorts the words along their lines. Equal places keep the order of the description.
void sortForReading(std::vector<CPlacedWord>& words) {
    std::stable_sort(words.begin(), words.end(), [](const CPlacedWord& a, const CPlacedWord& b) {
        return a.U.Begin != b.U.Begin ? a.U.Begin < b.U.Begin : a.V.Begin < b.V.Begin;
    });
}

class CLine {
public:
    explicit CLine(const CPlacedWord& word, bool isTall) : Words{word}, isOfTallWords(isTall) { measure(word); }

    std::vector<CPlacedWord> Words;

    const CInterval& GetExtent() const { return extent; }

    // Tall words reach over several lines, so they say nothing about the place of a line that has others.
    void Add(const CPlacedWord& word, bool isTall) {
        Words.push_back(word);
        if (isTall == isOfTallWords)
            measure(word);
    }

    // Compares the mean centres of the words.
    bool operator<(const CLine& other) const { return sumOfCentres * other.count < other.sumOfCentres * count; }

private:
    bool isOfTallWords;
    CInterval extent{Words.front().V};
    std::int64_t sumOfCentres = 0;
    int count = 0;

    void measure(const CPlacedWord& word) {
        extent = {std::min(extent.Begin, word.V.Begin), std::max(extent.End, word.V.End)};
        sumOfCentres += word.V.TwiceCentre();
        count++;
    }
};

class CLinesBuilder {
public:
    explicit CLinesBuilder(std::vector<CPlacedWord> words);

    std::vector<CLine> Build();

private:
    std::vector<CPlacedWord> words;
    int typicalHeight;
    std::vector<CLine> lines;
    std::set<std::pair<int, int>> linesByTop; // tops of their extents and indices
    int maxLineHeight = 0;

    bool isSmall(const CPlacedWord& word) const { return 2 * word.V.Length() < typicalHeight; }
    bool isTall(const CPlacedWord& word) const { return word.V.Length() > 2 * typicalHeight; }

    void place(const CPlacedWord& word, CLine* line);
    std::vector<CLine*> findLinesNear(const CPlacedWord& word, int distance);
    CLine* findLineToContinue(const CPlacedWord& word);
    CLine* findLineOfSmallWord(const CPlacedWord& word);
    CLine* findLineOfTallWord(const CPlacedWord& word);
};

CLinesBuilder::CLinesBuilder(std::vector<CPlacedWord> givenWords) : words(std::move(givenWords)) {
    std::vector<int> heights;
    for (const CPlacedWord& word : words)
        heights.push_back(word.V.Length());
    const auto middle = heights.begin() + heights.size() / 2;
    std::nth_element(heights.begin(), middle, heights.end());
    typicalHeight = *middle;
    sortForReading(words);
}

std::vector<CLine> CLinesBuilder::Build() {
    for (const CPlacedWord& word : words) {
        if (!isSmall(word) && !isTall(word))
            place(word, findLineToContinue(word));
    }
    for (const CPlacedWord& word : words) {
        if (isSmall(word))
            place(word, findLineOfSmallWord(word));
    }
    for (const CPlacedWord& word : words) {
        if (isTall(word))
            place(word, findLineOfTallWord(word));
    }
    std::stable_sort(lines.begin(), lines.end());
    return std::move(lines);
}

// Adds the word to the line, or to a new one.
void CLinesBuilder::place(const CPlacedWord& word, CLine* line) {
    if (line == nullptr) {
        line = &lines.emplace_back(word, isTall(word));
    } else {
        linesByTop.erase({line->GetExtent().Begin, static_cast<int>(line - lines.data())});
        line->Add(word, isTall(word));
    }
    linesByTop.emplace(line->GetExtent().Begin, static_cast<int>(line - lines.data()));
    maxLineHeight = std::max(maxLineHeight, line->GetExtent().Length());
}

// Finds the lines that come at least so near to the height of the word, in their order.
std::vector<CLine*> CLinesBuilder::findLinesNear(const CPlacedWord& word, int distance) {
    std::vector<CLine*> found;
    auto next = linesByTop.lower_bound({word.V.Begin - distance - maxLineHeight, 0});
    for (; next != linesByTop.end() && next->first <= word.V.End + distance; next++) {
        CLine& line = lines[next->second];
        if (line.GetExtent().GetDistance(word.V) <= distance)
            found.push_back(&line);
    }
    std::sort(found.begin(), found.end());
    return found;
}

// The line whose last word stands most on the same height. On a leaning page a line above or below that has ended long
// before comes to that height too, so what is far away counts less.
CLine* CLinesBuilder::findLineToContinue(const CPlacedWord& word) {
    CLine* best = nullptr;
    int bestCloseness = 0;
    for (CLine* const line : findLinesNear(word, 0)) {
        const CInterval& last = line->Words.back().V;
        const int overlap = word.V.GetOverlap(last);
        if (overlap <= 0 || 4 * overlap < std::min(word.V.Length(), last.Length()))
            continue;
        const int gap = word.U.GetDistance(line->Words.back().U);
        const int closeness = std::max(overlap - gap / GapToOverlap, overlap / 2);
        if (closeness > bestCloseness || best == nullptr) {
            best = line;
            bestCloseness = closeness;
        }
    }
    return best;
}

// Finds the line of dots and dashes, which is that of the words beside them.
CLine* CLinesBuilder::findLineOfSmallWord(const CPlacedWord& word) {
    CLine* best = nullptr;
    std::pair<int, std::int64_t> bestDistance;
    for (CLine* const line : findLinesNear(word, typicalHeight / 2)) {
        const CPlacedWord& neighbour =
            *std::ranges::min_element(line->Words, [&](const CPlacedWord& a, const CPlacedWord& b) {
                return a.U.GetDistance(word.U) < b.U.GetDistance(word.U);
            });
        const std::pair distance(
            neighbour.V.GetDistance(word.V), std::abs(neighbour.V.TwiceCentre() - word.V.TwiceCentre()));
        if (2 * distance.first <= typicalHeight && (best == nullptr || distance < bestDistance)) {
            best = line;
            bestDistance = distance;
        }
    }
    return best;
}

// Finds the line of a drop capital: the first of those that it stands beside.
CLine* CLinesBuilder::findLineOfTallWord(const CPlacedWord& word) {
    CLine* first = nullptr;
    for (CLine* const line : findLinesNear(word, 0)) {
        if (line->GetExtent().GetOverlap(word.V) > 0 && (first == nullptr || *line < *first))
            first = line;
    }
    return first;
}

bool hasRightToLeftText(const CDescribedWord& word) {
    return std::ranges::any_of(word.Text, [](char16_t c) {
        return (0x590 <= c && c <= 0x8FF) || (0xFB1D <= c && c <= 0xFDFF) || (0xFE70 <= c && c <= 0xFEFF);
    });
}

// Puts words from right to left, but runs of numbers and foreign words as they are read.
void turnToRightToLeft(CWordLine::iterator begin, CWordLine::iterator end) {
    std::reverse(begin, end);
    const auto isForeign = [](const CDescribedWord* word) { return !hasRightToLeftText(*word); };
    while (begin != end) {
        begin = std::find_if(begin, end, isForeign);
        const auto runEnd = std::find_if_not(begin, end, isForeign);
        std::reverse(begin, runEnd);
        begin = runEnd;
    }
}

// Turns what is quoted in a line from left to right. Numbers and marks belong to it when they stand in its middle.
void turnQuotations(CWordLine& line) {
    const auto isQuoted = [](const CDescribedWord* word) { return hasRightToLeftText(*word); };
    const auto endsQuotation = [&](const CDescribedWord* word) {
        return !isQuoted(word) && Charvo::LettersSets::HasLetters(word->Text);
    };
    for (auto begin = line.begin(); (begin = std::find_if(begin, line.end(), isQuoted)) != line.end();) {
        auto end = std::find_if(begin, line.end(), endsQuotation);
        while (!isQuoted(*std::prev(end)))
            end--;
        turnToRightToLeft(begin, end);
        begin = end;
    }
}

}

std::vector<CWordLine> BuildWordLines(const CWordLine& words, const ITextOrientation& orientation, bool isRightToLeft) {
    if (words.empty())
        return {};
    std::vector<CPlacedWord> placedWords;
    for (const CDescribedWord* word : words)
        placedWords.push_back(placeWord(
            *word, orientation.GetOrientation()->GetRotation(), orientation.GetTextDirection() == WM_Vertical));
    std::vector<CWordLine> result;
    for (CLine& line : CLinesBuilder(std::move(placedWords)).Build()) {
        sortForReading(line.Words);
        CWordLine& written = result.emplace_back();
        for (const CPlacedWord& word : line.Words)
            written.push_back(word.Word);
        if (isRightToLeft)
            turnToRightToLeft(written.begin(), written.end());
        else
            turnQuotations(written);
    }
    return result;
}

}
