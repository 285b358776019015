#include "Models/Comparison/TextColumnsComparator.h"

#include "Finders/Lines/BulletExpert.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ColumnsAgainstColumn.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/Wrappers/InvertedDocumentModelGenerator.h"
#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CColumn = CTextColumnDocumentModelObject;
using CLine = CLineDocumentModelObject;
using CColumnsPage = CMultyColumnDocumentModelInstance;
using CColumnPage = CSingleColumnDocumentModelInstance;

constexpr int MaxVotesOfIncutEdge = 10;
constexpr int VotesOfTableInColumn = 8;
constexpr int VotesOfPageGap = 20;

// Two pages with no more white between them than between the columns of one page are one page.
int rateTwoPages(const CTwoPagesDocumentModelInstance& twoPages, const CColumnsPage& page) {
    const int columnsCount = page.GetColumns().Size();
    Kst::CArray<const CInstance*> pages;
    twoPages.CollectWrappedInstances(pages);
    if (columnsCount < 3 || pages.Size() != 2)
        return 0;
    int gapsSum = 0;
    for (int i = 1; i < columnsCount; i++)
        gapsSum += std::max(page.GetColumns()[i]->GetLeft() - page.GetColumns()[i - 1]->GetRight(), 0);
    const int meanGap = gapsSum / columnsCount;
    const Kst::CRect first = pages[0]->GetRegion().GetBoundingRect();
    const Kst::CRect second = pages[1]->GetRegion().GetBoundingRect();
    const int pageGap = CalculateGap(first.Left, first.Right, second.Left, second.Right);
    return meanGap > 0 && pageGap > 0 && pageGap <= 2 * meanGap ? -VotesOfPageGap * pageGap / meanGap : 0;
}

// Where the text beside an incut begins or ends in the rows of a line; -1 when the incut has no pixels there.
int getIncutEdge(const CTextColumnIncut& incut, const CSRect& line) {
    if (!incut.HasOwnRegion())
        return incut.IsLeft() ? incut.GetRect().Right : incut.GetRect().Left;
    const Kst::CPtr<Image::IRegion> region = incut.GetRegion();
    Kst::CArray<int> edges;
    for (int y = line.Top; y < line.Bottom; y++) {
        const Image::CRleRun* run = region->GetRowRuns(y);
        if (*run == Image::RleRowEnd)
            continue;
        while (incut.IsLeft() && run[1] != Image::RleRowEnd)
            run++;
        edges.Add(incut.IsLeft() ? run->End : run->Start);
    }
    return edges.IsEmpty() ? -1 : CalculateMedian(edges);
}

// Is the gap at x one like all others of the line?
CQuality calculateGapRegularity(const CLine& line, int x) {
    Kst::CArray<CShortInterval> words, gaps;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        words.Add({word->GetLeft(), word->GetRight()});
    MergeIntervals(words, line.GetKernelHeight() / 2);
    GetIntervalGaps(words, gaps);
    int gap = 0;
    Kst::CArray<int> otherGaps;
    for (int i = 0; i < gaps.Size(); i++) {
        const bool isAtX = words[i].Begin + words[i].End < 2 * x && words[i + 1].Begin + words[i + 1].End >= 2 * x;
        if (isAtX)
            gap = gaps[i].Length();
        else
            otherGaps.Add(gaps[i].Length());
    }
    const int usualGap = otherGaps.IsEmpty() ? 0 : CalculateMedian(otherGaps);
    return CalculateQualityByRange(gap, {usualGap, 2 * usualGap});
}

// Speaks for a column whose lines run on where the other one has incuts.
int rateLinesAtIncuts(const CColumnPage& page, const CColumnPage& other) {
    const CLineObjects lines = GetTextLines(page.GetTextColumn());
    int votes = 0;
    for (const CIncutEntry& entry : other.GetIncuts()) {
        const CTextColumnIncut& incut = entry.Incut;
        if (!incut.IsLeft() && !incut.IsRight())
            continue;
        for (const Kst::CPtr<CLine>& line : lines) {
            if (!DoRectsOverlap(line->GetRect(), incut.GetRect()))
                continue;
            const int x = getIncutEdge(incut, line->GetRect());
            if (line->GetLeft() <= x && x < line->GetRight())
                votes += ToVotes(calculateGapRegularity(*line, x), MaxVotesOfIncutEdge);
        }
    }
    return votes;
}

