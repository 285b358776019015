#include "StoredValues.h"
#include "PageInfoValues.h"

#include <LanguageKind.h>

namespace Folian {

namespace {

void serializeTerm(Kst::CArchive& archive, long long& term) {
    int low = static_cast<int>(term);
    int high = static_cast<int>(term >> 32);
    archive.SerializeInt(low);
    archive.SerializeInt(high);
    term = static_cast<long long>(static_cast<unsigned long long>(high) << 32 | static_cast<unsigned>(low));
}

}

void SerializeFirstVersion(Kst::CArchive& archive) {
    archive.CheckData(archive.SerializeVersion(1) == 1);
}

void SerializeValue(Kst::CArchive& archive, int& value) {
    archive.SerializeInt(value);
}

void SerializeValue(Kst::CArchive& archive, bool& value) {
    archive.SerializeBool(value);
}

void SerializeValue(Kst::CArchive& archive, TLanguageKind& value) {
    int stored = value;
    archive.SerializeInt(stored);
    archive.CheckData(IsLanguageKind(stored));
    value = static_cast<TLanguageKind>(stored);
}

void SerializeValue(Kst::CArchive& archive, Kst::rational& value) {
    long long numerator = value.Numerator();
    long long denominator = value.Denominator();
    serializeTerm(archive, numerator);
    serializeTerm(archive, denominator);
    archive.CheckData(denominator > 0);
    value = Kst::rational(numerator, denominator);
}

}
