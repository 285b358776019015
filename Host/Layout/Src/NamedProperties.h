#pragma once

#include <map>
#include <PropertySet.h>

namespace Scrivo {

// The property set of a layout or a table block.
class CNamedProperties : public IPropertySet {
public:
    Kst::CPtr<Kst::IObject> GetProperty(const Kst::CUnicodeString& name) const override;
    void SetProperty(const Kst::CUnicodeString& name, Kst::IObject* value) override;
    void CopyProperties(const IPropertySet& from) override;

protected:
    void serializeProperties(Kst::CArchive& archive);

private:
    std::map<Kst::CUnicodeString, Kst::CPtr<Kst::IObject>> values;
};

}
