#pragma once

#include "Models/KeyValue/KeyValueAreasFinder.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"

namespace Folian {

class CLineDocumentModelObject;

// Reads what stands around the tables of a form, blocks of text and inverted zones, and rates how well they are explained.
class CKeyValueBlocksRating {
public:
    explicit CKeyValueBlocksRating(const CKeyValuePage& page);

    void ReadBlocks(const CRects& blocks);

    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& GetParagraphs() const { return paragraphs; }
    CQuality GetBlocksQuality() const { return blocksQuality; }
    CQuality GetMarksQuality() const { return marksQuality; } // of marks between the lines that are no text
    // How much of the text is explained at all.
    CQuality RateOtherWords(const CRects& blocks, const Kst::CArray<Kst::CPtr<CTableStructure>>& tables) const;

private:
    using CLines = Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>;

    const CKeyValuePage& page;
    const int lineTolerance; // how far lines may stick out of the analysed area
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs;
    CQuality blocksQuality = CQuality::BestQuality;
    CQuality marksQuality = CQuality::BestQuality;

    CQuality readBlock(const CSRect& rect, bool isInverted);
    void addParagraphs(const CLines& lines, bool isInverted);
    CQuality rateLines(const CSRect& rect, const CLines& lines, const Kst::CArray<CShortInterval>& emptyRows) const;
    bool isBoxCrossed(const CSRect& rect, const CLines& lines) const;
    CQuality rateMark(const CWordFragment& mark) const;
};

// The tables weigh as much as the whole form.
CQuality CombineBlocksAndTables(const CKeyValueAreas& areas, CQuality blocksQuality, CQuality tablesQuality);

}
