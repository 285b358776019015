#include "Models/Text/TextWordsCollector.h"

#include "Models/Text/ImageObjectsExtractor.h"
#include "Models/Text/TextExtractionTools.h"
#include "Objects/Text/LinesWordFragments.h"
#include <algorithm>
#include <IntervalTools.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr CQuality MinVertWordQuality = 512;
constexpr CQuality MinNeighbourQuality = 256;
constexpr CQuality MinCoveringWordQuality = 512;
constexpr CQuality MaxMarkQuality = 102;
constexpr CQuality MinMarkSecondQuality = 512;
constexpr CQuality MinSmallMarkSecondQuality = 102;

using CWordRefs = CTextWordsCollector::CWordRefs;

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

// The places of the words that are chosen already.
class CReadPlaces {
public:
    explicit CReadPlaces(const CWordRefs& words) : map(words.Size()) {
        for (const Kst::CPtr<CWordFragment>& word : words)
            map.AddObject(word.Ptr());
    }

    bool Touch(const CSRect& rect) const { return HasObjectIntersectingRect(map, rect); }
    // Do they cover more than half of the rectangle? Boxes of neighbours may overlap a little.
    bool Cover(const CSRect& rect) const {
        Kst::CFastArray<const CRectangularArea*, 16> places;
        map.FindAreasInRect(rect, places);
        long long area = 0;
        for (const CRectangularArea* place : places) {
            area += IntersectRects(place->GetRect(), rect).Area();
        }
        return 2 * area > rect.Area();
    }

private:
    CRectangularAreasMapBody map;
};

}

CTextWordsCollector::CTextWordsCollector(const CDocumentModelContext& context, const CTextOnlyArea& area)
    : context(context), area(area), extractedObjects(*context.GetPageObjects()->GetExtractedObjects()) {
}

CWordRefs CTextWordsCollector::Collect(const CTextWordsRules& rules, bool& areDetected) const {
    areDetected = false;
    CWordRefs words;
    if (context.IsCjkLanguagePage() && context.GetPageObjects()->GetPageKind() == PGK_MixedDirection) {
        words = collectOfBothDirections(rules.AreCloseRowsOneText);
    } else if (context.HasAnalysisFlag(AF_ThoroughMode)) {
        words = collectThoroughly(rules);
    } else {
        words = CImageObjectsExtractor(context).ExtractWordFragments(
            context.HasAnalysisFlag(AF_RotatedImage) ? TD_Vertical : TD_Horizontal);
        areDetected = !words.IsEmpty();
        if (!areDetected)
            words = collectPageWords();
    }
    addVerticalText(words);
    return words;
}

CWordRefs CTextWordsCollector::CollectAll() const {
    CWordRefs words = collectPageWords();
    addVerticalText(words);
    return words;
}

CWordRefs CTextWordsCollector::collectPageWords() const {
    CWordRefs words;
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect())) {
        const bool isSpeck =
            word->GetSecondQuality() < MinSmallMarkSecondQuality && getLargerSide(*word) < area.GetMinTextHeight() / 2;
        if (!isSpeck && area.Contains(*word))
            words.Add(word);
    }
    return words;
}

// Adds the labels at the side of a drawing, which are text as well. What was read in both directions is taken once.
void CTextWordsCollector::addVerticalText(CWordRefs& words) const {
    const CReadPlaces places(words);
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetVertWordFragments(), context.GetAnalysedAreaRect())) {
        if (!places.Cover(word->GetRect()) && area.IsMostlyInsideArea(*word))
            words.Add(word);
    }
}

// Thorough mode

CWordRefs CTextWordsCollector::collectThoroughly(const CTextWordsRules& rules) const {
    const int pageKind = context.GetPageObjects()->GetPageKind();
    CWordRefs pageWords;
    if (pageKind == PGK_ScatteredText || pageKind == PGK_MixedDirection) {
        const CMixinOptionGuard guard(&extractedObjects, 1);
        pageWords = getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect());
    } else {
        pageWords = getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect());
    }

    CWordRefs words;
    CWordRefs doubtfulWords;
    for (const Kst::CPtr<CWordFragment>& word : pageWords) {
        if (word->GetQuality() >= rules.SureWordQuality && area.IsMostlyInsideArea(*word))
            words.Add(word);
        else if (area.Meets(*word))
            doubtfulWords.Add(word);
    }
    addSmallerWords(doubtfulWords, words);
    if (context.HasAnalysisFlag(AF_RotatedImage))
        addFreeHorizontalWords(rules.FreeWordQuality, words);
    addMarks(words);
    return words;
}

