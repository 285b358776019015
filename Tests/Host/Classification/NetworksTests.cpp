/*
 * Feeds small hand-drawn images to the networks, the image classifier and the map search, and
 * compares the results with values worked out by hand. Rows of text become a gray image, classify
 * runs a network on it, and readImage copies an output into vectors indexed by row, then column.
 * The networks come from the shared manager by group and name.
 */
#include "Support/Exceptions.h"

#include <Classification.h>
#include <CoordinatesConverters.h>
#include <gtest/gtest.h>
#include <Images.h>
#include <ImageServices.h>
#include <ObjectFactory.h>
#include <Region.h>

#include <string>
#include <vector>

namespace Folian {
namespace {

using CRows = std::vector<std::string>;

// '#' is black, a digit n a probability of n tenths.
Kst::CPtr<Image::IImage> createImage(const CRows& rows, int resolution = 72) {
    Kst::CPtr<Image::IImage> image;
    // The first row sets the width, so there must be at least one row and no row may be longer
    // than the first.
    Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")
        ->CreateGrayImage(image, static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), resolution, 4);
    const auto writer = Kst::InterfaceCast<Image::IGrayImageWriter>(image->GetWriter());
    for (int y = 0; y < static_cast<int>(rows.size()); y++) {
        unsigned char* const row = writer->GetRow(y);
        for (std::size_t x = 0; x < rows[y].size(); x++) {
            const char pixel = rows[y][x];
            // Integer division rounds down: '4' gives 102, exactly 0.4 of 255, but '5' gives 127,
            // a little under one half.
            row[x] = pixel == '#' ? 255 : pixel == '.' ? 0 : static_cast<unsigned char>((pixel - '0') * 255 / 10);
        }
        writer->ReleaseRow(y);
    }
    return image;
}

std::vector<std::vector<int>> readImage(const Image::IImage& image) {
    const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(image.GetReader());
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    std::vector<std::vector<int>> rows;
    for (int y = 0; y < info->GetHeight(); y++) {
        const unsigned char* const row = reader->GetRow(y);
        // The pixels are copied here, because the row pointer is not for use after ReleaseRow.
        rows.emplace_back(row, row + info->GetWidth());
        reader->ReleaseRow(y);
    }
    return rows;
}

Kst::CArray<Kst::CPtr<Image::IImage>> classify(const CImageToImageClassifier& network, const Image::IImage& image) {
    Kst::CArray<Kst::CPtr<Image::IImage>> outputs{nullptr};
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    network.Classify(image, {}, outputs, *converter, false);
    // One image is due for each output that the network describes; the tests pick them by
    // position.
    EXPECT_EQ(outputs.Size(), network.GetOutputDescriptions().Size());
    return outputs;
}

TEST(Networks, InkMapShowsWhereInkIs) {
    const auto network = CClassifiersManager::GetObject().GetImageToImageClassifier(u"LineItemsNet", u"FLNet");
    ASSERT_TRUE(network);
    EXPECT_EQ(network->GetTargets().Size(), 1);
    // Nine rows of ten pixels make one whole block of 8 by 8 and cut blocks at the right and the
    // bottom.
    CRows rows(9, std::string(10, '.'));
    rows[0] = "#...4.....";
    rows[8] = ".........#";
    const auto outputs = classify(*network, *createImage(rows));
    const auto map = readImage(*outputs[0]);
    // A pixel of the map holds its block's share of ink times 1020, which is 4 * 255. One black
    // pixel in 64 gives 15. The '4' adds nothing, or the value would be 1428 / 64 = 22.
    EXPECT_EQ(map[0][0], 1020 / 64);
    EXPECT_EQ(map[7][7], 1020 / 64);
    EXPECT_EQ(map[0][8], 0);
    EXPECT_EQ(map[8][7], 0);
    // The corner block has only 2 pixels, one of them black: 1020 / 2 is 510, held down to 255.
    EXPECT_EQ(map[8][8], 255) << "half of the pixels are much ink";
}

TEST(Networks, BlankBandsRunBetweenTheContents) {
    const auto network = CClassifiersManager::GetObject().GetImageToImageClassifier(u"SPLERGE", u"SplitModel");
    ASSERT_TRUE(network);
    const CRows rows = {
        "..............",
        ".##....#..##..", // a rule between the second and the third word
        ".##....#..##..",
        "#############.", // a rule between the rows
        ".#.....#......",
        ".......#......",
        ".#.....#...#..",
        ".......#......",
    };
    const auto outputs = classify(*network, *createImage(rows));
    const auto horz = readImage(*outputs[0]);
    const auto vert = readImage(*outputs[1]);
    // Row 3 holds only the long rule and row 5 only the upright one, and rules do not count as
    // contents. Row 7 looks like row 5 but lies at the edge.
    const std::string horzBands = "00010100"; // the blank rows at the edges are no bands
    // Columns 3 to 9 are one band, which the rule in column 7 does not break.
    const std::string vertBands = "00011111110000";
    for (int y = 0; y < 8; y++) {
        for (int x = 0; x < 14; x++) {
            EXPECT_EQ(horz[y][x], horzBands[y] == '1' ? 255 : 0) << x << ", " << y;
            EXPECT_EQ(vert[y][x], vertBands[x] == '1' ? 255 : 0) << x << ", " << y;
        }
    }
    // The third and fourth outputs repeat the first two.
    EXPECT_EQ(readImage(*outputs[2]), horz);
    EXPECT_EQ(readImage(*outputs[3]), vert);
    // At twice the resolution the bands are only half as thick.
    const auto thinner = classify(*network, *createImage(rows, 144));
    // The row band now counts as half a pixel at 72 and the column band as 3.5 instead of 7, too
    // little for either.
    EXPECT_EQ(readImage(*thinner[0])[3][0], 0);
    EXPECT_EQ(readImage(*thinner[1])[0][5], 0);
}

TEST(Networks, TakeImagesOfEveryFormat) {
    Kst::CPtr<Image::IImage> image;
    Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")->CreateBWImage(image, 8, 8, 300);
    const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(image->GetWriter());
    Image::CRleRun* const run = writer->GetRowBuffer(0);
    *run = {0, 4};
    // The second argument is the end of the runs, so the row has just this one.
    writer->CommitRow(0, run + 1);
    writer->ReleaseRow(0);
    const auto network = CClassifiersManager::GetObject().GetImageToImageClassifier(u"LineItemsNet", u"FLNet");
    // Four black pixels of 64 give 4080 / 64 = 63, on the same scale as for a gray image.
    EXPECT_EQ(readImage(*classify(*network, *image)[0])[7][7], 1020 * 4 / 64);
}

TEST(ImageClassifier, EstimatesOneProbabilityForEverySample) {
    const auto classifier =
        CClassifiersManager::GetObject().GetRleImageClassifier(u"BlackLines", u"BusinessDocumentClassifier");
    const Kst::CPtr<Image::IImage> image = createImage({"#"});
    Kst::CArray<CQuality> probabilities{5};
    // The samples have one and two images, yet each gets a single result.
    classifier->EstimateProbabilityForBatch({{image}, {image, image}}, 0, probabilities);
    ASSERT_EQ(probabilities.Size(), 2);
    EXPECT_EQ(probabilities[1], CQuality::WorstQuality);
    // A sample without images and a negative target are errors of the caller, not poor results.
    EXPECT_TRUE(Support::IsInternalError([&] { classifier->EstimateProbabilityForBatch({{}}, 0, probabilities); }));
    EXPECT_TRUE(Support::IsInternalError([&] { classifier->EstimateProbability(*image, -1); }));
}

TEST(LocateObjectsOnMap, FindsConnectedProbablePixels) {
    const Kst::CPtr<Image::IImage> map = createImage({
        "..55..4444",
        "..55......",
        "55........",
        "55......5.",
        "........55",
    });
    // Gives rectangle and area in the order of the regions, so the comparisons check that order
    // too.
    const auto locate = [&map](const CObjectsLocationParams& params) {
        Kst::CArray<Kst::CPtr<Image::IRegion>> regions{nullptr};
        LocateObjectsOnMap(*map, params, regions);
        std::vector<std::pair<Kst::CRect, int>> found;
        for (const auto& region : regions)
            found.emplace_back(region->GetBoundingRect(), static_cast<int>(region->GetArea()));
        return found;
    };
    using CFound = std::vector<std::pair<Kst::CRect, int>>;
    // The parameters are the least probability, the least side of the bounding rectangle, and
    // whether pixels that touch only at a corner are joined. A '5' is about 0.498 and passes 0.45;
    // a '4' does not. Right and bottom are exclusive.
    EXPECT_EQ(locate({0.45, 2, true}), (CFound{{{0, 0, 4, 4}, 8}, {{8, 3, 10, 5}, 3}}));
    EXPECT_EQ(locate({0.45, 2, false}), (CFound{{{2, 0, 4, 2}, 4}, {{0, 2, 2, 4}, 4}, {{8, 3, 10, 5}, 3}}));
    // The bound itself passes, since a '4' is exactly 102 / 255.
    EXPECT_EQ(locate({0.4, 1, true}), (CFound{{{0, 0, 4, 4}, 8}, {{6, 0, 10, 1}, 4}, {{8, 3, 10, 5}, 3}}));
    // The strip has 4 pixels but is only 1 high, so it goes: the bound is on the sides and not on
    // the area.
    EXPECT_EQ(locate({0.4, 3, true}), (CFound{{{0, 0, 4, 4}, 8}}));
    EXPECT_EQ(locate({0.6, 1, true}), CFound());
}

}
}
