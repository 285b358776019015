// A gap between columns is wider than the spaces between words, runs through many lines, and text does not run on behind
// it.

#include "Finders/ColumnGaps/ColumnWhiteGaps.h"
#include <algorithm>
#include <cstdlib>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RleImages.h>
#include <RleImageTools.h>
#include <WhiteRectsFinder.h>
#include <WordFragment.h>
#include <XObjectInfo.h>

namespace Folian {

namespace {

// Added to half the kernel height in calculateMaxSpace(), so the limit grows with the resolution
// and not just with the letters.
constexpr int ExtraWidth = 2; // points
const CQuality MinSeparatorQuality = 512;
const CQuality MinStackedTextSeparatorQuality = 682; // where tall letters stand without spaces between words
const CQuality MinStrength = 768;
const CQuality MinNarrowGapQuality = 512;
// At this count of cut lines Calculate() stops mixing in the worst quality. Languages with phrase
// spaces need SurePhrasesLinesCount instead.
constexpr int SureLinesCount = 4;
constexpr int SurePhrasesLinesCount = 6;
// Cut lines beyond this number add no further weight in Calculate().
constexpr int BestLinesCount = 12;

// What a gap cuts among its lines.
struct CCutLines {
    // For justified text this is the larger of two edge counts, not a count of separately tested
    // lines.
    int Count = 0;
    int SameRunCount = 0; // one text of the source document on both sides
    // Summed over the lines of the gap, including those that do not overlap the separator
    // horizontally.
    int CommonHeight = 0; // of gap and lines
};

// Rates one gap of one column. The constructor derives the spacing habits of the language, the
// width of the white and the widest likely word space. Calculate() then rejects a gap that is
// weak, filled or cuts no line, and weighs the others by the number of lines they cut. Column and
// gap are held by reference, so both must outlive the object.
class CGapStrengthCalculator {
public:
    CGapStrengthCalculator(const CColumnOnPage& column, const CWhiteGap& gap)
        : column(column),
          gap(gap),
          rect(gap.Separator.GetRect()),
          isCjk(IsCjkLanguageKind(column.LanguageKind)),
          hasPhraseSpaces(HasPhraseSpaces(column.LanguageKind)),
          isStackedText(hasPhraseSpaces && HasTallLetters(column.LanguageKind)),
          areWideSpacesUsual(isCjk || hasPhraseSpaces),
          width(calculateWidth()),
          maxSpace(calculateMaxSpace()) {}

