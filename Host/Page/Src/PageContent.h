#pragma once

#include <Array.h>
#include <Images.h>
#include <PageBuilder.h>
#include <PageDescription.h>
#include <Separators.h>
#include <TextLayer.h>

#include <array>
#include <optional>
#include <vector>

namespace Folian {

// The separators of a page; the first of each pair are the horizontal ones, the second the vertical ones.
struct CSeparatorSets {
    Kst::CPtr<CBlackSeparators> Black[2] = {new CBlackSeparators, new CBlackSeparators};
    Kst::CPtr<CDottedSeparators> Dotted[2] = {new CDottedSeparators, new CDottedSeparators};
    Kst::CPtr<CGradientSeparators> Gradient[2] = {new CGradientSeparators, new CGradientSeparators};
    Kst::CPtr<CWhiteSeparators> White[2] = {new CWhiteSeparators, new CWhiteSeparators};
};

// What the objects of a page are made from, in the page's own coordinates.
struct CPageContent {
    Scrivo::CPageDescription Description;
    CPageOptions Options;
    Kst::CPtr<Image::IImage> BlackWhite;

    // A part of another page has its separators; else they are sought.
    std::optional<CSeparatorSets> Separators;

    // What the words and the pictures of the description are in the source document; empty without a text layer.
    std::vector<Kst::CPtr<IXTextRun>> TextRuns;
    std::vector<Kst::CPtr<Sidelo::IDocumentImage>> DocumentImages;
};

// The places in the options but for the checkmarks, whose kinds belong to them.
std::array<Kst::CArray<CSRect>*, 9> GetAreaLists(CPageOptions& options);

// Changes all rectangles of a description.
template <class TMap> void MapPlaces(Scrivo::CPageDescription& description, TMap mapRect) {
    for (Scrivo::CDescribedWord& word : description.Words)
        mapRect(word.Rect);
    for (Scrivo::CDescribedSeparator& separator : description.Separators)
        mapRect(separator.Rect);
    for (Scrivo::CDescribedPicture& picture : description.Pictures)
        mapRect(picture.Rect);
    for (Kst::CRect& zone : description.InvertedZones)
        mapRect(zone);
}

// Whether at least half of a rectangle lies in another one.
bool IsHalfInside(const Kst::CRect& rect, const Kst::CRect& outer);

// Cuts the rectangles of the description and of the options to the page and drops what becomes empty.
void ClipContent(CPageContent& content);

// Words of dots that follow each other become one word: leaders often come dot by dot.
void JoinDots(CPageContent& content);

// The usual height of horizontal text in pixels.
int GetTextHeight(const CPageContent& content);

}
