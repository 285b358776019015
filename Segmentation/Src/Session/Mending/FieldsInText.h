#pragma once

#include <PageRecognizer.h>

namespace Folian {

class CFoundTableBlock;
class CLineFragments;

// The last of the names has a colon, and beside them stands a list with bullets, as where a text explains the arguments.
bool AreFieldsWithLists(const CRecognizedText& names, const CRecognizedText& texts);

// Names with colons, each as close to its text and to the line above as in running text. In a table there is more white.
bool AreFieldsInText(const CFoundTableBlock& table, const CRecognizedText& names, const CRecognizedText& text,
    const CLineFragments& pageLines);

}
