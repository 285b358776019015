#pragma once

#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>
#include <Separators.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

class CRxycCoverage;
class CSeparatorsBox;
class CTextColumnDocumentModelObject;
class CWordFragment;
class IExtractedObjects;

// How good a text column is, by itself and on its page. Each operation looks at one thing that may speak against the
// column, and answers `BestQuality` when that does not. Callers multiply what they need:
//
//     const CTextColumnQualityCalculator calculator(pageObjects, isRotatedImage);
//     const Kst::CPtr<Image::IRegion> columnsRegion = calculator.CreateColumnsRegion(lines, {column});
//     quality = calculator.CalculateColumnQuality(*column) * calculator.CalculateColumnSeparatorsQuality(lines, *column) *
//         calculator.CalculateLostTextQuality(*area, *columnsRegion, column->GetKernelHeight(), true);
//
// Columns are finalized, and lines are sorted from top to bottom.
class CTextColumnQualityCalculator {
public:
    // A column as `CalculateSeparatorsQuality` sees it, for callers that have no text column yet.
    struct CColumnDescription {
        CLineObjects Lines;
        CSRect Rect;
        int KernelHeight = -1; // typical for the lines
        TParagraphAlignment Alignment = PA_None;
        bool IsReliable = false; // known to be one column, by its monospaced text
        Kst::CArray<Kst::CPtr<CDocumentModelObject>> Marks; // handwriting and seals
        Kst::CArray<Kst::CPtr<CWhiteSeparator>> ExtraWhiteSeparators; // vertical, besides those of the page
    };

    CTextColumnQualityCalculator(Scrivo::IPageObjects* pageObjects, bool isRotatedImage);
    ~CTextColumnQualityCalculator();

    // The kernel height of text when nothing is known of it.
    static int GetDefaultKernelHeight(int resolution);

    // The regularity of the column itself: its paragraphs, and the qualities of its tables, pictures and charts.
    CQuality CalculateColumnQuality(const CTextColumnDocumentModelObject& column) const;

    // Objects that follow each other with overlaps, with large white gaps, or as pictures beside text.
    CQuality CalculateObjectsOverlapQuality(const CTextColumnDocumentModelObject& column) const;
    CQuality CalculateInterlineGapsQuality(const CTextColumnDocumentModelObject& column) const;
    CQuality CalculatePicturesAdjacencyQuality(const CTextColumnDocumentModelObject& column) const;

    // Wide white gaps inside the lines speak against the column.
    CQuality CalculateLinesGapsQuality(const CLineObjects& lines, const CTextColumnDocumentModelObject& column) const;

    // Vertical rules, rows of dots and white gaps that cut the lines, so that the column is rather two.
    CQuality CalculateColumnSeparatorsQuality(
        const CLineObjects& lines, const CTextColumnDocumentModelObject& column) const;
    CQuality CalculateSeparatorsQuality(const CColumnDescription& column) const;

    // Vertical cuts of the page that lines of the column run across.
    CQuality CalculateRxycPageQuality(
        const CRxycCoverage& coverage, const CTextColumnDocumentModelObject& column) const;

    // An incut that does not fit into the text around it. The areas are those that were analysed for the incuts; the
    // other ones explain why there is no text.
    CQuality CalculateIncutQuality(const CTextColumnDocumentModelObject& column, const Image::IRegion& incutArea,
        bool isSingleObject, const Kst::CArray<const Image::IRegion*>& otherIncutAreas) const;

    // What the lines and columns cover; never null.
    Kst::CPtr<Image::IRegion> CreateColumnsRegion(
        const CLineObjects& lines, const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>& columns) const;

    // Words, or framed boxes, of an area that the columns leave out. Without a kernel height (-1) text is taken to have
    // the default one; boxes need a height.
    CQuality CalculateLostTextQuality(const Image::IRegion& area, const Image::IRegion& columnsRegion, int kernelHeight,
        bool arePicturesCounted) const;
    CQuality CalculateSeparatorsBoxesQuality(const Image::IRegion& area, const Image::IRegion& columnsRegion,
        int kernelHeight, const Kst::CArray<CSeparatorsBox>& boxes) const;

    // The same for words that are known to be left out, as far as they reach into the area.
    CQuality CalculateLostWordsQuality(
        const Image::IRegion& area, const Kst::CArray<Kst::CPtr<CWordFragment>>& words, int kernelHeight) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo;
    const bool isRotatedImage;
};

}
