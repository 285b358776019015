// The words that a layout would lose. Small, narrow and unsure ones cost little.

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <Rounding.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// A word is too small to count as lost when its shorter side is within this limit or within a
// quarter of the kernel height, whichever is less.
constexpr int MaxSpeckSize = 4; // points
constexpr int MinLostWidth = 10; // points
constexpr int MaxLostWidth = 40; // points
// A long narrow word is doubted only up to this quality; a surer one is rated as text, however
// thin it is.
const CQuality MaxThinMarkQuality = 63;

// What a lost word costs at most.
const CQuality SourceMarkQuality = 960;
// An upper limit, not a floor: even the smallest lost source word that is seen in the image leaves
// no more than this, while a large one may cost much more.
const CQuality MaxSourceWordQuality = 682;
const CQuality UnseenWordQuality = 921;
const CQuality MinDoubtfulWordQuality = 768;

// What is left out, with all that its words are compared with.
class CLostWordsRater {
public:
    // The columns are null when the words are known to be left out.
    CLostWordsRater(const Image::IRegion& area, const Image::IRegion* columnsRegion, int kernelHeight, int resolution,
        bool isDigitalPage)
        : area(area),
          columnsRegion(columnsRegion),
          isDigitalPage(isDigitalPage),
          speckSize(std::min(DivideRounded(kernelHeight, 4), ConvertPointsToPixels(MaxSpeckSize, resolution))),
          sizes{speckSize, DivideRounded(7LL * kernelHeight, 4)},
          areas{DivideRounded(static_cast<long long>(kernelHeight) * kernelHeight, 16),
              4LL * kernelHeight * kernelHeight},
          widths{ConvertPointsToPixels(MinLostWidth, resolution), ConvertPointsToPixels(MaxLostWidth, resolution)} {}

    // When false, a picture word of the source that touches the columns is not lost. One that lies
    // wholly apart from them still is.
    bool ArePicturesCounted = true;
    bool AreThinMarksDoubted = true; // not on pages that were never printed

    // Multiplies the qualities of the lost words, so the answer is the best one when nothing is
    // lost. The words are walked twice when there are columns: the area of the kept text must be
    // complete before the first lost word can be compared with it.
    template <class TWords> CQuality Calculate(const TWords& words) const {
        const long long textArea = columnsRegion != nullptr ? calculateTextArea(words) : 0;
        CQuality quality = CQuality::BestQuality;
        for (const auto& word : words) {
            if (isLost(*word))
                quality = quality * calculateWordQuality(*word, textArea);
        }
        return quality;
    }

private:
    // The area and the columns are held by reference and pointer, so both must outlive the rater.
    const Image::IRegion& area;
    const Image::IRegion* const columnsRegion;
    const bool isDigitalPage;
    // Must stay declared before `sizes`, which is built from it, as members are initialised in the
    // order of declaration. With a kernel height of 24 at 144 dpi it is min(6, 8) = 6: a word 6
    // pixels high is skipped, one 7 pixels high counts.
    const int speckSize;
    // For the shorter side of the lost part. A kernel height of 24 gives 6 to 42 pixels, so a side
    // of 24 is halfway.
    const CQualityRange<long long> sizes;
    // For areas in pixels, from a sixteenth of a kernel square to four of them: 36 to 2304 for a
    // kernel height of 24.
    const CQualityRange<Kst::rational> areas;
    const CQualityRange<long long> widths;

    // Of the words in the columns.
    template <class TWords> long long calculateTextArea(const TWords& words) const {
        long long textArea = 0;
        for (const auto& word : words) {
            // A word that only partly lies in the columns adds nothing, as it may itself be among
            // the lost ones.
            if (!word->IsVertical() && columnsRegion->ContainsRect(word->GetRect()))
                textArea += GetObjectAreaInRegion(*word, *columnsRegion);
        }
        return textArea;
    }

    // Without columns, each word that is not vertical, is larger than a speck and touches the area
    // is lost.
    bool isLost(const CWordFragment& word) const {
        return !word.IsVertical() && std::min(word.GetRect().Width(), word.GetRect().Height()) > speckSize &&
            DoesObjectIntersectRegion(word, area) && (columnsRegion == nullptr || isOutsideColumns(word));
    }

    bool isOutsideColumns(const CWordFragment& word) const {
        CSRect rect = word.GetRect();
        if (columnsRegion->ContainsRect(rect))
            return false;
        // A word that does not come from the source is lost as soon as its rectangle sticks out of
        // the columns. The milder tests below are for source words.
        if (word.GetXObjectInfo() == nullptr)
            return true;
        if (!ArePicturesCounted && word.IsXPicture() && columnsRegion->IntersectsRect(rect))
            return false;
        if (word.GetQuality() != CQuality::BestQuality)
            return true;
        // Source words of the best quality may stick out by a pixel. A side shorter than 16 pixels
        // is not shrunk, since a pixel is a larger part of it: 100 by 12 becomes 98 by 12.
        rect.DeflateRect(rect.Width() >= 16 ? 1 : 0, rect.Height() >= 16 ? 1 : 0);
        return !columnsRegion->ContainsRect(rect);
    }

