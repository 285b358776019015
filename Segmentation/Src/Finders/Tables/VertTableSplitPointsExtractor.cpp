#include "Finders/Tables/VertTableSplitPointsExtractor.h"

#include "Finders/Tables/Structures/InvertedZoneEdges.h"
#include "Finders/Tables/Structures/TableAlignedTexts.h"
#include "Finders/Tables/Structures/TableColumnGapRater.h"
#include "Finders/Tables/Structures/TableColumnGaps.h"
#include "Finders/Tables/Structures/TableWhiteRectColumns.h"
#include <algorithm>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int UnknownLineHeight = 8; // points
constexpr int UnknownWordHeight = 6; // points
constexpr int MaxProfiledLinesCount = 10000;
constexpr int MinColumnsProbability = 128;

const CQuality MinShortRuleQuality = 513;
const CQuality MaxDoubtfulRuleQuality = 921;
const CQuality MinNarrowGapQuality = 682;

void multiplyQuality(CSplitPoint& splitPoint, CQuality factor) {
    splitPoint.SetQuality(splitPoint.GetQuality() * factor);
}

}

CVertTableSplitPointsExtractor::CVertTableSplitPointsExtractor(const CSRect& rect, Scrivo::IPageObjects* pageObjects,
    CLineFragments* lines, const Kst::CArray<CSeparatorVariant>& separators, int lineHeight, int wordHeight,
    const Kst::CArray<CTableColumnInfo>& columns)
    : rect(rect),
      pageObjects(pageObjects),
      lines(lines),
      separators(separators),
      minGap(getKnownHeight(lineHeight, UnknownLineHeight)),
      minNarrowGap(getKnownHeight(wordHeight, UnknownWordHeight)),
      columns(columns) {
    Kst::Check(lines != nullptr && minGap > 0);
}

int CVertTableSplitPointsExtractor::getKnownHeight(int height, int points) const {
    return height > 0 ? height : ConvertPointsToPixels(points, pageObjects->GetExtractedObjects()->GetResolution());
}

void CVertTableSplitPointsExtractor::Extract(CSplitPoints& splitPoints) {
    splitPoints.DeleteAll();
    Kst::CArray<const CDottedSeparator*> leaders;
    findExplicitSplitPoints(splitPoints, leaders);
    if (!OnlyExplicitSplitPoints)
        addWhiteSplitPoints(leaders, splitPoints);
    SortSplitPointsByPosition(splitPoints);
    lowerNarrowGaps(splitPoints);
    if (!OnlyExplicitSplitPoints && lines->Size() <= MaxProfiledLinesCount) {
        AddCutsBeforeAlignedTexts(*pageObjects->GetExtractedObjects(), rect, *lines, minGap, splitPoints);
        SortSplitPointsByPosition(splitPoints);
    }
}

void CVertTableSplitPointsExtractor::findExplicitSplitPoints(
    CSplitPoints& splitPoints, Kst::CArray<const CDottedSeparator*>& leaders) const {
    CSplitPoints rules;
    CSplitPoints dots;
    CSplitPoints gradients;
    for (const CSeparatorVariant& separator : separators) {
        const CSRect part = IntersectRects(separator.GetRect(), rect);
        if (!separator.IsVertical() || part.IsEmpty())
            continue;
        const auto add = [&part](CSplitPoints& list, unsigned kind, CQuality quality) {
            list.Add(new CSplitPoint(true, part, kind));
            list.Last()->SetQuality(quality);
        };
        const CQuality quality = separator.GetQuality();
        if (separator.IsBlack()) {
            if (separator.GetHeight() > 2 * minGap)
                add(rules, SPK_BlackSeparator, quality);
            else if (quality >= MinShortRuleQuality)
                add(rules, SPK_BlackSeparator, CQuality::CombineQualities(CQuality::WorstQuality, 1, quality, 1));
        } else if (separator.IsDotted()) {
            if (isDottedRule(*separator.GetDottedSeparator()))
                add(dots, SPK_DottedSeparator, quality);
            else
                leaders.Add(separator.GetDottedSeparator());
        } else if (separator.IsGradient()) {
            const CQuality lengthQuality = RisingQuality(separator.GetHeight(), {rect.Height() / 2, rect.Height()});
            add(gradients, SPK_GradientSeparator, separator.HasXInfo() ? quality * lengthQuality : quality);
        }
    }
    CSplitPoints zoneEdges;
    if (!SkipInvertedZones)
        addInvertedZones(zoneEdges);

    for (CSplitPoints* list : {&rules, &dots, &gradients, &zoneEdges}) {
        SortRectObjectsByLeft(*list);
        MergeTableColumnCuts(*list, 0, false, CQuality::BestQuality);
    }
    MergeTableColumnCuts(rules, minGap, true, MaxDoubtfulRuleQuality);
    MergeTableColumnCuts(rules, 0, false, CQuality::BestQuality);
    for (CSplitPoints* list : {&rules, &dots, &gradients})
        addThinMarks(*list);

    const struct {
        const CSplitPoints& SplitPoints;
        int MinLength; // in least gaps
    } lists[] = {{rules, 2}, {gradients, 5}, {dots, 8}, {zoneEdges, 3}};
    for (const auto& list : lists) {
        const int length = list.MinLength * minGap;
        for (const Kst::CPtr<CSplitPoint>& splitPoint : list.SplitPoints)
            multiplyQuality(*splitPoint, RisingQuality(splitPoint->GetRect().Height(), {length / 2, length}));
        splitPoints.Append(list.SplitPoints);
    }
}

