/*
 * Rates how much the arrangement of text lines in a rectangle speaks against a picture. Each line
 * is rated first, then it is projected on the columns and rows of the rectangle, weighted by its
 * thickness and its quality. The two profiles tell how much is text, something else or empty, and
 * how long the stretches of text are. These counts, the total text area and a separate look at
 * large groups of good lines are multiplied into one factor. A given text height takes precedence
 * over one estimated from the lines.
 */
#include "Finders/Pictures/PictureQualityCalculator.h"

#include "Finders/Pictures/Extraction/PictureMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <Histogram.h>
#include <LineFragment.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <Region.h>
#include <Rounding.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr int MaxMarkQuality = 511;
const CQuality MinGoodLineQuality = 682;
constexpr int MinWordGap = 13; // text heights; a larger gap from here on parts the text of a line
constexpr int MaxWordGap = 20;

// How far the edges of a word may lie from those of its line, in line heights: letters without ascenders or descenders
// leave a third free.
const CFuzzyIntervalBase<Kst::rational> FirstEdge({-1, 6}, 0, {1, 3}, {1, 2});
const CFuzzyIntervalBase<Kst::rational> LastEdge({-1, 2}, {-1, 3}, 0, {1, 6});

// What stands in every column, or row, of a rectangle.
class CLayoutProfile {
public:
    // One element more than there are columns, so that a span that reaches the end can put its
    // closing difference there.
    CLayoutProfile(int begin, int end) : begin(begin), length(end - begin) {
        for (Kst::CArray<int>* sums : {&lines, &text, &components})
            sums->SetSize(length + 1);
    }

    void AddLine(int from, int to, int thickness, int percent) {
        add(lines, from, to, thickness);
        // The percentage is weighted by the thickness, so that a thick line outweighs a thin one
        // in the same column. Dividing by the sum of thicknesses would give the mean; Count
        // compares without dividing.
        add(text, from, to, thickness * percent);
    }
    void AddComponent(int from, int to, int thickness) { add(components, from, to, thickness); }

    // Columns of text, of something else, and empty ones.
    struct CCounts {
        int Text = 0;
        int Others = 0;
        int Empty = 0;
        int TextRunsLength = 0; // from the first to the last one with nothing else between them
        long long TextThickness = 0;
    };

    // Adds up the stored differences in place, which turns them into real sums. It can therefore
    // be called once for a profile, and only after everything was added.
    CCounts Count(int minThickness, int minPercent) {
        for (Kst::CArray<int>* sums : {&lines, &text, &components})
            AccumulateInPlace(sums->GetPtr(), 0, length + 1);
        CCounts counts;
        int first = -1;
        int last = -1;
        // Ends a stretch at its last text column, so empty columns after it do not count. Those
        // between two text columns do.
        const auto closeRun = [&] {
            if (first != -1)
                counts.TextRunsLength += last - first + 1;
            first = -1;
        };
        for (int i = 0; i < length; i++) {
            if (lines[i] <= minThickness) {
                // A column with thin or no lines is empty only if the components are thin too.
                // Otherwise it goes into no count, and it does not end a stretch of text either.
                // For a minimum of 15 the components must stay below 4.
                counts.Empty += components[i] < minThickness / 4 + 1;
            } else if (text[i] >= static_cast<long long>(lines[i]) * minPercent) {
                counts.Text++;
                counts.TextThickness += lines[i];
                first = first == -1 ? i : first;
                last = i;
            } else {
                counts.Others++;
                closeRun();
            }
        }
        closeRun();
        return counts;
    }

private:
    const int begin;
    const int length;
    Kst::CArray<int> lines;
    Kst::CArray<int> text;
    Kst::CArray<int> components;

