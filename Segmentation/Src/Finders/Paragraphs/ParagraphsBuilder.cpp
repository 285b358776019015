/*
 * Divides the lines of a text into paragraphs by trying many layouts and keeping the best result.
 * The constructor picks the separators that belong to the text; Build then makes hypotheses, each
 * with one cluster of lines per range, and lets clusters of equal parameters be shared before they
 * are built. Every hypothesis becomes a reading, which is rated by its paragraphs, their number,
 * their overflow and the text rules. The winner is written back to the source, whose lines,
 * fragments and drop capitals thereby change, so the source must outlive the builder.
 */
#include "Finders/Paragraphs/ParagraphsBuilder.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/UnderlineExpert.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CLineInfo = CUnderlineExpert::CLineInfo;

constexpr int MaxHypothesesOfLayout = 32;
constexpr int MinLinesOfOwnLayout = 3;
const CQuality MinParagraphQuality = 512;
const CQuality MinTextRulesQuality = 819;

// Measured by the width of the line, not of the separator. A separator from 180 to 400 covers 120
// of a line from 100 to 300, which is enough, as 240 >= 200. A mere touch never counts.
bool coversHalfOf(const CSeparatorVariant& separator, const CLineDocumentModelObject& line) {
    const int overlap = std::min(separator.GetRight(), line.GetRight()) - std::max(separator.GetLeft(), line.GetLeft());
    return overlap > 0 && 2 * overlap >= line.GetRect().Width();
}

// The horizontal separators inside the rectangle of a line.
Kst::CArray<CSeparatorVariant> collectInnerSeparators(
    const IExtractedObjects& objects, const CLineDocumentModelObject& line) {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(objects, line.GetRect(), {SK_Black, SK_Dotted}, separators);
    RemoveIf(separators, [&](const auto& separator) { return !line.GetRect().IncludesRect(separator.GetRect()); });
    return separators;
}

// Gives 0, not a negative number, for areas that stand apart, so that sums over many lines are not
// lowered by distant ones.
int getVertOverlap(const CRectangularArea& a, const CRectangularArea& b) {
    return std::max(0, std::min(a.GetBottom(), b.GetBottom()) - std::max(a.GetTop(), b.GetTop()));
}

// A share of zero or less becomes the worst quality before any division, which also covers a whole
// of 0 as long as the part is not positive.
CQuality getShare(long long part, long long whole) {
    return part > 0 ? CQuality(part, whole) : CQuality::WorstQuality;
}

void appendFragments(const CLineDocumentModelObject& line, CFreeFragments& fragments) {
    fragments.Append(line.GetFragments());
}

// How far lines of ordinary paragraphs stick out of the layout, beside the width of all lines.
CQuality calculateOverflowQuality(const CTextClusterParams& params, const CParagraphObjects& paragraphs) {
    long long overflow = 0;
    long long width = 0;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        // Only the first line is measured from its indent; from the second on the left edge of the
        // layout counts.
        int left = params.Left + paragraph->GetFirstLineIndent();
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
            width += line->GetRect().Width();
            // Paragraphs of other kinds may leave the layout without a penalty, but their widths
            // still enter the total and thin out the overflow of the others.
            if (paragraph->GetKind() == PK_Regular)
                overflow += std::max(0, left - line->GetLeft()) + std::max(0, line->GetRight() - params.Right);
            left = params.Left;
        }
    }
    // A total width of 1000 with an overflow of 50 gives 950/1000. No overflow is answered first,
    // so lines without width do not end up as the worst quality.
    return overflow == 0 ? CQuality::BestQuality : getShare(width - overflow, width);
}

// Lowers the quality for many paragraphs of few lines, which are unlikely.
CQuality calculateCountQuality(const CParagraphObjects& paragraphs) {
    int paragraphsCount = 0;
    int linesCount = 0;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        if (paragraph->GetKind() == PK_LeftOver)
            continue;
        paragraphsCount++;
        linesCount += paragraph->GetLines().Size();
    }
    // Each paragraph costs a quarter of a line. Ten paragraphs of one line each give 30/40, two
    // paragraphs with ten lines together 38/40.
    return paragraphsCount == 0 ? CQuality::BestQuality : getShare(4 * linesCount - paragraphsCount, 4 * linesCount);
}

