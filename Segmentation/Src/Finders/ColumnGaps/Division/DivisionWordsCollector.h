#pragma once

#include "DivisionWord.h"

#include <Array.h>
#include <PageInfo.h>
#include <SeparatorVariant.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CDivisionWordsMap;
class CLineFragment;
class CLineFragments;
class CRegionObject;
class CWordFragment;

// The words of an area, and what was left out of them.
struct CDivisionWords {
    Kst::CPointerArray<CDivisionWord> Words;
    Kst::CArray<const CWordFragment*> SmallFragments; // single marks, much smaller than the text
    Kst::CArray<CSeparatorVariant> EdgeRules; // at the top or bottom of the area, without text behind them
    int TextHeight = -1; // of the bodies of long lines that were read well
};

// Collects whatever a white way between columns must go around: known objects, pictures, inverted zones, pieces of text
// lines and horizontal rules. Each takes away its place from those that come after it.
class CDivisionWordsCollector {
public:
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    CDivisionWordsCollector(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area);
    ~CDivisionWordsCollector();

    // Collects the words of the area, together with the objects. False: there is no text that could be measured.
    bool Collect(const CRegions& objectRegions, CDivisionWords& words);

private:
    using CFragments = Kst::CArray<Kst::CPtr<CLineFragment>>;
    using CWordPtr = Kst::CPtrOwner<CDivisionWord>;

    const Scrivo::IPageObjects& pageObjects;
    const IExtractedObjects& extractedObjects;
    const TLanguageKind languageKind;
    const bool isDigitalPage;
    const CSRect areaRect;
    const Kst::CPtr<Image::IRegion> freeArea; // what no word has taken yet

    void addObjects(const CRegions& objectRegions, CDivisionWords& words);
    void addPictures(CDivisionWords& words);
    void addInvertedZones(CDivisionWords& words);
    bool addText(CDivisionWords& words);
    void addRules(CDivisionWords& words) const;
    void takeArea(const CDivisionWords& words, int firstWord);

    bool meetsFreeArea(const CRegionObject& object) const;
    CWordPtr createWord(const Image::IRegion& region, TDivisionWordKind kind) const;
    CWordPtr createWord(const CSRect& rect, TDivisionWordKind kind) const;

    Kst::CPtr<CLineFragments> buildLines() const;
    int measureLinesOverlap(const CLineFragments& lines) const;
    CWordPtr createTextWord(const CLineFragment& line, const Image::IRegion* ownRegion, int linesOverlap) const;
    Kst::CPtr<Image::IRegion> findOwnRegion(const CLineFragment& line, const CLineFragments& allLines) const;
    void setBodyBounds(const CLineFragment& line, CDivisionWord& word) const;

    bool isUnderline(const CSRect& rule, const CDivisionWordsMap& map, int textHeight) const;
    bool isCrossed(const CSRect& rule) const;
    bool isEdgeRule(const CSRect& rule, int textHeight) const;
    bool hasText(const CSRect& strip, int textHeight) const;
};

}
