// Two columns have text on both sides of their gap, and the text keeps to the edges beside it.

#include "Finders/ColumnGaps/ColumnWhiteGaps.h"
#include <algorithm>
#include <cstdlib>
#include <Histogram.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <TextLayer.h>
#include <Unicode.h>
#include <WordFragment.h>
#include <XObjectInfo.h>
#include <XTools.h>

namespace Folian {

namespace {

const CQuality MinWordQuality = 204;
const Kst::rational RightEdgeQuantile(4, 10);

// The words next to a place in a line: the last pixel of the left one and the first of the right one, or just outside of
// the line when there is none.
struct CLineGap {
    int LeftEdge;
    int RightEdge;
};

CLineGap findLineGapAt(const CLineDocumentModelObject& line, int x) {
    Kst::Check(line.GetLeft() <= x && x < line.GetRight());
    CLineGap result = {line.GetLeft() - 1, line.GetRight()};
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        if (word->GetQuality() <= MinWordQuality || word->GetRect().IsEmpty())
            continue;
        if (word->GetLeft() < x)
            result.LeftEdge = std::max(result.LeftEdge, std::min(word->GetRight(), x) - 1);
        if (word->GetRight() > x)
            result.RightEdge = std::min(result.RightEdge, std::max(word->GetLeft(), x));
    }
    return result;
}

template <class TAction> void forEachSpanningLine(const CColumnOnPage& column, const CWhiteGap& gap, TAction action) {
    for (int i = gap.FirstLine; i <= gap.LastLine; i++) {
        if (gap.IsSpannedBy(*column.Column.Lines[i]))
            action(*column.Column.Lines[i]);
    }
}

struct CCharactersCount {
    int Numerals = 0;
    int Others = 0;
};

void countCharacters(const CXTextRunObjectInfo& info, CCharactersCount& count) {
    using namespace Charvo::LettersSets;
    ForEachCharacter(info, [&count](const CXCharacter& character) {
        if (IsNumeral(character.Char))
            count.Numerals++;
        else if (character.Char != 0xFFFD && !SpaceSeparators.Has(character.Char) &&
            !OtherPunctuationMarks.Has(character.Char))
            count.Others++;
    });
}

// Counts the characters of the text that the source document has on one side of the gap.
CCharactersCount countSideCharacters(const CColumnOnPage& column, const CWhiteGap& gap, bool isLeftSide) {
    CCharactersCount count;
    const int centre = gap.GetCentre();
    forEachSpanningLine(column, gap, [&](const CLineDocumentModelObject& line) {
        for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
            if (isLeftSide ? word->GetRight() < centre : word->GetLeft() > centre)
                ForEachTextRun(
                    word->GetXObjectInfo(), [&count](const CXTextRunObjectInfo& run) { countCharacters(run, count); });
        }
    });
    return count;
}

// How long text must be to be a column of its own. Numbers must be longer than words.
CQualityRange<long long> calculateColumnWidths(
    const CColumnOnPage& column, const CWhiteGap& gap, int lineHeight, bool isLeftShorter) {
    if (!column.IsSynthetic) {
        if (isLeftShorter)
            return column.IsDigitalPage ? CQualityRange<long long>{3 * lineHeight, 5 * lineHeight}
                                        : CQualityRange<long long>{4 * lineHeight, 6 * lineHeight};
        return {0, (column.IsDigitalPage ? 5 : 6) * lineHeight};
    }
    if (!column.IsDigitalPage)
        return {(IsCjkLanguageKind(column.LanguageKind) ? 5 : 4) * lineHeight, 7 * lineHeight};
    const CCharactersCount count = countSideCharacters(column, gap, isLeftShorter);
    const CQuality numbersQuality = RisingQuality(count.Numerals, {count.Others, 5 * count.Others + 1});
    return {7 * lineHeight, (8 + static_cast<int>(numbersQuality.Scale(9))) * lineHeight};
}

}

CQuality CalculateGapSidesQuality(const CColumnOnPage& column, const CWhiteGap& gap, int lineHeight) {
    int leftWidth = 0;
    int rightWidth = 0;
    forEachSpanningLine(column, gap, [&](const CLineDocumentModelObject& line) {
        const CLineGap lineGap = findLineGapAt(line, gap.GetCentre());
        leftWidth = std::max(leftWidth, lineGap.LeftEdge - line.GetLeft());
        rightWidth = std::max(rightWidth, line.GetRight() - lineGap.RightEdge);
    });
    return RisingQuality(
        std::min(leftWidth, rightWidth), calculateColumnWidths(column, gap, lineHeight, leftWidth < rightWidth));
}

// Rates the edges beside the gap: between columns the left one ends evenly, and some lines of the right one begin
// further in.
CQuality CalculateGapEdgesQuality(const CColumnOnPage& column, const CWhiteGap& gap) {
    Kst::CFastArray<int, 64> leftEdges;
    Kst::CFastArray<int, 64> rightEdges;
    forEachSpanningLine(column, gap, [&](const CLineDocumentModelObject& line) {
        const CLineGap lineGap = findLineGapAt(line, gap.GetCentre());
        leftEdges.Add(lineGap.LeftEdge);
        rightEdges.Add(lineGap.RightEdge);
    });
    const int leftEdge = CalculateMedian(leftEdges);
    int deviation = 0;
    for (const int edge : leftEdges)
        deviation = std::max(deviation, std::abs(edge - leftEdge));
    const int rightEdge = CalculateQuantile(rightEdges, RightEdgeQuantile);
    const auto farCount =
        std::ranges::count_if(rightEdges, [&](int edge) { return edge > rightEdge + 3 * gap.KernelHeight; });

    const int linesCount = gap.GetLinesCount();
    const CQuality spanningShare(leftEdges.Size(), column.Column.Lines.Size());
    const int manyFarCount = 1 + static_cast<int>(GetOppositeQuality(spanningShare).Scale(2));
    const CQuality quality = RisingQuality(static_cast<int>(farCount), {0, manyFarCount}) *
        FallingQuality(deviation, {gap.KernelHeight / 2, gap.KernelHeight}) * RisingQuality(linesCount, {5, 10}) *
        spanningShare;
    return CQuality(linesCount, column.Column.Lines.Size()) * quality;
}

}
