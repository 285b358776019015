#pragma once

#include <Object.h>
#include <UnicodeString.h>

namespace Scrivo {

// Named objects attached to a layout or a table block, which are cast to this interface. Names are case-sensitive.
class IPropertySet {
public:
    virtual ~IPropertySet() = default;

    // Answers null when the property is not set.
    virtual Kst::CPtr<Kst::IObject> GetProperty(const Kst::CUnicodeString& name) const = 0;
    // Null removes the property.
    virtual void SetProperty(const Kst::CUnicodeString& name, Kst::IObject* value) = 0;
    // Replaces the whole set. The values are shared.
    virtual void CopyProperties(const IPropertySet& from) = 0;
};

}
