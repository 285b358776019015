/*
 * Finds titles that run sideways along the left and right edges of an area and can cut them out of
 * it. The constructor gathers the page data and the bands between parallel rules, whose words are
 * later ignored. The search tries the words of the source document first and turns to the image
 * only when these add no title on either side. Both ways pick a seed object in a side strip, grow
 * a group around it and make one title of the group. The resulting lists can then be handed back
 * to get a copy of the area without them.
 */
#include "Finders/RunningTitles/VerticalRunningTitleHypothesesFinder.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <TextLayer.h>

namespace Folian {

namespace {

constexpr int StripShare = 4; // of the area's width, and of its height above and below a title
constexpr int BandTolerancePoints = 4;
constexpr int MinBandPoints = 24;

constexpr CQuality MinCompanionQuality = 962;
constexpr CQuality MinIntricateCompanionQuality = 341;
constexpr CQuality MinNoiseQuality = 512;

constexpr CQuality MaxNoiseLineQuality = 409;
constexpr int MinLineElongation = 2;
constexpr int ThinLinePoints = 5;
// The range begins below any real ratio, so that even a squat line keeps some quality and can
// still be chosen when nothing better exists.
const CQualityRange<Kst::rational> ElongationRange = {-1, 16};
constexpr CQuality MinTextWeight = 32;

int getCommonColumns(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Left, a.Right}, {b.Left, b.Right});
}
int getCommonRows(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Top, a.Bottom}, {b.Top, b.Bottom});
}

// Whether the object stands above, below or close beside the group, and is about as wide as its seed.
bool belongsToGroup(const CSRect& rect, const CSRect& group, int seedWidth) {
    if (rect.Width() < seedWidth / 2 || rect.Width() > 2 * seedWidth)
        return false;
    return getCommonColumns(rect, group) >= seedWidth / 3 ||
        (getCommonRows(rect, group) >= rect.Height() / 2 && CalculateHorzGap(rect, group) <= seedWidth);
}

// Leaves the objects of one title.
template <class T> void groupAroundSeed(int seed, Kst::CArray<T*>& objects) {
    Kst::CFastArray<bool, 64> isInGroup;
    isInGroup.SetSize(objects.Size());
    isInGroup[seed] = true;
    const bool isInverted = objects[seed]->IsInverted();
    const int seedWidth = objects[seed]->GetRect().Width();
    CSRect group = objects[seed]->GetRect();
    // Each new member enlarges the group's rectangle, which may admit objects that were refused
    // earlier, so the passes repeat until nothing is added.
    for (bool hasGrown = true; hasGrown;) {
        hasGrown = false;
        for (int i = 0; i < objects.Size(); i++) {
            const CSRect& rect = objects[i]->GetRect();
            if (isInGroup[i] || objects[i]->IsInverted() != isInverted || !belongsToGroup(rect, group, seedWidth))
                continue;
            isInGroup[i] = true;
            group.UnionRect(rect);
            hasGrown = true;
        }
    }
    for (int i = objects.Size() - 1; i >= 0; i--) {
        if (!isInGroup[i])
            objects.DeleteAt(i);
    }
}

// A word counts as sideways if each of its objects is a text run with an odd orientation code. A
// single other object is enough to refuse it, and so is a word without this information.
bool isSideways(const CWordFragment& word) {
    const CXObjectInfo* const info = word.GetXObjectInfo();
    if (info == nullptr)
        return false;
    for (int i = 0; i < info->Size(); i++) {
        const auto* const runInfo = Kst::TryCast<const CXTextRunObjectInfo>((*info)[i]);
        if (runInfo == nullptr || runInfo->GetRun()->GetOrientationCode() % 2 != 1)
            return false;
    }
    return true;
}

}

CVerticalRunningTitleHypothesesFinder::CVerticalRunningTitleHypothesesFinder(
    const Image::IRegion* area, bool hasOnlyHorizontalCjkText, Scrivo::IPageObjects* pageObjects)
    : hasOnlyHorizontalCjkText(hasOnlyHorizontalCjkText) {
    data.Area = area;
    data.AreaRect = CSRect(area->GetBoundingRect());
    data.ExtractedObjects = pageObjects->GetExtractedObjects();
    data.PageInfo = pageObjects->GetPageInfo();
    // Comes last, as it reads the area rectangle and the extracted objects that are set above.
    findRuledBands();
}

