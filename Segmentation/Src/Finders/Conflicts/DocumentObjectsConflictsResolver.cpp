/*
 * Decides which overlapping objects stay on a page, then fits the paragraphs around those that are
 * left. A table of type pairs supplies the rule for two objects in whichever order they come, and
 * the pairwise pass works on a set of live indexes, so that the array itself shrinks only after
 * all is settled. The order of the steps matters: conflicts go first, then doubtful objects, then
 * paragraphs are broken at the survivors, and captions are picked last from the paragraphs that
 * remain. Breaking paragraphs can free objects attached to them, and these pass through the
 * conflict removal again.
 */
#include "Finders/Conflicts/DocumentObjectsConflictsResolver.h"

#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/TableVsListConflictResolver.h"
#include "Finders/Pictures/CaptionsFinder.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/ObjectParts.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Stands in for the measured text height when no caption candidate has any lines.
constexpr int UsualTextHeight = 6; // points
// Qualities count in parts of 1024, as 896 for seven eighths shows, so this is about 0.9; the next
// two are about 0.6 and 0.7.
const CQuality MinSureParagraphQuality = 921;
const CQuality MinSureTableQuality = 614;
const CQuality MaxChartTextQuality = 716;

using CPairRule = bool (*)(const CConflictContext&, const CDocumentModelObject&, const CDocumentModelObject&);

// Makes a rule about two classes one about any objects.
template <auto rule> struct CRuleOfClasses;
// The two classes are deduced from the signature of the rule, so a table row names the rule alone.
// A function of another shape finds no definition of the template and does not compile.
template <class TFirst, class TSecond, bool (*rule)(const CConflictContext&, const TFirst&, const TSecond&)>
struct CRuleOfClasses<rule> {
    static bool Apply(
        const CConflictContext& context, const CDocumentModelObject& first, const CDocumentModelObject& second) {
        // The casts rely on the caller having matched the types of both objects to the row. A row
        // that names types other than those of its rule would cast to the wrong class.
        return rule(context, Kst::ClassCast<const TFirst>(&first), Kst::ClassCast<const TSecond>(&second));
    }
};

// For pairs where the type alone decides: a table beats a handwritten mark whatever their sizes
// and qualities.
bool preferFirst(const CConflictContext&, const CDocumentModelObject&, const CDocumentModelObject&) {
    return true;
}

struct CPairOfTypes {
    TDocumentModelObjectType First; // the lower one
    TDocumentModelObjectType Second;
    // Expects the object of type First as its first argument; callers swap the objects where
    // needed.
    CPairRule IsFirstPreferred;
    CPairRule CanCoexist; // or null: never
};

// Seven types give 7 * 6 / 2 = 21 rows, one for each pair of different types. The lower type must
// come first in a row, because the search looks for the smaller and the larger value in that
// order. A new type needs a row with each of the others, or an overlap with it fails the check for
// a missing rule.
constexpr CPairOfTypes PairRules[] = {
    {MOT_Table, MOT_TableOfContents, CRuleOfClasses<PreferTableToTableOfContents>::Apply, nullptr},
    {MOT_Table, MOT_Picture, CRuleOfClasses<PreferTableToPicture>::Apply,
        CRuleOfClasses<CanTableAndPictureCoexist>::Apply},
    {MOT_Table, MOT_Screenshot, CRuleOfClasses<PreferTableToScreenshot>::Apply, nullptr},
    {MOT_Table, MOT_Chart, CRuleOfClasses<PreferTableToChart>::Apply, nullptr},
    {MOT_Table, MOT_IndependentCellsAgglomerate, CRuleOfClasses<PreferTableToAgglomerate>::Apply, nullptr},
    {MOT_Table, MOT_HandwrittenMark, preferFirst, nullptr},
    {MOT_TableOfContents, MOT_Picture, CRuleOfClasses<PreferTableOfContentsToPicture>::Apply, nullptr},
    {MOT_TableOfContents, MOT_Screenshot, CRuleOfClasses<PreferTableOfContentsToScreenshot>::Apply, nullptr},
    {MOT_TableOfContents, MOT_Chart, CRuleOfClasses<PreferTableOfContentsToChart>::Apply, nullptr},
    {MOT_TableOfContents, MOT_IndependentCellsAgglomerate, preferFirst, nullptr},
    {MOT_TableOfContents, MOT_HandwrittenMark, preferFirst, nullptr},
    {MOT_Picture, MOT_Screenshot, CRuleOfClasses<PreferPictureToScreenshot>::Apply, nullptr},
    {MOT_Picture, MOT_Chart, CRuleOfClasses<PreferPictureToChart>::Apply, nullptr},
    {MOT_Picture, MOT_IndependentCellsAgglomerate, PreferPictureToAgglomerate, nullptr},
    {MOT_Picture, MOT_HandwrittenMark, CRuleOfClasses<PreferPictureToHandwrittenMark>::Apply, nullptr},
    {MOT_Screenshot, MOT_Chart, CRuleOfClasses<PreferScreenshotToChart>::Apply, nullptr},
    {MOT_Screenshot, MOT_IndependentCellsAgglomerate, CRuleOfClasses<PreferScreenshotToAgglomerate>::Apply, nullptr},
    {MOT_Screenshot, MOT_HandwrittenMark, preferFirst, nullptr},
    {MOT_Chart, MOT_IndependentCellsAgglomerate, CRuleOfClasses<PreferChartToAgglomerate>::Apply, nullptr},
    {MOT_Chart, MOT_HandwrittenMark, preferFirst, nullptr},
    {MOT_IndependentCellsAgglomerate, MOT_HandwrittenMark, preferFirst, nullptr},
};

