/*
 * Proposes table rectangles from rules, that is, separators joined into longer horizontal and
 * vertical strokes. Four passes look for grids, groups with inner crossings, stacks of rules and
 * pairs joined by white. Each pass builds its own rule set from the same separators with its own
 * tolerances, as a set fit for crossings is too strict for broken rules in a stack. Results are
 * kept in local lists and then appended in a fixed order, where the first of several equal
 * rectangles wins. The passes stop looking once the search reports that it is full.
 */
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"

#include <algorithm>
#include <InstanceCounter.h>
#include <Map.h>
#include <PageKind.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

using CHypotheses = Kst::CArray<CTableSplitLine>;
using CRule = CSeparatorsConglomerate;
using CRules = CSeparatorsConglomeratesSet;

// An id is taken before Append looks for duplicates, so a dropped rectangle uses one up and the
// ids in a list may have gaps.
CInstanceCounter hypothesesCounter;

constexpr int MinStackSize = 3;

int getCenterY(const CRule& rule) {
    return (rule.GetRect().Top + rule.GetRect().Bottom) / 2;
}

// Whether all of its separators were drawn by the source document.
bool isVectorRule(const CRule& rule) {
    const Kst::CArray<CSeparatorVariant>& separators = rule.GetSeparators();
    return std::ranges::all_of(separators, [](const CSeparatorVariant& separator) {
        // The cast is unchecked: the area of each separator, white ones included, must be a
        // CPageSeparator.
        const CXObjectInfo* const info =
            static_cast<const CPageSeparator*>(separator.GetRectangularArea())->GetXObjectInfo();
        // White separators pass, so a rule of white ones alone counts as vector too. A separator
        // that is not white and has no object info fails the whole rule.
        if (separator.IsWhite() || info == nullptr)
            return separator.IsWhite();
        for (int i = 0; i < info->Size(); i++) {
            if (dynamic_cast<const CXVectorImageObjectInfo*>((*info)[i]) != nullptr)
                return true;
        }
        return false;
    });
}

// Whether two rules begin and end at the same columns.
bool areAligned(const CRule& a, const CRule& b, int tolerance, int vectorTolerance) {
    // The two shifts share one tolerance, and between two vector rules each shift has its own
    // limit as well. With tolerance 41 and vectorTolerance 20, shifts of 25 and 10 pass by their
    // sum of 35, but fail if both rules are vector, since 25 is over 20.
    const int left = std::abs(a.GetRect().Left - b.GetRect().Left);
    const int right = std::abs(a.GetRect().Right - b.GetRect().Right);
    return left + right <= tolerance &&
        (std::max(left, right) <= vectorTolerance || !isVectorRule(a) || !isVectorRule(b));
}

class CSeparatorGroupsSearch {
public:
    // The rule sets are built from search.Separators; whiteSeparators only serve findPairs. Both
    // are held by reference and must outlive this object.
    CSeparatorGroupsSearch(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators)
        : search(search), whiteSeparators(whiteSeparators), lineHeight(search.GetKnownLineHeight()) {}

    void Find(CHypotheses& hypotheses) {
        CHypotheses grids;
        if (!search.IsFull())
            findGrids(grids);
        CHypotheses crossings;
        if (!search.IsFull())
            findInnerCrossings(crossings);
        // Widening comes before the lists are joined, because Append compares final rectangles:
        // two crossings that become equal here are reduced to one.
        if (search.Params.GetUseTextLayout()) {
            for (CTableSplitLine& hypothesis : crossings)
                hypothesis.Rect = CHypothesisRectFitter::WidenByLines(hypothesis.Rect, search.Lines);
        }
        CHypotheses others;
        if (!search.IsFull())
            findStacks(others);
        if (!search.IsFull() && !search.Params.GetSeparatorTablesOnly())
            findPairs(others);
        // The order decides which kind survives: a stack with the same rectangle as a grid is
        // dropped, and the grid stays.
        for (const CHypotheses* found : {&grids, &crossings, &others})
            CTableHypothesesSearch::Append(*found, hypotheses);
    }

private:
    CTableHypothesesSearch& search;
    const Kst::CArray<CSeparatorVariant>& whiteSeparators;
    const int lineHeight;
    // Keyed by address, so the separators must stay in place during the search. The passes ask for
    // the same periods again, and the map saves calculating them each time.
    Kst::CMap<const CDottedSeparator*, int> dotPeriods; // as far as they were needed

