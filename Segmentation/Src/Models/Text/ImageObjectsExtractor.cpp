#include "Models/Text/ImageObjectsExtractor.h"

#include "Models/Text/DetectedObjectsCache.h"
#include "Models/Text/WordFragmentsCutter.h"
#include "Objects/Text/LinesWordFragments.h"
#include <algorithm>
#include <climits>
#include <DetectedObjects.h>
#include <ObjectFactory.h>
#include <PageGrayImage.h>
#include <PageObjectsSource.h>
#include <PageServices.h>
#include <Polygon.h>
#include <RectObjects.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

const Kst::rational MinUnmatchedShare(29, 100);
const Kst::rational MinOddShare(1, 2);
constexpr int MissedToUnmatched = 8;
constexpr CQuality GoodWordQuality = 512;
constexpr CQuality MaxMarkQuality = 102;
constexpr CQuality MinMarkSecondQuality = 512;
constexpr CQuality SureWordQuality = 870;

// The sizes of words across their text, without the smallest and largest twentieth.
class CSizeRange {
public:
    explicit CSizeRange(Kst::CArray<int>&& sizes) {
        if (sizes.IsEmpty())
            return;
        sizes.QuickSort();
        const int cut = (sizes.Size() + 10) / 20;
        smallest = sizes[cut];
        largest = sizes[sizes.Size() - cut - 1];
    }

    bool Has(int size) const { return size >= smallest && size <= largest; }

private:
    int smallest = INT_MAX;
    int largest = INT_MIN;
};

int getSizeAcross(const CWordFragment& word) {
    const CSRect kernel = word.CalculateRoughKernelRect();
    return word.IsVertical() ? kernel.Width() : kernel.Height();
}

CSizeRange getSizeRange(const Kst::CArray<Kst::CPtr<CWordFragment>>& words, bool isVertical) {
    Kst::CArray<int> sizes;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word->IsVertical() == isVertical)
            sizes.Add(getSizeAcross(*word));
    }
    return CSizeRange(std::move(sizes));
}

CRectangularAreasMapBody makeMap(const Kst::CArray<Kst::CPtr<CWordFragment>>& words) {
    CRectangularAreasMapBody map(words.Size());
    for (const Kst::CPtr<CWordFragment>& word : words)
        map.AddObject(word.Ptr());
    return map;
}

bool isShareAbove(int part, int whole, const Kst::rational& share) {
    return whole > 0 && Kst::rational(part, whole) > share;
}

Kst::CPoint convertToPage(const Scrivo::IPageObjects& page, Kst::CPoint point) {
    page.ConvertPointFromImage(point);
    page.ConvertPointFromImageFinish(point);
    return point;
}

// The place of a guide line across the text.
int getPosition(const Scrivo::IPageObjects& page, const Image::CGuideLine& line, bool isVertical) {
    const Kst::CPoint start = convertToPage(page, line.Start);
    const Kst::CPoint end = convertToPage(page, line.End);
    return Kst::rational(isVertical ? start.X + end.X : start.Y + end.Y, 2).RoundAwayFromZero();
}

}

CImageObjectsExtractor::CImageObjectsExtractor(const CDocumentModelContext& context) : context(context), area(context) {
}

CImageObjectsExtractor::~CImageObjectsExtractor() = default;

CImageObjectsExtractor::CWordRefs CImageObjectsExtractor::ExtractWordFragments(unsigned directions) const {
    CDetectedTexts& texts = GetDetectedTexts(*context.GetPageObjects());
    if (texts.Objects.IsEmpty() || texts.AreUsable == false)
        return {};
    CWordRefs words = convertTexts(texts.Objects);
    if (!texts.AreUsable.has_value())
        texts.AreUsable = areUsable(words);
    if (!*texts.AreUsable)
        return {};

    const bool areAllWanted = (directions & TD_Horizontal) != 0 && (directions & TD_Vertical) != 0;
    const bool isOnlyVertical = directions == TD_Vertical;
    CWordRefs wantedWords;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        const CSRect& rect = word->GetRect();
        if (!context.HasAnalysisFlag(AF_RotatedImage) && rect.Height() < 2 * rect.Width())
            word->SetVertical(false);
        if (areAllWanted || word->IsVertical() == isOnlyVertical)
            wantedWords.Add(word);
    }

    CWordRefs result;
    CWordRefs crossingWords;
    cutWords(wantedWords, result, crossingWords);
    if (result.IsEmpty())
        return {};
    detectInversion(result);
    if (isOnlyVertical) {
        for (const CWordRefs* list : {&result, &crossingWords}) {
            for (const Kst::CPtr<CWordFragment>& word : *list)
                word->SetVertical(false);
        }
    }
    addWordsUnder(crossingWords, result);
    addUncoveredWords(areAllWanted, result);
    return result;
}