    // Returns the worst quality as soon as one condition fails. The order puts the threshold test
    // before the component search, which may have to render an image, and before the walk through
    // the lines.
    CQuality Calculate() const {
        const CQuality separatorQuality = gap.Separator.GetQuality();
        const CQuality minSeparatorQuality = calculateMinSeparatorQuality();
        if (separatorQuality < minSeparatorQuality || isFilledByComponent())
            return CQuality::WorstQuality;
        const CCutLines cutLines = countCutLines();
        if (cutLines.Count == 0)
            return CQuality::WorstQuality;
        // The separator and the cut lines support each other here, so a gap can pass on the
        // strength of either. What is known of the column is applied to their combination.
        CQuality quality = lowerForColumn(separatorQuality | calculateCutLinesQuality(cutLines), cutLines);
        if (quality < MinStrength)
            return CQuality::WorstQuality;

        // This comes after the MinStrength test, so a narrow gap is rated lower but not rejected
        // for it. With a kernel height of 20 the ramp runs from 10 to 20 pixels, and
        // MinNarrowGapQuality keeps its lower end from wiping out the rating.
        if (!areWideSpacesUsual) {
            const CQualityRange<long long> widths = {gap.KernelHeight / 2, gap.KernelHeight};
            quality = quality * (RisingQuality(width, widths) | MinNarrowGapQuality);
        }
        // Multiplying the quality by itself costs a middling gap more than a strong one. This
        // stricter value is what counts while few lines are cut.
        CQuality doubtfulQuality = quality * quality;
        if (isStackedText)
            doubtfulQuality =
                doubtfulQuality * RisingQuality(separatorQuality.GetValue(), {minSeparatorQuality.GetValue(), 1024});
        const int sureCount = hasPhraseSpaces ? SurePhrasesLinesCount : SureLinesCount;
        // The numbers after the qualities are their weights. With a sure count of 4, 4 cut lines
        // give 8 to 0 for the doubtful quality, 8 lines give 8 to 4, and 12 or more give 8 to 8,
        // so the doubtful quality keeps a share even in long gaps.
        if (cutLines.Count >= sureCount)
            return CQuality::CombineQualities(doubtfulQuality, BestLinesCount - sureCount, quality,
                std::min(cutLines.Count, BestLinesCount) - sureCount);
        if (isCjk || column.IsSynthetic)
            doubtfulQuality = doubtfulQuality * separatorQuality;
        // Below the sure count the worst quality takes the remaining weight: with a sure count of
        // 4, 3 cut lines weigh 6 to 1 and a single one 2 to 3.
        return CQuality::CombineQualities(
            doubtfulQuality, 2 * cutLines.Count, CQuality::WorstQuality, sureCount - cutLines.Count);
    }

private:
    // Members are initialized in the order of these declarations. The width needs column, gap and
    // rect, and maxSpace needs hasPhraseSpaces, so the two measures must stay behind them.
    const CColumnOnPage& column;
    const CWhiteGap& gap;
    const CSRect& rect;
    const bool isCjk;
    const bool hasPhraseSpaces;
    const bool isStackedText;
    const bool areWideSpacesUsual;
    const int width;
    const int maxSpace; // a wider gap is hardly one between words

    const CLineDocumentModelObject& getLine(int index) const { return *column.Column.Lines[index]; }

    // The white between the words of all lines, which may reach beyond the separator.
    int calculateWidth() const {
        // Finds the last right edge before the centre and the first left edge after it over the
        // lines of the gap. Objects that reach across the centre set neither edge.
        const int centre = gap.GetCentre();
        int left = -1;
        int right = -1;
        const auto addObject = [&](const CRectangularArea& object) {
            if (object.GetRight() <= centre)
                left = std::max(left, object.GetRight());
            else if (object.GetLeft() > centre)
                right = right == -1 ? object.GetLeft() : std::min(right, object.GetLeft());
        };
        for (int i = gap.FirstLine; i <= gap.LastLine; i++) {
            const CLineDocumentModelObject& line = getLine(i);
            // A line that lies wholly on one side counts as a single object, since its inner words
            // cannot be nearer to the gap than its own edge.
            if (line.GetLeft() > centre || line.GetRight() <= centre) {
                addObject(line);
                continue;
            }
            for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
                addObject(*word);
        }
        // When one side has no object, -1 remains and the separator's own width is used. Otherwise
        // edges at 95 and 112 around a separator 10 wide give 17; the result is never below the
        // separator's width.
        return left == -1 || right == -1 ? rect.Width() : std::max(rect.Width(), right - left);
    }

    int calculateMaxSpace() const {
        const int kernelHeight = gap.KernelHeight;
        // Here the limit is tighter, 16 for a kernel height of 20, and the early return also skips
        // the allowance for reliable columns.
        if (column.IsDigitalPage && HasTallLetters(column.LanguageKind) && !hasPhraseSpaces)
            return 3 * kernelHeight / 4 + 1;
        // With a kernel height of 20 and 2 points equal to 10 pixels, this gives 20 for a
        // synthetic column and 10 + 10 + 2 = 22 for others. A reliable column adds another 20, so
        // its gaps must be wider to count.
        const int space = column.IsSynthetic
            ? kernelHeight
            : kernelHeight / 2 + ConvertPointsToPixels(ExtraWidth, column.Resolution) + 2;
        return column.Column.IsReliable ? space + kernelHeight : space;
    }

