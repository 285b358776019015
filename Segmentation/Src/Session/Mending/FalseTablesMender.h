#pragma once

#include <Object.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class CFoundTableBlock;
class IPageRecognizer;

// Makes text again of typed lines that look like a table, as those of a program in a printed text.
class CFalseTablesMender {
public:
    // The recognizer may be null; then all tables stay.
    CFalseTablesMender(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer);
    ~CFalseTablesMender();

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;

    bool isTypedText(const CFoundTableBlock& table, bool isInverted) const;
};

}
