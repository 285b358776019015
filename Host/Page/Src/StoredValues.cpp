#include "StoredValues.h"
#include "PageInfoValues.h"

namespace Folian {

namespace {

void checkArchive(const Kst::CArchive& archive, bool isGood) {
    if (!isGood)
        Kst::GenerateCheck(Kst::ERR_BAD_ARCHIVE, archive.GetName());
}

void serializeTerm(Kst::CArchive& archive, long long& term) {
    int low = static_cast<int>(term);
    int high = static_cast<int>(term >> 32);
    archive.SerializeInt(low);
    archive.SerializeInt(high);
    term = static_cast<long long>(static_cast<unsigned long long>(high) << 32 | static_cast<unsigned>(low));
}

}

void SerializeFirstVersion(Kst::CArchive& archive) {
    checkArchive(archive, archive.SerializeVersion(1) == 1);
}

void SerializeValue(Kst::CArchive& archive, int& value) {
    archive.SerializeInt(value);
}

void SerializeValue(Kst::CArchive& archive, bool& value) {
    int stored = value ? 1 : 0;
    archive.SerializeSmallValue(stored);
    value = stored != 0;
}

void SerializeValue(Kst::CArchive& archive, TLanguageKind& value) {
    int stored = value;
    archive.SerializeInt(stored);
    checkArchive(archive, stored >= 0 && stored <= MaxLanguageKind);
    value = static_cast<TLanguageKind>(stored);
}

void SerializeValue(Kst::CArchive& archive, Kst::rational& value) {
    long long numerator = value.Numerator();
    long long denominator = value.Denominator();
    serializeTerm(archive, numerator);
    serializeTerm(archive, denominator);
    checkArchive(archive, denominator > 0);
    value = Kst::rational(numerator, denominator);
}

}
