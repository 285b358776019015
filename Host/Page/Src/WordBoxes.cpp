#include "WordBoxes.h"
#include "ComponentsFinder.h"
#include "DescribedWords.h"
#include "RunRows.h"
#include <Images.h>
#include <RectangularAreasMap.h>

#include <algorithm>

namespace Folian {

namespace {

using CLetters = std::vector<const CRasterComponent*>;

// Around the tallest letter and what stands close above or below the others. Dots and commas of the lines above and below
// are farther away.
CSRect getLettersRect(const CLetters& letters) {
    CSRect rect;
    for (const CRasterComponent* letter : letters) {
        if (letter->GetRect().Height() > rect.Height())
            rect = letter->GetRect();
    }
    int lowHeight = rect.Height(); // of letters like "x", if there are any
    for (const CRasterComponent* letter : letters) {
        if (2 * letter->GetRect().Height() > rect.Height())
            lowHeight = std::min(lowHeight, letter->GetRect().Height());
    }
    const int maxGap = lowHeight / 3;
    CSRect previousRect;
    while (rect != previousRect) {
        previousRect = rect;
        for (const CRasterComponent* letter : letters) {
            if (letter->GetTop() <= rect.Bottom + maxGap && letter->GetBottom() >= rect.Top - maxGap)
                rect.UnionRect(letter->GetRect());
        }
    }
    return rect;
}

void fitBox(const CLetters& letters, Scrivo::CDescribedWord& word) {
    const CSRect lettersRect = getLettersRect(letters);
    if (4 * lettersRect.Width() < 3 * word.Rect.Width())
        return; // some letters belong to nobody, since they touch others
    const Kst::CRect box(word.Rect.Left, std::max<int>(word.Rect.Top, lettersRect.Top), word.Rect.Right,
        std::min<int>(word.Rect.Bottom, lettersRect.Bottom));
    if (!box.IsEmpty())
        word.Rect = box;
}

}

std::vector<int> FindComponentOwners(
    const std::vector<Kst::CPtr<CRasterComponent>>& components, const std::vector<CSRect>& rects) {
    Kst::CArray<CRectangularArea> areas;
    areas.SetBufferSize(static_cast<int>(rects.size()));
    CRectangularAreasMapBody map(static_cast<int>(rects.size()));
    for (const CSRect& rect : rects) {
        areas.Add(rect);
        map.AddObject(&areas.Last());
    }

    std::vector<int> owners;
    CAreasList found;
    for (const Kst::CPtr<CRasterComponent>& component : components) {
        found.DeleteAll();
        map.FindAreasInRect(component->GetRect(), found);
        long long largestShare = 0;
        int owner = -1;
        for (const CRectangularArea* area : found) {
            CSRect common = area->GetRect();
            common.IntersectRect(component->GetRect());
            if (2 * common.Area() >= component->GetRect().Area() && common.Area() > largestShare) {
                largestShare = common.Area();
                owner = static_cast<int>(area - areas.begin());
            }
        }
        owners.push_back(owner);
    }
    return owners;
}

void FitWordBoxes(Image::IImage& blackWhite, std::vector<Scrivo::CDescribedWord>& words) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(blackWhite);
    const Kst::CPtr<Image::IImageInfo> info = blackWhite.GetImageInfo();
    CComponentsFinder finder(info->GetWidth());
    for (int y = 0; y < info->GetHeight(); y++) {
        finder.AddRow(y, reader->GetRow(y));
        reader->ReleaseRow(y);
    }
    const std::vector<Kst::CPtr<CRasterComponent>> components = finder.Finish();

    std::vector<CSRect> rects;
    for (const Scrivo::CDescribedWord& word : words)
        rects.push_back(CSRect(word.Rect));
    const std::vector<int> owners = FindComponentOwners(components, rects);
    std::vector<CLetters> letters(words.size());
    for (std::size_t i = 0; i < components.size(); i++) {
        if (owners[i] != -1)
            letters[owners[i]].push_back(components[i].Ptr());
    }
    for (std::size_t i = 0; i < words.size(); i++) {
        if (!words[i].IsInverted && !IsVerticalWord(words[i]) && !words[i].Text.IsEmpty() && !letters[i].empty())
            fitBox(letters[i], words[i]);
    }
}

}
