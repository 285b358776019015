#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <WordsJoining.h>

namespace Folian {

Kst::CPtr<CLineFragments> JoinWords(const CWords& words, const CAreas& obstacles, IExtractedObjects& extractedObjects,
    Scrivo::IPageInfo& pageInfo, const Kst::rational& maxGap) {
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo.GetLanguageKind());
    params->SetMaxWordGap(maxGap);
    return extraction->CreateSession(&pageInfo)->BuildLines(words, obstacles, &extractedObjects, params.Ptr());
}

}
