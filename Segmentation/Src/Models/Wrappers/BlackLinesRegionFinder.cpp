/*
 * Turns a probability image of printer lines into a region of the pixels that can be removed
 * without harm to the letters. Find takes vertical separators from two sources: those of the page
 * that touch the likely lines and have text on both sides, and those found anew in the ink of
 * damaged words. All of them are then cut row by row, and only the pieces with little other ink
 * beside them are kept. The probability image decides where to look but gives no pixels itself.
 */
#include "Models/Wrappers/BlackLinesRegionFinder.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <IntervalTools.h>
#include <MixinOptionGuard.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <RleImages.h>
#include <RleRows.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinLineProbability = 128; // of 255
// Serves twice: a word above it is not damaged, and a neighbour must be above it to prove that
// there is text. So no word can be a witness for itself.
constexpr CQuality MaxDamagedQuality = 716;
constexpr CQuality MaxDamagedSecondQuality = 512;
constexpr CQuality MinTextQuality = 410;
constexpr int SeparatorsMode = 1;

// Lengths in points.
constexpr int WordsDistance = 2;
constexpr int SeparatorDistance = 5;
constexpr int InkDistance = 4;

CSRect widen(const CSRect& rect, int distance) {
    return {std::max(rect.Left - distance, 0), rect.Top, std::min(rect.Right + distance, SHRT_MAX), rect.Bottom};
}

// The black length in the columns [from, to) of a row.
int measureBlack(const Image::CRleRun* row, int from, int to) {
    // The range is empty beside a run that touches the edge of the image, for instance from 0 to 0
    // at the first column.
    return from < to ? SumBlackInRange(row, 1, from, to) : 0;
}

}

CPrinterBlackLinesRegionFinder::CPrinterBlackLinesRegionFinder(Scrivo::IPageObjects* pageObjects, bool isAccurate)
    : pageObjects(pageObjects), extractedObjects(pageObjects->GetExtractedObjects()), isAccurate(isAccurate) {
}

CPrinterBlackLinesRegionFinder::~CPrinterBlackLinesRegionFinder() = default;

Kst::CPtr<Image::IRegion> CPrinterBlackLinesRegionFinder::Find() const {
    const Kst::CPtr<Image::IRegion> lines =
        extractedObjects->GetProbabilityImage(PIT_PrinterLines)->Binarize(MinLineProbability, nullptr);
    // A new region without pixels keeps the result from being null, and no separators are
    // searched.
    if (lines->IsEmpty())
        return CreateRegion();
    // The order of the two sources does not matter, and a rule found by both does no harm, because
    // findLinePixels unites them all into one region.
    CSeparators separators;
    addSeparatorsInText(*lines, separators);
    addSeparatorsInWords(findDamagedWords(*lines), separators);
    return CreateRegionFromRects(findLinePixels(separators));
}

int CPrinterBlackLinesRegionFinder::toPixels(int points) const {
    return ConvertPointsToPixels(points, extractedObjects->GetResolution());
}

CPrinterBlackLinesRegionFinder::CWords CPrinterBlackLinesRegionFinder::findWords(
    const CSRect& rect, int mixinOption) const {
    // The guard has to live through the search. The words are copied into an array of their own
    // before it ends.
    const CMixinOptionGuard guard(extractedObjects.Ptr(), mixinOption);
    auto words = extractedObjects->GetWordFragments().FindInRect<CWordFragment>(rect);
    CWords result;
    for (CWordFragment* word : words)
        result.Add(word);
    return result;
}

// Finds badly read words on the lines, beside well-read ones of the same text line.
CPrinterBlackLinesRegionFinder::CWords CPrinterBlackLinesRegionFinder::findDamagedWords(
    const Image::IRegion& lines) const {
    CWords damagedWords;
    for (const Kst::CPtr<CWordFragment>& word : findWords(CSRect(lines.GetBoundingRect()), 0)) {
        // The search used only the bounding rect of all lines, so each word is now tested against
        // the lines themselves.
        if (word->GetQuality() > MaxDamagedQuality || word->GetSecondQuality() > MaxDamagedSecondQuality ||
            !DoesObjectIntersectRegion(*word, lines))
            continue;
        // A neighbour is in the same text line if more than nine tenths of its own height lie in
        // the rows of the word. One that is 40 high needs at least 37 common rows, so it can never
        // be a witness for a word that is only 30 high.
        const CShortInterval rows(word->GetTop(), word->GetBottom());
        const CWords neighbours = findWords(widen(word->GetRect(), toPixels(WordsDistance)), isAccurate);
        const bool isInText = std::ranges::any_of(neighbours, [&rows](const auto& neighbour) {
            return neighbour->GetQuality() > MaxDamagedQuality &&
                GetCommonLength(rows, {neighbour->GetTop(), neighbour->GetBottom()}) >
                9 * neighbour->GetRect().Height() / 10;
        });
        if (isInText)
            damagedWords.Add(word);
    }
    return damagedWords;
}