    // Stores a span as two differences, so adding it costs the same whatever its length. Parts
    // outside the rectangle are cut off, and a span wholly outside is dropped.
    void add(Kst::CArray<int>& sums, int from, int to, int value) const {
        from = std::max(from - begin, 0);
        to = std::min(to - begin, length);
        if (from >= to)
            return;
        sums[from] += value;
        sums[to] -= value;
    }
};

// Compares the word with the line across the direction of reading, as a share of the thickness of
// the line. The line must not be empty, as its thickness is the denominator.
CQuality calculateFitQuality(const CWordFragment& word, const CLineFragment& line) {
    const CShortInterval extent = GetExtentAcross(line.GetRect(), line.IsVertical());
    const CShortInterval wordExtent = GetExtentAcross(word.GetRect(), line.IsVertical());
    return FirstEdge.CalculateQuality({wordExtent.Begin - extent.Begin, extent.Length()}) *
        LastEdge.CalculateQuality({wordExtent.End - extent.End, extent.Length()});
}

bool isUnreadSourceWord(const CLineFragment& line) {
    const auto& words = line.GetWordFragments();
    // The count is tested first, so that a line without words is not asked for its first one.
    return words.Size() == 1 && words.First()->GetXObjectInfo() != nullptr &&
        words.First()->GetQuality() == CQuality::WorstQuality;
}

// Lowers the quality for wide gaps between the words, which leave little of the line.
CQuality calculateWordGapsQuality(const CLineFragment& line, int height) {
    if (line.IsVertical())
        return CQuality::BestQuality;
    const CSRect& lineRect = line.GetRect();
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        // Specks and low marks are left out, as they would split a wide gap into harmless small
        // ones.
        if (std::max(rect.Width(), rect.Height()) >= height / 5 && 3 * rect.Height() >= lineRect.Height())
            rects.Add(rect);
    }
    // The widest come first, so that a rectangle lying within another in the horizontal direction
    // always meets the wider one already in the list and is dropped.
    rects.QuickSort([](const CSRect& a, const CSRect& b) { return a.Width() > b.Width(); });
    Kst::CArray<CSRect> spans;
    for (const CSRect& rect : rects) {
        if (std::ranges::none_of(
                spans, [&rect](const CSRect& span) { return rect.Left >= span.Left && rect.Right <= span.Right; }))
            spans.Add(rect);
    }
    // As none of the spans lies within another, sorting them by the left edge also sorts them by
    // the right one. The neighbour before is thus the one that reaches furthest.
    spans.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    int sum = 0;
    for (int i = 1; i < spans.Size(); i++) {
        const int gap = spans[i].Left - std::min(spans[i - 1].Right, spans[i].Right);
        if (gap >= std::max(MinWordGap * height, 1) && gap < MaxWordGap * height)
            sum += gap;
    }
    return CQuality(std::max(lineRect.Width() - sum, 0), lineRect.Width());
}

}

int CPictureQualityCalculator::calculateTextHeight(const CLinePtrs& lines) const {
    long long weightedHeights = 0;
    long long totalArea = 0;
    for (const CLineFragment* line : lines) {
        // A line of one unreliable word is probably no text and would distort the height. Lines of
        // several words count without this test.
        if (line->GetWordFragments().Size() == 1 && !isReliable(*line->GetWordFragments().First()))
            continue;
        weightedHeights += line->GetRect().Area() * line->GetRect().Height();
        totalArea += line->GetRect().Area();
    }
    return limitTextHeight(weightedHeights, totalArea);
}

