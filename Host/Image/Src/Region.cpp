/*
 * Implements the region interface over a CPixelSet and stores regions in archives. Nearly every
 * method hands its work to the set, after `of` has reached into the other region where there is
 * one. Methods that yield several regions first collect plain sets and then wrap each in an
 * object. An archive holds the list of rectangles rather than the rows, and loading checks their
 * order before the set is rebuilt. GetPixels and CreateRegion let code that knows only IRegion get
 * at the pixels and make new regions.
 */
#include <Archive.h>
#include <Errors.h>
#include <Region.h>

#include "PixelSet.h"
#include "ProcessHeap.h"
#include "Registration.h"

namespace Image {

namespace {

constexpr int ArchiveVersion = 1;

// The second base supplies operator new, so each `new CRegion` here takes its memory from the
// process heap, whatever heap is current.
class CRegion final : public IRegion, public CProcessHeapObject {
public:
    CRegion() = default;
    explicit CRegion(CPixelSet&& content) : pixels(std::move(content)) {}

    const CPixelSet& GetPixels() const { return pixels; }

    // The inner copy is needed because the constructor takes over the set it is given; without it
    // this region would have to give up its own pixels.
    Kst::CPtr<IRegion> Copy() const override { return new CRegion(CPixelSet(pixels)); }
    void Assign(const IRegion& other) override { pixels = of(other); }
    void SetRect(const Kst::CRect& rect) override { pixels.SetRect(rect); }
    void SetRects(const Kst::CArray<Kst::CRect>& rects) override { pixels.SetRects(rects.GetPtr(), rects.Size()); }
    void SetRuns(const CRleRun* runs, int rowCount, const Kst::CPoint& origin) override {
        pixels.SetRuns(runs, rowCount, origin);
    }
    void SetPolygon(const Kst::CArray<Kst::CPoint>& points) override {
        pixels.SetPolygon(points.GetPtr(), points.Size());
    }

    void IntersectRect(const Kst::CRect& rect) override { pixels.IntersectRect(rect); }
    void Intersect(const IRegion& other) override { pixels.Intersect(of(other)); }
    void UniteRect(const Kst::CRect& rect) override { pixels.UniteRect(rect); }
    void Unite(const IRegion& other) override { pixels.Unite(of(other)); }
    void SubtractRect(const Kst::CRect& rect) override { pixels.SubtractRect(rect); }
    void SubtractRegion(const IRegion& other) override { pixels.Subtract(of(other)); }
    void Xor(const IRegion& other) override { pixels.Xor(of(other)); }

    void Inflate(int dx, int dy) override { pixels.Inflate(dx, dy); }
    void Offset(int dx, int dy) override { pixels.Offset(dx, dy); }
    void Transpose() override { pixels.Transpose(); }

    bool IsEmpty() const override { return pixels.IsEmpty(); }
    bool IsRectangular() const override { return pixels.IsPlain(); }
    bool IsConnected() const override { return pixels.IsConnected(); }
    bool Equals(const IRegion& other) const override { return pixels.Equals(of(other)); }
    bool IntersectsRect(const Kst::CRect& rect) const override { return pixels.IntersectsRect(rect); }
    bool Intersects(const IRegion& other) const override { return pixels.Intersects(of(other)); }
    bool ContainsRect(const Kst::CRect& rect) const override { return pixels.ContainsRect(rect); }
    bool ContainsRegion(const IRegion& other) const override { return pixels.Contains(of(other)); }

    Kst::CRect GetBoundingRect() const override { return pixels.GetBoundingRect(); }
    std::int64_t GetArea() const override { return pixels.GetArea(); }
    std::int64_t GetPixelCountInRect(const Kst::CRect& rect) const override { return pixels.GetPixelCountInRect(rect); }
    std::int64_t GetCommonArea(const IRegion& other) const override { return pixels.GetCommonArea(of(other)); }

