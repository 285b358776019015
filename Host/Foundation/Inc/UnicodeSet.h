#pragma once
#include "UnicodeString.h"

namespace Kst {

// A set of UTF-16 units. Looking one up takes constant time.
class CUnicodeSet {
public:
    CUnicodeSet() = default;
    explicit CUnicodeSet(const char16_t* characters);
    CUnicodeSet(const CUnicodeSet& other);
    CUnicodeSet(CUnicodeSet&& other) noexcept;
    ~CUnicodeSet();

    CUnicodeSet& operator=(const CUnicodeSet& other);
    CUnicodeSet& operator=(CUnicodeSet&& other) noexcept;

    bool IsEmpty() const;
    bool Has(char16_t character) const {
        const CPage* page = pages[character >> PageBits];
        return page != nullptr && ((page->Words[(character & PageMask) >> 5] >> (character & 31)) & 1) != 0;
    }
    // Does it hold the unit, or both units, of the character?
    bool HasCode(char32_t character) const;
    bool Intersects(const CUnicodeSet& other) const;

    void Add(char16_t character);
    void AddRange(char16_t first, char16_t last);
    CUnicodeSet& operator|=(const CUnicodeSet& other);

private:
    static constexpr int PageBits = 10;
    static constexpr int PageMask = (1 << PageBits) - 1;
    static constexpr int PageCount = 1 << (16 - PageBits);

    struct CPage {
        unsigned Words[32];
    };

    CPage* pages[PageCount] = {}; // null: nothing of the page is in the set

    CPage& getOrCreatePage(int index);
};

}