// Whether the dots are a rule. Dots as far apart as lines are leaders, and so are rows of marks as high as letters.
bool CVertTableSplitPointsExtractor::isDottedRule(const CDottedSeparator& separator) const {
    if (separator.GetQuality() == CQuality::BestQuality && separator.GetRect().Width() < minGap / 8)
        return true;
    const int period = separator.CalculateDotPeriod();
    if (period == -1 || (period > minGap && period < 3 * minGap))
        return false;
    const CRasterComponents* const dots = separator.GetDots();
    if (dots == nullptr)
        return true;
    const auto lettersCount = std::ranges::count_if(*dots, [this](const CRasterComponent* dot) {
        return dot->GetRect().Height() > minGap / 2 && dot->GetRect().Height() < 2 * minGap;
    });
    return dots->Size() >= 3 * lettersCount;
}

void CVertTableSplitPointsExtractor::addInvertedZones(CSplitPoints& splitPoints) const {
    auto zones = pageObjects->GetExtractedObjects()->GetInvertedZones().FindInRect<CInvertedZone>(rect);
    for (const CInvertedZone* zone : zones) {
        if (IsSignInLine(*zone, minGap))
            continue;
        const CShortInterval edges = GetInvertedZoneEdges(*zone, true);
        for (const int edge : {edges.Begin, edges.End}) {
            const CSRect part = IntersectRects({edge - 1, zone->GetTop(), edge + 1, zone->GetBottom()}, rect);
            if (edge <= rect.Left || edge >= rect.Right || part.IsEmpty())
                continue;
            splitPoints.Add(new CSplitPoint(true, part, SPK_InvertedZoneEdge));
            splitPoints.Last()->SetQuality(zone->GetQuality());
        }
    }
}

// Adds upright strokes on the cut, which may be pieces of a badly printed rule.
void CVertTableSplitPointsExtractor::addThinMarks(CSplitPoints& splitPoints) const {
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        Kst::CFastArray<CWordFragment*, 64> words;
        pageObjects->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(
            {splitPoint->GetLeft(), rect.Top, splitPoint->GetRight(), rect.Bottom}, words);
        for (const CWordFragment* word : words) {
            const CSRect& mark = word->GetRect();
            if (mark.Width() <= minGap / 2 && mark.Height() >= 4 * mark.Width() &&
                mark.Left + 1 < splitPoint->GetRight() && splitPoint->GetLeft() < mark.Right - 1)
                splitPoint->AddPart({IntersectRects(mark, rect), SPK_ThinObject});
        }
    }
}

void CVertTableSplitPointsExtractor::addWhiteSplitPoints(
    const Kst::CArray<const CDottedSeparator*>& leaders, CSplitPoints& splitPoints) const {
    const Scrivo::IPageInfo& pageInfo = *pageObjects->GetPageInfo();
    const CTableColumnsSearch search = {rect, *pageObjects->GetExtractedObjects(), *lines, separators, columns, minGap,
        minNarrowGap, IsDigitalPage(pageInfo), IsCjkLanguageKind(pageInfo.GetLanguageKind()), UseWordFragments,
        MergePeaksByColumns};
    CSplitPoints whiteSplitPoints;
    if (lines->Size() > MaxProfiledLinesCount)
        FindWhiteRectColumns(search, whiteSplitPoints);
    else
        findGaps(search, leaders, whiteSplitPoints);
    const CTableColumnGapRater rater(search);
    for (const Kst::CPtr<CSplitPoint>& splitPoint : whiteSplitPoints)
        multiplyQuality(*splitPoint, rater.CalculatePunctuationPenalty(*splitPoint));
    splitPoints.Append(whiteSplitPoints);
}

