#pragma once

#include "Finders/Tables/Quality/TableFeatures.h"

namespace Folian {

class CWordFragments;

// Features that say how the words of a table stand: how wide the white between cells is beside the spaces between words,
// how well the texts of a column are aligned, and how far other text is. The words are those of the whole page.
void AddTextPlacementFeatures(
    const CTableStructure& structure, const CWordFragments& pageWords, int textHeight, CWantedFeatures& features);

}
