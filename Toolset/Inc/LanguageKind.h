#pragma once

#include <Errors.h>
#include <PageInfo.h>

namespace Folian {

// Chinese, Japanese or Korean.
inline bool IsCjkLanguageKind(TLanguageKind kind) {
    Kst::Check(kind >= 0 && kind <= 14);
    return kind >= 4 && kind <= 6;
}

}
