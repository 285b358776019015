/*
 * Turns the title hypotheses of one side of an area into title objects and throws out the weak
 * ones. Each public call sorts its side by one coordinate, has the quality calculator rate the
 * hypotheses, and gives the survivors a rectangle, an object, a quality and a sure mark. Top and
 * bottom titles are then compared in height, which can lower their quality, and the list is
 * filtered at the end. The sure mark is set during rating, so it rests on the quality from before
 * that comparison.
 */
#include "Models/Wrappers/RunningTitles/RunningTitlesRater.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Applied twice: to the calculator's rating, and again at the end, when the comparison of heights
// may have pulled a title below it.
constexpr CQuality MinTitleQuality = 512;
constexpr int MaxTitlesCount = 5; // more of them are a part of the page

constexpr CQuality MinSureQuality = 682;
constexpr int MaxSureHorzLinesCount = 1;
constexpr int MaxSureVertLinesCount = 3;
constexpr CQuality MinSureLineQuality = 853;
constexpr CQuality MinSurePhotoLineQuality = 819;
constexpr CQuality MinSureTextQuality = 960;

constexpr CQuality MinGradientSeparatorQuality = 410;
constexpr CQuality MinBodyWordQuality = 512;

int getCommonRows(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Top, a.Bottom}, {b.Top, b.Bottom});
}

// Weak titles go first and only the rest are counted. Seven titles with three weak ones leave
// four, which stay; six good ones exceed the limit and the whole side is emptied.
template <class T> void dropBadTitles(Kst::CArray<Kst::CPtr<T>>& titles) {
    RemoveIf(titles, [&](const auto& title) { return title->GetQuality() < MinTitleQuality; });
    if (titles.Size() > MaxTitlesCount)
        titles.DeleteAll();
}

}

// Rounds down: heights of 20 and 25 give 22. The check keeps an empty list from leading to a
// division by zero.
int CalculateMeanLineHeight(const CLineObjects& lines) {
    Kst::Check(!lines.IsEmpty());
    int sum = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        sum += line->GetRect().Height();
    return sum / lines.Size();
}

CRunningTitlesRater::CRunningTitlesRater(const CDocumentModelContext& context, const CBoxes& separatorsBoxes)
    : context(context),
      separatorsBoxes(separatorsBoxes),
      extractedObjects(*context.GetPageObjects()->GetExtractedObjects()),
      qualityCalculator(context) {
}

void CRunningTitlesRater::RateTopTitles(CHorzRunningTitleHypotheses& titles) const {
    rateHorzTitles(titles, true);
}

void CRunningTitlesRater::RateBottomTitles(CHorzRunningTitleHypotheses& titles) const {
    rateHorzTitles(titles, false);
}

// Vertical titles are not compared in height, so their qualities stand as rated and the last call
// matters for its limit on the count.
void CRunningTitlesRater::RateLeftTitles(CVertRunningTitleHypotheses& titles) const {
    rateTitles(titles, &CSRect::Left);
    dropBadTitles(titles);
}

void CRunningTitlesRater::RateRightTitles(CVertRunningTitleHypotheses& titles) const {
    rateTitles(titles, &CSRect::Right);
    dropBadTitles(titles);
}

// The order matters: the comparison needs the rectangles that rating sets and must not see
// rejected titles, and the filter has to work on the lowered qualities.
void CRunningTitlesRater::rateHorzTitles(CHorzRunningTitleHypotheses& titles, bool areTop) const {
    rateTitles(titles, areTop ? &CSRect::Top : &CSRect::Bottom);
    compareHeights(titles, areTop);
    dropBadTitles(titles);
}

template <class T>
void CRunningTitlesRater::rateTitles(Kst::CArray<Kst::CPtr<T>>& titles, short CSRect::*orderSide) const {
    titles.QuickSort(
        [orderSide](const auto& a, const auto& b) { return a->GetRect().*orderSide < b->GetRect().*orderSide; });
    // Goes backwards so that a deletion does not shift the titles that are still to be rated.
    for (int i = titles.Size() - 1; i >= 0; i--) {
        if (!rateTitle(*titles[i]))
            titles.DeleteAt(i);
    }
}