    int getDotPeriod(const CDottedSeparator& separator) {
        if (const int* const known = dotPeriods.Find(&separator))
            return *known;
        return dotPeriods.Add(&separator, separator.CalculateDotPeriod());
    }

    // The rules may miss each other by the tolerances. Dots are as far apart as their period says.
    template <class TTolerance>
    void addRules(bool onlyBlack, int across, const TTolerance& getTolerance, CRules& rules) {
        for (const CSeparatorVariant& separator : search.Separators) {
            if (onlyBlack && !separator.IsBlack())
                continue;
            // A period of -1 tells the tolerance callbacks that the separator is not dotted.
            const int period = separator.IsDotted() ? getDotPeriod(*separator.GetDottedSeparator()) : -1;
            rules.AddSeparator(separator, getTolerance(separator, period), across);
        }
        // Crossings are looked for once all separators are in, since any of them may extend a rule
        // or cross another. The passes then read them from the set.
        rules.FindCrossings();
    }

    // The result may be empty when the rules lie outside the area, so callers test it before
    // trimming.
    CSRect clip(const CSRect& rect) const { return IntersectRects(rect, search.Fitter.GetAreaRect()); }

    // Finds rectangles between rules that cross each other.
    void findGrids(CHypotheses& hypotheses) {
        const bool areAllBlack = std::ranges::all_of(
            search.Separators, [](const CSeparatorVariant& separator) { return separator.IsBlack(); });
        // White separators can tie black ones into a larger group, so the black ones are also
        // grouped alone. If all are black, the second round would repeat the first and is skipped.
        for (const bool onlyBlack : {false, true}) {
            if (search.IsFull() || (onlyBlack && areAllBlack))
                return;
            CRules rules;
            // With a line height of 24, solid separators get 12 along the rule and 3 across it;
            // dotted ones with a period of 10 get 5 along it.
            addRules(
                onlyBlack, DivideRounded(lineHeight, 8),
                [this](const CSeparatorVariant&, int period) {
                    return DivideRounded(period != -1 ? period : lineHeight, 2);
                },
                rules);
            // This must precede the grouping, so that a removed rule neither links two groups nor
            // becomes the side of a frame.
            rules.RemoveWeaklyCrossed(2);
            Kst::CPointerArray<CRules> groups;
            rules.BuildConnectedGroups(groups);
            for (const CRules* group : groups)
                addGrids(*group, hypotheses);
        }
    }

    void addGrids(const CRules& group, CHypotheses& hypotheses) {
        const int count = group.GetHorizontalCount();
        // Drops plain boxes of two by two rules in this mode. Two horizontal rules with three
        // vertical ones are still accepted.
        if (search.Params.GetSeparatorTablesOnly() && count < 3 && group.GetVerticalCount() < 3)
            return;
        Kst::CDynamicBitSet used;
        // For each top rule the farthest bottom is tried first, so a tall grid claims its rows
        // before a shorter one is considered.
        for (int top = 0; top < count; top++) {
            if (used.Has(top))
                continue;
            // Grids of different heights may hang from one rule.
            for (int bottom = count - 1; bottom > top && !search.IsFull(); bottom--) {
                if (used.Has(bottom))
                    continue;
                Kst::CDynamicBitSet verticals;
                // Only verticals that reach both rules count, and the outermost two of them become
                // the sides of the grid.
                group.GetVerticalsCrossingBoth(top, bottom, verticals);
                if (verticals.Count() < 2)
                    continue;
                Kst::CDynamicBitSet horizontals;
                // These are all rows that cross both sides. Some may lie above top or below
                // bottom, so the frame is taken from this set and not from the two loop indices.
                group.GetHorizontalsCrossingBoth(verticals.FindFirst(), verticals.FindLast(), horizontals);
                if (horizontals.Count() < 2)
                    continue;
                // Rows are claimed even if the frame turns out empty after clipping, which keeps
                // the same grid from being found again from another row.
                used |= horizontals;
                const CSRect frame = clip(CSRect(group.GetVertical(verticals.FindFirst()).GetRect().Left,
                    group.GetHorizontal(horizontals.FindFirst()).GetRect().Top,
                    group.GetVertical(verticals.FindLast()).GetRect().Right,
                    group.GetHorizontal(horizontals.FindLast()).GetRect().Bottom));
                if (!frame.IsEmpty())
                    search.Add(CHypothesisRectFitter::TrimByCoverage(frame, group), THK_Grid, hypotheses);
            }
            used.Include(top);
        }
    }

