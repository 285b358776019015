#include "Finders/TablesOfContents/ContentsCandidates.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Lines/MixedInversionLinesExtractor.h"
#include "Finders/TablesOfContents/ContentsLines.h"
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinCandidateQuality = 341; // a third
constexpr CQuality MinWhiteSeparatorQuality = 768;
constexpr int GapOfEntry = 2; // typical gaps of the line
constexpr int MaxSideWidthToKernel = 20; // of the narrower side

bool doKernelsShareRow(const CLineDocumentModelObject& a, const CLineDocumentModelObject& b) {
    return a.GetUpperLine() <= b.GetBaseLine() && b.GetUpperLine() <= a.GetBaseLine();
}

void dropLinesBesideMiddleLines(CLineObjects& lines, const CLineObjects& middleLines) {
    RemoveIf(lines, [&](const Kst::CPtr<CLineDocumentModelObject>& line) {
        return std::ranges::any_of(middleLines,
            [&](const Kst::CPtr<CLineDocumentModelObject>& middle) { return doKernelsShareRow(*line, *middle); });
    });
}

int countInverted(const CLineObjects& lines) {
    return static_cast<int>(std::ranges::count_if(
        lines, [](const Kst::CPtr<CLineDocumentModelObject>& line) { return line->IsInverted(); }));
}

bool isMixed(const CLineObjects& lines) {
    const int invertedCount = countInverted(lines);
    return invertedCount > 0 && invertedCount < lines.Size();
}

// Keeps the lines that are light on dark, or those that are not; the others become middle lines. False when none would
// be left.
bool keepLinesOfInversion(CLineObjects& lines, bool isInverted, CLineObjects& middleLines) {
    const int count = countInverted(lines);
    if ((isInverted ? count : lines.Size() - count) == 0)
        return false;
    for (int i = lines.Size() - 1; i >= 0; i--) {
        if (lines[i]->IsInverted() != isInverted) {
            middleLines.Add(lines[i]);
            lines.DeleteAt(i);
        }
    }
    return true;
}

// Leaves titles and numbers that are both dark on light, or both light on dark.
bool unifyInversion(CContentsCandidate& candidate) {
    CLineObjects& left = candidate.LeftLines;
    CLineObjects& right = candidate.RightLines;
    if (!isMixed(right))
        return keepLinesOfInversion(left, right.First()->IsInverted(), candidate.MiddleLines);
    return !isMixed(left) && keepLinesOfInversion(right, left.First()->IsInverted(), candidate.MiddleLines);
}

CQuality calculateAlignmentQuality(const CLineObjects& lines, std::initializer_list<TParagraphAlignment> alignments) {
    CAlignmentCalculator calculator(false);
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        calculator.AddLine(*line);
    calculator.Calculate();
    CQuality best = CQuality::WorstQuality;
    for (const TParagraphAlignment alignment : alignments)
        best = std::max(best, calculator.GetAlignmentQuality(alignment));
    return best;
}

// Rates the number of lines on one side, compared with the lines that cross the gap.
CQuality calculateSideQuality(int sideCount, int middleCount) {
    const int tooFew = middleCount / 4;
    if (sideCount <= tooFew)
        return CQuality::WorstQuality;
    return sideCount >= middleCount ? CQuality::BestQuality : CQuality(sideCount - tooFew, middleCount - tooFew);
}

// Rates the lines around the gap. A good candidate has few lines that cross it, and those of each kind are aligned.
CQuality calculateStructureQuality(const CContentsCandidate& candidate) {
    const int leftCount = candidate.LeftLines.Size();
    const int rightCount = candidate.RightLines.Size();
    const int middleCount = candidate.MiddleLines.Size();
    CQuality quality = CQuality::BestQuality;
    if (middleCount > 0) {
        const int tooMany = 4 * std::max(leftCount, rightCount);
        quality =
            quality * (middleCount >= tooMany ? CQuality::WorstQuality : CQuality(tooMany - middleCount, tooMany));
        quality = quality * calculateSideQuality(leftCount, middleCount);
        quality = quality * calculateSideQuality(rightCount, middleCount);
    }
    const auto addAlignment = [&quality](
                                  const CLineObjects& lines, std::initializer_list<TParagraphAlignment> alignments) {
        if (lines.Size() > 1) {
            quality = quality *
                CQuality::CombineQualities(CQuality::BestQuality, 16, calculateAlignmentQuality(lines, alignments), 1);
        }
    };
    addAlignment(candidate.LeftLines, {PA_Left});
    addAlignment(candidate.RightLines, {PA_Right});
    addAlignment(candidate.MiddleLines, {PA_Left, PA_Right, PA_Centre});
    return quality;
}

}

CContentsCandidatesBuilder::CContentsCandidatesBuilder(const CContentsArea& area, const CContentsLines& lines)
    : area(area), lines(lines), extractedObjects(*area.PageObjects.GetExtractedObjects()) {
}

