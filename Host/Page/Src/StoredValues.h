#pragma once

#include <Archive.h>
#include <PageInfo.h>
#include <Rational.h>

namespace Folian {

// How settings objects store themselves: version 1, then their values in order. Other versions are not loaded.
//
//     void Serialize(Kst::CArchive& archive) override { SerializeValues(archive, textHeight, ratio, isDense); }

void SerializeFirstVersion(Kst::CArchive& archive);
void SerializeValue(Kst::CArchive& archive, int& value);
void SerializeValue(Kst::CArchive& archive, bool& value);
void SerializeValue(Kst::CArchive& archive, TLanguageKind& value);
void SerializeValue(Kst::CArchive& archive, Kst::rational& value);

template <class... T> void SerializeValues(Kst::CArchive& archive, T&... values) {
    SerializeFirstVersion(archive);
    (SerializeValue(archive, values), ...);
}

}
