#include <HostChecks.h>

#include <LayoutServices.h>
#include <ObjectFactory.h>

namespace Folian {

bool CheckValueWithValidationServices(int languageKind) {
    return Kst::CreateObject<Scrivo::IValidationServices>(u"Scrivo.ValidationServices")
        ->IsValidLanguageKind(languageKind);
}

bool CheckObjectWithValidationServices(const Kst::IObject* object) {
    return Kst::CreateObject<Scrivo::IValidationServices>(u"Scrivo.ValidationServices")->IsValidObject(object);
}

bool CheckLanguagesWithLanguageServices(int languageKind, int secondKind) {
    return Kst::CreateObject<Scrivo::ILanguageServices>(u"Scrivo.LanguageServices")
        ->IsAlphabetic(languageKind, secondKind);
}

}
