#pragma once

#include <Blocks.h>
#include <LayoutServices.h>
#include <PageDescription.h>
#include <PropertySet.h>
#include <TextBlockSettings.h>
#include <TextOrientation.h>

namespace Scrivo {

// "Scrivo.Layout", also an IPropertySet: the result of a page analysis, a tree of blocks. Layouts are copied with
// Kst::CopyObject and compared with Kst::IsEqualBySerialization. One thread at a time uses one layout.
class ILayout : public virtual Kst::IObject {
public:
    virtual IContainerBlock* GetRoot() const = 0;

    // 0 new, 1 complete.
    virtual int GetState() const = 0;
    virtual void SetState(int state) = 0;
};

}
