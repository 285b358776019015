/*
 * Rates how much a calculated table of contents looks like one. Factors for structure, text,
 * leaders and number of entries are multiplied, and the rating gives up as soon as the product
 * falls below the minimum. Without leaders, the widths of the numbers and the gaps in the titles
 * must speak for it; with leaders, good alignment can lift the result a little. The entries and
 * lines must be sorted, and the content rectangle and median line height known, before a rater is
 * made.
 */
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <Rounding.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CEntry = CTableOfContentsDocumentModelObject::CEntry;

constexpr CQuality MinQuality = 512; // what looks worse in any respect is no table of contents
constexpr CQuality NoLeadersQuality = 768;
// Applied once for each such line, so several of them add up.
constexpr CQuality LineBesideEntriesQuality = 960;
constexpr CQuality LeaderQuality = 896;
constexpr int SureEntriesCount = 5; // an entry with a leader counts twice

CShortInterval getHorzExtent(const CSRect& rect) {
    return {rect.Left, rect.Right};
}

// The places of titles and numbers. The hulls are empty when there are none.
struct CColumns {
    CShortInterval Entries;
    CShortInterval TitlesHull;
    CShortInterval NumbersHull;
};

// Tells how much a table of contents looks like one.
class CRater {
public:
    CRater(const CTableOfContentsDocumentModelObject& contents, int lineHeight);

    CQuality Rate() const;

private:
    // These refer into the rated object, so a rater must not outlive it or see it change.
    const Kst::CArray<CEntry>& entries; // from top to bottom
    const CLineObjects& otherLines;
    const CSRect& contentRect;
    const int width; // with the captions
    const int lineHeight;
    // Counts leaders of any kind, while the flag below needs a dotted one. Only dotted leaders
    // relax the rules for the columns.
    int leadersCount = 0;
    bool hasDottedLeader = false;

    // Those with a quality as argument lower it.
    CQuality calculateStructureQuality() const;
    CQuality rateLinesBetweenEntries(CQuality quality) const;
    CQuality rateLinesPlaces(CQuality quality, const CShortInterval& entriesSpan) const;
    CQuality rateColumns(CQuality quality, const CColumns& columns) const;

    CColumns findColumns() const;
    CShortInterval findDominantSpan(CShortInterval (*getExtent)(const CEntry&)) const;
    CShortInterval getHull(CShortInterval (*getExtent)(const CEntry&)) const;

    CQuality calculateTextQuality() const;
    CQuality calculateAlignmentQuality() const;
    CQuality calculateNumbersWidthQuality() const;
    CQuality calculateTitlesGapsQuality() const;
};

CRater::CRater(const CTableOfContentsDocumentModelObject& contents, int lineHeight)
    : entries(contents.GetEntries()),
      otherLines(contents.GetOtherLines()),
      contentRect(contents.GetContentRect()),
      width(contents.GetRect().Width()),
      lineHeight(lineHeight) {
    for (const CEntry& entry : entries) {
        leadersCount += !entry.GetLeader().IsEmpty();
        hasDottedLeader = hasDottedLeader || entry.GetLeader().IsDotted();
    }
}

// The factors only lower the quality, so a product below the minimum cannot recover and the
// costlier steps are skipped. The leader factor is full from four leaders in nine entries on;
// below that it falls, and a single leader among many entries can cost more than
// `NoLeadersQuality`.
CQuality CRater::Rate() const {
    CQuality quality = calculateStructureQuality();
    if (quality < MinQuality)
        return CQuality::WorstQuality;
    quality = quality * calculateTextQuality();
    if (quality < MinQuality)
        return CQuality::WorstQuality;

    // Few leaders are worse than none.
    quality = quality *
        (leadersCount == 0 ? NoLeadersQuality
                           : RisingQuality(Kst::rational(leadersCount, entries.Size()),
                                 {Kst::rational(-5, 9), Kst::rational(4, 9)}));
    // Three entries with one leader count 4 and get the factor 5/6; with two leaders they count 5
    // and lose nothing. A single entry without a leader gets 2/6.
    const int count = entries.Size() + leadersCount;
    if (count < SureEntriesCount)
        quality = quality * CQuality(count + 1, SureEntriesCount + 1);
    if (quality < MinQuality)
        return CQuality::WorstQuality;

    if (leadersCount == 0) {
        quality = quality * calculateNumbersWidthQuality() * calculateTitlesGapsQuality();
        return quality < MinQuality ? CQuality::WorstQuality : quality;
    }
    // Taken in only where it is better than the rest, at one part in nine. Poor alignment
    // therefore does no harm.
    const CQuality alignmentQuality = calculateAlignmentQuality();
    return quality < alignmentQuality ? CQuality::CombineQualities(quality, 8, alignmentQuality, 1) : quality;
}

