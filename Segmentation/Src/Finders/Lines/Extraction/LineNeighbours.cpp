/*
 * Adds to finished lines what stands beside them: the dots of vertical dotted separators as
 * bullets, a single drawing in front of a line, and words to the sides. The dots of a separator
 * are matched with the lines from top to bottom and are joined all together or not at all. Words
 * are captured in repeated passes, because each one extends the line and its reach. The three
 * steps do not call each other, but the first changes the order of the records.
 */
#include "Finders/Lines/Extraction/LineNeighbours.h"
#include "Finders/Lines/Extraction/LineFragmentsCapture.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Finders/Lines/Extraction/SeparatorFragments.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr CQuality MinNeighbourQuality = 512;
constexpr CQuality MinHeightQuality = 204; // worse lines are given up, with all their words

// The lines beside the separator: [begin, end) of the records, which are sorted by top. None when one of them does not
// begin to the right of it.
CShortInterval findLinesBeside(const CSRect& separator, const CLineRecords& records) {
    // For a separator in the rows 100 to 300 and lines at 50 to 80, 110 to 130, 200 to 220 and 310
    // to 330, one line is above and the search stops at the fourth, so the result is [1, 3).
    int aboveCount = 0;
    int end = 0;
    for (; end < records.Size() && records[end]->GetRect().Top <= separator.Bottom; end++) {
        const CSRect& rect = records[end]->GetRect();
        if (rect.Bottom < separator.Top)
            aboveCount++;
        else if (rect.Left < separator.Right)
            return {};
    }
    return {aboveCount, end};
}

// Gives the dots to the lines as bullets, if every dot stands before a line of its own.
void joinBulletDots(const CLinesExtractionContext& context, const CDottedSeparator& separator, CLineRecords& records) {
    if (separator.GetDots() == nullptr)
        return;
    Kst::CArray<CRasterComponent*> dots;
    for (CRasterComponent* dot : *separator.GetDots())
        dots.Add(dot);
    const CShortInterval indices = findLinesBeside(separator.GetRect(), records);
    // Each dot needs a line of its own, so fewer lines than dots cannot work. The empty interval
    // for a line that is not to the right ends here too.
    if (indices.Length() < dots.Size())
        return;

    SortRectObjectsByTop(dots);
    Kst::CArray<CLineRecord*> lines;
    // The number of lines found is also the index of the next dot. With dots at 110 to 116 and 210
    // to 216 and lines at 100 to 125, 150 to 175 and 200 to 225, the first line takes the first
    // dot, the second is skipped because it ends above the next dot, and the third takes that one.
    // A dot that sticks out of the rows of its line stops the whole attempt.
    for (int i = indices.Begin; i < indices.End && lines.Size() < dots.Size(); i++) {
        const CSRect& dot = dots[lines.Size()]->GetRect();
        const CSRect& line = records[i]->GetRect();
        if (line.Bottom < dot.Top)
            continue;
        if (line.Top > dot.Top || dot.Bottom > line.Bottom)
            return;
        lines.Add(records[i]);
    }
    if (lines.Size() < dots.Size())
        return;
    // Nothing was changed up to here, so giving up earlier leaves the lines as they were.
    for (int i = 0; i < dots.Size(); i++)
        AddDotToLine(context, dots[i], *lines[i]);
}

bool isVectorImage(const CWordFragment& fragment) {
    const CXObjectInfo* const info = fragment.GetXObjectInfo();
    return info != nullptr && info->Size() == 1 && dynamic_cast<const CXVectorImageObjectInfo*>((*info)[0]) != nullptr;
}

// Whether the word is too tall for the line. A tall one may be made of small pieces, such as letters that touch others
// of the next line.
bool isTooTall(const CLinesExtractionContext& context, const CWordFragment& fragment, int kernelHeight) {
    if (fragment.GetRect().Height() < 2 * kernelHeight)
        return false;
    // On CJK pages, and for words without pixels, the height alone decides. Otherwise, with a
    // kernel of 20 rows, a word 45 high still passes if each of its components is lower than 40.
    if (IsCjkLanguageKind(context.LanguageKind) || fragment.GetRasterInfo() == nullptr)
        return true;
    const Kst::CArray<Kst::CPtr<CRasterComponent>>& components = fragment.GetRasterInfo()->GetComponents();
    return std::ranges::any_of(components, [kernelHeight](const Kst::CPtr<CRasterComponent>& part) {
        return part->GetRect().Height() >= 2 * kernelHeight;
    });
}

