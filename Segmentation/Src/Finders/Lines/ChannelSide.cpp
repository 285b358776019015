/*
 * Gathers the words on one side of a white channel, judges the lines made anew from them, and puts
 * these in the place of the old ones. The constructor notes by index what would go and collects
 * the words; `NewLines` has to be filled from them before `IsGood` or `ReplaceLinesByChannelSide`
 * is called. The index sets are positions in the `CExtractedLines` given to the constructor, so
 * its lists must stay unchanged until the replacement.
 */
#include "Finders/Lines/ChannelSide.h"
#include "Finders/Lines/Extraction/LineRecord.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <ArrayTools.h>
#include <HashTable.h>
#include <RectObjects.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

namespace {

constexpr CQuality MinLineQuality = 512;
constexpr CQuality MinCommonQuality = 682;

// Goes from the end, so that a deletion does not shift the elements still to be tested. The check
// catches a set that was made for a longer array.
template <class T> void deleteAll(Kst::CArray<T>& elements, const Kst::CDynamicBitSet& indices) {
    Kst::Check(indices.FindLast() < elements.Size());
    for (int i = elements.Size() - 1; i >= 0; i--) {
        if (indices.Has(i))
            elements.DeleteAt(i);
    }
}

Kst::CDynamicBitSet unite(Kst::CDynamicBitSet a, const Kst::CDynamicBitSet& b) {
    return a |= b;
}

}

CChannelSide::CChannelSide(const CExtractedLines& lines, const CSRect& rect) : Rect(rect) {
    for (int i = 0; i < lines.Lines.Size(); i++) {
        const CLineDocumentModelObject& line = *lines.Lines[i];
        if (line.GetTop() < rect.Top || line.GetBottom() > rect.Bottom)
            continue;
        // A line is taken by its rows alone and may reach across the channel, so its words are
        // tested against the rectangle one by one.
        Lines.Include(i);
        for (const Kst::CPtr<CWordFragment>& fragment : line.GetFragments()) {
            if (rect.IncludesRect(fragment->GetRect()) && !IsSeparatorFragment(*fragment))
                Fragments.Add(fragment);
        }
    }
    for (int i = 0; i < lines.DropCaps.Size(); i++) {
        if (rect.IncludesRect(lines.DropCaps[i]->GetRect())) {
            DropCaps.Include(i);
            Fragments.Append(lines.DropCaps[i]->GetFragments());
        }
    }
    for (int i = 0; i < lines.Fragments.Size(); i++) {
        if (rect.IncludesRect(lines.Fragments[i]->GetRect())) {
            FreeFragments.Include(i);
            Fragments.Add(lines.Fragments[i]);
        }
    }
    for (int i = 0; i < lines.EmptyKernels.Size(); i++) {
        const CShortInterval& kernel = lines.EmptyKernels[i];
        // An empty interval has no rows to compare, so it goes with whichever side is taken.
        if (kernel.IsEmpty() || (rect.Top <= kernel.Begin && kernel.End <= rect.Bottom))
            EmptyKernels.Include(i);
    }
}

bool CChannelSide::IsGood(const CExtractedLines& lines) const {
    if (NewLines.Lines.IsEmpty() || !NewLines.EmptyKernels.IsEmpty())
        return false;
    int minKernelHeight = NewLines.Lines.First()->GetKernelHeight();
    Kst::CArray<CQualityPerPiece> qualities;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : NewLines.Lines) {
        minKernelHeight = std::min(minKernelHeight, line->GetKernelHeight());
        qualities.Add({line->GetQuality(), 1});
    }

    Kst::CHashTable<const CWordFragment*> wereFree;
    for (int i = FreeFragments.FindFirst(); i != -1; i = FreeFragments.FindNext(i))
        wereFree.Add(lines.Fragments[i].Ptr());
    long long freedArea = 0;
    for (const Kst::CPtr<CWordFragment>& fragment : NewLines.Fragments) {
        // Only words that had a place before count as lost; those that were already free are known
        // by their pointers.
        if (!wereFree.Has(fragment.Ptr()))
            freedArea += fragment->GetRect().Area();
    }
    // With a smallest kernel height of 20, the words that lost their place may cover an area of
    // 200 at most. One line below its own limit rejects the side, however good the lines are
    // together.
    return 2 * freedArea <= minKernelHeight * minKernelHeight &&
        std::ranges::all_of(qualities, [](const CQualityPerPiece& piece) { return piece.Quality >= MinLineQuality; }) &&
        CQuality::CombineQualities(qualities) >= MinCommonQuality;
}

void ReplaceLinesByChannelSide(CExtractedLines& lines, const CChannelSide& side, const CChannelSide& otherSide) {
    // Text beside the two sides, and small marks in the channel, belong to neither.
    const Kst::CDynamicBitSet oldLines = unite(side.Lines, otherSide.Lines);
    Kst::CArray<Kst::CPtr<CWordFragment>> freedFragments;
    for (int i = oldLines.FindFirst(); i != -1; i = oldLines.FindNext(i)) {
        for (const Kst::CPtr<CWordFragment>& fragment : lines.Lines[i]->GetFragments()) {
            if (!side.Rect.IncludesRect(fragment->GetRect()) && !otherSide.Rect.IncludesRect(fragment->GetRect()))
                freedFragments.Add(fragment);
        }
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherSide.NewLines.Lines)
        freedFragments.Append(line->GetFragments());
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : otherSide.NewLines.DropCaps)
        freedFragments.Append(dropCap->GetFragments());
    RemoveIf(freedFragments, [](const Kst::CPtr<CWordFragment>& fragment) { return IsSeparatorFragment(*fragment); });

    // All indices date from before any change. So the words of the old lines are read first, then
    // everything old is deleted, and only then are the new elements appended.
    deleteAll(lines.Lines, oldLines);
    deleteAll(lines.EmptyKernels, unite(side.EmptyKernels, otherSide.EmptyKernels));
    deleteAll(lines.DropCaps, unite(side.DropCaps, otherSide.DropCaps));
    deleteAll(lines.Fragments, unite(side.FreeFragments, otherSide.FreeFragments));

    lines.Lines.Append(side.NewLines.Lines);
    lines.DropCaps.Append(side.NewLines.DropCaps);
    lines.Fragments.Append(side.NewLines.Fragments);
    lines.Fragments.Append(otherSide.NewLines.Fragments);
    lines.Fragments.Append(freedFragments);
    // Appending has put the new elements behind the old ones, so the order has to be restored.
    SortLinesByBaseLine(lines.Lines);
    SortRectObjectsByTop(lines.DropCaps);
    SortRectObjectsByTop(lines.Fragments);
}

}