CQuality CRater::calculateStructureQuality() const {
    // Later steps divide by the number of entries and expect a covered place in the columns, so
    // this must come first.
    if (entries.IsEmpty())
        return CQuality::WorstQuality;
    // The ramp ends at eight other lines per entry: for three entries it runs from 0 to 24.
    CQuality quality = FallingQuality(otherLines.Size(), {0, 8 * entries.Size()});
    if (quality < MinQuality)
        return CQuality::WorstQuality;
    quality = rateLinesBetweenEntries(quality);
    if (quality < MinQuality)
        return CQuality::WorstQuality;
    const CColumns columns = findColumns();
    return rateColumns(rateLinesPlaces(quality, columns.Entries), columns);
}

// Lowers the quality for many other lines between two entries.
CQuality CRater::rateLinesBetweenEntries(CQuality quality) const {
    // `first` only moves forward, since both lists are sorted by base line. From there `end` runs
    // over the lines that begin above the next entry. Lines before the first entry or after the
    // last are not counted.
    int first = 0;
    for (int i = 1; i < entries.Size(); i++) {
        while (first < otherLines.Size() && otherLines[first]->GetBaseLine() < entries[i - 1].GetBottom())
            first++;
        int end = first;
        while (end < otherLines.Size() && otherLines[end]->GetUpperLine() < entries[i].GetTop())
            end++;
        // Up to 4 lines in a gap cost nothing; at 12 the ramp is at its end. Each gap brings its
        // own factor.
        quality = quality * FallingQuality(end - first, {4, 12});
    }
    return quality;
}

// Lowers the quality for other lines that reach out of the entries.
CQuality CRater::rateLinesPlaces(CQuality quality, const CShortInterval& entriesSpan) const {
    // For a span 400 wide, 100 pixels of overhang are free and the ramp ends at 2400. Each side is
    // rated alone; a line that stays inside gives a negative overhang, which costs nothing.
    const CQualityRange<long long> range = {entriesSpan.Length() / 4, 6 * entriesSpan.Length()};
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines) {
        quality = quality * FallingQuality(entriesSpan.Begin - line->GetLeft(), range) *
            FallingQuality(line->GetRight() - entriesSpan.End, range);
        // On top of the overhang, for a line that shares no column of pixels with the entries.
        if (entriesSpan.End <= line->GetLeft() || line->GetRight() <= entriesSpan.Begin)
            quality = quality * LineBesideEntriesQuality;
    }
    return quality;
}

// Rates the widths of the two columns. Numbers take less room than titles; between dotted leaders it is enough that one
// column is the narrower one.
CQuality CRater::rateColumns(CQuality quality, const CColumns& columns) const {
    const int titlesWidth = columns.TitlesHull.Length();
    const int numbersWidth = columns.NumbersHull.Length();
    // Without both hulls there is nothing to compare, and the quality passes unchanged. This also
    // keeps zero out of the ratio below.
    if (titlesWidth <= 0 || numbersWidth <= 0)
        return quality;
    Kst::rational ratio(titlesWidth, numbersWidth);
    // Titles 100 wide and numbers 300 wide give 1/3, which becomes 3 when there is a dotted
    // leader. Without one, 1/3 lies below the start of the ramp.
    if (hasDottedLeader && ratio < 1)
        ratio = Kst::rational(numbersWidth, titlesWidth);
    quality = quality * RisingQuality(ratio, {1, 2});
    if (hasDottedLeader)
        return quality;
    // With a line height of 20 and a full width of 1000, the ramp runs from 81 to 661 pixels.
    return quality * FallingQuality(numbersWidth, {4 * lineHeight + 1, 8 * lineHeight + 1 + width / 2});
}

