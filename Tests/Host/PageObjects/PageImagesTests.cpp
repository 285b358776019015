/*
 * Checks that page images can be redrawn from chosen components, and that probability images
 * measure, binarize and convert between page and pixel coordinates. Pages are drawn as text:
 * CDrawnImage turns the rows into a bitmap and, run by run, into matching component data, and draw
 * turns an image back into rows, so expected results read as pictures. The probability tests start
 * from a tiny gray image with known bytes, whose converter lets one pixel cover 10 by 10 page
 * units. Rectangles include their left and top edges and exclude the right and bottom ones.
 */
#include <gtest/gtest.h>
#include <Image.h>
#include <ObjectFactory.h>
#include <PageObjects.h>

#include <string>
#include <vector>

namespace Folian {
namespace {

using CRows = std::vector<std::string>;

Kst::CPtr<Image::IImageServices> getServices() {
    return Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices");
}

// Every letter stands for the component of that name.
class CDrawnImage {
public:
    CRasterComponents Components;
    Kst::CPtr<CExtendedRleImage> Result;

    // There must be at least one row, and the rows should be equally long, since the first one
    // sets the width of the bitmap.
    explicit CDrawnImage(const CRows& rows) {
        Kst::CPtr<Image::IImage> image;
        getServices()->CreateBWImage(image, static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 300);
        const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(image->GetWriter());
        const Kst::CPtr<CExtendedRleImageData> data = new CExtendedRleImageData;
        for (short y = 0; y < static_cast<short>(rows.size()); y++) {
            Image::CRleRun* run = writer->GetRowBuffer(y);
            const std::string& row = rows[y];
            for (std::size_t begin = 0, end; begin < row.size(); begin = end) {
                // A run that reaches the end of the row finds no other character, so npos is cut
                // to the row size. In "aa.bb..a" the runs are 0 to 2, 3 to 5 and 7 to 8.
                end = std::min(row.find_first_not_of(row[begin], begin), row.size());
                if (row[begin] == '.')
                    continue;
                *run++ = {short(begin), short(end)};
                data->AddRun(getComponent(row[begin], {short(begin), y, short(end), short(y + 1)}));
            }
            // A line is ended even when it is blank, which keeps line y of the data level with row
            // y of the bitmap.
            data->EndLine();
            writer->CommitRow(y, run);
            writer->ReleaseRow(y);
        }
        Result = new CExtendedRleImage(image.Ptr(), data.Ptr());
    }

private:
    std::string names;

