#pragma once

#include <cstdio>
#include <memory>
#include <png.h>
#include <UnicodeString.h>
#include <vector>

namespace Folian {

// Reads a PNG file row by row, as black and white, as gray or as colour with 8 bits a channel. Any fault raises
// "ERR_FOLIAN__PAGE_IMAGE__BAD_FILE".
class CPngFile {
public:
    explicit CPngFile(const Kst::CUnicodeString& path);

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    bool IsColour() const { return isColour; }
    bool IsBlackWhite() const { return isBlackWhite; }
    // Dots per inch, the same on both axes; 0 when the file gives none.
    int GetResolution() const { return resolution; }

    // The next row from the top. Of a black-and-white file each byte has eight pixels, the first in the highest bit,
    // with 1 for white; else a pixel has a byte, 255 being white, or red, green and blue. Valid until the next call. The
    // last row is given only when the rest of the file is sound.
    const unsigned char* ReadRow();

    [[noreturn]] void Refuse(const Kst::CUnicodeString& reason) const;

private:
    struct CFileCloser {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    struct CReader {
        png_structp Png = nullptr;
        png_infop Info = nullptr;
        char Error[200] = {};

        CReader() = default;
        CReader(const CReader&) = delete;
        CReader& operator=(const CReader&) = delete;
        ~CReader() { png_destroy_read_struct(&Png, &Info, nullptr); }
    };

    Kst::CUnicodeString path;
    std::unique_ptr<std::FILE, CFileCloser> file;
    CReader reader;
    int width = 0;
    int height = 0;
    int resolution = 0;
    bool isColour = false;
    bool isBlackWhite = false;
    bool isInterlaced = false;
    int channelCount = 0; // in the buffer, with the opacity
    size_t rowSize = 0;
    std::vector<unsigned char> rows; // one, or all of an interlaced file
    int nextRow = 0;

    template <class TStep> void callLibrary(TStep step);
    void openFile();
    void readHeader();
    void readResolution();
    void layOnWhite(unsigned char* row) const;
};

}
