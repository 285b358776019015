#include "PageMapping.h"
#include "RunRows.h"
#include "Transposition.h"
#include <Region.h>
#include <TextOrientation.h>

#include <algorithm>

namespace Folian {

namespace {

void mirror(int& begin, int& end, int length) {
    const int oldBegin = begin;
    begin = length - end;
    end = length - oldBegin;
}

template <class TMap> void mapRects(Image::IRegion& region, TMap mapRect) {
    Kst::CArray<Kst::CRect> rects;
    region.GetRects(rects);
    for (Kst::CRect& rect : rects)
        mapRect(rect);
    region.SetRects(rects);
}

void mirrorRuns(int width, CRunRow& runs) {
    runs.pop_back();
    std::reverse(runs.begin(), runs.end());
    for (Image::CRleRun& run : runs)
        run = {static_cast<short>(width - run.End), static_cast<short>(width - run.Start)};
    runs.push_back(Image::RleRowEnd);
}

}

CPageMapping::CPageMapping(const Kst::CSize& size) : part{0, 0, size.Width, size.Height} {
}

CPageMapping::CPageMapping(const Kst::CRect& part, int rotation, bool isMirrored)
    : part(part),
      isTransposed(rotation == Scrivo::RT_Clockwise || rotation == Scrivo::RT_Counterclockwise),
      isMirroredX((rotation == Scrivo::RT_Clockwise || rotation == Scrivo::RT_UpsideDown) != isMirrored),
      isMirroredY(rotation == Scrivo::RT_Counterclockwise || rotation == Scrivo::RT_UpsideDown) {
    Kst::Check(rotation >= Scrivo::RT_None && rotation <= Scrivo::RT_UpsideDown);
}

CPageMapping CPageMapping::Then(const CPageMapping& next) const {
    CPageMapping result;
    result.part = next.part;
    MapBack(result.part);
    result.isTransposed = isTransposed != next.isTransposed;
    result.isMirroredX = next.isMirroredX != (next.isTransposed ? isMirroredY : isMirroredX);
    result.isMirroredY = next.isMirroredY != (next.isTransposed ? isMirroredX : isMirroredY);
    return result;
}

Kst::CSize CPageMapping::GetSize() const {
    return isTransposed ? Kst::CSize{part.Height(), part.Width()} : Kst::CSize{part.Width(), part.Height()};
}

bool CPageMapping::IsIdentity() const {
    return part.Left == 0 && part.Top == 0 && !isTransposed && !isMirroredX && !isMirroredY;
}

int CPageMapping::MapRotation(int rotation) const {
    // Where the tops of the letters point, by rotation.
    static constexpr Kst::CPoint Tops[] = {{0, -1}, {-1, 0}, {1, 0}, {0, 1}};
    Kst::CPoint top = Tops[rotation];
    if (isTransposed)
        std::swap(top.X, top.Y);
    if (isMirroredX)
        top.X = -top.X;
    if (isMirroredY)
        top.Y = -top.Y;
    int result = 0;
    while (Tops[result].X != top.X || Tops[result].Y != top.Y)
        result++;
    return result;
}

int CPageMapping::MapRotationBack(int rotation) const {
    int result = 0;
    while (MapRotation(result) != rotation)
        result++;
    return result;
}

void CPageMapping::Map(Kst::CRect& rect) const {
    rect.OffsetRect(-part.Left, -part.Top);
    if (isTransposed)
        rect = Transpose(rect);
    if (isMirroredX)
        mirror(rect.Left, rect.Right, GetSize().Width);
    if (isMirroredY)
        mirror(rect.Top, rect.Bottom, GetSize().Height);
}

void CPageMapping::MapBack(Kst::CRect& rect) const {
    if (isMirroredX)
        mirror(rect.Left, rect.Right, GetSize().Width);
    if (isMirroredY)
        mirror(rect.Top, rect.Bottom, GetSize().Height);
    if (isTransposed)
        rect = Transpose(rect);
    rect.OffsetRect(part.Left, part.Top);
}

void CPageMapping::Map(Kst::CPoint& point) const {
    Kst::CRect pixel = {point.X, point.Y, point.X + 1, point.Y + 1};
    Map(pixel);
    point = {pixel.Left, pixel.Top};
}

void CPageMapping::MapBack(Kst::CPoint& point) const {
    Kst::CRect pixel = {point.X, point.Y, point.X + 1, point.Y + 1};
    MapBack(pixel);
    point = {pixel.Left, pixel.Top};
}

void CPageMapping::Map(Image::IRegion& region) const {
    if (!IsIdentity())
        mapRects(region, [this](Kst::CRect& rect) { Map(rect); });
}

void CPageMapping::MapBack(Image::IRegion& region) const {
    if (!IsIdentity())
        mapRects(region, [this](Kst::CRect& rect) { MapBack(rect); });
}

Kst::CPtr<Image::IImage> CPageMapping::MapImage(
    const Image::IImage& image, const Image::IRegion& region, bool isInverted) const {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(image);
    // Mirrored before the transposition, along the axes of the source.
    const bool areRunsMirrored = isTransposed ? isMirroredY : isMirroredX;
    const bool areRowsMirrored = isTransposed ? isMirroredX : isMirroredY;

    const Kst::CPtr<Image::IImage> result =
        CreateBlackWhiteImage(part.Width(), part.Height(), image.GetImageInfo()->GetXResolution());
    const Kst::CPtr<Image::IRLEImageWriter> writer = GetRunsWriter(*result);
    CRunRow runs;
    for (int y = part.Top; y < part.Bottom; y++) {
        if (isInverted)
            SubtractRuns(region.GetRowRuns(y), reader->GetRow(y), runs);
        else
            IntersectRuns(region.GetRowRuns(y), reader->GetRow(y), runs);
        reader->ReleaseRow(y);
        for (Image::CRleRun& run : runs) {
            if (!IsRowEnd(run))
                run = {static_cast<short>(run.Start - part.Left), static_cast<short>(run.End - part.Left)};
        }
        if (areRunsMirrored)
            mirrorRuns(part.Width(), runs);
        WriteRow(*writer, areRowsMirrored ? part.Bottom - 1 - y : y - part.Top, runs);
    }
    return isTransposed ? TransposeImage(*result) : result;
}

}