    // Finds groups of rules that cross not only at their ends.
    void findInnerCrossings(CHypotheses& hypotheses) {
        CRules rules;
        // Half the tolerances of findGrids for solid separators: with a line height of 32 they are
        // 8 along and 2 across, against 16 and 4. Dotted ones may miss by a whole period here.
        addRules(
            false, DivideRounded(lineHeight, 16),
            [this](
                const CSeparatorVariant&, int period) { return period != -1 ? period : DivideRounded(lineHeight, 4); },
            rules);
        Kst::CPointerArray<CRules> groups;
        rules.BuildConnectedGroups(groups);
        const int minSize = search.Params.GetMinGroupSeparators();
        for (const CRules* group : groups) {
            const int size = group->GetHorizontalCount() + group->GetVerticalCount();
            // A minimum of -1 means that groups of any size are accepted. The size counts
            // horizontal and vertical rules together.
            if (search.IsFull() || (minSize != -1 && size < minSize) || !hasInnerCrossing(*group))
                continue;
            CSRect frame;
            for (int i = 0; i < group->GetHorizontalCount(); i++)
                frame.UnionRect(group->GetHorizontal(i).GetRect());
            for (int i = 0; i < group->GetVerticalCount(); i++)
                frame.UnionRect(group->GetVertical(i).GetRect());
            frame = clip(frame);
            if (!frame.IsEmpty())
                search.Add(
                    search.Fitter.WidenByWords(CHypothesisRectFitter::TrimByCoverage(frame, *group), lineHeight / 3),
                    THK_InnerCrossing, hypotheses);
        }
    }

    static bool hasInnerCrossing(const CRules& group) {
        const auto isInner = [](int position, int begin, int end) {
            // An eighth of the span at each end does not count as inner. For a row from 100 to 180
            // the margin is 10, so positions 110 to 169 are inner.
            const int margin = (end - begin) / 8;
            return begin + margin <= position && position < end - margin;
        };
        for (int i = 0; i < group.GetHorizontalCount(); i++) {
            const CSRect& row = group.GetHorizontal(i).GetRect();
            for (const CRule* crossing : group.GetHorizontalCrossings(i)) {
                const CSRect& column = crossing->GetRect();
                // One of the two is enough, so a T junction counts while a corner does not. A
                // plain box therefore has no inner crossing.
                if (isInner((column.Left + column.Right) / 2, row.Left, row.Right) ||
                    isInner((row.Top + row.Bottom) / 2, column.Top, column.Bottom))
                    return true;
            }
        }
        return false;
    }

    // Finds three rules or more, one below the other.
    void findStacks(CHypotheses& hypotheses) {
        CRules rules;
        // Horizontal pieces may be two line heights apart and still form one rule, as a stack
        // needs whole rules with comparable ends. Verticals are added too, because isCrossed looks
        // for them.
        addRules(
            false, DivideRounded(lineHeight, 16),
            [this](const CSeparatorVariant& separator, int period) {
                return period != -1          ? 2 * period
                    : separator.IsVertical() ? DivideRounded(lineHeight, 4)
                                             : 2 * lineHeight;
            },
            rules);
        Kst::CDynamicBitSet used;
        // Strict stacks go first. The loose round starts only from rules that no earlier stack
        // took, though growStack may still draw claimed rules in.
        for (const bool isStrict : {true, false}) {
            for (int i = 0; i < rules.GetHorizontalCount() && !search.IsFull(); i++) {
                if (used.Has(i))
                    continue;
                const Kst::CDynamicBitSet members = growStack(rules, i, isStrict);
                // Members of a group that is too small stay unclaimed and can be tried again, also
                // in the loose round.
                if (members.Count() < MinStackSize)
                    continue;
                // Claimed before the crossing test, so that a crossed stack is not grown again
                // from its next member.
                used |= members;
                Kst::CArray<const CRule*> stack;
                for (int member = members.FindFirst(); member != -1; member = members.FindNext(member))
                    stack.Add(&rules.GetHorizontal(member));
                if (isCrossed(rules, members))
                    continue;
                const CSRect rect = getStackRect(stack);
                // Loose rules have no limit on gaps while growing, so it is set here: a stack 100
                // wide may have steps of up to 800. Add ignores an empty rectangle.
                if (isStrict || getMaxStep(stack) <= 8 * rect.Width())
                    search.Add(rect, isStrict ? THK_RuleStack : THK_LooseRules, hypotheses);
            }
        }
    }

