/*
 * Tells text from pictures by the words and lines of a page. The words outside the seeds are first
 * built into lines, which also gives the page its text height; the search for text lines beside a
 * picture relies on both and has to come later. The other tests weigh the recognised words in an
 * area or on a picture and do not need the lines.
 */
#include "Models/ComplexPictures/PictureAreaText.h"

#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int UsualTextHeight = 10; // points, as the next ones
constexpr int TextUnit = 8;
constexpr int MinTextLength = 440;
constexpr int MinIntricateTextLength = 128;

const CQuality MinBarrierQuality = 768;
const CQuality MinBarrierQualityOnPicture = 102;
constexpr int MinBarrierStrength = 50;

const CQuality MinLineQuality = 512;
const CQuality SureLineQuality = 768;
const CQuality MinCoveringWordQuality = 384;
const CQuality MinTextAreaQuality = 513;
const CQuality MinDoubtfulTextAreaQuality = 256;
const CQuality MinPictureQuality = 512;

}

CWords CollectWordsInRegion(const CComplexPicturesPage& page, const Image::IRegion& region, bool isInverted) {
    const CSRect rect(region.GetBoundingRect());
    CWords words = FindObjects(page.Objects.GetWordFragments(), rect);
    RemoveIf(words, [&](const CWordFragment* word) {
        // The search above goes by the bounding rectangle, so words that lie beside the region or
        // cross its border still have to be removed.
        return word->IsInverted() != isInverted || !IsObjectInsideRegion(*word, region) || !page.IsInArea(*word);
    });
    return words;
}

Kst::CPtr<CLineFragments> BuildLinesInRect(const CWords& words, const CSRect& rect, Scrivo::IPageObjects& pageObjects,
    ILinesExtractionParams& params, IObjectsExtractionOptions* options, bool isOnPicture) {
    IExtractedObjects* const objects = pageObjects.GetExtractedObjects();
    CAreas barriers;
    for (const CBlackSeparator* separator : FindObjects(objects->GetVertBlackSeparators(), rect))
        barriers.Add(separator);
    // On a picture weaker edges are enough to keep lines apart, and white gaps count too. A
    // gradient of quality 300 and strength 40 is a barrier there, but not on the plain page, where
    // it would need more than 768 or 50.
    const CQuality minQuality = isOnPicture ? MinBarrierQualityOnPicture : MinBarrierQuality;
    for (const CGradientSeparator* separator : FindObjects(objects->GetVertGradientSeparators(), rect)) {
        if (separator->GetQuality() > minQuality || separator->GetStrength() > MinBarrierStrength)
            barriers.Add(separator);
    }
    if (isOnPicture) {
        for (const CWhiteSeparator* separator : FindObjects(objects->GetVertWhiteSeparators(), rect)) {
            if (separator->GetQuality() > MinBarrierQualityOnPicture)
                barriers.Add(separator);
        }
    }
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    return extraction->CreateSession(pageObjects.GetPageInfo())->BuildLines(words, barriers, objects, &params, options);
}

namespace {

// Answers the usual height of the lines; -1 without any. The wider a line is for its height, the more it counts.
int calculateTextHeight(const CLineFragments& lines) {
    Kst::CArray<CWeightedValue> heights;
    for (const CLineFragment* line : lines) {
        const int height = line->GetRect().Height();
        if (line->GetTextQuality() >= MinLineQuality && height > 0)
            heights.Add({height, line->GetRect().Width() / height});
    }
    if (heights.IsEmpty())
        return -1;
    // The walk below finds the weighted median and needs the heights in rising order. Heights 20,
    // 30 and 40 with weights 5, 10 and 3 start with a rest of 9, which becomes 4 and then -6, so
    // the answer is 30.
    heights.QuickSort();
    int rest = 0;
    for (const CWeightedValue& height : heights)
        rest += height.Weight;
    rest /= 2;
    for (const CWeightedValue& height : heights) {
        rest -= height.Weight;
        if (rest < 1)
            return height.Value;
    }
    return heights.Last().Value;
}

}

void ReadTextOutsideSeeds(const Kst::CArray<Kst::CPtr<Image::IRegion>>& seeds, CComplexPicturesPage& page) {
    // A copy, because the seeds are cut out of it and the area of the page must stay whole.
    const Kst::CPtr<Image::IRegion> outside = page.Area.Copy();
    for (const Kst::CPtr<Image::IRegion>& seed : seeds)
        outside->SubtractRegion(*seed);
    const CSRect rect(outside->GetBoundingRect());
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params =
        extraction->CreateParameters(page.PageObjects.GetPageInfo()->GetLanguageKind());
    const Kst::CPtr<IObjectsExtractionOptions> options = extraction->CreateOptions();
    options->SetFlagA(false);
    options->SetFlagB(false);
    options->SetFlagC(false);
    options->SetFlagD(true);
    const auto buildLines = [&](bool isInverted) {
        return BuildLinesInRect(
            CollectWordsInRegion(page, *outside, isInverted), rect, page.PageObjects, *params, options.Ptr(), false);
    };
    page.Lines = buildLines(false);
    page.InvertedLines = buildLines(true);
    page.TextHeight = calculateTextHeight(*page.Lines);
    // Later steps can use the text height as a length without testing for -1.
    if (page.TextHeight == -1)
        page.TextHeight = page.ToPixels(UsualTextHeight);
}