    // The position of a letter in names is also its index in Components, so components are
    // numbered by first appearance. The rectangle grows with each run of the letter.
    CRasterComponent* getComponent(char name, const CSRect& run) {
        if (names.find(name) == std::string::npos) {
            names += name;
            Components.AppendObject(new CRasterComponent);
        }
        CRasterComponent* component = Components[static_cast<int>(names.find(name))];
        CSRect rect = component->GetRect();
        rect.UnionRect(run);
        component->SetRect(rect);
        return component;
    }
};

CRows draw(const Image::IImage* image) {
    CRows rows;
    const auto reader = Kst::InterfaceCast<Image::IRLEImageReader>(image->GetReader());
    for (int y = 0; y < image->GetImageInfo()->GetHeight(); y++) {
        rows.emplace_back(image->GetImageInfo()->GetWidth(), '.');
        for (const Image::CRleRun* run = reader->GetRow(y); *run != Image::RleRowEnd; run++)
            for (int x = run->Start; x < run->End; x++)
                rows.back()[x] = '#';
    }
    return rows;
}

TEST(ExtendedRleImage, ShowsChosenComponents) {
    const CDrawnImage page({
        "aa.bb..a",
        "a..b.c.a",
        "aaaaaaaa",
        "..dd....",
    });
    ASSERT_EQ(page.Components.Size(), 4);
    const auto show = [&](const CSRect& rect, std::initializer_list<int> components) {
        Kst::CArray<CRasterComponent*> list;
        for (const int index : components)
            list.Add(page.Components[index]);
        return draw(page.Result->CreateImage(rect, list).Ptr());
    };
    EXPECT_EQ(show({0, 0, 8, 4}, {0}), (CRows{"##.....#", "#......#", "########", "........"}));
    // The rectangle is clipped to the page, so -5 becomes 0 and the result is 5 by 2, with column
    // 1 of the page as its column 0.
    EXPECT_EQ(show({1, -5, 6, 2}, {0, 1, 2}), (CRows{"#.##.", "..#.#"}));
    // Component 3 has no run in row 0, and an empty list chooses nothing: both give a blank image,
    // while a rectangle wholly off the page gives none.
    EXPECT_EQ(show({0, 0, 3, 1}, {3}), (CRows{"..."}));
    EXPECT_EQ(show({0, 0, 3, 1}, {}), (CRows{"..."}));
    EXPECT_EQ(draw(page.Result->CreateImage({0, 0, 8, 4}, page.Components).Ptr()), draw(page.Result->GetImage()));
    EXPECT_FALSE(page.Result->CreateImage({8, 0, 20, 4}, page.Components));

    EXPECT_EQ(page.Result->GetData()->GetLine(1)[1].Component, page.Components[1]);
    for (const auto& [y, end] : {std::pair(0, 3), std::pair(-1, 0), std::pair(4, 0)})
        EXPECT_EQ(page.Result->GetData()->GetLine(y)[end].Component, nullptr);
}

// A probability image of 4 by 2 pixels for a page of 40 by 20.
Kst::CPtr<CProbabilityImage> makeProbabilities(std::vector<unsigned char> values, bool isScaled = true) {
    Kst::CPtr<Image::IImage> image;
    getServices()->CreateGrayImage(image, 4, 2, 30, 4);
    const auto writer = Kst::InterfaceCast<Image::IGrayImageWriter>(image->GetWriter());
    for (int y = 0; y < 2; y++) {
        // Each row takes 4 bytes, so values must hold at least 8.
        std::copy_n(values.data() + y * 4, 4, writer->GetRow(y));
        writer->ReleaseRow(y);
    }
    if (!isScaled)
        return new CProbabilityImage(image.Ptr(), nullptr);
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    const auto creator = Kst::CreateObject<Image::ICoordinatesConvertersCreator>(u"Image.CoordinatesConvertersCreator");
    converter->AddConverter(creator->CreateScaleConverter({40, 20}, {4, 2}).Ptr());
    return new CProbabilityImage(image.Ptr(), converter.Ptr());
}

Kst::CPtr<Image::IRegion> makeRegion(std::initializer_list<Kst::CRect> rects) {
    Kst::CPtr<Image::IRegion> region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    for (const Kst::CRect& rect : rects)
        region->UniteRect(rect);
    return region;
}

std::vector<int> buildHistogram(const CProbabilityImage& image, const Image::IRegion& region, bool isByRows) {
    Kst::CArray<int> histogram;
    // The stale 77 shows that the call replaces what the array held instead of adding to it.
    histogram.Add(77);
    image.BuildProbabilityHistogram(region, 128, isByRows, histogram);
    return std::vector<int>(histogram.begin(), histogram.end());
}

TEST(ProbabilityImage, MeasuresInItsOwnCoordinates) {
    const Kst::CPtr<CProbabilityImage> image = makeProbabilities({0, 51, 102, 255, 255, 255, 0, 0});
    EXPECT_DOUBLE_EQ(image->GetPixelValue(1, 0), 0.2);
    // A point outside takes the nearest edge pixel: (9, -4) reads (3, 0), whose byte 255 stands
    // for 1.
    EXPECT_DOUBLE_EQ(image->GetPixelValue(9, -4), 1.0);
    EXPECT_DOUBLE_EQ(image->CalculateMeanPixelValue(Kst::CRect{1, 0, 3, 1}), 0.3);
    // Only the part inside the image counts: row 1 holds 255, 255, 0, 0, which makes 0.5. With no
    // pixel left the mean is 0.
    EXPECT_DOUBLE_EQ(image->CalculateMeanPixelValue(Kst::CRect{-5, 1, 4, 9}), 0.5);
    EXPECT_DOUBLE_EQ(image->CalculateMeanPixelValue(Kst::CRect{5, 0, 9, 1}), 0.0);
    EXPECT_DOUBLE_EQ(image->CalculateMeanPixelValue(*makeRegion({{1, 0, 2, 1}, {3, 0, 9, 1}, {0, 1, 1, 5}})), 2.2 / 3);
    EXPECT_DOUBLE_EQ(image->CalculateMeanPixelValue(*makeRegion({})), 0.0);

    const Kst::CPtr<CProbabilityImage> table = makeProbabilities({51, 51, 51, 51, 0, 0, 0, 0});
    const double background =
        CProbabilityImage::CalculateMeanBackgroundPixelValue(*makeRegion({{0, 0, 4, 1}}), *image, *table, *table);
    // Background is what the three probabilities leave of 1, but not less than 0. The tables take
    // 0.2 each, so pixels of 0, 0.2, 0.4 and 1 leave 0.6, 0.4, 0.2 and 0.
    EXPECT_DOUBLE_EQ(background, (0.6 + 0.4 + 0.2) / 4);
}

TEST(ProbabilityImage, BinarizesOnThePage) {
    const Kst::CPtr<CProbabilityImage> image = makeProbabilities({0, 127, 128, 255, 200, 0, 0, 0});
    // The threshold itself counts as set: 128 passes and 127 does not.
    EXPECT_TRUE(image->Binarize(128, nullptr)->Equals(*makeRegion({{20, 0, 40, 10}, {0, 10, 10, 20}})));
    EXPECT_TRUE(image->Binarize(256, nullptr)->IsEmpty());
    const Kst::CPtr<Image::IRegion> region = makeRegion({{5, 5, 25, 12}});
    EXPECT_TRUE(image->Binarize(128, region.Ptr())->Equals(*makeRegion({{20, 5, 25, 10}, {5, 10, 10, 12}})));
    // By rows there is one count for each of the 7 rows from 5 to 11. By columns there are 20,
    // from 5 to 24, and the ten between the two rectangles stay 0.
    EXPECT_EQ(buildHistogram(*image, *region, true), (std::vector<int>{5, 5, 5, 5, 5, 5, 5}));
    EXPECT_EQ(buildHistogram(*image, *region, false),
        (std::vector<int>{2, 2, 2, 2, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 5, 5, 5, 5, 5}));
    EXPECT_TRUE(buildHistogram(*image, *makeRegion({}), true).empty());
}

TEST(ProbabilityImage, ConvertsBetweenPageAndImage) {
    const Kst::CPtr<CProbabilityImage> image = makeProbabilities(std::vector<unsigned char>(8));
    Kst::CRect rect = {9, 0, 55, 11};
    image->ConvertFromExtractedObjectsToProbImage(rect);
    // Edges are rounded outwards, so 9 to 55 becomes 0 to 6 and 11 becomes 2. The flag in the next
    // call also clips to the image, which is 4 wide.
    EXPECT_EQ(rect, (Kst::CRect{0, 0, 6, 2}));
    rect = {9, 0, 55, 11};
    image->ConvertFromExtractedObjectsToProbImage(rect, true);
    EXPECT_EQ(rect, (Kst::CRect{0, 0, 4, 2}));
    const Kst::CPtr<Image::IRegion> region = makeRegion({{1, 1, 7, 2}});
    image->ConvertFromProbImageToExtractedObjects(*region, true);
    EXPECT_TRUE(region->Equals(*makeRegion({{10, 10, 40, 20}})));

    // Two converters made apart with the same scale count as equal; an image without a converter
    // differs from both.
    EXPECT_TRUE(image->HasSameCoordinates(*makeProbabilities(std::vector<unsigned char>(8))));
    EXPECT_FALSE(image->HasSameCoordinates(*makeProbabilities(std::vector<unsigned char>(8), false)));
    EXPECT_EQ(Kst::UnicodeStr(PIT_AccurateSeal), u"AccurateSeal");
    EXPECT_EQ(Kst::UnicodeStr(static_cast<TProbabilityImageType>(9)), u"Type9");
}

}
}