    CQuality calculateMinSeparatorQuality() const {
        const CQuality quality = isStackedText ? MinStackedTextSeparatorQuality : MinSeparatorQuality;
        // A narrow gap in CJK text has to have a clearer separator: the demand rises as the width
        // falls from maxSpace towards 0.
        if (!isCjk || width >= maxSpace)
            return quality;
        return quality | FallingQuality(width, {0, maxSpace});
    }

    // A rule that was found as a component, for example.
    bool isFilledByComponent() const {
        // A gap more than twice as wide as the kernel height is not tested, so a component cannot
        // rule it out.
        if (2 * gap.KernelHeight < rect.Width())
            return false;
        auto components = column.Objects.GetRasterComponents().FindInRect(rect);
        const CRasterComponent* component = nullptr;
        CSRect commonRect;
        // Looks for the one component whose rectangle shares the largest area with the separator.
        // Several smaller ones are not added up.
        for (const CRasterComponent* const other : components) {
            const CSRect otherRect = IntersectRects(rect, other->GetRect());
            if (otherRect.Area() > commonRect.Area()) {
                component = other;
                commonRect = otherRect;
            }
        }
        const long long halfArea = rect.Area() / 2;
        // These tests need no image. They can only rule a component out, because its black pixels
        // may lie outside the separator.
        if (component == nullptr || commonRect.Area() < halfArea || component->BlackPixels < halfArea)
            return false;
        // The component's pixels have to be taken from the image in which it was found, inverted
        // or not.
        const CExtendedRleImage* const image =
            component->IsInverted() ? column.Objects.GetInvertedImage() : column.Objects.GetImage();
        Kst::Check(image != nullptr);
        const Kst::CPtr<Image::IImage> componentImage =
            image->CreateImage(commonRect, Kst::CArray<const CRasterComponent*>{component});
        // Counts the black pixels within the shared rectangle only, so a large component that
        // merely passes through the gap with little ink does not fill it.
        return componentImage != nullptr && CountBlackPixels(*componentImage) >= halfArea;
    }

    // For justified text the edges beside the gap count apart, and the one that more lines keep to decides.
    CCutLines countCutLines() const {
        const bool isJustified = column.Column.Alignment == PA_Justified;
        CCutLines result;
        int leftEdgesCount = 0;
        int rightEdgesCount = 0;
        for (int i = gap.FirstLine; i <= gap.LastLine; i++) {
            const CLineDocumentModelObject& line = getLine(i);
            // Limited to 0 because a line may lie above or below the separator, which would
            // otherwise reduce the sum.
            result.CommonHeight +=
                std::max(0, std::min<int>(line.GetBottom(), rect.Bottom) - std::max<int>(line.GetTop(), rect.Top));
            if (!OverlapHorizontally(line.GetRect(), rect))
                continue;
            // Counted before the width test, so a line can add to SameRunCount without adding to
            // Count.
            if (isTextRunCut(line))
                result.SameRunCount++;
            // The line has no gap as wide as the white, so it is not taken as cut.
            if (width > line.GetMaxGap())
                continue;
            if (isJustified)
                countEdges(line, leftEdgesCount, rightEdgesCount);
            else if (isCut(line))
                result.Count++;
        }
        if (isJustified)
            result.Count = std::max(leftEdgesCount, rightEdgesCount);
        return result;
    }

    bool isCut(const CLineDocumentModelObject& line) const {
        // Marks in the gap may explain the white after them, so it must be wider than 4 kernel
        // heights to count as a cut.
        if (isBridged(line))
            return width > 4 * line.GetKernelHeight();
        // Typical gaps are capped at 2 kernel heights, so a loosely set line does not demand too
        // much. With a typical gap of 30 and a kernel height of 12 the cap gives 24; a line with
        // fewer than 3 such gaps needs just 12, as its typical gap is poorly founded.
        const int usualSpace = std::min(line.GetTypicalGap(), 2 * line.GetKernelHeight());
        return areWideSpacesUsual || (line.GetTypicalGapCount() < 3 ? usualSpace / 2 : usualSpace) <= width;
    }

