#pragma once

#include <array>
#include <vector>

namespace Folian {

// How the light falls on a page, told by the ink of its paper. On a photograph one side of the paper may be darker than the
// print on the other side; where the light is even, one threshold serves the whole page.
//
//     CPaperLight light(width, height, resolution);
//     light.AddRow(ink); // for each row of the gray image
//     light.Measure();
//     if (!light.IsEven())
//         light.GetThresholds(y, thresholds);
class CPaperLight {
public:
    CPaperLight(int width, int height, int resolution);

    void AddRow(const unsigned char* ink);
    void Measure(); // after the last row

    bool IsEven() const { return isEven; }
    // The least ink that is print, on the whole page. Only where the light is even.
    int GetThreshold() const { return threshold; }
    // For each pixel of a row the least ink that is print on the paper there. Only where the light is uneven.
    void GetThresholds(int y, std::vector<unsigned char>& thresholds) const;

private:
    const int width;
    const int tileSide;
    const int columnsCount;
    const int rowsCount;
    std::array<long long, 256> histogram = {};
    std::vector<std::array<int, 256>> rowOfTiles; // histograms
    int rowsInTiles = 0; // of pixels
    std::vector<int> tiles; // the ink of most of their ground; once measured, that of the paper
    std::vector<int> prints; // how much further the darkest pixels of a tile are from its ground than the lightest
    int threshold = 0;
    bool isEven = true;

    void finishRowOfTiles();
    std::vector<int> findPaper() const;
};

}
