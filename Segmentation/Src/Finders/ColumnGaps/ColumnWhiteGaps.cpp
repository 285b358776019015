// Each white separator that cuts lines of the column becomes a gap, harmful or harmless. Harmful gaps that overlap are made
// disjoint, so that no line counts twice: the surer one keeps the lines. What is left lowers the quality, unless the
// text has wide spaces everywhere, as a list with tab stops.

#include "Finders/ColumnGaps/ColumnWhiteGaps.h"
#include <algorithm>
#include <climits>
#include <HashTable.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Limits for the better of a word's two qualities in measureWords; languages with intricate
// letters get the lower one.
const CQuality MinWordQuality = 918;
const CQuality MinIntricateWordQuality = 512;
const CQuality EdgesWeight = 512;
const CQuality RuleInGapQuality = 102;
constexpr int MinHarmlessGapsCount = 4; // of text with wide spaces

// Both line indices point into the column's lines and are inclusive. The rectangle runs from the
// upper line of `FirstLine` to the base line of `LastLine`, so it must change together with them,
// as setLines does.
struct CHarmfulGap {
    CSRect Rect;
    CQuality Quality;
    int FirstLine = -1;
    int LastLine = -1;
};

// Where the sure words of a line begin and end: a place between both has words on either side.
struct CWordsExtent {
    // With these starting values a line without sure words has its begin after its end, so
    // IsBetweenWords is false for every x.
    int Begin = INT_MAX;
    int End = INT_MIN;

    bool IsBetweenWords(int x) const { return Begin < x && x < End; }
};

// Serves one column and one call of Calculate: the gaps and the count of harmless ones add up in
// the members and are not reset. It keeps references, so the column and the separators must
// outlive it.
class CGapsFinder {
public:
    CGapsFinder(const CColumnOnPage& column, const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators)
        : column(column), lines(column.Column.Lines), separators(separators) {}

    CQuality Calculate() {
        // A separator that touches the column but cuts no line ends up as harmless too, and so
        // counts towards `MinHarmlessGapsCount`.
        for (const Kst::CPtr<CWhiteSeparator>& separator : separators) {
            Kst::Check(separator->IsVertical());
            if (separator->GetRect().Intersects(column.Column.Rect))
                addGap(*separator);
        }
        // The test for emptiness must come first: countLinesOfWideSpaces divides by the number of
        // harmful gaps.
        if (harmfulGaps.IsEmpty() || isTextOfWideSpaces())
            return CQuality::BestQuality;
        CQuality quality = CQuality::BestQuality;
        // Each gap takes its share off the quality. This relies on the gaps being disjoint, else a
        // line cut by two overlapping separators would be charged twice.
        for (const CHarmfulGap& gap : harmfulGaps)
            quality = quality * GetOppositeQuality(gap.Quality);
        return quality;
    }

private:
    const CColumnOnPage& column;
    const CLineObjects& lines;
    const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators;
    // Filled once, at the first separator that is examined; entry i belongs to line i.
    Kst::CArray<CWordsExtent> wordsExtents; // of the lines, when they are needed
    // No two of these overlap; addHarmfulGap keeps it so.
    Kst::CArray<CHarmfulGap> harmfulGaps;
    int harmlessGapsCount = 0;

    void addGap(const CWhiteSeparator& separator) {
        CHarmfulGap gap;
        if (evaluateGap(separator, gap))
            addHarmfulGap(gap);
        else
            harmlessGapsCount++;
    }

