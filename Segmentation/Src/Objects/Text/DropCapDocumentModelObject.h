#pragma once

#include "Objects/DocumentModelObject.h"
#include <Quality.h>

namespace Folian {

class CWordFragment;

// A large letter that begins a paragraph and reaches down over several lines.
class CDropCapDocumentModelObject : public CDocumentModelObject {
public:
    static Kst::CPtr<CDropCapDocumentModelObject> Create(Scrivo::IPageObjects* pageObjects);
    ~CDropCapDocumentModelObject() override;

    CQuality GetQuality() const { return quality; } // undefined until it is set
    void SetQuality(CQuality value) { quality = value; }
    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }

    // The pieces of the letter. The rectangle grows with them; they can be read once the letter is finished.
    void AddFragment(CWordFragment* fragment);
    void Finalize() { isFinished = true; }
    const Kst::CArray<Kst::CPtr<CWordFragment>>& GetFragments() const;

private:
    CQuality quality;
    Kst::CPreallocatedArray<Kst::CPtr<CWordFragment>, 1> fragments;
    bool isInverted = false;
    bool isVertical = false;
    bool isFinished = false;

    explicit CDropCapDocumentModelObject(Scrivo::IPageObjects* pageObjects);
};

}
