#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;

// Takes out what looks like a picture only because nobody has read it as text: bullets, fields and rows of buttons, the signs on
// a dark bar, the dark ground of text, and letters beside words that were read. The words on them have blocks of their
// own. Pictures of the source document stay.
class CFalsePicturesRemover : private CDebugInfoLogger {
public:
    explicit CFalsePicturesRemover(Scrivo::IPageObjects* pageObjects);
    ~CFalsePicturesRemover() override;

    void Remove(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const int textHeight;

    int measureTextHeight() const;
    bool isMark(const CSRect& rect) const;
    bool isStrip(const CSRect& rect) const;
    bool isGroundOfText(const CSRect& rect) const;
    bool isSideOfBox(const CSRect& stroke) const;
    bool isUnreadText(const CSRect& rect) const;
    long long getTextArea(const CSRect& rect) const;
};

}
