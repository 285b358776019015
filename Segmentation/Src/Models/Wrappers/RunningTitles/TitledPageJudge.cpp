/*
 * Measures a choice of titles against the body found for the same page. CalculateQuality
 * multiplies the quality of the titles by one factor for the top and one for the bottom, and
 * combines the result with the raw quality of the body. AreTitlesConfirmed takes a quality from
 * its caller and, unless the variant is sure already, tests the titles side by side against the
 * body's blocks, rules and dark zones. Both work with body measures that the constructor reads
 * once, so the body must be finished before the judge is made.
 */
#include "Models/Wrappers/RunningTitles/TitledPageJudge.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Models/Wrappers/RunningTitles/RunningTitlesRater.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include <algorithm>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

// Applied once for each rule, so two rules lower the quality twice.
constexpr CQuality RuleFactor = 768;
// Softens the rating of each title's letters, so that oversized letters alone cannot bring a page
// down to nothing.
constexpr CQuality MinLettersQuality = 768;
constexpr int NarrowTitleShare = 3; // at most this part of the width

constexpr CQuality MinConfirmedTitlesQuality = 614;
constexpr CQuality MinConfirmedQuality = 513;
constexpr int MaxBlockMargin = 5; // line heights, between the sides of titles and a block

// Uses the rectangles of the finished objects, so the titles must have been through the rater. An
// empty list gives a default rectangle.
CSRect uniteObjectsRects(const CHorzRunningTitleHypotheses& titles) {
    CSRect rect;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
        rect.UnionRect(title->GetObject()->GetRect());
    return rect;
}

CLineObjects collectLines(const CHorzRunningTitleHypotheses& titles) {
    CLineObjects lines;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
        lines.Append(title->GetObject()->GetLines());
    return lines;
}

}

CTitledPageJudge::CTitledPageJudge(
    const CDocumentModelContext& context, const CTitlesVariant& variant, const CDocumentModelInstance& bodyInstance)
    : context(context),
      extractedObjects(*context.GetPageObjects()->GetExtractedObjects()),
      variant(variant),
      bodyInstance(bodyInstance),
      bodyRect(bodyInstance.GetRegion().GetBoundingRect()),
      kernelHeight(bodyInstance.GetKernelHeight()),
      interlineDistance(bodyInstance.GetInterlineDistance()) {
}

// Quality

CQuality CTitledPageJudge::CalculateQuality() const {
    // Only the top and bottom sides get a factor here; left and right titles count through the
    // quality of the variant alone.
    const CTitleHypotheses& titles = variant.GetTitles();
    const CQuality titlesQuality = variant.GetTitlesQuality() * calculateSideFactor(titles.Top, titles.Bottom) *
        calculateSideFactor(titles.Bottom, titles.Top);
    return variant.CombineQualities(titlesQuality, bodyInstance.GetRawQuality());
}

CQuality CTitledPageJudge::calculateSideFactor(
    const CHorzRunningTitleHypotheses& titles, const CHorzRunningTitleHypotheses& oppositeTitles) const {
    if (titles.IsEmpty())
        return CQuality::BestQuality;
    // The opposite titles belong to the page here, so a side is measured against them as well as
    // against the body.
    const CSRect pageRect = UniteRects(uniteObjectsRects(oppositeTitles), bodyRect);
    return calculateLettersQuality(titles, pageRect) * calculateGapQuality(titles, pageRect) *
        calculateRulesQuality(UniteRects(titles), pageRect);
}

CQuality CTitledPageJudge::calculateGapQuality(
    const CHorzRunningTitleHypotheses& titles, const CSRect& pageRect) const {
    const CSRect titlesRect = UniteRects(titles);
    // The good gap is the largest of several measures, and those that the body lacks are skipped.
    // Titles 40 pixels high over a body with a kernel height of 20 and an interline distance of 35
    // give 20, 30 and 52, so 52 wins unless a title line has taller letters. The ramp then runs
    // from -104 to 52, and a gap of 0 is two thirds of the way along it.
    int goodGap = titlesRect.Height() / 2;
    if (kernelHeight != -1)
        goodGap = std::max(goodGap, 3 * kernelHeight / 2);
    if (interlineDistance != -1)
        goodGap = std::max(goodGap, 3 * interlineDistance / 2);
    for (const Kst::CPtr<CLineDocumentModelObject>& line : collectLines(titles))
        goodGap = std::max(goodGap, line->GetKernelHeight());
    return RisingQuality(CalculateVertGap(titlesRect, pageRect), {-2 * goodGap, goodGap});
}

