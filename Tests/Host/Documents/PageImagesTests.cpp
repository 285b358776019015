/*
 * Draws pictures as PNG files, lets Folian::ReadPageImages read them back for a page description,
 * and compares the pixels, the resolution or the reason for a refusal. makePng builds the bytes in
 * memory, the fixture stores them under the page's image name in a temporary folder, and rowsOf
 * turns an image into a string. The page description is shared state: read(picture) sets its size
 * to that of the picture, while refusal() and the plain read() rely on what was set before. Later
 * tests shade a drawn page with falling light and check which pixels come out black.
 */
#include "Support/Exceptions.h"
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <gtest/gtest.h>
#include <Image.h>
#include <PageImages.h>
#include <png.h>
#include <RleImageTools.h>
#include <string>
#include <sys/stat.h>
#include <TextOrientation.h>
#include <UnicodeStr.h>
#include <unistd.h>
#include <vector>

using Folian::CPageImages;
using Kst::CUnicodeString;

namespace {

// What makePng needs for one file. Below 8 bits per sample, pixels are packed from the highest bit
// down and each row starts on a new byte. Empty Pixels ask for a file without image data.
struct CPicture {
    int Width;
    int Height;
    int ColourType;
    int BitDepth;
    std::string Pixels; // rows one after another, as the file holds them
    int XPerMetre = 11811; // 300 dots per inch
    int YPerMetre = 11811;
    bool IsInterlaced = false;
    // Runs after the header fields are set and before they are written, while a palette or
    // transparency can still be added.
    std::function<void(png_structp, png_infop)> Prepare = nullptr;
};

std::string makePng(const CPicture& picture) {
    std::string bytes;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // libpng hands the file over in pieces; its io pointer is the string given below, so the
    // pieces collect there.
    const auto write = [](png_structp target, png_bytep data, size_t size) {
        static_cast<std::string*>(png_get_io_ptr(target))->append(reinterpret_cast<char*>(data), size);
    };
    png_set_write_fn(png, &bytes, write, nullptr);
    png_set_IHDR(png, info, picture.Width, picture.Height, picture.BitDepth, picture.ColourType,
        picture.IsInterlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
        PNG_FILTER_TYPE_DEFAULT);
    // Zero leaves the chunk out, and the file then states no resolution.
    if (picture.XPerMetre > 0)
        png_set_pHYs(png, info, picture.XPerMetre, picture.YPerMetre, PNG_RESOLUTION_METER);
    if (picture.Prepare)
        picture.Prepare(png, info);
    png_write_info(png, info);
    // The empty IDAT chunk marks the end of the header for a reader. A test can thus declare 20000
    // x 20000 pixels without holding them in memory.
    if (picture.Pixels.empty()) { // only the head of a file
        png_write_chunk(png, reinterpret_cast<png_const_bytep>("IDAT"), nullptr, 0);
        png_destroy_write_struct(&png, &info);
        return bytes;
    }
    // Taken from the length, so it fits any colour type and depth as long as Pixels holds whole
    // rows: 4 bytes for 2 rows of 10 one-bit pixels give 2 bytes a row.
    const size_t rowSize = picture.Pixels.size() / picture.Height;
    std::vector<png_bytep> rows;
    for (int y = 0; y < picture.Height; y++)
        rows.push_back(reinterpret_cast<png_bytep>(const_cast<char*>(picture.Pixels.data())) + rowSize * y);
    // Takes full rows for interlaced files too, as libpng splits them into the passes itself.
    png_write_image(png, rows.data());
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return bytes;
}

// Black-and-white rows become '#' and '.' with '|' after each row. Gray and colour rows are copied
// as raw bytes, one or three a pixel, with nothing between rows, so they compare directly with
// CPicture::Pixels.
std::string rowsOf(const Kst::CPtr<Image::IImage>& image) {
    const Kst::CPtr<Image::IImageInfo> info = image->GetImageInfo();
    const Kst::CPtr<Image::IImageReader> reader = image->GetReader();
    std::string result;
    for (int y = 0; y < info->GetHeight(); y++) {
        if (auto* const black = Kst::TryCast<Image::IRLEImageReader>(reader)) {
            std::string row(info->GetWidth(), '.');
            // A run covers Start up to but not including End; a negative End closes the list of a
            // row.
            for (const Image::CRleRun* run = black->GetRow(y); run->End >= 0; run++)
                std::fill(row.begin() + run->Start, row.begin() + run->End, '#');
            result += row + "|";
        } else if (auto* const gray = Kst::TryCast<Image::IGrayImageReader>(reader)) {
            result.append(reinterpret_cast<const char*>(gray->GetRow(y)), info->GetWidth());
        } else {
            auto* const colour = Kst::TryCast<Image::IRGBImageReader>(reader);
            result.append(reinterpret_cast<const char*>(colour->GetRow(y)), info->GetWidth() * 3);
        }
    }
    return result;
}

class PageImages : public testing::Test {
protected:
    // The process number keeps test processes that run at the same time out of each other's
    // folders.
    std::string folder = testing::TempDir() + "PageImages" + std::to_string(getpid());
    Scrivo::CPageDescription page;