// By the first kinds of instances that both fit; the second value tells whether there are any.
bool ratePair(const CInstancesComparisonContext& context, const CInstance& first, const CInstance& second, int& votes) {
    const auto* const column = FindModelInstance<CColumnPage>(&first);
    const auto* const twoPages = FindModelInstance<CTwoPagesDocumentModelInstance>(&first);
    const auto* const otherColumns = FindModelInstance<CColumnsPage>(&second);
    const auto* const otherColumn = FindModelInstance<CColumnPage>(&second);
    if (column != nullptr && otherColumns != nullptr)
        votes = RateColumnAgainstColumns(
            column->GetTextColumn(), *otherColumns, *context.Context.GetPageObjects()->GetExtractedObjects());
    else if (twoPages != nullptr && otherColumns != nullptr)
        votes = rateTwoPages(*twoPages, *otherColumns);
    else if (column != nullptr && otherColumn != nullptr)
        votes = rateLinesAtIncuts(*column, *otherColumn) - rateLinesAtIncuts(*otherColumn, *column);
    else
        return false;
    return true;
}

const CColumnsPage* findColumnsPage(const CInstance& instance) {
    if (const auto* const page = FindModelInstance<CColumnsPage>(&instance))
        return page;
    const auto* const inverted = FindModelInstance<CInvertedDocumentModelInstance>(&instance);
    return inverted == nullptr ? nullptr : FindModelInstance<CColumnsPage>(inverted->GetWrappedInstance());
}

bool hasTable(const CColumn& column) {
    return std::any_of(column.GetObjects().begin(), column.GetObjects().end(),
        [](const Kst::CPtr<CDocumentModelObject>& object) { return object->GetType() == MOT_Table; });
}

bool hasList(const CColumnsPage& page) {
    IExtractedObjects* const extractedObjects = page.GetPageObjects()->GetExtractedObjects();
    const int defaultHeight = ConvertPointsToPixels(4, extractedObjects->GetResolution());
    return std::any_of(page.GetColumns().begin(), page.GetColumns().end(), [&](const Kst::CPtr<CColumn>& column) {
        const int height = column->GetKernelHeight() < 1 ? defaultHeight : column->GetKernelHeight();
        return !hasTable(*column) && CBulletExpert(extractedObjects, height).HasBulletColumn(column->GetRect(), 3);
    });
}

// Lists in columns are easily taken for tables.
int rateTablesInColumns(const CInstance& instance, const CColumnsPage& page) {
    const CLeafBlocks tables = GetLeafBlocks(instance, FBT_Table);
    if (tables.IsEmpty() || !hasList(page))
        return 0;
    const Kst::CPtr<Image::IRegion> columnsRegion = CreateRegion();
    for (const Kst::CPtr<CColumn>& column : page.GetColumns())
        columnsRegion->Unite(column->GetRegion() != nullptr ? *column->GetRegion() : *CreateRegion(column->GetRect()));
    const Kst::CPtr<const Image::IRegion> columnsOnImage = ConvertRegionToImage(*columnsRegion, *page.GetPageObjects());
    const bool isInColumn = std::any_of(tables.begin(), tables.end(), [&](const Kst::CPtr<const CFoundBlock>& table) {
        return columnsOnImage->Intersects(
            *ConvertRegionToImage(*CreateRegion(table->GetRect()), *instance.GetPageObjects()));
    });
    return isInColumn ? -VotesOfTableInColumn : 0;
}

}

int CompareByTextColumns(const CInstancesComparison& comparison) {
    const CInstance& first = comparison.Pair.GetFirst();
    const CInstance& second = comparison.Pair.GetSecond();
    int votes = 0;
    if (!ratePair(comparison.Context, first, second, votes) && ratePair(comparison.Context, second, first, votes))
        votes = -votes;
    if (const CColumnsPage* const page = findColumnsPage(first))
        return votes - rateTablesInColumns(second, *page);
    if (const CColumnsPage* const page = findColumnsPage(second))
        return votes + rateTablesInColumns(first, *page);
    return votes;
}

}
