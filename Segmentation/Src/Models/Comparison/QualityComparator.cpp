/*
 * Compares two instances by raw quality, with positive votes for the first. Pairs of matching
 * wrappers are peeled off until the two differ in what they leave to other models; the better of
 * the remaining two then gets votes by the difference. The limit of the votes depends on the kind
 * of language, and on photos a picture that the other instance cuts off as shadow lowers it
 * further.
 */
#include "Models/Comparison/QualityComparator.h"

#include "Models/Comparison/ComparisonTools.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include <algorithm>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int MaxVotesOfQuality = 64;
constexpr int MaxVotesOfSurelyReadQuality = 59;
constexpr int MaxVotesWithPictureInShadow = 8;

using CTitles = CRunningTitlesDocumentModelInstance::CTitles;

bool containsAll(const CTitles& titles, const CTitles& wanted) {
    return std::ranges::all_of(wanted, [&titles](const auto& title) { return titles.Find(title) != -1; });
}
bool haveSameTitles(const CTitles& a, const CTitles& b) {
    // The order of the titles does not matter. Both directions are needed because of duplicates:
    // a, a is contained in a, b and has the same size, but not the reverse.
    return a.Size() == b.Size() && containsAll(a, b) && containsAll(b, a);
}

bool leaveSameArea(const CInstance& first, const CInstance& second) {
    const auto* const firstShadow = Kst::TryCast<const CShadowDocumentModelInstance>(&first);
    const auto* const secondShadow = Kst::TryCast<const CShadowDocumentModelInstance>(&second);
    // A shadow on one side only settles it: the two are not alike, and titles are not looked at.
    if (firstShadow != nullptr || secondShadow != nullptr) {
        return firstShadow != nullptr && secondShadow != nullptr &&
            firstShadow->GetInnerInstance()->GetAnalysedArea() == secondShadow->GetInnerInstance()->GetAnalysedArea();
    }
    const auto* const a = Kst::TryCast<const CRunningTitlesDocumentModelInstance>(&first);
    const auto* const b = Kst::TryCast<const CRunningTitlesDocumentModelInstance>(&second);
    return a != nullptr && b != nullptr && haveSameTitles(a->GetTopTitles(), b->GetTopTitles()) &&
        haveSameTitles(a->GetBottomTitles(), b->GetBottomTitles()) &&
        haveSameTitles(a->GetLeftTitles(), b->GetLeftTitles()) &&
        haveSameTitles(a->GetRightTitles(), b->GetRightTitles());
}

bool hasPictureInShadow(const CInstance& instance, const CInstance& other) {
    if (Kst::TryCast<const CShadowDocumentModelInstance>(&other) == nullptr)
        return false;
    const auto* const page = FindModelInstance<CComplexPicturesDocumentModelInstance>(&instance);
    return page != nullptr && std::ranges::any_of(page->GetPictures(), [&other](const auto& picture) {
        // A picture that is not wholly inside the region of the shadow instance lies at least
        // partly in what that instance cut off.
        return !other.GetRegion().ContainsRect(picture->GetRect());
    });
}

// Expects the instance of higher quality first, so the difference is above zero; the caller sets
// the sign.
int rateBetter(const CInstancesComparisonContext& context, const CInstance& better, const CInstance& worse) {
    const Scrivo::IPageObjects& page = *context.Context.GetPageObjects();
    const int difference = better.GetRawQuality().ToInt() - worse.GetRawQuality().ToInt();
    const int votes = HasIntricateLetters(page.GetPageInfo()->GetLanguageKind())
        ? ToVotes(difference, MaxVotesOfQuality)
        : ToVotes(difference, MaxVotesOfSurelyReadQuality) + 1;
    // This only ever lowers the votes: 40 become 8, while 5 stay 5.
    return page.IsSourceImagePhoto() && hasPictureInShadow(better, worse) ? std::min(votes, MaxVotesWithPictureInShadow)
                                                                          : votes;
}

}

int CompareByQuality(const CInstancesComparison& comparison) {
    const CInstance* first = &comparison.Pair.GetFirst();
    const CInstance* second = &comparison.Pair.GetSecond();
    // Both sides are unwrapped in step, so running titles inside a shadow are peeled as well.
    // Instances that are no such wrappers end the loop.
    while (leaveSameArea(*first, *second)) {
        first = first->GetInnerInstance();
        second = second->GetInnerInstance();
    }
    // Equal qualities must stop here, or the vote added in rateBetter could go to the second
    // instance for nothing.
    if (first->GetRawQuality() == second->GetRawQuality())
        return 0;
    return first->GetRawQuality() > second->GetRawQuality() ? rateBetter(comparison.Context, *first, *second)
                                                            : -rateBetter(comparison.Context, *second, *first);
}

}
