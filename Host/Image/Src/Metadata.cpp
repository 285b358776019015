/*
 * Keeps values under text keys and registers the container under the name Image.RootMetadata. Both
 * setters end in one private method that replaces or appends an entry, and a number and a text
 * alike become a value object with an optional 64-bit number. Text is parsed once, when it is set,
 * so reading only hands out the result.
 */
#include <Array.h>
#include <Metadata.h>

#include <limits>
#include <optional>

#include "ProcessHeap.h"
#include "Registration.h"

namespace Image {

namespace {

// A whole decimal number with an optional sign that fits into 64 bits.
std::optional<std::int64_t> parseInt64(const Kst::CUnicodeString& text) {
    int position = 0;
    const bool isNegative = !text.IsEmpty() && text[0] == u'-';
    if (isNegative || (!text.IsEmpty() && text[0] == u'+'))
        position++;
    if (position == text.Length())
        return std::nullopt;
    const std::uint64_t limit = std::uint64_t{std::numeric_limits<std::int64_t>::max()} + isNegative;
    std::uint64_t value = 0;
    for (; position < text.Length(); position++) {
        if (text[position] < u'0' || text[position] > u'9')
            return std::nullopt;
        const unsigned digit = text[position] - u'0';
        // Tested before multiplying, so that 10 * value + digit cannot pass the limit. With value
        // 922337203685477580 and digit 8, the positive limit yields 922337203685477579 here and
        // the text is refused; the negative limit is one higher and admits it.
        if (value > (limit - digit) / 10)
            return std::nullopt;
        value = 10 * value + digit;
    }
    // Negating as unsigned also works for the lowest number, whose magnitude does not fit into
    // std::int64_t.
    return static_cast<std::int64_t>(isNegative ? 0 - value : value);
}

class CMetadataValue final : public IMetadataValue, public CProcessHeapObject {
public:
    explicit CMetadataValue(std::optional<std::int64_t> number) : number(number) {}

    bool ReadInt64(std::int64_t& value) const override {
        // Without a number the caller's variable keeps what it held.
        value = number.value_or(value);
        return number.has_value();
    }

private:
    const std::optional<std::int64_t> number;
};

class CMetadata final : public IMetadata, public CProcessHeapObject {
public:
    Kst::CPtr<IMetadataValue> GetValue(const Kst::CUnicodeString& key) const override {
        for (const CEntry& entry : entries) {
            if (entry.Key == key)
                return entry.Value;
        }
        return nullptr;
    }
    void SetInt64(const Kst::CUnicodeString& key, std::int64_t value) override { set(key, new CMetadataValue(value)); }
    // Text that is no number still takes the key: GetValue then finds a value whose ReadInt64
    // answers false.
    void SetText(const Kst::CUnicodeString& key, const Kst::CUnicodeString& text) override {
        set(key, new CMetadataValue(parseInt64(text)));
    }

private:
    struct CEntry {
        Kst::CUnicodeString Key;
        Kst::CPtr<IMetadataValue> Value;
    };

    Kst::CArray<CEntry> entries; // a few

    void set(const Kst::CUnicodeString& key, Kst::CPtr<IMetadataValue> value) {
        for (CEntry& entry : entries) {
            if (entry.Key == key) {
                entry.Value = value;
                return;
            }
        }
        const CProcessHeapScope scope;
        entries.Add({key, value});
    }
};

const Kst::CClassRegistrar<CMetadata> metadataRegistrar(u"Image.RootMetadata");

}

}
