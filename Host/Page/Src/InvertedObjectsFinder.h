#pragma once

#include "FoundObjects.h"
#include "PageRuns.h"
#include <ObjectsExtraction.h>
#include <RectangularAreasMap.h>

#include <functional>
#include <set>
#include <vector>

namespace Folian {

// Finds what is light on dark ground: letters, the zones around them, and parts of drawings. The page gets all but the
// drawings; what was found makes up its inverted image.
class CInvertedObjectsFinder {
public:
    CInvertedObjectsFinder(const CPageContent& content, CFoundObjects& page) : content(content), page(page) {}

    // The letters of inverted words are the white parts that the dark surface encloses.
    void FindLetters();

    // The components belong to no word and no separator.
    void FindZones(const std::vector<CRasterComponent*>& components);

    // Whether the upper part of the component is the dark head of the page, and a zone.
    bool IsDarkHead(const CRasterComponent* component) const { return darkHeads.contains(component); }

    // The white parts inside the rectangle that the test takes: it gets a part and its first run.
    using CPartTest = std::function<bool(const CRasterComponent& part, const COwnedRun& firstRun)>;
    void FindParts(const CSRect& rect, const CPartTest& test, std::vector<CRasterComponent*>& found);

    void CreateImage() { page.InvertedImage = CreateExtendedImage(page.Size, page.Resolution, runs); }

private:
    // Disjoint runs of white letters that belong to a word, in each row of the page from left to right.
    using CTakenRuns = std::vector<std::vector<Image::CRleRun>>;

    const CPageContent& content;
    CFoundObjects& page;
    std::vector<COwnedRun> runs; // of letters and drawings
    std::set<const CRasterComponent*> darkHeads;

    CSRect getSurface(const CWordFragment& word) const;
    void dropTakenLetters(const CTakenRuns& takenRuns, std::size_t firstRun, std::vector<CRasterComponent*>& letters);
    CSRect growDarkRect(const CSRect& word, const CSRect& surface);
    void addDarkHead(const CSRect& word, const std::vector<CRasterComponent*>& components);
    void addDescribedZones();
    void addZone(const CSRect& rect);
};

// The smallest surface around the word, or null.
const CRectangularArea* FindDarkSurface(const CRectangularAreasMapBody& surfaces, const CSRect& word);

}
