#pragma once

#include <DebugInfoLogger.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;

// Short tables below the titles of a page, in which the kinds of things end where their names begin, a space apart. One of
// them alone may be a text whose words stand below each other by chance, but the names of all begin at one place.
class CKindsWithNamesAdder : private CDebugInfoLogger {
public:
    // It must outlive the adder.
    explicit CKindsWithNamesAdder(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {}

    void Add(CFoundLayout& foundLayout) const;

private:
    Scrivo::IPageObjects* const pageObjects;
};

}
