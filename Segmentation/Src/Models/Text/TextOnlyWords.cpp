// The words that the text-only model reads.

#include "Models/Text/ImageObjectsExtractor.h"
#include "Models/Text/TextExtractionGenerator.h"
#include "Models/Text/TextOnlyDocumentModelGenerator.h"
#include "Objects/Text/LinesWordFragments.h"
#include "Pending.h"
#include <algorithm>
#include <IntervalTools.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr CQuality MinVertWordQuality = 512;
constexpr CQuality MinNeighbourQuality = 256;
constexpr CQuality MinCoveringWordQuality = 512;
constexpr CQuality MinFreeWordQuality = 307;
constexpr CQuality MaxDoubtfulWordQuality = 102;
constexpr CQuality MinMarkSecondQuality = 512;
constexpr CQuality MinSmallMarkSecondQuality = 102;

using CWordRefs = CTextOnlyArea::CWordRefs;

int getLargerSide(const CWordFragment& word) {
    return std::max(word.GetRect().Width(), word.GetRect().Height());
}

bool isSameInk(const CWordFragment& a, const CWordFragment& b) {
    return a.GetRect() == b.GetRect() && a.GetRegion()->Equals(*b.GetRegion());
}

void removeEmptyPlaces(CWordRefs& words) {
    CWordRefs result;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word != nullptr)
            result.Add(word);
    }
    words = std::move(result);
}

CWordRefs getWords(const CWordFragments& container, const CSRect& rect) {
    CWordRefs words;
    CollectObjectRefsIntersectingRect(container.GetMap(), rect, words);
    return words;
}

}

CWordRefs CTextOnlyDocumentModelGenerator::collectWords(const CTextOnlyArea& area, bool& areDetected) const {
    const CDocumentModelContext& context = GetContext();
    CWordRefs words;
    if (!isEmergency && context.IsCjkLanguagePage() && context.GetPageObjects()->GetPageKind() == PGK_MixedDirection) {
        words = collectCjkWords();
    } else if (!isEmergency && context.HasAnalysisFlag(AF_ThoroughMode)) {
        words = collectWordsThoroughly(area);
    } else {
        if (!isEmergency) {
            words = CImageObjectsExtractor(context).ExtractWordFragments(
                context.HasAnalysisFlag(AF_RotatedImage) ? TD_Vertical : TD_Horizontal);
        }
        areDetected = !words.IsEmpty();
        if (!areDetected)
            words = collectPageWords(area);
    }
    AddWordsOfVerticalText(*this, words);
    return words;
}

CWordRefs CTextOnlyDocumentModelGenerator::collectPageWords(const CTextOnlyArea& area) const {
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    CWordRefs words;
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), GetContext().GetAnalysedAreaRect())) {
        const bool isSpeck =
            word->GetSecondQuality() < MinSmallMarkSecondQuality && getLargerSide(*word) < area.GetMinTextHeight() / 2;
        if (!isSpeck && area.Contains(*word))
            words.Add(word);
    }
    return words;
}

// Words on the border of the area are replaced by the smaller ones that the page has there.
CWordRefs CTextOnlyDocumentModelGenerator::collectWordsThoroughly(const CTextOnlyArea& area) const {
    const CDocumentModelContext& context = GetContext();
    IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    const int pageKind = context.GetPageObjects()->GetPageKind();
    CWordRefs pageWords;
    if (pageKind == PGK_ScatteredText || pageKind == PGK_MixedDirection) {
        const CMixinOptionGuard guard(&extractedObjects, 1);
        pageWords = getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect());
    } else {
        pageWords = getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect());
    }

    CWordRefs words;
    CWordRefs borderWords;
    for (const Kst::CPtr<CWordFragment>& word : pageWords) {
        if (CTextExtractionGenerator::IsMostlyInsideArea(*this, *word))
            words.Add(word);
        else if (area.Meets(*word))
            borderWords.Add(word);
    }
    const auto isWordOfArea = [&](const CWordFragment& word) {
        return getLargerSide(word) >= area.GetMinTextHeight() / 2 &&
            CTextExtractionGenerator::IsMostlyInsideArea(*this, word);
    };
    CollectLinesWordFragments(extractedObjects, isWordOfArea, borderWords, words);
    if (context.HasAnalysisFlag(AF_RotatedImage))
        addFreeHorizontalWords(words);
    addLowTextQualityWords(area, words);
    return words;
}

