#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesArea.h"
#include <optional>
#include <SeparatorsBox.h>

namespace Folian {

// Requisites in a drawn frame that one vertical rule halves.
struct CRequisitesFrame {
    CSeparatorsBox Box;
    CSeparatorsBoxSide ColumnRule;
};

// The lowest box of the area, if it is such a frame and a seal touches it.
std::optional<CRequisitesFrame> FindRequisitesFrame(const CRequisitesArea& area, const CRequisitesArea::CSeals& seals);

}
