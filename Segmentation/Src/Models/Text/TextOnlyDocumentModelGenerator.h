#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Text/FreeTexts.h"
#include "Models/Text/TextOnlyArea.h"

namespace Folian {

class CPictureBuilder;
class CRecognizedWords;
class CWhiteSeparator;

// Reads the page as nothing but text: the words become lines, the lines blocks. There is one instance. In an emergency,
// when no other model may try the page, more doubtful words are read, and tables, charts and screenshots are looked for.
class CTextOnlyDocumentModelGenerator : public CDocumentModelGenerator {
public:
    explicit CTextOnlyDocumentModelGenerator(bool isEmergency);
    ~CTextOnlyDocumentModelGenerator() override;

    bool IsEqual(const CDocumentModelGenerator& other) const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    using CWordRefs = CTextOnlyArea::CWordRefs;
    using CLineRefs = CTextOnlyArea::CLineRefs;

    const bool isEmergency;

    bool isPlainLanguagePage() const;

    // What text lines do not cross. The obstacles belong to the page.
    CAreas collectObstacles(const CTextOnlyArea& area, const CWordRefs& words) const;
    bool isProbableSeparator(const CWhiteSeparator& separator, const CRecognizedWords& words) const;
    CQuality calculateSeparatorQuality(const CWhiteSeparator& separator) const;

    CLineRefs extractLines(const CTextOnlyArea& area, const CAreas& obstacles, const CWordRefs& words,
        bool areCheckmarksAmongObstacles) const;
    Kst::CPtr<ILinesExtractionParams> createEmergencyLinesParams(const CTextOnlyArea& area) const;

    void findNonTextObjects(const CTextOnlyArea& area, const CLineRefs& lines, const CWordRefs& words,
        CTextExtractionObjects& objects) const;
    void findEmergencyObjects(int lineHeight, CTextExtractionObjects& objects) const;
    void findTables(CTextExtractionObjects& objects) const;
    void findCheckmarks(const CTextOnlyArea& area, const CWordRefs& words, CTextExtractionObjects& objects) const;
    void findPictures(const CLineRefs& lines, CTextExtractionObjects& objects) const;
    void setUpPictureBuilder(CPictureBuilder& builder) const;

    void reextractConflictingLines(
        const CTextOnlyArea& area, CTextExtractionObjects& objects, CLineRefs& lines, CAreas& obstacles) const;
    void buildTextBlocks(const CLineRefs& lines, const CAreas& obstacles, const CTextExtractionObjects& objects,
        CTextBlocks& blocks) const;
};

}
