#pragma once
#include <atomic>
#include <compare>

namespace Kst {

// Text in UTF-16. Copies share one body, which is copied when one of them changes, so texts are passed and kept
// by value. Copies of one text may be used by several threads. The text always lives on the default memory
// manager, whichever is current.
//
// Texts compare by code units, a shorter prefix first.
class CUnicodeString {
public:
    constexpr CUnicodeString() noexcept : body(nullptr) {}
    CUnicodeString(const char16_t* text); // null: empty
    CUnicodeString(const char16_t* text, int length);
    explicit CUnicodeString(const char* ascii);
    CUnicodeString(const CUnicodeString& other) noexcept : body(other.body) { addRef(); }
    CUnicodeString(CUnicodeString&& other) noexcept : body(other.body) { other.body = nullptr; }
    ~CUnicodeString() { release(); }

    CUnicodeString& operator=(const CUnicodeString& other) noexcept;
    CUnicodeString& operator=(CUnicodeString&& other) noexcept;

    int Length() const { return body == nullptr ? 0 : body->Length; }
    bool IsEmpty() const { return Length() == 0; }
    // Always closed by a zero. Valid until the text changes.
    const char16_t* Ptr() const { return body == nullptr ? u"" : body->GetText(); }
    const char16_t* begin() const { return Ptr(); }
    const char16_t* end() const { return Ptr() + Length(); }
    char16_t operator[](int index) const {
#ifdef KST_DEBUG
        checkIndex(index);
#endif
        return Ptr()[index];
    }
    void SetAt(int index, char16_t character);

    CUnicodeString& operator+=(const CUnicodeString& other);
    CUnicodeString& operator+=(const char16_t* text);
    CUnicodeString& operator+=(char16_t character);

    // The first place at or behind `from`, else -1.
    int Find(const CUnicodeString& part, int from = 0) const;
    int Find(char16_t character, int from = 0) const;
    // The part of these characters that lies within the text.
    CUnicodeString Mid(int first, int count) const;

    // Below, equal to or above 0. Only A to Z are taken for a to z.
    int CompareNoCase(const CUnicodeString& other) const;

    // The value that the whole text stands for. False leaves `result` as it is: no such value, no text at all, or a
    // number out of range.
    bool Value(int& result, int base = 10) const;
    bool Value(bool& result) const; // "true", "false" in any case, "1", "0"
    bool Value(double& result) const; // with a decimal point, whatever the locale

    // Puts the parameters in the places of %0 and %1. Any other % stays.
    CUnicodeString SubstParam(const CUnicodeString& param0, const CUnicodeString& param1 = {}) const;

    friend CUnicodeString operator+(const CUnicodeString& left, const CUnicodeString& right);
    friend bool operator==(const CUnicodeString& left, const CUnicodeString& right);
    friend bool operator==(const CUnicodeString& left, const char16_t* right);
    friend std::strong_ordering operator<=>(const CUnicodeString& left, const CUnicodeString& right);

private:
    // The characters stand directly behind it.
    struct CBody {
        std::atomic<int> RefCount;
        int Length;
        int Capacity; // without the closing zero

        char16_t* GetText() { return reinterpret_cast<char16_t*>(this + 1); }
    };

    CBody* body; // null for the empty text

    static CBody* createBody(int capacity);
    static void destroyBody(CBody* body);
    void addRef() const {
        if (body != nullptr)
            body->RefCount.fetch_add(1, std::memory_order_relaxed);
    }
    void release() {
        if (body != nullptr && body->RefCount.fetch_sub(1, std::memory_order_acq_rel) == 1)
            destroyBody(body);
    }
    void checkIndex(int index) const;
    void append(const char16_t* text, int length);
};

// White space between words and around values.
bool IsSpace(char16_t character);

}