void CContentsCandidatesBuilder::Build(const CContentsGroupsFinder::CGroups& groups, CCandidates& candidates) const {
    CCandidates found;
    for (const CContentsGroup& group : groups) {
        Kst::CPtrOwner<CContentsCandidate> candidate = buildCandidate(group);
        if (candidate != nullptr && candidate->GetQuality() >= MinCandidateQuality)
            found.Add(candidate.Detach());
    }
    found.QuickSort(Kst::DescendingPtrByMethod<CContentsCandidate, CQuality, &CContentsCandidate::GetQuality>());
    for (int i = 0; i < found.Size(); i++) {
        for (int j = found.Size() - 1; j > i; j--) {
            if (DoRectsOverlap(found[i]->Rect, found[j]->Rect) && found[j]->GetQuality() < found[i]->GetQuality() * 512)
                found.DeleteAt(j);
        }
    }
    candidates.AppendAllFrom(found);
}

Kst::CPtrOwner<CContentsCandidate> CContentsCandidatesBuilder::buildCandidate(const CContentsGroup& group) const {
    CSRect linesRect;
    CLineObjects crossingLines;
    if (!sortLines(group, linesRect, crossingLines))
        return {};
    const CSRect& areaRect = lines.GetAreaRect();
    const CSRect leftSide(areaRect.Left, linesRect.Top, group.Column.Begin, linesRect.Bottom);
    const CSRect rightSide(group.Column.End, linesRect.Top, areaRect.Right, linesRect.Bottom);

    Kst::CPtrOwner<CContentsCandidate> candidate(new CContentsCandidate);
    CFragments lostWords;
    if (!extractSideLines(leftSide, candidate->LeftLines, lostWords) ||
        !extractSideLines(rightSide, candidate->RightLines, lostWords))
        return {};
    RemoveIf(crossingLines,
        [&](const Kst::CPtr<CLineDocumentModelObject>& line) { return crossesByLeader(*line, group.Column); });
    if (!extractMiddleLines(crossingLines, candidate->MiddleLines, lostWords))
        return {};
    dropLinesBesideMiddleLines(candidate->LeftLines, candidate->MiddleLines);
    dropLinesBesideMiddleLines(candidate->RightLines, candidate->MiddleLines);
    if (candidate->LeftLines.IsEmpty() || candidate->RightLines.IsEmpty() || !unifyInversion(*candidate))
        return {};

    SortRectObjectsByPosition(candidate->MiddleLines, true);
    for (const CLineObjects* part : {&candidate->LeftLines, &candidate->RightLines, &candidate->MiddleLines})
        candidate->Rect.UnionRect(UniteRects(*part));
    candidate->StructureQuality = calculateStructureQuality(*candidate);
    candidate->WhiteSeparatorsQuality = calculateWhiteSeparatorsQuality(*candidate);
    candidate->GapEmptinessQuality = calculateGapEmptinessQuality(*candidate);
    const CTextColumnQualityCalculator calculator(&area.PageObjects, area.IsRotatedImage);
    candidate->TextColumnQuality = calculator.CalculateLostWordsQuality(*CreateRegion(UniteRects(leftSide, rightSide)),
        lostWords, lines.CalculateMedianKernelHeight(group.GetFirst(), group.GetLast() + 1));
    return candidate;
}

// Whether enough of the lines have the gap, and whether one side of it is narrow as a column of page numbers is.
bool CContentsCandidatesBuilder::sortLines(
    const CContentsGroup& group, CSRect& rect, CLineObjects& crossingLines) const {
    const CShortInterval& column = group.Column;
    const int first = group.GetFirst();
    const int count = group.GetLast() + 1 - first;
    if (count < 2)
        return false;
    int leftCount = 0;
    int rightCount = 0;
    for (int i = first; i < first + count; i++) {
        CLineDocumentModelObject& line = lines[i];
        rect.UnionRect(line.GetRect());
        if (!area.Region.ContainsRect(line.GetRect()))
            return false;
        if (line.GetRight() <= column.Begin)
            leftCount++;
        else if (line.GetLeft() >= column.End)
            rightCount++;
        else if (!lines.HasGapAtColumn(i, column, GapOfEntry))
            crossingLines.Add(&line);
    }
    if (3 * crossingLines.Size() > 2 * count || 4 * leftCount > 3 * count || 4 * rightCount > 3 * count)
        return false;
    const int leftWidth = column.Begin - rect.Left;
    const int rightWidth = rect.Right - column.End;
    return std::min(leftWidth, rightWidth) <=
        MaxSideWidthToKernel * lines.CalculateMedianKernelHeight(first, first + count) &&
        (3 * rightWidth <= 2 * leftWidth || 3 * leftWidth <= 2 * rightWidth);
}

