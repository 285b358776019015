#pragma once

namespace Folian {

// Is it a small mark that says little about the text around it? Colons, brackets and guillemets are not among these,
// but hyphens, accents that stand alone and raised digits are.
bool IsPunctuationChar(char16_t character);

}