// Replaces words on the border of the area and badly read ones by the smaller ones that the page has there. Where it
// has no others they are taken after all.
void CTextWordsCollector::addSmallerWords(const CWordRefs& doubtfulWords, CWordRefs& words) const {
    const CReadPlaces places(words);
    const auto isWordOfArea = [&](const CWordFragment& word) {
        return getLargerSide(word) >= area.GetMinTextHeight() / 2 && !places.Cover(word.GetRect()) &&
            area.IsMostlyInsideArea(word);
    };
    CWordRefs smallerWords;
    CollectLinesWordFragments(extractedObjects, isWordOfArea, doubtfulWords, smallerWords);
    Kst::CHashTable<const CWordFragment*> addedWords; // one may lie under several
    for (const Kst::CPtr<CWordFragment>& word : smallerWords) {
        if (addedWords.Has(word.Ptr()))
            continue;
        addedWords.Add(word.Ptr());
        words.Add(word);
    }
}

void CTextWordsCollector::addFreeHorizontalWords(CQuality minQuality, CWordRefs& words) const {
    const CMixinOptionGuard guard(&extractedObjects, 0);
    const CReadPlaces places(words);
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect())) {
        if (word->GetQuality() >= minQuality && area.IsMostlyInsideArea(*word) && !places.Touch(word->GetRect()))
            words.Add(word);
    }
}

// Adds marks that are surely no letters, but may still belong to text.
void CTextWordsCollector::addMarks(CWordRefs& words) const {
    const CMixinOptionGuard guard(&extractedObjects, 0);
    Kst::CHashTable<Kst::CRect> knownRects;
    for (const Kst::CPtr<CWordFragment>& word : words)
        knownRects.Add(word->GetRect());
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect())) {
        if (word->GetSecondQuality() >= MinMarkSecondQuality && word->GetQuality() <= MaxMarkQuality &&
            !knownRects.Has(word->GetRect()) && area.Contains(*word))
            words.Add(word);
    }
}

// Chinese, Japanese and Korean pages with rows and columns of text

// Collects the words of a page where both directions were read on the same ink.
CWordRefs CTextWordsCollector::collectOfBothDirections(bool areCloseRowsOneText) const {
    const CMixinOptionGuard guard(&extractedObjects, 0);
    CWordRefs words;
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetWordFragments(), context.GetAnalysedAreaRect())) {
        if (area.IsMostlyInsideArea(*word))
            words.Add(word);
    }
    if (!context.HasAnalysisFlag(AF_RotatedImage))
        return words;

    CWordRefs removedWords;
    for (const Kst::CPtr<CWordFragment>& word :
        getWords(extractedObjects.GetVertWordFragments(), context.GetAnalysedAreaRect())) {
        if (word->GetQuality() < MinVertWordQuality || !area.IsMostlyInsideArea(*word) ||
            !isVertWordPreferred(*word, words, areCloseRowsOneText))
            continue;
        words.Add(word);
        RemoveWeakerCoveredWords(words, *word, removedWords);
    }
    removeEmptyPlaces(words);
    return words;
}

bool CTextWordsCollector::isVertWordPreferred(
    const CWordFragment& vertWord, const CWordRefs& words, bool areCloseRowsOneText) const {
    const auto sameWord = std::ranges::find_if(words,
        [&vertWord](const Kst::CPtr<CWordFragment>& word) { return word != nullptr && isSameInk(*word, vertWord); });
    if (sameWord != words.end())
        return vertWord.GetQuality() > (*sameWord)->GetQuality();

    const Kst::CPtr<Image::IRegion> region = vertWord.GetRegion();
    const Kst::CArray<CWordFragment*> neighbours = GetWordsIntersectingRegion(words, *region, MinNeighbourQuality);
    if (neighbours.IsEmpty())
        return true;
    Kst::CArray<CShortInterval> rows = GetWordExtents(neighbours, false);
    if (areCloseRowsOneText)
        MergeIntervals(rows, (region->GetBoundingRect().Width() + 3) / 7);
    return rows.Size() == 1 && !IsCoveredByBetterWord(vertWord, neighbours, MinCoveringWordQuality);
}

}