CColumns CRater::findColumns() const {
    // The searches take plain function pointers, so these lambdas must not capture anything.
    const auto getTitleExtent = [](const CEntry& entry) { return getHorzExtent(entry.GetTitleLine().GetRect()); };
    const auto getNumberExtent = [](const CEntry& entry) { return getHorzExtent(entry.GetNumberLine().GetRect()); };
    CColumns columns;
    columns.Entries = findDominantSpan([](const CEntry& entry) {
        return CShortInterval(entry.GetTitleLine().GetLeft(), entry.GetNumberLine().GetRight());
    });
    columns.TitlesHull = getHull(getTitleExtent);
    if (!columns.TitlesHull.IsEmpty())
        columns.NumbersHull = getHull(getNumberExtent);
    return columns;
}

// Answers where many entries stand below each other: more than a quarter of the largest number.
CShortInterval CRater::findDominantSpan(CShortInterval (*getExtent)(const CEntry&)) const {
    const int size = contentRect.Width();
    Kst::CArray<int> counts;
    // One place more than the width, for extents that end exactly at the right edge of the
    // content.
    counts.SetSize(size + 1);
    for (const CEntry& entry : entries) {
        const CShortInterval extent = getExtent(entry);
        if (extent.IsEmpty())
            continue;
        // Marks where an extent begins and ends; the running sum then tells how many entries cover
        // each column of pixels. Extents 0–50 and 10–60 give 1, then 2 from 10, 1 from 50 and 0
        // from 60. The content rectangle must enclose all extents, or the index leaves the array.
        counts[extent.Begin - contentRect.Left]++;
        counts[extent.End - contentRect.Left]--;
    }
    AccumulateInPlace(counts.GetPtr(), 0, size);

    const int maxCount = counts[FindMaxIndex(counts.GetPtr(), 0, size)];
    // At least one entry must have an extent that is not empty.
    Kst::Check(maxCount > 0);
    // With 12 entries at the fullest place the first threshold is 4. The span reaches from the
    // first place with that many to the last, even if fewer stand between. If this gives no width,
    // any covered place will do, and after that the whole content.
    for (const int threshold : {maxCount / 4 + 1, 1}) {
        const int first = FindFirstNotLess(counts.GetPtr(), 0, size, threshold);
        const int last = FindLastNotLess(counts.GetPtr(), 0, size, threshold);
        if (first < last)
            return {contentRect.Left + first, contentRect.Left + last};
    }
    return getHorzExtent(contentRect);
}

// The extents that meet the dominant span, together.
CShortInterval CRater::getHull(CShortInterval (*getExtent)(const CEntry&)) const {
    // An entry that stands apart from the dominant span does not widen the hull, so a single
    // outlier cannot spoil the widths of the columns.
    const CShortInterval span = findDominantSpan(getExtent);
    CShortInterval hull;
    for (const CEntry& entry : entries) {
        const CShortInterval extent = getExtent(entry);
        if (GetCommonLength(extent, span) > 0)
            hull = UniteIntervals(hull, extent);
    }
    return hull;
}

// Rates the lines of the entries: one of the two is short, and neither has wide gaps.
CQuality CRater::calculateTextQuality() const {
    const auto getAspectRatio = [](const CLineDocumentModelObject& line) {
        return Kst::rational(line.GetRect().Width(), line.GetRect().Height());
    };
    const auto getLineQuality = [](const CLineDocumentModelObject& line) {
        const int height = line.GetRect().Height();
        return line.GetQuality() * FallingQuality(line.GetMaxGap(), {2 * height, 8 * height + 1});
    };
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CEntry& entry : entries) {
        const CLineDocumentModelObject& title = entry.GetTitleLine();
        const CLineDocumentModelObject& number = entry.GetNumberLine();
        // The wider of the two lines weighs more. The last factor looks at the stubbier one,
        // whichever it is: up to twice as wide as high is free, and eight times is the end.
        const CQuality quality = CQuality::CombineQualities(getLineQuality(title), title.GetRect().Width(),
                                     getLineQuality(number), number.GetRect().Width()) *
            FallingQuality(std::min(getAspectRatio(title), getAspectRatio(number)), {2, 8});
        // A leader makes up for poorly read or long lines. Taller entries weigh more.
        pieces.Add({entry.GetLeader().IsEmpty() ? quality : quality | LeaderQuality, entry.GetRect().Height()});
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
        pieces.Add({line->GetQuality(), line->GetRect().Height()});
    // The five parts of best quality soften the text strongly, in effect to its sixth root: a text
    // quality of 1/64 still leaves 1/2.
    return CQuality::CombineGeometricQualities(CQuality::BestQuality, 5, CQuality::CombineQualities(pieces), 1);
}

