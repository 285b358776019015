#pragma once

#include <ObjectsExtraction.h>

namespace Folian {

// Like `JoinWords`. Between the two calls below, whoever asks for the same words, obstacles and gap again gets the same
// lines: nobody may change them. The obstacles are no words.
Kst::CPtr<CLineFragments> JoinSharedWords(const CWords& words, const CAreas& obstacles,
    IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo, const Kst::rational& maxGap = {3, 2});

void CreateSharedLinesCache();
void DestroySharedLinesCache();

}