bool isNeighbour(const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    const CSRect& rect = fragment.GetRect();
    const int kernelHeight = record.Line->GetKernelHeight();
    if (!OverlapVertically(record.GetRect(), rect) || isTooTall(context, fragment, kernelHeight))
        return false;
    // Low fragments must reach into the kernel. With a kernel of 30 rows, one that is 19 high or
    // less needs at least 3 rows in common with it. CJK pages are exempt.
    if (!IsCjkLanguageKind(context.LanguageKind) && 3 * rect.Height() < 2 * kernelHeight &&
        GetCommonHeight(record.Line->GetKernelRect(), rect) < kernelHeight / 10)
        return false;
    const int maxGap = (context.Options.GapFactor * kernelHeight).Ceil();
    // Being near the line's rectangle is not enough, since it can enclose empty places. Some word
    // must also be within the gap and share more than a third of the kernel height in rows.
    return CalculateHorzGap(record.GetRect(), rect) <= maxGap &&
        std::ranges::any_of(record.Fragments, [&](const Kst::CPtr<CWordFragment>& word) {
            return GetCommonHeight(rect, word->GetRect()) > kernelHeight / 3 &&
                CalculateHorzGap(rect, word->GetRect()) <= maxGap;
        });
}

// Whether the fragment reaches too far above or below the line. Some recognizers box small marks too high.
bool makesLineTooHigh(
    const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record) {
    // A temporary line with the same base lines takes the trial height, so the record is not
    // touched if the fragment is refused.
    const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(context.PageObjects.Ptr());
    line->SetBaseLines(record.Line->GetUpperLine(), record.Line->GetBaseLine());
    const int top = std::min(record.GetRect().Top, fragment.GetRect().Top);
    const int bottom = std::max(record.GetRect().Bottom, fragment.GetRect().Bottom);
    return line->CalculateHeightQuality(top, bottom, context.PageInfo.Ptr()) < MinHeightQuality;
}

}

void JoinBulletDots(const CLinesExtractionContext& context, CLineRecords& records) {
    // The matching walks down the lines and stops at the first one below the separator. One
    // sorting serves all separators, because a dot lies within the rows of its line and does not
    // move its top.
    records.QuickSort([](const CLineRecord* a, const CLineRecord* b) { return a->GetRect().Top < b->GetRect().Top; });
    for (const CDottedSeparator* separator : context.ExtractedObjects.GetVertDottedSeparators()) {
        Kst::Check(separator->IsVertical());
        if (context.Region->ContainsRect(separator->GetRect()))
            joinBulletDots(context, *separator, records);
    }
}

void JoinLeadingVectorImages(const CLinesExtractionContext& context, CLineRecords& records) {
    if (!context.IsDigitalPage)
        return;
    CFragmentsList fragments;
    for (CLineRecord* record : records) {
        const CSRect& rect = record->GetRect();
        const CSRect front = context.ClipToPage({rect.Left - 4 * rect.Height(), rect.Top, rect.Left, rect.Bottom});
        fragments.DeleteAll();
        context.Fragments->GetObjectsIntersectingRect(front, fragments);
        RemoveIf(
            fragments, [&front](const CWordFragment* fragment) { return !front.IncludesRect(fragment->GetRect()); });
        // Fragments that stick out of the strip are already gone and do not count. Two or more
        // inside it mean that the drawing does not stand alone, and none is joined.
        if (fragments.Size() == 1 && isVectorImage(*fragments.First()))
            context.AddFragmentToLine(fragments.First(), *record);
    }
}

void CaptureNeighbourFragments(const CLinesExtractionContext& context, CLineRecord& record) {
    CFragmentsList candidates;
    CollectFreeFragmentsNearLineByTop(context, record, candidates);
    RemoveIf(candidates, [](const CWordFragment* fragment) {
        // Drops slivers over five times as high as wide: 3 by 16 goes, 3 by 15 stays. Neither test
        // depends on the line, so both are done once before the passes.
        return fragment->GetQuality() < MinNeighbourQuality ||
            5 * fragment->GetRect().Width() < fragment->GetRect().Height();
    });
    // Every word brings others into reach.
    int previousCount;
    do {
        previousCount = candidates.Size();
        // Goes backwards so that deleting a candidate does not shift those still to be tried. Both
        // tests use the line as it is now, with the words captured so far.
        for (int i = candidates.Size() - 1; i >= 0; i--) {
            if (isNeighbour(context, *candidates[i], record) && !makesLineTooHigh(context, *candidates[i], record)) {
                context.CaptureFragment(candidates[i], record);
                candidates.DeleteAt(i);
            }
        }
    } while (candidates.Size() < previousCount);
}

}
