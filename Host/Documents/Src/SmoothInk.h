#pragma once

#include <vector>

namespace Image {
class IGrayImageReader;
}

namespace Folian {

// The ink of a gray image without its grain. Each pixel gets the mean of itself and the eight around it. Rules and strokes
// that are thinner than that keep their ink as far as the pixels before and after in the row or the column have it.
//
//     CSmoothInk smoothInk(reader, width, height);
//     for (int y = 0; y < height; y++)
//         use(smoothInk.ReadNextRow());
class CSmoothInk {
public:
    CSmoothInk(Image::IGrayImageReader& reader, int width, int height);

    const unsigned char* ReadNextRow(); // valid until the next one is read

private:
    Image::IGrayImageReader& reader;
    const int width;
    const int height;
    int y = 0; // of the next row
    std::vector<unsigned short> columnSums; // of the rows around it
    std::vector<unsigned short> squareSums; // of three rows, for each column
    std::vector<unsigned char> paddedRow;
    std::vector<unsigned char> smoothRow;

    template <class TUse> void useRow(int row, TUse use) const;
};

}