CVerticalRunningTitleHypothesesFinder::~CVerticalRunningTitleHypothesesFinder() = default;

// Looks for groups of parallel horizontal rules, as in a table, and keeps the columns that they
// span. Black and dotted rules are treated alike; those that leave the area or are shorter than an
// inch are left out.
void CVerticalRunningTitleHypothesesFinder::findRuledBands() {
    const int resolution = data.ExtractedObjects->GetResolution();
    Kst::CFastArray<CSeparatorVariant, 32> rules;
    const auto collect = [&](const auto& separators) {
        for (const auto* separator : separators) {
            if (data.AreaRect.IncludesRect(separator->GetRect()) && separator->GetRect().Width() >= resolution)
                rules.Add(separator);
        }
    };
    collect(data.ExtractedObjects->GetHorzBlackSeparators());
    collect(data.ExtractedObjects->GetHorzDottedSeparators());

    const CSRect pageRect = data.ExtractedObjects->GetPageRect();
    const int tolerance = ConvertPointsToPixels(BandTolerancePoints, resolution);
    const int minDistance = ConvertPointsToPixels(MinBandPoints, resolution);
    Kst::CFastArray<bool, 32> isUsed;
    isUsed.SetSize(rules.Size());
    for (int i = 0; i < rules.Size(); i++) {
        const CSRect& rect = rules[i].GetRect();
        // A rule that already joined an earlier one starts no band of its own. One across the full
        // page width starts none either, though it can still join another's.
        if (isUsed[i] || (rect.Left == pageRect.Left && rect.Right == pageRect.Right))
            continue;
        CShortInterval band;
        for (int j = i + 1; j < rules.Size(); j++) {
            if (isUsed[j] || !AreSeparatorsParallelAndApart(rules[i], rules[j], tolerance, minDistance))
                continue;
            isUsed[j] = true;
            band = UniteIntervals(band, {rules[j].GetLeft(), rules[j].GetRight()});
        }
        // A rule without a partner leaves the band empty and adds nothing. A rule from 100 to 900
        // with partners at 102 to 898 and 99 to 901 gives one band from 99 to 901.
        if (!band.IsEmpty())
            data.RuledBands.Add(UniteIntervals(band, {rect.Left, rect.Right}));
    }
}

void CVerticalRunningTitleHypothesesFinder::Find(const CLineFragments& lines, CVertRunningTitleHypotheses& leftTitles,
    CVertRunningTitleHypotheses& rightTitles) const {
    if (!data.ExtractedObjects->GetXWords().IsEmpty() || !data.ExtractedObjects->GetVertXWords().IsEmpty()) {
        // The lists may already hold titles, so success is judged by growth and not by size.
        const int oldCount = leftTitles.Size() + rightTitles.Size();
        findByXWords(true, leftTitles);
        findByXWords(false, rightTitles);
        // A title found on one side is enough to skip the image for both sides.
        if (leftTitles.Size() + rightTitles.Size() > oldCount)
            return;
    }
    // Ideographs stand one above the other in ordinary text.
    if (IsCjkLanguageKind(data.PageInfo->GetLanguageKind()) && !hasOnlyHorizontalCjkText)
        return;
    findByImage(lines, true, leftTitles);
    findByImage(lines, false, rightTitles);
}

void CVerticalRunningTitleHypothesesFinder::CollectPossibleVerticalTextObjects(CWords& words) const {
    // Takes the whole area instead of a side strip, and passes no lines.
    CollectVerticalTextPieces(data, nullptr, data.AreaRect, words);
}

// A quarter of the area's width: for an area from 0 to 1000 the strips are 0 to 250 and 750 to
// 1000.
CSRect CVerticalRunningTitleHypothesesFinder::getStrip(bool isLeft) const {
    CSRect strip = data.AreaRect;
    const int width = strip.Width() / StripShare;
    if (isLeft)
        strip.Right = static_cast<short>(strip.Left + width);
    else
        strip.Left = static_cast<short>(strip.Right - width);
    return strip;
}

// The text of the source document

