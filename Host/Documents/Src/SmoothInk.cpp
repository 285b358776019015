#include "SmoothInk.h"
#include <algorithm>
#include <cstdlib>
#include <Image.h>

namespace Folian {

namespace {

constexpr int SquareSize = 9;
constexpr int LineLength = 15;
constexpr int Reach = LineLength / 2; // to either side of the pixel

// Beyond its edge an image goes on as in a mirror. So a grain at the edge stays a single one.
int mirror(int place, int count) {
    return std::clamp(place < count ? std::abs(place) : 2 * (count - 1) - place, 0, count - 1);
}

}

CSmoothInk::CSmoothInk(Image::IGrayImageReader& reader, int width, int height)
    : reader(reader),
      width(width),
      height(height),
      columnSums(width),
      squareSums(width + 2),
      paddedRow(width + 2 * Reach),
      smoothRow(width) {
    for (int row = -Reach - 1; row < Reach; row++) {
        useRow(row, [this](const unsigned char* ink) {
            for (int x = 0; x < this->width; x++)
                columnSums[x] += ink[x];
        });
    }
}

template <class TUse> void CSmoothInk::useRow(int row, TUse use) const {
    const int mirrored = mirror(row, height);
    use(reader.GetRow(mirrored));
    reader.ReleaseRow(mirrored);
}

const unsigned char* CSmoothInk::ReadNextRow() {
    useRow(y + Reach, [this](const unsigned char* next) {
        useRow(y - Reach - 1, [this, next](const unsigned char* passed) {
            for (int x = 0; x < width; x++)
                columnSums[x] += next[x] - passed[x];
        });
    });
    std::ranges::fill(squareSums, 0);
    for (int row = y - 1; row <= y + 1; row++) {
        useRow(row, [this](const unsigned char* ink) {
            for (int x = 0; x < width; x++)
                squareSums[x + 1] += ink[x];
        });
    }
    squareSums.front() = squareSums[1 + mirror(-1, width)];
    squareSums.back() = squareSums[1 + mirror(width, width)];
    useRow(y, [this](const unsigned char* ink) {
        std::copy_n(ink, width, paddedRow.begin() + Reach);
        for (int x = 1; x <= Reach; x++) {
            paddedRow[Reach - x] = ink[mirror(-x, width)];
            paddedRow[Reach + width - 1 + x] = ink[mirror(width - 1 + x, width)];
        }
    });
    int rowSum = 0;
    for (int x = 0; x < LineLength - 1; x++)
        rowSum += paddedRow[x];
    for (int x = 0; x < width; x++) {
        rowSum += paddedRow[x + LineLength - 1];
        const int line = std::min<int>(std::max<int>(rowSum, columnSums[x]) / LineLength, paddedRow[x + Reach]);
        const int square = (squareSums[x] + squareSums[x + 1] + squareSums[x + 2]) / SquareSize;
        smoothRow[x] = static_cast<unsigned char>(std::max(line, square));
        rowSum -= paddedRow[x];
    }
    y++;
    return smoothRow.data();
}

}
