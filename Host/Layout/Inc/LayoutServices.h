#pragma once

#include <Object.h>

namespace Scrivo {

// "Scrivo.LanguageServices"; may be used from any thread.
class ILanguageServices : public virtual Kst::IObject {
public:
    // Whether letters stand side by side, so that monospaced text can be told. The second argument is not used.
    virtual bool IsAlphabetic(int languageKind, int secondKind) const = 0;
};

// "Scrivo.ValidationServices"; may be used from any thread.
class IValidationServices : public virtual Kst::IObject {
public:
    virtual bool IsValidLanguageKind(int value) const = 0;
    // Whether the object is a complete layout.
    virtual bool IsValidObject(const Kst::IObject* object) const = 0;
};

}
