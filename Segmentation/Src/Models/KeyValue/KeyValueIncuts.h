#pragma once

#include "Models/KeyValue/KeyValuePage.h"

namespace Folian {

// Takes what stands at the left and the right side of a form, a photo or a stamp, out of the area of the page.
void CutOutSideIncuts(CKeyValuePage& page);

// What the incut is read as, null when nothing is there to read.
Kst::CPtr<CDocumentModelInstance> ReadSideIncut(const CDocumentModelContext& context, const CTextColumnIncut& incut);

}
