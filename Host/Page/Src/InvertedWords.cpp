#include "InvertedWords.h"
#include "RunRows.h"

#include <algorithm>

namespace Folian {

namespace {

constexpr int MinConfidence = 40; // percent
constexpr int RimShare = 8; // one part in so many of the height of a word

// Light letters leave most of their box dark, and it is dark right around them.
bool isOnDarkGround(Image::IRLEImageReader& reader, const Kst::CRect& page, const Kst::CRect& word) {
    const long long ink = CountBlackPixels(reader, word);
    if (2 * ink < word.Area())
        return false;
    Kst::CRect around = word;
    const int rim = std::max(std::min(word.Width(), word.Height()) / RimShare, 1);
    around.InflateRect(rim, rim);
    around.IntersectRect(page);
    return 4 * (CountBlackPixels(reader, around) - ink) >= 3 * (around.Area() - word.Area());
}

}

void FindInvertedWords(const Image::IImage& blackWhite, std::vector<Scrivo::CDescribedWord>& words) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(blackWhite);
    const Kst::CPtr<Image::IImageInfo> info = blackWhite.GetImageInfo();
    const Kst::CRect page(0, 0, info->GetWidth(), info->GetHeight());
    for (Scrivo::CDescribedWord& word : words) {
        if (word.Confidence >= MinConfidence && !word.Text.IsEmpty() && isOnDarkGround(*reader, page, word.Rect))
            word.IsInverted = true;
    }
}

}