    // Reads the columns without a test for null, so the caller must make that test first. A mark 4
    // pixels wide is thin from a height of 21.
    bool isThinMark(const CWordFragment& word) const {
        const int width = word.GetRect().Width();
        const int height = word.GetRect().Height();
        return word.GetQuality() <= MaxThinMarkQuality && word.GetXObjectInfo() == nullptr &&
            (height > 5 * width || width > 5 * height) && !IsObjectInsideRegion(word, *columnsRegion);
    }

    CQuality calculateWordQuality(const CWordFragment& word, long long textArea) const {
        const bool isSeen = word.GetRasterInfo() != nullptr;
        // A source word with a lower second quality and no raster info gets past both returns and
        // is rated by its region, like the words below.
        if (word.GetXObjectInfo() != nullptr) {
            if (word.GetSecondQuality() == CQuality::BestQuality)
                return SourceMarkQuality;
            if (isSeen)
                return std::min(FallingQuality(word.GetRect().Area(), areas), MaxSourceWordQuality);
        }
        const Kst::CPtr<Image::IRegion> lostPart = IntersectRegions(*word.GetRegion(), area);
        // Has to be taken before the columns are subtracted, as the subtraction changes `lostPart`
        // itself. The share of the text goes by the whole part inside the area; size, area and
        // width go by what the columns leave uncovered.
        const long long areaInside = lostPart->GetArea();
        if (columnsRegion != nullptr)
            lostPart->SubtractRegion(*columnsRegion);
        const Kst::CRect lostRect = lostPart->GetBoundingRect();
        const CQuality sizeQuality = FallingQuality(std::min(lostRect.Width(), lostRect.Height()), sizes);
        // A word without raster info has no ink to judge by, so its area and sureness are not
        // looked at.
        if (!isSeen)
            return isDigitalPage ? sizeQuality : UnseenWordQuality;

        // Being small in one respect is enough: with a kernel height of 24, a strip of 100 by 6
        // pixels has an area of 600, but its side of 6 already gives the best quality.
        CQuality smallness = std::max(FallingQuality(lostPart->GetArea(), areas), sizeQuality);
        // The test for null comes first because `isThinMark` needs the columns. Without them there
        // is no text area either, so a floor takes the place of the share.
        if (columnsRegion == nullptr || (AreThinMarksDoubted && isThinMark(word)))
            smallness = smallness | MinDoubtfulWordQuality;
        else
            smallness = smallness | calculateShareQuality(areaInside, textArea);
        // A word is sure when it is both well recognized and wide. At 144 dpi the width counts
        // from 20 pixels and in full from 80.
        const CQuality sureness = word.GetQuality() * RisingQuality(lostRect.Width(), widths);
        // Smallness weighs twice as much as doubt about the word.
        return CQuality::CombineQualities(GetOppositeQuality(sureness), 1, smallness, 2);
    }

    // A word that is little beside the text of the columns.
    static CQuality calculateShareQuality(long long wordArea, long long textArea) {
        // With 9600 pixels of text in the columns, a word of up to 100 pixels gets the full 768
        // and one of 800 gets nothing. The factor keeps a tiny share alone from excusing the loss
        // entirely.
        return FallingQuality(wordArea, {textArea / 96, textArea / 12}) * CQuality(768);
    }
};

// Collects the words of the area, each once, by their places.
void collectWords(
    const CWordFragments& pageWords, const Image::IRegion& area, Kst::CArray<const CWordFragment*>& words) {
    Kst::CArray<CSRect> rects;
    GetRegionRects(area, rects);
    // A set of indices, so a word near two rectangles of the area is found once. Words that are
    // merely near may be in it too; `isLost` drops them later.
    CObjectsSet found;
    for (const CSRect& rect : rects)
        found.UniteWith(pageWords.GetMap().GetNearbyRectObjectsSet(rect));
    CAreasList areas;
    for (int index = found.FindFirst(); index >= 0; index = found.FindNext(index))
        areas.Add(pageWords.GetMap().GetObjects()[index]);
    AppendObjectsOfAreas<CWordFragment>(areas, words);
    words.QuickSort([](const CWordFragment* a, const CWordFragment* b) { return a->GetRect() < b->GetRect(); });
}

}

CQuality CTextColumnQualityCalculator::CalculateLostTextQuality(
    const Image::IRegion& area, const Image::IRegion& columnsRegion, int kernelHeight, bool arePicturesCounted) const {
    const int resolution = extractedObjects->GetResolution();
    CLostWordsRater rater(area, &columnsRegion, kernelHeight == -1 ? GetDefaultKernelHeight(resolution) : kernelHeight,
        resolution, IsDigitalPage(*pageInfo));
    rater.ArePicturesCounted = arePicturesCounted;
    rater.AreThinMarksDoubted = !pageObjects->IsSourceImageSynthetic();
    Kst::CArray<const CWordFragment*> words;
    collectWords(extractedObjects->GetWordFragments(), area, words);
    return rater.Calculate(words);
}

CQuality CTextColumnQualityCalculator::CalculateLostWordsQuality(
    const Image::IRegion& area, const Kst::CArray<Kst::CPtr<CWordFragment>>& words, int kernelHeight) const {
    const int resolution = extractedObjects->GetResolution();
    // Null columns make the rater take the words as left out. Its two flags keep their defaults,
    // as neither is read without columns.
    const CLostWordsRater rater(area, nullptr, kernelHeight == -1 ? GetDefaultKernelHeight(resolution) : kernelHeight,
        resolution, IsDigitalPage(*pageInfo));
    return rater.Calculate(words);
}

}