// Ordering the two types first makes (picture, table) and (table, picture) find the same row.
// Equal types give null, as no row pairs a type with itself.
const CPairOfTypes* findPairRule(TDocumentModelObjectType a, TDocumentModelObjectType b) {
    const CPairOfTypes* rule = std::find_if(std::begin(PairRules), std::end(PairRules),
        [&](const CPairOfTypes& pair) { return pair.First == std::min(a, b) && pair.Second == std::max(a, b); });
    return rule == std::end(PairRules) ? nullptr : rule;
}

template <class TObjects> void sortByTop(TObjects& objects) {
    objects.QuickSort([](const auto& a, const auto& b) { return a->GetTop() < b->GetTop(); });
}

// The excepted index is that of the object itself when it is among the candidates; without it the
// object would count as overlapping itself.
bool hasAnyOverlap(const CDocumentModelObject& object, const CDocumentObjectsConflictsResolver::CObjects& objects,
    const Kst::CDynamicBitSet& candidates, int except) {
    for (int i = candidates.FindFirst(); i != -1; i = candidates.FindNext(i)) {
        if (i != except && DoRectsOverlap(objects[i]->GetRect(), object.GetRect()))
            return true;
    }
    return false;
}

// Answers the later object that shares most with the one at the index; -1 when there is none.
int findPartner(
    const CDocumentObjectsConflictsResolver::CObjects& objects, const Kst::CDynamicBitSet& alive, int index) {
    int partner = -1;
    long long largestArea = 0;
    // Only later indexes are looked at, since the caller walks upwards and has dealt with the
    // earlier ones. That way a pair is not met a second time from its other end.
    for (int i = alive.FindNext(index); i != -1; i = alive.FindNext(i)) {
        const CSRect common = IntersectRects(objects[i]->GetRect(), objects[index]->GetRect());
        // The strict comparison does two things: sharing an area of 0 makes no partner, and on a
        // tie the earlier object stays. Shared areas of 300, 500 and 500 give the second object.
        if (common.Area() > largestArea) {
            partner = i;
            largestArea = common.Area();
        }
    }
    return partner;
}

// A single drawn cut is enough here, unlike AreSplitsDrawn, which weighs the drawn length. An
// empty list gives false.
bool hasExplicitSplits(const CTableSplits& splits) {
    return std::ranges::any_of(splits, &CTableSplitPoint::IsDrawn);
}