    void countEdges(const CLineDocumentModelObject& line, int& leftEdgesCount, int& rightEdgesCount) const {
        const int kernelHeight = line.GetKernelHeight();
        // In such a loosely spaced line a word edge beside the gap says little.
        if (hasPhraseSpaces && line.GetTypicalGap() > 3 * kernelHeight)
            return;
        const int tolerance = kernelHeight / 2 + 1;
        const auto& words = line.GetFragments();
        // The names mean edges of words: a left edge is the start of a word at the right side of
        // the gap, and a right edge the end of a word at its left side. With a kernel height of 20
        // either may be off by 11 pixels.
        const bool hasLeftEdge = std::ranges::any_of(words,
            [&](const Kst::CPtr<CWordFragment>& word) { return std::abs(word->GetLeft() - rect.Right) <= tolerance; });
        const bool hasRightEdge = std::ranges::any_of(words,
            [&](const Kst::CPtr<CWordFragment>& word) { return std::abs(word->GetRight() - rect.Left) <= tolerance; });
        if (!hasLeftEdge && !hasRightEdge)
            return;
        if (isBridged(line)) {
            if (width <= 4 * kernelHeight)
                return;
        } else if (!areWideSpacesUsual) {
            // With few gaps to judge by, the kernel height stands in for the typical gap.
            const int usualSpace =
                line.GetTypicalGapCount() < 3 ? kernelHeight : std::min(line.GetTypicalGap(), 2 * kernelHeight);
            if (width < usualSpace)
                return;
        }
        // A line can add to both counts; countCutLines() takes the larger one, so the two are not
        // summed.
        leftEdgesCount += hasLeftEdge;
        rightEdgesCount += hasRightEdge;
    }

    // Do two marks that stand above each other, such as those of a colon, leave white on their right in the gap?
    bool isBridged(const CLineDocumentModelObject& line) const {
        const auto isMark = [](const CWordFragment& word) { return word.GetSecondQuality() > 512; };
        Kst::CArray<const CWordFragment*> words;
        bool hasMarks = false;
        for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
            if (word->GetRect().IsEmpty())
                continue;
            words.Add(word.Ptr());
            hasMarks |= isMark(*word);
        }
        // Without marks the search for white rectangles would find nothing of use.
        if (!hasMarks)
            return false;
        Kst::CArray<CWhiteRectsFinder<CWordFragment>::CWhiteRect> whiteRects;
        CWhiteRectsFinder<CWordFragment>::FindWhiteRects(words, whiteRects);
        Kst::CFastArray<const CWordFragment*, 4> marks;
        for (const auto& whiteRect : whiteRects) {
            if (!whiteRect.GetRect().IsEmpty() && OverlapHorizontally(whiteRect.GetRect(), rect) &&
                isMark(*whiteRect.GetLeftObject()))
                marks.Add(whiteRect.GetLeftObject());
        }
        // Exactly two marks must border the gap and overlap horizontally, that is, stand one above
        // the other. A single full stop or three marks do not bridge it.
        return marks.Size() == 2 && OverlapHorizontally(marks[0]->GetRect(), marks[1]->GetRect());
    }

    // Does one text of the source document stand on both sides?
    bool isTextRunCut(const CLineDocumentModelObject& line) const {
        auto words = column.Objects.GetXWords().FindInRect(line.GetRect());
        const CWordFragment* left = nullptr;
        const CWordFragment* right = nullptr;
        const auto takeNearer = [this](const CWordFragment* word, const CWordFragment*& nearest) {
            if (nearest == nullptr ||
                CalculateHorzGap(word->GetRect(), rect) < CalculateHorzGap(nearest->GetRect(), rect))
                nearest = word;
        };
        for (const CWordFragment* const word : words) {
            const CSRect& wordRect = word->GetRect();
            // Skips words of neighbouring lines that merely reach into this one: at least three
            // quarters of the word's area must lie in the line.
            if (4 * IntersectRects(wordRect, line.GetRect()).Area() < 3 * wordRect.Area())
                continue;
            // A word that reaches past both edges of the gap is a candidate for both sides. If it
            // is the nearest on both, left equals right and the text is cut.
            if (wordRect.Left < rect.Left)
                takeNearer(word, left);
            if (wordRect.Right > rect.Right)
                takeNearer(word, right);
        }
        return left != nullptr && right != nullptr && (left == right || areOfSameRun(*left, *right));
    }

