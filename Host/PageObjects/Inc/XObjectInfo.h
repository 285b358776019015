#pragma once

#include <Array.h>
#include <BitSet.h>
#include <Object.h>
#include <Rect.h>

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class IXTextRun;

// One thing in the source document that an object of the page comes from. Its kind is told by a cast.
class CXObjectInfoItem : public Kst::CFastObject {};

// Everything in the source document that an object of the page comes from.
class CXObjectInfo : public Kst::CFastObject {
public:
    int Size() const { return items.Size(); }
    CXObjectInfoItem* operator[](int index) const { return items[index].Ptr(); }
    void AddItem(CXObjectInfoItem* item);

private:
    Kst::CArray<Kst::CPtr<CXObjectInfoItem>> items;
};

// A new list of the same items.
Kst::CPtr<CXObjectInfo> CloneXObjectInfo(const CXObjectInfo& info);

// The characters [begin, end) of a text run. Colours are 0xRRGGBB.
class CXTextRunObjectInfo : public CXObjectInfoItem {
public:
    CXTextRunObjectInfo(IXTextRun* run, int begin, int end, int color = 0);
    ~CXTextRunObjectInfo() override;

    IXTextRun* GetRun() const { return run.Ptr(); }
    int GetBegin() const { return begin; }
    int GetEnd() const { return end; }
    int GetColor() const { return color; }

    // Whatever the characters are.
    bool IsSameRun(const CXTextRunObjectInfo& other) const { return run.Ptr() == other.run.Ptr(); }

private:
    Kst::CPtr<IXTextRun> run;
    int begin;
    int end;
    int color;
};

// A picture.
class CXRasterImageObjectInfo : public CXObjectInfoItem {
public:
    explicit CXRasterImageObjectInfo(Sidelo::IDocumentImage* image);
    ~CXRasterImageObjectInfo() override;

    Sidelo::IDocumentImage* GetImage() const { return image.Ptr(); } // or null

private:
    Kst::CPtr<Sidelo::IDocumentImage> image;
};

// A drawing, made of items of several kinds. The rectangle is in image coordinates.
class CXVectorImageObjectInfo : public CXObjectInfoItem {
public:
    CXVectorImageObjectInfo(const Kst::CRect& imageRect, int color, int textDecoration = -1)
        : rect(imageRect), color(color), textDecoration(textDecoration) {}

    Kst::CRect GetRect() const { return rect; }
    int GetColor() const { return color; }
    int GetTextDecorationState() const { return textDecoration; } // 1 belongs to text, 0 does not, -1 unknown
    bool HasItemOfKind(int kind) const { return kinds.Has(kind); }
    void AddItemKind(int kind) { kinds.Include(kind); }

private:
    Kst::CRect rect;
    int color;
    int textDecoration;
    Kst::CDynamicBitSet kinds;
};

}