// Rates whether an element of a flow chart is text in a box: paragraphs stand in it on both sides of white separators.
CQuality rateTextInElement(const CConflictContext& context, const CFlowChartElement& element,
    const CDocumentObjectsConflictsResolver::CParagraphs& paragraphs) {
    if (element.GetWordFragment() != nullptr || element.GetInvertedZone() != nullptr || !element.HasText())
        return CQuality::WorstQuality;
    auto separators =
        context.PageObjects->GetExtractedObjects()->GetVertWhiteSeparators().FindInRect(element.GetRect());
    const int distance = context.Distance;
    // The box is narrowed by the distance on both sides, so that white gaps next to its side
    // borders do not count as gaps within text. The maxima keep a narrow box from turning inside
    // out: from 100 to 130 with a distance of 20 it becomes 120 to 120, not 120 to 110.
    CSRect innerRect = element.GetSeparatorsBox().GetInnerRect();
    innerRect.Left = static_cast<short>(innerRect.Left + distance);
    innerRect.Right = std::max(innerRect.Left, static_cast<short>(innerRect.Right - distance));
    innerRect.Bottom = std::max(innerRect.Top, innerRect.Bottom);

    CQuality result = CQuality::WorstQuality;
    for (const CWhiteSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        if ((!rect.IsEmpty() && !innerRect.IncludesRect(rect)) || separator->IsAuxiliary())
            continue;
        CSRect text;
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
            const CSRect& paragraphRect = paragraph->GetRect();
            // The paragraph must reach across the separator on both sides, and stay within its
            // height give or take half the distance. With a distance of 20, a separator from 100
            // to 300 takes paragraphs lying between 90 and 310.
            const bool isAtSeparator = paragraphRect.Left <= rect.Left && rect.Right <= paragraphRect.Right &&
                rect.Top - distance / 2 <= paragraphRect.Top && paragraphRect.Bottom <= rect.Bottom + distance / 2;
            if (isAtSeparator && element.GetRect().IncludesRect(paragraphRect))
                text.UnionRect(paragraphRect);
        }
        // The text must be large in both directions. With a distance of 20 the ramps run from 100
        // to 400 pixels in height and from 400 to 1200 in width, so the short label of an ordinary
        // box rates low.
        const CQuality heightQuality = RisingQuality(text.Height(), {5 * distance, 20 * distance});
        const CQuality widthQuality = RisingQuality(text.Width(), {20 * distance, 60 * distance});
        // Within one separator the factors are multiplied, so one weak factor spoils the rating;
        // among the separators the best one counts.
        result = std::max(result, separator->GetQuality() * heightQuality * widthQuality);
    }
    return result;
}

// The mean is weighted by lines, so a long paragraph counts for more than a short one. Three lines
// of height 20 and one of 30 give 90 / 4 = 22.5, rounded to 23.
int getTypicalKernelHeight(
    const CDocumentObjectsConflictsResolver::CParagraphs& paragraphs, const CConflictContext& context) {
    long long heightsSum = 0;
    long long linesCount = 0;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        const int count = paragraph->GetLines().Size();
        heightsSum += static_cast<long long>(count) * paragraph->GetKernelHeight();
        linesCount += count;
    }
    // Without lines there is nothing to divide by, and the usual height is used: 6 points are 25
    // pixels at 300 dots per inch.
    return linesCount > 0 ? Kst::rational(heightsSum, linesCount).RoundAwayFromZero()
                          : ConvertPointsToPixels(UsualTextHeight, context.Resolution);
}

// attachCaptions casts the objects accepted here to ICaptionedDocumentModelObject, so a type added
// to this list must implement that interface.
bool canHaveParagraphsAsCaption(const CDocumentModelObject& object) {
    return object.GetType() == MOT_Table || object.GetType() == MOT_Picture || object.GetType() == MOT_Chart;
}

}

// The context is built from the member pageObjects, which therefore has to stay declared before it
// in the class. The page objects are asked for their resolution at once and must not be null,
// while the recognizer may be.
CDocumentObjectsConflictsResolver::CDocumentObjectsConflictsResolver(
    Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, int distance)
    : pageObjects(pageObjects),
      recognizer(recognizer),
      context{pageObjects, recognizer, distance, this->pageObjects->GetExtractedObjects()->GetResolution()} {
    Kst::Check(distance >= 0);
}

void CDocumentObjectsConflictsResolver::ResolveConflicts(
    CParagraphs& paragraphs, CFragments& fragments, CObjects& objects) const {
    sortByTop(objects);
    removeConflictingObjects(objects);
    if (RemoveDoubtfulObjects) {
        // Runs before the paragraphs are split, so text under a dropped table or chart is not
        // broken up on its account. Objects that lost to a dropped one are already gone by now and
        // do not return.
        RemoveIf(objects, [&](const auto& object) { return isDoubtfulObject(paragraphs, *object); });
    }
    splitParagraphsAtObjects(objects, paragraphs, fragments);
    attachCaptions(paragraphs, objects);
    sortByTop(objects);
}

bool CDocumentObjectsConflictsResolver::HasPairRule(TDocumentModelObjectType first, TDocumentModelObjectType second) {
    return findPairRule(first, second) != nullptr;
}