// Both failures come before the first setter, so a rejected hypothesis is left as it was.
bool CRunningTitlesRater::rateTitle(CRunningTitleHypothesis& title) const {
    const CRatedTitle ratedTitle = qualityCalculator.Rate(title, separatorsBoxes);
    if (ratedTitle.Quality < MinTitleQuality)
        return false;
    // The lines may stick out of the hypothesis, so the rectangle grows around them before it is
    // cut to the analysed area. Nothing is left of a title that lies wholly outside.
    CSRect rect = title.GetRect();
    for (const Kst::CPtr<CLineDocumentModelObject>& line : ratedTitle.Lines)
        rect.UnionRect(line->GetRect());
    rect.IntersectRect(context.GetAnalysedAreaRect());
    if (rect.IsEmpty())
        return false;
    absorbSmallObjects(rect);
    title.SetRect(rect);

    const Kst::CPtr<CRunningTitleDocumentModelObject> object =
        CRunningTitleDocumentModelObject::Create(context.GetPageObjects());
    object->SetRect(rect);
    object->SetVertical(title.IsVertical());
    object->SetInverted(title.IsInverted());
    object->SetQuality(ratedTitle.Quality);
    object->SetTextQuality(ratedTitle.TextQuality);
    for (const Kst::CPtr<CLineDocumentModelObject>& line : ratedTitle.Lines)
        object->AddLine(line.Ptr());
    object->Complete();
    title.SetObject(object.Ptr());
    title.SetQuality(ratedTitle.Quality);
    // Must come last, since isSure reads the rectangle, the object and the quality set above.
    title.SetSure(isSure(title));
    return true;
}

// Takes in components that touch the title and stick out by no more than the margin, about 5
// pixels at 300 dpi. Search area and limit are both fixed before the loop, so the growth cannot
// spread from one component to the next.
void CRunningTitlesRater::absorbSmallObjects(CSRect& rect) const {
    const int margin = ConvertPointsToPixels(1, extractedObjects.GetResolution()) + 1;
    const CSRect surroundings = IntersectRects(InflatedRect(rect, margin), context.GetAnalysedAreaRect());
    auto components = extractedObjects.GetExtraRasterComponents().FindInRect(rect);
    for (const CRasterComponent* component : components) {
        if (surroundings.IncludesRect(component->GetRect()))
            rect.UnionRect(component->GetRect());
    }
}

// Compares the heights of the titles of a side, which stand about as high as the outermost one.
void CRunningTitlesRater::compareHeights(const CHorzRunningTitleHypotheses& titles, bool areTop) const {
    const TLanguageKind languageKind = context.GetPageObjects()->GetPageInfo()->GetLanguageKind();
    if (titles.IsEmpty() || context.IsCjkLanguagePage() || languageKind == LGK_Arabic)
        return;
    const auto getMiddle = [](const CHorzRunningTitleHypothesis& title) {
        return (title.GetTop() + title.GetBottom()) / 2;
    };
    int outerMiddle = getMiddle(*titles.First());
    int maxHeight = 0;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        const int middle = getMiddle(*title);
        outerMiddle = areTop ? std::min(outerMiddle, middle) : std::max(outerMiddle, middle);
        maxHeight = std::max(maxHeight, title->GetRect().Height());
    }
    // Needs a second pass because the outermost middle and the greatest height must be final. With
    // a tallest title of 40 pixels the ramp runs from 20 to 120: a middle 50 pixels from the
    // outermost one falls on it, while the outermost title has distance 0.
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        title->MultiplyQuality(
            FallingQuality(std::abs(getMiddle(*title) - outerMiddle), {Kst::rational(maxHeight, 2), 3 * maxHeight}));
    }
}