void CVertTableSplitPointsExtractor::findGaps(const CTableColumnsSearch& search,
    const Kst::CArray<const CDottedSeparator*>& leaders, CSplitPoints& splitPoints) const {
    const CTableColumnGapsFinder gapsFinder(search, leaders);
    const CTableColumnGapRater rater(search);
    Kst::CArray<CShortInterval> gaps;
    if (gapMaskImage != nullptr)
        findProbableGaps(gaps);
    else
        gapsFinder.Find(gaps);

    const Kst::CArray<int>& profile = gapsFinder.GetProfile();
    for (const CShortInterval& gap : gaps) {
        const CSRect part = IntersectRects({gap.Begin, rect.Top, gap.End, rect.Bottom}, rect);
        if (part.IsEmpty())
            continue;
        const Kst::CPtr<CSplitPoint> splitPoint = new CSplitPoint(true, part, SPK_WhiteGap);
        splitPoint->SetPosition(
            rect.Left + FindMinIndex(profile.GetPtr(), part.Left - rect.Left, part.Right - rect.Left));
        splitPoint->SetQuality(
            gapQualityImage != nullptr ? calculateProbableQuality(part) : rater.CalculateGapQuality(gap, profile));
        splitPoints.Add(splitPoint);
    }
    SortRectObjectsByLeft(splitPoints);
    MergeTableColumnCuts(splitPoints, 0, false, CQuality::BestQuality);
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        splitPoint->SetPosition(findPosition(profile, IntersectRects(splitPoint->GetRect(), rect)));
        rater.CorrectBySeparators(*splitPoint);
    }
}

// The middle of the widest stretch with the least text.
int CVertTableSplitPointsExtractor::findPosition(const Kst::CArray<int>& profile, const CSRect& gap) const {
    const int* const values = profile.GetPtr();
    const int to = gap.Right - rect.Left;
    const int least = values[FindMinIndex(values, gap.Left - rect.Left, to)];
    CShortInterval widest;
    for (int begin = gap.Left - rect.Left; begin < to;) {
        begin = FindFirstNotGreater(values, begin, to, least);
        if (begin == to)
            break;
        const int end = FindFirstNotLess(values, begin, to, least + 1);
        if (end - begin > widest.Length())
            widest = {begin, end};
        begin = end;
    }
    return rect.Left + (widest.Begin + widest.End) / 2;
}

void CVertTableSplitPointsExtractor::findProbableGaps(Kst::CArray<CShortInterval>& gaps) const {
    const Kst::CPtr<Image::IRegion> region = gapMaskImage->Binarize(MinColumnsProbability, nullptr);
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    region->GetComponents(parts, false);
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const CSRect partRect(part->GetBoundingRect());
        if (partRect.Left > rect.Left && partRect.Right < rect.Right)
            gaps.Add({partRect.Left, partRect.Right});
    }
}

CQuality CVertTableSplitPointsExtractor::calculateProbableQuality(const CSRect& gap) const {
    Kst::CRect imageRect = gap;
    gapQualityImage->ConvertFromExtractedObjectsToProbImage(imageRect);
    return CQuality::FromRatio(gapQualityImage->CalculateMeanPixelValue(imageRect));
}

// Lowers the quality of gaps much narrower than those around them, which are mostly spaces between words.
void CVertTableSplitPointsExtractor::lowerNarrowGaps(const CSplitPoints& splitPoints) const {
    const int maxWidth = IsDigitalPage(*pageObjects->GetPageInfo()) ? minGap : 3 * minGap / 2;
    for (int i = 1; i + 1 < splitPoints.Size(); i++) {
        const int width = splitPoints[i]->GetRect().Width();
        if (splitPoints[i]->IsDrawn() || width > maxWidth)
            continue;
        const int neighbourWidth =
            std::min(splitPoints[i - 1]->GetRect().Width(), splitPoints[i + 1]->GetRect().Width());
        const CQuality quality = RisingQuality(
            width, {std::min(neighbourWidth / 4, maxWidth / 2) - 1, std::min(neighbourWidth / 2, maxWidth) + 1});
        multiplyQuality(*splitPoints[i], quality | MinNarrowGapQuality);
    }

    Kst::CFastArray<int, 64> widths;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (!splitPoint->IsDrawn())
            widths.Add(splitPoint->GetRect().Width());
    }
    if (widths.IsEmpty())
        return;
    const int usualWidth = CalculateQuantile(widths, {1, 4}) / 4 + 1;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        const int width = splitPoint->GetRect().Width();
        if (!splitPoint->IsDrawn() && width <= minGap)
            multiplyQuality(*splitPoint, RisingQuality(width, {0, usualWidth}));
    }
}

}