bool CDocumentObjectsConflictsResolver::IsFirstPreferred(
    const CDocumentModelObject& first, const CDocumentModelObject& second) const {
    const CPairOfTypes* rule = findPairRule(first.GetType(), second.GetType());
    // Two objects of the same type have no rule and fail this check, so callers must sort them out
    // beforehand, as resolvePairwise does.
    Kst::Check(rule != nullptr);
    // Asked about a picture and a table, this calls the rule with the table first; if the rule
    // says that the table wins, the negation answers that the picture does not.
    return first.GetType() == rule->First ? rule->IsFirstPreferred(context, first, second)
                                          : !rule->IsFirstPreferred(context, second, first);
}

bool CDocumentObjectsConflictsResolver::canCoexist(
    const CDocumentModelObject& first, const CDocumentModelObject& second) const {
    const CPairOfTypes* rule = findPairRule(first.GetType(), second.GetType());
    Kst::Check(rule != nullptr);
    if (rule->CanCoexist == nullptr)
        return false;
    // Standing together is mutual, so swapping the objects needs no negation here, unlike in
    // IsFirstPreferred.
    return first.GetType() == rule->First ? rule->CanCoexist(context, first, second)
                                          : rule->CanCoexist(context, second, first);
}

void CDocumentObjectsConflictsResolver::removeConflictingObjects(CObjects& objects) const {
    Kst::CDynamicBitSet alive;
    // Inverting the empty set over the number of objects marks all of them as alive.
    alive.Invert(objects.Size());
    resolvePairwise(objects, alive);
    // Deleting from the end keeps the lower indexes in step with the bits still to be read.
    for (int i = objects.Size() - 1; i >= 0; i--) {
        if (!alive.Has(i))
            objects.DeleteAt(i);
    }
}

// Settles the overlaps one by one, the largest of each object first. An object that lost only stays out when one that
// beat it, itself or through others, is still there and overlaps it. The others come back, and all is decided anew
// until nothing changes.
void CDocumentObjectsConflictsResolver::resolvePairwise(const CObjects& objects, Kst::CDynamicBitSet& alive) const {
    const int aliveCount = alive.Count();
    Kst::CDynamicBitSet losers;
    // For each index, the objects it beat, directly or through those it beat.
    Kst::CArray<Kst::CDynamicBitSet> beaten;
    beaten.SetSize(objects.Size());
    // The index advances only in the body: an object that wins is tried again with its next
    // partner. This ends because each win takes one object out of the live set.
    for (int i = alive.FindFirst(); i != -1;) {
        const int partner = findPartner(objects, alive, i);
        if (partner == -1 || objects[i]->GetType() == objects[partner]->GetType() ||
            canCoexist(*objects[i], *objects[partner])) {
            i = alive.FindNext(i);
            continue;
        }
        const bool isFirstPreferred = IsFirstPreferred(*objects[i], *objects[partner]);
        const int winner = isFirstPreferred ? i : partner;
        const int loser = isFirstPreferred ? partner : i;
        losers.Include(loser);
        alive.Exclude(loser);
        beaten[winner].Include(loser);
        // The winner inherits the victims of the loser. If 1 beats 0 and then 2 beats 1, the set
        // of 2 holds both 1 and 0, so 0 stays out as long as 2 overlaps it.
        beaten[winner] |= beaten[loser];
        if (loser == i)
            i = alive.FindNext(i);
    }

    bool isAnyRemoved = false;
    bool mustRepeat = false;
    Kst::CDynamicBitSet restored = losers;
    // A loser meets one of three fates. A survivor that overlaps it and has it among its beaten
    // keeps it out. If survivors overlap it but none of them beat it, it returns and a new round
    // must decide. If no survivor touches it, for instance because the one that beat it lost to
    // something farther away, it simply returns.
    for (int loser = losers.FindFirst(); loser != -1; loser = losers.FindNext(loser)) {
        bool isOverlapped = false;
        bool isBeaten = false;
        for (int i = alive.FindFirst(); i != -1 && !isBeaten; i = alive.FindNext(i)) {
            if (!DoRectsOverlap(objects[i]->GetRect(), objects[loser]->GetRect()))
                continue;
            isOverlapped = true;
            isBeaten = beaten[i].Has(loser);
        }
        if (isBeaten) {
            restored.Exclude(loser);
            isAnyRemoved = true;
        } else if (isOverlapped) {
            mustRepeat = true;
        }
    }
    // Restored objects may overlap each other as well, and a decision between them may rest on
    // objects that are gone since, so that also calls for a new round.
    for (int i = restored.FindFirst(); i != -1 && !mustRepeat; i = restored.FindNext(i))
        mustRepeat = hasAnyOverlap(*objects[i], objects, restored, i);

    alive |= restored;
    // This is what makes the recursion end: a repeated round starts with fewer objects than the
    // one before. The winner over the last loser is not beaten afterwards and still overlaps it,
    // so a round with losers removes at least one object.
    Kst::Check(!isAnyRemoved || alive.Count() < aliveCount);
    if (mustRepeat) {
        Kst::Check(isAnyRemoved);
        resolvePairwise(objects, alive);
    }
}

