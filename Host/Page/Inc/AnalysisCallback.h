#pragma once

#include <Object.h>
#include <UnicodeString.h>

namespace Folian {

// What the caller of an analysis wants to hear while it runs. May be null everywhere.
class IAnalysisCallback : public virtual Kst::IObject {
public:
    // Answers false to cancel. `progress` is -1: unknown.
    virtual bool ShouldContinue(int progress) = 0;

    // Codes: 17 (empty text, no object), 20 oversized page, 21 no table structure (object: the table block).
    virtual void Notify(int code, const Kst::CUnicodeString& text, Kst::IObject* object) = 0;
};

}
