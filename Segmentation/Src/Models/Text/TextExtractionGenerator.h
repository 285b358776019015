#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Text/FreeTexts.h"
#include "Models/Text/TextOnlyArea.h"

namespace Folian {

class CWhiteSeparator;

// Reads all text of a page, block by block, and what stands beside it. There is one instance. Some steps are there for
// other models, too.
class CTextExtractionGenerator : public CDocumentModelGenerator {
public:
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>; // may have empty places
    using CWordPtrs = Kst::CArray<CWordFragment*>;

    ~CTextExtractionGenerator() override;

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

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override { return CQuality::BestQuality; }

private:
    using CLineRefs = CTextOnlyArea::CLineRefs;

    // The separators of the page. Text blocks do not cross the sure ones, and lines cross none of them.
    struct CObstacles {
        CAreas Sure;
        CAreas All;
    };
    CObstacles collectObstacles(const CTextOnlyArea& area, const CWordRefs& words) const;
    CLineRefs extractLines(const CTextOnlyArea& area, const CAreas& obstacles, const CWordRefs& words,
        bool areCheckmarksAmongObstacles) const;
    void reextractConflictingLines(
        const CTextOnlyArea& area, CTextExtractionObjects& objects, CLineRefs& lines, CAreas& obstacles) const;
    void buildTextBlocks(const CLineRefs& lines, const CAreas& obstacles, const CTextExtractionObjects& objects,
        CTextBlocks& blocks) const;

    void findNonTextObjects(const CTextOnlyArea& area, const CLineRefs& lines, const CWordRefs& words,
        CTextExtractionObjects& objects) const;
    void findCheckmarks(const CTextOnlyArea& area, const CWordRefs& words, CTextExtractionObjects& objects) const;
    void findTables(CTextExtractionObjects& objects) const;
    void findCharts(CTextExtractionObjects& objects) const;
    void findScreenshots(int lineHeight, CTextExtractionObjects& objects) const;
    void findPictures(const CLineRefs& lines, CTextExtractionObjects& objects) const;
};

}
