#pragma once

#include <Object.h>
#include <Rect.h>

namespace Sidelo {

// A picture inside the source document.
class IDocumentImage : public virtual Kst::IObject {
public:
    virtual unsigned GetNumber() const = 0; // 0, 1, ... in the order of the document
    virtual void GetRect(Kst::CRect& rect) const = 0; // image coordinates

    // Place in the drawing order, on one scale with the text runs.
    virtual int GetOrder() const = 0;

    virtual bool IsBackground() const = 0;
};

}

namespace Folian {

// A character of the text layer.
struct CXCharacter {
    int Code = -1;
    char16_t Char = 0xFFFD;
    short Scale = 100;
    unsigned Flags = 0; // bit 1: to be passed over
    int Reserved1 = 0;
    int Reserved2 = 0;
    Kst::CRect Rect;
    Kst::CRect OwnRect; // more exact than Rect, when not empty
    long long First = 0;
    int FirstIndex = -1;
    long long Second = 0;
    int SecondIndex = -1;
};

// Characters that the source document draws at once.
class IXTextRun : public virtual Kst::IObject {
public:
    virtual int GetCharactersCount() const = 0;
    virtual void GetCharacter(int index, CXCharacter& character) const = 0;
    virtual int GetOrder() const = 0;
    virtual int GetStyle() const = 0; // only equality counts
    virtual int GetWritingMode() const = 0; // `Scrivo::TWritingMode`
    virtual int GetOrientationCode() const = 0; // clockwise quarter turns that bring the text upright
};

// The text of the source document: groups (lines) of runs (words).
class IXTextLayer : public virtual Kst::IObject {
public:
    virtual int GetGroupsCount() const = 0;
    virtual int GetRunsCount(int group) const = 0;
    virtual IXTextRun* GetRun(int group, int run) const = 0;
};

}
