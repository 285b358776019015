#pragma once

#include <LineFragment.h>
#include <MapMergeableObjectsContainer.h>

namespace Folian::TextBlockBuilder {

// Lines that already belong together, while text blocks are being built. They are of one direction and inversion and
// must outlive the part.
class CTextBlockPart : public CRectangularObject {
public:
    explicit CTextBlockPart(CLineFragment* line);
    CTextBlockPart(const CTextBlockPart& first, const CTextBlockPart& second);

    const Kst::CArray<CLineFragment*>& GetLines() const { return lines; }
    void AddLine(CLineFragment* line);

private:
    Kst::CArray<CLineFragment*> lines;

    void checkFlags(const CLineFragment& line) const;
};

class CMergedTextBlockCreator : public IMergedObjectCreator<CTextBlockPart> {
public:
    Kst::CPtr<CTextBlockPart> CreateMergedObject(CTextBlockPart& a, CTextBlockPart& b) const override;
};

using CTextBlockParts = Kst::CArray<Kst::CPtr<CTextBlockPart>>;
using CTextBlockPartsContainer = CMapMergeableObjectsContainer<CTextBlockPart>;

// Typical measures of all lines, in pixels. The gaps are unknown, that is -1, unless most are about equal.
struct CGapStatistics {
    int LowerQuartile = -1;
    int UpperQuartile = -1;
    int Median = -1;
};
struct CTextStatistics {
    int LineHeight = 0;
    CGapStatistics WordGaps; // between lines side by side
    CGapStatistics LineGaps; // between lines one below the other
};

}
