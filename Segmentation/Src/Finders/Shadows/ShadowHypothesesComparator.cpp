/*
 * Judges pairs of hypotheses about where the document lies, in two separate ways. For ordering and
 * dropping, a classifier rates features of the pair, which are cached by the ids of the two. For
 * the decisive comparison with a reference, rule-based comparators are asked instead and the
 * classifier plays no part. Both ways read the data that the constructor fills in, including text
 * lines that the hypotheses disagree on, so the hypotheses should have their finder results by
 * then.
 */
#include "Finders/Shadows/ShadowHypothesesComparator.h"
#include "Finders/Shadows/Comparison/ShadowComparators.h"
#include "Finders/Shadows/ShadowTools.h"
#include <ExtractedObjects.h>
#include <FeaturesTable.h>
#include <LanguageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// The quality at which neither hypothesis of a pair is preferred.
constexpr CQuality Undecided = 512;
// Qualities from 461 to 563 therefore count as doubtful.
constexpr int MaxDoubt = 51; // how far from undecided nearly equal hypotheses are judged
constexpr int MaxEdgeShift = 5; // points, between rectangles that are nearly the same
constexpr int MinDecisiveCJKScore = 4;

// Handwriting takes precedence over the language. Whether the named classifier exists is checked
// at its first use in calculateFirstQuality, not on construction.
const char16_t* getClassifierName(TLanguageKind languageKind, bool findHandwriting) {
    if (findHandwriting)
        return u"HypothesesSorter.HandwritingsSave";
    return IsShadowTextLanguageKind(languageKind) ? u"HypothesesSorter.Recognizable"
                                                  : u"HypothesesSorter.NonRecognizable";
}

const CShadowFinderResult& getResult(const CShadowHypothesis& hypothesis) {
    Kst::Check(hypothesis.FinderResult != nullptr);
    return *hypothesis.FinderResult;
}

// The key depends on the order of the pair: ids 3 and 5 give 3 * 2^32 + 5, and swapped they give 5
// * 2^32 + 3. Ids must not be negative, since the sign bits of the second would overwrite the half
// that holds the first.
long long getPairKey(const CShadowHypothesis& first, const CShadowHypothesis& second) {
    return static_cast<long long>(first.Id) << 32 | second.Id;
}

// The edge that moved furthest decides, so a single edge beyond the limit is enough to fail.
bool areClose(const CSRect& a, const CSRect& b, int maxShift) {
    return std::max({std::abs(a.Left - b.Left), std::abs(a.Top - b.Top), std::abs(a.Right - b.Right),
               std::abs(a.Bottom - b.Bottom)}) <= maxShift;
}

// An empty rectangle is inside any region. Others are compared with the bounds of the region, not
// with its shape.
bool isInside(const CSRect& rect, const Image::IRegion& region) {
    return rect.IsEmpty() || CSRect(region.GetBoundingRect()).IncludesRect(rect);
}

// Black pixels of a component in a part of it, as if they lay evenly.
long long estimateBlackPixels(const CRasterComponent& component, const CSRect& part) {
    // Adding the area before dividing by twice the area rounds to the nearest pixel: 100 black
    // pixels in an area of 400, with 150 of it in the part, give 30400 / 800 = 38 for 37.5. The
    // component's area must not be zero.
    const long long area = component.GetRect().Area();
    return (2 * component.BlackPixels * IntersectRects(component.GetRect(), part).Area() + area) / (2 * area);
}

}

CShadowHypothesesComparator::CShadowHypothesesComparator(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
    bool isDoublePagePart, const CShadowContextObjects& contextObjects, bool findHandwriting,
    IPageRecognizer* recognizer, const CHypotheses& hypotheses)
    : classifier(CClassifiersManager::GetObject().GetClassifier(
          u"Folian.Shadow", getClassifierName(pageObjects->GetPageInfo()->GetLanguageKind(), findHandwriting))) {
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    data.PageObjects = pageObjects;
    // Kept as a pointer, so the context objects must outlive the comparator.
    data.ContextObjects = &contextObjects;
    data.Recognizer = recognizer;
    // Created in any case, so for CJK languages, where no lines are collected, the list is empty
    // and not null.
    data.DisputedLines = new CLineFragments;
    data.AnalyzedArea = area->Copy();
    data.Resolution = extractedObjects.GetResolution();
    data.PageRect = extractedObjects.GetPageRect();
    data.IsDoublePagePart = isDoublePagePart;
    // Comes last because collecting reads the page objects, page rectangle and analysed area set
    // above.
    if (!hypotheses.IsEmpty() && !IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind()))
        collectDisputedLines(hypotheses);
}

