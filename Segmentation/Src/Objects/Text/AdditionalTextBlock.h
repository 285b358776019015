#pragma once

#include <Array.h>
#include <Object.h>
#include <optional>
#include <RectangularArea.h>
#include <SeparatorVariant.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CLineFragment;

// Text that stands outside the paragraphs of a page: in pictures, charts and callouts, or all text of a page that is only
// read and not laid out.
class CAdditionalTextBlock : public CRectangularArea {
public:
    // The optional attribute is carried on to the block of the host.
    CAdditionalTextBlock(const CSRect& rect, bool isInverted, bool isVertical, bool isFromTextExtraction,
        const std::optional<unsigned char>& optionalAttribute = std::nullopt);
    // Copies everything but the separators; the copy has a region of its own.
    CAdditionalTextBlock(const CAdditionalTextBlock& other);
    CAdditionalTextBlock& operator=(const CAdditionalTextBlock&) = delete;
    ~CAdditionalTextBlock();

    bool IsInverted() const { return isInverted; }
    bool IsVertical() const { return isVertical; }
    bool IsFromTextExtraction() const { return isFromTextExtraction; }
    const std::optional<unsigned char>& GetOptionalAttribute() const { return optionalAttribute; }

    const Kst::CArray<Kst::CPtr<CLineFragment>>& GetLines() const { return lines; }
    void AddLine(CLineFragment* line);
    const Kst::CArray<CSeparatorVariant>& GetSeparators() const { return separators; }
    void AddSeparator(const CSeparatorVariant& separator);

    // The median height of the lines across the text; they count by their length and text quality. There must be a
    // line.
    int GetMedianLineHeight() const;

    // The region that was set, else a new one of the rectangle.
    Kst::CPtr<Image::IRegion> GetRegion() const;
    bool HasOwnRegion() const { return region != nullptr; }
    void SetRegion(const Image::IRegion* newRegion); // is copied; must fill the rectangle

private:
    Kst::CArray<Kst::CPtr<CLineFragment>> lines;
    Kst::CArray<CSeparatorVariant> separators;
    mutable int medianLineHeight = -1;
    Kst::CPtr<Image::IRegion> region;
    bool isInverted;
    bool isVertical;
    bool isFromTextExtraction;
    std::optional<unsigned char> optionalAttribute;

    int calculateMedianLineHeight() const;
};

}