CQuality CPictureQualityCalculator::CalculateLineQuality(const CLineFragment& line, int height) const {
    // Also protects the steps below, which divide by the height and the width of the line.
    if (line.GetWordFragments().IsEmpty() || line.GetRect().IsEmpty())
        return CQuality::WorstQuality;
    // Overlaps are rated against these alone, because marks such as accents may well lie over a
    // word.
    CWordPtrs plainWords; // without marks
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        if (word->GetSecondQuality() <= MaxMarkQuality)
            plainWords.Add(word.Ptr());
    }
    Kst::CArray<CQualityPerPiece> wordPieces;
    Kst::CArray<CQualityPerPiece> fitPieces;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        wordPieces.Add({word->GetQuality(), word->GetRect().Area()});
        // A badly read word lowers the average quality above, but its edges say nothing about the
        // fit.
        if (word->GetQuality() < minWordQuality)
            continue;
        const CQuality overlapQuality = RateWordOverlaps(*word, plainWords, height / 6,
            [this](const CWordFragment& other) { return other.GetQuality() >= minWordQuality; });
        fitPieces.Add({calculateFitQuality(*word, line) * overlapQuality, word->GetRect().Area()});
    }
    const int lineHeight = line.GetRect().Height();
    return FallingQuality(lineHeight, {2 * height, 32 * height}) *
        RisingQuality(lineHeight, {-3 * height / 4, 3 * height / 4}) *
        RisingQuality(line.GetRect().Width(), {-2 * lineHeight, 4 * lineHeight}) *
        CQuality::CombineQualities(
            CQuality::CombineQualities(wordPieces), 1, CQuality::CombineQualities(fitPieces), 1) *
        calculateWordGapsQuality(line, height);
}

CQuality CPictureQualityCalculator::CalculateTextLayoutQuality(
    const CSRect& rect, bool isConfirmed, bool hasXPictures, const CLinePtrs& lines) const {
    // An unknown height becomes 0 here, which keeps the limits below from going negative.
    const int height = std::max(textHeight != -1 ? textHeight : calculateTextHeight(lines), 0);
    const bool isAnyFlag = isConfirmed || hasXPictures;
    // When something already speaks for a picture, a line must be read better to count against it.
    // A quality of 768 is 75 percent, which is text for a minimum of 73 but not for 95.
    const int minPercent = isStrict ? (isAnyFlag ? 95 : 73) : (isAnyFlag ? 80 : 60);

    CLayoutProfile columns(rect.Left, rect.Right);
    CLayoutProfile rows(rect.Top, rect.Bottom);
    Kst::CArray<CQualityPerPiece> pieces;
    long long textArea = 0;
    for (const CLineFragment* line : lines) {
        const CSRect& lineRect = line->GetRect();
        // A line that sticks out of the rectangle is not part of its layout.
        if (!rect.IncludesRect(lineRect))
            continue;
        const CQuality quality = CalculateLineQuality(*line, height);
        const int percent = DivideRounded(100 * quality.GetValue(), 1024);
        if (percent >= minPercent)
            textArea += lineRect.Area();
        // Such a word has the worst quality without having been read, so it must not pull down the
        // average. It still takes its place in the profiles.
        if (!isUnreadSourceWord(*line))
            pieces.Add({quality, lineRect.Area()});
        // In the columns a line is as thick as its height, in the rows as its width.
        columns.AddLine(lineRect.Left, lineRect.Right, lineRect.Height(), percent);
        rows.AddLine(lineRect.Top, lineRect.Bottom, lineRect.Width(), percent);
    }
    // Components are looked up only when the whole rectangle lies in the area; otherwise their
    // places can count as empty.
    if (area.ContainsRect(rect)) {
        auto components = pageObjects.GetExtractedObjects()->GetExtraRasterComponents().FindInRect(rect);
        for (const CRasterComponent* component : components) {
            const CSRect& componentRect = component->GetRect();
            columns.AddComponent(componentRect.Left, componentRect.Right, componentRect.Height());
            rows.AddComponent(componentRect.Top, componentRect.Bottom, componentRect.Width());
        }
    }

    // For a text height of 30 in a large rectangle, the quality falls while the text area goes
    // from 230400 to 460800 pixels. These are the limits that CalculateQuality has for large
    // rectangles too. The long long factor keeps the product from overflowing.
    const long long maxArea = std::min<long long>(rect.Area(), 2048ll * height * height);
    CQuality quality = RateFall(textArea, maxArea / 8, maxArea / 4);
    if (!isAnyFlag)
        quality = quality * FallingQuality(CQuality::CombineQualities(pieces).GetValue(), {256, 682});

    // A column needs lines thicker than half the text height to count as filled, a row only a
    // quarter. For a height of 30 that is more than 15 and 7 pixels.
    const CLayoutProfile::CCounts columnCounts = columns.Count(height / 2, minPercent);
    const CLayoutProfile::CCounts rowCounts = rows.Count(height / 4, minPercent);
    // The count cannot exceed the length, and the range goes to twice that. Even a wholly empty
    // rectangle is rated down, but not to the worst.
    const auto rateEmptiness = [](int count, int length) { return FallingQuality(count, {length / 4, 2 * length}); };
    if (!hasXPictures || !isDigitalPage) {
        quality =
            quality * (rateEmptiness(columnCounts.Empty, rect.Width()) * rateEmptiness(rowCounts.Empty, rect.Height()));
    }
    const auto rateText = [](const CLayoutProfile::CCounts& counts) {
        // Text does no harm while it takes no more columns than other things do. With 100 others
        // the quality falls from 100 text columns to 400.
        return FallingQuality(counts.Text, {counts.Others, 4 * counts.Others});
    };
    quality = quality * (rateText(columnCounts) * rateText(rowCounts));

    // In a rectangle 800 pixels high with a text height of 30, this is 60: the quality falls as
    // the text in a column, or the stretches over the rows, grow from 60 to 240 pixels.
    const int maxBlock = std::min(rect.Height() / 8, 2 * height);
    // The mean height of text in a text column; without such columns there is nothing to divide
    // by.
    const long long meanThickness = columnCounts.Text == 0 ? 0 : columnCounts.TextThickness / columnCounts.Text;
    CQuality blocksQuality = RateFall(meanThickness, maxBlock, 4 * maxBlock) *
        FallingQuality(rowCounts.TextRunsLength, {maxBlock, 4 * maxBlock});
    // Halves the loss: 1024 stays 1024, 600 becomes 812 and 0 becomes 512, so long blocks alone
    // can no longer rule out the picture.
    if (hasXPictures)
        blocksQuality = blocksQuality.GetValue() - blocksQuality.GetValue() / 2 + 512;
    return quality * blocksQuality * calculateBigLinesQuality(lines);
}

