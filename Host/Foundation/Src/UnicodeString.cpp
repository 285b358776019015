#include "UnicodeString.h"
#include "Errors.h"
#include "MemoryManagers.h"
#include <algorithm>
#include <charconv>
#include <climits>
#include <cstring>
#include <new>
#include <string>
#include <string_view>

namespace Kst {

namespace {

int textLength(const char16_t* text) {
    const size_t length = text == nullptr ? 0 : std::char_traits<char16_t>::length(text);
    Check(length <= INT_MAX);
    return static_cast<int>(length);
}

std::u16string_view view(const CUnicodeString& text) {
    return {text.Ptr(), static_cast<size_t>(text.Length())};
}

int toIndex(size_t place) {
    return place == std::u16string_view::npos ? -1 : static_cast<int>(place);
}

char16_t toLower(char16_t character) {
    return character >= u'A' && character <= u'Z' ? static_cast<char16_t>(character - u'A' + u'a') : character;
}

int digitValue(char16_t character) {
    if (character >= u'0' && character <= u'9')
        return character - u'0';
    const char16_t letter = toLower(character);
    return letter >= u'a' && letter <= u'z' ? letter - u'a' + 10 : INT_MAX;
}

}

CUnicodeString::CUnicodeString(const char16_t* text) : CUnicodeString(text, textLength(text)) {
}

CUnicodeString::CUnicodeString(const char16_t* text, int length) : body(nullptr) {
    Check(length >= 0);
    append(text, length);
}

CUnicodeString::CUnicodeString(const char* ascii) : body(nullptr) {
    const size_t length = ascii == nullptr ? 0 : std::strlen(ascii);
    Check(length <= INT_MAX);
    if (length == 0)
        return;
    body = createBody(static_cast<int>(length));
    std::copy_n(reinterpret_cast<const unsigned char*>(ascii), length, body->GetText());
    body->GetText()[length] = 0;
    body->Length = static_cast<int>(length);
}

CUnicodeString& CUnicodeString::operator=(const CUnicodeString& other) noexcept {
    other.addRef();
    release();
    body = other.body;
    return *this;
}

CUnicodeString& CUnicodeString::operator=(CUnicodeString&& other) noexcept {
    if (this != &other) {
        release();
        body = other.body;
        other.body = nullptr;
    }
    return *this;
}

void CUnicodeString::SetAt(int index, char16_t character) {
    Check(index >= 0 && index < Length());
    if (body->RefCount.load(std::memory_order_acquire) != 1)
        *this = CUnicodeString(Ptr(), Length());
    body->GetText()[index] = character;
}

CUnicodeString& CUnicodeString::operator+=(const CUnicodeString& other) {
    if (IsEmpty())
        return *this = other;
    append(other.Ptr(), other.Length());
    return *this;
}

CUnicodeString& CUnicodeString::operator+=(const char16_t* text) {
    append(text, textLength(text));
    return *this;
}

CUnicodeString& CUnicodeString::operator+=(char16_t character) {
    append(&character, 1);
    return *this;
}

int CUnicodeString::Find(const CUnicodeString& part, int from) const {
    Check(from >= 0);
    return toIndex(view(*this).find(view(part), static_cast<size_t>(from)));
}

int CUnicodeString::Find(char16_t character, int from) const {
    Check(from >= 0);
    return toIndex(view(*this).find(character, static_cast<size_t>(from)));
}

CUnicodeString CUnicodeString::Mid(int first, int count) const {
    const long long begin = std::clamp(first, 0, Length());
    const long long end = std::clamp(static_cast<long long>(first) + count, begin, static_cast<long long>(Length()));
    return end - begin == Length() ? *this : CUnicodeString(Ptr() + begin, static_cast<int>(end - begin));
}

int CUnicodeString::CompareNoCase(const CUnicodeString& other) const {
    const int common = std::min(Length(), other.Length());
    const char16_t* const left = Ptr();
    const char16_t* const right = other.Ptr();
    for (int i = 0; i < common; i++) {
        const int difference = toLower(left[i]) - toLower(right[i]);
        if (difference != 0)
            return difference;
    }
    return Length() - other.Length();
}

bool CUnicodeString::Value(int& result, int base) const {
    Check(base >= 2 && base <= 36);
    std::u16string_view digits = view(*this);
    const bool isNegative = digits.starts_with(u'-');
    if (isNegative || digits.starts_with(u'+'))
        digits.remove_prefix(1);
    if (digits.empty())
        return false;
    long long value = 0;
    for (const char16_t character : digits) {
        const int digit = digitValue(character);
        if (digit >= base)
            return false;
        value = value * base + digit;
        if (value > INT_MAX + (isNegative ? 1LL : 0LL))
            return false;
    }
    result = static_cast<int>(isNegative ? -value : value);
    return true;
}

bool CUnicodeString::Value(bool& result) const {
    static constexpr std::pair<const char16_t*, bool> values[] = {
        {u"true", true}, {u"false", false}, {u"1", true}, {u"0", false}};
    for (const auto& [text, value] : values) {
        if (CompareNoCase(text) == 0) {
            result = value;
            return true;
        }
    }
    return false;
}

bool CUnicodeString::Value(double& result) const {
    static constexpr std::u16string_view allowed = u"0123456789.eE+-"; // no infinities, nothing beyond ASCII
    std::u16string_view text = view(*this);
    if (text.starts_with(u'+') && !text.starts_with(u"+-"))
        text.remove_prefix(1);
    if (text.empty() || text.find_first_not_of(allowed) != std::u16string_view::npos)
        return false;
    const std::string ascii(text.begin(), text.end());
    const char* const end = ascii.data() + ascii.size();
    double value = 0;
    const std::from_chars_result parsed = std::from_chars(ascii.data(), end, value);
    if (parsed.ec != std::errc() || parsed.ptr != end)
        return false;
    result = value;
    return true;
}

CUnicodeString CUnicodeString::SubstParam(const CUnicodeString& param0, const CUnicodeString& param1) const {
    CUnicodeString result;
    int copied = 0;
    for (int place = Find(u'%'); place >= 0 && place + 1 < Length(); place = Find(u'%', place + 1)) {
        const char16_t number = Ptr()[place + 1];
        if (number != u'0' && number != u'1')
            continue;
        result.append(Ptr() + copied, place - copied);
        result += number == u'0' ? param0 : param1;
        copied = place + 2;
    }
    if (copied == 0)
        return *this;
    result.append(Ptr() + copied, Length() - copied);
    return result;
}

CUnicodeString operator+(const CUnicodeString& left, const CUnicodeString& right) {
    if (left.IsEmpty() || right.IsEmpty())
        return left.IsEmpty() ? right : left;
    CUnicodeString result;
    const long long length = static_cast<long long>(left.Length()) + right.Length();
    Check(length <= INT_MAX);
    result.body = CUnicodeString::createBody(static_cast<int>(length));
    result.append(left.Ptr(), left.Length());
    result.append(right.Ptr(), right.Length());
    return result;
}

bool operator==(const CUnicodeString& left, const CUnicodeString& right) {
    // All names of a kind begin alike: whole blocks are compared, not one character after the other.
    return left.body == right.body ||
        (left.Length() == right.Length() &&
            std::memcmp(left.Ptr(), right.Ptr(), left.Length() * sizeof(char16_t)) == 0);
}

bool operator==(const CUnicodeString& left, const char16_t* right) {
    return view(left) == (right == nullptr ? std::u16string_view() : std::u16string_view(right));
}

std::strong_ordering operator<=>(const CUnicodeString& left, const CUnicodeString& right) {
    return view(left) <=> view(right);
}

CUnicodeString::CBody* CUnicodeString::createBody(int capacity) {
    const size_t size = sizeof(CBody) + (static_cast<size_t>(capacity) + 1) * sizeof(char16_t);
    CBody* const result = new (GetDefaultMemoryManager()->Alloc(size)) CBody{{1}, 0, capacity};
    result->GetText()[0] = 0;
    return result;
}

void CUnicodeString::destroyBody(CBody* body) {
    body->~CBody();
    GetDefaultMemoryManager()->Free(body);
}

void CUnicodeString::checkIndex(int index) const {
    Check(index >= 0 && index <= Length()); // the closing zero may be read
}

// `text` may be a part of this very text.
void CUnicodeString::append(const char16_t* text, int length) {
    if (length == 0)
        return;
    const int oldLength = Length();
    const long long newLength = static_cast<long long>(oldLength) + length;
    Check(newLength <= INT_MAX);
    CBody* target = body;
    if (body == nullptr || body->Capacity < newLength || body->RefCount.load(std::memory_order_acquire) != 1) {
        // A first text is often the only one; what grows once will grow again.
        const long long capacity = oldLength == 0 ? newLength : std::max(newLength, 3LL * oldLength / 2);
        target = createBody(static_cast<int>(std::min<long long>(capacity, INT_MAX)));
        std::copy_n(Ptr(), oldLength, target->GetText());
    }
    std::copy_n(text, length, target->GetText() + oldLength);
    target->GetText()[newLength] = 0;
    target->Length = static_cast<int>(newLength);
    if (target != body) {
        release();
        body = target;
    }
}

bool IsSpace(char16_t character) {
    return (character >= 0x9 && character <= 0xD) || character == 0x20 || character == 0x85 || character == 0xA0 ||
        character == 0x1680 || (character >= 0x2000 && character <= 0x200A) || character == 0x2028 ||
        character == 0x2029 || character == 0x202F || character == 0x205F || character == 0x3000;
}

}
