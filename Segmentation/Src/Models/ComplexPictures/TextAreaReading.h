#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

class CRxycPage;

// The models that read the text beside pictures.
constexpr unsigned TextAreaModels = GetModelsMask(
    DM_SingleColumnModel, DM_ExhaustiveSingleColumnModel, DM_MultyColumnModel, DM_EmptyPageModel, DM_EmergencyModel);

// Reads each text area of the page. Those that hold no text go, and so do blocks that are no good text: the answer is
// where these were.
Kst::CArray<CSRect> ReadTextAreas(CRxycPage& rxycPage, CComplexPicturesPage& page);

// Reads what the only picture of a page leaves of the area.
void ReadTextBesideSinglePicture(CComplexPicturesPage& page);

}
