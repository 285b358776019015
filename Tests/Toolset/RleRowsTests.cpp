/*
 * Checks operations on rows of runs, each closed by an end mark. Random rows of pixels are
 * combined pixel by pixel, and toRow() turns the outcome into the runs that the operations must
 * produce. Further tests cover the last possible column, profiles over several rows and the
 * cropping of whole images.
 */
#include "Host/Image/ImageSupport.h"
#include "Support/Exceptions.h"
#include <RleRows.h>

#include <algorithm>
#include <gtest/gtest.h>
#include <random>

using namespace Folian;
using Image::CRleRun;
using Image::RleRowEnd;

namespace {

using CRow = std::vector<CRleRun>; // with its end
using CPixels = std::vector<bool>;

CRow toRow(const CPixels& pixels) {
    CRow row;
    for (int x = 0; x < static_cast<int>(pixels.size()); x++) {
        if (!pixels[x])
            continue;
        // A run ends one past its last pixel, so a pixel at that place extends it. Adjacent runs
        // are thus never left unjoined in the expected rows.
        if (!row.empty() && row.back().End == x)
            row.back().End++;
        else
            row.push_back({static_cast<short>(x), static_cast<short>(x + 1)});
    }
    row.push_back(RleRowEnd);
    return row;
}

template <class TOperation> CRow combine(TOperation operation, const CRow& a, const CRow& b) {
    // Reserves as many entries as both rows have together. The operation returns the end of what
    // it wrote, end mark included, and the row is cut to that.
    CRow out(a.size() + b.size());
    out.resize(operation(a.data(), b.data(), out.data()) - out.data());
    return out;
}

}

TEST(RleRows, CombineAsTheirPixelsDo) {
    // A fixed seed gives the same rows in every run of the test.
    std::mt19937 random(1);
    for (int pass = 0; pass < 500; pass++) {
        CPixels a(12), b(12), both(12), any(12), one(12);
        for (int x = 0; x < 12; x++) {
            a[x] = random() % 3 != 0;
            b[x] = random() % 2 != 0;
            both[x] = a[x] && b[x];
            any[x] = a[x] || b[x];
            one[x] = a[x] != b[x];
        }
        ASSERT_EQ(combine(IntersectRleRows, toRow(a), toRow(b)), toRow(both));
        ASSERT_EQ(combine(UniteRleRows, toRow(a), toRow(b)), toRow(any));
        ASSERT_EQ(combine(XorRleRows, toRow(a), toRow(b)), toRow(one));

        const int from = static_cast<int>(random() % 12);
        // Lies between from and 12, so the range may be empty.
        const int to = from + static_cast<int>(random() % (13 - from));
        const CRow row = toRow(a);
        const CPixels part(a.begin() + from, a.begin() + to);
        CRow cropped(row.size());
        // The shift by -from makes the cut part start at column 0, as it does in the expected row.
        cropped.resize(CropRleRows(row.data(), from, to, cropped.data(), -from, 1) - cropped.data());
        ASSERT_EQ(cropped, toRow(part));
        int runCount = 0;
        int blackLength = 0;
        SumRunsInRange(row.data(), from, to, runCount, blackLength, 1);
        // The end mark is not a run, hence the 1 taken off.
        ASSERT_EQ(runCount, static_cast<int>(toRow(part).size()) - 1);
        ASSERT_EQ(blackLength, std::count(part.begin(), part.end(), true));
        ASSERT_EQ(CalculateRunRowLength(row.data()), std::count(a.begin(), a.end(), true));
    }
}

TEST(RleRows, CombineUpToTheLastColumnOfTheWidestImage) {
    // 32767 is the largest value a short can hold, so a run cannot end further right.
    const CRow a = {{5, 32767}, RleRowEnd};
    const CRow empty = {RleRowEnd};
    const CRow last = {{32766, 32767}, RleRowEnd};
    EXPECT_EQ(combine(UniteRleRows, a, empty), a);
    EXPECT_EQ(combine(XorRleRows, empty, a), a);
    EXPECT_EQ(combine(IntersectRleRows, a, last), last);
    // Taking away the last column must move the end of the run back by one and leave no empty run
    // behind.
    EXPECT_EQ(combine(XorRleRows, a, last), (CRow{{5, 32766}, RleRowEnd}));
}

TEST(RleRows, ProfileTellsMarginsAndSmoothsNumbersOfRuns) {
    // Four rows with 1, 5, 1 and 0 runs. The last consists of its end mark alone.
    const CRow rows = {
        {2, 3}, RleRowEnd, {0, 1}, {2, 3}, {4, 5}, {6, 7}, {8, 10}, RleRowEnd, {4, 6}, RleRowEnd, RleRowEnd};
    Kst::CArray<CRleRowProfile> profile;
    const auto getRunCounts = [&] {
        std::vector<int> counts;
        for (const CRleRowProfile& row : profile)
            counts.push_back(row.RunCount);
        return counts;
    };
    CalculateRleRowsProfile(rows.data(), profile, 10, 2);
    EXPECT_EQ(getRunCounts(), (std::vector<int>{1, 5})); // two rows stay as they are
    EXPECT_EQ(profile[1].BlackLength, 6);
    CalculateRleRowsProfile(rows.data(), profile, 10, 3);
    // The 5 runs between two rows with a single run are smoothed down to 1.
    EXPECT_EQ(getRunCounts(), (std::vector<int>{1, 1, 1}));
    CalculateRleRowsProfile(rows.data(), profile, 10, 4);
    EXPECT_EQ(profile[2].LeftMargin, 4);
    // The run ends at 6 in a width of 10. A row without runs has the full width as both margins,
    // as the next lines show.
    EXPECT_EQ(profile[2].RightMargin, 4);
    EXPECT_EQ(profile[3].LeftMargin, 10);
    EXPECT_EQ(profile[3].RightMargin, 10);

    const CRow dip = {{0, 1}, {2, 3}, {4, 5}, RleRowEnd, {0, 1}, RleRowEnd, {0, 1}, {2, 3}, {4, 5}, RleRowEnd};
    CalculateRleRowsProfile(dip.data(), profile, 5, 3);
    // The old numbers are 3, 1 and 3. If the new 1 of the first row were already used, the middle
    // row would no longer lie between two rows of 3.
    EXPECT_EQ(getRunCounts(), (std::vector<int>{1, 3, 1})); // each against the old numbers of its neighbours
}

TEST(RleRows, CropImageData) {
    const Kst::CPtr<Image::IImage> image = ImageTest::CreateBWImage({"#.#.#", "##...", ".####"});
    const Kst::CPtr<const Image::CRLEImageData> data = ImageTest::GetServices()->GetRleImageData(*image);
    const Kst::CPtr<const Image::CRLEImageData> part = CropRleImageData(*data, {1, 1, 4, 3});
    EXPECT_EQ(part->Width, 3);
    EXPECT_EQ(part->Height, 2);
    // Columns are counted from the left edge of the cut, and each row keeps its own end mark,
    // which makes four entries for two runs.
    EXPECT_EQ(CRow(part->GetData(), part->GetData() + 4), (CRow{{0, 1}, RleRowEnd, {0, 3}, RleRowEnd}));
    // No width gives no data and no error, whereas reversed edges, as in the last check, are an
    // error.
    EXPECT_EQ(CropRleImageData(*data, {2, 1, 2, 3}), nullptr);
    EXPECT_TRUE(Support::IsInternalError([&] { CropRleImageData(*data, {0, 0, 6, 3}); }));
    EXPECT_TRUE(Support::IsInternalError([&] { CropRleImageData(*data, {3, 0, 2, 3}); }));
}
