/*
 * Takes a word for line art when its shorter side exceeds a minimum and ink covers at most a
 * fifth.
 */
#include "Charts/GraphicChart.h"
#include <algorithm>
#include <WordFragment.h>

namespace Folian {

bool IsGraphicWordFragment(const CWordFragment& word, int minSize) {
    const CSRect& rect = word.GetRect();
    if (std::min(rect.Width(), rect.Height()) <= minSize || word.GetRasterInfo() == nullptr)
        return false;
    return 5LL * word.GetRasterInfo()->BlackPixels <= rect.Area();
}

}
