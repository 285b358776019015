#pragma once

#include "Objects/CaptionedDocumentModelObject.h"

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class CUnconstrainedText;
class CWordFragment;

// The picture of a program window: its frame, the header strip at the top and the texts and buttons inside.
//
// It is filled first and calculated by `UpdateProperties`, again after every change. What needs that is an internal
// error before.
class CScreenshotDocumentModelObject : public CCaptionedDocumentModelObject {
public:
    static Kst::CPtr<CScreenshotDocumentModelObject> Create(const CSRect& frame, Scrivo::IPageObjects* pageObjects);
    ~CScreenshotDocumentModelObject() override;

    void SetBoxQuality(CQuality quality); // how well separators cover the sides of the frame
    // The height must be that of the header's rectangle by the time of `UpdateProperties`.
    void SetHeader(int height, bool isFound, CQuality quality, CQuality controlsQuality);
    void SetHeaderRect(const CSRect& rect);
    void SetTextHeight(int height, CQuality quality); // at least 1; the quality tells how much it is screen text
    void SetLevels(unsigned char content, unsigned char page); // mean ink inside and of the page
    // The screenshot is an image of the source document that the word refers to.
    void SetDocumentImage(CWordFragment* word, Sidelo::IDocumentImage* image, const CSRect& rect);
    void SetButtons(Kst::CArray<CSRect>&& rects);
    void AddInnerObject(CDocumentModelObject* object); // the text of a callout
    void SetCalloutConnectors(Kst::CArray<const CRectangularArea*>&& objects); // lead to the callouts
    void AddTextObject(CUnconstrainedText* text);

    void UpdateProperties();

    // These need the calculated object.
    const CSRect& GetScreenshotRect() const; // the frame alone
    const CSRect& GetExtendedRect() const; // with the document image
    CQuality GetQuality() const;
    CQuality GetBoxQuality() const;
    int GetHeaderHeight() const;
    bool HasConfidentHeader() const;
    bool IsHeaderFound() const;
    Sidelo::IDocumentImage* GetDocumentImage() const; // or null
    CWordFragment* GetPictureWord() const; // null also when the word reaches out of the frame
    int GetTextHeight() const;
    CQuality GetTextQuality() const;
    int GetContentLevel() const;
    int GetPageLevel() const;

    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& GetInnerObjects() const { return innerObjects; }
    const Kst::CArray<Kst::CPtr<CUnconstrainedText>>& GetTextObjects() const { return textObjects; }
    const Kst::CArray<CSRect>& GetButtons() const { return buttons; }
    const Kst::CArray<const CRectangularArea*>& GetCalloutConnectors() const { return calloutConnectors; }
    const CSRect& GetHeaderRect() const { return headerRect; }

private:
    const CSRect frame;
    CQuality boxQuality;
    int headerHeight = 0;
    bool isHeaderFound = false;
    CQuality headerQuality;
    CQuality headerControlsQuality;
    CSRect headerRect;
    Kst::CPtr<Sidelo::IDocumentImage> documentImage;
    CSRect documentImageRect;
    Kst::CPtr<CWordFragment> pictureWord;
    int textHeight = -1;
    CQuality textQuality = CQuality::BestQuality;
    unsigned char contentLevel = 0;
    unsigned char pageLevel = 0;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> innerObjects;
    Kst::CArray<const CRectangularArea*> calloutConnectors;
    Kst::CArray<CSRect> buttons;
    Kst::CArray<Kst::CPtr<CUnconstrainedText>> textObjects;
    CSRect extendedRect;
    CQuality quality;
    bool isCalculated = false;

    CScreenshotDocumentModelObject(const CSRect& frame, Scrivo::IPageObjects* pageObjects);

    void onCaptionChanged() override { isCalculated = false; }
    CQuality calculateLevelQuality() const;
    CQuality calculateSizeQuality() const;
    CQuality calculateQuality() const;
};

}
