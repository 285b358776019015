/*
 * Collects what reaches into a text column from its sides and hands it back as one merged list.
 * Box, split and separator passes yield candidates, which are filtered and then join an incut that
 * is already there or are built into a new one; the other passes write to the same list
 * themselves. The order of the passes counts, as later candidates may attach to earlier incuts. At
 * the end the list is sorted by top edge, neighbours of one side are merged, and what still
 * overlaps is thrown out.
 */
#include "Finders/TextColumns/TextColumnIncutsFinder.h"

#include "Finders/PageCuts/RxycPage.h"
#include "Finders/Paragraphs/ParagraphDropCapsCorrector.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Finders/TextColumns/Incuts/BoxCandidates.h"
#include "Finders/TextColumns/Incuts/IncutBuilder.h"
#include "Finders/TextColumns/Incuts/NoiseIncuts.h"
#include "Finders/TextColumns/Incuts/SeparatorCandidates.h"
#include "Objects/Tables/SplitPoint.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Bit i stands for source i, so sources with the values 0 and 2 give 1 | 4 = 5. Incuts keep their
// sources in the same form, which lets staysSingleObject compare the two.
constexpr unsigned getPasses(std::initializer_list<TIncutSource> sources) {
    unsigned passes = 0;
    for (const TIncutSource source : sources)
        passes |= 1u << source;
    return passes;
}
constexpr unsigned SeparatorPasses =
    getPasses({IS_BlackSeparator, IS_DottedSeparator, IS_GradientSeparator, IS_WhiteSeparator});
constexpr unsigned NoisePasses = getPasses({IS_NoiseCluster, IS_PictureObject, IS_RasterImageFragment});
// FindIncutsWithLineHeight refuses these, as it has no lines to offer. A new pass that reads the
// lines must be added here.
constexpr unsigned PassesWithLines = NoisePasses | getPasses({IS_ParagraphDropCap});

using CIncuts = Kst::CArray<CTextColumnIncut>;

int calculateLineHeight(const CLineObjects& lines) {
    return MedianOf(lines, &CLineDocumentModelObject::GetKernelHeight, 0);
}

// Lets an incut that stands beside most of the candidate take it in.
bool attachToIncut(const CIncutCandidate& candidate, TIncutSource source, CIncuts& incuts) {
    const CSRect& rect = candidate.Rect;
    for (CTextColumnIncut& incut : incuts) {
        CSRect incutRect = incut.GetRect();
        // Only rows are compared, not left and right edges. A candidate 40 high needs more than 30
        // common rows; with exactly 30 the next incut is tried.
        if (std::min(incutRect.Bottom, rect.Bottom) - std::max(incutRect.Top, rect.Top) <= 3 * rect.Height() / 4)
            continue;
        incut.AddSource(source);
        // The rectangle of a separator box is kept as it is. Others grow in height only; the width
        // of the candidate is not taken over.
        if (!incut.IsFromSeparatorBox()) {
            incutRect.Top = std::min(incutRect.Top, rect.Top);
            incutRect.Bottom = std::max(incutRect.Bottom, rect.Bottom);
            incut.SetRect(incutRect);
        }
        return true;
    }
    return false;
}

void addCandidates(const CIncutsSearch& search, const CIncutCandidates& candidates, TIncutSource source, bool canAttach,
    CIncuts& incuts) {
    const CIncutBuilder builder(search);
    for (const CIncutCandidate& candidate : candidates) {
        if (canAttach && attachToIncut(candidate, source, incuts))
            continue;
        CTextColumnIncut incut;
        // A candidate that the builder refuses is dropped, and the search goes on with the next.
        if (builder.Build(candidate, source, incut))
            incuts.Add(incut);
    }
}

// Whether the incut covers the other one nearly. Then what only this one is counts for both together.
bool coversNearly(const CTextColumnIncut& incut, const CTextColumnIncut& other, int tolerance) {
    const CSRect& rect = incut.GetRect();
    const CSRect& otherRect = other.GetRect();
    // Each edge may fall short by up to tolerance - 1 pixels. With a tolerance of 21, a left edge
    // 20 pixels further in still counts as covering, and one 21 pixels further in does not.
    return rect.Left < otherRect.Left + tolerance && rect.Right > otherRect.Right - tolerance &&
        rect.Top < otherRect.Top + tolerance && rect.Bottom > otherRect.Bottom - tolerance;
}

bool staysSingleObject(const CTextColumnIncut& incut, const CTextColumnIncut& other, int lineHeight) {
    // A picture that only the picture pass has found is no single object any more once a separator
    // has a part in the other incut, however well it covers that one.
    const bool isPictureBesideSeparator =
        (other.GetSources() & SeparatorPasses) != 0 && incut.GetSources() == getPasses({IS_PictureObject});
    return !isPictureBesideSeparator && coversNearly(incut, other, lineHeight + 1);
}

