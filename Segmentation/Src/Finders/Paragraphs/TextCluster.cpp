// The layout of a cluster says where body lines begin and end and how far first lines are indented. Each free line that
// fits as a body line is the seed of a paragraph, which grows up to a first line and down to a last one. What is left is
// tried by weaker and weaker rules: as a block of a few lines, as pairs, as runs with a layout of their own, as paragraphs
// of one line. Lines that fit nowhere become paragraphs without alignment, so no line is lost.

#include "Finders/Paragraphs/TextCluster.h"

#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <BitSet.h>
#include <cstdlib>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxSpeckSize = 2; // points
constexpr int FirstLineTolerance = 7; // points
constexpr int MaxShortBlockLines = 5;

// A line without the specks that stick out beyond the edge of the text.
struct CLineTrim {
    Kst::CPtr<CLineDocumentModelObject> Line; // null: nothing was cut off
    CFreeFragments CutFragments;
};

// Works on the lines of one cluster by index. The tests only look and note in a CLineTrim what
// would have to be cut off; applyTrim and createParagraph make the changes, in this order. Lines
// are replaced in place and never added or removed, so an index and the bit sets stay valid
// throughout. A builder serves for one Build call.
class CClusterParagraphsBuilder {
public:
    CClusterParagraphsBuilder(const CParagraphsContext& context, CTextCluster& cluster);

    void Build();

private:
    const CParagraphsContext& context;
    CTextCluster& cluster;
    const CTextClusterParams& params;
    CLineObjects& lines;
    const int count;
    const int clusterTolerance;
    Kst::CDynamicBitSet besideDropCap;
    Kst::CDynamicBitSet used;

    int getLineTolerance(const CLineDocumentModelObject& line) const;
    int getFirstLineTolerance(const CLineDocumentModelObject& line) const;
    template <class TTest> bool areAllLines(TTest test) const;
    template <class TIsInRun, class TAction> void forEachFreeRun(TIsInRun isInRun, TAction action);

    Kst::CPtr<CLineDocumentModelObject> cutOff(const CLineDocumentModelObject& line, const CFreeFragments& cut) const;
    bool fitsEdge(int index, bool isLeft, int edge, CLineTrim& trim) const;
    bool fitsBothEdges(int index, CLineTrim& trim) const;
    bool isBodyLine(int index, CLineTrim& trim) const;
    bool isFirstLine(int index) const;
    bool isLastLine(int index, CLineTrim& trim) const;
    void applyTrim(int index, const CLineTrim& trim);

    CParagraphDocumentModelObject& createParagraph(
        int from, int to, TParagraphAlignment alignment, TParagraphKind kind);
    void growParagraph(int seed);

    bool doEdgesMissLines() const;
    bool isCentredBlock() const;
    bool isMarkerBlock() const;
    void buildShortBlock();
    void buildTwoLineParagraphs();
    void buildLocalRuns();
    CTextClusterParams findLocalParams(int from, int to) const;
    void buildLocalRun(int from, int to);
    void buildLocalParagraphs(int from, int to, const CTextClusterParams& runParams, int tolerance);
    void buildOneLineParagraphs();
    void buildCentredTitle();
    void buildLeftOvers();
    void removeSharedDropCaps();
};

CClusterParagraphsBuilder::CClusterParagraphsBuilder(const CParagraphsContext& context, CTextCluster& cluster)
    : context(context),
      cluster(cluster),
      params(cluster.Params),
      lines(cluster.Lines),
      count(lines.Size()),
      clusterTolerance(CalculateEdgeTolerance(count, params.KernelHeight, context.Resolution)) {
    Kst::Check(params.IsValid() && count > 0);
    for (int i = 0; i < count; i++) {
        for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : cluster.DropCaps) {
            if (IsLineBesideDropCap(*lines[i], *dropCap))
                besideDropCap.Include(i);
        }
    }
}

int CClusterParagraphsBuilder::getLineTolerance(const CLineDocumentModelObject& line) const {
    return CalculateEdgeTolerance(count, line.GetKernelHeight(), context.Resolution);
}

int CClusterParagraphsBuilder::getFirstLineTolerance(const CLineDocumentModelObject& line) const {
    return CalculateEdgeTolerance(count, line.GetKernelHeight(), context.Resolution, FirstLineTolerance);
}

