#pragma once

#include "Finders/Separators/SeparatorsFrame.h"

namespace Folian {

class CSeparatorsFramesContext;

// The frames of each type among the separators of an area. They are appended.

// Two rules that begin and end at nearly the same rows, with text above or below them. The tolerance for the ends is in
// text heights.
constexpr int WideEndTolerance = 2;
constexpr int NarrowEndTolerance = 1;
void FindSimpleFrames(const CSeparatorsFramesContext& context, Kst::CArray<CSimpleSeparatorsFrame>& frames);
bool AreSidesOfFrame(
    const CSeparatorsFramesContext& context, const CSeparatorVariant& a, const CSeparatorVariant& b, int endTolerance);

// Made of simple frames.
void FindExtendedFrames(const CSeparatorsFramesContext& context,
    const Kst::CArray<CSimpleSeparatorsFrame>& simpleFrames, Kst::CPointerArray<CSeparatorsFrame>& frames);

void FindShiftedFrames(const CSeparatorsFramesContext& context, Kst::CPointerArray<CSeparatorsFrame>& frames);
void FindZigzagFrames(const CSeparatorsFramesContext& context, Kst::CPointerArray<CSeparatorsFrame>& frames);

// At most one for each corner, and only where separators reach all four sides of the area.
void FindCornerFrames(const CSeparatorsFramesContext& context, Kst::CPointerArray<CSeparatorsFrame>& frames);

}
