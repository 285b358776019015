/*
 * Keeps extracted lines, drop caps and word fragments in order and consistent with each other.
 * What is removed from the page gives its words back, and fragments in use are filtered out of the
 * free ones.
 */
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/Extraction/EmptyKernels.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <RectObjects.h>

namespace Folian {

void SortExtractedLines(CExtractedLines& lines) {
    SortLinesByBaseLine(lines.Lines);
    SortRectObjectsByPosition(lines.DropCaps, true);
    lines.EmptyKernels.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    SortRectObjectsByPosition(lines.Fragments, true);
}

// Compares neighbours only, so the lines must already be sorted from top to bottom. Goes upwards,
// so that deletions leave the indexes still to be visited valid.
void RemoveNestedLines(
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& lines, Kst::CArray<Kst::CPtr<CWordFragment>>& freedFragments) {
    CEmptyKernels givenUp;
    for (int i = lines.Size() - 2; i >= 0; i--) {
        while (i + 1 < lines.Size()) {
            const CLineDocumentModelObject& line = *lines[i];
            const CLineDocumentModelObject& next = *lines[i + 1];
            // Proper neighbours: the next line begins and ends lower and has another base line.
            // Otherwise the one with less height goes; at equal height it is the upper one.
            if (line.GetTop() < next.GetTop() && line.GetBottom() < next.GetBottom() &&
                line.GetBaseLine() != next.GetBaseLine())
                break;
            const bool isNextLower = next.GetRect().Height() < line.GetRect().Height();
            const int removed = isNextLower ? i + 1 : i;
            for (const Kst::CPtr<CWordFragment>& fragment : lines[removed]->GetFragments()) {
                if (!IsSeparatorFragment(*fragment))
                    freedFragments.Add(fragment);
            }
            ReleaseLine(*lines[removed], lines[removed]->GetFragments(), givenUp);
            lines.DeleteAt(removed);
            // With line i gone, its successor has moved to i and is compared with the line above
            // next. If the lower one went, line i meets its new neighbour at once.
            if (!isNextLower)
                break;
        }
    }
}

void RemoveDropCap(Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps, int index) {
    // The fragments must be freed before the drop cap that lists them is deleted.
    for (const Kst::CPtr<CWordFragment>& fragment : dropCaps[index]->GetFragments())
        SetFragmentUsed(*fragment, false);
    dropCaps.DeleteAt(index);
}

void RemoveUsedFragments(Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) {
    int freeCount = 0;
    for (int i = 0; i < fragments.Size(); i++) {
        // Free fragments move forward in their order, and the used ones gather at the end, where
        // SetSize cuts them off.
        if (!IsFragmentUsed(*fragments[i]))
            std::swap(fragments[freeCount++], fragments[i]);
    }
    fragments.SetSize(freeCount);
}

}