// Answers the part of the page that the title stands above, below or beside.
CSRect CRunningTitlesRater::getBodyRect(const CRunningTitleHypothesis& title) const {
    CSRect rect = context.GetAnalysedAreaRect();
    // A vertical title cuts nothing off. A horizontal one does: in an area with rows 0 to 3000, a
    // top title at 100 to 160 leaves a body from 160 to 3000.
    if (Kst::TryCast<const CHorzRunningTitleHypothesis>(&title) == nullptr)
        return rect;
    if (title.IsTop())
        rect.Top = std::max(rect.Top, title.GetRect().Bottom);
    else
        rect.Bottom = std::min(rect.Bottom, title.GetRect().Top);
    return rect;
}

bool CRunningTitlesRater::isSure(const CRunningTitleHypothesis& title) const {
    const CRunningTitleDocumentModelObject& object = *title.GetObject();
    const int maxLinesCount = title.IsVertical() ? MaxSureVertLinesCount : MaxSureHorzLinesCount;
    if (title.GetQuality() < MinSureQuality || object.GetLines().Size() > maxLinesCount || !hasGoodText(object))
        return false;
    if (title.IsVertical())
        return true;

    const CSRect bodyRect = getBodyRect(title);
    // The mean needs at least one line, so the quality test has to come first: the calculator may
    // leave weak titles without lines.
    const int lineHeight = CalculateMeanLineHeight(object.GetLines());
    if (isOnGradientSeparator(title, bodyRect) || isCrossedByRules(title.GetRect(), bodyRect, lineHeight))
        return false;
    // A title that starts beyond the left third of the body is sure without a look at the words
    // nearby, except on CJK pages. For a body from 0 to 900 that means a left side above 300.
    const bool isCjk = context.IsCjkLanguagePage();
    if (!isCjk && object.GetLeft() > bodyRect.Left + bodyRect.Width() / 3)
        return true;
    // Two line heights, or two and a half on CJK pages: 60 or 75 pixels for lines of 30.
    const int distance = (isCjk ? 5 : 4) * lineHeight / 2;
    return CalculateVertGap(object.GetRect(), bodyRect) >= distance || !hasBodyWordNearby(object, bodyRect, distance);
}

// Once the text has been read, its quality alone decides. Otherwise a single line below the
// minimum is enough to fail, and photos get a lower minimum.
bool CRunningTitlesRater::hasGoodText(const CRunningTitleDocumentModelObject& title) const {
    if (title.GetTextQuality().IsDefined())
        return title.GetTextQuality() >= MinSureTextQuality;
    const CQuality minQuality =
        context.GetPageObjects()->IsSourceImagePhoto() ? MinSurePhotoLineQuality : MinSureLineQuality;
    return std::ranges::none_of(
        title.GetLines(), [minQuality](const auto& line) { return line->GetQuality() < minQuality; });
}

// Whether an edge between two shades runs on from the title into the body.
bool CRunningTitlesRater::isOnGradientSeparator(const CRunningTitleHypothesis& title, const CSRect& bodyRect) const {
    const int minRows = ConvertPointsToPixels(1, extractedObjects.GetResolution()) + 2;
    const auto* const horzTitle = Kst::TryCast<const CHorzRunningTitleHypothesis>(&title);
    // For such a title an edge must overlap it horizontally. For others an edge in the same rows
    // counts anywhere across the analysed area.
    const bool hasOwnZone =
        horzTitle != nullptr && horzTitle->IsZoneBound() && context.GetPageObjects()->GetTextLayer() != nullptr;
    Kst::CFastArray<const CGradientSeparator*, 16> separators;
    extractedObjects.GetVertGradientSeparators().GetObjectsInHorzStrip(title.GetTop(), title.GetBottom(), separators);
    return std::ranges::any_of(separators, [&](const CGradientSeparator* separator) {
        const CSRect& rect = separator->GetRect();
        return separator->GetQuality() >= MinGradientSeparatorQuality &&
            (!hasOwnZone || OverlapHorizontally(rect, title.GetRect())) &&
            getCommonRows(rect, title.GetRect()) >= minRows && getCommonRows(rect, bodyRect) >= minRows &&
            context.GetAnalysedAreaRect().Left <= rect.Left && rect.Right <= context.GetAnalysedAreaRect().Right;
    });
}

