#pragma once

#include "Objects/Tables/SplitPointTools.h"

namespace Folian {

// Which kinds of parts two cuts must have to be the same one.
enum TSplitPointKindsMode { SKM_Any, SKM_Equal, SKM_Common };

// Joins cuts that were found several times, a little apart: drawn ones with each other, white ones with each other, then
// white ones with drawn ones. A white cut that could go with two drawn ones is dropped. Text between two cuts keeps them
// apart when the lines are given. Afterwards the horizontal cuts come first, each direction by position.
void MergeCloseSplitPoints(
    CSplitPoints& splitPoints, int tolerance, TSplitPointKindsMode kindsMode, const CLineFragments* lines = nullptr);
// A quarter of the text height apart, whatever the kinds.
void MergeCloseSplitPoints(CSplitPoints& splitPoints, int textHeight);

}
