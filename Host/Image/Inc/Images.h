#pragma once

#include <Object.h>
#include <RleData.h>

namespace Image {

class IMetadata;

enum TImageFormat {
    IF_BlackWhite = 0,
    IF_Gray = 1, // one byte a pixel that counts ink: 0 is white, 255 black. Probability images use it too
    IF_Color = 2 // red, green and blue byte
};

// A colour for every format of image.
struct CImageColor {
    unsigned char Color[3]; // red, green, blue
    unsigned char Gray; // 0 white ... 255 black
    unsigned int BlackWhite; // 0 black, anything else white
    int ColorValue; // 0xRRGGBB; -1: no one colour

    static CImageColor White() { return {{255, 255, 255}, 0, 1, 0xFFFFFF}; }
    static CImageColor Black() { return {{0, 0, 0}, 255, 0, 0}; }
};
static_assert(sizeof(CImageColor) == 12);

class IImageInfo : public virtual Kst::IObject {
public:
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;
    virtual int GetXResolution() const = 0; // dots per inch
    virtual int GetYResolution() const = 0;
};

class IImageReader : public virtual Kst::IObject {};
class IImageWriter : public virtual Kst::IObject {};

// A page image or a part of one. Its pixels are read and written through the interfaces of its format, to which the
// reader and the writer are cast; the cast to another format's interface gives null.
//
// A reader of a black-and-white image shows the rows as they were when it was asked for: after writing, ask for a new
// one. Gray and colour rows are the image's own memory.
class IImage : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<IImageInfo> GetImageInfo() const = 0;
    virtual TImageFormat GetFormat() const = 0;
    virtual Kst::CPtr<IImageReader> GetReader() const = 0;
    virtual Kst::CPtr<IImageWriter> GetWriter() = 0;
    virtual Kst::CPtr<IMetadata> GetMetadata() const = 0; // null when it has none
    virtual void SetMetadata(IMetadata* metadata) = 0;
};

class IRLEImageReader : public IImageReader {
public:
    virtual const CRleRun* GetRow(int y) = 0; // a row outside the image is empty
    virtual void ReleaseRow(int y) = 0;
};

//     CRleRun* run = writer->GetRowBuffer(y);
//     *run++ = {start, end};
//     writer->CommitRow(y, run);
//     writer->ReleaseRow(y);
//
// Rows may be written in any order; one that is not committed keeps its old content.
class IRLEImageWriter : public IImageWriter {
public:
    // Room for `runCount` runs and the terminator; -1: for the largest row.
    virtual CRleRun* GetRowBuffer(int y, int runCount = -1) = 0;
    // `end` is the position behind what was written, with or without the terminator. The runs must not descend; they
    // are clipped to the image, and touching ones become one.
    virtual void CommitRow(int y, const CRleRun* end) = 0;
    virtual void ReleaseRow(int y) = 0;
};

class IGrayImageReader : public IImageReader {
public:
    virtual const unsigned char* GetRow(int y) = 0;
    virtual void ReleaseRow(int y) = 0;
};

class IGrayImageWriter : public IImageWriter {
public:
    virtual unsigned char* GetRow(int y) = 0;
    virtual void ReleaseRow(int y) = 0;
};

// Three bytes a pixel.
class IRGBImageReader : public IImageReader {
public:
    virtual const unsigned char* GetRow(int y) = 0;
    virtual void ReleaseRow(int y) = 0;
};

class IRGBImageWriter : public IImageWriter {
public:
    virtual unsigned char* GetRow(int y) = 0;
    virtual void ReleaseRow(int y) = 0;
};

}