void CVerticalRunningTitleHypothesesFinder::findByXWords(bool isLeft, CVertRunningTitleHypotheses& titles) const {
    CWords words = collectSidewaysXWords(isLeft);
    if (words.IsEmpty())
        return;
    int seed = 0;
    for (int i = 1; i < words.Size(); i++) {
        if (isLeft ? words[i]->GetLeft() < words[seed]->GetLeft() : words[i]->GetRight() > words[seed]->GetRight())
            seed = i;
    }
    groupAroundSeed(seed, words);

    Kst::CFastArray<CWeightedValue, 16> widths;
    // The width of a sideways word is the height of its text and its height is the length.
    // Weighting by length lets long words decide the median, which then sets how far to the side a
    // companion is looked for.
    for (const CWordFragment* word : words)
        widths.Add({word->GetRect().Width(), word->GetRect().Height()});
    CSRect rect = UniteRects(words);
    widenByComponents(rect);
    titles.Add(new CVertRunningTitleHypothesis(rect, isLeft, true, rect));
    // The group shares one inversion, so the first word speaks for all.
    titles.Last()->SetInverted(words.First()->IsInverted());
    findCompanion(rect, CalculateWeightedMedian(widths), isLeft, titles);
}

CVerticalRunningTitleHypothesesFinder::CWords CVerticalRunningTitleHypothesesFinder::collectSidewaysXWords(
    bool isLeft) const {
    const CSRect strip = getStrip(isLeft);
    CWords words;
    // The query also returns words that merely touch the strip, so the loop checks that they lie
    // wholly inside. The area is tested separately, since it need not be a rectangle.
    data.ExtractedObjects->GetVertXWords().GetObjectsIntersectingRect(strip, words);
    for (int i = words.Size() - 1; i >= 0; i--) {
        const CSRect& rect = words[i]->GetRect();
        if (!strip.IncludesRect(rect) || !data.Area->ContainsRect(rect) || !isSideways(*words[i]) ||
            data.IsInRuledBand(rect))
            words.DeleteAt(i);
    }
    return words;
}

// Widens the rectangle of the text over the marks that stand beside its words.
void CVerticalRunningTitleHypothesesFinder::widenByComponents(CSRect& rect) const {
    auto components = data.ExtractedObjects->GetRasterComponents().FindInRect(rect);
    CSRect widenedRect = rect;
    for (const CRasterComponent* component : components) {
        // Compares with the original rectangle, so that one mark does not pull in the next.
        // Inflating by a pixel helps marks that barely miss half: of a mark 10 by 10 with 4
        // columns inside a tall rectangle, 5 * 12 = 60 counts, which is at least 50.
        if (IntersectRects(InflatedRect(component->GetRect(), 1), rect).Area() >= component->GetRect().Area() / 2)
            widenedRect.UnionRect(component->GetRect());
    }
    rect = widenedRect;
}

// Looks above and below the title for something that belongs to it, such as a page number. It must stand in one row.
void CVerticalRunningTitleHypothesesFinder::findCompanion(
    const CSRect& title, int wordWidth, bool isLeft, CVertRunningTitleHypotheses& titles) const {
    const CWords words = collectCompanionWords(title, wordWidth);
    if (words.IsEmpty())
        return;
    const CWordFragment& first = *words.First();
    CSRect textLayerRect;
    for (const CWordFragment* word : words) {
        // One word in another row or of other inversion rejects the whole companion, not just that
        // word: several rows are more likely to be ordinary text.
        if (!OverlapVertically(word->GetRect(), first.GetRect()) || word->IsInverted() != first.IsInverted())
            return;
        // The text rectangle covers only words that come from the source document with the best
        // quality; it stays empty if there are none.
        if (word->GetXObjectInfo() != nullptr && word->GetQuality() == CQuality::BestQuality)
            textLayerRect.UnionRect(word->GetRect());
    }
    titles.Add(new CVertRunningTitleHypothesis(UniteRects(words), isLeft, false, textLayerRect));
    titles.Last()->SetInverted(first.IsInverted());
}