    const CRleRun* GetRowRuns(int y) const override { return pixels.GetRowRuns(y); }
    void GetRects(Kst::CArray<Kst::CRect>& rects) const override { pixels.GetRects(rects); }
    void GetSimplifiedRects(Kst::CArray<Kst::CRect>& rects) const override { pixels.GetSimplifiedRects(rects); }
    // Gives the same list as GetRects, with no further normalizing step.
    void GetNormalizedRects(Kst::CArray<Kst::CRect>& rects) const override { pixels.GetRects(rects); }
    void GetComponents(Kst::CArray<Kst::CPtr<IRegion>>& parts, bool cornersSeparate) const override {
        // A temporary list: createRegions moves the sets out of it, so they are left without their
        // content afterwards.
        Kst::CArray<CPixelSet> sets;
        pixels.GetComponents(sets, cornersSeparate);
        createRegions(sets, parts);
    }
    void GetHoles(Kst::CArray<Kst::CPtr<IRegion>>& holes, bool cornersJoin) const override {
        Kst::CArray<CPixelSet> sets;
        pixels.GetHoles(sets, cornersJoin);
        createRegions(sets, holes);
    }

    void Serialize(Kst::CArchive& archive) override;

private:
    CPixelSet pixels;

    // There is no other class of regions.
    static const CPixelSet& of(const IRegion& region) { return static_cast<const CRegion&>(region).pixels; }
    static void createRegions(Kst::CArray<CPixelSet>& sets, Kst::CArray<Kst::CPtr<IRegion>>& regions);
};

// Whether these two can follow each other in the listing of a region.
bool isInOrder(const Kst::CRect& first, const Kst::CRect& second) {
    const bool isSameBand = first.Top == second.Top && first.Bottom == second.Bottom;
    return isSameBand ? first.Right <= second.Left : first.Bottom <= second.Top;
}

const Kst::CClassRegistrar<CRegion> regionRegistrar(u"Image.Region");

// Replaces what `regions` held, keeps the order of the sets and takes over their content.
void CRegion::createRegions(Kst::CArray<CPixelSet>& sets, Kst::CArray<Kst::CPtr<IRegion>>& regions) {
    regions.DeleteAll();
    regions.SetBufferSize(sets.Size());
    for (CPixelSet& set : sets)
        regions.Add(new CRegion(std::move(set)));
}

void CRegion::Serialize(Kst::CArchive& archive) {
    Kst::CArray<Kst::CRect> rects;
    if (archive.IsStoring()) {
        pixels.GetRects(rects);
        archive.WriteInt(ArchiveVersion);
        archive.WriteInt(rects.Size());
        for (const Kst::CRect& rect : rects) {
            // This order of the four values is part of the format; the loop that reads them must
            // match it.
            for (int value : {rect.Left, rect.Top, rect.Right, rect.Bottom})
                archive.WriteInt(value);
        }
        return;
    }
    const int version = archive.ReadInt();
    // An unknown version gives -1, so it fails the same check as a negative count, and no count is
    // read from data of another layout.
    const int count = version == ArchiveVersion ? archive.ReadInt() : -1;
    archive.CheckData(count >= 0);
    // `count` isn't used to reserve room: the list grows only as rectangles are read and pass the
    // check.
    for (int i = 0; i < count; i++) {
        Kst::CRect rect;
        // Pointers, so that the values land in `rect` itself.
        for (int* value : {&rect.Left, &rect.Top, &rect.Right, &rect.Bottom})
            *value = archive.ReadInt();
        // The union of rectangles that cross each other could have far more of them than the archive.
        archive.CheckData(!rect.IsEmpty() && (i == 0 || isInOrder(rects.Last(), rect)));
        rects.Add(rect);
    }
    // The region's pixels are replaced only here, after the whole list has been read and checked.
    // A count of 0 passes an empty list.
    pixels.SetRects(rects.GetPtr(), rects.Size());
}

}

// The cast relies on CRegion being the only class of regions. The reference points into the region
// object, so it must not be used after that object is gone.
const CPixelSet& GetPixels(const IRegion& region) {
    return static_cast<const CRegion&>(region).GetPixels();
}

Kst::CPtr<IRegion> CreateRegion(CPixelSet pixels) {
    return new CRegion(std::move(pixels));
}

}