// Where no word is yet.
void CTextOnlyDocumentModelGenerator::addFreeHorizontalWords(CWordRefs& words) const {
    IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CMixinOptionGuard guard(&extractedObjects, 0);
    CRectangularAreasMapBody map(words.Size());
    for (const Kst::CPtr<CWordFragment>& word : words)
        map.AddObject(word.Ptr());
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), GetContext().GetAnalysedAreaRect())) {
        if (word->GetQuality() >= MinFreeWordQuality && CTextExtractionGenerator::IsMostlyInsideArea(*this, *word) &&
            !HasObjectIntersectingRect(map, word->GetRect()))
            words.Add(word);
    }
}

// Marks that are surely no letters may still belong to text.
void CTextOnlyDocumentModelGenerator::addLowTextQualityWords(const CTextOnlyArea& area, CWordRefs& words) const {
    IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CMixinOptionGuard guard(&extractedObjects, 0);
    Kst::CHashTable<Kst::CRect> knownRects;
    for (const Kst::CPtr<CWordFragment>& word : words)
        knownRects.Add(word->GetRect());
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), GetContext().GetAnalysedAreaRect())) {
        if (word->GetSecondQuality() >= MinMarkSecondQuality && word->GetQuality() <= MaxDoubtfulWordQuality &&
            !knownRects.Has(word->GetRect()) && area.Contains(*word))
            words.Add(word);
    }
}

// Both directions were read on the same ink.
CWordRefs CTextOnlyDocumentModelGenerator::collectCjkWords() const {
    IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CMixinOptionGuard guard(&extractedObjects, 0);
    CWordRefs words;
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), GetContext().GetAnalysedAreaRect())) {
        if (CTextExtractionGenerator::IsMostlyInsideArea(*this, *word))
            words.Add(word);
    }
    if (GetContext().HasAnalysisFlag(AF_RotatedImage))
        addVertWordsOfCjkPage(words);
    return words;
}

void CTextOnlyDocumentModelGenerator::addVertWordsOfCjkPage(CWordRefs& words) const {
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    CWordRefs removedWords;
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetVertWordFragments(), GetContext().GetAnalysedAreaRect())) {
        if (word->GetQuality() < MinVertWordQuality || !CTextExtractionGenerator::IsMostlyInsideArea(*this, *word) ||
            !isVertWordPreferred(*word, words))
            continue;
        words.Add(word);
        CTextExtractionGenerator::RemoveWeakerCoveredWords(words, *word, removedWords);
    }
    removeEmptyPlaces(words);
}

bool CTextOnlyDocumentModelGenerator::isVertWordPreferred(const CWordFragment& vertWord, const CWordRefs& words) const {
    const auto sameWord = std::find_if(words.begin(), words.end(),
        [&vertWord](const Kst::CPtr<CWordFragment>& word) { return word != nullptr && isSameInk(*word, vertWord); });
    if (sameWord != words.end())
        return vertWord.GetQuality() > (*sameWord)->GetQuality();

    const Kst::CPtr<Image::IRegion> region = vertWord.GetRegion();
    const CTextExtractionGenerator::CWordPtrs neighbours =
        CTextExtractionGenerator::GetWordsIntersectingRegion(words, *region, MinNeighbourQuality);
    if (neighbours.IsEmpty())
        return true;
    Kst::CArray<CShortInterval> rows = CTextExtractionGenerator::GetWordExtents(neighbours, false);
    MergeIntervals(rows, (region->GetBoundingRect().Width() + 3) / 7);
    return rows.Size() == 1 &&
        !CTextExtractionGenerator::IsCoveredByBetterWord(vertWord, neighbours, MinCoveringWordQuality);
}

}
