#pragma once

#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/TextColumnIncut.h"
#include <Array.h>

namespace Folian {

class CHandwrittenMarkDocumentModelObject;
class CRxycPage;
class CParagraphDocumentModelObject;
class CTextColumnDocumentModelObject;
class CWhiteSeparator;
class IExtractedObjects;
class IPageRecognizer;
struct CExtractedLines;

// Reads an area as one text column: its paragraphs, and the tables, pictures, charts and marks among them.
//
//     CTextColumnExtractor extractor(area, pageObjects, recognizer, isRotatedImage, isVerticallyMirroredImage);
//     extractor.SetTablesAllowed(true);
//     const Kst::CPtr<CTextColumnDocumentModelObject> column = extractor.ExtractColumn(rxycPage, {}, {}, incuts);
//
// An area that makes no sense as a column gives null.
class CTextColumnExtractor {
public:
    using CKnownTable = CTableDocumentModelObject::CTableInfo;
    using CIntervals = Kst::CArray<CShortInterval>;
    using CIncuts = Kst::CArray<CTextColumnIncut>;
    using CHandwrittenMarks = Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>;

    CTextColumnExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
        bool isRotatedImage, bool isVerticallyMirroredImage);
    ~CTextColumnExtractor();

    // What is looked for besides paragraphs; all options are off at first.
    void SetTablesOfContentsAllowed(bool value) { areTablesOfContentsAllowed = value; }
    void SetTablesAllowed(bool value) { areTablesAllowed = value; }
    void SetTableDetectionAllowed(bool value) { isTableDetectionAllowed = value; } // also those without drawn lines
    void SetAggressiveTableDetection(bool value) { isTableDetectionAggressive = value; }
    void SetPicturesAllowed(bool value) { arePicturesAllowed = value; } // and screenshots
    void SetChartsAllowed(bool value) { areChartsAllowed = value; }
    void SetHiddenTextAllowed(bool value) { isHiddenTextAllowed = value; } // text inside pictures and charts
    void SetHandwrittenMarksSearch(bool value); // not together with marks that are given
    void SetHandwritingSearch(bool value) { isHandwritingSearched = value; } // by a network
    void SetParagraphOption(bool value) { arePlainClusters = value; } // see `CParagraphsBuilder::ArePlainClusters`

    // What is known already: these tables stay as they are, and these marks are taken in place of a search.
    void SetKnownTables(const Kst::CArray<CKnownTable>& tables) { knownTables = tables; }
    void SetHandwrittenMarks(const CHandwrittenMarks& marks);

    // The incuts are left out of the column, and so are further rows at its edges. Incuts that turn out not to lie
    // beside its text are removed from the array, and the others stand from top to bottom. The recursive-cut page may be null.
    Kst::CPtr<CTextColumnDocumentModelObject> ExtractColumn(CRxycPage* rxycPage, const CIntervals& leftIncutIntervals,
        const CIntervals& rightIncutIntervals, CIncuts& incuts);
    // The same with lines that are known. They come back sorted, and without the free fragments that the column takes
    // in.
    Kst::CPtr<CTextColumnDocumentModelObject> ExtractColumnWithLines(CRxycPage* rxycPage,
        const CIntervals& leftIncutIntervals, const CIntervals& rightIncutIntervals, CExtractedLines& lines,
        CIncuts& incuts);

    // The lines that a column of the area would be made of, in no order. `lines` must be empty.
    static void ExtractInitialLines(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CRxycPage* rxycPage,
        bool isRotatedImage, bool isVerticallyMirroredImage, bool isHandwritingSearched, CExtractedLines& lines);

private:
    using CObjects = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;
    using CParagraphObjects = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;
    using CTables = Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>;
    struct CContent;

    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const bool isRotatedImage;
    const bool isVerticallyMirroredImage;

    bool areTablesOfContentsAllowed = false;
    bool areTablesAllowed = false;
    bool isTableDetectionAllowed = false;
    bool isTableDetectionAggressive = false;
    bool arePicturesAllowed = false;
    bool areChartsAllowed = false;
    bool isHiddenTextAllowed = false;
    bool areHandwrittenMarksSearched = false;
    bool isHandwritingSearched = false;
    bool arePlainClusters = false;
    Kst::CArray<CKnownTable> knownTables;
    CHandwrittenMarks presetMarks;

    // These look in the free area. Tables and screenshots that are sure take their rows out of it.
    void findTablesAndCharts(
        CRxycPage* rxycPage, const CExtractedLines& lines, Image::IRegion& freeArea, CContent& content) const;
    CTables createKnownTables(const Image::IRegion& freeArea) const;
    template <class TObject, class TGetQuality>
    static bool cutOutRows(const Kst::CArray<Kst::CPtr<TObject>>& objects, TGetQuality getQuality, int maxPercent,
        Image::IRegion& freeArea);
    void findScreenshots(const Image::IRegion& freeArea, const CExtractedLines& lines, CContent& content) const;
    void findTables(const Image::IRegion& freeArea, bool isCut,
        const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& tableSeparators, CTables& tables) const;
    bool hasTextBeside(const Image::IRegion& part, const CSRect& table) const;
    CTables extractTables(const Image::IRegion& part, bool hasSecondaryThresholds,
        const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& tableSeparators) const;
    void findPictures(
        const Image::IRegion& freeArea, const CExtractedLines& lines, int textHeight, CContent& content) const;
    void findHandwrittenMarks(
        const Image::IRegion& freeArea, const CExtractedLines& lines, int textHeight, CContent& content) const;

    void buildParagraphs(CExtractedLines& lines, CParagraphObjects& paragraphs) const;
    void resolveConflicts(
        int textHeight, CParagraphObjects& paragraphs, CExtractedLines& lines, CObjects& objects) const;
    Kst::CPtr<CTextColumnDocumentModelObject> createColumn(const CIntervals& leftIncutIntervals,
        const CIntervals& rightIncutIntervals, const CIncuts& incuts, const CParagraphObjects& paragraphs,
        const CObjects& objects, CQuality monospaceQuality) const;
};

}