CTextColumnIncut mergeIncuts(const CTextColumnIncut& first, const CTextColumnIncut& second, int lineHeight) {
    // At a line height of 20 this is 16, so an edge may fall short by 15 pixels. staysSingleObject
    // is more lenient and allows 20.
    const int tolerance = 3 * lineHeight / 4 + 1;
    // A flag that both have stays. A flag of only one stays if that one nearly covers the other,
    // so a small incut does not pass its flag to a large one.
    const auto getFlag = [&](bool isFirst, bool isSecond) {
        if (isFirst && isSecond)
            return true;
        return (isFirst && coversNearly(first, second, tolerance)) ||
            (isSecond && coversNearly(second, first, tolerance));
    };
    // Whatever is not set below comes from the first incut, so the order of the arguments matters.
    CTextColumnIncut result = first;
    result.SetRect(UniteRects(first.GetRect(), second.GetRect()));
    result.SetWidth(std::max(first.GetWidth(), second.GetWidth()));
    result.AddSources(second.GetSources());
    result.SetFromSeparatorBox(getFlag(first.IsFromSeparatorBox(), second.IsFromSeparatorBox()));
    result.SetKeepsOwnEdge(getFlag(first.KeepsOwnEdge(), second.KeepsOwnEdge()));

    // The object goes with the incut that is nothing else.
    const CTextColumnIncut* single = nullptr;
    // If both are single objects, the first one's object is kept, whichever covers the other.
    if (first.IsSingleObject() && (second.IsSingleObject() || staysSingleObject(first, second, lineHeight)))
        single = &first;
    else if (second.IsSingleObject() && !first.IsSingleObject() && staysSingleObject(second, first, lineHeight))
        single = &second;
    result.SetSingleObject(single != nullptr);
    result.SetObject(single != nullptr ? single->GetObject() : nullptr);

    // What stands beside the narrower one is no part of the whole.
    const Kst::CPtr<Image::IRegion> region = UniteRegions(*first.GetRegion(), *second.GetRegion());
    result.SetRegion(region->IsRectangular() ? nullptr : region.Ptr());
    return result;
}

// Merges the incut with others of its side, if no line stands between them.
void mergeNeighbours(const CIncutsSearch& search, int index, CIncuts& incuts) {
    // At a line height of 20 this is 50: a gap of 49 pixels can still be merged, and one of 50
    // ends the search.
    const int maxDistance = 5 * search.LineHeight / 2;
    // A line counts if it reaches into the common rectangle but touches neither incut. Without
    // lines the answer is no, and distance alone decides.
    const auto isLineBetween = [&search](const CSRect& a, const CSRect& b) {
        const CSRect united = UniteRects(a, b);
        return search.Lines != nullptr && std::ranges::any_of(search.Lines->Lines, [&](const auto& line) {
            const CSRect& rect = line->GetRect();
            return DoRectsOverlap(rect, united) && !DoRectsOverlap(rect, a) && !DoRectsOverlap(rect, b);
        });
    };
    // Needs the list sorted by top: once an incut is too far below, those after it are too. After
    // a merge i stays, because the next incut moves to its place, and a bottom edge that has moved
    // down may bring more of them into reach.
    for (int i = index + 1; i < incuts.Size();) {
        const CTextColumnIncut& incut = incuts[index];
        const CTextColumnIncut& next = incuts[i];
        if (incut.GetRect().Bottom <= next.GetRect().Top - maxDistance)
            return;
        if (!(incut.IsLeft() && next.IsLeft()) && !(incut.IsRight() && next.IsRight())) {
            i++;
            continue;
        }
        if (next.GetRect().Top > incut.GetRect().Bottom && isLineBetween(incut.GetRect(), next.GetRect()))
            return;
        incuts[index] = mergeIncuts(incut, next, search.LineHeight);
        incuts.DeleteAt(i);
    }
}

// Removes incuts that overlap, as neither of them can be right.
void removeOverlapping(CIncuts& incuts) {
    // Both partners are noted before anything is deleted. Removing one at once would leave the
    // other without an overlap, and it would stay.
    Kst::CArray<int> overlapping;
    for (int i = 0; i < incuts.Size(); i++) {
        for (int j = 0; j < incuts.Size(); j++) {
            if (i != j && DoRectsOverlap(incuts[i].GetRect(), incuts[j].GetRect())) {
                overlapping.Add(i);
                break;
            }
        }
    }
    // Back to front, so that the remaining indexes stay right: of 1 and 3, incut 3 goes first and
    // 1 does not move.
    for (int i = overlapping.Size() - 1; i >= 0; i--)
        incuts.DeleteAt(overlapping[i]);
}

}