// Rates the size of the titles' letters against the body. A short title, such as a page number, may have much larger
// ones.
CQuality CTitledPageJudge::calculateLettersQuality(
    const CHorzRunningTitleHypotheses& titles, const CSRect& pageRect) const {
    CQuality quality = CQuality::BestQuality;
    // Without a height for the body there is nothing to compare with, and the letters are not held
    // against the titles.
    if (kernelHeight == -1)
        return quality;
    const int k = kernelHeight;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        const CLineObjects& lines = title->GetObject()->GetLines();
        // Short means a single line over at most a third of the page width: up to 400 pixels on a
        // page of 1200.
        const bool isShort = lines.Size() == 1 && NarrowTitleShare * title->GetRect().Width() <= pageRect.Width();
        // Two ramps are multiplied, so the quality falls faster where both apply. For a body
        // height of 20 they run from 15 to 80 and from 30 to 60; for a short title from 40 to 320
        // and from 160 to 320.
        const CQualityRange<long long> ranges[] = {
            isShort ? CQualityRange<long long>{2 * k, 16 * k} : CQualityRange<long long>{3 * k / 4, 4 * k},
            isShort ? CQualityRange<long long>{8 * k, 16 * k} : CQualityRange<long long>{3 * k / 2, 3 * k}};
        CQuality titleQuality = CQuality::BestQuality;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
            for (const CQualityRange<long long>& range : ranges)
                titleQuality = titleQuality * FallingQuality(line->GetKernelHeight(), range);
        }
        quality = quality * (titleQuality | MinLettersQuality);
    }
    return quality;
}

CQuality CTitledPageJudge::calculateRulesQuality(const CSRect& titlesRect, const CSRect& pageRect) const {
    CQuality quality = CQuality::BestQuality;
    const auto addRules = [&](const auto& container) {
        auto rules = container.FindInRect(titlesRect);
        for (const CPageSeparator* rule : rules) {
            // A rule counts only if it also reaches the page, so one that stays among the titles
            // costs nothing.
            if (DoRectsOverlap(rule->GetRect(), pageRect))
                quality = quality * RuleFactor;
        }
    };
    addRules(extractedObjects.GetVertBlackSeparators());
    addRules(extractedObjects.GetVertDottedSeparators());
    return quality;
}

// Confirmation

bool CTitledPageJudge::AreTitlesConfirmed(CQuality quality) const {
    // These minimums hold for sure variants too.
    if (variant.GetTitlesQuality() < MinConfirmedTitlesQuality || quality < MinConfirmedQuality)
        return false;
    const CTitleHypotheses& titles = variant.GetTitles();
    return variant.IsSure() ||
        (isHorzSideConfirmed(titles.Top) && isHorzSideConfirmed(titles.Bottom) && areTitlesConfirmed(titles.Left) &&
            areTitlesConfirmed(titles.Right));
}

// An empty side passes. The number of lines does not matter for vertical titles, so one that is
// not sure can fail only when it is light on dark.
bool CTitledPageJudge::areTitlesConfirmed(const CVertRunningTitleHypotheses& titles) const {
    return std::ranges::all_of(
        titles, [this](const auto& title) { return title->IsSure() || isTitleConfirmed(*title->GetObject()); });
}

bool CTitledPageJudge::isHorzSideConfirmed(const CHorzRunningTitleHypotheses& titles) const {
    // Also keeps the empty list away from the mean line height, which needs lines.
    if (titles.IsEmpty())
        return true;
    // The side stands or falls as a whole: one title that fails, or a body too close to the group,
    // turns all of it down. The sure marks of single titles are not asked for here.
    const CSRect titlesRect = uniteObjectsRects(titles);
    return std::ranges::all_of(titles, [this](const auto& title) { return isTitleConfirmed(*title->GetObject()); }) &&
        !isCloseToBody(titles, titlesRect) && !hasCommonRule(titlesRect);
}

// Whether the title can be relied on: it is one line, and if this is light on dark it has a dark area of its own.
bool CTitledPageJudge::isTitleConfirmed(const CRunningTitleDocumentModelObject& title) const {
    if (!title.IsVertical() && title.GetLines().Size() > 1)
        return false;
    if (!title.IsInverted())
        return true;
    auto zones = extractedObjects.GetInvertedZones().FindInRect(title.GetRect());
    // The bounding box of a free shape may cover places that the shape leaves out, so its own
    // region is tested instead.
    const auto meets = [](const CInvertedZone& zone, const CSRect& rect) {
        return zone.HasFreeShape() ? zone.GetOwnRegion()->IntersectsRect(rect) : DoRectsOverlap(zone.GetRect(), rect);
    };
    // A dark zone that covers both the title and part of the body speaks against the title, since
    // it is then not the title's own.
    return std::ranges::none_of(
        zones, [&](const CInvertedZone* zone) { return meets(*zone, bodyRect) && meets(*zone, title.GetRect()); });
}

