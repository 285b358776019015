#pragma once

#include <ObjectsExtraction.h>
#include <Rect.h>

#include <algorithm>

namespace Folian {

// Words of this quality are surely text.
constexpr int MinTextQuality = 512;

// A word seen along its text: vertical words have x and y exchanged. The body is the kernel or, without one, the
// whole height.
struct CTextBox {
    int Left;
    int Top;
    int Right;
    int Bottom;
    int BodyTop;
    int BodyBottom;
    bool HasKernel;

    explicit CTextBox(const CWordFragment& word);

    int Width() const { return Right - Left; }
    int Height() const { return Bottom - Top; }
    int BodyHeight() const { return BodyBottom - BodyTop; }
};

// Punctuation and the like, whose height tells nothing.
inline bool IsSmall(const CTextBox& box, int textHeight) {
    return 2 * box.Height() < textHeight;
}

// Whether something is too large to be a letter.
inline bool IsLarge(const CSRect& rect, int textHeight) {
    return std::min(rect.Width(), rect.Height()) >= textHeight ||
        std::max(rect.Width(), rect.Height()) >= 3 * textHeight;
}

// Whether two words stand in one row: of the lower one at least half is beside the other.
bool AreInOneRow(const CTextBox& a, const CTextBox& b, int textHeight);

// The measures of IObjectsExtractionSession.
int MeasureTextHeight(const CWords& words);
int MeasureVerticalTextHeight(const CWords& words);
int MeasureLineGap(const CWords& words, int textHeight);
int MeasureWordGap(const CWords& words, const CAreas& separators, int textHeight);

// The first height at which the words of at most that height reach half of all widths; -1 without words.
struct CHeightAndWidth {
    int Height;
    int Width;
};
int CalculateTypicalHeight(const Kst::CArray<CHeightAndWidth>& words);

// Words that are surely text or, when there are none, all that may be.
void GetUsableWords(const CWords& words, CWords& usableWords);

}