CQuality calculateParagraphsQuality(const CParagraphObjects& paragraphs) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        CQualityPerPiece piece{paragraph->GetQuality(), 0};
        // A paragraph without a clear alignment counts for less, so that a layout which explains
        // the same lines can win.
        if (paragraph->GetAlignment() == PA_None)
            piece.Quality = piece.Quality * 768;
        // Weighed by the width of the text, so that a short paragraph counts less than a long one.
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            piece.Weight += line->GetRect().Width();
        pieces.Add(piece);
    }
    return CQuality::CombineQualities(pieces);
}

}

CParagraphsBuilder::CParagraphsBuilder(Scrivo::IPageObjects* pageObjects, CExtractedLines& source) : source(source) {
    context.PageObjects = pageObjects;
    context.PageInfo = context.PageObjects->GetPageInfo();
    context.Resolution = context.PageObjects->GetExtractedObjects()->GetResolution();
    Kst::Check(!pageObjects->IsSourceImagePhoto() || !pageObjects->IsSourceImageSynthetic());
    // The rules are found once, from the lines as they are now; Build replaces the lines of the
    // source later.
    findTextRules();
}

CParagraphsBuilder::~CParagraphsBuilder() = default;

void CParagraphsBuilder::findTextRules() {
    if (source.Lines.IsEmpty())
        return;
    const int medianKernelHeight = CalculateMedianKernelHeight(source.Lines);
    for (const CSeparatorVariant& separator : CollectSeparatorsAmongLines(*context.PageObjects, source.Lines)) {
        if (isTextRule(separator, medianKernelHeight))
            context.TextRules.Add(separator);
    }
}

// Whether the rule belongs to the text: it stands over a line, or is repeated in the text.
bool CParagraphsBuilder::isTextRule(const CSeparatorVariant& separator, int medianKernelHeight) const {
    const CLineObjects& lines = source.Lines;
    const int index = FindFirstLineBelow(lines, 0, lines.Size(), separator.GetTop(), separator.GetBottom());
    // There must be a line above the rule, as the tests below read the one before the index.
    if (index <= 0)
        return false;
    const IExtractedObjects& objects = *context.PageObjects->GetExtractedObjects();
    const CLineDocumentModelObject& above = *lines[index - 1];
    const CLineDocumentModelObject& below = *lines[index];
    const CSRect neighbourhood = InflatedRect(separator.GetRect(), separator.GetHeight());
    Kst::CArray<CSeparatorVariant> crossing;
    CollectSeparatorVariantsOfSecondSet(objects, neighbourhood, {SK_Black, SK_Dotted}, crossing);
    // A rule that meets separators of the second set nearby, or that lies within one of its two
    // lines, is not a rule between lines.
    if (!crossing.IsEmpty() || above.GetRect().IncludesRect(separator.GetRect()) ||
        below.GetRect().IncludesRect(separator.GetRect()))
        return false;
    const CUnderlineExpert expert(&objects);
    if (expert.IsUnderline(separator, CLineInfo(above)))
        return false;
    // Besides standing close over the lower line, the rule must keep half a median kernel height
    // from the upper one: at least 10 pixels for a median of 20.
    if (expert.IsSeparatorJustAboveLine(separator, CLineInfo(below), medianKernelHeight) &&
        2 * CalculateVertGap(above.GetRect(), separator.GetRect()) >= medianKernelHeight)
        return true;

    // The upper line holds a separator of the same kind within its own rectangle, so the rule
    // repeats what the text already has.
    if (coversHalfOf(separator, above)) {
        const Kst::CArray<CSeparatorVariant> inner = collectInnerSeparators(objects, above);
        if (std::ranges::any_of(
                inner, [&](const CSeparatorVariant& other) { return other.GetKind() == separator.GetKind(); }))
            return true;
    }
    if (index < 2)
        return false;
    // Looks one line further up for the same pattern: a line with a rule inside it, then a line
    // less than half as wide. If the upper one is 400 wide, the one between must be narrower than
    // 200.
    const CLineDocumentModelObject& second = *lines[index - 2];
    if (!coversHalfOf(separator, second) || 2 * above.GetRect().Width() >= second.GetRect().Width())
        return false;
    const Kst::CArray<CSeparatorVariant> inner = collectInnerSeparators(objects, second);
    return std::ranges::any_of(inner, [&](const CSeparatorVariant& other) {
        return expert.IsSeparatorJustAboveLine(other, CLineInfo(above), second.GetKernelHeight());
    });
}