bool CDocumentObjectsConflictsResolver::isDoubtfulObject(
    const CParagraphs& paragraphs, const CDocumentModelObject& object) const {
    if (object.GetType() == MOT_Table)
        return isDoubtfulTable(paragraphs, Kst::ClassCast<const CTableDocumentModelObject>(&object));
    return object.GetType() == MOT_Chart &&
        isDoubtfulChart(paragraphs, Kst::ClassCast<const CChartDocumentModelObject>(&object));
}

// Whether the table is a list, or a weak one without rules inside a justified paragraph.
bool CDocumentObjectsConflictsResolver::isDoubtfulTable(
    const CParagraphs& paragraphs, const CTableDocumentModelObject& table) const {
    const CTableVsListConflictResolver listResolver(context.Resolution, pageObjects->GetPageInfo(), recognizer.Ptr());
    // Tested before the quality, so even a well rated table with drawn rules is dropped when it
    // reads like a list.
    if (listResolver.IsListNotTable(table))
        return true;
    const CTableGridStructure& grid = GetTableStructure(table).GetGrid();
    if (table.GetQuality() >= MinSureTableQuality || hasExplicitSplits(grid.GetHorzSplits()) ||
        hasExplicitSplits(grid.GetVertSplits()))
        return false;
    return std::ranges::any_of(paragraphs, [&table](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
        // Only the vertical extents are compared: the paragraph has to start no lower and end no
        // higher than the table.
        return paragraph->GetTop() <= table.GetTop() && table.GetBottom() <= paragraph->GetBottom() &&
            paragraph->GetAlignment() == PA_Justified && paragraph->GetQuality() > MinSureParagraphQuality;
    });
}

bool CDocumentObjectsConflictsResolver::isDoubtfulChart(
    const CParagraphs& paragraphs, const CChartDocumentModelObject& chart) const {
    // The cast below depends on this test. Charts of other kinds are not doubted.
    if (chart.GetChart().GetType() != CT_Flow)
        return false;
    const Kst::CPointerArray<CFlowChartElement>& elements =
        Kst::ClassCast<const CFlowChart>(&chart.GetChart()).GetElements();
    // One element that rates as running text condemns the whole chart.
    return std::ranges::any_of(elements, [&](const CFlowChartElement* element) {
        return rateTextInElement(context, *element, paragraphs) > MaxChartTextQuality;
    });
}

// Removes paragraphs that share rows with an object, also those beside it. The objects are sorted by their tops.
void CDocumentObjectsConflictsResolver::removeParagraphsRunningIntoObjects(
    const CObjects& objects, CParagraphs& paragraphs, CParagraphs& removedParagraphs) const {
    // The tolerance is a part of the kernel height, more generous on photos: for a height of 24 it
    // is 8 pixels there and 6 otherwise.
    const int toleranceDivisor = pageObjects->IsSourceImagePhoto() ? 3 : 4;
    Kst::CDynamicBitSet marked;
    int first = 0;
    for (int i = 0; i < paragraphs.Size(); i++) {
        const CSRect& rect = paragraphs[i]->GetRect();
        const int tolerance = std::max(0, paragraphs[i]->GetKernelHeight() / toleranceDivisor);
        // The start only moves forward, so the paragraphs must come sorted by their tops too; a
        // paragraph higher up than its predecessor could miss objects already skipped. The
        // skipping stops at the first object that reaches below the top of the paragraph, as the
        // bottoms are in no order.
        while (first < objects.Size() && objects[first]->GetBottom() <= rect.Top)
            first++;
        for (int j = first; j < objects.Size() && objects[j]->GetTop() < rect.Bottom; j++) {
            // A slight overlap is forgiven. With a tolerance of 6 and a paragraph ending at 200,
            // an object starting at 195 leaves it alone, while one starting at 193 marks it.
            if (objects[j]->GetTop() + tolerance < rect.Bottom && rect.Top < objects[j]->GetBottom() - tolerance) {
                marked.Include(i);
                break;
            }
        }
    }
    for (int i = paragraphs.Size() - 1; i >= 0; i--) {
        if (marked.Has(i)) {
            // Walking backwards hands the removed paragraphs over in reverse order, so a caller
            // that needs them by position has to sort again.
            removedParagraphs.Add(paragraphs[i]);
            paragraphs.DeleteAt(i);
        }
    }
}