    Kst::CDynamicBitSet growStack(const CRules& rules, int first, bool isStrict) const {
        Kst::CDynamicBitSet members;
        members.Include(first);
        CSRect rect = rules.GetHorizontal(first).GetRect();
        const int tolerance = 2 * lineHeight + 1;
        const int sideMargin = isStrict ? tolerance : 0;
        const auto isNeighbour = [&](const CRule& rule) {
            const CSRect& ruleRect = rule.GetRect();
            // A test against the box of the whole stack, before the members are compared one by
            // one. In the strict round with a line height of 20, a gap of 119 passes and one of
            // 120 does not.
            if (ruleRect.Left - sideMargin >= rect.Right || rect.Left >= ruleRect.Right + sideMargin ||
                (isStrict && CalculateVertGap(ruleRect, rect) >= 6 * lineHeight))
                return false;
            for (int i = members.FindFirst(); i != -1; i = members.FindNext(i)) {
                const CRule& member = rules.GetHorizontal(i);
                // Agreement with one member is enough, so the ends may drift gradually down a long
                // stack.
                if (areAligned(rule, member, tolerance, lineHeight) &&
                    (!isStrict || CalculateVertGap(ruleRect, member.GetRect()) <= 6 * lineHeight))
                    return true;
            }
            return false;
        };
        // Each round gathers neighbours against an unchanged stack and only then extends it, so
        // the order of the rules does not matter within a round. It ends when a round adds
        // nothing, and members are never removed.
        for (bool isGrowing = true; isGrowing;) {
            Kst::CDynamicBitSet neighbours;
            for (int i = 0; i < rules.GetHorizontalCount(); i++) {
                if (!members.Has(i) && isNeighbour(rules.GetHorizontal(i)))
                    neighbours.Include(i);
            }
            isGrowing = !neighbours.IsEmpty();
            members |= neighbours;
            for (int i = neighbours.FindFirst(); i != -1; i = neighbours.FindNext(i))
                rect.UnionRect(rules.GetHorizontal(i).GetRect());
        }
        return members;
    }

    // A long vertical rule runs through one of them, not at its end.
    bool isCrossed(const CRules& rules, const Kst::CDynamicBitSet& members) const {
        const int margin = IsDigitalPage(search.PageInfo) ? 2 * lineHeight / 3 : lineHeight;
        for (int i = members.FindFirst(); i != -1; i = members.FindNext(i)) {
            const CSRect& row = rules.GetHorizontal(i).GetRect();
            for (const CRule* crossing : rules.GetHorizontalCrossings(i)) {
                const CSRect& column = crossing->GetRect();
                // The column must pass well beyond the row on both sides. For a row at 500 to 502
                // with margin 20, it has to begin above 482 and end below 520; one that stops at
                // 510 only touches the row.
                if (column.Height() >= 3 * lineHeight && row.Left + margin < column.Right &&
                    column.Left < row.Right - margin && row.Top + margin < column.Bottom &&
                    column.Top < row.Bottom - margin)
                    return true;
            }
        }
        return false;
    }

    CSRect getStackRect(const Kst::CArray<const CRule*>& stack) const {
        CSRect rect = UniteRects(stack);
        rect = clip(rect);
        return rect.IsEmpty()
            ? rect
            : search.Fitter.WidenByWords(CHypothesisRectFitter::TrimByCoverage(rect, stack, false), lineHeight / 2);
    }

    static int getMaxStep(const Kst::CArray<const CRule*>& stack) { // they are in order
        int maxStep = 0;
        // Needs the rules from top to bottom, as a negative step would be lost against 0. Centers
        // at 100, 160 and 400 give 240.
        for (int i = 1; i < stack.Size(); i++)
            maxStep = std::max(maxStep, getCenterY(*stack[i]) - getCenterY(*stack[i - 1]));
        return maxStep;
    }

