// Headings beside and above forms that one instance keeps and the other one loses.

#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/KeyValueTables.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

using CContext = CInstancesComparisonContext;

// Curricula vitae: a rule in the left column leads to each heading in the right one

// Finds where the gaps between the two columns of all tables overlap; empty when they do so nowhere.
CShortInterval findCommonGap(const CContext& context, const CFoundTables& tables) {
    // Starts from the whole width and narrows it table by table: splits at 400..460 and 430..500
    // leave 430..460. Splits at 400..430 and 450..500 would leave a begin after the end, which the
    // caller takes as empty. Each table must have a vertical split, which rateHeadings makes sure
    // of first.
    const CSRect& area = context.Context.GetAnalysedAreaRect();
    CShortInterval gap(area.Left, area.Right);
    for (const CFoundTableBlock* table : tables) {
        const CSRect& split = table->GetVertSplit(0)->GetRect();
        gap = CShortInterval(std::max(gap.Begin, split.Left), std::min(gap.End, split.Right));
    }
    return gap;
}

// Accepts a line only if it starts in the right column, has no white separator through it, and has
// exactly one horizontal rule to its left, at its own height and near enough.
bool isHeading(const CContext& context, const CSRect& line, const CShortInterval& gap, int textHeight) {
    const IExtractedObjects& objects = GetExtractedObjects(context);
    // The middle of the gap is the limit, which leaves room for lines that begin slightly early:
    // with a gap of 430..460 a line from 446 passes and one from 440 does not.
    if (line.Left < (gap.Begin + gap.End) / 2)
        return false;
    auto whiteSeparators = objects.GetVertWhiteSeparators().FindInRect(line);
    // The strip ends where the gap begins, so rules under or within the right column are not
    // found.
    auto rules = objects.GetHorzBlackSeparators().FindInRect(
        CSRect(context.Context.GetAnalysedAreaRect().Left, line.Top, gap.Begin, line.Bottom));
    if (!whiteSeparators.IsEmpty() || rules.Size() != 1 ||
        CalculateHorzGap(line, rules[0]->GetRect()) > 10 * textHeight)
        return false;
    // A vertical rule between the horizontal one and the line would part them, as in a real table,
    // so the two are searched as one rectangle.
    Kst::CArray<CSeparatorVariant> crossingRules;
    CollectSeparatorVariantsOfSecondSet(
        objects, UniteRects(rules[0]->GetRect(), line), {SK_Black, SK_Dotted, SK_Gradient}, crossingRules);
    return crossingRules.IsEmpty();
}

// Gives the rectangles of the paragraphs with a single line that pass isHeading. Without a form or
// its kernel height there are none, since the allowed distance to the rule is a multiple of that
// height.
Kst::CArray<CSRect> findHeadings(const CContext& context, const CInstance& instance, const CShortInterval& gap) {
    Kst::CArray<CSRect> headings;
    const CKeyValuePageInstance* const form = FindModelInstance<CKeyValuePageInstance>(&instance);
    if (form == nullptr || form->GetKernelHeight() == -1)
        return headings;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    form->GetObjects(objects);
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        const auto& lines = Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines();
        if (lines.Size() == 1 && isHeading(context, lines[0]->GetRect(), gap, form->GetKernelHeight()))
            headings.Add(lines[0]->GetRect());
    }
    return headings;
}

// Votes for the instance by the headings that the other one swallows, up to 70. The tables must
// all have two plain columns, or there is no common gap from which to tell left from right.
int rateHeadings(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    if (tables.IsEmpty() || !tables.HaveTwoPlainColumns())
        return 0;
    const CShortInterval gap = findCommonGap(context, tables);
    if (gap.IsEmpty())
        return 0;
    const Kst::CArray<CSRect> headings = findHeadings(context, instance, gap);
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    // A heading counts as lost when one block of the other instance spans its height and is more
    // than twice as high. For a heading at 500..530, a block at 480..545 is 65 high and swallows
    // it, while one at 495..550 is 55 high and does not. Only vertical positions are compared.
    const auto lostCount = std::ranges::count_if(headings, [&](const CSRect& heading) {
        return std::ranges::any_of(otherBlocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
            const CSRect& rect = block->GetRect();
            return rect.Top <= heading.Top && heading.Bottom <= rect.Bottom && 2 * heading.Height() < rect.Height();
        });
    });
    // The columns are measured over all the tables together, so one short table does not decide
    // their widths.
    CSRect keys;
    CSRect values;
    for (const CFoundTableBlock* table : tables) {
        for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells())
            (IsKeyCell(*cell) ? keys : values).UnionRect(cell->GetRect());
    }
    // Besides being pointless to rate, an empty column would make the divisor below zero.
    if (keys.IsEmpty() || values.IsEmpty())
        return 0;
    // The wider column is always on top, so the ratio is at least 1 whichever side is wider. Keys
    // of 300 and values of 450 give 1.5, halfway up the ramp.
    const Kst::rational widthsRatio(std::max(keys.Width(), values.Width()), std::min(keys.Width(), values.Width()));
    // The two ratings are multiplied, so both are needed: clearly unequal columns and lost
    // headings. Beyond three headings the votes grow no more.
    return ToVotes(RisingQuality(widthsRatio, {Kst::rational(1), Kst::rational(2)}) *
            RisingQuality(static_cast<int>(lostCount), {0, 3}),
        70);
}