// Adds what is a rule in the ink of the words alone.
void CPrinterBlackLinesRegionFinder::addSeparatorsInWords(const CWords& words, CSeparators& separators) const {
    // Plain pointers, which rely on the caller to keep the words, and so their components, until
    // the search is over.
    Kst::CArray<const CRasterComponent*> components;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word->GetRasterInfo() == nullptr)
            continue;
        for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents())
            components.Add(component.Ptr());
    }
    if (components.IsEmpty())
        return;
    // The ink of all the words goes into one image of the page's size. A rule that runs through
    // several words can thus be found as one, without the rest of the page around it.
    const Kst::CPtr<Image::IImage> image =
        extractedObjects->GetImage()->CreateImage(extractedObjects->GetPageRect(), components);
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const auto session =
        Kst::InterfaceCast<IObjectsExtractionSessionPrivate>(extraction->CreateSession(pageObjects->GetPageInfo()));
    const Kst::CPtr<CBlackSeparators> found = session->FindBlackSeparators(image.Ptr(), SeparatorsMode);
    for (const CBlackSeparator* separator : *found)
        separators.Add(separator);
}

// Adds the rules on the lines that have text at both sides.
void CPrinterBlackLinesRegionFinder::addSeparatorsInText(const Image::IRegion& lines, CSeparators& separators) const {
    auto candidates = extractedObjects->GetVertBlackSeparators().FindInRect(CSRect(lines.GetBoundingRect()));
    for (const CBlackSeparator* separator : candidates) {
        if (!DoesObjectIntersectRegion(*separator, lines))
            continue;
        // As the flags are independent, a single word that the rule runs through can set both.
        bool hasTextAtLeft = false;
        bool hasTextAtRight = false;
        for (const auto& word : findWords(widen(separator->GetRect(), toPixels(SeparatorDistance)), isAccurate)) {
            const bool isText = word->GetQuality() >= MinTextQuality;
            hasTextAtLeft |= isText && word->GetLeft() < separator->GetLeft();
            hasTextAtRight |= isText && word->GetRight() > separator->GetRight();
        }
        if (hasTextAtLeft && hasTextAtRight)
            separators.Add(separator);
    }
}

// Finds, row by row, the parts of the separators with next to no other ink beside them.
Kst::CArray<Kst::CRect> CPrinterBlackLinesRegionFinder::findLinePixels(const CSeparators& separators) const {
    // With all separators in one region, a rule close to another one does not count as foreign ink
    // there.
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const Kst::CPtr<const CBlackSeparator>& separator : separators)
        region->Unite(*separator->GetRegion());
    const Kst::CPtr<Image::IImage> image = extractedObjects->GetRunLengthImage();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*image);
    const int width = image->GetImageInfo()->GetWidth();
    // Keeps the rows and columns read below inside the image.
    region->IntersectRect({0, 0, width, image->GetImageInfo()->GetHeight()});

    const int margin = toPixels(InkDistance);
    Kst::CArray<Kst::CRect> rects;
    const Kst::CRect bounds = region->GetBoundingRect();
    for (int y = bounds.Top; y < bounds.Bottom; y++) {
        const Image::CRleRun* const lineRow = region->GetRowRuns(y);
        const Image::CRleRun* const imageRow = reader->GetRow(y);
        // Black pixels of the page that belong to no separator. The result can be below zero where
        // a separator region covers white pixels.
        const auto measureOtherInk = [&](int from, int to) {
            return measureBlack(imageRow, from, to) - measureBlack(lineRow, from, to);
        };
        for (const Image::CRleRun* run = lineRow; !IsRleRowEnd(*run); run++) {
            // Where a letter crosses the line, its ink goes on beside the run and the piece is
            // left out, so that the letter stays whole. With a margin of 16 pixels, 4 pixels of
            // other ink are let pass on each side, 5 are not. A run without any black in the image
            // is dropped as well.
            if (measureBlack(imageRow, run->Start, run->End) > 0 &&
                measureOtherInk(std::max(0, run->Start - margin), run->Start) <= margin / 4 &&
                measureOtherInk(run->End, std::min(run->End + margin, width)) <= margin / 4)
                rects.Add({run->Start, y, run->End, y + 1});
        }
        // Only after the last use of imageRow, once for each GetRow.
        reader->ReleaseRow(y);
    }
    return rects;
}

}