template <class TTest> bool CClusterParagraphsBuilder::areAllLines(TTest test) const {
    return std::ranges::all_of(lines, [&](const Kst::CPtr<CLineDocumentModelObject>& line) { return test(*line); });
}

// Calls the action for every longest run of free lines that pass the test.
template <class TIsInRun, class TAction>
void CClusterParagraphsBuilder::forEachFreeRun(TIsInRun isInRun, TAction action) {
    for (int first = 0; first < count;) {
        int end = first;
        while (end < count && !used.Has(end) && isInRun(*lines[end]))
            end++;
        if (end > first)
            action(first, end);
        first = end + 1;
    }
}

// Cuts a part off a line. Null when nothing that looks like a line is left. A sure line keeps its quality, but not its
// kernel.
Kst::CPtr<CLineDocumentModelObject> CClusterParagraphsBuilder::cutOff(
    const CLineDocumentModelObject& line, const CFreeFragments& cut) const {
    const Kst::CPtr<CLineDocumentModelObject> result = CLineDocumentModelObject::Create(line.GetPageObjects());
    result->SetInverted(line.IsInverted());
    result->SetVertical(line.IsVertical());
    result->SetSure(line.IsSure());
    result->SetBaseLines(line.GetUpperLine(), line.GetBaseLine());
    for (const Kst::CPtr<CWordFragment>& fragment : line.GetFragments()) {
        if (cut.Find(fragment) == -1)
            result->AddFragment(fragment.Ptr());
    }
    result->Calculate(context.PageInfo, context.PageObjects->IsSourceImagePhoto(), line.IsCovered());
    return result->GetKernelHeight() > 0 && result->GetQuality() > CQuality::WorstQuality ? result : nullptr;
}

// Whether the line begins, or ends, at the edge. A speck that sticks out is cut off when the next word is closer to the
// edge.
bool CClusterParagraphsBuilder::fitsEdge(int index, bool isLeft, int edge, CLineTrim& trim) const {
    const int maxSpeckSize = ConvertPointsToPixels(MaxSpeckSize, context.Resolution);
    const auto getEdge = [isLeft](const CWordFragment& word) { return isLeft ? word.GetLeft() : word.GetRight(); };
    // Each round either decides or cuts off one more fragment, so the loop ends. With the left
    // edge at 100 and a tolerance of 10, a speck at 93 is 7 off, which is not under half the
    // tolerance. If the next word begins at 101, the speck is cut off and the word fits in the
    // next round. A larger fragment at 93 stays and still passes, as 7 is less than 10. When the
    // result is false, the trim must not be used.
    for (;;) {
        const CLineDocumentModelObject& line = trim.Line != nullptr ? *trim.Line : *lines[index];
        const int tolerance = getLineTolerance(line);
        CWordFragment* outermost = nullptr;
        const CWordFragment* second = nullptr;
        for (const Kst::CPtr<CWordFragment>& fragment : line.GetFragments()) {
            const auto isFurtherOut = [&](const CWordFragment* other) {
                return other == nullptr ||
                    (isLeft ? getEdge(*fragment) < getEdge(*other) : getEdge(*fragment) > getEdge(*other));
            };
            if (isFurtherOut(outermost)) {
                second = outermost;
                outermost = fragment.Ptr();
            } else if (isFurtherOut(second)) {
                second = fragment.Ptr();
            }
        }
        Kst::Check(outermost != nullptr);
        const int distance = std::abs(getEdge(*outermost) - edge);
        if (2 * distance < tolerance)
            return true;
        const bool isInside = isLeft ? getEdge(*outermost) >= edge : getEdge(*outermost) <= edge;
        // A fragment that is inside, alone, large, or no further off than the next one is not cut
        // off. The full tolerance then decides.
        if (isInside || second == nullptr || std::abs(getEdge(*second) - edge) >= distance ||
            std::max(outermost->GetRect().Width(), outermost->GetRect().Height()) > maxSpeckSize)
            return distance < tolerance;
        if (context.PageObjects->IsSourceImageSynthetic())
            return false;
        trim.CutFragments.Add(outermost);
        trim.Line = cutOff(*lines[index], trim.CutFragments);
        if (trim.Line == nullptr)
            return false;
    }
}

