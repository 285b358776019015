#pragma once

#include <Object.h>
#include <Rect.h>

namespace Folian {

// A rectangle on the page. Its address is the identity of an object in maps and sets.
class CRectangularArea {
public:
    CRectangularArea() = default;
    CRectangularArea(const CSRect& rect) : rect(rect) {}

    const CSRect& GetRect() const { return rect; }
    void SetRect(const CSRect& newRect) { rect = newRect; }
    int GetLeft() const { return rect.Left; }
    int GetTop() const { return rect.Top; }
    int GetRight() const { return rect.Right; }
    int GetBottom() const { return rect.Bottom; }

private:
    CSRect rect = {};
};

// Base of everything that a page holds.
class CRectangularObject : public Kst::CFastObject, public CRectangularArea {
public:
    CRectangularObject() = default;
    explicit CRectangularObject(const CSRect& rect) : CRectangularArea(rect) {}
};

}