CVerticalRunningTitleHypothesesFinder::CWords CVerticalRunningTitleHypothesesFinder::collectCompanionWords(
    const CSRect& title, int wordWidth) const {
    // Reaches one word width to the sides and a quarter of the area's height up and down.
    const CSRect searchRect = InflatedRect(title, wordWidth, data.AreaRect.Height() / StripShare);
    const CQuality minQuality =
        HasIntricateLetters(data.PageInfo->GetLanguageKind()) ? MinIntricateCompanionQuality : MinCompanionQuality;
    CWords words;
    data.ExtractedObjects->GetWordFragments().GetObjectsIntersectingRect(searchRect, words);
    for (int i = words.Size() - 1; i >= 0; i--) {
        const CWordFragment& word = *words[i];
        const CSRect& rect = word.GetRect();
        // The word must lie fully within the widened columns, share columns with the title itself
        // and stand wholly above or below it. For a title from 30 to 50 and a word width of 18 the
        // columns are 12 to 68.
        const bool isInReach = searchRect.Left <= rect.Left && rect.Right <= searchRect.Right &&
            OverlapHorizontally(rect, title) && !OverlapVertically(rect, title) && data.Area->ContainsRect(rect);
        if (!isInReach || word.GetQuality() < minQuality || word.GetSecondQuality() >= MinNoiseQuality ||
            data.IsInRuledBand(rect))
            words.DeleteAt(i);
    }
    return words;
}

// The image

void CVerticalRunningTitleHypothesesFinder::findByImage(
    const CLineFragments& lines, bool isLeft, CVertRunningTitleHypotheses& titles) const {
    const CSRect strip = getStrip(isLeft);
    CWords pieces;
    CollectVerticalTextPieces(data, &lines, strip, pieces);
    if (pieces.IsEmpty())
        return;
    // The line list must outlive titleLines, which holds plain pointers to its lines.
    const Kst::CPtr<CLineFragments> verticalLines = buildVerticalLines(pieces, strip);
    CLines titleLines;
    for (CLineFragment* line : *verticalLines) {
        if (line->GetTextQuality() > MaxNoiseLineQuality &&
            line->GetRect().Height() >= MinLineElongation * line->GetRect().Width())
            titleLines.Add(line);
    }
    const int seed = chooseSeedLine(titleLines);
    if (seed == -1)
        return;
    groupAroundSeed(seed, titleLines);
    // Runs after the grouping and may remove any line, even the seed, so the list can be empty
    // afterwards. The check of the united rectangle ends the search then, before First() is
    // called.
    RemoveIf(titleLines, [&](const auto& line) { return isCrossedByHorizontalText(*line, lines); });
    const CSRect rect = UniteRects(titleLines);
    if (rect.IsEmpty())
        return;
    titles.Add(new CVertRunningTitleHypothesis(rect, isLeft, true, {}));
    titles.Last()->SetInverted(titleLines.First()->IsInverted()); // all are alike
}

// Builds lines of the pieces. Those that were taken for horizontal words take part as vertical ones.
Kst::CPtr<CLineFragments> CVerticalRunningTitleHypothesesFinder::buildVerticalLines(
    const CWords& pieces, const CSRect& strip) const {
    // Keeps the copies alive until the lines are built, as words holds only plain pointers.
    Kst::CArray<Kst::CPtr<CWordFragment>> verticalPieces;
    CWords words;
    for (CWordFragment* piece : pieces) {
        Kst::CPtr<CWordFragment> word = piece;
        if (!piece->IsVertical()) {
            word = new CWordFragment(*piece);
            word->SetVertical(true);
            // Kernel lines found for horizontal text mean nothing for a vertical word, so they are
            // reset to -1.
            word->SetKernelLines(-1, -1);
        }
        verticalPieces.Add(word);
        words.Add(word.Ptr());
    }
    CAreas rules;
    data.ExtractedObjects->GetHorzBlackSeparators().GetObjectsIntersectingRect(strip, rules);
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<IObjectsExtractionSession> session = extraction->CreateSession(data.PageInfo.Ptr());
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(data.PageInfo->GetLanguageKind());
    const Kst::CPtr<IObjectsExtractionOptions> options = extraction->CreateOptions();
    options->SetFlagA(true);
    options->SetFlagB(true);
    return session->BuildLines(words, rules, data.ExtractedObjects.Ptr(), params.Ptr(), options.Ptr());
}

