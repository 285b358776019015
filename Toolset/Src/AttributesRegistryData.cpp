#include <AttributesRegistryData.h>

namespace Folian {

namespace {

enum TSwitch { S_Default = -1, S_False = 0, S_True = 1 };
const Kst::CEnum<int> switchNames = {{S_Default, u"Default"}, {S_False, u"False"}, {S_True, u"True"}};

}

void CAttributesRegistryData::Add(int id, const Kst::CUnicodeString& name) {
    items.Add(CItem{id, Kst::CCacheSetupEnum(section, name, S_Default, switchNames, Kst::ST_Module, Kst::SRV_Default)});
}

void CAttributesRegistryData::Clear() {
    items.FreeBuffer();
}

bool CAttributesRegistryData::GetValue(int id, bool fallback) const {
    for (const CItem& item : items) {
        if (item.Id != id)
            continue;
        const int value = item.Switch.GetValue();
        Kst::Check(value >= S_Default && value <= S_True);
        return value == S_Default ? fallback : value == S_True;
    }
    return fallback;
}

}