    // The name has a letter outside ASCII, so the file is found only if its name is converted to
    // the same UTF-8 bytes as in write().
    void SetUp() override {
        std::filesystem::create_directories(folder);
        page.ImageName = u"p\u00E4ge.png";
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    // Replaces the file of the same name. A failed ASSERT leaves this method but not the test that
    // called it.
    void write(const std::string& bytes) {
        std::FILE* const file = std::fopen((folder + "/" + Kst::CUtfConverter::ToUtf8(page.ImageName)).c_str(), "wb");
        ASSERT_NE(file, nullptr);
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fclose(file);
    }

    CPageImages read() { return Folian::ReadPageImages(page, Kst::CUtfConverter::FromUtf8(folder)); }

    // The page must have the size of the picture, or the file is refused. The size stays set for
    // later calls of refusal(); the resolution of the page is left to the test.
    CPageImages read(const CPicture& picture) {
        write(makePng(picture));
        page.Size.Width = picture.Width;
        page.Size.Height = picture.Height;
        return read();
    }

    // The reason why the file is refused, empty when it is not.
    std::string refusal() {
        // Catch gives null when nothing was thrown, which means that the file was accepted.
        const auto error = Support::Catch<Kst::CCheckException>([this] { read(); });
        if (error == nullptr)
            return "";
        // Besides the reason, the message must name the file, or a user could not tell which page
        // is meant.
        EXPECT_TRUE(error->GetMessageId() == u"ERR_FOLIAN__PAGE_IMAGE__BAD_FILE");
        EXPECT_GE(error->GetParam(0).Find(page.ImageName), 0);
        const std::string reason = Kst::CUtfConverter::ToUtf8(error->GetParam(1));
        // A refusal without a reason must not look like an accepted file to the tests.
        return reason.empty() ? "no reason" : reason;
    }
};

}

TEST_F(PageImages, BlackWhiteFileGivesOneImage) {
    // Zero bits are black. 3F C0 starts with 00 and goes on with eight ones, so two black pixels
    // lead the row; in FF 80 the tenth bit is the first zero. The last six bits of each row are
    // padding.
    const CPageImages images = read({10, 2, PNG_COLOR_TYPE_GRAY, 1, std::string("\x3F\xC0\xFF\x80", 4)});
    EXPECT_EQ(rowsOf(images.BlackWhite), "##........|.........#|");
    EXPECT_EQ(images.BlackWhite->GetImageInfo()->GetXResolution(), 300);
    EXPECT_EQ(images.Gray.Ptr(), nullptr);
    EXPECT_EQ(images.Colour.Ptr(), nullptr);
}

// Their tones would take more memory than the rest of the analysis.
TEST_F(PageImages, HugeFilesGiveNoTones) {
    // 200,020,000 pixels in all. With 2 bits a pixel, four share a byte, so a row takes 5000
    // bytes.
    constexpr int Width = 20000;
    constexpr int Height = 10001;
    constexpr int RowSize = Width / 4;
    CPicture picture{Width, Height, PNG_COLOR_TYPE_GRAY, 2, std::string(size_t{RowSize} * Height, '\xFF')};
    // Left and right are multiples of 4, so whole bytes can be replaced: bytes 100 to 199 of a
    // row. The area reaches the last row, which shows that the file is read to its end. The byte
    // 55 holds four samples of 1 out of 3, a dark gray.
    const Kst::CRect dark(400, 9000, 800, 10001);
    for (int y = dark.Top; y < dark.Bottom; y++)
        picture.Pixels.replace(size_t{RowSize} * y + dark.Left / 4, dark.Width() / 4, dark.Width() / 4, '\x55');
    const CPageImages images = read(picture);
    EXPECT_EQ(images.Gray.Ptr(), nullptr);
    // Equal counts for the whole image and for the area mean that no black lies outside it.
    EXPECT_EQ(Folian::CountBlackPixels(*images.BlackWhite), dark.Area());
    EXPECT_EQ(Folian::CountBlackPixelsInRect(*images.BlackWhite, dark), dark.Area());
}

TEST_F(PageImages, FindsRunsAcrossAllPixels) {
    // Changes of colour at and beside the borders between groups of 64 pixels.
    for (const int width : {1, 63, 64, 65, 130, 200}) {
        for (const bool isInterlaced : {false, true}) {
            CPicture picture = {width, 3, PNG_COLOR_TYPE_GRAY, 1, ""};
            picture.IsInterlaced = isInterlaced;
            std::string expected;
            // One row for each period, three in all, which is the height given above. Period 1
            // changes at every pixel, 64 just at the borders of the groups.
            for (const int period : {1, 7, 64}) {
                std::string row((width + 7) / 8, '\0');
                for (int x = 0; x < width; x++) {
                    const bool isWhite = x / period % 2 != 0;
                    // Pixel 9 is bit 40 hex of byte 1. Bits after the last pixel stay zero, the
                    // value of black, and must not show up as a run: a width of 65 leaves seven of
                    // them.
                    row[x / 8] = static_cast<char>(row[x / 8] | (isWhite ? 0x80 >> x % 8 : 0));
                    expected += isWhite ? '.' : '#';
                }
                picture.Pixels += row;
                expected += '|';
            }
            EXPECT_EQ(rowsOf(read(picture).BlackWhite), expected) << width;
        }
    }
}

TEST_F(PageImages, GrayFileCountsInk) {
    // Gray images hold ink, 255 less the sample: F0 becomes 0F.
    const CPageImages images = read({3, 1, PNG_COLOR_TYPE_GRAY, 8, std::string("\x00\xF0\xFF", 3)});
    EXPECT_EQ(rowsOf(images.Gray), std::string("\xFF\x0F\x00", 3));
    EXPECT_EQ(rowsOf(images.BlackWhite), "#..|");
    EXPECT_EQ(images.Colour.Ptr(), nullptr);
}

TEST_F(PageImages, EveryKindOfPixelsBecomesEightBits) {
    // The opacity list is shorter than the palette; colours beyond its end are opaque.
    const auto setPalette = [](png_structp png, png_infop info) {
        const png_color colours[] = {{255, 0, 0}, {0, 0, 255}};
        png_set_PLTE(png, info, colours, 2);
        const png_byte opacity[] = {0}; // the first colour is transparent
        png_set_tRNS(png, info, opacity, 1, nullptr);
    };
    // Sixteen bits are cut to the high byte, not rounded: 40FF gives 40 and thus ink BF.
    // Transparent pixels are laid on white: black at opacity 80 gives ink 80, and at 0 no ink. In
    // the palette case the byte 40 holds the indexes 0 and 1, so the transparent red turns white
    // and the blue stays.
    const struct {
        CPicture Picture;
        std::string Expected; // the gray image, or the colour image when there is one
    } cases[] = {
        {{2, 1, PNG_COLOR_TYPE_GRAY, 4, "\x0F"}, std::string("\xFF\x00", 2)},
        {{1, 1, PNG_COLOR_TYPE_GRAY, 16, "\x40\xFF"}, "\xBF"},
        {{2, 1, PNG_COLOR_TYPE_GRAY_ALPHA, 8, std::string("\x00\x00\x00\x80", 4)}, std::string("\x00\x80", 2)},
        {{1, 1, PNG_COLOR_TYPE_RGB, 16, "\x10\xFF\x20\xFF\x30\xFF"}, "\x10\x20\x30"},
        {{2, 1, PNG_COLOR_TYPE_RGB_ALPHA, 8, std::string("\x01\x02\x03\xFF\x01\x02\x03\x00", 8)},
            "\x01\x02\x03\xFF\xFF\xFF"},
        {{2, 1, PNG_COLOR_TYPE_PALETTE, 1, "\x40", 11811, 11811, false, setPalette},
            std::string("\xFF\xFF\xFF\x00\x00\xFF", 6)},
    };
    for (const auto& item : cases) {
        const CPageImages images = read(item.Picture);
        // The palette type has the colour bit set as well, so it is expected to give a colour
        // image.
        const bool isColour = (item.Picture.ColourType & PNG_COLOR_MASK_COLOR) != 0;
        ASSERT_EQ(images.Colour != nullptr, isColour);
        EXPECT_EQ(rowsOf(isColour ? images.Colour : images.Gray), item.Expected) << item.Picture.ColourType;
        // A colour file yields a gray image beside the colour one.
        EXPECT_NE(images.Gray.Ptr(), nullptr);
    }
}

TEST_F(PageImages, InterlacedFileGivesTheSamePixels) {
    // Interlacing works in blocks of 8 x 8 pixels, so 9 leaves a last row and column in incomplete
    // blocks. The 243 samples all differ, and one in the wrong place would be noticed.
    CPicture picture = {9, 9, PNG_COLOR_TYPE_RGB, 8, ""};
    for (int i = 0; i < 9 * 9 * 3; i++)
        picture.Pixels += static_cast<char>(i);
    EXPECT_EQ(rowsOf(read(picture).Colour), picture.Pixels);
    picture.IsInterlaced = true;
    EXPECT_EQ(rowsOf(read(picture).Colour), picture.Pixels);
}

// Values are ink.
TEST_F(PageImages, ThresholdPartsInkFromPaper) {
    // A pixel is black when its ink reaches the threshold: with the limits of 64 and 192, ink 64
    // and 192 are black while 63 and 191 are not. A row of nothing but full ink stays black.
    const struct {
        std::vector<int> Ink;
        const char* Expected;
    } cases[] = {
        {{100, 110, 180, 190}, "..##|"}, // dark paper
        {{0, 0, 0, 30}, "....|"}, // texture only
        {{0, 63, 64, 70}, "..##|"}, // never below 64
        {{191, 192, 255, 255, 255, 255}, ".#####|"}, // never above 192
        {{255, 255, 255}, "###|"},
    };
    for (const auto& item : cases) {
        CPicture picture = {static_cast<int>(item.Ink.size()), 1, PNG_COLOR_TYPE_GRAY, 8, ""};
        // The file stores light, so the ink is turned round.
        for (const int ink : item.Ink)
            picture.Pixels += static_cast<char>(255 - ink);
        EXPECT_EQ(rowsOf(read(picture).BlackWhite), item.Expected) << item.Ink.front();
    }
}

TEST_F(PageImages, ResolutionOfThePageComesFirst) {
    CPicture picture = {1, 1, PNG_COLOR_TYPE_GRAY, 8, "a"};
    // The file says 300, but the page wins.
    page.Resolution = 200;
    EXPECT_EQ(read(picture).Gray->GetImageInfo()->GetYResolution(), 200);
    page.Resolution = 0;
    // 5905 and 5906 per metre are 149.99 and 150.01 per inch. Both round to 150, so they count as
    // equal.
    picture.XPerMetre = 5905; // 149.99
    picture.YPerMetre = 5906;
    EXPECT_EQ(read(picture).Gray->GetImageInfo()->GetYResolution(), 150);

    // Without a resolution from the page, the file must give one that is the same both ways. 0
    // leaves it out, 3000 is 76 per inch, and 5950 is 151 against 150, so even a difference of one
    // is refused. The page still has the size that read() set.
    for (const int yPerMetre : {0, 3000, 5950}) {
        picture.XPerMetre = yPerMetre == 0 ? 0 : 5905;
        picture.YPerMetre = yPerMetre;
        write(makePng(picture));
        EXPECT_NE(refusal().find("resolution"), std::string::npos) << yPerMetre;
    }
}

TEST_F(PageImages, TextCorrectsAnAbsurdResolution) {
    // Words of 34 pixels, as type of ten points has them at 300 dots per inch.
    const struct {
        int Height; // of the page
        int Resolution; // that it gives
        int Found;
    } cases[] = {{2100, 70, 70}, {2101, 70, 306}, {7016, 70, 306}, {7016, 200, 306}, {7016, 300, 300}, {2000, 0, 306},
        {20000, 400, 400}};
    // The turned word is 34 pixels wide and 300 high, so its width has to count as the height of
    // its type. The entry without text is 890 pixels high and must not disturb the result.
    page.Words = {
        {{0, 10, 90, 44}, u"word"}, {{0, 90, 34, 390}, u"turned", 90, Scrivo::RT_Clockwise}, {{0, 10, 9, 900}, u""}};
    for (const auto& test : cases) {
        page.Resolution = test.Resolution;
        // The last 0 leaves the resolution out of the file. At a width of 1 each row is one byte.
        const CPicture picture = {1, test.Height, PNG_COLOR_TYPE_GRAY, 1, std::string(test.Height, '\xFF'), 0};
        EXPECT_EQ(read(picture).BlackWhite->GetImageInfo()->GetXResolution(), test.Found) << test.Height;
    }
    // Without words there is nothing to correct by, and even 100 inches are accepted.
    page.Words.clear();
    page.Resolution = 70;
    const CPicture picture = {1, 7016, PNG_COLOR_TYPE_GRAY, 1, std::string(7016, '\xFF'), 0};
    EXPECT_EQ(read(picture).BlackWhite->GetImageInfo()->GetXResolution(), 70);
}

TEST_F(PageImages, RefusesWhatIsNoImageOfThePage) {
    page.Size.Width = 3;
    page.Size.Height = 2;
    // Nothing has been written yet, so the reason is the text of the system.
    EXPECT_EQ(refusal(), "No such file or directory");
    write("");
    EXPECT_EQ(refusal(), "not a PNG file");
    write("<html>no image at all</html>");
    EXPECT_EQ(refusal(), "not a PNG file");
    // Six pixels like the page, but turned: both sides are compared, not just the area.
    write(makePng({2, 3, PNG_COLOR_TYPE_GRAY, 8, "abcdef"}));
    EXPECT_EQ(refusal(), "the image has 2 x 3 pixels, the page 3 x 2");
    page.ImageName = u"";
    EXPECT_NE(refusal(), "");
    // An absolute name is not looked up below the folder, or the reason would be that no such file
    // exists. Reading such a device could wait for input or go on without end.
    for (const char16_t* const device : {u"/dev/stdin", u"/dev/zero"}) {
        page.ImageName = device;
        EXPECT_EQ(refusal(), "no regular file");
    }
    page.ImageName = u"pipe";
    // Opening a pipe to read normally waits for a writer, and here there is none, so the kind of
    // file has to be found out without waiting.
    ASSERT_EQ(mkfifo((folder + "/pipe").c_str(), 0600), 0);
    EXPECT_EQ(refusal(), "no regular file");
}

// All rows of an interlaced file are in memory at once.
TEST_F(PageImages, RefusesHugeInterlacedFiles) {
    // The pixels would take 1.2 billion bytes.
    page.Size = {20000, 20000};
    for (const bool isInterlaced : {false, true}) {
        write(makePng({20000, 20000, PNG_COLOR_TYPE_RGB, 8, "", 11811, 11811, isInterlaced}));
        // The plain file has no image data either and may be refused for that, so the test looks
        // just at whether this one reason is given.
        EXPECT_EQ(refusal() == "too large for an interlaced file", isInterlaced);
    }
}

// Such a file of a few kilobytes would take all memory.
TEST_F(PageImages, RefusesMillionsOfDots) {
    // The byte 55 alternates black and white, which makes 3200 runs of one pixel in a row and over
    // 20 million in the image, while the repeated bytes pack very well.
    constexpr int Side = 6400;
    const CPicture picture{Side, Side, PNG_COLOR_TYPE_GRAY, 1, std::string(Side / 8 * Side, '\x55')};
    page.Size = {Side, Side};
    write(makePng(picture));
    EXPECT_EQ(refusal(), "the image is nothing but dots");
}

// How a page of 600 x 400 pixels, 72 of them an inch, looks under falling light.
struct CLitPage {
    static constexpr int Width = 600;
    static constexpr int Height = 400;
    using CValue = std::function<int(int x, int y)>; // 0 to 255

