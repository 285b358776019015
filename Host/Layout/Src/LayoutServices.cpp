#include <Layout.h>

#include <LanguageKind.h>
#include <ObjectFactory.h>

namespace Scrivo {

namespace {

class CLanguageServices : public ILanguageServices {
public:
    bool IsAlphabetic(int languageKind, int /*secondKind*/) const override {
        return !Folian::IsCjkLanguageKind(static_cast<TLanguageKind>(languageKind));
    }
};

class CValidationServices : public IValidationServices {
public:
    bool IsValidLanguageKind(int value) const override { return Folian::IsLanguageKind(value); }
    bool IsValidObject(const Kst::IObject* object) const override {
        const auto* layout = dynamic_cast<const ILayout*>(object);
        return layout != nullptr && layout->GetState() == 1;
    }
};

const Kst::CClassRegistrar<CLanguageServices> languageClass(u"Scrivo.LanguageServices");
const Kst::CClassRegistrar<CValidationServices> validationClass(u"Scrivo.ValidationServices");

}

}