    static bool areOfSameRun(const CWordFragment& a, const CWordFragment& b) {
        const CXObjectInfo* const infoA = a.GetXObjectInfo();
        const CXObjectInfo* const infoB = b.GetXObjectInfo();
        // A word made of several source objects belongs to no single run, so it is not compared.
        if (infoA == nullptr || infoB == nullptr || infoA->Size() != 1 || infoB->Size() != 1)
            return false;
        if ((*infoA)[0] == (*infoB)[0])
            return true;
        const auto* const runA = Kst::TryCast<const CXTextRunObjectInfo>((*infoA)[0]);
        const auto* const runB = Kst::TryCast<const CXTextRunObjectInfo>((*infoB)[0]);
        return runA != nullptr && runB != nullptr && runA->IsSameRun(*runB);
    }

    CQuality calculateCutLinesQuality(const CCutLines& cutLines) const {
        // A gap no wider than a likely word space gets no support from its lines, and its rating
        // rests on the separator. Where wide spaces are usual, width says less, so this holds
        // there for synthetic columns only.
        if (width <= maxSpace && (!areWideSpacesUsual || column.IsSynthetic))
            return CQuality::WorstQuality;
        const int linesCount = column.Column.Lines.Size();
        // Lines where one source text stands on both sides speak for a word space and are taken
        // off.
        const int count = cutLines.Count - cutLines.SameRunCount;
        // Rates the count both by itself and as a share of the column. For 30 lines the share ramp
        // runs from 13 to 24, or from 10 to 24 for CJK.
        const int low = linesCount / 3 + (isCjk ? 0 : 3);
        const CQualityRange<long long> counts =
            isStackedText ? CQualityRange<long long>{6, 14} : CQualityRange<long long>{3, 5};
        // The maximum keeps the range from turning round in short columns: 3 lines give a low of
        // 4, while four fifths of them are just 2, so the high becomes 5.
        return RisingQuality(count, counts) | RisingQuality(count, {low, std::max(4 * linesCount / 5, low + 1)});
    }

    // What is known of the column may speak against the gap.
    CQuality lowerForColumn(CQuality quality, const CCutLines& cutLines) const {
        const int kernelHeight = gap.KernelHeight;
        // A column already held to be reliable is split only by a gap that runs beside enough text
        // and cuts several lines.
        if (column.Column.IsReliable) {
            const CQualityRange<long long> heights = {2 * kernelHeight, 7 * kernelHeight};
            quality = quality * RisingQuality(cutLines.CommonHeight, heights);
            quality = quality * RisingQuality(cutLines.Count, {1, 6});
        }
        // Justification stretches word spaces, most visibly in narrow columns, so a few cut lines
        // there prove little. Four cut lines, or CJK text, make the width of the text irrelevant.
        if (column.Column.Alignment != PA_Justified || isCjk || cutLines.Count >= 4)
            return quality;
        CSRect linesRect;
        for (int i = gap.FirstLine; i <= gap.LastLine; i++)
            linesRect.UnionRect(getLine(i).GetRect());
        // With a kernel height of 20 the lines must together be wider than 200 pixels to count at
        // all and reach 801 for the full rating.
        const CQualityRange<long long> widths = {10 * kernelHeight, 40 * kernelHeight + 1};
        return quality * RisingQuality(linesRect.Width(), widths);
    }
};

}

CQuality CalculateGapStrength(const CColumnOnPage& column, const CWhiteGap& gap) {
    return CGapStrengthCalculator(column, gap).Calculate();
}

}
