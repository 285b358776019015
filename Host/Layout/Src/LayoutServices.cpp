#include <Layout.h>

#include <ObjectFactory.h>

namespace Scrivo {

namespace {

bool isLanguageKind(int value) {
    return 0 <= value && value <= 14;
}

class CLanguageServices : public ILanguageServices {
public:
    bool IsAlphabetic(int languageKind, int /*secondKind*/) const override {
        Kst::Check(isLanguageKind(languageKind));
        return languageKind < 4 || 6 < languageKind; // not Chinese, Japanese or Korean
    }
};

class CValidationServices : public IValidationServices {
public:
    bool IsValidLanguageKind(int value) const override { return isLanguageKind(value); }
    bool IsValidObject(const Kst::IObject* object) const override {
        const auto* layout = dynamic_cast<const ILayout*>(object);
        return layout != nullptr && layout->GetState() == 1;
    }
};

const Kst::CClassRegistrar<CLanguageServices> languageClass(u"Scrivo.LanguageServices");
const Kst::CClassRegistrar<CValidationServices> validationClass(u"Scrivo.ValidationServices");

}

}