// Looks for several good lines of one size that hold most of the text.
CQuality CPictureQualityCalculator::calculateBigLinesQuality(const CLinePtrs& lines) const {
    const int linesHeight = calculateTextHeight(lines);
    // Lines that differ from the text height by a factor of 2.5 or more are not judged here. For a
    // height of 30 those are averages up to 12 and from 75 on. An average of -1, for no usable
    // lines, ends here as well, so the total area below is not zero.
    if (textHeight == -1 || 2 * textHeight >= 5 * linesHeight || 2 * linesHeight >= 5 * textHeight)
        return CQuality::BestQuality;
    long long totalArea = 0;
    long long goodArea = 0;
    int goodCount = 0;
    for (const CLineFragment* line : lines) {
        const int height = line->GetRect().Height();
        totalArea += line->GetRect().Area();
        // A line must be well read and within a factor of 2.5 of the average height, both ways.
        // The others still add to the total area and so lower the share of the good ones.
        if (line->GetTextQuality() <= MinGoodLineQuality || 2 * linesHeight >= 5 * height ||
            2 * height >= 5 * linesHeight)
            continue;
        goodCount++;
        goodArea += line->GetRect().Area();
    }
    // Joined by "or": the result is bad only if both are. Good lines must hold more than a third
    // of the area and number more than two before they tell against a picture, and do so fully at
    // two thirds and five.
    return RateFall(goodArea, totalArea / 3, 2 * totalArea / 3) | FallingQuality(goodCount, {2, 5});
}

}