CQuality CRater::calculateAlignmentQuality() const {
    Kst::CFastArray<CQualityPerPiece, 3> pieces;
    // A single line is aligned with anything, so groups of fewer than two are left out. Titles are
    // judged at the left edge and numbers at the right.
    if (entries.Size() >= 2) {
        CAlignmentCalculator titles(false);
        CAlignmentCalculator numbers(false);
        for (const CEntry& entry : entries) {
            titles.AddLine(entry.GetTitleLine());
            numbers.AddLine(entry.GetNumberLine());
        }
        titles.Calculate();
        numbers.Calculate();
        pieces.Add({titles.GetAlignmentQuality(PA_Left), entries.Size()});
        pieces.Add({numbers.GetAlignmentQuality(PA_Right), entries.Size()});
    }
    if (otherLines.Size() >= 2) {
        CAlignmentCalculator lines(false);
        for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
            lines.AddLine(*line);
        lines.Calculate();
        // The other lines may follow any one of the three alignments, as long as they share it.
        const CQuality quality = lines.GetAlignmentQuality(PA_Centre) | lines.GetAlignmentQuality(PA_Left) |
            lines.GetAlignmentQuality(PA_Right);
        pieces.Add({quality, otherLines.Size()});
    }
    return CQuality::CombineQualities(pieces);
}

CQuality CRater::calculateNumbersWidthQuality() const {
    CQuality quality = CQuality::BestQuality;
    for (const CEntry& entry : entries) {
        // The far end lies at three times the full width, so one wide number costs little, but the
        // factors of many add up.
        quality = quality * FallingQuality(entry.GetNumberLine().GetRect().Width(), {4 * lineHeight, 3 * width});
    }
    return quality;
}

// Lowers the quality for titles with many wide gaps. A few, or some that are not that wide, do no harm.
CQuality CRater::calculateTitlesGapsQuality() const {
    CQuality quality = CQuality::BestQuality;
    for (const CEntry& entry : entries) {
        Kst::CFastArray<CShortInterval, 16> words;
        for (const Kst::CPtr<CWordFragment>& word : entry.GetTitleLine().GetFragments())
            words.Add(getHorzExtent(word->GetRect()));
        // Words that overlap are joined first, so that the loop measures only real gaps between
        // neighbours.
        MergeIntervals(words, -1);
        int count = 0;
        int sum = 0;
        for (int i = 1; i < words.Size(); i++) {
            const int gap = words[i].Begin - words[i - 1].End;
            if (gap <= 2 * lineHeight)
                continue;
            count++;
            sum += gap;
        }
        // Without wide gaps the title costs nothing, and there would be no count to divide by.
        if (count == 0)
            continue;
        // Either ramp can save the title: few gaps, or a moderate mean. Six joined words give a
        // count ramp from 1 to 4; a line height of 20 and a width of 1000 give a mean ramp from 40
        // to 500.
        quality = quality *
            (FallingQuality(count, {1, std::min(8, words.Size() / 2 + 1)}) |
                FallingQuality(DivideRounded(sum, count), {2 * lineHeight, width / 2}));
    }
    return quality;
}

}

CQuality CTableOfContentsDocumentModelObject::calculateQuality() const {
    // The member is passed directly, since its getter would fail until the calculation is
    // finished.
    return CRater(*this, medianLineHeight).Rate();
}

}
