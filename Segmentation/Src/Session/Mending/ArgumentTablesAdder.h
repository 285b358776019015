#pragma once

#include <DebugInfoLogger.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class IPageRecognizer;

// Arguments that stand below each other behind the open bracket of a declaration are a column of their own beside its name.
// A reading of the page may take them for text, as hardly any white parts them from the name.
class CArgumentTablesAdder : private CDebugInfoLogger {
public:
    // Both must outlive it; the recognizer may be null.
    CArgumentTablesAdder(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
        : pageObjects(pageObjects), recognizer(recognizer) {}

    void Add(CFoundLayout& foundLayout) const;

private:
    Scrivo::IPageObjects* const pageObjects;
    IPageRecognizer* const recognizer;
};

}
