#pragma once

#include <Object.h>

namespace Scrivo {

// "Scrivo.TextBlockAnalysisParams": what is still to be found out about the text of a block.
class ITextBlockAnalysisParams : public virtual Kst::IObject {
public:
    // 0 a block of the layout, 2 table cells.
    virtual int GetAnalysisMode() const = 0;
    virtual void SetAnalysisMode(int mode) = 0;

    virtual bool GetDetectOrientation() const = 0;
    virtual void SetDetectOrientation(bool shouldDetect) = 0;

    virtual bool GetDetectInversion() const = 0;
    virtual void SetDetectInversion(bool shouldDetect) = 0;
};

// "Scrivo.HandwritingSource": what a recognizer offers when it can read handwriting and detect orientation.
class IHandwritingSource : public virtual Kst::IObject {
public:
    static constexpr unsigned HandwritingWanted = 0x2000;

    virtual unsigned GetFlags() const = 0;
    virtual void SetFlags(unsigned flags) = 0;
};

}
