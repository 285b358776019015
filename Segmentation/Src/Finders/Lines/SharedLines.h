#pragma once

#include <ObjectsExtraction.h>

namespace Folian {

// Joins words to lines as an extraction session does. Between the two calls below, whoever asks for the same words,
// obstacles and parameters again gets the same lines: nobody may change them. The obstacles are no words.
Kst::CPtr<CLineFragments> BuildSharedLines(IObjectsExtraction& extraction, Scrivo::IPageInfo* pageInfo,
    const CWords& words, const CAreas& obstacles, IExtractedObjects* objects, ILinesExtractionParams* params);

void CreateSharedLinesCache();
void DestroySharedLinesCache();

}