CTextColumnIncutsFinder::CTextColumnIncutsFinder(const Image::IRegion* column, Scrivo::IPageObjects* pageObjects,
    IPageRecognizer* recognizer, bool useRasterImages, bool cutsAtObjects, bool recognitionOption, CRxycPage& rxycPage)
    : column(column),
      pageObjects(pageObjects),
      recognizer(recognizer),
      cutsAtObjects(cutsAtObjects),
      recognitionOption(recognitionOption),
      cuts(rxycPage.GetCuts()) {
    Kst::Check(column != nullptr && pageObjects != nullptr);
    // SetOptions replaces the whole mask, this bit included. A caller that wants to keep the
    // choice starts from GetOptions.
    if (!useRasterImages)
        options &= ~getPasses({IS_RasterImageFragment});
    CollectColumnBoxes(rxycPage, *column, separatorsBoxes);
}

CTextColumnIncutsFinder::~CTextColumnIncutsFinder() = default;

void CTextColumnIncutsFinder::FindIncuts(CExtractedLines& lines, Kst::CArray<CTextColumnIncut>& incuts) {
    SortExtractedLines(lines);
    findIncuts(&lines, calculateLineHeight(lines.Lines), incuts);
}

void CTextColumnIncutsFinder::FindIncutsWithLineHeight(int lineHeight, Kst::CArray<CTextColumnIncut>& incuts) {
    Kst::Check((options & PassesWithLines) == 0 && lineHeight != -1);
    findIncuts(nullptr, lineHeight, incuts);
}

void CTextColumnIncutsFinder::findIncuts(
    const CExtractedLines* lines, int lineHeight, Kst::CArray<CTextColumnIncut>& incuts) const {
    const CIncutsSearch search{*column, CSRect(column->GetBoundingRect()), *pageObjects->GetExtractedObjects(), lines,
        lineHeight, minWidth, maxWidth, sizeFactor, widthRatio, options};
    // A list of its own, so that incuts which the caller already has are neither merged nor
    // removed.
    CIncuts found;
    if (search.HasPass(IS_SeparatorBox)) {
        CIncutCandidates candidates = FindBoxCandidates(search, separatorsBoxes);
        FilterCandidates(search, candidates);
        // Boxes do not attach to each other: two that share rows get an incut each, and only
        // mergeNeighbours may join them.
        addCandidates(search, candidates, IS_SeparatorBox, false, found);
    }
    if (search.HasPass(IS_InvertedZone))
        FindInvertedZoneIncuts(search, separatorsBoxes, found);
    if (search.HasPass(IS_VerticalSplit)) {
        CIncutCandidates candidates = FindSplitCandidates(search, cuts);
        FilterCandidates(search, candidates);
        addCandidates(search, candidates, IS_VerticalSplit, true, found);
    }
    // With one of the four bits missing, no separators are searched at all, while a single noise
    // bit is enough below.
    if ((options & SeparatorPasses) == SeparatorPasses) {
        const CSeparatorCandidatesFinder finder(search);
        for (const auto& [source, kind] :
            {std::pair(IS_BlackSeparator, SK_Black), std::pair(IS_DottedSeparator, SK_Dotted),
                std::pair(IS_GradientSeparator, SK_Gradient), std::pair(IS_WhiteSeparator, SK_White)}) {
            CIncutCandidates candidates = finder.Find(kind);
            FilterCandidates(search, candidates);
            addCandidates(search, candidates, source, true, found);
        }
    }
    if ((options & NoisePasses) != 0)
        CNoiseIncutsFinder(search, cutsAtObjects).Find(found);
    // The lines are null only on the way from FindIncutsWithLineHeight, which has refused this
    // pass.
    if (search.HasPass(IS_ParagraphDropCap))
        findDropCaps(*lines, found);

    found.QuickSort(
        [](const CTextColumnIncut& a, const CTextColumnIncut& b) { return a.GetRect().Top < b.GetRect().Top; });
    // Merging shrinks the list, so its size is read anew in each round. It must come before the
    // removal, which would otherwise delete overlapping incuts of one side instead of joining
    // them.
    for (int i = 0; i < found.Size(); i++)
        mergeNeighbours(search, i, found);
    removeOverlapping(found);
    incuts.Append(found);
}

// Finds large letters that begin no paragraph.
void CTextColumnIncutsFinder::findDropCaps(const CExtractedLines& lines, Kst::CArray<CTextColumnIncut>& incuts) const {
    // The caller's lines are const, so builder and corrector get a copy. Drop capitals that the
    // builder releases go on to the corrector, which is given the incuts to add to.
    CExtractedLines linesCopy = lines;
    CParagraphObjects paragraphs;
    CDropCaps releasedDropCaps;
    CParagraphsBuilder(pageObjects.Ptr(), linesCopy).Build(paragraphs, releasedDropCaps);
    CParagraphDropCapsCorrector(column.Ptr(), pageObjects.Ptr(), recognizer.Ptr(), recognitionOption)
        .Correct(paragraphs, linesCopy.DropCaps, releasedDropCaps, incuts, linesCopy.Fragments);
}

}
