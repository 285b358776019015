/*
 * Collects the separators of an area and turns them into frames of a single type. AddSeparator
 * fills the context, and BuildFrames then asks the searches for one type after the other until one
 * of them yields frames. The searches may return frames that compete for the same place, so
 * findFrames thins out their results in a way that depends on the type. All separators have to be
 * added before BuildFrames, which does not change the builder and can be called again.
 */
#include "Finders/Separators/SeparatorsFramesBuilder.h"
#include "Finders/Separators/SeparatorsFramesSearch.h"
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Bounds the work, since the searches compare rules in pairs and for a zigzag even in threes.
constexpr int MaxSeparatorsCount = 250; // of one orientation

using CFrames = Kst::CPointerArray<CSeparatorsFrame>;

// Leaves only the largest one of frames with common columns.
void removeFramesInSameColumns(CFrames& frames) {
    // After a removal the next frame has moved to index i, so i stays. The inner loop runs
    // backwards so that deleting at j leaves the indices still to come unchanged.
    for (int i = 0; i < frames.Size();) {
        bool isRemoved = false;
        for (int j = frames.Size() - 1; j > i && !isRemoved; j--) {
            if (!OverlapHorizontally(frames[i]->GetRect(), frames[j]->GetRect()))
                continue;
            // With equal areas the earlier frame goes.
            isRemoved = frames[i]->GetRect().Area() <= frames[j]->GetRect().Area();
            frames.DeleteAt(isRemoved ? i : j);
        }
        if (!isRemoved)
            i++;
    }
}

// Removes frames without rows above and below their inner part: there is nothing that these divide.
void removeFramesAtEnds(const CSRect& areaRect, CFrames& frames) {
    for (int i = frames.Size() - 1; i >= 0; i--) {
        const CShortInterval& rows = frames[i]->GetInnerRows();
        if (rows.Begin <= areaRect.Top || rows.End >= areaRect.Bottom)
            frames.DeleteAt(i);
    }
}

void removeNestedFrames(CFrames& frames) {
    for (int i = 0; i < frames.Size();) {
        bool isRemoved = false;
        // Of two equal rectangles the earlier frame stays. Once frame i is deleted the loop must
        // end, because index i then means another frame.
        for (int j = frames.Size() - 1; j > i && !isRemoved; j--) {
            const CSRect& rect = frames[i]->GetRect();
            const CSRect& otherRect = frames[j]->GetRect();
            if (rect.IncludesRect(otherRect)) {
                frames.DeleteAt(j);
            } else if (otherRect.IncludesRect(rect)) {
                frames.DeleteAt(i);
                isRemoved = true;
            }
        }
        if (!isRemoved)
            i++;
    }
}

// Overlapping frames go in pairs, whichever is larger. They are only marked at first, so that the
// indices of the marks still match the frames.
void removeOverlappingFrames(CFrames& frames) {
    Kst::CArray<bool> marks;
    marks.SetSize(frames.Size());
    for (int i = 0; i < frames.Size(); i++) {
        if (marks[i])
            continue;
        for (int j = 0; j < frames.Size(); j++) {
            if (j != i && !marks[j] && frames[i]->GetRect().Intersects(frames[j]->GetRect()))
                marks[i] = marks[j] = true;
        }
    }
    for (int i = frames.Size() - 1; i >= 0; i--) {
        if (marks[i])
            frames.DeleteAt(i);
    }
}

}

CSeparatorsFramesBuilder::CSeparatorsFramesBuilder(
    const Image::IRegion* region, const CWordFragments& words, int textHeight, unsigned allowedTypes)
    : region(region), allowedTypes(allowedTypes), context(CSRect(region->GetBoundingRect()), words, textHeight) {
}

CSeparatorsFramesBuilder::~CSeparatorsFramesBuilder() = default;

void CSeparatorsFramesBuilder::AddSeparator(const CSeparatorVariant& separator) {
    const CSRect& rect = separator.GetRect();
    // A rectangle with an area of 300 needs at least 150 pixels of the region.
    if (rect.IsEmpty() || !rect.Intersects(context.AreaRect) || 2 * region->GetPixelCountInRect(rect) < rect.Area())
        return;
    (separator.IsVertical() ? context.VertSeparators : context.HorzSeparators).Add(separator);
}

int CSeparatorsFramesBuilder::BuildFrames(Kst::CPointerArray<CSeparatorsFrame>& frames) const {
    frames.DeleteAll();
    if (context.HorzSeparators.Size() > MaxSeparatorsCount || context.VertSeparators.Size() > MaxSeparatorsCount)
        return -1;
    // Needed even if simple frames are not allowed, because the extended ones are built upon them.
    Kst::CArray<CSimpleSeparatorsFrame> simpleFrames;
    FindSimpleFrames(context, simpleFrames);
    // The list is still empty whenever a type gets its turn, so the filters in findFrames see
    // frames of that type only. A set of 16 lets just type 4 through, the corners.
    for (const TSeparatorsFrameType type : {SFT_Extended, SFT_Shifted, SFT_Zigzag, SFT_Corner, SFT_Simple}) {
        if ((allowedTypes >> type & 1) != 0)
            findFrames(type, simpleFrames, frames);
        if (!frames.IsEmpty())
            return type;
    }
    return -1;
}

void CSeparatorsFramesBuilder::findFrames(TSeparatorsFrameType type,
    const Kst::CArray<CSimpleSeparatorsFrame>& simpleFrames, Kst::CPointerArray<CSeparatorsFrame>& frames) const {
    if (type == SFT_Corner) {
        FindCornerFrames(context, frames);
        return;
    }
    if (type == SFT_Simple) {
        for (const CSimpleSeparatorsFrame& frame : simpleFrames) {
            // FindSimpleFrames paired the sides with WideEndTolerance. A pair that fails the test
            // here can still have been the base of an extended frame.
            if (AreSidesOfFrame(context, frame.GetLeftSeparator(), frame.GetRightSeparator(), NarrowEndTolerance))
                frames.Add(new CSimpleSeparatorsFrame(frame));
        }
        // Nested frames must go first. They also intersect, so the other order would drop the
        // outer frame together with the inner one.
        removeNestedFrames(frames);
        removeOverlappingFrames(frames);
        return;
    }
    if (type == SFT_Extended)
        FindExtendedFrames(context, simpleFrames, frames);
    else if (type == SFT_Shifted)
        FindShiftedFrames(context, frames);
    else
        FindZigzagFrames(context, frames);
    removeFramesInSameColumns(frames);
    removeFramesAtEnds(context.AreaRect, frames);
}

}
