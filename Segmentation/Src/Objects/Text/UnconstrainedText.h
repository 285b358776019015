#pragma once

#include "Objects/DocumentModelObject.h"
#include <optional>

namespace Image {
class IRegion;
}

namespace Folian {

class CAdditionalTextBlock;
class CHandwrittenMarkDocumentModelObject;

// A block of text that stands outside all columns: inside a picture, at a chart, or on a page that is only read.
class CUnconstrainedText : public CDocumentModelObject {
public:
    // The block must have a line; one from text extraction exactly one.
    static Kst::CPtr<CUnconstrainedText> CreateFromAdditionalTextBlock(
        const CAdditionalTextBlock& block, bool modeFlag, Scrivo::IPageObjects* pageObjects);
    ~CUnconstrainedText() override;

    // How many pixels the text grows to all sides when it becomes a block of the layout; at first 3/2 point.
    int GetMargin() const { return margin; }
    void SetMargin(int value) { margin = value; }

    int GetLineHeight() const { return lineHeight; } // median
    int GetLineGap() const { return lineGap; } // white between two lines, -1 for a single one
    int GetLinesCount() const { return linesCount; }

    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    bool HasModeFlag() const { return hasModeFlag; } // see the text block of the layout
    void SetModeFlag(bool value) { hasModeFlag = value; }
    bool IsFromTextExtraction() const { return isFromTextExtraction; }
    const std::optional<unsigned char>& GetOptionalAttribute() const { return optionalAttribute; }

    Image::IRegion* GetOwnRegion() const; // or null, see `GetObjectRegion`

    // Handwriting that belongs to the text, which grows over it.
    const Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& GetAddedObjects() const { return addedObjects; }
    void AddObject(CHandwrittenMarkDocumentModelObject* mark);

    // Moves a text that was found on a part of the page to the page. Both show the same image.
    void ConvertCoordinates(const Scrivo::IPageObjects& source, const Scrivo::IPageObjects& target);

private:
    int margin;
    int lineHeight;
    int lineGap = -1;
    int linesCount;
    bool isInverted;
    bool hasModeFlag;
    bool isFromTextExtraction;
    std::optional<unsigned char> optionalAttribute;
    bool isVertical;
    Kst::CPtr<Image::IRegion> region;
    Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>> addedObjects;

    CUnconstrainedText(const CAdditionalTextBlock& block, bool modeFlag, Scrivo::IPageObjects* pageObjects);
};

// The text's own region, else a new one of its rectangle.
Kst::CPtr<Image::IRegion> GetObjectRegion(const CUnconstrainedText& text);

}