CImageObjectsExtractor::CWordRefs CImageObjectsExtractor::convertTexts(
    const Kst::CArray<Kst::CPtr<Image::IDetectedTextObject>>& texts) const {
    CWordRefs words;
    for (const Kst::CPtr<Image::IDetectedTextObject>& text : texts) {
        if (const Kst::CPtr<CWordFragment> word = convertText(*text))
            words.Add(word);
    }
    return words;
}

// Makes a word of a detected text. Null for a text outside the page.
Kst::CPtr<CWordFragment> CImageObjectsExtractor::convertText(const Image::IDetectedTextObject& text) const {
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    const IExtractedObjects& extractedObjects = *page.GetExtractedObjects();
    Gavrel::Geometry::CPolygon outline;
    for (const Kst::CPoint& point : text.GetOutline().GetPoints())
        outline.AddPoint(convertToPage(page, point));
    Kst::CRect rect = extractedObjects.GetPageRect();
    rect.DeflateRect(1);
    rect.IntersectRect(outline.GetBoundingRect());
    if (rect.IsEmpty())
        return nullptr;

    const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(rect));
    const bool isVertical = text.IsVertical().value_or(false);
    word->SetVertical(isVertical);
    auto [upperLine, baseLine] = std::minmax({getPosition(page, text.GetFirstGuideLine(), isVertical),
        getPosition(page, text.GetSecondGuideLine(), isVertical)});
    if (upperLine == baseLine) {
        upperLine = isVertical ? rect.Left : rect.Top;
        baseLine = isVertical ? rect.Right : rect.Bottom;
    }
    word->SetKernelLines(upperLine, baseLine);
    word->SetQuality(CQuality::FromRatio(text.GetConfidence()));
    word->SetSecondQuality(CQuality::WorstQuality);

    if (!context.IsDigitalPage()) {
        Kst::CArray<CRasterComponent*> components;
        CollectObjectsIntersectingRect(extractedObjects.GetRasterComponents(), word->GetRect(), components);
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        for (CRasterComponent* component : components)
            info->AddComponent(component);
        word->SetRasterInfo(info.Ptr());
    }
    return word;
}

// Whether the detected texts are better than the words of the page. They are when it has many good words of odd sizes
// where nothing was detected: it took something else for text. They also are when it has missed much.
bool CImageObjectsExtractor::areUsable(const CWordRefs& words) const {
    if (words.IsEmpty())
        return false;
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    const IExtractedObjects& extractedObjects = *page.GetExtractedObjects();
    const CWordFragments* const pageWords[] = {
        &extractedObjects.GetVertWordFragments(), &extractedObjects.GetWordFragments()};
    const int missedCount = static_cast<int>(std::ranges::count_if(words, [&](const auto& word) {
        return !HasObjectIntersectingRect(pageWords[0]->GetMap(), word->GetRect()) &&
            !HasObjectIntersectingRect(pageWords[1]->GetMap(), word->GetRect());
    }));

    const CRectangularAreasMapBody map = makeMap(words);
    const CSizeRange sizes[] = {getSizeRange(words, false), getSizeRange(words, true)};
    int goodCount = 0;
    int unmatchedCount = 0;
    int oddCount = 0;
    for (const CWordFragments* container : pageWords) {
        for (const CWordFragment* word : *container) {
            if (word->GetQuality() < GoodWordQuality)
                continue;
            goodCount++;
            if (HasObjectIntersectingRect(map, word->GetRect()))
                continue;
            unmatchedCount++;
            oddCount += !sizes[word->IsVertical()].Has(getSizeAcross(*word));
        }
    }
    constexpr int PhotoKind = 1;
    const bool hasFalseWords = isShareAbove(unmatchedCount, goodCount, MinUnmatchedShare) &&
        isShareAbove(oddCount, unmatchedCount, MinOddShare) && page.GetDocumentImage()->GetImageKind() != PhotoKind;
    return hasFalseWords || missedCount > MissedToUnmatched * unmatchedCount;
}

