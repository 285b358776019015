#pragma once

#include <LineFragment.h>
#include <MapMergeableObjectsContainer.h>
#include <RectTools.h>

namespace Folian::TextBlockBuilder {

// Lines that already belong together, while text blocks are being built. They are of one direction and inversion and
// must outlive the part.
class CTextBlockPart : public CRectangularObject {
public:
    explicit CTextBlockPart(CLineFragment* line);
    // Takes the lines of both parts over; nothing but their rectangles is left of them.
    CTextBlockPart(CTextBlockPart&& first, CTextBlockPart&& second);

    const Kst::CArray<CLineFragment*>& GetLines() const { return lines; }
    void AddLine(CLineFragment* line);

    // The lines in a rectangle, in their order. The second one ends with the first line for which the test holds.
    void GetLinesInRect(const CSRect& rect, Kst::CArray<CLineFragment*>& found) const;
    template <class TTest> bool HasLineInRect(const CSRect& rect, const TTest& test) const;

private:
    static constexpr int MaxLinesWithoutMap = 16;

    Kst::CArray<CLineFragment*> lines;
    mutable Kst::CPtrOwner<CRectangularAreasMapBody> linesMap; // made when somebody asks for places

    const CRectangularAreasMapBody& getLinesMap() const;
    void checkFlags(const CLineFragment& line) const;
};

template <class TTest> bool CTextBlockPart::HasLineInRect(const CSRect& rect, const TTest& test) const {
    if (lines.Size() > MaxLinesWithoutMap) {
        return getLinesMap().HasAreaInRect(
            rect, [&test](const CRectangularArea& area) { return test(static_cast<const CLineFragment&>(area)); });
    }
    return std::ranges::any_of(
        lines, [&](const CLineFragment* line) { return DoRectsOverlap(line->GetRect(), rect) && test(*line); });
}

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