    // Small bars, as wide apart as letters.
    static bool IsText(int x, int y) { return x % 6 < 2 && y % 8 < 5; }

    // Paint is the page in full light and light is what falls on it: paint 30 under light 40 gives
    // 30 * 40 / 255 = 4, and white paper there gives 40.
    static CPicture Draw(const CValue& paint, const CValue& light) {
        CPicture picture = {Width, Height, PNG_COLOR_TYPE_GRAY, 8, ""};
        for (int y = 0; y < Height; y++) {
            for (int x = 0; x < Width; x++)
                picture.Pixels += static_cast<char>(paint(x, y) * light(x, y) / 255);
        }
        return picture;
    }

    // Writes the expected pixels in the form that rowsOf gives for black-and-white images.
    static std::string GetRows(const std::function<bool(int x, int y)>& isBlack) {
        std::string rows;
        for (int y = 0; y < Height; y++) {
            for (int x = 0; x < Width; x++)
                rows += isBlack(x, y) ? '#' : '.';
            rows += '|';
        }
        return rows;
    }
};

TEST_F(PageImages, TextAndDarkPanelsSurviveFallingLight) {
    constexpr int Width = CLitPage::Width;
    constexpr int Height = CLitPage::Height;
    // Light that falls to the right ends at 41. White paper there has ink 214, more than the
    // highest threshold of 192, so one threshold for the page would turn it black.
    const struct {
        const char* Name;
        CLitPage::CValue Light;
    } cases[] = {
        {"even", [](int, int) { return 255; }},
        {"to the right", [](int x, int) { return 255 - 215 * x / Width; }},
        {"to the left", [](int x, int) { return 40 + 215 * x / Width; }},
        {"down", [](int, int y) { return 255 - 160 * y / Height; }},
        {"to a corner", [](int x, int y) { return 255 - 110 * x / Width - 100 * y / Height; }},
    };
    const Kst::CRect panels[] = {{380, 40, 550, 200}, {0, 300, Width, 370}};
    const auto isInPanel = [&panels](int x, int y) {
        return std::ranges::any_of(panels,
            [x, y](const Kst::CRect& it) { return x >= it.Left && x < it.Right && y >= it.Top && y < it.Bottom; });
    };
    // Inside a panel the colours are swapped: the ground is black and the text white.
    const auto isBlack = [&](int x, int y) { return CLitPage::IsText(x, y) != isInPanel(x, y); };
    page.Resolution = 72;
    for (const auto& item : cases) {
        const CPicture picture = CLitPage::Draw([&](int x, int y) { return isBlack(x, y) ? 30 : 255; }, item.Light);
        // Compared with == because EXPECT_EQ would print both strings of 240,400 characters on
        // failure.
        EXPECT_TRUE(rowsOf(read(picture).BlackWhite) == CLitPage::GetRows(isBlack)) << item.Name;
    }
}

// A pale mark counts as paper beside black text, unless the light is so uneven that the paper itself has to be followed.
TEST_F(PageImages, OneThresholdServesWhereLightIsNearlyEven) {
    // The light starts at 255 on the left and loses the given amount towards the right edge: 60
    // leaves 196 there.
    const auto fallBy = [](int lost) { return [lost](int x, int) { return 255 - lost * x / CLitPage::Width; }; };
    const struct {
        const char* Name;
        CLitPage::CValue Light;
        bool IsMarkBlack;
    } cases[] = {
        {"even", fallBy(0), false},
        {"nearly even", fallBy(60), false},
        {"uneven", fallBy(90), true},
        {"half the light", fallBy(130), true},
        {"a coloured panel", [](int x, int) { return x < CLitPage::Width / 2 ? 255 : 170; }, false},
    };
    // Lies at the left edge, where the light has hardly fallen: even a loss of 130 over the width
    // turns 148 into no less than 147. What differs between the cases is the light on the rest of
    // the page.
    const Kst::CRect mark(4, 30, 7, 33);
    const auto paint = [&mark](int x, int y) {
        const bool isInMark = x >= mark.Left && x < mark.Right && y >= mark.Top && y < mark.Bottom;
        // The mark comes before the text, because one text pixel at (6, 32) would lie within it
        // and be counted as black.
        return isInMark ? 148 : CLitPage::IsText(x, y) ? 0 : 255;
    };
    page.Resolution = 72;
    for (const auto& item : cases) {
        const CPageImages images = read(CLitPage::Draw(paint, item.Light));
        EXPECT_EQ(Folian::CountBlackPixelsInRect(*images.BlackWhite, mark), item.IsMarkBlack ? mark.Area() : 0)
            << item.Name;
    }
}

// Where little is printed, the threshold for the whole page lies between its light and its dark paper.
TEST_F(PageImages, WeaklyLitPaperIsNoPrint) {
    page.Resolution = 72;
    // Just rows 100 and 104 of this strip carry text, 200 of the 240,000 pixels. With a loss of 50
    // the paper goes from 220 down to 171, and no part of it may turn black.
    const Kst::CRect line(100, 100, 400, 105);
    const auto isBlack = [&line](int x, int y) {
        return CLitPage::IsText(x, y) && x >= line.Left && x < line.Right && y >= line.Top && y < line.Bottom;
    };
    const auto paint = [&isBlack](int x, int y) { return isBlack(x, y) ? 60 : 255; };
    for (const int lost : {20, 50}) {
        const CPicture picture = CLitPage::Draw(paint, [lost](int x, int) { return 220 - lost * x / CLitPage::Width; });
        EXPECT_TRUE(rowsOf(read(picture).BlackWhite) == CLitPage::GetRows(isBlack)) << lost;
    }
}

// The colour of a slide may fade like light does, but its text is lighter.
TEST_F(PageImages, FadingGroundOfLightTextStaysDark) {
    page.Resolution = 72;
    // The ground goes from 120 to 11 in even light. Followed like unevenly lit paper, it would
    // turn white; here it has to stay black with white text in it.
    const auto paint = [](int x, int y) { return CLitPage::IsText(x, y) ? 255 : 120 - 110 * x / CLitPage::Width; };
    const CPicture picture = CLitPage::Draw(paint, [](int, int) { return 255; });
    const auto isBlack = [](int x, int y) { return !CLitPage::IsText(x, y); };
    EXPECT_TRUE(rowsOf(read(picture).BlackWhite) == CLitPage::GetRows(isBlack));
}

// In finer images, where a letter is wider than a few pixels.
TEST_F(PageImages, GrainInTheDarkIsNoInk) {
    constexpr int Width = 1000;
    constexpr int Height = 200;
    // The stroke stands in the dark part and is 4 pixels wide, against the single dots of the
    // grain at every fifth pixel both ways.
    const Kst::CRect stroke(900, 50, 904, 150);
    CPicture picture = {Width, Height, PNG_COLOR_TYPE_GRAY, 8, ""};
    for (int y = 0; y < Height; y++) {
        for (int x = 0; x < Width; x++) {
            const bool isBlack = (x >= stroke.Left && x < stroke.Right && y >= stroke.Top && y < stroke.Bottom) ||
                (x % 5 == 0 && y % 5 == 0);
            picture.Pixels += static_cast<char>(isBlack ? 0 : 255 - 215 * x / Width);
        }
    }
    // The border lies between these two: at 199 the dots stay black, at 200 they are dropped.
    for (const int resolution : {199, 200}) {
        page.Resolution = resolution;
        const CPageImages images = read(picture);
        // Ends before the stroke. It has 390 / 5 = 78 columns and 200 / 5 = 40 rows of dots.
        const Kst::CRect dark(500, 0, 890, Height);
        EXPECT_EQ(Folian::CountBlackPixelsInRect(*images.BlackWhite, dark), resolution < 200 ? 78 * 40 : 0);
        // The stroke may lose up to 8 of its 400 pixels, but must not vanish with the grain.
        EXPECT_GE(Folian::CountBlackPixelsInRect(*images.BlackWhite, stroke), stroke.Area() - 8);
    }
}

// Figures lose their frames otherwise, and what stands in them passes for a table.
TEST_F(PageImages, ThinRulesSurviveFallingLight) {
    page.Resolution = 200;
    // Rules 2 pixels wide. At the left they are 120, while the paper at the right edge is down to
    // 106, so no single threshold parts them; and at this resolution, where grain is dropped, they
    // have to stay whole.
    const auto isRule = [](int x, int y) { return x % 100 < 2 || y % 100 < 2; };
    const auto paint = [&isRule](int x, int y) { return isRule(x, y) ? 120 : 255; };
    const CPicture picture = CLitPage::Draw(paint, [](int x, int) { return 255 - 150 * x / CLitPage::Width; });
    EXPECT_TRUE(rowsOf(read(picture).BlackWhite) == CLitPage::GetRows(isRule));
}

// A damaged file is refused, or gives the right pixels when the damage lies beside them.
TEST_F(PageImages, NeverReadsADamagedImage) {
    for (const bool isInterlaced : {false, true}) {
        const CPicture picture = {
            4, 3, PNG_COLOR_TYPE_RGB, 8, "abcdefghijklmnopqrstuvwxyz0123456789", 11811, 11811, isInterlaced};
        const std::string sound = makePng(picture);
        // Given by the page, so pixels can still be read when damage costs the file its own
        // resolution.
        page.Resolution = 300;
        // Also sets the size of the page, which the calls of refusal() below need.
        EXPECT_EQ(rowsOf(read(picture).Colour), picture.Pixels);
        // Cuts the file at each length from nothing to one byte short; even a missing last byte
        // must be noticed.
        for (size_t size = 0; size < sound.size(); size++) {
            write(sound.substr(0, size));
            EXPECT_NE(refusal(), "") << size;
        }
        int refusalCount = 0;
        for (size_t place = 0; place < sound.size(); place++) {
            std::string damaged = sound;
            // Changes the byte whatever it was. In the name of a chunk, the bit 20 hex switches
            // between a capital and a small letter, which tells readers whether the chunk may be
            // skipped.
            damaged[place] ^= 0x21;
            write(damaged);
            if (!refusal().empty())
                refusalCount++;
            else
                EXPECT_EQ(rowsOf(read().Colour), picture.Pixels) << place;
        }
        // Keeps the test from passing with a reader that lets most damage through.
        EXPECT_GT(refusalCount, static_cast<int>(sound.size() / 2));
    }
}
