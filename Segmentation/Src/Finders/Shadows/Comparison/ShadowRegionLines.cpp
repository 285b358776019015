/*
 * Builds text lines afresh from the vertical words of one region of a page. The words are gathered
 * from the extracted objects, thinned out by direction and quality, and handed to a lines session
 * together with separators that act as obstacles and parameters that depend on the language kind.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

const CQuality MinWordQuality = 392;
const CQuality MinIntricateWordQuality = 304;

void collectObstacles(const IExtractedObjects& extractedObjects, const CSRect& rect, CAreas& obstacles) {
    Kst::CFastArray<CSeparatorVariant, 64> separators;
    CollectSeparatorVariantsOfSecondSet(extractedObjects, rect, {SK_Black, SK_Gradient, SK_White}, separators);
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, {SK_Black, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators)
        obstacles.Add(separator.GetRectangularArea());
}

// Kinds fall into three cases here: CJK gets 7/8 and 1 with flag A, plain kinds get 2 and 2/5 with
// flag B, and kinds rich in diacritics get 2 and 1 with neither flag.
void setParameters(TLanguageKind languageKind, ILinesExtractionParams& params) {
    const bool isCjk = IsCjkLanguageKind(languageKind);
    const bool isPlain = !isCjk && !IsRichDiacriticsLanguageKind(languageKind);
    params.SetRatioA(isCjk ? Kst::rational(7, 8) : Kst::rational(2));
    params.SetRatioB(isPlain ? Kst::rational(2, 5) : Kst::rational(1));
    params.SetFlagA(isCjk);
    params.SetFlagB(isPlain);
}

}

Kst::CPtr<CLineFragments> CollectShadowRegionLines(Scrivo::IPageObjects& pageObjects, const Image::IRegion& region) {
    IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    const TLanguageKind languageKind = pageObjects.GetPageInfo()->GetLanguageKind();
    CWords words;
    extractedObjects.GetObjectsInRegion(region, words);
    // Null stands for a region without words; when the filter below removes every word, the
    // session still runs on an empty list, so null does not cover that case.
    if (words.IsEmpty())
        return nullptr;
    const CQuality minQuality = HasIntricateLetters(languageKind) ? MinIntricateWordQuality : MinWordQuality;
    RemoveIf(words, [&](const CWordFragment* word) { return !word->IsVertical() || word->GetQuality() < minQuality; });
    CAreas obstacles;
    collectObstacles(extractedObjects, CSRect(region.GetBoundingRect()), obstacles);

    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(languageKind);
    setParameters(languageKind, *params);
    return extraction->CreateSession(pageObjects.GetPageInfo())
        ->BuildLines(words, obstacles, &extractedObjects, params.Ptr(), nullptr);
}

}
