#pragma once

#include "Array.h"
#include "Object.h"
#include "UnicodeString.h"

namespace Kst {

// A stream of values in memory, little-endian and without padding. One archive either stores or loads; an object's
// Serialize handles both:
//
//     void CParams::Serialize(Kst::CArchive& archive) {
//         const int version = archive.SerializeVersion(2);
//         archive.SerializeInt(width);
//         if (version >= 2)
//             archive.SerializeString(name);
//     }
//
// Data that cannot be what was stored raises ERR_BAD_ARCHIVE with the archive's name, before anything is allocated for
// it. Reading from a storing archive, or the reverse, is an internal error.
class CArchive {
public:
    // Stores into its own buffer.
    explicit CArchive(const CUnicodeString& name);
    // Loads from the data, which must outlive the archive.
    CArchive(const CUnicodeString& name, const void* data, int size);
    CArchive(const CArchive&) = delete;
    CArchive& operator=(const CArchive&) = delete;

    bool IsStoring() const { return !IsLoading(); }
    bool IsLoading() const { return isLoading; }
    const CUnicodeString& GetName() const { return name; }
    const CArray<unsigned char>& GetData() const { return buffer; } // what was stored

    // Storing writes and answers the current version, loading answers the stored one. Which are acceptable is the
    // caller's test.
    int SerializeVersion(int current);

    // Checks what is loaded: false means data that cannot be what was stored.
    void CheckData(bool isGood) const;

    // One byte for 0 to 254, else five.
    void WriteSmallValue(int value);
    int ReadSmallValue();
    void SerializeSmallValue(int& value);

    void Write(const void* data, int size);
    void Read(void* data, int size);
    void WriteInt(int value);
    int ReadInt();

    void SerializeInt(int& value);
    void SerializeBool(bool& value);
    void SerializeDouble(double& value);
    void SerializeString(CUnicodeString& value);
    // Stores the name of the object's registered class and the object; loading makes a new object. May be null.
    void SerializeObject(CPtr<IObject>& object);

private:
    const CUnicodeString name;
    const bool isLoading;
    CArray<unsigned char> buffer;
    const unsigned char* position = nullptr;
    const unsigned char* end = nullptr;
    int depth = 0;

    template <class T> void writeNumber(T value);
    template <class T> T readNumber();
    const unsigned char* take(int size);
    void storeObject(IObject* object);
    CPtr<IObject> loadObject();
    [[noreturn]] void reportBadData() const;
};

}