bool CContentsCandidatesBuilder::extractSideLines(
    const CSRect& side, CLineObjects& sideLines, CFragments& lostWords) const {
    if (side.IsEmpty())
        return false;
    const Kst::CPtr<Image::IRegion> region = CreateRegion(side);
    region->Intersect(area.Region);
    if (region->IsEmpty())
        return false;
    CMixedInversionLinesExtractor extractor(
        region.Ptr(), &area.PageObjects, area.RxycPage, area.IsRotatedImage, area.IsVerticallyMirroredImage);
    extractor.SetSkipLinesMerging(true);
    extractor.SetSkipUnderlinesJoining(true);
    extractor.SetAddBandKernels(false);
    CExtractedLines extractedLines;
    extractor.Extract(extractedLines);
    if (extractedLines.Lines.IsEmpty() || !extractedLines.EmptyKernels.IsEmpty())
        return false;
    sideLines = extractedLines.Lines;
    lostWords.Append(extractedLines.Fragments);
    return true;
}

// Whether the line crosses the column only by the dots between title and number, which make one line of both.
bool CContentsCandidatesBuilder::crossesByLeader(
    const CLineDocumentModelObject& line, const CShortInterval& column) const {
    auto leaders = extractedObjects.GetHorzDottedSeparators().FindInRect(line.GetRect());
    return std::ranges::any_of(leaders, [&](const CDottedSeparator* leader) {
        return leader->GetLeft() < column.End && column.Begin < leader->GetRight() &&
            line.GetRect().IncludesRect(leader->GetRect()) &&
            std::abs(leader->GetBottom() - line.GetBaseLine()) <= line.GetKernelHeight() / 8;
    });
}

bool CContentsCandidatesBuilder::extractMiddleLines(
    const CLineObjects& crossingLines, CLineObjects& middleLines, CFragments& lostWords) const {
    for (const Kst::CPtr<CLineDocumentModelObject>& line : crossingLines) {
        const CSRect rect = line->GetRect();
        RemoveIf(
            lostWords, [&rect](const Kst::CPtr<CWordFragment>& word) { return rect.IncludesRect(word->GetRect()); });
        CLinesExtractor extractor(CreateRegion(rect).Ptr(), &area.PageObjects, nullptr, line->IsInverted(),
            area.IsRotatedImage, area.IsVerticallyMirroredImage);
        extractor.SetSkipLinesMerging(true);
        Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>> dropCaps;
        CFragments fragments;
        const Kst::CPtr<CLineDocumentModelObject> middleLine = extractor.ExtractSingleLine(dropCaps, fragments);
        if (middleLine == nullptr)
            return false;
        middleLines.Add(middleLine);
        lostWords.Append(fragments);
    }
    return true;
}

// Rates white gaps within the lines. One through several titles, or several numbers, parts them as the columns of a
// table.
CQuality CContentsCandidatesBuilder::calculateWhiteSeparatorsQuality(const CContentsCandidate& candidate) const {
    const int maxCount = 2 * (candidate.LeftLines.Size() + candidate.RightLines.Size());
    const auto rateSide = [maxCount](const CLineObjects& sideLines, const CSRect& gap) {
        const int count =
            static_cast<int>(std::ranges::count_if(sideLines, [&gap](const Kst::CPtr<CLineDocumentModelObject>& line) {
                return gap.Top <= line->GetTop() && line->GetBottom() <= gap.Bottom && line->GetLeft() <= gap.Left &&
                    gap.Right <= line->GetRight();
            }));
        return count < 2 ? CQuality::BestQuality : CQuality(maxCount + 1 - count, maxCount);
    };
    CQuality leftQuality = CQuality::BestQuality;
    CQuality rightQuality = CQuality::BestQuality;
    auto gaps = extractedObjects.GetVertWhiteSeparators().FindInRect(candidate.Rect);
    for (const CWhiteSeparator* gap : gaps) {
        if (gap->GetQuality() < MinWhiteSeparatorQuality || gap->GetLeft() < candidate.Rect.Left ||
            gap->GetRight() > candidate.Rect.Right)
            continue;
        leftQuality = leftQuality * rateSide(candidate.LeftLines, gap->GetRect());
        rightQuality = rightQuality * rateSide(candidate.RightLines, gap->GetRect());
    }
    return rightQuality * leftQuality;
}

CQuality CContentsCandidatesBuilder::calculateGapEmptinessQuality(const CContentsCandidate& candidate) const {
    const CSRect left = UniteRects(candidate.LeftLines);
    const CSRect right = UniteRects(candidate.RightLines);
    const CSRect gap(left.Right, std::max(left.Top, right.Top), right.Left, std::min(left.Bottom, right.Bottom));
    if (gap.IsEmpty())
        return CQuality::WorstQuality;
    auto words = extractedObjects.GetWordFragments().FindInRect(gap);
    const Kst::CPtr<Image::IRegion> gapRegion = CreateRegion(gap);
    int textHeight = 0;
    for (const CWordFragment* word : words) {
        const Kst::CPtr<Image::IRegion> part = IntersectRegions(*word->GetRegion(), *gapRegion);
        if (part->IsEmpty())
            continue;
        const int height = part->GetBoundingRect().Height();
        const CQuality quality = word->GetQuality() | GetOppositeQuality(word->GetSecondQuality());
        textHeight += height / 8 + static_cast<int>(quality.Scale(height + 1 - height / 8));
    }
    return FallingQuality(textHeight, {0, gap.Height()});
}

}
