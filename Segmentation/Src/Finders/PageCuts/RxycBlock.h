#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <RectangularArea.h>
#include <SeparatorsBox.h>
#include <Tree.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CRxycPage;
class CSplitPoint;
class CWordFragments;

enum TRxycBlockSide { RBS_Left, RBS_Top, RBS_Right, RBS_Bottom };

enum TRxycBlockFlag : unsigned {
    RBF_Inverted = 0x1, // light text on dark, as all that is cut out of the block
    RBF_Final = 0x2, // nothing cuts the block
    // Ways to cut that are not tried again.
    RBF_NoInversionCut = 0x4,
    RBF_NoSeparatorsBoxCut = 0x8,
    RBF_NoSeparatorsFrameCut = 0x10
};

// Which text a block was seen to hold.
enum TTextDirectionEvidence {
    TDE_None,
    TDE_Horizontal,
    TDE_Vertical,
    TDE_MostlyHorizontal,
    TDE_MostlyVertical,
    TDE_Balanced
};

enum TBlockDirection : int { BD_Unknown = -1, BD_Horizontal = 0, BD_Vertical = 1 }; // of the text

// A part of a page that is cut again and again: a node of the tree of blocks, see `CRxycPage`. Its region is the
// rectangle without what was cut out of it. Who cuts a block makes the children with their words and borders.
class CRxycBlock : public Kst::CTree<CRxycBlock>, public CRectangularArea {
public:
    CRxycBlock(CRxycPage& page, const CSRect& rect);
    ~CRxycBlock() override;

    CRxycPage& GetPage() const { return page; }
    CWordFragments& GetWordFragments() const { return *wordFragments; }

    bool HasFlag(TRxycBlockFlag flag) const { return (flags & flag) != 0; }
    void SetFlag(TRxycBlockFlag flag) { flags |= flag; }

    // The box of separators around the block; its rectangle is empty when there is none.
    CSeparatorsBox SeparatorsBox;

    // The cut that made a side, or null.
    CSplitPoint* GetBoundary(TRxycBlockSide side) const { return boundaries[side].Ptr(); }
    void SetBoundary(TRxycBlockSide side, CSplitPoint* splitPoint);
    void CopyBoundaries(const CRxycBlock& other);
    // Without the rectangles of the cuts at its sides, as far as these are made of such parts only. Nothing may be left.
    CSRect GetInnerRect(unsigned partKinds = ~0U) const;

    // Rectangles that only touch the block are dropped.
    const Kst::CArray<CSRect>& GetCutOutRects() const { return cutOutRects; }
    void SetRegionRects(const Kst::CArray<CSRect>& newCutOutRects);

    // The region is kept until the rectangle or the cut-outs change. It must not be changed.
    Kst::CPtr<const Image::IRegion> GetRegion() const;
    bool IntersectsRegion(const Image::IRegion& region) const;
    bool IsInsideRegion(const Image::IRegion& region) const;

    // How much of the rectangle's width, or height, lies in the block and beside the cut-outs that overlap the
    // rectangle.
    int CalculateUncutWidth(const CSRect& rect) const;
    int CalculateUncutHeight(const CSRect& rect) const;

    // Around the words and, unless only these are asked for, the pictures and boxes of separators. What sticks out of the
    // block does not count.
    CSRect CalculateObjectsRect(bool isWordsOnly) const;

    // Measures of the text that was surely read. The page calls this for the blocks of the tree.
    void CalculateTextProperties();
    const CSRect& GetContentRect() const { return contentRect; } // empty without such text
    int GetTextHeight() const { return textHeight; } // this and the gaps are -1 when unknown
    int GetLineGap() const { return lineGap; }
    int GetWordGap() const { return wordGap; }

    // The worst cut between the children: the worst quality without children, the best when no cut was needed.
    CQuality GetInnerCutsQuality() const;

    int TextDirection; // `TBlockDirection`
    TTextDirectionEvidence DirectionEvidence;

private:
    CRxycPage& page;
    Kst::CPtr<CSplitPoint> boundaries[4];
    Kst::CPtr<CWordFragments> wordFragments;
    Kst::CArray<CSRect> cutOutRects;
    mutable Kst::CPtr<const Image::IRegion> region;
    mutable CSRect regionRect; // the block's when the region was built
    CSRect contentRect;
    int textHeight = -1;
    int lineGap = -1;
    int wordGap = -1;
    unsigned flags = 0;

    Kst::CPtr<const Image::IRegion> buildRegion() const;
    int calculateUncutLength(const CSRect& rect, bool isVertical) const;
    void calculateTextProperties(bool isVertical);
    void calculateMixedTextProperties();
};

}