namespace {

long long getOverlap(const CWordFragment& word, const CSRect& rect, const Image::IRegion* region) {
    return region != nullptr ? GetObjectAreaInRegion(word, *region) : GetObjectAreaInRect(word, rect);
}

}

// Whether the area is text. Good words pull it towards text and bad ones away from it, each by its overlap. What no
// word covers speaks for a picture; words are counted with the white space around them.
bool IsTextArea(const CComplexPicturesPage& page, const CSRect& rect, const Image::IRegion* region) {
    const int unit = page.ToPixels(TextUnit);
    Kst::CArray<CQualityPerPiece> pieces;
    long long wordsArea = 0;
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), rect)) {
        const long long overlap = getOverlap(*word, rect, region);
        if (overlap == 0)
            continue;
        // One fairly good word around the whole rectangle settles it; the 3 pixels allow for
        // borders that are slightly off.
        if (word->GetQuality() >= MinCoveringWordQuality && GetWidenedRect(word->GetRect(), 3).IncludesRect(rect))
            return true;
        wordsArea += overlap;
        const long long units = overlap / unit;
        // The weight is the distance from middling quality. For 100 units a quality of 768 gives
        // 150 - 100 = 50 and one of 256 gives 50 - 100 = -50; both weigh 50, and the quality
        // stored with the weight tells the direction. A word of 512 drops out.
        const long long weight = word->GetQuality().Scale(2 * units) - units;
        if (weight != 0)
            pieces.Add({word->GetQuality(), std::abs(weight)});
    }
    if (pieces.IsEmpty())
        return false;
    const long long area = region != nullptr ? region->GetArea() : rect.Area();
    // Words count for 7/4 of their area: in an area of 7000, words of 2000 leave 3500 uncovered.
    // The piece for a picture weighs half as much per pixel as the overlap units and is at least
    // 1.
    const long long uncoveredArea = std::max(area - 7 * wordsArea / 4, 0LL);
    pieces.Add({CQuality::WorstQuality, std::max(uncoveredArea / (2 * unit), 1LL)});
    const CQuality quality = CQuality::CombineQualities(pieces);
    if (quality >= MinTextAreaQuality)
        return true;
    // A doubtful area is text only if the classifier sees no picture in it. This needs a region,
    // so a plain rectangle is refused.
    return region != nullptr && quality >= MinDoubtfulTextAreaQuality &&
        page.RatePicture(*region, u"Pictures.PictureVsText") < MinPictureQuality;
}

bool HasTextInside(const CComplexPicturesPage& page, const Image::IRegion& picture) {
    const CSRect rect(picture.GetBoundingRect());
    for (const CWordFragment* word : FindObjects(page.Objects.GetXWords(), rect)) {
        if (DoesObjectIntersectRegion(*word, picture))
            return true;
    }
    const bool isIntricate = HasIntricateLetters(page.PageObjects.GetPageInfo()->GetLanguageKind());
    // With intricate letters a shorter text is enough, but its words have to be read better.
    const CQuality minQuality = isIntricate ? 640 : 419;
    const long long enough =
        static_cast<long long>(page.ToPixels(isIntricate ? MinIntricateTextLength : MinTextLength)) *
        page.ToPixels(TextUnit);
    // A small picture needs a quarter of its area in words instead of the full amount: 10000 for
    // one of 40000 pixels.
    const long long minSum = std::min(picture.GetArea() / 4, static_cast<std::int64_t>(enough));
    long long sum = 0;
    for (const CWordFragment* word : FindObjects(page.Objects.GetWordFragments(), rect)) {
        // A word adds at most a quarter of the full amount, so a single huge word cannot stand for
        // a long text on a large picture.
        if (word->GetQuality() >= minQuality && DoesObjectIntersectRegion(*word, picture))
            sum += word->GetQuality().Scale(std::min(word->GetRect().Area(), enough / 4));
    }
    return sum >= minSum;
}

bool HasTextLineOutside(const CComplexPicturesPage& page, const CSRect& rect, const CPictureRegion& picture) {
    for (const CLineFragments* lines : {page.Lines.Ptr(), page.InvertedLines.Ptr()}) {
        for (const CLineFragment* line : FindObjects(*lines, rect)) {
            // A line that touches the picture may be part of it and proves nothing. Without a
            // region the bounds decide.
            if (DoRectsOverlap(line->GetRect(), picture.Rect) &&
                (picture.Region == nullptr || picture.Region->IntersectsRect(line->GetRect())))
                continue;
            const CQuality quality = line->GetTextQuality();
            // A less certain line has to be long as well: at a text height of 40, wider than 160
            // pixels.
            if (quality > SureLineQuality ||
                (quality > MinLineQuality && line->GetRect().Width() > 4 * page.TextHeight))
                return true;
        }
    }
    return false;
}

}
