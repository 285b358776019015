#pragma once

#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

enum TDivisionWordKind { DWK_Text = 0, DWK_InvertedZone = 1, DWK_Separator = 2, DWK_Object = 3 };

// Something that a white way between columns must go around: a piece of a text line or another thing on the page.
class CDivisionWord {
public:
    CDivisionWord(const CSRect& rect, TDivisionWordKind kind);
    // A copy of the region is kept unless it is a plain rectangle.
    CDivisionWord(const Image::IRegion& region, TDivisionWordKind kind);
    CDivisionWord(const CDivisionWord&) = delete;
    CDivisionWord& operator=(const CDivisionWord&) = delete;
    ~CDivisionWord();

    TDivisionWordKind GetKind() const { return kind; }
    const CSRect& GetRect() const { return rect; }
    const Image::IRegion* GetOwnRegion() const { return region.Ptr(); } // null: the rectangle
    Kst::CPtr<Image::IRegion> GetRegion() const; // never null

    // What the word covers on the page; its rectangle may be smaller, to leave a way between lines that touch.
    const CSRect& GetFullRect() const { return fullRect; }
    void SetFullRect(const CSRect& newRect) { fullRect = newRect; }

    // Only text has these. The body is the band of the lower-case letters; of other things it is the whole height.
    CQuality GetTextQuality() const { return textQuality; }
    void SetTextQuality(CQuality quality);
    CQuality GetMarkQuality() const { return markQuality; } // how sure it is a single mark or noise
    void SetMarkQuality(CQuality quality);
    int GetBodyTop() const { return bodyTop; }
    int GetBodyBottom() const { return bodyBottom; }
    int GetBodyHeight() const { return bodyBottom - bodyTop; }
    void SetBodyBounds(int top, int bottom); // inside the word, not empty

    // Whether it was read badly and is not just a mark: there may be anything.
    bool IsDoubtful() const { return textQuality < 341 && markQuality < 512; }

private:
    const TDivisionWordKind kind;
    const CSRect rect;
    const Kst::CPtr<Image::IRegion> region;
    CSRect fullRect;
    CQuality textQuality = CQuality::WorstQuality;
    CQuality markQuality = CQuality::WorstQuality;
    int bodyTop;
    int bodyBottom;
};

// Whether the words have pixels in common.
bool DoWordsMeet(const CDivisionWord& a, const CDivisionWord& b);

// Whether one word stands beside the other: they have rows but no columns in common.
bool AreSideBySide(const CDivisionWord& a, const CDivisionWord& b);
// Whether one word stands above the other.
bool AreStacked(const CDivisionWord& a, const CDivisionWord& b);

}