// Whether there is a vertical rule beside the title or in it, or a horizontal one that is no border of it towards the
// body.
bool CRunningTitlesRater::isCrossedByRules(const CSRect& rect, const CSRect& bodyRect, int lineHeight) const {
    // Reaches at least a line height beyond the title and at least over the middle half of the
    // body. With a body from 0 to 1000, a title from 400 to 600 and lines of 30, the band runs
    // from 250 to 750.
    CSRect band(std::min(rect.Left - lineHeight, (bodyRect.Right + 3 * bodyRect.Left) / 4), rect.Top,
        std::max(rect.Right + lineHeight, (3 * bodyRect.Right + bodyRect.Left) / 4), rect.Bottom);
    band.IntersectRect(context.GetAnalysedAreaRect());
    auto rules = extractedObjects.GetVertBlackSeparators().FindInRect(band);
    if (std::ranges::any_of(rules, [&band](const CBlackSeparator* rule) {
            return rule->GetTop() <= band.Top && rule->GetBottom() >= band.Bottom;
        }))
        return true;

    // The strip is widened away from the body and shortened towards it, so that a rule along the
    // inner border is passed over. A top title at rows 100 to 140 with lines of 40 gives 21 and
    // -11, hence rows 79 to 129.
    const int outward = lineHeight / 2 + 1;
    const int inward = -(rect.Height() / 4) - 1;
    const bool isAboveBody = rect.Top < bodyRect.Top;
    const int above = isAboveBody ? outward : inward;
    const int below = isAboveBody ? inward : outward;
    rules.DeleteAll();
    extractedObjects.GetHorzBlackSeparators().GetObjectsInHorzStrip(rect.Top - above, rect.Bottom + below, rules);
    if (std::ranges::any_of(
            rules, [&rect](const CBlackSeparator* rule) { return OverlapHorizontally(rule->GetRect(), rect); }))
        return true;
    // Unlike the solid rules, a dotted one need not overlap the title horizontally; sharing its
    // rows is enough.
    Kst::CFastArray<const CDottedSeparator*, 4> dottedRules;
    extractedObjects.GetHorzDottedSeparators().GetObjectsInHorzStrip(rect.Top, rect.Bottom, dottedRules);
    return !dottedRules.IsEmpty();
}

bool CRunningTitlesRater::hasBodyWordNearby(
    const CRunningTitleDocumentModelObject& title, const CSRect& bodyRect, int distance) const {
    const CSRect& rect = title.GetRect();
    Kst::CRect reach = rect; // may lead beyond what a short holds
    // A top title looks down and a bottom one up, in its own columns. With its bottom at 160 and a
    // distance of 60, a top title searches rows 160 to 220, as far as the body reaches.
    if (rect.Top < bodyRect.Bottom) {
        reach.Top = rect.Bottom;
        reach.Bottom = rect.Bottom + distance;
    } else {
        reach.Top = rect.Top - distance;
        reach.Bottom = rect.Top;
    }
    reach.IntersectRect(bodyRect);
    const CSRect zone(reach);
    if (zone.IsEmpty())
        return false;
    auto words = extractedObjects.GetWordFragments().FindInRect(zone);
    return std::ranges::any_of(words, [&title](const CWordFragment* word) {
        // Words of the opposite polarity do not count, so dark text below a light-on-dark title
        // leaves it sure.
        return word->IsInverted() == title.IsInverted() && word->GetQuality() >= MinBodyWordQuality;
    });
}

}
