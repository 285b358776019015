#pragma once

#include <Array.h>
#include <climits>
#include <Rect.h>
#include <RleData.h>

namespace Folian {

// Operations on the run rows of black-and-white images and regions. They read `rowCount` rows that follow each other.
// Those that write rows put them into a buffer that must be large enough, and answer the position behind them.

constexpr bool IsRleRowEnd(const Image::CRleRun& run) {
    return run.Start == Image::RleRowEnd.Start;
}

// Passes the runs of a row that end before the column. The one that is answered may still be the last of them.
inline const Image::CRleRun* SkipRunsBefore(const Image::CRleRun* row, int x) {
    if (IsRleRowEnd(*row))
        return row;
    x = x < Image::RleRowEnd.Start ? x : Image::RleRowEnd.Start - 1;
    while (row[1].Start <= x)
        row++;
    return row;
}

// The number of pairs in a row with every other pixel black, its end included.
constexpr int GetLargestRleRowSize(int width) {
    return (width + 3) / 2;
}

// Walks the places where a row changes its colour:
//
//     for (CRleRowEdges edges(row); !edges.IsAtEnd(); edges.Pass(edges.GetX())) ...
class CRleRowEdges {
public:
    explicit CRleRowEdges(const Image::CRleRun* row) : run(row) {}

    bool IsAtEnd() const { return !isInRun && IsRleRowEnd(*run); }
    bool IsInRun() const { return isInRun; } // whether the pixels before the next edge are black
    int GetX() const { return isInRun ? run->End : IsRleRowEnd(*run) ? INT_MAX : run->Start; } // of the next edge
    void Pass(int x) { // steps over the next edge if it is at x
        if (GetX() == x) {
            run += isInRun;
            isInRun = !isInRun;
        }
    }

private:
    const Image::CRleRun* run;
    bool isInRun = false;
};

int CalculateRunRowLength(const Image::CRleRun* row); // the number of its black pixels

Image::CRleRun* CopyRleRows(const Image::CRleRun* rows, Image::CRleRun* out, int rowCount);

// These combine one row with another. Runs of the result that would touch become one.
Image::CRleRun* IntersectRleRows(const Image::CRleRun* a, const Image::CRleRun* b, Image::CRleRun* out);
Image::CRleRun* UniteRleRows(const Image::CRleRun* a, const Image::CRleRun* b, Image::CRleRun* out);
Image::CRleRun* XorRleRows(const Image::CRleRun* a, const Image::CRleRun* b, Image::CRleRun* out);

// Copies what lies in the columns [from, to), moved by `shift`.
Image::CRleRun* CropRleRows(const Image::CRleRun* rows, int from, int to, Image::CRleRun* out, int shift, int rowCount);

struct CRleRowProfile {
    int RightMargin; // white pixels behind the last run; the width for an empty row
    int LeftMargin;
    int RunCount;
    int BlackLength;
};

// One profile for each row. From three rows on, a number of runs above or below both neighbours' is brought to the
// nearer one of them; above the first row and below the last one it counts as 0.
void CalculateRleRowsProfile(const Image::CRleRun* rows, Kst::CArray<CRleRowProfile>& profile, int width, int rowCount);

// The runs with pixels in the columns [from, to), and the number of these pixels.
void SumRunsInRange(const Image::CRleRun* rows, int from, int to, int& runCount, int& blackLength, int rowCount);
int SumBlackInRange(const Image::CRleRun* rows, int rowCount, int from, int to);

// A part of an image; null for an empty rectangle.
Kst::CPtr<const Image::CRLEImageData> CropRleImageData(const Image::CRLEImageData& image, const Kst::CRect& rect);

}
