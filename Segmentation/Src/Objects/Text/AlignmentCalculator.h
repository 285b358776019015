#pragma once

#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <Array.h>
#include <Quality.h>

namespace Folian {

class CLineDocumentModelObject;

// Tells how well the lines of an area, given from top to bottom, keep to an alignment:
//
//     CAlignmentCalculator calculator(isVertical);
//     for (const CLineDocumentModelObject* line : lines)
//         calculator.AddLine(*line);
//     calculator.Calculate();
//     const CQuality quality = calculator.GetAlignmentQuality(PA_Left);
//
// Each line that is out of line halves the quality at most.
class CAlignmentCalculator {
public:
    explicit CAlignmentCalculator(bool isVertical) : isVertical(isVertical) {}

    void AddLine(const CLineDocumentModelObject& line);
    void AddRectangle(const CRectangularArea& object);

    void Calculate();
    // How well the lines keep to the alignment. Undefined without lines. `PA_None` is an internal error.
    CQuality GetAlignmentQuality(TParagraphAlignment alignment) const;

private:
    enum TEdge { E_Start, E_End, E_Centre };
    struct CRecord {
        int Start; // along the text
        int End;
        int Height; // across the text
        int Middle;

        int GetEdge(TEdge edge) const;
    };

    bool isVertical;
    bool isCalculated = false;
    Kst::CFastArray<CRecord, 32> records;
    int lineHeight = 0; // mean
    int references[3] = {}; // where each edge should be

    int findReference(TEdge edge) const;
    CQuality calculateEdgeQuality(TEdge edge, int from, int to) const;
};

// The alignment that most lines of the objects have. Tables, pictures and the like count as justified, marks not at all;
// lines of regular paragraphs decide first. Without any line the answer is `PA_None`.
TParagraphAlignment SelectPredominantAlignment(const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects);

}
