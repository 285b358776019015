/*
 * Describes a tick box by its checkmark, its region and whether it is ticked, all of them set in
 * the constructor.
 */
#pragma once

#include "Objects/DocumentModelObject.h"

namespace Image {
class IRegion;
}

namespace Folian {

class CCheckmark;

// A tick box of a form.
class CCheckmarkDocumentModelObject : public CDocumentModelObject {
public:
    CCheckmarkDocumentModelObject(CCheckmark* checkmark, Scrivo::IPageObjects* pageObjects, bool isChecked);
    ~CCheckmarkDocumentModelObject() override;

    const Image::IRegion* GetRegion() const; // never null
    CCheckmark* GetCheckmark() const;
    bool IsChecked() const { return isChecked; }

private:
    // Must stay declared before the region, which is initialized from it.
    Kst::CPtr<CCheckmark> checkmark;
    Kst::CPtr<const Image::IRegion> region;
    bool isChecked;
};

}