// Without lines the result is empty and the source stays as it is. Released drop capitals are
// added to the list of the caller, which is not cleared here.
void CParagraphsBuilder::Build(CParagraphObjects& paragraphs, CDropCaps& releasedDropCaps) {
    paragraphs.DeleteAll();
    const CLineObjects& lines = source.Lines;
    if (lines.IsEmpty())
        return;
    context.ArePlainClusters = ArePlainClusters;
    const CLinesStatistics statistics = CalculateLinesStatistics(lines, 0, lines.Size());
    Kst::Check(statistics.Left >= 0 && statistics.Left < statistics.Right);
    const Kst::CArray<CTextClusterParams> layouts =
        CollectClusterParams(lines, 0, lines.Size(), statistics, context.Resolution);
    const Kst::CArray<CLineRange> ranges = BuildLineRanges(context, statistics, source, releasedDropCaps);

    CHypotheses hypotheses;
    for (const CTextClusterParams& layout : layouts)
        appendHypotheses(layout, ranges, hypotheses);
    Kst::Check(!hypotheses.IsEmpty());
    // Must come before the building, as sharing is what spares equal clusters a second
    // construction.
    shareEqualClusters(hypotheses);
    for (CHypothesis& hypothesis : hypotheses)
        buildClusters(hypothesis);

    CReading best;
    CQuality bestQuality = CQuality::WorstQuality;
    for (const CHypothesis& hypothesis : hypotheses) {
        CReading reading = createReading(hypothesis);
        const CQuality quality = calculateQuality(hypothesis.Params, reading.Paragraphs);
        // On a tie the earlier hypothesis stays, and one of the worst quality is never taken.
        if (quality <= bestQuality)
            continue;
        bestQuality = quality;
        // Weak paragraphs are dissolved only after the rating, so they still count against their
        // hypothesis.
        if (!KeepWeakParagraphs)
            dissolveWeakParagraphs(reading);
        best = reading;
    }
    // Text that makes no paragraphs at all is not lost.
    if (bestQuality == CQuality::WorstQuality) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
            appendFragments(*line, best.Fragments);
    }
    emit(best, paragraphs, releasedDropCaps);
}

// Adds the hypotheses for a layout of the text. Every range may have a few layouts of its own; all combinations are
// tried as long as there are not too many.
void CParagraphsBuilder::appendHypotheses(
    const CTextClusterParams& textParams, const Kst::CArray<CLineRange>& ranges, CHypotheses& hypotheses) const {
    CHypotheses family;
    // Starts with one hypothesis without clusters, which every range then extends by one cluster.
    family.Add({textParams, {}});
    for (const CLineRange& range : ranges) {
        Kst::CArray<CTextClusterParams> layouts;
        // One or two lines say too little about a layout of their own and take that of the text,
        // unless the text has no alignment to offer.
        if (range.Count < MinLinesOfOwnLayout && textParams.Alignment != PA_None) {
            layouts.Add(textParams);
        } else {
            const CLinesStatistics statistics = CalculateLinesStatistics(source.Lines, range.First, range.GetEnd());
            Kst::Check(statistics.Left < statistics.Right);
            layouts = CollectClusterParams(source.Lines, range.First, range.GetEnd(), statistics, context.Resolution);
            for (CTextClusterParams& layout : layouts)
                InheritParams(textParams, source.Lines, range.First, range.GetEnd(), context.Resolution, layout);
            // The limit holds for each layout of the text. With ranges of 4, 4 and 3 layouts the
            // family grows to 4 and 16; 48 would be too many, so the third range keeps its first
            // layout only.
            if (layouts.Size() * family.Size() > MaxHypothesesOfLayout)
                layouts.SetSize(1);
        }
        const int count = family.Size();
        // The layout 0 must come last: it extends the first hypotheses in place, while the others
        // need copies of them without a cluster for this range. The cluster of one layout is
        // shared by all the hypotheses that it extends.
        for (int k = layouts.Size() - 1; k >= 0; k--) {
            const Kst::CPtr<CTextCluster> cluster = new CTextCluster;
            cluster->Range = range;
            cluster->Params = layouts[k];
            for (int i = 0; i < count; i++) {
                // A separate copy is passed, because the array may move its items while it grows.
                if (k > 0)
                    family.Add(CHypothesis(family[i]));
                (k > 0 ? family.Last() : family[i]).Clusters.Add(cluster);
            }
        }
    }
    hypotheses.Append(family);
}

