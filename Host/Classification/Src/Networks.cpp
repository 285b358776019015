#include "Networks.h"

#include "InkReader.h"

#include <Classification.h>
#include <Images.h>
#include <ImageServices.h>
#include <ObjectFactory.h>

#include <algorithm>
#include <cstring>

namespace Folian {

namespace {

constexpr int InkCellSize = 8; // pixels
constexpr int LeastRowBandThickness = 1; // points
constexpr int LeastColumnBandThickness = 4;

// A map of the size of the input that is filled row by row.
class CMapWriter {
public:
    explicit CMapWriter(const Image::IImageInfo& input) {
        Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")
            ->CreateGrayImage(map, input.GetWidth(), input.GetHeight(), input.GetXResolution(), 4);
        writer = Kst::InterfaceCast<Image::IGrayImageWriter>(map->GetWriter());
    }

    void WriteRow(int y, const Kst::CArray<unsigned char>& values) {
        std::memcpy(writer->GetRow(y), values.GetPtr(), values.Size());
        writer->ReleaseRow(y);
    }
    const Kst::CPtr<Image::IImage>& GetMap() const { return map; }

private:
    Kst::CPtr<Image::IImage> map;
    Kst::CPtr<Image::IGrayImageWriter> writer;
};

// Every target has one map.
class CMapsNetwork : public CImageToImageClassifier {
public:
    explicit CMapsNetwork(std::initializer_list<const char16_t*> names) {
        Kst::CArray<Kst::CUnicodeString> targetNames;
        for (const char16_t* name : names) {
            targetNames.Add(name);
            outputDescriptions.Add({1, name});
        }
        targets = CClassificationTargets(targetNames);
    }

    const CClassificationTargets& GetTargets() const override { return targets; }
    const Kst::CArray<COutputDescription>& GetOutputDescriptions() const override { return outputDescriptions; }
    void Classify(const Image::IImage& image, const Kst::CArray<Kst::CPtr<Image::IImage>>&,
        Kst::CArray<Kst::CPtr<Image::IImage>>& outputs, Image::ICompoundCoordinatesConverter&, bool) const override {
        outputs.DeleteAll();
        createMaps(CInkReader(image), outputs);
    }

private:
    CClassificationTargets targets;
    Kst::CArray<COutputDescription> outputDescriptions;

    virtual void createMaps(const CInkReader& image, Kst::CArray<Kst::CPtr<Image::IImage>>& maps) const = 0;
};

class CInkMap : public CMapsNetwork {
public:
    CInkMap() : CMapsNetwork({u"Text"}) {}

private:
    void createMaps(const CInkReader& image, Kst::CArray<Kst::CPtr<Image::IImage>>& maps) const override {
        const int width = image.GetWidth();
        const int height = image.GetHeight();
        CMapWriter writer(image.GetInfo());
        Kst::CArray<int> blackCounts; // of the cells of a row
        Kst::CArray<unsigned char> values;
        values.SetSize(width);
        for (int top = 0; top < height; top += InkCellSize) {
            const int bottom = std::min(top + InkCellSize, height);
            blackCounts.DeleteAll();
            blackCounts.SetSize((width + InkCellSize - 1) / InkCellSize);
            for (int y = top; y < bottom; y++)
                image.ForEachBlackPixel(y, [&blackCounts](int x) { blackCounts[x / InkCellSize]++; });
            for (int x = 0; x < width; x++) {
                const int left = x - x % InkCellSize;
                const int pixels = (std::min(left + InkCellSize, width) - left) * (bottom - top);
                values[x] = static_cast<unsigned char>(std::min(255, 1020 * blackCounts[x / InkCellSize] / pixels));
            }
            for (int y = top; y < bottom; y++)
                writer.WriteRow(y, values);
        }
        maps.Add(writer.GetMap());
    }
};

// The rows or columns of an image.
struct CLines {
    explicit CLines(int count) {
        BlackCounts.SetSize(count);
        HasContent.SetSize(count);
    }

    Kst::CArray<int> BlackCounts;
    Kst::CArray<bool> HasContent; // a black pixel that belongs to no rule across

    // True for a row or column of which at least three quarters are black.
    bool IsRuled(int index, int length) const { return 4 * BlackCounts[index] >= 3 * length; }
};

// 255 for the lines in bands of blank or ruled lines that do not touch the edge, 0 for the others.
Kst::CArray<unsigned char> findBands(const CLines& lines, int length, int leastPoints, int resolution) {
    const int count = lines.BlackCounts.Size();
    Kst::CArray<unsigned char> bands;
    bands.SetSize(count);
    for (int begin = 0, end; begin < count; begin = end + 1) {
        end = begin;
        while (end < count && (lines.IsRuled(end, length) || !lines.HasContent[end]))
            end++;
        if (begin > 0 && end < count && 72 * (end - begin) >= leastPoints * resolution)
            std::fill(bands.begin() + begin, bands.begin() + end, 255);
    }
    return bands;
}

class CBlankBands : public CMapsNetwork {
public:
    CBlankBands()
        : CMapsNetwork({u"HorzSplitPoints", u"VertSplitPoints", u"BinaryHorzSplitPoints", u"BinaryVertSplitPoints"}) {}

private:
    void createMaps(const CInkReader& image, Kst::CArray<Kst::CPtr<Image::IImage>>& maps) const override {
        const int width = image.GetWidth();
        const int height = image.GetHeight();
        CLines rows(height);
        CLines columns(width);
        for (int y = 0; y < height; y++) {
            image.ForEachBlackPixel(y, [&](int x) {
                rows.BlackCounts[y]++;
                columns.BlackCounts[x]++;
            });
        }
        for (int y = 0; y < height; y++) {
            image.ForEachBlackPixel(y, [&](int x) {
                rows.HasContent[y] = rows.HasContent[y] || !columns.IsRuled(x, height);
                columns.HasContent[x] = columns.HasContent[x] || !rows.IsRuled(y, width);
            });
        }
        const Image::IImageInfo& info = image.GetInfo();
        const auto rowBands = findBands(rows, width, LeastRowBandThickness, info.GetYResolution());
        const auto columnBands = findBands(columns, height, LeastColumnBandThickness, info.GetXResolution());

        CMapWriter horzSplits(info);
        CMapWriter vertSplits(info);
        Kst::CArray<unsigned char> values;
        values.SetSize(width);
        for (int y = 0; y < height; y++) {
            std::fill(values.begin(), values.end(), rowBands[y]);
            horzSplits.WriteRow(y, values);
            vertSplits.WriteRow(y, columnBands);
        }
        for (const CMapWriter* writer : {&horzSplits, &vertSplits, &horzSplits, &vertSplits})
            maps.Add(writer->GetMap());
    }
};

}

bool IsKnownNetwork(const Kst::CUnicodeString& name) {
    return name == u"InkMap" || name == u"BlankBands";
}

Kst::CPtr<CImageToImageClassifier> CreateNetwork(const Kst::CUnicodeString& name) {
    Kst::Check(IsKnownNetwork(name));
    if (name == u"InkMap")
        return new CInkMap;
    return new CBlankBands;
}

}
