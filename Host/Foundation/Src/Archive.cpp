#include "Archive.h"
#include "ObjectFactory.h"
#include <bit>
#include <cstdint>
#include <cstring>

namespace Kst {

namespace {

constexpr int MaxSmallByte = 254;
constexpr unsigned char LongValueMark = 255;
constexpr int MaxDepth = 100; // of objects within objects

}

CArchive::CArchive(const CUnicodeString& name) : name(name), isLoading(false) {
}

CArchive::CArchive(const CUnicodeString& name, const void* data, int size)
    : name(name), isLoading(true), position(static_cast<const unsigned char*>(data)), end(position + size) {
    Check(size >= 0 && (data != nullptr || size == 0));
}

int CArchive::SerializeVersion(int current) {
    SerializeSmallValue(current);
    return current;
}

void CArchive::WriteSmallValue(int value) {
    if (value >= 0 && value <= MaxSmallByte) {
        writeNumber(static_cast<unsigned char>(value));
    } else {
        writeNumber(LongValueMark);
        WriteInt(value);
    }
}

int CArchive::ReadSmallValue() {
    const unsigned char value = readNumber<unsigned char>();
    return value == LongValueMark ? ReadInt() : value;
}

void CArchive::SerializeSmallValue(int& value) {
    if (isLoading)
        value = ReadSmallValue();
    else
        WriteSmallValue(value);
}

void CArchive::Write(const void* data, int size) {
    Check(!isLoading && size >= 0);
    if (size == 0)
        return;
    const int oldSize = buffer.Size();
    buffer.SetSize(oldSize + size);
    std::memcpy(buffer.GetPtr() + oldSize, data, size);
}

void CArchive::Read(void* data, int size) {
    if (size != 0)
        std::memcpy(data, take(size), size);
}

void CArchive::WriteInt(int value) {
    writeNumber(static_cast<std::uint32_t>(value));
}
int CArchive::ReadInt() {
    return static_cast<int>(readNumber<std::uint32_t>());
}

void CArchive::SerializeInt(int& value) {
    if (isLoading)
        value = ReadInt();
    else
        WriteInt(value);
}

void CArchive::SerializeBool(bool& value) {
    int stored = value ? 1 : 0;
    SerializeSmallValue(stored);
    value = stored != 0;
}

void CArchive::SerializeDouble(double& value) {
    if (isLoading)
        value = std::bit_cast<double>(readNumber<std::uint64_t>());
    else
        writeNumber(std::bit_cast<std::uint64_t>(value));
}

void CArchive::SerializeString(CUnicodeString& value) {
    static_assert(std::endian::native == std::endian::little);
    if (!isLoading) {
        WriteSmallValue(value.Length());
        Write(value.Ptr(), value.Length() * 2);
        return;
    }
    const int length = ReadSmallValue();
    if (length < 0 || length > (end - position) / 2)
        reportBadData();
    // The units may stand at odd addresses.
    CArray<char16_t> units;
    units.SetSize(length);
    Read(units.GetPtr(), length * 2);
    value = CUnicodeString(units.GetPtr(), length);
}

void CArchive::SerializeObject(CPtr<IObject>& object) {
    if (depth >= MaxDepth)
        reportBadData();
    depth++;
    if (isLoading)
        object = loadObject();
    else
        storeObject(object.Ptr());
    depth--;
}

void CArchive::storeObject(IObject* object) {
    CUnicodeString className;
    if (object != nullptr) {
        className = GetRegisteredClassName(typeid(*object));
        Check(!className.IsEmpty());
    }
    SerializeString(className);
    if (object != nullptr)
        object->Serialize(*this);
}

CPtr<IObject> CArchive::loadObject() {
    CUnicodeString className;
    SerializeString(className);
    if (className.IsEmpty())
        return nullptr;
    if (!IsRegisteredClassName(className))
        reportBadData();
    CPtr<IObject> object = DoCreateObject(className);
    object->Serialize(*this);
    return object;
}

template <class T> void CArchive::writeNumber(T value) {
    Write(&value, sizeof(value));
}

template <class T> T CArchive::readNumber() {
    T value;
    Read(&value, sizeof(value));
    return value;
}

// The next bytes of the data.
const unsigned char* CArchive::take(int size) {
    Check(isLoading && size >= 0);
    if (size > end - position)
        reportBadData();
    const unsigned char* const data = position;
    position += size;
    return data;
}

void CArchive::CheckData(bool isGood) const {
    if (!isGood)
        reportBadData();
}

void CArchive::reportBadData() const {
    GenerateCheck(ERR_BAD_ARCHIVE, name);
}

}
