#pragma once

namespace Folian {

struct CExtractedLines;
struct CWhiteChannel;

// Tells whether the lines of a channel are two lines each, and which of them, when `left` and `right` are the lines on
// its two sides. The range is given by the indices of the joined lines, both included, and -1 otherwise.
bool DecideSplit(const CWhiteChannel& channel, const CExtractedLines& left, const CExtractedLines& right,
    int resolution, int& first, int& last);

}
