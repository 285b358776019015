/*
 * Hands out candidate outlines of the document on a scanned page one at a time, best first. The
 * first request does all the preparation: the area is narrowed to the sheet, context objects are
 * collected, and hypotheses are generated, ordered, cut to the allowed count and compared with a
 * base hypothesis. Each request then turns the next hypothesis into a result with its own copy of
 * the region. Preparation that stops early leaves no hypotheses, so the caller gets null at once.
 */
#include "Finders/Shadows/ShadowExpert.h"
#include "Finders/Pictures/ComplexPicturesSeedsCreator.h"
#include "Finders/Shadows/Comparison/ShadowHypothesesOrder.h"
#include "Finders/Shadows/DocumentSurroundings.h"
#include "Finders/Shadows/ShadowContextObjectsBuilder.h"
#include "Finders/Shadows/ShadowHypothesesComparator.h"
#include "Finders/Shadows/ShadowHypothesesGenerator.h"
#include "Finders/Shadows/ShadowTools.h"
#include "Finders/Shadows/SheetFinder.h"
#include <algorithm>
#include <limits>
#include <PageRecognizer.h>

namespace Folian {

namespace {

constexpr int MaxInvertedText = 20; // times the dark text

// A free shape is measured by its own region, because its rectangle would also count ground that
// is not part of it.
long long getArea(const CRegionObject& object) {
    return object.HasFreeShape() ? object.GetOwnRegion()->GetArea() : object.GetRect().Area();
}
long long getArea(const CDottedSeparator& separator) {
    return separator.GetRect().Area();
}

// Measures the objects that the hypothesis leaves in the document.
int calculateKeptObjectsArea(const CShadowHypothesis& hypothesis) {
    // Undecided objects count as kept; just those marked outside are left out. Overlapping objects
    // are each counted in full, so the sum is 64-bit and is clamped at the end.
    const CShadowObjectStatuses& statuses = hypothesis.FinderResult->Statuses;
    long long sum = 0;
    const auto addObjects = [&](const auto& objects) {
        for (const auto* const object : objects) {
            if (statuses.Get(object) != SOS_Outside)
                sum += getArea(*object);
        }
    };
    const CShadowSearchContext& context = *hypothesis.SearchContext;
    addObjects(*context.WordFragments);
    addObjects(*context.BlackSeparators);
    addObjects(*context.DottedSeparators);
    addObjects(*context.InvertedZones);
    return static_cast<int>(std::min<long long>(sum, std::numeric_limits<int>::max()));
}

}

CShadowExpert::CShadowExpert(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, bool isDoublePagePart,
    int maxCount, bool findHandwriting, IPageRecognizer* recognizer)
    : area(area),
      pageObjects(pageObjects),
      recognizer(recognizer),
      isDoublePagePart(isDoublePagePart),
      maxCount(maxCount),
      findHandwriting(findHandwriting) {
    // A count of 0 would discard every hypothesis in prepare, and one below -1 would reach SetSize
    // as a negative size.
    Kst::Check(maxCount == -1 || maxCount >= 1);
}

// Defined here because the header only declares the context objects and hypotheses that the
// members own, and destroying them needs the full types.
CShadowExpert::~CShadowExpert() = default;

Kst::CPtr<CShadowOnDocument> CShadowExpert::GetNextShadowOnDocument() {
    if (!isPrepared)
        prepare();
    if (nextIndex == hypotheses.Size())
        return nullptr;
    const CShadowHypothesis& hypothesis = *hypotheses[nextIndex++];
    const Kst::CPtr<CShadowOnDocument> document = new CShadowOnDocument;
    document->Region = hypothesis.FinderResult->Region->Copy();
    document->Sheet = area;
    document->FacingTextRect = contextObjects->AnotherPageTextKernel->Rect;
    // Surroundings are added before the region is cut to the sheet, so whatever they bring in from
    // beyond it is removed again.
    AddSurroundings(*pageObjects, *contextObjects, *area, *document->Region);
    document->Region->Intersect(*area);
    if (document->Region->IsEmpty()) {
        // An empty region ends the whole sequence: hypotheses further down the order are not
        // tried, and later calls return null too.
        nextIndex = hypotheses.Size();
        return nullptr;
    }
    document->KeptObjectsArea = calculateKeptObjectsArea(hypothesis);
    // There is no entry when no base hypothesis could be created; the document then counts as not
    // confirmed.
    const bool* const isConfirmed = confirmations.Find(hypothesis.Id);
    document->IsConfirmedByFinder = isConfirmed != nullptr && *isConfirmed;
    return document;
}

void CShadowExpert::prepare() {
    // Set before the work starts, so that an early return below is final and is not repeated by
    // the next request.
    isPrepared = true;
    // Replaces the given area for good. Everything after this, including the Sheet of each result,
    // refers to the sheet alone.
    area = FindSheet(*pageObjects, *area);
    if (area->IsEmpty())
        return;
    contextObjects.Reset(new CShadowContextObjects);
    const CShadowContextObjectsBuilder builder(area.Ptr(), isDoublePagePart, pageObjects.Ptr(), recognizer.Ptr());
    if (!builder.Build(*contextObjects) || isPageOfInvertedText())
        return;

    const CShadowHypothesesGenerator generator(*area, isDoublePagePart, *pageObjects, *contextObjects);
    generator.Generate(hypotheses);
    if (hypotheses.IsEmpty())
        return;
    // The comparator gathers the text lines that the hypotheses disagree on when it is
    // constructed, so it has to be made after they are generated and before any are dropped.
    CShadowHypothesesComparator comparator(area.Ptr(), pageObjects.Ptr(), isDoublePagePart, *contextObjects,
        findHandwriting, recognizer.Ptr(), hypotheses);
    orderHypotheses(comparator);
    // The cut must follow the ordering, or it would remove arbitrary hypotheses instead of the
    // worst ones.
    if (maxCount != -1 && maxCount < hypotheses.Size())
        hypotheses.SetSize(maxCount);
    confirmHypotheses(generator, comparator);
}

// Whether much of the text is light on dark. Pictures with such text look like shadows.
bool CShadowExpert::isPageOfInvertedText() const {
    Kst::CArray<const CLineFragment*> lines;
    CollectContextLines(*contextObjects, CSRect(area->GetBoundingRect()), lines);
    long long usual = 0;
    long long inverted = 0;
    for (const CLineFragment* const line : lines) {
        const auto [shorter, longer] = std::minmax({line->GetRect().Width(), line->GetRect().Height()});
        if (shorter <= 0)
            continue;
        // Long lines weigh more, in proportion to their quality as text: a line of 400 by 20
        // pixels starts from 20 * 400 / 20 = 400, a square fragment from 20.
        const long long weight = line->GetTextQuality().Scale(std::max(1, 20 * longer / shorter));
        (line->IsInverted() ? inverted : usual) += weight;
    }
    // With a usual weight of 300, the inverted weight must exceed 6000. A page without lines has 0
    // on both sides and stops here as well.
    if (inverted <= MaxInvertedText * usual)
        return false;
    Kst::CArray<const CRasterComponent*> seeds;
    // Inverted text alone is not enough; the page is given up only if seeds of complex pictures
    // are found too. The search runs last, for the few pages that pass the text test.
    CComplexPicturesSeedsCreator(pageObjects->GetExtractedObjects(), true, area.Ptr()).FindSeeds(seeds);
    return !seeds.IsEmpty();
}

void CShadowExpert::orderHypotheses(CShadowHypothesesComparator& comparator) {
    // The order holds indexes into the array as it stands now, so slots are detached by index and
    // the array is replaced only afterwards. Hypotheses whose index is missing from the order are
    // not carried over.
    const Kst::CArray<int> order = OrderShadowHypotheses(
        hypotheses.Size(), maxCount,
        [&](int i, int j) { return comparator.IsFirstBetter(*hypotheses[i], *hypotheses[j]); },
        [&](int i, int j) { return comparator.ShouldDropSecond(*hypotheses[i], *hypotheses[j]); });
    Kst::CPointerArray<CShadowHypothesis> ordered;
    for (const int index : order)
        ordered.Add(hypotheses.DetachSlot(index));
    hypotheses = std::move(ordered);
}

// Compares the hypotheses with the whole area as the document.
void CShadowExpert::confirmHypotheses(
    const CShadowHypothesesGenerator& generator, const CShadowHypothesesComparator& comparator) {
    // Without a base there is nothing to compare with, and confirmations stays empty.
    Kst::CPtrOwner<CShadowHypothesis> base;
    if (!generator.CreateBaseHypothesis(base))
        return;
    for (const CShadowHypothesis* const hypothesis : hypotheses)
        confirmations.Add(hypothesis->Id, !comparator.IsDecisivelyWorse(*hypothesis, *base));
}

}