// Contracts: four wide lines at the head of the only column, after at most three narrow ones

constexpr int HeaderLinesCount = 4;

// Finds the only column of a page, or that of its first area; also on a page without its shadows and running titles.
const CSingleColumnDocumentModelInstance* findColumnPage(const CInstance* instance) {
    // Each turn goes one level deeper, so wrappers may be nested in any order. A page without
    // areas or an instance of another kind sets the pointer to null and ends the search.
    while (instance != nullptr) {
        if (const auto* const page = Kst::TryCast<const CSingleColumnDocumentModelInstance>(instance))
            return page;
        if (const auto* const page = Kst::TryCast<const CCompoundPageDocumentModelInstance>(instance)) {
            instance = page->GetAreas().IsEmpty() ? nullptr : page->GetAreas().First().Ptr();
        } else {
            const bool isWrapper = Kst::TryCast<const CRunningTitlesDocumentModelInstance>(instance) != nullptr ||
                Kst::TryCast<const CShadowDocumentModelInstance>(instance) != nullptr;
            instance = isWrapper ? instance->GetInnerInstance() : nullptr;
        }
    }
    return nullptr;
}

// Finds the line with which the header begins, -1 for none.
int findHeader(const CLineObjects& lines, const CSRect& column) {
    // Passes over lines of up to three quarters of the column: in a column of 1000 a line of 750
    // is narrow and one of 751 is not. The result leaves room for four lines from it on, which
    // rateHeader and rateLeaseHeader rely on when they index them.
    int first = 0;
    while (
        first < std::min(HeaderLinesCount, lines.Size()) && 4 * lines[first]->GetRect().Width() <= 3 * column.Width())
        first++;
    return first + HeaderLinesCount <= lines.Size() ? first : -1;
}

// Rates the header: its first line is centred, in two parts, and stands apart from the others.
CQuality rateHeader(const CTextColumnDocumentModelObject& column, const CLineObjects& lines, int first) {
    // All limits are multiples of the kernel height, which the caller has checked to be at least
    // 1.
    const int height = column.GetKernelHeight();
    const CSRect& firstRect = lines[first]->GetRect();
    const int offset = std::abs((firstRect.Left + firstRect.Right) / 2 - column.GetAverageCentre());
    // One narrow line before the header costs nothing. From the third line on the quality falls,
    // and a header that begins after four narrow lines is at the end of the ramp.
    CQuality quality = first < 2 ? CQuality::BestQuality : FallingQuality(first, {1, 4});
    // With a kernel height of 20 the offset from the centre is rated between 20 and 60, and the
    // widest gap within the line between 100 and 200.
    quality = quality * FallingQuality(offset, {height, 3 * height}) *
        RisingQuality(lines[first]->GetMaxGap(), {5 * height, 10 * height});
    const int usualGap = column.GetInterlineDistance();
    // Without a usual distance the spacing cannot be judged, so it is left out rather than held
    // against the header.
    if (usualGap == -1)
        return quality;
    // Averages the gaps after the first and the second line. With gaps of 30 and 20 and a usual
    // one of 10 this is 25, on a ramp from 10 to 30.
    const int gap = (CalculateVertGap(firstRect, lines[first + 1]->GetRect()) +
                        CalculateVertGap(lines[first + 1]->GetRect(), lines[first + 2]->GetRect())) /
        2;
    return quality * RisingQuality(gap, {usualGap, 3 * usualGap});
}

// Looks for the header in the instance's single column, then asks whether the other instance
// covers its place. A covered header gives no votes, any other one gives up to 16 by its quality.
int rateLeaseHeader(const CContext&, const CInstance& instance, const CInstance& other) {
    const CSingleColumnDocumentModelInstance* const page = findColumnPage(&instance);
    if (page == nullptr || page->GetTextColumn().GetKernelHeight() < 1)
        return 0;
    const CTextColumnDocumentModelObject& column = page->GetTextColumn();
    const CLineObjects lines = column.GetTextLines();
    const int first = findHeader(lines, column.GetRect());
    const CQuality quality = first == -1 ? CQuality::WorstQuality : rateHeader(column, lines, first);
    if (quality == CQuality::WorstQuality)
        return 0;

    CSRect header;
    for (int i = first; i < first + HeaderLinesCount; i++)
        header.UnionRect(lines[i]->GetRect());
    // Made a little smaller, so that blocks which cut the edges slightly closer do not count as a
    // loss.
    header.DeflateRect(column.GetKernelHeight() / 4);
    // The blocks are united first, because several of them may cover the header together.
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(other)) {
        if (block->GetType() == FBT_Text || block->GetType() == FBT_Table)
            region->Unite(*block->GetRegion());
    }
    return region->ContainsRect(header) ? 0 : ToVotes(quality, 16);
}

}

// The sign is kept, as the rate is a merit of the instance that has the headings.
int CompareByCVHeaders(const CInstancesComparison& comparison) {
    return CompareRates<rateHeadings>(comparison);
}
int CompareByLeaseHeaderLoss(const CInstancesComparison& comparison) {
    return CompareRates<rateLeaseHeader>(comparison);
}

}