void CDocumentObjectsConflictsResolver::splitParagraphsAtObjects(
    CObjects& objects, CParagraphs& paragraphs, CFragments& fragments) const {
    CObjects obstacles;
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        // Handwritten marks are no obstacles: text that they run across stays whole.
        if (object->GetType() != MOT_HandwrittenMark)
            obstacles.Add(object);
    }
    CParagraphs brokenParagraphs;
    removeParagraphsRunningIntoObjects(obstacles, paragraphs, brokenParagraphs);

    CParagraphs lines;
    CObjects freedObjects;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : brokenParagraphs) {
        // The paragraph is given up below, so the fragments of its drop capital are handed back to
        // the caller first.
        if (paragraph->GetDropCap() != nullptr)
            fragments.Append(paragraph->GetDropCap()->GetFragments());
        // Each line becomes a paragraph of its own with the old alignment, so that lines clear of
        // the objects survive even though their paragraph did not.
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            lines.Add(CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), paragraph->GetAlignment()));
        freedObjects.Append(paragraph->GetAttachedObjects());
    }
    // The second pass needs the lines by their tops, and they were gathered from paragraphs in
    // reverse order.
    sortByTop(lines);
    // Lines that still run into an obstacle end up here and go no further.
    CParagraphs lostLines;
    removeParagraphsRunningIntoObjects(obstacles, lines, lostLines);
    if (!lines.IsEmpty()) {
        paragraphs.Append(lines);
        paragraphs.QuickSort(
            [](const Kst::CPtr<CParagraphDocumentModelObject>& a, const Kst::CPtr<CParagraphDocumentModelObject>& b) {
                return a->GetLinesRect().Top < b->GetLinesRect().Top;
            });
    }
    // Objects attached to a broken paragraph have not yet been compared with the others, so the
    // whole set is sorted and settled once more.
    if (!freedObjects.IsEmpty()) {
        objects.Append(freedObjects);
        sortByTop(objects);
        removeConflictingObjects(objects);
    }
}

void CDocumentObjectsConflictsResolver::attachCaptions(CParagraphs& paragraphs, const CObjects& objects) const {
    Kst::CArray<const CRectangularArea*> areas;
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (canHaveParagraphsAsCaption(*object))
            areas.Add(object.Ptr());
    }
    CParagraphs candidates;
    CCaptionsFinder::SelectCaptionCandidates(areas, paragraphs, candidates);
    // Measured once over the candidates of all objects, so that every object is judged by the same
    // text height.
    const int textHeight = getTypicalKernelHeight(candidates, context);
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (!canHaveParagraphsAsCaption(*object))
            continue;
        CParagraphs above;
        CParagraphs below;
        CCaptionsFinder(*object, paragraphs, textHeight).FindCaptions(candidates, above, below);
        if (above.IsEmpty() && below.IsEmpty())
            continue;
        ICaptionedDocumentModelObject& captioned = Kst::ClassCast<ICaptionedDocumentModelObject>(object);
        // Slot 0 takes the caption above the object, slot 1 the one below.
        if (!above.IsEmpty())
            captioned.SetCaption(new CCaption(above), 0);
        if (!below.IsEmpty())
            captioned.SetCaption(new CCaption(below), 1);
        UpdateCaptionedObject(*object);
        // Used paragraphs leave both lists: the text now belongs to the caption, and a later
        // object cannot claim the same paragraph. With objects sorted by their tops, the upper one
        // thus has first choice.
        for (CParagraphs* list : {&paragraphs, &candidates}) {
            for (int i = list->Size() - 1; i >= 0; i--) {
                if (above.Find((*list)[i]) != -1 || below.Find((*list)[i]) != -1)
                    list->DeleteAt(i);
            }
        }
    }
}

}
