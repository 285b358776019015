#pragma once

#include <Object.h>
#include <RectangularArea.h>

namespace Image {
class IRegion;
}

namespace Folian {

// How an incut was found. A set of sources is a word with bit i for value i; as options of a search the same bits choose
// the passes.
enum TIncutSource {
    IS_SeparatorBox,
    IS_InvertedZone,
    IS_VerticalSplit,
    IS_BlackSeparator,
    IS_DottedSeparator,
    IS_GradientSeparator,
    IS_WhiteSeparator,
    IS_NoiseCluster,
    IS_GapBalance, // only an option: the white on both sides decides over the side
    IS_PictureObject,
    IS_RasterImageFragment,
    IS_ParagraphDropCap
};

// Something that cuts into a text column from one side, so that the lines run shorter beside it: a framed box, a
// picture, a drop capital, text behind a vertical rule.
class CTextColumnIncut {
public:
    CTextColumnIncut();
    CTextColumnIncut(const CTextColumnIncut& other);
    CTextColumnIncut(CTextColumnIncut&& other) noexcept;
    CTextColumnIncut& operator=(const CTextColumnIncut& other);
    CTextColumnIncut& operator=(CTextColumnIncut&& other) noexcept;
    ~CTextColumnIncut();

    const CSRect& GetRect() const { return rect; }
    void SetRect(const CSRect& value) { rect = value; }
    // The exact shape, else a new region of the rectangle. Null takes the shape away.
    Kst::CPtr<Image::IRegion> GetRegion() const;
    void SetRegion(Image::IRegion* value);
    bool HasOwnRegion() const { return region != nullptr; }

    int GetWidth() const { return width; } // how far it reaches into the column
    void SetWidth(int value) { width = value; }

    // The edge of the column that it cuts. Setting one side to false leaves the other one alone.
    bool IsLeft() const { return side == S_Left; }
    void SetLeft(bool value) { setSide(S_Left, value); }
    bool IsRight() const { return side == S_Right; }
    void SetRight(bool value) { setSide(S_Right, value); }

    unsigned GetSources() const { return sources; }
    void AddSource(TIncutSource source) { sources |= 1u << source; }
    void AddSources(unsigned mask) { sources |= mask; }

    // The object of the page that it is, or null.
    bool HasObject() const { return object != nullptr; }
    CRectangularObject* GetObject() const { return object.Ptr(); }
    void SetObject(CRectangularObject* value);

    bool IsSingleObject() const { return has(F_SingleObject); } // and not a group
    void SetSingleObject(bool value) { set(F_SingleObject, value); }
    bool IsFromSeparatorBox() const { return has(F_FromSeparatorBox); }
    void SetFromSeparatorBox(bool value) { set(F_FromSeparatorBox, value); }
    // A block made of the incut ends at its inner edge and not at the edge of the column.
    bool KeepsOwnEdge() const { return has(F_KeepsOwnEdge); }
    void SetKeepsOwnEdge(bool value) { set(F_KeepsOwnEdge, value); }
    bool IsSpanningColumns() const { return has(F_SpanningColumns); } // more than one of a page
    void SetSpanningColumns(bool value) { set(F_SpanningColumns, value); }

private:
    enum TSide { S_None, S_Left, S_Right };
    enum TFlag : unsigned {
        F_SingleObject = 0x1,
        F_FromSeparatorBox = 0x2,
        F_KeepsOwnEdge = 0x4,
        F_SpanningColumns = 0x8
    };

    CSRect rect;
    int width = 0;
    TSide side = S_None;
    unsigned sources = 0;
    Kst::CPtr<Image::IRegion> region;
    Kst::CPtr<CRectangularObject> object;
    unsigned flags = 0;

    void setSide(TSide newSide, bool value);
    bool has(TFlag flag) const { return (flags & flag) != 0; }
    void set(TFlag flag, bool value) { flags = value ? flags | flag : flags & ~flag; }
};

}
