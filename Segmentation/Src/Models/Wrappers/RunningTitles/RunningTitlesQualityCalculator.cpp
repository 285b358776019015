/*
 * Rates how likely a hypothesis is to be a real running title. The quality starts with that of the
 * hypothesis and is multiplied by one factor after another: white margins, surrounding boxes, the
 * lines and their text, the content of the page, and letters that align with neighbouring words.
 * Lines are extracted only if the quality is still high enough by then. Horizontal titles are read
 * from the page directly, vertical ones from a turned copy or, on digital pages, from the vertical
 * words already known. The height of the page content is calculated once and shared by later
 * ratings.
 */
#include "Models/Wrappers/RunningTitles/RunningTitlesQualityCalculator.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LineDocumentModelObjectConverter.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/RunningTitles/RunningTitleHypothesesFinder.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Wrappers/TransformedPageModel.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextLayer.h>
#include <TextOrientation.h>
#include <Unicode.h>
#include <WhiteMargins.h>
#include <WordKind.h>
#include <XTools.h>

namespace Folian {

namespace {

// Below this a hypothesis is given up: the costlier steps that follow are skipped, and the quality
// reached so far is returned.
constexpr CQuality MinTitleQuality = 512;
constexpr int MaxHorzLinesCount = 3;
constexpr int MaxVertLinesCount = 5;
constexpr CQuality HalfQuality = 512;

// Points
constexpr int MaxMarginPoints = 4;
constexpr int NoisePoints = 1;
constexpr int MaxSmallWordPoints = 4;
const Kst::rational MinKernelPoints = 3;
constexpr int MinContentPoints = 300;

constexpr CQuality MinLineFactor = 896; // of the worst line

// A vertical line that is rather short must be good; any must be read well.
constexpr int MinVertLineElongation = 7;
constexpr CQuality MinShortVertLineQuality = 870;
constexpr CQuality MinVertWordsQuality = 460;

const Kst::rational MaxReadLineElongation(5, 2); // longer ones are text for sure
constexpr CQuality MinSeparatorQuality = 768;

// How sure the reading of a character must be, by what the title consists of.
constexpr CQualityRange<long long> NumbersRange = {-100, -40};
// The same score means different things by range: a mean of -40 is the upper end for numbers but
// the lower end for words. Marks are judged most strictly, as even -10 is their lower end.
constexpr CQualityRange<long long> MarksRange = {-10, 10};
constexpr CQualityRange<long long> WordsRange = {-40, 10};

const Kst::rational MaxDoubtfulRatio(3, 4);

const Kst::CUnicodeSet Lookalikes(u"Ogo\u041E\u0431\u043E"); // of digits

// Whether the word consists of digits, and letters that are easily taken for some.
bool isNumber(const CRecognizedWordVariant& word) {
    if (IsNumberKind(word.Kind))
        return true;
    int numerals = 0;
    int similarLetters = 0;
    for (const char16_t character : word.Text) {
        if (Charvo::LettersSets::IsNumeral(character))
            numerals++;
        else if (Lookalikes.Has(character))
            similarLetters++;
    }
    // On average a character must bring more than 3 points. "12a" has 10 against 9 and passes,
    // "1ab" has 5 against 9 and fails. Lookalikes alone are enough: "go" has 8 against 6. An empty
    // text fails with 0 against 0.
    return 5 * numerals + 4 * similarLetters > 3 * word.Text.Length();
}

bool isMark(const CRecognizedWordVariant& word) {
    if (word.Mark == 1)
        return true;
    if (word.Ratio > MaxDoubtfulRatio)
        return false;
    // For marks and text the kind alone decides. Words of other kinds are marks if they contain
    // neither a letter nor a numeral, which also holds for an empty text.
    if (word.Kind == WK_Marks || IsTextKind(word.Kind))
        return word.Kind == WK_Marks;
    return std::ranges::none_of(word.Text, [](char16_t character) {
        return Charvo::LettersSets::Letters.Has(character) || Charvo::LettersSets::IsNumeral(character);
    });
}

// Whether there is a letter or digit in the text of the source document.
bool hasTextLayerLetters(const CWordFragment& word) {
    bool isFound = false;
    ForEachTextRun(word.GetXObjectInfo(), [&isFound](const CXTextRunObjectInfo& run) {
        char16_t character = 0;
        // Once a run has a match, the result stays true and the sets are not searched in the
        // remaining runs.
        isFound = isFound || FindFirstLetterInSet(run, Charvo::Unicode::GetLetters(), character) ||
            FindFirstLetterInSet(run, Charvo::Unicode::GetDigits(), character);
    });
    return isFound;
}

CQuality calculateWordsQuality(const CLineDocumentModelObject& line) {
    Kst::CFastArray<CQualityPerPiece, 16> pieces;
    // The area goes along as the weight, so a badly rated speck costs less than a badly rated long
    // word.
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        pieces.Add({word->GetQuality(), word->GetRect().Area()});
    return CQuality::CombineQualities(pieces);
}

// Whether the neighbour is a word that stands in the row of the letter.
bool isInRowOfLetter(const CSRect& letter, const CSRect& neighbour) {
    const int half = letter.Height() / 2;
    const int middle = (letter.Top + letter.Bottom) / 2;
    // The braces matter: minmax of a list returns values, while the form with two arguments
    // returns references, which would dangle if the heights are temporaries.
    const auto [lower, higher] = std::minmax({letter.Height(), neighbour.Height()});
    // For a letter from 100 to 120 the neighbour must begin between 90 and 110 and end between 110
    // and 130. One from 95 to 125 passes, as 30 is at most twice 20; one from 108 to 112 is too
    // low to be a word of the same row.
    return neighbour.Top >= letter.Top - half && neighbour.Top <= middle && neighbour.Bottom >= middle &&
        neighbour.Bottom <= letter.Bottom + half && higher <= 2 * lower;
}

}

CRunningTitlesQualityCalculator::CRunningTitlesQualityCalculator(const CDocumentModelContext& context)
    : context(context), resolution(context.GetPageObjects()->GetExtractedObjects()->GetResolution()) {
}

CRunningTitlesQualityCalculator::~CRunningTitlesQualityCalculator() = default;

CRatedTitle CRunningTitlesQualityCalculator::Rate(
    const CRunningTitleHypothesis& title, const CBoxes& separatorsBoxes) const {
    const bool isVertical = title.IsVertical();
    CRatedTitle result;
    result.Quality = title.GetQuality();
    // The margins need no lines, so a vertical title that is too crowded is dropped before the
    // extraction. It is then returned with no lines.
    if (isVertical)
        result.Quality = result.Quality * calculateMarginQuality(title);
    if (result.Quality < MinTitleQuality)
        return result;

    CWords otherWords;
    extractLines(title, result.Lines, otherWords);
    if (isVertical) {
        // Must come before the lines are rated, so that rejected lines neither count towards the
        // maximum nor lower the quality.
        filterVerticalLines(result.Lines);
        result.Quality = result.Quality * calculateBoxQuality(title, separatorsBoxes);
    }
    result.Quality = result.Quality *
        calculateLinesQuality(
            result.Lines, otherWords, isVertical ? MaxVertLinesCount : MaxHorzLinesCount, result.TextQuality);
    // Without lines the quality is already the worst, so the page content need not be measured.
    if (!isVertical && !result.Lines.IsEmpty())
        result.Quality = result.Quality * calculateContentQuality();
    if (isVertical && result.Lines.Size() == 1)
        result.Quality = result.Quality * calculateLetterAlignmentQuality(*result.Lines.First());
    return result;
}

// Rates the white around a vertical title: there should be some, or a rule, towards the body, and some at both ends.
CQuality CRunningTitlesQualityCalculator::calculateMarginQuality(const CRunningTitleHypothesis& title) const {
    const auto* const vertTitle = Kst::TryCast<const CVertRunningTitleHypothesis>(&title);
    // An inverted title, or one with a rectangle from the text layer, is not judged by the white
    // around it.
    if (title.IsInverted() || (vertTitle != nullptr && !vertTitle->GetTextLayerRect().IsEmpty()))
        return CQuality::BestQuality;
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    const CSRect& rect = title.GetRect();
    const int maxMargin = ConvertPointsToPixels(MaxMarginPoints, resolution) + 1;
    const int noiseSize = ConvertPointsToPixels(NoisePoints, resolution) + 1;
    // For a vertical title IsTop means that it stands on the left, so its body is on the right.
    const bool isBodyLeft = !title.IsTop();

    CQuality quality = CQuality::BestQuality;
    const CSRect bodySide = isBodyLeft ? CSRect(rect.Left - noiseSize - 1, rect.Top, rect.Left, rect.Bottom)
                                       : CSRect(rect.Right, rect.Top, rect.Right + noiseSize + 1, rect.Bottom);
    auto rules = extractedObjects.GetVertBlackSeparators().FindInRect(bodySide);
    // A rule right beside the title separates it as well as white does, so the margin on that side
    // is not measured.
    if (rules.IsEmpty()) {
        const int margin = MeasureHorizontalWhiteMargin(rect, maxMargin, extractedObjects, noiseSize, isBodyLeft);
        // The range starts below zero so that a missing margin is a flaw but not fatal. At 144 dpi
        // the noise size is 3 and the range -6 to 2, so a margin of 0 lies three quarters of the
        // way up.
        quality = RisingQuality(margin, {-2 * noiseSize, noiseSize - 1});
    }
    // The worse end counts: white above the title does not make up for something that touches it
    // below.
    const int endMargin = std::min(MeasureVerticalWhiteMargin(rect, maxMargin, extractedObjects, noiseSize, true),
        MeasureVerticalWhiteMargin(rect, maxMargin, extractedObjects, noiseSize, false));
    return quality * RisingQuality(endMargin, {-3 * noiseSize / 2, noiseSize - 1});
}

// Lines

void CRunningTitlesQualityCalculator::extractLines(
    const CRunningTitleHypothesis& title, CLineObjects& lines, CWords& otherWords) const {
    if (title.IsVertical()) {
        // Only the turned page yields words that no line took. For a digital page that list stays
        // empty, so such words cannot lower its quality.
        if (context.IsDigitalPage())
            buildVerticalLines(title, lines);
        else
            extractTurnedLines(title, lines, otherWords);
        return;
    }
    const Kst::CPtr<Image::IRegion> area = CreateRegion(title.GetRect());
    // A hypothesis may reach beyond the analysed area; what lies outside must not add lines to the
    // title.
    area->Intersect(*context.GetAnalysedArea());
    CLinesExtractor extractor(area.Ptr(), context.GetPageObjects(), nullptr, title.IsInverted(),
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    extractor.SetSkipLinesMerging(true);
    CExtractedLines extracted;
    extractor.Extract(extracted);
    lines = extracted.Lines;
    otherWords = extracted.Fragments;
}

// Extracts lines of vertical text, from a copy of the page that is turned so that they are horizontal.
void CRunningTitlesQualityCalculator::extractTurnedLines(
    const CRunningTitleHypothesis& title, CLineObjects& lines, CWords& otherWords) const {
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(title.GetRect());
    area->Intersect(*context.GetAnalysedArea());
    const Kst::CPtr<const Image::IRegion> imageArea = ConvertRegionToImage(*area, *page);
    // The copy is also inverted if the title is. Hence the extractor below is told that its text
    // is not inverted, and the converter gets the inversion of the title to restore it in the
    // results.
    const Kst::CPtr<Scrivo::IPageObjects> turnedPage =
        page->CreateTurnedCopy(*imageArea, Scrivo::RT_Counterclockwise, 2, title.IsInverted(), false, false);
    CLinesExtractor extractor(ConvertRegionFromImage(*imageArea, *turnedPage).Ptr(), turnedPage.Ptr(), nullptr, false,
        !context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    extractor.SetSkipLinesMerging(true);
    CExtractedLines extracted;
    extractor.Extract(extracted);

    const CLineDocumentModelObjectConverter converter(page, turnedPage.Ptr());
    // A counterclockwise turn brings the right edge to the top, so lines that follow each other
    // downwards on the copy run from right to left on the page. Taking them backwards reverses
    // that order.
    for (int i = extracted.Lines.Size() - 1; i >= 0; i--)
        lines.Add(converter.ConvertLine(*extracted.Lines[i], title.IsInverted()));
    for (const Kst::CPtr<CWordFragment>& word : extracted.Fragments)
        otherWords.Add(converter.ConvertWordFragment(*word, title.IsInverted()));
}

void CRunningTitlesQualityCalculator::buildVerticalLines(
    const CRunningTitleHypothesis& title, CLineObjects& lines) const {
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    Scrivo::IPageInfo* const pageInfo = page->GetPageInfo();
    IExtractedObjects* const extractedObjects = page->GetExtractedObjects();
    auto words = extractedObjects->GetVertWordFragments().FindInRect<CWordFragment>(title.GetRect());
    // The search goes by position only, and words of the opposite inversion in the same rectangle
    // belong to something else.
    RemoveIf(words, [&](const auto& word) { return word->IsInverted() != title.IsInverted(); });
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetFlagB(true);
    params->SetFlagA(true);
    const Kst::CPtr<CLineFragments> fragments =
        extraction->CreateSession(pageInfo)->BuildLines(words, {}, extractedObjects, params.Ptr(), nullptr);
    for (const CLineFragment* fragment : *fragments) {
        int upper = -1;
        int base = -1;
        fragment->CalculateKernelByLetters(IsCjkLanguageKind(pageInfo->GetLanguageKind()), true, upper, base);
        const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(page);
        line->SetRect(fragment->GetRect());
        line->SetBaseLines(upper, base);
        line->SetInverted(fragment->IsInverted());
        line->SetVertical(fragment->IsVertical());
        for (const Kst::CPtr<CWordFragment>& word : fragment->GetWordFragments())
            line->AddFragment(word.Ptr());
        // Comes last, when the line has its rectangle, base lines, flags and words.
        line->Calculate(pageInfo, page->IsSourceImagePhoto(), false);
        lines.Add(line);
    }
}

void CRunningTitlesQualityCalculator::filterVerticalLines(CLineObjects& lines) {
    // Runs backwards, as a deletion moves only the entries behind it, which have been visited
    // already.
    for (int i = lines.Size() - 1; i >= 0; i--) {
        const CLineDocumentModelObject& line = *lines[i];
        Kst::Check(line.IsVertical());
        const bool isShort = line.GetRect().Height() < MinVertLineElongation * line.GetRect().Width();
        if ((isShort && line.GetQuality() < MinShortVertLineQuality) ||
            calculateWordsQuality(line) < MinVertWordsQuality)
            lines.DeleteAt(i);
    }
}

// Lowers the quality for vertical text in a box that is not high, as this is a part of the page.
CQuality CRunningTitlesQualityCalculator::calculateBoxQuality(
    const CRunningTitleHypothesis& title, const CBoxes& separatorsBoxes) const {
    const int pageHeight = context.GetPageObjects()->GetExtractedObjects()->GetPageRect().Height();
    // Half a point, but at least one pixel, so that a title whose edge touches or slightly crosses
    // the rule still counts as inside the box.
    const int tolerance = std::max(ConvertPointsToPixels(1, resolution) / 2, 1);
    const bool isInBox = std::ranges::any_of(separatorsBoxes, [&](const CSeparatorsBox& box) {
        // On a page 3000 pixels high a box of 1499 counts and one of 1500 does not. A higher box
        // may well frame the whole page, and a title inside it is nothing unusual.
        return InflatedRect(box.Rect, tolerance).IncludesRect(title.GetRect()) && 2 * box.Rect.Height() < pageHeight;
    });
    return isInBox && !title.IsInverted() ? HalfQuality : CQuality::BestQuality;
}

CQuality CRunningTitlesQualityCalculator::calculateLinesQuality(
    const CLineObjects& lines, const CWords& otherWords, int maxCount, CQuality& textQuality) const {
    // Besides rejecting the title, this guarantees at least one line for the search of the lowest
    // and highest below, whose results are dereferenced.
    if (lines.IsEmpty() || lines.Size() > maxCount)
        return CQuality::WorstQuality;
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        quality = quality * calculateLineQuality(*line);
    // Only here is the text quality set; in other cases the caller keeps the value it had. The
    // recognizer runs for a single short line only.
    if (lines.Size() == 1 && mustReadText(*lines.First())) {
        textQuality = calculateTextContentQuality(*lines.First());
        quality = quality * textQuality;
    }
    if (quality < MinTitleQuality)
        return quality;

    // Words that no line took cost by their size.
    const auto [lowest, highest] = std::minmax_element(lines.begin(), lines.end(),
        [](const auto& a, const auto& b) { return a->GetKernelHeight() < b->GetKernelHeight(); });
    // Both limits follow the size of the title's own text. At 144 dpi, where 4 points are 8
    // pixels, kernel heights of 20 and 30 give a good size of min(10, 8) = 8 and a bad one of
    // min(24, max(15, 12)) = 15. The bad size thus stays between one and a half times and three
    // times the good one.
    const int good = std::min((*lowest)->GetKernelHeight() / 2, ConvertPointsToPixels(MaxSmallWordPoints, resolution));
    const int bad = std::min(3 * good, std::max((*highest)->GetKernelHeight() / 2, 3 * good / 2));
    for (const Kst::CPtr<CWordFragment>& word : otherWords)
        quality = quality * CalculateTitleSizeQuality(word->GetRect(), good, bad);
    return quality;
}

CQuality CRunningTitlesQualityCalculator::calculateLineQuality(const CLineDocumentModelObject& line) const {
    const int minKernelHeight = ConvertPointsToPixels(MinKernelPoints, resolution);
    // A line of the worst quality still leaves 896 of 1024, so even five of them keep about 525,
    // just over the minimum for a title. The kernel height has no such floor: text far below 3
    // points can sink the title.
    return (line.GetQuality() | MinLineFactor) * RisingQuality(line.GetKernelHeight(), {0, minKernelHeight});
}

// Whether the line is so short that it must be read: a few characters may be anything.
bool CRunningTitlesQualityCalculator::mustReadText(const CLineDocumentModelObject& line) const {
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    const TLanguageKind languageKind = page.GetPageInfo()->GetLanguageKind();
    // The recognizer is tested for null first, and calculateTextContentQuality relies on this when
    // it uses it. The last condition spares wide lines: at a height of 40 pixels, those of up to
    // 100 are read and wider ones are not.
    if (context.GetRecognizer() == nullptr || !context.GetRecognizer()->IsAvailable() ||
        IsReadInWholeLinesOnly(languageKind) || line.IsVertical() || page.IsSourceImageSynthetic() ||
        line.GetRect().Width() > MaxReadLineElongation * line.GetRect().Height())
        return false;
    // A letter or digit in the text layer proves that this is text, so there is nothing left to
    // find out by reading.
    return std::ranges::none_of(
        line.GetFragments(), [](const Kst::CPtr<CWordFragment>& word) { return hasTextLayerLetters(*word); });
}

CQuality CRunningTitlesQualityCalculator::calculateTextContentQuality(const CLineDocumentModelObject& line) const {
    if (context.IsDigitalPage())
        return CQuality::BestQuality;
    const CSRect rect = GetRecognitionRect(line.GetRect(), *context.GetPageObjects(), *context.GetRecognizer());
    const Kst::CPtr<CRecognizedText> text = context.GetRecognizer()->Recognize(rect, line.IsInverted(), 0, 0);
    // The rectangle holds one line, so a reading with none or several shows that it is something
    // else.
    if (text->Lines.Size() != 1)
        return CQuality::WorstQuality;

    bool hasOnlyNumbers = true;
    bool hasMark = false;
    long long scoresSum = 0;
    int charactersCount = 0;
    for (const CRecognizedWord& word : text->Lines.First().Words) {
        const CRecognizedWordVariant& variant = word.Variants.First();
        const bool isNumeric = isNumber(variant);
        // One word that is no number is enough to lose the tolerant range for numbers, whereas one
        // mark is enough for the strict range.
        hasOnlyNumbers &= isNumeric;
        hasMark |= !isNumeric && isMark(variant);
        const int length = variant.Text.Length();
        // Each word counts by its length, with its three scores added up. Four characters with a
        // sum of -45 and one with 20 give (-180 + 20) / 5 = -32: near the lower end for words, but
        // above the range for numbers.
        scoresSum += static_cast<long long>(length) * (variant.Scores[0] + variant.Scores[1] + variant.Scores[2]);
        charactersCount += length;
    }
    // Covers both a line without words and words without text, and keeps the division below from
    // having a zero denominator.
    if (charactersCount == 0)
        return CQuality::WorstQuality;
    const int meanScore = Kst::rational(scoresSum, charactersCount).RoundAwayFromZero();
    return RisingQuality(meanScore, hasOnlyNumbers ? NumbersRange : hasMark ? MarksRange : WordsRange);
}

// The surroundings

// Lowers the quality for letters that stand in rows with the words beside them: these are rather a column of the page.
CQuality CRunningTitlesQualityCalculator::calculateLetterAlignmentQuality(const CLineDocumentModelObject& line) const {
    const CSRect& rect = line.GetRect();
    // Looks five widths of the line to each side but not above or below, as only words in the same
    // rows matter.
    const CSRect searchRect = InflatedRect(rect, 5 * rect.Width(), 0);
    auto neighbours = context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().FindInRect(searchRect);
    const auto isAligned = [&](const CSRect& letter) {
        return std::ranges::any_of(neighbours, [&](const CWordFragment* neighbour) {
            // The search also finds what lies inside the line itself, and this must not count as a
            // neighbour.
            return !rect.IncludesRect(neighbour->GetRect()) && isInRowOfLetter(letter, neighbour->GetRect());
        });
    };

    long long alignedArea = 0;
    long long area = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        // Added before the raster is tested: a word without components still counts as area that
        // is not aligned, and so speaks for the title.
        area += word->GetRect().Area();
        if (word->GetRasterInfo() == nullptr)
            continue;
        for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents()) {
            const CSRect& letter = component->GetRect();
            // Only components that are about as high as wide, or higher, can be upright letters:
            // 14 by 16 pixels just passes with 112 against 112. Flatter ones, such as dashes or
            // letters lying on their side, are ignored.
            if (8 * letter.Height() >= 7 * letter.Width() && isAligned(letter))
                alignedArea += letter.Area();
        }
    }
    if (alignedArea == 0)
        return CQuality::BestQuality;
    // With 300 of 1000 aligned the quality is 700/1000. Components may overlap and add up to more
    // than the words, so the comparison also keeps the difference from becoming negative.
    return area <= alignedArea ? CQuality::WorstQuality : CQuality(area - alignedArea, area);
}

// Rates how much there is on the page. One with little on it rather has no running titles.
CQuality CRunningTitlesQualityCalculator::calculateContentQuality() const {
    // Measured at the first horizontal title that gets this far. The value does not depend on the
    // title, so it holds for the others as well.
    if (!contentHeight.has_value())
        contentHeight = calculateContentHeight();
    // Content 150 points high lies in the middle of the range; from 300 points on the height no
    // longer matters.
    return RisingQuality(*contentHeight, {0, ConvertPointsToPixels(MinContentPoints, resolution)});
}

int CRunningTitlesQualityCalculator::calculateContentHeight() const {
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    // On a digital page the whole area counts as filled, and no objects are searched.
    if (context.IsDigitalPage())
        return areaRect.Height();
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    CSRect content;
    const auto add = [&](const CSRect& rect) {
        // An object may lie in the bounding rectangle but outside the area itself, whose shape can
        // be irregular. One that touches the area counts with its full rectangle.
        if (context.GetAnalysedArea()->IntersectsRect(rect))
            content.UnionRect(rect);
    };
    const int noiseSize = ConvertPointsToPixels(NoisePoints, resolution);
    const auto addObjects = [&](const auto& container) {
        auto objects = container.FindInRect(areaRect);
        for (const CRectangularArea* object : objects) {
            // Objects inside the content found so far cannot enlarge it and are skipped cheaply.
            // The smaller side decides about noise: at 144 dpi anything up to 2 pixels thin is
            // dropped, however long it is.
            if (!content.IncludesRect(object->GetRect()) &&
                std::min(object->GetRect().Width(), object->GetRect().Height()) > noiseSize)
                add(object->GetRect());
        }
    };
    addObjects(extractedObjects.GetRasterComponents());
    addObjects(extractedObjects.GetExtraRasterComponents());
    addObjects(extractedObjects.GetWordFragments()); // their components stand in no other list
    addObjects(extractedObjects.GetVertWordFragments());
    Kst::CFastArray<CSeparatorVariant, 64> separators;
    for (const bool isVertical : {false, true})
        CollectSeparatorVariants(
            extractedObjects, areaRect, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    // Separators do not pass the noise test, as a thin rule would fail it. Their quality decides
    // instead.
    for (const CSeparatorVariant& separator : separators) {
        if (separator.GetQuality() >= MinSeparatorQuality)
            add(separator.GetRect());
    }
    // If nothing was found, the full height is taken, so that the title is not punished for a
    // measurement that gave no result.
    return content.IsEmpty() ? areaRect.Height() : content.Height();
}

}
