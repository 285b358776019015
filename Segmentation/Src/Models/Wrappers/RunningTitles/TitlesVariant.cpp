/*
 * Holds one choice of running titles with the region left for the body, and tells how sure the
 * choice is, whether it covers another choice and what it is worth with a reading of the body.
 * Titles are matched by their rectangles alone, each side against the same side, so separate
 * hypotheses at one place count as the same title. Body, titles and their quality are fixed at
 * construction, while the body generator is set later.
 */
#include "Models/Wrappers/RunningTitles/TitlesVariant.h"
#include "Models/Framework/OrDocumentModelGenerator.h"
#include "Models/Wrappers/RunningTitles/RunningTitlesRater.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

// Many titles of one side must be short.
constexpr int MaxFewTitlesCount = 2;
constexpr int MaxTitlesWidth = 20; // mean line heights, of all together

const Kst::rational MinTitlesWeight(1, 8);
const Kst::rational MaxTitlesWeight(1, 4);

template <class T> bool areAllSure(const Kst::CArray<Kst::CPtr<T>>& titles) {
    return std::ranges::all_of(titles, [](const auto& title) { return title->IsSure(); });
}

template <class T> bool hasTitleAt(const Kst::CArray<Kst::CPtr<T>>& titles, const CSRect& rect) {
    return std::ranges::any_of(titles, [&rect](const auto& title) { return title->GetRect() == rect; });
}

template <class T>
bool containsTitles(
    const Kst::CArray<Kst::CPtr<T>>& titles, const Kst::CArray<Kst::CPtr<T>>& others, bool onlySureOnes) {
    // A side of others without titles is contained in anything, since all_of holds for an empty
    // range. With onlySureOnes, a title of others that is not sure may be absent without changing
    // the answer.
    return std::ranges::all_of(others,
        [&](const auto& other) { return (onlySureOnes && !other->IsSure()) || hasTitleAt(titles, other->GetRect()); });
}

bool containsTitles(const CTitleHypotheses& titles, const CTitleHypotheses& others, bool onlySureOnes) {
    return containsTitles(titles.Top, others.Top, onlySureOnes) &&
        containsTitles(titles.Bottom, others.Bottom, onlySureOnes) &&
        containsTitles(titles.Left, others.Left, onlySureOnes) &&
        containsTitles(titles.Right, others.Right, onlySureOnes);
}

}

bool AreSureTitles(const CHorzRunningTitleHypotheses& titles, const CSRect& bodyRect) {
    if (titles.IsEmpty())
        return true;
    CLineObjects lines;
    int width = 0;
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles) {
        lines.Append(title->GetObject()->GetLines());
        width += title->GetRect().Width();
    }
    // One or two titles pass at any width; from three on, the widths are summed. With a mean line
    // height of 30, three titles of 250 make 750, which is more than 20 * 30 = 600, so they are
    // not sure.
    if (!areAllSure(titles) ||
        (titles.Size() > MaxFewTitlesCount && width > MaxTitlesWidth * CalculateMeanLineHeight(lines)))
        return false;
    return std::ranges::none_of(
        titles, [&bodyRect](const auto& title) { return OverlapVertically(title->GetRect(), bodyRect); });
}

bool AreSureTitles(const CVertRunningTitleHypotheses& titles) {
    return areAllSure(titles);
}

CTitlesVariant::CTitlesVariant(const Image::IRegion* body, const CTitleHypotheses& titles, CQuality titlesQuality)
    : body(body), titles(titles), titlesQuality(titlesQuality) {
}

CTitlesVariant::~CTitlesVariant() = default;

COrDocumentModelGenerator* CTitlesVariant::GetBodyGenerator() const {
    return bodyGenerator.Ptr();
}

void CTitlesVariant::SetBodyGenerator(COrDocumentModelGenerator* generator) {
    bodyGenerator = generator;
}

bool CTitlesVariant::IsSure() const {
    const CSRect bodyRect = GetBodyRect();
    return AreSureTitles(titles.Top, bodyRect) && AreSureTitles(titles.Bottom, bodyRect) &&
        AreSureTitles(titles.Left) && AreSureTitles(titles.Right);
}

bool CTitlesVariant::ContainsTitles(const CTitlesVariant& other) const {
    return containsTitles(titles, other.titles, false);
}

bool CTitlesVariant::ContainsSureTitles(const CTitlesVariant& other) const {
    return containsTitles(titles, other.titles, true);
}

CQuality CTitlesVariant::CombineQualities(CQuality newTitlesQuality, CQuality bodyQuality) const {
    const int bodyHeight = body->GetBoundingRect().Height();
    const int titlesHeight = UniteRects(titles.Top).Height() + UniteRects(titles.Bottom).Height();
    // A body without height would make a zero denominator, so it gets the largest weight directly.
    // Otherwise titles 50 high over a body of 1000 give 1/20 + 1/8 = 7/40, passed on as 7 for the
    // titles and 40 for the body. The limit of 1/4 is reached when the titles are an eighth as
    // high as the body.
    const Kst::rational weight = bodyHeight <= 0
        ? MaxTitlesWeight
        : std::min(MaxTitlesWeight, Kst::rational(titlesHeight, bodyHeight) + MinTitlesWeight);
    return CQuality::CombineQualities(newTitlesQuality, weight.Numerator(), bodyQuality, weight.Denominator());
}

}
