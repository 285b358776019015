#pragma once

#include "FoundLayout/FoundBlock.h"
#include <optional>
#include <Quality.h>

namespace Scrivo {
class ITextOrientation;
}

namespace Folian {

enum TFoundTextKind {
    FTK_Text = 1,
    FTK_TableOfContents = 2,
    FTK_RunningTitle = 3,
    FTK_Caption = 4,
    FTK_NotAnalysed = 5, // left as it is
    FTK_Handwriting = 6
};

class CFoundTextBlock : public CFoundBlock {
public:
    // The region must be one piece.
    explicit CFoundTextBlock(const Image::IRegion* region);
    ~CFoundTextBlock() override;

    int GetInverted() const { return inverted; } // -1 until set, 0 dark on light, 1 light on dark
    void SetInverted(int value) { inverted = value; }

    // Null until set; a complete block has one.
    Scrivo::ITextOrientation* GetTextOrientation() const;
    void SetTextOrientation(Scrivo::ITextOrientation* orientation);

    // 0 until set, then a TFoundTextKind.
    int GetKind() const { return kind; }
    void SetKind(int value) { kind = value; }

    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    bool HasModeFlag() const { return hasModeFlag; } // text of the source document that no other block took
    void SetModeFlag(bool value) { hasModeFlag = value; }
    bool IsVertical() const { return isVertical; } // the text runs from top to bottom
    void SetVertical(bool value) { isVertical = value; }
    bool IsFromTextExtraction() const { return isFromTextExtraction; }
    void SetFromTextExtraction(bool value) { isFromTextExtraction = value; }
    const std::optional<unsigned char>& GetOptionalFlag() const { return optionalFlag; }
    void SetOptionalFlag(const std::optional<unsigned char>& value) { optionalFlag = value; }

    // The lines of the text. They lie within the block.
    const Kst::CArray<Kst::CPtr<const Image::IRegion>>& GetLineRegions() const { return lineRegions; }
    void AddLineRegion(const Image::IRegion* region);

    TFoundBlockType GetType() const override { return FBT_Text; }
    Kst::CPtr<CFoundBlock> Clone() const override; // without the lines

private:
    int inverted = -1;
    Kst::CPtr<Scrivo::ITextOrientation> textOrientation;
    int kind = 0;
    CQuality quality;
    bool hasModeFlag = false;
    bool isVertical = false;
    bool isFromTextExtraction = false;
    std::optional<unsigned char> optionalFlag;
    Kst::CArray<Kst::CPtr<const Image::IRegion>> lineRegions;
};

}