CShadowHypothesesComparator::~CShadowHypothesesComparator() = default;

void CShadowHypothesesComparator::collectDisputedLines(const CHypotheses& hypotheses) {
    // Narrows to the columns that all hypotheses share: 100 to 900 and 150 to 950 give 150 to 900.
    // Just left and right edges count, so hypotheses that differ only in height add no strips of
    // their own.
    CSRect common = getResult(*hypotheses.First()).Rect;
    for (const CShadowHypothesis* const hypothesis : hypotheses) {
        const CSRect& rect = getResult(*hypothesis).Rect;
        common.Left = std::max(common.Left, rect.Left);
        common.Right = std::min(common.Right, rect.Right);
    }
    // The hypotheses have no column in common, so every line of the area is open to dispute.
    if (common.Left >= common.Right) {
        addDisputedLines(*data.AnalyzedArea);
        return;
    }
    const CSRect frame = IntersectRects(data.PageRect, CSRect(data.AnalyzedArea->GetBoundingRect()));
    for (const CSRect& strip : {CSRect(frame.Left, frame.Top, common.Left, frame.Bottom),
             CSRect(common.Right, frame.Top, frame.Right, frame.Bottom)}) {
        // IntersectRect changes the region in place, so each strip is cut from a fresh copy of the
        // area.
        const Kst::CPtr<Image::IRegion> region = data.AnalyzedArea->Copy();
        region->IntersectRect(strip);
        addDisputedLines(*region);
    }
}

// Adds the lines of a strip that not all hypotheses keep. Margins have none. A line that lies in both strips is held
// twice.
void CShadowHypothesesComparator::addDisputedLines(const Image::IRegion& region) {
    if (region.IsEmpty())
        return;
    const Kst::CPtr<CLineFragments> lines = CollectShadowRegionLines(*data.PageObjects, region);
    if (lines == nullptr)
        return;
    for (CLineFragment* const line : *lines)
        data.DisputedLines->AddObject(line);
}

// Relies on the features being antisymmetric: swapping the hypotheses must only change the sign of
// each value, so that 0.3 becomes -0.3. A feature without this property would give answers that
// depend on which order was asked first. The swapped values are derived on each call and not
// stored.
CShadowPairFeatures CShadowHypothesesComparator::getFeatures(
    const CShadowHypothesis& first, const CShadowHypothesis& second) {
    if (const CShadowPairFeatures* const features = knownFeatures.Find(getPairKey(first, second)))
        return *features;
    if (const CShadowPairFeatures* const features = knownFeatures.Find(getPairKey(second, first))) {
        CShadowPairFeatures opposite = *features;
        for (double& value : opposite)
            value = -value;
        return opposite;
    }
    return knownFeatures.Add(getPairKey(first, second), CalculateShadowPairFeatures({first, second}, data));
}

// Classifies the pair's features, reduced to the set that the classifier describes, and returns
// the quality of the target that stands for the first being better. A classifier without that
// target is refused.
CQuality CShadowHypothesesComparator::calculateFirstQuality(
    const CShadowHypothesis& first, const CShadowHypothesis& second) {
    Kst::Check(classifier != nullptr);
    const int target = classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(PCT_FirstBetter));
    Kst::Check(target != -1);
    return classifier->GetTargetQuality(
        CalculateFeatures<double>(classifier->GetDescription().FeaturesSet, getFeatures(first, second)), target);
}

// A quality of exactly 512 is no preference, so the answer is then false.
bool CShadowHypothesesComparator::IsFirstBetter(const CShadowHypothesis& first, const CShadowHypothesis& second) {
    return calculateFirstQuality(first, second) > Undecided;
}

