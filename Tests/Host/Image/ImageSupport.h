/*
 * Turns texts into small images and regions for the tests, and images back into texts. The
 * builders ask the image services for an empty image and fill it row by row through its writer;
 * ReadImage takes the way back through the reader, so a built image gives its own text again. The
 * first text sets the width, so there must be at least one row, and the others must be just as
 * long.
 */
#pragma once

#include <Image.h>
#include <ObjectFactory.h>

#include <algorithm>
#include <string>
#include <vector>

// Small images as texts: one string a row. Black-and-white images have '#' for black, gray ones a hexadecimal digit for
// sixteen steps of ink.
namespace ImageTest {

using CRows = std::vector<std::string>;

// The class is shared, as the module test checks, so repeated calls give the same object.
inline Kst::CPtr<Image::IImageServices> GetServices() {
    return Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices");
}

inline Kst::CPtr<Image::IImage> CreateBWImage(const CRows& rows, int resolution = 300) {
    Kst::CPtr<Image::IImage> image;
    GetServices()->CreateBWImage(image, static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), resolution);
    const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(image->GetWriter());
    for (int y = 0; y < static_cast<int>(rows.size()); y++) {
        // A pixel adds at most one run, so the row length is enough room.
        Image::CRleRun* run = writer->GetRowBuffer(y, static_cast<int>(rows[y].size()));
        for (short x = 0; x < static_cast<short>(rows[y].size()); x++) {
            // One run for each black pixel, even for neighbours: "##." becomes {0, 1}, {1, 2}.
            // CommitRow gets the position behind the last run and no terminator.
            if (rows[y][x] == '#')
                *run++ = {x, static_cast<short>(x + 1)};
        }
        writer->CommitRow(y, run);
        writer->ReleaseRow(y);
    }
    return image;
}

inline Kst::CPtr<Image::IImage> CreateGrayImage(const CRows& rows) {
    Kst::CPtr<Image::IImage> image;
    GetServices()->CreateGrayImage(image, static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 300, 4);
    const auto writer = Kst::InterfaceCast<Image::IGrayImageWriter>(image->GetWriter());
    for (int y = 0; y < static_cast<int>(rows.size()); y++) {
        // The digit becomes the high half of the byte: 'a' is 160 and 'f' is 240. ReadImage
        // divides by 16 to get it back.
        std::transform(rows[y].begin(), rows[y].end(), writer->GetRow(y),
            [](char digit) { return static_cast<unsigned char>(std::stoi(std::string(1, digit), nullptr, 16) * 16); });
    }
    return image;
}

inline CRows ReadImage(const Image::IImage& image) {
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    CRows rows(info->GetHeight(), std::string(info->GetWidth(), '.'));
    // Whatever is not gray is read as runs, so this is meant for gray and black-and-white images.
    if (image.GetFormat() == Image::IF_Gray) {
        const auto reader = Kst::InterfaceCast<Image::IGrayImageReader>(image.GetReader());
        for (int y = 0; y < info->GetHeight(); y++) {
            for (int x = 0; x < info->GetWidth(); x++)
                rows[y][x] = "0123456789abcdef"[reader->GetRow(y)[x] / 16];
        }
        return rows;
    }
    const auto reader = Kst::InterfaceCast<Image::IRLEImageReader>(image.GetReader());
    for (int y = 0; y < info->GetHeight(); y++) {
        // Only the terminator ends the row. The runs are used as indexes without a check, so they
        // must lie within the width.
        for (const Image::CRleRun* run = reader->GetRow(y); !(*run == Image::RleRowEnd); run++)
            std::fill(rows[y].begin() + run->Start, rows[y].begin() + run->End, '#');
        reader->ReleaseRow(y);
    }
    return rows;
}

// The rectangles are united one by one, so they may overlap and come in any order.
inline Kst::CPtr<Image::IRegion> CreateRegion(const std::vector<Kst::CRect>& rects) {
    const auto region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    for (const Kst::CRect& rect : rects)
        region->UniteRect(rect);
    return region;
}

}