bool CTitledPageJudge::isCloseToBody(const CHorzRunningTitleHypotheses& titles, const CSRect& titlesRect) const {
    const int lineHeight = CalculateMeanLineHeight(collectLines(titles));
    // Comes before the gap is looked at, so titles that look like a line of the body count as
    // close at any distance.
    if (looksLikeBodyLine(titles, lineHeight))
        return true;
    const bool isCjk = context.IsCjkLanguagePage();
    // Lines of 24 pixels give 48, or 60 on CJK pages. A gap of exactly that size is wide enough.
    const int maxGap = (isCjk ? 5 : 4) * lineHeight / 2;
    if (CalculateVertGap(titlesRect, bodyRect) >= maxGap ||
        (!isCjk && titlesRect.Left > bodyRect.Left + bodyRect.Width() / 3))
        return false;
    return isCloseToBlock(titlesRect, lineHeight, maxGap);
}

// Whether the titles reach from the left side of the body nearly to the right one.
bool CTitledPageJudge::looksLikeBodyLine(const CHorzRunningTitleHypotheses& titles, int lineHeight) const {
    int left = bodyRect.Right;
    int right = bodyRect.Left;
    int width = 0;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        left = std::min(left, title->GetLeft());
        right = std::max(right, title->GetRight());
        width += title->GetRect().Width();
    }
    const int bodyWidth = bodyRect.Width();
    // The widths are summed without the spaces between titles, and the last title must end short
    // of the right side. With a body from 0 to 1000 and lines of 20, the left must be below 40,
    // the right below 960 and the sum above 795. One title from 10 to 900 qualifies; two at 10 to
    // 400 and 500 to 900 add up to 790 and do not.
    return width > bodyWidth / 2 && left < bodyRect.Left + 2 * lineHeight && right < bodyRect.Right - 2 * lineHeight &&
        8 * (width + 4 * lineHeight) > 7 * bodyWidth;
}

bool CTitledPageJudge::isCloseToBlock(const CSRect& titlesRect, int lineHeight, int maxTextGap) const {
    // The gap has to be smaller than this limit, so with 0 a block counts only when its measured
    // gap is negative.
    const auto getMaxGap = [&](const CFoundBlock& block) {
        switch (block.GetType()) {
        case FBT_Text: {
            const auto& textBlock = Kst::ClassCast<const CFoundTextBlock>(&block);
            const bool isVertical = textBlock.GetTextOrientation() != nullptr &&
                textBlock.GetTextOrientation()->GetTextDirection() == Scrivo::WM_Vertical;
            return isVertical ? 0 : maxTextGap;
        }
        case FBT_Table:
            return 3 * lineHeight / 2;
        case FBT_Picture:
        case FBT_Chart:
            return lineHeight / 2;
        default:
            return 0;
        }
    };
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    bodyInstance.GetFoundLayout().GetLeafBlocks(blocks);
    return std::ranges::any_of(blocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
        const CSRect& rect = block->GetRect();
        // The titles may stick out of the block by less than five line heights on either side.
        // With lines of 20, titles from 0 to 500 belong with a block from 90 to 450, but not with
        // one that starts at 120.
        return OverlapHorizontally(titlesRect, rect) && rect.Left - titlesRect.Left < MaxBlockMargin * lineHeight &&
            titlesRect.Right - rect.Right < MaxBlockMargin * lineHeight &&
            CalculateVertGap(titlesRect, rect) < getMaxGap(*block);
    });
}

// Whether a vertical rule between the titles runs on into the body.
bool CTitledPageJudge::hasCommonRule(const CSRect& titlesRect) const {
    auto rules = extractedObjects.GetVertBlackSeparators().FindInRect(titlesRect);
    const auto isInColumns = [](const CSRect& rule, const CSRect& rect) {
        return rect.Left <= rule.Left && rule.Right <= rect.Right;
    };
    // The rule must lie within the columns of both titles and body, so a rule along the outside of
    // either does not join them.
    return std::ranges::any_of(rules, [&](const CBlackSeparator* rule) {
        return OverlapVertically(rule->GetRect(), bodyRect) && isInColumns(rule->GetRect(), titlesRect) &&
            isInColumns(rule->GetRect(), bodyRect);
    });
}

}