bool CClusterParagraphsBuilder::fitsBothEdges(int index, CLineTrim& trim) const {
    // Both edges are tested on the uncut line, each with a trim of its own. If only one side had
    // specks, its trim is the result. If both had, the lists are united and the line is made once
    // more, which can fail though each side passed.
    CLineTrim rightTrim;
    if (!fitsEdge(index, true, params.Left, trim) || !fitsEdge(index, false, params.Right, rightTrim))
        return false;
    if (rightTrim.Line == nullptr)
        return true;
    if (trim.Line == nullptr) {
        trim = rightTrim;
        return true;
    }
    // A fragment cut off at both edges must be listed once, for applyTrim hands the list to the
    // cluster.
    for (const Kst::CPtr<CWordFragment>& fragment : rightTrim.CutFragments) {
        if (trim.CutFragments.Find(fragment) == -1)
            trim.CutFragments.Add(fragment);
    }
    trim.Line = cutOff(*lines[index], trim.CutFragments);
    return trim.Line != nullptr;
}

bool CClusterParagraphsBuilder::isBodyLine(int index, CLineTrim& trim) const {
    const CLineDocumentModelObject& line = *lines[index];
    // The letter pushes such a line away from the left edge, so only the right one can be tested.
    // Without a right edge the line passes.
    if (besideDropCap.Has(index))
        return !params.HasRightEdge() || fitsEdge(index, false, params.Right, trim);
    switch (params.Alignment) {
    case PA_Left:
        return fitsEdge(index, true, params.Left, trim);
    case PA_Right:
        return fitsEdge(index, false, params.Right, trim);
    case PA_Justified:
        return fitsBothEdges(index, trim);
    case PA_Centre:
        return std::abs(GetLineCentre(line) - params.Centre) < getLineTolerance(line);
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

bool CClusterParagraphsBuilder::isFirstLine(int index) const {
    const CLineDocumentModelObject& line = *lines[index];
    // The line has to be at one of the known indents. In justified text it must also reach the
    // right edge, since more lines are to follow it. Nothing is cut off here.
    return params.HasLeftEdge() && !params.Indents.IsEmpty() &&
        DoesLeftFitIndents(line.GetLeft(), params.Left, params.Indents, getFirstLineTolerance(line)) &&
        (params.Alignment != PA_Justified || std::abs(line.GetRight() - params.Right) < getLineTolerance(line));
}

bool CClusterParagraphsBuilder::isLastLine(int index, CLineTrim& trim) const {
    const CLineDocumentModelObject& line = *lines[index];
    // Only justified text shows a last line by its early end. The difference is signed: with the
    // right edge at 1000 and a tolerance of 10, a line that ends at 400 passes, and so does one at
    // 1009, but 1010 sticks out too far.
    return params.Alignment == PA_Justified && line.GetRight() - params.Right < getLineTolerance(line) &&
        (besideDropCap.Has(index) || fitsEdge(index, true, params.Left, trim));
}

void CClusterParagraphsBuilder::applyTrim(int index, const CLineTrim& trim) {
    if (trim.Line == nullptr)
        return;
    // Has to happen before createParagraph, which takes the line from this list. The fragments cut
    // off go to the cluster, so they are not lost.
    lines[index] = trim.Line;
    cluster.Fragments.Append(trim.CutFragments);
}

CParagraphDocumentModelObject& CClusterParagraphsBuilder::createParagraph(
    int from, int to, TParagraphAlignment alignment, TParagraphKind kind) {
    Kst::Check(from < to);
    const Kst::CPtr<CParagraphDocumentModelObject> paragraph =
        CParagraphDocumentModelObject::Create(context.PageObjects.Ptr());
    paragraph->SetAlignment(alignment);
    paragraph->SetKind(kind);
    paragraph->SetInverted(lines[from]->IsInverted());
    paragraph->SetVertical(lines[from]->IsVertical());
    for (int i = from; i < to; i++) {
        Kst::Check(!used.Has(i));
        used.Include(i);
        paragraph->AddLine(lines[i].Ptr());
    }
    // Only the first line claims a letter, and the first letter that fits is taken. Several
    // paragraphs can claim the same one until removeSharedDropCaps settles it.
    const auto dropCap =
        std::ranges::find_if(cluster.DropCaps, [&](const Kst::CPtr<CDropCapDocumentModelObject>& letter) {
            return IsLineBesideDropCap(*lines[from], *letter);
        });
    if (dropCap != cluster.DropCaps.end())
        paragraph->SetDropCap(dropCap->Ptr());
    paragraph->Calculate(context.PageInfo->GetLanguageKind());
    cluster.Paragraphs.Add(paragraph);
    return *paragraph;
}

// Makes a paragraph around a body line, up to a first line and down to a last line.
void CClusterParagraphsBuilder::growParagraph(int seed) {
    // Only put into effect when a paragraph of two lines or more comes about, so a failed seed
    // leaves its line free and uncut for the later rules.
    Kst::CArray<std::pair<int, CLineTrim>> trims;
    const auto addBodyLine = [&](int index) {
        CLineTrim trim;
        if (!isBodyLine(index, trim))
            return false;
        if (trim.Line != nullptr)
            trims.Add({index, trim});
        return true;
    };
    if (!addBodyLine(seed))
        return;
    const auto isContinuation = [&](int upper, int index) {
        // A text rule between two neighbours joins them without a look at the edges, and nothing
        // is cut off then. The pair is always one line inside the paragraph and the candidate.
        return context.HasTextRuleBetween(*lines[upper], *lines[upper + 1]) || addBodyLine(index);
    };
    int first = seed;
    while (first > 0 && !used.Has(first - 1) && isContinuation(first - 1, first - 1))
        first--;
    // Tried once only: a first line ends the paragraph upwards, whatever stands above it.
    if (first > 0 && !used.Has(first - 1) && isFirstLine(first - 1))
        first--;
    int end = seed + 1;
    while (end < count && !used.Has(end) && isContinuation(end - 1, end))
        end++;
    CLineTrim lastTrim;
    if (end < count && !used.Has(end) && isLastLine(end, lastTrim)) {
        trims.Add({end, lastTrim});
        end++;
    }
    if (end - first < 2)
        return;
    for (const auto& [index, trim] : trims)
        applyTrim(index, trim);
    createParagraph(first, end, params.Alignment, PK_Regular);
}

bool CClusterParagraphsBuilder::doEdgesMissLines() const {
    int left = lines.First()->GetLeft();
    int right = lines.First()->GetRight();
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        left = std::min(left, line->GetLeft());
        right = std::max(right, line->GetRight());
    }
    // Then the layout does not lie where the lines are, and Build goes straight to buildLeftOvers.
    // With lines from 300 to 700, a right edge at 250 is such a miss, except in text aligned to
    // the right.
    return (params.Alignment != PA_Right && params.Right < left) || (!params.HasLeftEdge() && right < params.Left);
}

// Whether all lines are centred, and this is not just how the text is laid out anyway.
bool CClusterParagraphsBuilder::isCentredBlock() const {
    const int tolerance = clusterTolerance;
    if (!areAllLines([&](const CLineDocumentModelObject& line) {
            return std::abs(GetLineCentre(line) - params.Centre) < tolerance / 2;
        }))
        return false;
    // Lines that fill the whole width have their middle at the centre anyway, so at least one must
    // be off an edge.
    if (count > 2) {
        return !areAllLines([&](const CLineDocumentModelObject& line) {
            return std::abs(line.GetLeft() - params.Left) < tolerance &&
                std::abs(line.GetRight() - params.Right) < tolerance;
        });
    }
    const int edgeTolerance = params.Alignment == PA_Centre ? 3 * tolerance / 4 : tolerance;
    return !areAllLines([&](const CLineDocumentModelObject& line) {
        const bool isLeftOff = std::abs(line.GetLeft() - params.Left) >= edgeTolerance;
        const bool isRightOff = std::abs(line.GetRight() - params.Right) >= edgeTolerance;
        return !(isLeftOff && params.Alignment != PA_Right) && !(isRightOff && params.Alignment != PA_Left);
    });
}

// Whether the first line begins with a mark and a gap.
bool CClusterParagraphsBuilder::isMarkerBlock() const {
    const CLineDocumentModelObject& first = *lines.First();
    const CShortInterval window(
        first.GetLeft(), std::min(first.GetRight(), first.GetLeft() + 3 * first.GetKernelHeight()));
    Kst::CArray<CShortInterval> covered;
    for (const Kst::CPtr<CWordFragment>& fragment : first.GetFragments())
        covered.Add({fragment->GetRect().Left, fragment->GetRect().Right});
    ClipIntervals(window, covered);
    covered.Add({window.End, window.End}); // ends a gap that is wider than the window
    covered.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    int gapStart = -1;
    // A gap must be wider than half the tolerance, and then wider than the best one so far. With a
    // tolerance of 10, a window from 100 to 160 and fragments from 100 to 108 and 130 to 150, the
    // gap of 22 at 108 wins over the one of 10 at the end.
    int gapLength = clusterTolerance / 2;
    int end = window.Begin;
    for (const CShortInterval& interval : covered) {
        if (interval.Begin - end > gapLength) {
            gapStart = end;
            gapLength = interval.Begin - end;
        }
        end = std::max<int>(end, interval.End);
    }
    return gapStart != -1 &&
        std::all_of(lines.begin() + 1, lines.end(), [&](const Kst::CPtr<CLineDocumentModelObject>& line) {
            return std::abs(line->GetLeft() - gapStart) < clusterTolerance;
        });
}

void CClusterParagraphsBuilder::buildShortBlock() {
    // A single paragraph from growParagraph is enough to rule this out, because the block is taken
    // whole or not at all.
    if (context.ArePlainClusters || count > MaxShortBlockLines || !used.IsEmpty())
        return;
    if (isCentredBlock()) {
        createParagraph(0, count, PA_Centre, PK_WholeBlock);
        return;
    }
    // Each line must be at least a quarter higher than the cluster's kernel height, such as 25 for
    // 20. One smaller line leaves the block to the later rules.
    const bool areLettersLarge = areAllLines(
        [this](const CLineDocumentModelObject& line) { return 4 * line.GetKernelHeight() >= 5 * params.KernelHeight; });
    if (!areLettersLarge)
        return;
    const bool isFlush = areAllLines([this](const CLineDocumentModelObject& line) {
        if (params.Alignment == PA_Right)
            return std::abs(line.GetRight() - params.Right) < clusterTolerance;
        return DoesLeftFitIndents(line.GetLeft(), params.Left, params.Indents, clusterTolerance);
    });
    // From here on the block becomes a paragraph in any case, and only its alignment is open.
    // Justified text whose lines all pass DoesLeftFitIndents turns into PA_Left. If neither test
    // helps, the cluster's alignment stays.
    TParagraphAlignment alignment = params.Alignment;
    if (isFlush)
        alignment = params.Alignment == PA_Right ? PA_Right : PA_Left;
    else if (isMarkerBlock())
        alignment = PA_Left;
    createParagraph(0, count, alignment, PK_WholeBlock);
}

void CClusterParagraphsBuilder::buildTwoLineParagraphs() {
    // Such paragraphs have no body line, so growParagraph has no seed for them. isLastLine passes
    // only in justified text, hence the condition.
    for (int i = 0; i + 1 < count && params.Alignment == PA_Justified; i++) {
        CLineTrim trim;
        if (used.Has(i) || used.Has(i + 1) || !isFirstLine(i) || !isLastLine(i + 1, trim))
            continue;
        applyTrim(i + 1, trim);
        createParagraph(i, i + 2, params.Alignment, PK_Regular);
    }
}

// Builds quotations and the like, which are set off from the edge of the text and have a layout of their own.
void CClusterParagraphsBuilder::buildLocalRuns() {
    const auto build = [this](int from, int to) { buildLocalRun(from, to); };
    forEachFreeRun(
        [this](const CLineDocumentModelObject& line) { return line.GetLeft() > params.Left + clusterTolerance; },
        build);
    forEachFreeRun(
        [this](const CLineDocumentModelObject& line) { return line.GetRight() < params.Right - clusterTolerance; },
        build);
}

CTextClusterParams CClusterParagraphsBuilder::findLocalParams(int from, int to) const {
    const CLinesStatistics statistics = CalculateLinesStatistics(lines, from, to);
    const int kernelHeight = statistics.KernelHeight;
    const CEdgeCandidates leftEdges = FindLeftEdges(lines, from, to, kernelHeight, context.Resolution);
    const CEdgeCandidates rightEdges = FindRightEdges(lines, from, to, kernelHeight, context.Resolution);
    const CEdgeCandidates centres = FindCentreLines(lines, from, to, kernelHeight, context.Resolution);
    CTextClusterParams result;
    result.KernelHeight = kernelHeight;
    result.InterlineDistance = statistics.InterlineDistance;
    result.SetEdges(leftEdges.IsEmpty() ? statistics.Left : leftEdges.First().Position,
        rightEdges.IsEmpty() ? statistics.Right : rightEdges.First().Position);
    // Both edges together outweigh a centre, and a centre outweighs one edge. For centred lines
    // the edges come from the statistics again, even if one edge was found.
    if (!leftEdges.IsEmpty() && !rightEdges.IsEmpty()) {
        result.Alignment = PA_Justified;
    } else if (!centres.IsEmpty()) {
        result.Alignment = PA_Centre;
        result.SetEdges(statistics.Left, statistics.Right, centres.First().Position);
    } else if (!leftEdges.IsEmpty()) {
        result.Alignment = PA_Left;
    } else if (!rightEdges.IsEmpty()) {
        result.Alignment = PA_Right;
    }
    if (result.HasLeftEdge()) {
        result.Indents = FindIndents(lines, from, to, kernelHeight, context.Resolution, result.Left);
        result.FilterIndents();
    }
    return result;
}

void CClusterParagraphsBuilder::buildLocalRun(int from, int to) {
    if (to - from < 2)
        return;
    const CTextClusterParams runParams = findLocalParams(from, to);
    const int tolerance = CalculateEdgeTolerance(to - from, runParams.KernelHeight, context.Resolution);
    if (runParams.Alignment == PA_None)
        return;
    if (runParams.HasLeftEdge()) {
        buildLocalParagraphs(from, to, runParams, tolerance);
        return;
    }
    for (int i = from; i < to; i++) {
        const int difference = runParams.Alignment == PA_Right ? lines[i]->GetRight() - runParams.Right
                                                               : GetLineCentre(*lines[i]) - runParams.Centre;
        if (std::abs(difference) >= tolerance)
            return;
    }
    createParagraph(from, to, runParams.Alignment, PK_OwnLayout);
}

// Cuts a run into paragraphs. First lines are set off at the left, last lines of justified text end early. Any other
// line that is off an edge speaks against the whole run.
void CClusterParagraphsBuilder::buildLocalParagraphs(
    int from, int to, const CTextClusterParams& runParams, int tolerance) {
    const bool isJustified = runParams.Alignment == PA_Justified;
    Kst::CArray<CLineTrim> trims;
    trims.SetSize(to - from);
    Kst::CArray<int> cuts;
    cuts.Add(from);
    int lastStart = -2;
    int lastEnd = -2;
    for (int i = from; i < to; i++) {
        const CLineDocumentModelObject& line = *lines[i];
        if (std::abs(line.GetLeft() - runParams.Left) > tolerance) {
            // A first line needs a line after it in the run and cannot directly follow another
            // first line.
            const bool isStart = i != to - 1 && lastStart != i - 1 && !runParams.Indents.IsEmpty() &&
                DoesLeftFitIndents(line.GetLeft(), runParams.Left, runParams.Indents, getFirstLineTolerance(line)) &&
                (!isJustified || std::abs(line.GetRight() - runParams.Right) < getLineTolerance(line));
            if (!isStart)
                return;
            lastStart = i;
            cuts.Add(i);
        } else if (isJustified && std::abs(line.GetRight() - runParams.Right) > tolerance) {
            // An ending line needs a line before it in the run, and that line must not be an
            // ending one itself.
            const bool isEnd = i != from && lastEnd != i - 1 &&
                line.GetRight() - runParams.Right < getLineTolerance(line) &&
                (besideDropCap.Has(i) || fitsEdge(i, true, runParams.Left, trims[i - from]));
            if (!isEnd)
                return;
            lastEnd = i;
            cuts.Add(i + 1);
        }
    }
    cuts.Add(to);
    // All lines have passed by now. Until here nothing was changed, so every return above left the
    // run untouched.
    for (int i = from; i < to; i++)
        applyTrim(i, trims[i - from]);
    for (int i = 1; i < cuts.Size(); i++) {
        if (cuts[i] > cuts[i - 1])
            createParagraph(cuts[i - 1], cuts[i], runParams.Alignment, PK_OwnLayout);
    }
}

void CClusterParagraphsBuilder::buildOneLineParagraphs() {
    if (!params.HasLeftEdge() || params.Indents.IsEmpty())
        return;
    for (int i = 0; i < count; i++) {
        const CLineDocumentModelObject& line = *lines[i];
        const int tolerance = getLineTolerance(line);
        // A justified line may end early but not stick out. In other text it only has to reach one
        // kernel height past the left edge.
        const bool isRightFitting = params.Alignment == PA_Justified
            ? line.GetRight() < params.Right + tolerance
            : line.GetRight() >= params.Left + line.GetKernelHeight();
        if (used.Has(i) || !isRightFitting ||
            !DoesLeftFitIndents(line.GetLeft(), params.Left, params.Indents, tolerance))
            continue;
        const int indent = line.GetLeft() - params.Left;
        // An indent below one kernel height counts as none. With the left edge at 100 and a kernel
        // height of 20, a line at 115 gets 0, one at 130 gets 30 and one at 75 gets -25.
        const bool isIndented = std::abs(indent) >= line.GetKernelHeight();
        CParagraphDocumentModelObject& paragraph = createParagraph(i, i + 1, params.Alignment, PK_Regular);
        // One line cannot show the layout of its paragraph, so the indent and the edges are set
        // from the cluster, after createParagraph has done its calculation.
        paragraph.SetFirstLineIndent(isIndented ? indent : 0);
        paragraph.SetEdges(params.Left, params.Right, (params.Left + params.Right) / 2);
    }
}

void CClusterParagraphsBuilder::buildCentredTitle() {
    const CLineDocumentModelObject& line = *lines.First();
    // Only the first line can be such a title, and it must still be free. Letters slightly smaller
    // than the cluster's pass: 30 for 32, but not 29.
    if (!context.ArePlainClusters && count > 1 && !used.Has(0) &&
        16 * line.GetKernelHeight() >= 15 * params.KernelHeight &&
        std::abs(GetLineCentre(line) - params.Centre) < 3 * clusterTolerance / 4)
        createParagraph(0, 1, PA_Centre, PK_WholeBlock);
}

void CClusterParagraphsBuilder::buildLeftOvers() {
    // Neighbouring free lines share one paragraph. After this every line is used.
    forEachFreeRun([](const CLineDocumentModelObject&) { return true; },
        [this](int from, int to) { createParagraph(from, to, PA_None, PK_LeftOver); });
}

// Takes a letter that several paragraphs claim from all of them.
void CClusterParagraphsBuilder::removeSharedDropCaps() {
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : cluster.DropCaps) {
        Kst::CFastArray<CParagraphDocumentModelObject*, 4> owners;
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : cluster.Paragraphs) {
            if (paragraph->GetDropCap() == dropCap.Ptr())
                owners.Add(paragraph.Ptr());
        }
        if (owners.Size() < 2)
            continue;
        for (CParagraphDocumentModelObject* paragraph : owners) {
            // Read before Calculate and set again after it, so that the second calculation,
            // without the letter, changes neither the indent nor the edges.
            const int indent = paragraph->GetFirstLineIndent();
            const int left = paragraph->GetMedianLeft();
            const int right = paragraph->GetMedianRight();
            const int centre = paragraph->GetMedianCentre();
            paragraph->SetDropCap(nullptr);
            paragraph->Calculate(context.PageInfo->GetLanguageKind());
            paragraph->SetFirstLineIndent(indent);
            paragraph->SetEdges(left, right, centre);
        }
    }
}

void CClusterParagraphsBuilder::Build() {
    // There is no layout to test lines against, so the whole cluster is one paragraph and nothing
    // is left over.
    if (params.Alignment == PA_None) {
        createParagraph(0, count, PA_None, PK_Regular);
    } else if (!doEdgesMissLines()) {
        for (int i = 0; i < count; i++) {
            if (!used.Has(i))
                growParagraph(i);
        }
        // The order matters: the short block needs a cluster without any paragraph, and each later
        // rule gets only what the ones before it left.
        buildShortBlock();
        buildTwoLineParagraphs();
        buildLocalRuns();
        buildOneLineParagraphs();
        buildCentredTitle();
    }
    buildLeftOvers();
    // Needs all paragraphs, since any of them can hold a claim to a letter.
    removeSharedDropCaps();
}

}

void CTextCluster::BuildParagraphs(const CParagraphsContext& context) {
    CClusterParagraphsBuilder(context, *this).Build();
}

}
