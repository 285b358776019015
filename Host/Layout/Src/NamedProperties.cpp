#include "NamedProperties.h"

#include "ContentArchive.h"

namespace Scrivo {

Kst::CPtr<Kst::IObject> CNamedProperties::GetProperty(const Kst::CUnicodeString& name) const {
    const auto found = values.find(name);
    return found == values.end() ? Kst::CPtr<Kst::IObject>() : found->second;
}

void CNamedProperties::SetProperty(const Kst::CUnicodeString& name, Kst::IObject* value) {
    if (value == nullptr)
        values.erase(name);
    else
        values[name] = value;
}

void CNamedProperties::CopyProperties(const IPropertySet& from) {
    values = Kst::ClassCast<const CNamedProperties>(&from).values;
}

void CNamedProperties::serializeProperties(Kst::CArchive& archive) {
    int count = static_cast<int>(values.size());
    archive.SerializeSmallValue(count);
    if (archive.IsStoring()) {
        for (auto& [name, value] : values) {
            Kst::CUnicodeString storedName = name;
            archive.SerializeString(storedName);
            SerializeElement(archive, value);
        }
        return;
    }
    archive.CheckData(count >= 0);
    values.clear();
    for (int i = 0; i < count; i++) {
        Kst::CUnicodeString name;
        archive.SerializeString(name);
        SerializeElement(archive, values[name]);
    }
}

}
