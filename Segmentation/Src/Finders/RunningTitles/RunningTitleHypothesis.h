#pragma once

#include <Object.h>
#include <Quality.h>
#include <RectangularArea.h>

namespace Folian {

class CRunningTitleDocumentModelObject;

// A text that may be a running title of the page.
class CRunningTitleHypothesis : public CRectangularObject {
public:
    ~CRunningTitleHypothesis() override;

    // The side of the page that the title stands on: the top or, for one found at a side, the left one.
    bool IsTop() const { return isTop; }
    virtual bool IsVertical() const = 0; // the text, not the side
    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }

    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    void MultiplyQuality(CQuality factor) { quality = quality * factor; }

    // What it becomes once it is rated; null until then.
    CRunningTitleDocumentModelObject* GetObject() const;
    void SetObject(CRunningTitleDocumentModelObject* newObject);
    bool IsSure() const { return isSure; }
    void SetSure(bool value) { isSure = value; }

protected:
    CRunningTitleHypothesis(const CSRect& rect, bool isTop, bool isInverted, CQuality quality);

private:
    const bool isTop;
    bool isInverted;
    CQuality quality;
    bool isSure = false;
    Kst::CPtr<CRunningTitleDocumentModelObject> object;
};

// A title at the left or right side of the page.
class CVertRunningTitleHypothesis : public CRunningTitleHypothesis {
public:
    // The text layer rectangle is the part that the text of the source document confirms; it may be empty.
    CVertRunningTitleHypothesis(const CSRect& rect, bool isLeft, bool isVertical, const CSRect& textLayerRect)
        : CRunningTitleHypothesis(rect, isLeft, false, CQuality::BestQuality),
          isVertical(isVertical),
          textLayerRect(textLayerRect) {}

    bool IsVertical() const override { return isVertical; }
    const CSRect& GetTextLayerRect() const { return textLayerRect; }

private:
    const bool isVertical;
    const CSRect textLayerRect;
};

}
