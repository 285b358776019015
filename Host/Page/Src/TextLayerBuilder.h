#pragma once

#include "FoundObjects.h"

namespace Folian {

// Makes the text layer of a source document from the words that were read on its page: a group for each line of
// `objects`, a run for each word. Enters the runs and a document image for each picture into the content.
Kst::CPtr<IXTextLayer> CreateTextLayer(const CFoundObjects& objects, CPageContent& content);

// Gives the words of a page their text runs and adds the pictures of the source document.
void AttachTextLayer(const CPageContent& content, CFoundObjects& objects);

}
