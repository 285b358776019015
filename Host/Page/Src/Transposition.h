#pragma once

#include <Rect.h>

namespace Folian {

// Vertical things are handled as horizontal ones with x and y exchanged.
inline CSRect Transpose(const CSRect& rect) {
    return {rect.Top, rect.Left, rect.Bottom, rect.Right};
}

inline Kst::CRect Transpose(const Kst::CRect& rect) {
    return {rect.Top, rect.Left, rect.Bottom, rect.Right};
}

}