bool CShadowHypothesesComparator::ShouldDropSecond(const CShadowHypothesis& first, const CShadowHypothesis& second) {
    const CShadowFinderResult& firstResult = getResult(first);
    const CShadowFinderResult& secondResult = getResult(second);
    if (firstResult.Region->IsEmpty() && secondResult.Region->IsEmpty() &&
        isInside(secondResult.Rect, *firstResult.Region) && isInside(firstResult.Rect, *secondResult.Region))
        return true;

    // A clear verdict of the classifier in either direction prevents the drop in both returns
    // below.
    const bool isDoubtful =
        std::abs(calculateFirstQuality(first, second).GetValue() - Undecided.GetValue()) <= MaxDoubt;
    const int firstArea = firstResult.Rect.Area();
    const int secondArea = secondResult.Rect.Area();
    // Nearly the same also means that the areas differ by no more than about 1%: for 100000 and
    // 99200, 992 >= 800 holds. Dividing the smaller area avoids multiplying the difference, which
    // could overflow.
    if (areClose(firstResult.Rect, secondResult.Rect, ConvertPointsToPixels(MaxEdgeShift, data.Resolution)) &&
        std::min(firstArea, secondArea) / 100 >= std::abs(firstArea - secondArea))
        return isDoubtful;
    // A second hypothesis with a clearly different rectangle is dropped if the ink hardly differs,
    // or if it is the smaller one. A larger one with significantly different ink stays in the
    // order.
    return isDoubtful &&
        (!isContentDifferenceSignificant(firstResult.Rect, secondResult.Rect) || firstArea > secondArea);
}

// Whether there is much more ink in one of the rectangles than in the other. Specks do not count.
bool CShadowHypothesesComparator::isContentDifferenceSignificant(const CSRect& first, const CSRect& second) const {
    const CSRect common = IntersectRects(first, second);
    const long long textHeight = data.ContextObjects->TextHeight;
    Kst::CArray<const CRasterComponent*> components;
    CollectRasterComponentsInRect(*data.PageObjects->GetExtractedObjects(), UniteRects(first, second), components);
    long long difference = 0;
    for (const CRasterComponent* const component : components) {
        const CSRect& rect = component->GetRect();
        // Ink in the common part cannot make a difference. With a text height of 40, components
        // whose longer side is under 30 pixels are skipped as specks.
        if (common.IncludesRect(rect) || std::max(rect.Width(), rect.Height()) < 3 * textHeight / 4)
            continue;
        const bool isInFirst = rect.Intersects(first);
        // A component that touches both rectangles adds nothing, even if it lies mostly in one.
        // Ink found only in the first counts as positive and only in the second as negative, so
        // equal amounts cancel out.
        if (isInFirst != rect.Intersects(second))
            difference += isInFirst ? estimateBlackPixels(*component, first) : -estimateBlackPixels(*component, second);
    }
    // For a text height of 40, the balance must exceed 6400 black pixels.
    return std::abs(difference) > 4 * textHeight * textHeight;
}

bool CShadowHypothesesComparator::IsDecisivelyWorse(
    const CShadowHypothesis& hypothesis, const CShadowHypothesis& reference) const {
    // The reference is put first, so a positive score speaks for it and against the hypothesis.
    // One such score is enough, and comparators that favour the hypothesis cannot make up for it.
    // Lost CJK text is the exception: a score of 3 is tolerated and 4 is decisive.
    const CShadowHypothesesPair pair = {reference, hypothesis};
    return CompareByPictureOnSide(pair, data) > 0 || CompareByTextBoxes(pair, data) > 0 ||
        CompareByPictureObjects(pair, data) > 0 || CompareByTables(pair, data) > 0 ||
        CompareByVertLines(pair, data) > 0 || CompareByLostText(pair, data, LTK_Recognized) > 0 ||
        CompareByLostText(pair, data, LTK_CJK) >= MinDecisiveCJKScore || CompareByLostText(pair, data, LTK_Other) > 0;
}

}
