#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Folian {

class CDottedSeparator;
class CWordFragment;
class CWordFragments;
class IExtractedObjects;

// Tells the bullets of a list from what they are easily taken for: a column of them for a dotted separator, a single one
// for a badly read word. The marks of a bullet column are much of one size, and each stands beside a text line of its
// own.
class CBulletExpert {
public:
    // The text height is the measure of everything and must be above 0.
    CBulletExpert(IExtractedObjects* extractedObjects, int textHeight);
    ~CBulletExpert();

    // Whether a vertical dotted separator left of a text line is a column of bullets. The neighbour, which may be empty,
    // is what stands left of the separator: bullets are nearer to their text.
    CQuality CalculateBulletQuality(const CDottedSeparator& candidate, const CSRect& neighbourRect,
        const CWordFragments& words, const CSRect& lineRect) const;

    // The marks of the bullet column at the left edge of the region, from top to bottom; none when there is no column.
    void FindBulletMarks(const CSRect& regionRect, Kst::CArray<CSRect>& marks) const;
    bool HasBulletColumn(const CSRect& regionRect, int minMarksCount) const;

    // Whether the word may be a bullet by its size, and does not look like text.
    bool IsBulletLikeWord(const CWordFragment& word) const;

private:
    using CMarks = Kst::CArray<CSRect>;
    using CWordPtrs = Kst::CArray<const CWordFragment*>;

    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const int textHeight;

    static void collectDots(const CDottedSeparator& separator, CMarks& marks);
    void collectBulletMarks(const CSRect& zone, CMarks& marks) const;
    bool findBulletColumn(const CSRect& regionRect, int minMarksCount, CMarks& marks) const;

    CQuality calculateMarksQuality(
        const CSRect& neighbourRect, const CSRect& lineRect, const CMarks& marks, const CWordPtrs& words) const;
    static CQuality calculateSizeUniformity(const CMarks& marks);
    static CQuality calculateLineCorrespondence(const CMarks& marks, const CWordPtrs& words);
    CQuality calculatePositionQuality(const CMarks& marks, const CSRect& lineRect, const CSRect& neighbourRect) const;
    static bool isCloserToLine(const CSRect& marksRect, const CSRect& neighbourRect, const CSRect& lineRect);
    bool hasWhiteSeparatorBefore(const CSRect& marksRect, const CSRect& lineRect) const;
};

}
