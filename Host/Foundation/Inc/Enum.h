#pragma once
#include "Array.h"
#include "Errors.h"
#include "UnicodeString.h"
#include <initializer_list>
#include <utility>

namespace Kst {

// The names of an enumeration's values.
//
//     const CEnum<int> names = {{0, u"Fast"}, {1, u"Accurate"}};
template <class T> class CEnum {
public:
    CEnum(std::initializer_list<std::pair<T, const char16_t*>> items) {
        table.SetBufferSize(static_cast<int>(items.size()));
        for (const auto& [value, name] : items)
            table.Add(CItem{value, name});
    }

    // A value without a name is an internal error.
    const CUnicodeString& GetName(T value) const {
        for (const CItem& item : table) {
            if (item.Value == value)
                return item.Name;
        }
        GenerateInternalError("Enum", __LINE__);
    }

    // The first value of this name, in the order of the table and in any case. False leaves `value` as it is.
    bool FindValue(const CUnicodeString& name, T& value) const {
        for (const CItem& item : table) {
            if (item.Name.CompareNoCase(name) == 0) {
                value = item.Value;
                return true;
            }
        }
        return false;
    }

private:
    struct CItem {
        T Value;
        CUnicodeString Name;
    };

    CArray<CItem> table;
};

}
