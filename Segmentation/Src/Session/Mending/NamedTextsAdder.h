#pragma once

#include <DebugInfoLogger.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class IPageRecognizer;

// Names with texts beside them, as what a function takes. The longest name stands as close to its text as two words do, so
// that a reading of the page may take them for lines of text, but all texts begin at one place.
class CNamedTextsAdder : private CDebugInfoLogger {
public:
    // Both must outlive it; the recognizer may be null.
    CNamedTextsAdder(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
        : pageObjects(pageObjects), recognizer(recognizer) {}

    void Add(CFoundLayout& foundLayout) const;

private:
    Scrivo::IPageObjects* const pageObjects;
    IPageRecognizer* const recognizer;
};

}
