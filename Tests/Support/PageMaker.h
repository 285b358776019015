#pragma once

#include <Array.h>
#include <Images.h>
#include <PageBuilder.h>
#include <PageDescription.h>
#include <PageObjectsSource.h>
#include <Rect.h>
#include <UnicodeString.h>

#include <vector>

namespace Support {

// Draws a page and describes it as a text recognizer would, in a few lines:
//
//     // Two columns of eight lines, a rule between them.
//     Support::CPageMaker maker;
//     maker.AddColumn(100, 100, 700, 8);
//     maker.AddVertRule(750, 100, 500);
//     maker.AddColumn(800, 100, 1400, 8);
//     const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
//
// Letters are drawn with stems, bowls, dots, ascenders and descenders, and words get the tight box of their letters, so
// components, kernels and lines come out as on a real page. Everything that draws answers the rectangle it filled.
// What the functions do not offer can be written into the description and the options.
class CPageMaker {
public:
    explicit CPageMaker(int width = 1600, int height = 1200, int resolution = 300);

    Scrivo::CPageDescription Description;
    Folian::CPageOptions Options;

    // Height of letters like "x" in pixels; 20 is type of ten points at 300 dpi. May change between two texts.
    int TextSize = 20;
    int GetLineStep() const { return 5 * TextSize / 2; } // from base line to base line
    int GetWordSpace() const { return 3 * TextSize / 5; }

    // The words of the text on a base line. Inside a dark area they become light and inverted.
    Kst::CRect AddLine(int left, int baseLine, const char16_t* text);
    // Lines of running text that fill the width; the last one may be shorter.
    Kst::CRect AddColumn(int left, int top, int right, int linesCount, bool isLastLineFull = true);
    // A word written from top to bottom, one square character below the other.
    Kst::CRect AddVertWord(int left, int top, const char16_t* text);

    // Rules are only drawn: the page builder finds them. To describe one as well, add it to the description.
    Kst::CRect AddHorzRule(int left, int top, int right, int thickness = 3);
    Kst::CRect AddVertRule(int left, int top, int bottom, int thickness = 3);
    // Rules through all positions, from the first to the last of the other direction.
    Kst::CRect AddGrid(const std::vector<int>& columns, const std::vector<int>& rows, int thickness = 3);

    // A photograph as black and white shows it: blots and specks.
    Kst::CRect AddPicture(const Kst::CRect& rect, bool isDescribed = true);
    Kst::CRect AddDarkArea(const Kst::CRect& rect);
    Kst::CRect AddBlackRect(const Kst::CRect& rect); // just pixels
    // A light ground of so much ink, below 128: the black-and-white image does not show it, but a gray one of its own.
    Kst::CRect AddShade(const Kst::CRect& rect, int ink);

    Kst::CPtr<Image::IImage> CreateImage() const;
    Kst::CPtr<Scrivo::IPageObjects> Build() const;

private:
    const int width;
    const int height;
    std::vector<unsigned char> pixels; // 1 is black
    std::vector<Kst::CRect> darkAreas;
    struct CShade {
        Kst::CRect Rect;
        int Ink;
    };
    std::vector<CShade> shades;

    void fill(Kst::CRect rect, bool isBlack);
    Kst::CPtr<Image::IImage> createGrayImage() const;
    bool isInDarkArea(const Kst::CRect& rect) const;
    int getLetterWidth(char16_t letter) const;
    int getWordWidth(const Kst::CUnicodeString& word) const;
    Kst::CRect drawLetter(int left, int baseLine, char16_t letter, bool isBlack);
    Kst::CRect addWord(int left, int baseLine, const Kst::CUnicodeString& word);
};

}
