#include "PageContent.h"
#include "DescribedWords.h"
#include "Points.h"
#include "TextMeasures.h"
#include "Transposition.h"

#include <algorithm>

namespace Folian {

namespace {

constexpr int UsualTextHeight = 10; // points
constexpr int MaxDotsGap = 2; // text heights

bool continuesDots(const Scrivo::CDescribedWord& dots, const Scrivo::CDescribedWord& word, int textHeight) {
    const bool isVertical = IsVerticalWord(dots);
    if (!ConsistsOfDots(word.Text) || IsVerticalWord(word) != isVertical || word.IsInverted != dots.IsInverted)
        return false;
    const Kst::CRect first = isVertical ? Transpose(dots.Rect) : dots.Rect;
    const Kst::CRect second = isVertical ? Transpose(word.Rect) : word.Rect;
    const int gap = std::max(first.Left, second.Left) - std::min(first.Right, second.Right);
    return gap <= MaxDotsGap * textHeight && first.Top < second.Bottom && second.Top < first.Bottom;
}

// Drops what is not on the page. The two lists belong together; the second may be shorter.
template <class T> void clipRects(Kst::CArray<CSRect>& rects, Kst::CArray<T>* values, const CSRect& page) {
    int count = 0;
    for (int i = 0; i < rects.Size(); i++) {
        CSRect rect = rects[i];
        rect.IntersectRect(page);
        if (rect.IsEmpty())
            continue;
        if (values != nullptr)
            (*values)[count] = (*values)[i];
        rects[count++] = rect;
    }
    rects.SetSize(count);
    if (values != nullptr)
        values->SetSize(count);
}

template <class T, class TGetRect> void clipItems(std::vector<T>& items, const Kst::CRect& page, TGetRect getRect) {
    std::erase_if(items, [&](T& item) {
        getRect(item).IntersectRect(page);
        return getRect(item).IsEmpty();
    });
}

}

std::array<Kst::CArray<CSRect>*, 9> GetAreaLists(CPageOptions& options) {
    return {&options.TextureAreas, &options.Faces, &options.Handwriting, &options.Signatures, &options.Seals,
        &options.PrinterLines, &options.Drawings, &options.HorzGradientSeparators, &options.VertGradientSeparators};
}

bool IsHalfInside(const Kst::CRect& rect, const Kst::CRect& outer) {
    Kst::CRect common = rect;
    common.IntersectRect(outer);
    return !common.IsEmpty() && 2 * common.Area() >= rect.Area();
}

void ClipContent(CPageContent& content) {
    const Kst::CPtr<Image::IImageInfo> info = content.BlackWhite->GetImageInfo();
    const Kst::CRect page = {0, 0, info->GetWidth(), info->GetHeight()};
    Scrivo::CPageDescription& description = content.Description;
    description.Size = {page.Right, page.Bottom};
    description.Resolution = info->GetXResolution();
    clipItems(description.Words, page, [](Scrivo::CDescribedWord& word) -> Kst::CRect& { return word.Rect; });
    clipItems(description.Separators, page,
        [](Scrivo::CDescribedSeparator& separator) -> Kst::CRect& { return separator.Rect; });
    clipItems(
        description.Pictures, page, [](Scrivo::CDescribedPicture& picture) -> Kst::CRect& { return picture.Rect; });
    clipItems(description.InvertedZones, page, [](Kst::CRect& zone) -> Kst::CRect& { return zone; });

    CPageOptions& options = content.Options;
    const CSRect shortPage(page);
    for (Kst::CArray<CSRect>* rects : GetAreaLists(options))
        clipRects<int>(*rects, nullptr, shortPage);
    options.CheckmarkKinds.SetSize(options.Checkmarks.Size());
    clipRects(options.Checkmarks, &options.CheckmarkKinds, shortPage);
}

void JoinDots(CPageContent& content) {
    std::vector<Scrivo::CDescribedWord>& words = content.Description.Words;
    const int textHeight = GetTextHeight(content);
    std::size_t count = 0;
    for (std::size_t i = 0; i < words.size(); i++) {
        if (count > 0 && ConsistsOfDots(words[count - 1].Text) &&
            continuesDots(words[count - 1], words[i], textHeight)) {
            words[count - 1].Rect.UnionRect(words[i].Rect);
            words[count - 1].Text += words[i].Text;
            continue;
        }
        if (count != i)
            words[count] = std::move(words[i]);
        count++;
    }
    words.resize(count);
}

int GetTextHeight(const CPageContent& content) {
    Kst::CArray<CHeightAndWidth> sizes;
    for (const Scrivo::CDescribedWord& word : content.Description.Words) {
        if (!word.Text.IsEmpty() && !IsVerticalWord(word))
            sizes.Add({word.Rect.Height(), word.Rect.Width()});
    }
    const int height = CalculateTypicalHeight(sizes);
    return height > 0 ? height : PointsToPixels(UsualTextHeight, content.Description.Resolution);
}

}