void CParagraphsBuilder::shareEqualClusters(CHypotheses& hypotheses) {
    // Relies on appendHypotheses giving each hypothesis its clusters in the order of the ranges,
    // so the same index means the same lines. Only clusters of one range are compared, as equal
    // parameters on other lines give other paragraphs.
    const int rangesCount = hypotheses.First().Clusters.Size();
    for (int range = 0; range < rangesCount; range++) {
        Kst::CArray<Kst::CPtr<CTextCluster>> distinctClusters;
        for (CHypothesis& hypothesis : hypotheses) {
            Kst::CPtr<CTextCluster>& cluster = hypothesis.Clusters[range];
            const auto equal = std::ranges::find_if(distinctClusters,
                [&](const Kst::CPtr<CTextCluster>& other) { return other->Params.IsEqual(cluster->Params); });
            if (equal != distinctClusters.end())
                cluster = *equal;
            else
                distinctClusters.Add(cluster);
        }
    }
}

void CParagraphsBuilder::buildClusters(CHypothesis& hypothesis) const {
    // A cluster with paragraphs was built for an earlier hypothesis. It must not get its lines or
    // drop capitals twice.
    const auto isBuilt = [](const CTextCluster& cluster) { return !cluster.Paragraphs.IsEmpty(); };
    for (const Kst::CPtr<CTextCluster>& cluster : hypothesis.Clusters) {
        for (int i = cluster->Range.First; i < cluster->Range.GetEnd() && !isBuilt(*cluster); i++)
            cluster->Lines.Add(source.Lines[i]);
    }
    // A drop capital goes to the lines that it stands beside.
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : source.DropCaps) {
        CTextCluster* owner = nullptr;
        int largestOverlap = 0;
        // Needs the lines of all clusters in place. Built clusters compete too: if one of them is
        // the best owner, the letter was given to it before and must not go to a neighbour.
        // Overlaps of 30 and 25 lines' pixels in one cluster beat 40 in another, and without any
        // overlap nobody owns the letter.
        for (const Kst::CPtr<CTextCluster>& cluster : hypothesis.Clusters) {
            int overlap = 0;
            for (const Kst::CPtr<CLineDocumentModelObject>& line : cluster->Lines)
                overlap += getVertOverlap(*line, *dropCap);
            if (overlap > largestOverlap) {
                owner = cluster.Ptr();
                largestOverlap = overlap;
            }
        }
        if (owner != nullptr && !isBuilt(*owner))
            owner->DropCaps.Add(dropCap);
    }
    for (const Kst::CPtr<CTextCluster>& cluster : hypothesis.Clusters) {
        if (!isBuilt(*cluster))
            cluster->BuildParagraphs(context);
    }
}

CParagraphsBuilder::CReading CParagraphsBuilder::createReading(const CHypothesis& hypothesis) const {
    CReading reading;
    for (const Kst::CPtr<CTextCluster>& cluster : hypothesis.Clusters) {
        reading.Lines.Append(cluster->Lines);
        reading.Fragments.Append(cluster->Fragments);
        reading.Paragraphs.Append(cluster->Paragraphs);
    }
    for (Kst::CPtr<CParagraphDocumentModelObject>& paragraph : reading.Paragraphs)
        adjustKind(hypothesis.Params, paragraph);
    return reading;
}

// Decides from the whole text whether a paragraph follows its layout or one of its own.
void CParagraphsBuilder::adjustKind(
    const CTextClusterParams& params, Kst::CPtr<CParagraphDocumentModelObject>& paragraph) const {
    const int tolerance = CalculateEdgeTolerance(source.Lines.Size(), params.KernelHeight, context.Resolution);
    // Between near and far a paragraph keeps its kind, so small deviations do not change it. A
    // tolerance of 12 gives 30 for far and 4 for near.
    const int farDistance = 5 * tolerance / 2;
    const int nearDistance = tolerance / 3;
    // Positive when the paragraph starts further right than the layout; the next value is negative
    // when it ends short of it.
    const int left = paragraph->GetMedianLeft() - params.Left;
    const int right = paragraph->GetMedianRight() - params.Right;
    const int centre = paragraph->GetMedianCentre() - params.Centre;
    // A single line may well end early, so it is no proof of another right edge.
    const bool isRightFar = paragraph->GetLines().Size() >= 2 && right < -farDistance;
    const bool isLeftNear = std::abs(left) < nearDistance;
    const bool isRightNear = std::abs(right) < nearDistance;
    bool isFar = false;
    bool isNear = false;
    switch (paragraph->GetAlignment()) {
    case PA_Left:
        // Only a shift to the right makes a layout of its own. Text that sticks out to the left
        // stays regular and is charged by calculateOverflowQuality.
        isFar = left > farDistance;
        isNear = isLeftNear;
        break;
    case PA_Right:
        isFar = isRightFar;
        isNear = isRightNear;
        break;
    case PA_Justified:
        isFar = left > farDistance || isRightFar;
        isNear = isLeftNear && isRightNear;
        break;
    case PA_Centre:
        isFar = std::abs(centre) > farDistance;
        isNear = std::abs(centre) < nearDistance;
        break;
    case PA_None:
        break;
    }
    TParagraphKind kind = paragraph->GetKind();
    if (kind == PK_Regular && isFar)
        kind = PK_OwnLayout;
    else if (kind == PK_OwnLayout && isNear)
        kind = PK_Regular;
    // The paragraph belongs to a cluster that other hypotheses may share, so a copy gets the new
    // kind and replaces it in this reading alone.
    if (kind != paragraph->GetKind())
        paragraph = CParagraphDocumentModelObject::Copy(*paragraph, context.PageInfo->GetLanguageKind(), kind);
}

