#pragma once

namespace Kst {
class IObject;
}

namespace Folian {

// Questions that the host's services answer.

bool CheckValueWithValidationServices(int languageKind); // is it one?
bool CheckObjectWithValidationServices(const Kst::IObject* object); // is it a complete layout?
// Do the letters of the language stand side by side, so that monospaced text can be told?
bool CheckLanguagesWithLanguageServices(int languageKind, int secondKind);

}