void CImageObjectsExtractor::cutWords(const CWordRefs& words, CWordRefs& insideWords, CWordRefs& crossingWords) const {
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    Kst::CArray<Kst::CPtr<CBlackSeparator>> blackSeparators; // change while words are cut
    for (const CBlackSeparators* separators :
        {&extractedObjects.GetHorzBlackSeparators(), &extractedObjects.GetVertBlackSeparators()})
        CollectObjectRefsIntersectingRect(separators->GetMap(), areaRect, blackSeparators);
    Kst::CArray<const CDottedSeparator*> dottedSeparators;
    CollectObjectsIntersectingRect(extractedObjects.GetHorzDottedSeparators(), areaRect, dottedSeparators);
    CollectObjectsIntersectingRect(extractedObjects.GetVertDottedSeparators(), areaRect, dottedSeparators);

    for (const Kst::CPtr<CWordFragment>& word : words) {
        CWordRefs parts = {word};
        CutFragmentAtBlackSeparators(*word, blackSeparators, parts);
        for (const CDottedSeparator* separator : dottedSeparators) {
            if (separator->GetRect().Intersects(word->GetRect()))
                CutPartsAtSeparator(*separator, *word, parts);
        }
        for (const Kst::CPtr<CWordFragment>& part : parts) {
            if (area.Contains(*part))
                insideWords.Add(part);
            else if (area.Meets(*part))
                crossingWords.Add(part);
        }
    }
}

void CImageObjectsExtractor::detectInversion(const CWordRefs& words) const {
    Kst::CArray<CWordFragment*> pointers;
    for (const Kst::CPtr<CWordFragment>& word : words)
        pointers.Add(word.Ptr());
    Kst::CArray<int> inversions; // 1 inverted, 0 not, -1 unknown
    Kst::CreateObject<IPageServices>(u"Folian.PageServices")
        ->CreateSession()
        ->DetectWordsInversion(context.GetPageObjects(), pointers, inversions);
    for (int i = 0; i < words.Size(); i++) {
        Kst::Check(inversions[i] >= -1 && inversions[i] <= 1);
        words[i]->SetInverted(inversions[i] == 1);
    }
}

// Adds the words of the page in the area for texts that reach out of it.
void CImageObjectsExtractor::addWordsUnder(const CWordRefs& crossingWords, CWordRefs& words) const {
    CollectLinesWordFragments(
        *context.GetPageObjects()->GetExtractedObjects(),
        [this](const CWordFragment& word) { return area.Contains(word); }, crossingWords, words);
}

// Marks first, then surely read words.
void CImageObjectsExtractor::addUncoveredWords(bool withVertical, CWordRefs& words) const {
    IExtractedObjects* const extractedObjects = context.GetPageObjects()->GetExtractedObjects();
    const CMixinOptionGuard guard(extractedObjects, 0);
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    Kst::CArray<CWordFragment*> pageWords;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), areaRect, pageWords);
    if (withVertical)
        CollectObjectsIntersectingRect(extractedObjects->GetVertWordFragments(), areaRect, pageWords);

    const CRectangularAreasMapBody map = makeMap(words);
    CWordRefs sureWords;
    for (CWordFragment* word : pageWords) {
        if (HasObjectContainingRect(map, word->GetRect()) || !area.Contains(*word))
            continue;
        if (word->GetSecondQuality() > MinMarkSecondQuality && word->GetQuality() < MaxMarkQuality)
            words.Add(word);
        else if (word->GetQuality() > SureWordQuality)
            sureWords.Add(word);
    }
    words.Append(sureWords);
}

}
