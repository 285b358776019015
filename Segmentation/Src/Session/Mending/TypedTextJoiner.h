#pragma once

#include <Object.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class CRecognizedText;
class IPageRecognizer;
class IPageServicesSession;

// Columns of typed text, as the output of a program, become one block, which is read line by line. That is so only on a
// page in print otherwise: columns of a typewriter may be those of the page.
class CTypedTextJoiner {
public:
    // Both must outlive it; the recognizer may be null.
    CTypedTextJoiner(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer);
    ~CTypedTextJoiner();

    void Join(CFoundLayout& foundLayout) const;

private:
    Scrivo::IPageObjects* const pageObjects;
    IPageRecognizer* const recognizer;
    const Kst::CPtr<IPageServicesSession> pageServices;

    Kst::CPtr<CRecognizedText> recognize(const CSRect& rect) const;
};

}
