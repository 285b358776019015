#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include <Array.h>

namespace Folian {

class CUnconstrainedText;
class CWordFragment;
struct CTextExtractionObjects;

// Reads all text of a page, block by block, and what stands beside it. The steps are there for other models, too.
class CTextExtractionGenerator : public CDocumentModelGenerator {
public:
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>; // may have empty places
    using CWordPtrs = Kst::CArray<CWordFragment*>;

    // Whether more than four fifths of the word lie in the area that the generator analyses.
    static bool IsMostlyInsideArea(const CDocumentModelGenerator& generator, const CWordFragment& word);

    // Removes texts that lie inside another one.
    static void RemoveEnclosedTexts(Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts);

    // Appends the regions that belong to the objects and not to text.
    static void CollectObjectRegions(
        const CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<Image::IRegion>>& regions);

    // Vertical words among horizontal ones. The same ink may have been read both ways.
    static Kst::CPtr<CWordFragment> CopyAsHorizontalWord(const CWordFragment& verticalWord);
    static CWordPtrs GetWordsIntersectingRegion(
        const CWordRefs& words, const Image::IRegion& region, CQuality minQuality);
    static Kst::CArray<CShortInterval> GetWordExtents(const CWordPtrs& words, bool isVertical); // across the text
    static bool IsCoveredByBetterWord(const CWordFragment& word, const CWordPtrs& words, CQuality minQuality);
    // Moves the words that the new one covers and that are much worse; empty places remain.
    static void RemoveWeakerCoveredWords(CWordRefs& words, const CWordFragment& newWord, CWordRefs& removedWords);
};

}