    // Finds two rules with white from one to the other.
    void findPairs(CHypotheses& hypotheses) {
        CRules rules;
        addRules(
            false, DivideRounded(lineHeight, 16),
            [this](const CSeparatorVariant&, int period) { return 2 * (period != -1 ? period : lineHeight); }, rules);
        // A vertical white separator acts as the link: a rule is sought at its upper end and
        // another at its lower end, both at its center column.
        for (const CSeparatorVariant& separator : whiteSeparators) {
            if (search.IsFull() || !separator.IsVertical())
                continue;
            const CRule* const top = findFreeRule(rules, separator.GetCenterX(), separator.GetTop());
            const CRule* const bottom = findFreeRule(rules, separator.GetCenterX(), separator.GetBottom());
            if (top != nullptr && bottom != nullptr && areAligned(*top, *bottom, lineHeight, lineHeight / 2))
                search.Add(UniteRects(top->GetRect(), bottom->GetRect()), THK_LooseRules, hypotheses);
        }
    }

    // The only horizontal rule there that no vertical one of its kind crosses.
    const CRule* findFreeRule(const CRules& rules, int x, int y) const {
        const auto hasKind = [](const CRule& rule, TSeparatorKind kind) {
            // A rule may consist of several separators, so one of the given kind is enough.
            return std::ranges::any_of(rule.GetSeparators(),
                [kind](const CSeparatorVariant& separator) { return separator.GetKind() == kind; });
        };
        const CRule* found = nullptr;
        for (int i = 0; i < rules.GetHorizontalCount(); i++) {
            const CRule& rule = rules.GetHorizontal(i);
            const CSRect& rect = rule.GetRect();
            // The point must be at least a line height inside the ends of the rule and within a
            // line height above or below it. With a line height of 20, a rule at 100 to 300 by 500
            // to 502 accepts x from 120 to 279 and y from 480 to 521.
            if (x < rect.Left + lineHeight || x >= rect.Right - lineHeight || y < rect.Top - lineHeight ||
                y >= rect.Bottom + lineHeight)
                continue;
            const Kst::CArray<CRule*>& crossings = rules.GetHorizontalCrossings(i);
            const bool isCrossedByKind = std::ranges::any_of(crossings, [&](const CRule* crossing) {
                return std::ranges::any_of(rule.GetSeparators(),
                    [&](const CSeparatorVariant& separator) { return hasKind(*crossing, separator.GetKind()); });
            });
            if (isCrossedByKind)
                continue;
            // A second candidate makes the choice ambiguous, and the caller then gets null just as
            // when there is none.
            if (found != nullptr)
                return nullptr;
            found = &rule;
        }
        return found;
    }
};

}

void CTableHypothesesSearch::Add(const CSRect& rect, TTableHypothesisKind kind, CHypotheses& hypotheses) {
    if (rect.IsEmpty())
        return;
    // Counts proposals and not kept rectangles: it grows even if Append then finds the rectangle
    // in the list.
    Count++;
    AddUncounted(rect, kind, hypotheses);
}

void CTableHypothesesSearch::AddUncounted(const CSRect& rect, TTableHypothesisKind kind, CHypotheses& hypotheses) {
    if (!rect.IsEmpty())
        Append({CTableSplitLine{rect, kind, hypothesesCounter.TakeId()}}, hypotheses);
}

// Compares rectangles exactly and ignores the kind, so a later hypothesis with an equal rectangle
// is lost along with its kind. Duplicates within the source are dropped as well.
void CTableHypothesesSearch::Append(const CHypotheses& source, CHypotheses& hypotheses) {
    for (const CTableSplitLine& hypothesis : source) {
        if (std::ranges::none_of(
                hypotheses, [&hypothesis](const CTableSplitLine& other) { return other.Rect == hypothesis.Rect; }))
            hypotheses.Add(hypothesis);
    }
}

void FindTablesBySeparatorGroups(
    CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators, CHypotheses& hypotheses) {
    CSeparatorGroupsSearch(search, whiteSeparators).Find(hypotheses);
}

}
