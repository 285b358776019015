/*
 * Finds table columns by merging text lines that share a left edge, a right edge or a center.
 * AddLine puts each accepted line into three containers, one for each alignment, and Build merges
 * every container separately, guided by a quality that falls with distance and misalignment and is
 * worst when a rule or another line stands between. Columns that are large enough are then
 * collected, freed of nested ones and sorted by position. Build merges the containers in place, so
 * the lines have to be added before it.
 */
#include "Finders/Tables/Hypotheses/TableColumnsBuilder.h"

#include <algorithm>
#include <BestFoundBuilder.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Rounding.h>
#include <Separators.h>

namespace Folian {

namespace {

const CQuality MinMergeQuality = 512;

// What lies between two rectangles, one above the other, a pixel on each side included.
CSRect getGapRect(const CSRect& a, const CSRect& b) {
    // For rectangles at 100 to 120 and 150 to 170 the gap runs from 119 to 151. If they overlap
    // vertically by more than the added pixels, top passes bottom and the callers see an empty
    // gap.
    return CSRect(std::min(a.Left, b.Left), std::min(a.Bottom, b.Bottom) - 1, std::max(a.Right, b.Right),
        std::max(a.Top, b.Top) + 1);
}

}

int CTableColumnsBuilder::CColumn::GetRectPosition(const CSRect& rect, TAlignment alignment) {
    return alignment == TCA_Left ? rect.Left : alignment == TCA_Right ? rect.Right : (rect.Left + rect.Right) / 2;
}

int CTableColumnsBuilder::CColumn::GetPosition() const {
    // The mean of the samples, which may differ from the edge of the united rectangle: that edge
    // follows the outermost line. Needs at least one sample.
    return DivideRounded(positionsSum, samplesCount);
}

void CTableColumnsBuilder::CColumn::Add(const CColumn& other) {
    // Positions of different alignments are different edges, so their sum would have no meaning.
    Kst::Check(alignment == other.alignment);
    positionsSum += other.positionsSum;
    samplesCount += other.samplesCount;
    SetRect(UniteRects(GetRect(), other.GetRect()));
}

class CTableColumnsBuilder::CColumnCreator : public IMergedObjectCreator<CColumn> {
public:
    Kst::CPtr<CColumn> CreateMergedObject(CColumn& a, CColumn& b) const override {
        // Both columns are added to a new one, which leaves a and b unchanged. The alignment comes
        // from a, and the check in Add makes sure that b has the same.
        const Kst::CPtr<CColumn> merged = new CColumn(UniteRects(a.GetRect(), b.GetRect()), a.GetAlignment());
        merged->Add(a);
        merged->Add(b);
        return merged;
    }
};

const CTableColumnsBuilder::CColumnCreator CTableColumnsBuilder::columnCreator;

// Columns go together when they are close, aligned, of like width, and nothing stands between them.
class CTableColumnsBuilder::CMergeQualityCalculator : public IMergeQualityCalculator<CColumn> {
public:
    CMergeQualityCalculator(const CTableColumnsBuilder& builder, const CColumns& columns)
        : builder(builder),
          positionRange(builder.isDigitalPage
                  ? CQualityRange<long long>{builder.lineHeight / 12, 5 * builder.lineHeight / 10 + 1}
                  : CQualityRange<long long>{builder.lineHeight / 8, 3 * builder.lineHeight / 4 + 1}) {
        // The rectangles are copied before any merging, so single lines can still be found as
        // obstacles after they have become part of a column.
        for (const CColumn* column = columns.GetFirstObject(); column != nullptr;
             column = columns.GetNextObject(*column))
            lines.Add(column->GetRect());
        lines.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
    }

    CQuality CalculateMergeQuality(CColumn& a, CColumn& b, CQuality minimumQuality) override {
        const int lineHeight = builder.lineHeight;
        const int gap = CalculateVertGap(a.GetRect(), b.GetRect());
        CQuality quality = FallingQuality(gap, {2 * lineHeight, 5 * lineHeight});
        if (quality >= minimumQuality && !builder.allowWidePairs) {
            // The braces make std::minmax return values; with two plain arguments it returns
            // references, which could dangle here. A width of 0 is raised to 1 for the division.
            const auto [narrow, wide] = std::minmax({a.GetRect().Width(), b.GetRect().Width()});
            quality = quality * FallingQuality(Kst::rational(wide, std::max(narrow, 1)), {4, 20});
        }
        if (quality >= minimumQuality)
            quality = quality * FallingQuality(std::abs(a.GetPosition() - b.GetPosition()), positionRange);
        // The searches run last and are skipped when the quality is already too low.
        return quality < minimumQuality || isRuleBetween(a.GetRect(), b.GetRect()) ||
                isLineBetween(getGapRect(a.GetRect(), b.GetRect()))
            ? CQuality::WorstQuality
            : quality;
    }

private:
    const CTableColumnsBuilder& builder;
    const CQualityRange<long long> positionRange;
    Kst::CArray<CSRect> lines; // by top

    bool isRuleBetween(CSRect a, CSRect b) const {
        if (builder.isDigitalPage) { // boxes are exact, and higher than the letters
            a.DeflateRect(0, a.Height() / 4);
            b.DeflateRect(0, b.Height() / 4);
        }
        const CSRect gap = getGapRect(a, b);
        if (gap.IsEmpty())
            return false;
        auto separators = builder.separators.FindInRect<CBlackSeparator>(gap);
        const int margin = gap.Width() / 50;
        // A rule must nearly span the gap and reach close to one of its ends. For a gap from 0 to
        // 500 with a line height of 20, the margin is 10: a rule from 15 to 495 separates, one
        // from 15 to 485 does not.
        return std::ranges::any_of(separators, [&](const CBlackSeparator* separator) {
            const CSRect& rect = separator->GetRect();
            return rect.Left <= gap.Left + builder.lineHeight && rect.Right >= gap.Right - builder.lineHeight &&
                (rect.Left < gap.Left + margin || rect.Right > gap.Right - margin);
        });
    }