CQuality CParagraphsBuilder::calculateTextRulesQuality(const CParagraphObjects& paragraphs) const {
    if (context.TextRules.IsEmpty())
        return CQuality::BestQuality;
    // Only the heights are compared: a rule is covered if it lies between the top and bottom of
    // one paragraph, edges included.
    const auto coveredCount = std::ranges::count_if(context.TextRules, [&](const CSeparatorVariant& rule) {
        return std::ranges::any_of(paragraphs, [&](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
            return paragraph->GetTop() <= rule.GetTop() && rule.GetBottom() <= paragraph->GetBottom();
        });
    });
    // The rules are a hint, not a condition; a reading that covers none of them still gets 819.
    return std::max(MinTextRulesQuality, CQuality(coveredCount, context.TextRules.Size()));
}

CQuality CParagraphsBuilder::calculateQuality(
    const CTextClusterParams& params, const CParagraphObjects& paragraphs) const {
    if (paragraphs.IsEmpty())
        return CQuality::WorstQuality;
    return calculateParagraphsQuality(paragraphs) * calculateCountQuality(paragraphs) *
        calculateOverflowQuality(params, paragraphs) * calculateTextRulesQuality(paragraphs);
}

// Lines of weak paragraphs leave the reading and live on as free fragments, so emit does not put
// them back among the lines of the source. Running backwards keeps the remaining indexes valid.
void CParagraphsBuilder::dissolveWeakParagraphs(CReading& reading) {
    for (int i = reading.Paragraphs.Size() - 1; i >= 0; i--) {
        const Kst::CPtr<CParagraphDocumentModelObject> paragraph = reading.Paragraphs[i];
        if (paragraph->GetQuality() >= MinParagraphQuality)
            continue;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
            const int index = reading.Lines.Find(line);
            Kst::Check(index != -1);
            reading.Lines.DeleteAt(index);
            appendFragments(*line, reading.Fragments);
        }
        if (paragraph->GetDropCap() != nullptr)
            reading.Fragments.Append(paragraph->GetDropCap()->GetFragments());
        reading.Paragraphs.DeleteAt(i);
    }
}

void CParagraphsBuilder::emit(const CReading& reading, CParagraphObjects& paragraphs, CDropCaps& releasedDropCaps) {
    // The lines are replaced, but the fragments are added to those that were free before.
    source.Lines = reading.Lines;
    source.Fragments.Append(reading.Fragments);
    paragraphs = reading.Paragraphs;
    for (int i = source.DropCaps.Size() - 1; i >= 0; i--) {
        // Compared by object, not by place. Drop capitals that no paragraph holds move to the
        // released ones, so the source keeps just those in use.
        const bool isHeld =
            std::ranges::any_of(paragraphs, [&](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
                return paragraph->GetDropCap() == source.DropCaps[i].Ptr();
            });
        if (!isHeld) {
            releasedDropCaps.Add(source.DropCaps[i]);
            source.DropCaps.DeleteAt(i);
        }
    }
    // Readings are put together range by range, while the drop capitals corrector expects the
    // paragraphs from top to bottom.
    paragraphs.QuickSort([](const Kst::CPtr<CParagraphDocumentModelObject>& a,
                             const Kst::CPtr<CParagraphDocumentModelObject>& b) { return a->GetTop() < b->GetTop(); });
}

}
