#pragma once

#include <LineFragment.h>

namespace Folian {

// A word without letters, which may be all that a cell holds.
bool IsSignAlone(const CLineFragment& line, int textHeight);

// An entry has others beside it: a sign alone is a bracket of a listing, and one right before a text its bullet.
bool IsEntrySign(const CLineFragments& lines, int textHeight, const CSRect& sign, bool isRightToLeft);

// Signs may be low, or stand above the others: what counts is the line that they stand in.
void TakeHeightFromTextBeside(const CLineFragments& lines, int textHeight, CSRect& sign);

}
