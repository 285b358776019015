#include "XTools.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <UnicodeSet.h>

namespace Folian {

namespace {

constexpr unsigned PassedOverCharacter = 2;

CXCharacter getCharacter(const IXTextRun& run, int index) {
    CXCharacter character;
    run.GetCharacter(index, character);
    return character;
}

const CXObjectInfo& getXObjectInfo(const CWordFragment& word) {
    Kst::Check(word.GetXObjectInfo() != nullptr);
    return *word.GetXObjectInfo();
}

const Sidelo::IDocumentImage& getLargestImage(const CXObjectInfo& info) {
    const Sidelo::IDocumentImage* largest = nullptr;
    long long largestArea = -1;
    for (int i = 0; i < info.Size(); i++) {
        const CXRasterImageObjectInfo* const item = Kst::TryCast<CXRasterImageObjectInfo>(info[i]);
        if (item == nullptr || item->GetImage() == nullptr)
            continue;
        Kst::CRect rect;
        item->GetImage()->GetRect(rect);
        if (rect.Area() > largestArea) {
            largestArea = rect.Area();
            largest = item->GetImage();
        }
    }
    Kst::Check(largest != nullptr);
    return *largest;
}

}

const Kst::CRect& GetLetterRect(const CXCharacter& character) {
    return character.OwnRect.IsEmpty() ? character.Rect : character.OwnRect;
}

bool HasTextRun(const CWordFragment& word) {
    bool isFound = false;
    ForEachTextRun(word.GetXObjectInfo(), [&](const CXTextRunObjectInfo&) { isFound = true; });
    return isFound;
}

bool FindFirstLetterInSet(const CXTextRunObjectInfo& info, const Kst::CUnicodeSet& set, char16_t& character) {
    for (int i = info.GetBegin(); i < info.GetEnd(); i++) {
        const CXCharacter found = getCharacter(*info.GetRun(), i);
        if ((found.Flags & PassedOverCharacter) == 0 && set.Has(found.Char)) {
            character = found.Char;
            return true;
        }
    }
    return false;
}

bool HasLetterRects(const IXTextLayer* textLayer) {
    if (textLayer == nullptr)
        return false;
    for (int group = 0; group < textLayer->GetGroupsCount(); group++) {
        for (int i = 0; i < textLayer->GetRunsCount(group); i++) {
            const IXTextRun& run = *textLayer->GetRun(group, i);
            for (int index = 0; index < run.GetCharactersCount(); index++) {
                if (!getCharacter(run, index).OwnRect.IsEmpty())
                    return true;
            }
        }
    }
    return false;
}

int GetMaxTextRunOrder(const CWordFragments& words) {
    int order = -1;
    for (const CWordFragment* word : words) {
        ForEachTextRun(&getXObjectInfo(*word),
            [&order](const CXTextRunObjectInfo& run) { order = std::max(order, run.GetRun()->GetOrder()); });
    }
    return order;
}

bool IsCoveredByTopXPicture(const IExtractedObjects& extractedObjects) {
    const CSRect& horzTextRect = extractedObjects.GetXWords().GetMap().GetObjectsRect();
    const CSRect& vertTextRect = extractedObjects.GetVertXWords().GetMap().GetObjectsRect();
    const auto coversText = [&](const CSRect& rect) {
        return (horzTextRect.IsEmpty() || rect.IncludesRect(horzTextRect)) &&
            (vertTextRect.IsEmpty() || rect.IncludesRect(vertTextRect));
    };
    Kst::CArray<const CWordFragment*> pictures;
    for (const CWordFragment* word : extractedObjects.GetTextLayerWords()) {
        if (word->IsXPicture() && coversText(word->GetRect()))
            pictures.Add(word);
    }
    if (pictures.IsEmpty())
        return false;

    const int textOrder = std::max(
        GetMaxTextRunOrder(extractedObjects.GetVertXWords()), GetMaxTextRunOrder(extractedObjects.GetXWords()));
    const long long pageArea = extractedObjects.GetPageRect().Area();
    return std::ranges::any_of(pictures, [&](const CWordFragment* picture) {
        return getLargestImage(getXObjectInfo(*picture)).GetOrder() > textOrder &&
            10 * picture->GetRect().Area() > 8 * pageArea;
    });
}

}
