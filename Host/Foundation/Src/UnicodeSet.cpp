#include "UnicodeSet.h"
#include "UnicodeStr.h"
#include <algorithm>
#include <utility>

namespace Kst {

CUnicodeSet::CUnicodeSet(const char16_t* characters) {
    for (; characters != nullptr && *characters != 0; characters++)
        Add(*characters);
}

CUnicodeSet::CUnicodeSet(const CUnicodeSet& other) {
    *this |= other;
}

CUnicodeSet::CUnicodeSet(CUnicodeSet&& other) noexcept {
    std::swap(pages, other.pages);
}

CUnicodeSet::~CUnicodeSet() {
    for (const CPage* page : pages)
        delete page;
}

CUnicodeSet& CUnicodeSet::operator=(const CUnicodeSet& other) {
    if (this != &other)
        *this = CUnicodeSet(other);
    return *this;
}

CUnicodeSet& CUnicodeSet::operator=(CUnicodeSet&& other) noexcept {
    CUnicodeSet taken(std::move(other));
    std::swap(pages, taken.pages);
    return *this;
}

bool CUnicodeSet::IsEmpty() const {
    return std::all_of(std::begin(pages), std::end(pages), [](const CPage* page) { return page == nullptr; });
}

bool CUnicodeSet::HasCode(char32_t character) const {
    if (CUtfConverter::IsUtf16Compatible(character))
        return Has(static_cast<char16_t>(character));
    char16_t first = 0;
    char16_t second = 0;
    CUtfConverter::ToUtf16(character, first, second);
    return Has(first) && Has(second);
}

bool CUnicodeSet::Intersects(const CUnicodeSet& other) const {
    for (int i = 0; i < PageCount; i++) {
        if (pages[i] == nullptr || other.pages[i] == nullptr)
            continue;
        for (size_t word = 0; word < std::size(pages[i]->Words); word++) {
            if ((pages[i]->Words[word] & other.pages[i]->Words[word]) != 0)
                return true;
        }
    }
    return false;
}

void CUnicodeSet::Add(char16_t character) {
    getOrCreatePage(character >> PageBits).Words[(character & PageMask) >> 5] |= 1u << (character & 31);
}

void CUnicodeSet::AddRange(char16_t first, char16_t last) {
    for (int character = first; character <= last; character++)
        Add(static_cast<char16_t>(character));
}

CUnicodeSet& CUnicodeSet::operator|=(const CUnicodeSet& other) {
    for (int i = 0; i < PageCount; i++) {
        if (other.pages[i] == nullptr)
            continue;
        CPage& page = getOrCreatePage(i);
        for (size_t word = 0; word < std::size(page.Words); word++)
            page.Words[word] |= other.pages[i]->Words[word];
    }
    return *this;
}

// Nothing ever leaves a set, so a page that exists holds something.
CUnicodeSet::CPage& CUnicodeSet::getOrCreatePage(int index) {
    if (pages[index] == nullptr)
        pages[index] = new CPage{};
    return *pages[index];
}

}