    // Takes the words from the page and not from the fragments of the line, so words that were
    // left out of the line count as well.
    void measureWords() {
        const TLanguageKind languageKind = column.LanguageKind;
        const CQuality minQuality = HasIntricateLetters(languageKind) ? MinIntricateWordQuality : MinWordQuality;
        Kst::CArray<const CWordFragment*> words;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
            const int kernelHeight = line->GetKernelHeight();
            CWordsExtent extent;
            words.DeleteAll();
            column.Objects.GetWordFragments().GetObjectsIntersectingRect(line->GetRect(), words);
            for (const CWordFragment* const word : words) {
                const CSRect& rect = word->GetRect();
                // Words that reach out of the column, specks and doubtful words prove nothing
                // about text beside a gap. With a kernel height of 30, a word must measure at
                // least 10 in one direction.
                if (!column.Column.Rect.IncludesRect(rect) ||
                    std::max(rect.Width(), rect.Height()) < kernelHeight / 3 ||
                    std::max(word->GetQuality(), word->GetSecondQuality()) < minQuality)
                    continue;
                const int middle = (rect.Left + rect.Right) / 2;
                // The extent starts a little inside the first word, so white must lie clearly past
                // its edge. With a kernel height of 20, a word from 100 to 200 gives 120 and 180;
                // a narrow one from 100 to 110 gives its middle, 105, for both, and then no x lies
                // between.
                extent.Begin = std::min({extent.Begin, middle, rect.Left + kernelHeight});
                extent.End = std::max({extent.End, middle, rect.Right - kernelHeight});
            }
            wordsExtents.Add(extent);
        }
    }

    // False without cut lines. The height is typical for these.
    bool findCutLines(const CWhiteSeparator& separator, int& firstLine, int& lastLine, int& lineHeight) {
        if (wordsExtents.IsEmpty())
            measureWords();
        // Unless the page is digital, a line must stick out by at least one pixel on either side
        // of the white to be cut by it.
        const int margin = column.IsDigitalPage ? 0 : 1;
        const int left = separator.GetLeft() - margin;
        const int right = separator.GetRight() + margin;
        Kst::CFastArray<int, 64> heights;
        // Stopping at the first line below the separator is right only because the lines are
        // sorted from top to bottom.
        for (int i = 0; i < lines.Size() && lines[i]->GetUpperLine() < separator.GetBottom(); i++) {
            const CLineDocumentModelObject& line = *lines[i];
            // The upper line must lie strictly inside the separator's height. For white from 100
            // to 200, lines with upper lines at 120 and 150 may be cut, those at 90 and 210 not.
            if (line.GetUpperLine() <= separator.GetTop() || line.GetLeft() > left || right > line.GetRight() ||
                !wordsExtents[i].IsBetweenWords((left + right) / 2))
                continue;
            // Only the first and the last cut line are kept. A line between them that failed the
            // test still belongs to the range, but its height is left out of the median.
            if (heights.IsEmpty())
                firstLine = i;
            lastLine = i;
            heights.Add(column.IsDigitalPage ? line.GetKernelHeight() : line.GetRect().Height());
        }
        if (heights.IsEmpty())
            return false;
        lineHeight = CalculateMedian(heights);
        return true;
    }

    // False for a harmless gap.
    bool evaluateGap(const CWhiteSeparator& separator, CHarmfulGap& result) {
        int lineHeight = -1;
        if (!findCutLines(separator, result.FirstLine, result.LastLine, lineHeight))
            return false;
        // A kernel height of -1 means that the column has none; the median height of the cut lines
        // stands in.
        const int kernelHeight = column.Column.KernelHeight != -1 ? column.Column.KernelHeight : lineHeight;
        const CWhiteGap gap = {separator, result.FirstLine, result.LastLine, kernelHeight};
        // The height comes from the lines and not from the separator, which may reach far beyond
        // them. Cutting overlapping gaps line by line depends on this.
        result.Rect = {separator.GetLeft(), lines[gap.FirstLine]->GetUpperLine(), separator.GetRight(),
            lines[gap.LastLine]->GetBaseLine()};
        Kst::Check(!result.Rect.IsEmpty());

        const CQuality strength = CalculateGapStrength(column, gap);
        if (strength == CQuality::WorstQuality)
            return false;
        const CQuality sidesQuality = CalculateGapSidesQuality(column, gap, lineHeight);
        const CQuality edgesQuality = CalculateGapEdgesQuality(column, gap);
        // One of the two is enough to go on: straight edges can make a gap harmful even where the
        // sides say nothing.
        if (sidesQuality == CQuality::WorstQuality && edgesQuality == CQuality::WorstQuality)
            return false;
        // Multiplication binds more tightly than `|`: the strength scales only the sides, while
        // the edges join with a weight of their own.
        result.Quality = strength * sidesQuality | edgesQuality * EdgesWeight;
        if (hasRuleBetweenWords(separator))
            result.Quality = result.Quality | RuleInGapQuality;
        return true;
    }

    bool hasRuleBetweenWords(const CWhiteSeparator& separator) const {
        // Widened by a pixel on the left and right, so that a rule right at the border of the
        // white is found too.
        const CSRect rect = InflatedRect(separator.GetRect(), 1, 0);
        Kst::CArray<CSeparatorVariant> rules;
        CollectSeparatorVariantsOfSecondSet(column.Objects, rect, {SK_Black, SK_Gradient}, rules);
        return std::ranges::any_of(rules, [this](const CSeparatorVariant& rule) {
            // A rule that touches any line of the column, even one outside the gap, does not
            // count; it may be part of the text or its underlining.
            return std::ranges::none_of(lines, [&rule](const Kst::CPtr<CLineDocumentModelObject>& line) {
                return line->GetRect().Intersects(rule.GetRect());
            });
        });
    }

    void addHarmfulGap(const CHarmfulGap& newGap) {
        // A gap can fall into pieces, and each piece must be compared with all stored gaps again,
        // hence the queue.
        Kst::CArray<CHarmfulGap> waitingGaps = {newGap};
        while (!waitingGaps.IsEmpty()) {
            CHarmfulGap gap = waitingGaps.First();
            waitingGaps.DeleteAt(0);
            // Going backwards lets the loop delete entry i and append pieces at the end without
            // skipping or revisiting an entry.
            for (int i = harmfulGaps.Size() - 1; i >= 0 && !gap.Rect.IsEmpty(); i--) {
                if (!gap.Rect.Intersects(harmfulGaps[i].Rect))
                    continue;
                // With equal qualities the gap in hand wins and the stored one is cut. The gap's
                // quality may have changed in an earlier round, as setLines sets it anew.
                if (gap.Quality < harmfulGaps[i].Quality) {
                    cutWeakerGap(harmfulGaps[i], gap, waitingGaps);
                    continue;
                }
                // Works on a copy, because the cut may append to `harmfulGaps` and a reference
                // into the array might not survive that.
                CHarmfulGap weakerGap = harmfulGaps[i];
                // The second piece can go straight into the array: it comes from a stored gap, so
                // it meets no other stored one, and the lines of the gap in hand are already taken
                // out of it.
                cutWeakerGap(gap, weakerGap, harmfulGaps);
                if (weakerGap.Rect.IsEmpty())
                    harmfulGaps.DeleteAt(i);
                else
                    harmfulGaps[i] = weakerGap;
            }
            if (!gap.Rect.IsEmpty())
                harmfulGaps.Add(gap);
        }
    }

    // Takes the lines of the stronger gap out of the weaker one. A second piece goes to `pieces`; when nothing is left,
    // the rectangle is empty.
    void cutWeakerGap(const CHarmfulGap& stronger, CHarmfulGap& weaker, Kst::CArray<CHarmfulGap>& pieces) const {
        const bool isUpperPartLeft = weaker.FirstLine < stronger.FirstLine;
        const bool isLowerPartLeft = weaker.LastLine > stronger.LastLine;
        const int lowerBegin = std::max(weaker.FirstLine, stronger.LastLine + 1);
        const int upperEnd = std::min(weaker.LastLine, stronger.FirstLine - 1);
        if (isUpperPartLeft && isLowerPartLeft) {
            CHarmfulGap lowerPart = weaker;
            // The lower part must be set first, since the next call overwrites the last line of
            // the weaker gap.
            setLines(lowerBegin, weaker.LastLine, lowerPart);
            setLines(weaker.FirstLine, upperEnd, weaker);
            pieces.Add(lowerPart);
        } else if (isUpperPartLeft) {
            setLines(weaker.FirstLine, upperEnd, weaker);
        } else if (isLowerPartLeft) {
            setLines(lowerBegin, weaker.LastLine, weaker);
        } else {
            weaker = CHarmfulGap();
        }
    }

    // A gap that was cut is less sure.
    void setLines(int firstLine, int lastLine, CHarmfulGap& gap) const {
        const int oldHeight = gap.Rect.Height();
        const int top = lines[firstLine]->GetUpperLine();
        const int bottom = lines[lastLine]->GetBaseLine();
        // Counts only what is cut off at the top and bottom: a gap from 100 to 400 whose new lines
        // span 250 to 400 loses 150. It must be worked out before the rectangle is replaced.
        const int removedHeight = std::max(0, top - gap.Rect.Top) + std::max(0, gap.Rect.Bottom - bottom);
        Kst::Check(removedHeight < oldHeight);
        gap.FirstLine = firstLine;
        gap.LastLine = lastLine;
        gap.Rect = {gap.Rect.Left, top, gap.Rect.Right, bottom};
        gap.Quality =
            CQuality::CombineQualities(gap.Quality, oldHeight, CQuality::WorstQuality, oldHeight - removedHeight);
    }

    // Many gaps without harm, and many lines with wide spaces that neither white separators nor other words explain.
    bool isTextOfWideSpaces() const {
        // More than a third of the lines must have wide spaces: of 30 lines, 10 are too few and 11
        // enough.
        if (harmlessGapsCount < MinHarmlessGapsCount || 3 * countLinesOfWideSpaces() <= lines.Size())
            return false;
        Kst::CArray<CSRect> wideGaps;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
            collectWideGaps(*line, wideGaps);
        const Kst::CArray<const CWordFragment*> strayWords = collectStrayWords();
        const auto overlapsAny = [](const auto& objects, const CSRect& rect) {
            return std::ranges::any_of(
                objects, [&rect](const auto& object) { return object->GetRect().Intersects(rect); });
        };
        const auto explainedCount = std::ranges::count_if(
            wideGaps, [&](const CSRect& gap) { return overlapsAny(separators, gap) || overlapsAny(strayWords, gap); });
        // Less than 70 percent may be explained: of 20 wide gaps, 13 still pass and 14 do not.
        // Without any wide gap the answer is false, and the harmful gaps count.
        return 10 * explainedCount < 7 * wideGaps.Size();
    }

    int countLinesOfWideSpaces() const {
        int widthsSum = 0;
        for (const CHarmfulGap& gap : harmfulGaps)
            widthsSum += gap.Rect.Width();
        const int meanWidth = widthsSum / harmfulGaps.Size();
        int count = 0;
        for (int i = 0; i < lines.Size(); i++) {
            const auto harmfulCount = std::ranges::count_if(
                harmfulGaps, [i](const CHarmfulGap& gap) { return gap.FirstLine <= i && i <= gap.LastLine; });
            // A gap is wide only if it exceeds both three kernel heights and the mean width of the
            // harmful gaps.
            const int gapsCount = countWideWordGaps(*lines[i], std::max(3 * lines[i]->GetKernelHeight(), meanWidth));
            // Harmful gaps over this line are taken off, as they must not serve as evidence
            // against themselves.
            const int otherCount = std::max(0, gapsCount - static_cast<int>(harmfulCount));
            // A line with 8 typical gaps needs 3 other wide ones, since 8 < 9; without other wide
            // gaps it does not count.
            if (lines[i]->GetTypicalGapCount() < 3 * otherCount)
                count++;
        }
        return count;
    }

    static int countWideWordGaps(const CLineDocumentModelObject& line, int minWidth) {
        Kst::CArray<CShortInterval> intervals;
        for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
            // Fragments whose second quality is at least as high are passed over, so their place
            // counts as part of the gap around them.
            if (word->GetSecondQuality() < word->GetQuality() && word->GetRect().Width() > 0)
                intervals.Add({word->GetLeft(), word->GetRight()});
        }
        MergeIntervals(intervals, 0);
        Kst::CArray<CShortInterval> gaps;
        GetIntervalGaps(intervals, gaps);
        return static_cast<int>(
            std::ranges::count_if(gaps, [minWidth](const CShortInterval& gap) { return gap.Length() > minWidth; }));
    }

    // Dots between words close a gap.
    void collectWideGaps(const CLineDocumentModelObject& line, Kst::CArray<CSRect>& wideGaps) const {
        const int kernelHeight = line.GetKernelHeight();
        Kst::CArray<CShortInterval> intervals;
        for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
            const CSRect& rect = word->GetRect();
            // Small marks are passed over and do not split a gap; a mark must exceed half the
            // kernel height in one direction to count.
            if (std::max(rect.Width(), rect.Height()) > kernelHeight / 2 && rect.Width() > 0)
                intervals.Add({rect.Left, rect.Right});
        }
        auto leaders = column.Objects.GetHorzDottedSeparators().FindInRect(line.GetRect());
        for (const CDottedSeparator* const leader : leaders)
            intervals.Add({leader->GetLeft(), leader->GetRight()});
        MergeIntervals(intervals, kernelHeight);
        Kst::CArray<CShortInterval> gaps;
        GetIntervalGaps(intervals, gaps);
        for (const CShortInterval& gap : gaps) {
            if (gap.Length() > 3 * kernelHeight)
                wideGaps.Add({gap.Begin, line.GetUpperLine(), gap.End, line.GetBaseLine()});
        }
    }

    // Words in the rows of the lines that belong to none of them.
    Kst::CArray<const CWordFragment*> collectStrayWords() const {
        // The words of all lines are gathered before the search, because the row of one line may
        // also catch words of its neighbours.
        Kst::CHashTable<const CWordFragment*, Kst::CObjectRectHash<const CWordFragment*>> knownWords;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
            for (const Kst::CPtr<CWordFragment>& word : line->GetFragments())
                knownWords.Add(word.Ptr());
        }
        Kst::CArray<const CWordFragment*> strayWords;
        Kst::CArray<const CWordFragment*> words;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
            words.DeleteAll();
            column.Objects.GetWordFragments().GetObjectsIntersectingRect(line->GetKernelRect(), words);
            for (const CWordFragment* const word : words) {
                // If the column has no kernel height, it is -1 and no word is too small.
                if (std::max(word->GetRect().Width(), word->GetRect().Height()) < column.Column.KernelHeight ||
                    knownWords.Has(word))
                    continue;
                // A word that reaches into the rows of two lines is thereby listed once.
                knownWords.Add(word);
                strayWords.Add(word);
            }
        }
        return strayWords;
    }
};

}

// Keeps references to the column and to the page's objects, so both must outlive it. `Resolution`
// is read through `Objects`, which must therefore stay declared before it. The function
// IsDigitalPage needs its namespace here, as the member of the same name hides it.
CColumnOnPage::CColumnOnPage(
    const CTextColumnQualityCalculator::CColumnDescription& column, const Scrivo::IPageObjects& page)
    : Column(column),
      Objects(*page.GetExtractedObjects()),
      Resolution(Objects.GetResolution()),
      LanguageKind(page.GetPageInfo()->GetLanguageKind()),
      IsDigitalPage(Folian::IsDigitalPage(*page.GetPageInfo())),
      IsSynthetic(page.IsSourceImageSynthetic()) {
}

CQuality CalculateWhiteGapsQuality(
    const CColumnOnPage& column, const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) {
    return CGapsFinder(column, separators).Calculate();
}

}
