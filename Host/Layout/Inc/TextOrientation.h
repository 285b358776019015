#pragma once

#include <Object.h>

namespace Scrivo {

// The turn that brings a text or page upright. Clockwise: the text runs from bottom to top.
enum TRotationType { RT_Undefined = -1, RT_None = 0, RT_Clockwise = 1, RT_Counterclockwise = 2, RT_UpsideDown = 3 };

// Vertical writing: upright characters in columns that are read from right to left.
enum TWritingMode { WM_Horizontal = 0, WM_Vertical = 1 };

// "Scrivo.Orientation"
class IOrientation : public virtual Kst::IObject {
public:
    // A TRotationType, at first RT_None.
    virtual int GetRotation() const = 0;
    virtual void SetRotation(int rotation) = 0;

    // 0 or 1. Kept for the caller: nothing here depends on it.
    virtual int GetMirroring() const = 0;
    virtual void SetMirroring(int mirroring) = 0;
};

// "Scrivo.TextOrientation": how the lines of a text run. They are horizontal in the image when (the rotation is a
// quarter turn) equals (the writing is vertical).
class ITextOrientation : public virtual Kst::IObject {
public:
    virtual IOrientation* GetOrientation() const = 0;

    // A TWritingMode, at first WM_Horizontal.
    virtual int GetTextDirection() const = 0;
    virtual void SetTextDirection(int direction) = 0;

    virtual Kst::CPtr<ITextOrientation> Clone() const = 0;
    virtual bool IsEqual(const ITextOrientation* other) const = 0;
};

}