// Chooses the longest and best read line; -1 when there is none.
int CVerticalRunningTitleHypothesesFinder::chooseSeedLine(const CLines& lines) const {
    const int minWidth = ConvertPointsToPixels(ThinLinePoints, data.ExtractedObjects->GetResolution());
    int best = -1;
    CQuality bestScore = CQuality::WorstQuality;
    for (int i = 0; i < lines.Size(); i++) {
        const CSRect& rect = lines[i]->GetRect();
        const CQuality shapeQuality =
            RisingQuality(Kst::rational(rect.Height(), std::max(rect.Width(), minWidth)), ElongationRange);
        const CQuality score = shapeQuality * (lines[i]->GetTextQuality() | MinTextWeight);
        // The first of equal lines wins, and a line with the worst score is never chosen.
        if (score > bestScore) {
            best = i;
            bestScore = score;
        }
    }
    return best;
}

// Finds lines of ordinary text that the title is probably a part of, such as a tall letter or a
// bar. They must cover all its rows and be more than twice as wide. With a margin of 2, a title 20
// wide in rows 100 to 160 is crossed by a line in rows 102 to 158 that is wider than 40.
bool CVerticalRunningTitleHypothesesFinder::isCrossedByHorizontalText(
    const CLineFragment& title, const CLineFragments& lines) const {
    const int margin = std::max(ConvertPointsToPixels(1, data.ExtractedObjects->GetResolution()) / 2, 1);
    // Without a kernel height, which is -1 then, only the margin remains.
    const int reach = title.GetKernelHeight() + margin + 1;
    const CSRect& rect = title.GetRect();
    auto closeLines = lines.FindInRect(InflatedRect(rect, reach));
    return std::ranges::any_of(closeLines, [&](const CLineFragment* line) {
        return line->GetTop() - margin <= rect.Top && rect.Bottom <= line->GetBottom() + margin &&
            line->GetRect().Width() > 2 * rect.Width();
    });
}

// The area without titles

Kst::CPtr<Image::IRegion> CVerticalRunningTitleHypothesesFinder::CreateRegionWithoutTitles(
    const CVertRunningTitleHypotheses& leftTitles, const CVertRunningTitleHypotheses& rightTitles) const {
    // Works on a copy, so the area of the finder stays whole for further calls.
    const Kst::CPtr<Image::IRegion> region = data.Area->Copy();
    for (const bool isLeft : {true, false}) {
        // One band covers all titles of a side, including the rows between a title and its
        // companion.
        CSRect band;
        for (const Kst::CPtr<CVertRunningTitleHypothesis>& title : isLeft ? leftTitles : rightTitles)
            band.UnionRect(getTitleWithZone(*title));
        if (band.IsEmpty())
            continue;
        band.InflateRect(1, 1);
        // Stretching the band to the area's edge leaves no narrow remainder outside the title.
        // This follows the inflation, so the outer edge is exactly the area's: a left title from
        // 40 to 60 in an area from 10 gives 10 to 61.
        if (isLeft)
            band.Left = data.AreaRect.Left;
        else
            band.Right = data.AreaRect.Right;
        region->SubtractRect(band);
    }
    return region;
}

// Answers the title's rectangle with the dark area that it is printed in, unless that reaches far into the page.
CSRect CVerticalRunningTitleHypothesesFinder::getTitleWithZone(const CVertRunningTitleHypothesis& title) const {
    const CSRect& rect = title.GetRect();
    auto zones = data.ExtractedObjects->GetInvertedZones().FindInRect(rect);
    const CInvertedZone* titleZone = nullptr;
    for (const CInvertedZone* zone : zones) {
        // Measures how far the zone goes beyond the title towards the middle of the page. A title
        // 20 wide accepts up to 20 pixels.
        const int reach = title.IsTop() ? zone->GetRight() - rect.Right : rect.Left - zone->GetLeft();
        if (!zone->GetRect().IncludesRect(rect) || reach > rect.Width() ||
            (zone->HasFreeShape() && !zone->GetOwnRegion()->ContainsRect(rect)))
            continue;
        // Two suitable zones leave the choice open, so the plain rectangle is used.
        if (titleZone != nullptr)
            return rect;
        titleZone = zone;
    }
    return titleZone == nullptr ? rect : titleZone->GetRect();
}

}
