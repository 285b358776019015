#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CWordFragment;
class IPageRecognizer;

// Tells how much some fragments look like the pieces of one drop capital: few, of the proportions of a letter and, when
// there is a recognizer, read as a letter of the page's languages. One to three characters of a text layer always do.
// Some languages have no drop capitals.
class CDropCapExpert {
public:
    // Page objects and recognizer may be null. `recognitionOption` is handed to the recognizer.
    CDropCapExpert(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, bool recognitionOption);
    ~CDropCapExpert();

    CQuality CalculateQuality(const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) const;
    CQuality CalculateQuality(const Kst::CArray<const CWordFragment*>& fragments) const;
    CQuality CalculateQuality(const CWordFragment& fragment) const;

private:
    Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    Kst::CPtr<IPageRecognizer> recognizer;
    bool recognitionOption;

    bool areDropCapsUsual() const;
    bool isLetterTestUseful() const;
    CQuality calculateLetterQuality(const CSRect& rect, bool isInverted) const;
};

}