    bool isLineBetween(const CSRect& gap) const {
        if (gap.IsEmpty())
            return false;
        const CSRect* line = std::upper_bound(
            lines.begin(), lines.end(), gap.Top, [](short top, const CSRect& rect) { return top < rect.Top; });
        for (; line != lines.end() && line->Top < gap.Bottom; ++line) {
            // The extra pixel of the gap lets the top of the lower column in, but its line ends
            // below the gap and is not taken for an obstacle.
            if (line->Bottom <= gap.Bottom && OverlapHorizontally(*line, gap))
                return true;
        }
        return false;
    }
};

CTableColumnsBuilder::CTableColumnsBuilder(const IExtractedObjects& extractedObjects, TLanguageKind languageKind,
    bool isDigitalPage, int lineHeight, bool allowWidePairs)
    : separators(extractedObjects.GetHorzBlackSeparators()),
      minWordQuality(HasIntricateLetters(languageKind) ? 512 : 550),
      isDigitalPage(isDigitalPage),
      lineHeight(lineHeight),
      allowWidePairs(allowWidePairs),
      leftColumns({2, 4, lineHeight, 4 * lineHeight}, columnCreator),
      rightColumns({2, 4, lineHeight, 4 * lineHeight}, columnCreator),
      centeredColumns({2, 4, lineHeight, 4 * lineHeight}, columnCreator) {
}

void CTableColumnsBuilder::AddLine(const CLineFragment& line) {
    const CSRect& rect = line.GetRect();
    if (rect.Width() < std::max(DivideRounded(lineHeight, 4), 1) ||
        rect.Height() < std::max(DivideRounded(lineHeight, 3), 1))
        return;
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    // The size is tested first, so First is not called on a line without words. A doubtful line is
    // still added, only marked as such.
    const bool isDoubtful = words.Size() == 1 &&
        (words.First()->GetRect().Width() < DivideRounded(lineHeight, 2) ||
            words.First()->GetQuality() < minWordQuality);
    leftColumns.AddObject(new CColumn(rect, TCA_Left), !isDoubtful);
    rightColumns.AddObject(new CColumn(rect, TCA_Right), !isDoubtful);
    centeredColumns.AddObject(new CColumn(rect, TCA_Center), !isDoubtful);
}

void CTableColumnsBuilder::Build(Kst::CArray<CTableColumnInfo>& columns) {
    columns.DeleteAll();
    for (CColumns* container : {&leftColumns, &rightColumns, &centeredColumns}) {
        container->ConnectAllNeighbours();
        // Has to be created before Run, because it copies the lines while they are still unmerged.
        CMergeQualityCalculator calculator(*this, *container);
        CBestFoundBuilder<CColumn>(calculator, MinMergeQuality).Run(*container);
        for (const CColumn* column = container->GetFirstObject(); column != nullptr;
             column = container->GetNextObject(*column)) {
            if (isLargeEnough(*column))
                columns.Add({column->GetRect(), static_cast<unsigned>(column->GetAlignment()), column->GetPosition()});
        }
    }
    removeNested(columns);
    columns.QuickSort([](const CTableColumnInfo& a, const CTableColumnInfo& b) {
        return a.Rect.Top != b.Rect.Top ? a.Rect.Top < b.Rect.Top : a.Rect.Left < b.Rect.Left;
    });
}

// Whether the column has three lines, or two that stand far apart or are short.
bool CTableColumnsBuilder::isLargeEnough(const CColumn& column) const {
    const CSRect& rect = column.GetRect();
    // Samples are not simply lines, since a merged column adds the counts of both parts to its
    // own. With a line height of 20, three samples need a height of 60 and also a height of 160, a
    // width of at most 80, or allowWidePairs.
    return column.GetSamplesCount() >= 5 ||
        (column.GetSamplesCount() >= 3 && rect.Height() >= 3 * lineHeight &&
            (rect.Height() >= 8 * lineHeight || rect.Width() <= 4 * lineHeight || allowWidePairs));
}

// Removes columns inside of others that stand at the same place, as they say nothing new.
void CTableColumnsBuilder::removeNested(Kst::CArray<CTableColumnInfo>& columns) const {
    const int tolerance = DivideRounded(lineHeight, 4);
    Kst::CArray<bool> areNested;
    areNested.SetSize(columns.Size());
    for (int i = 0; i < columns.Size(); i++) {
        for (int j = 0; j < columns.Size() && !areNested[i]; j++) {
            const int position =
                CColumn::GetRectPosition(columns[j].Rect, static_cast<TAlignment>(columns[i].Alignment));
            // The inner column is measured by the alignment of the outer one, whatever its own is.
            // Of two equal rectangles only the later can go, as a column already marked removes no
            // others.
            if (i != j && !areNested[j] && columns[i].Rect.IncludesRect(columns[j].Rect) &&
                std::abs(columns[i].Position - position) <= tolerance)
                areNested[j] = true;
        }
    }
    // Runs backwards so that a deletion does not shift the columns whose flags are still to be
    // read.
    for (int i = columns.Size() - 1; i >= 0; i--) {
        if (areNested[i])
            columns.DeleteAt(i);
    }
}

}
