#pragma once

#include <Object.h>
#include <UnicodeString.h>

#include <cstdint>

namespace Image {

class IMetadataValue : public virtual Kst::IObject {
public:
    // Reads an integer, or a text that is wholly a decimal number in the 64-bit range. Otherwise false, and `value`
    // stays as it is.
    virtual bool ReadInt64(std::int64_t& value) const = 0;
};

// "Image.RootMetadata": what is known about an image besides its pixels.
class IMetadata : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<IMetadataValue> GetValue(const Kst::CUnicodeString& key) const = 0; // null for an unknown key
    virtual void SetInt64(const Kst::CUnicodeString& key, std::int64_t value) = 0;
    virtual void SetText(const Kst::CUnicodeString& key, const Kst::CUnicodeString& text) = 0;
};

}
