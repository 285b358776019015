#include <TextExtents.h>

namespace Folian {

CSRect MakeKernelRect(const CSRect& textRect, bool isVertical, int upperLine, int baseLine) {
    if (upperLine == -1 || baseLine == -1)
        return {};
    const short upper = static_cast<short>(upperLine);
    const short base = static_cast<short>(baseLine);
    return isVertical ? CSRect{upper, textRect.Top, base, textRect.Bottom}
                      : CSRect{textRect.Left, upper, textRect.Right, base};
}

CSRect MakeRoughKernelRect(const CSRect& textRect, bool isVertical, int upperLine, int baseLine) {
    CSRect kernel = MakeKernelRect(textRect, isVertical, upperLine, baseLine);
    kernel.IntersectRect(textRect);
    return kernel.IsEmpty() ? textRect : kernel;
}

}
