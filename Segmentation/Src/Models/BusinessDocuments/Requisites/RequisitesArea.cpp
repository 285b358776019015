/*
 * Prepares the text lines of the analysed area and extracts lines again for parts of it on
 * request. The constructor joins well-read words into lines, measures the text height on them, and
 * keeps a filtered list sorted by bottom. ExtractLines works apart from that list: it picks the
 * words of a given region afresh and leaves out those that seals spoil. Thus buildLines selects
 * words by quality and ignores seals, while collectWords looks at quality just where a seal
 * touches the word.
 */
#include "Models/BusinessDocuments/Requisites/RequisitesArea.h"

#include "Finders/Lines/LinesExtractor.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinWordQuality = 512;
const CQuality MinLineQuality = 768;
const CQuality MaxObstacleDoubt = 682; // white separators must be surer
const CQuality SureWordQuality = 896; // read through a stamp
constexpr int MinLineWidth = 2; // text heights

}

// The members refer to objects of the context, which must outlive the area. They are initialised
// before the body runs, and buildLines depends on that.
CRequisitesArea::CRequisitesArea(const CDocumentModelContext& context)
    : Context(context),
      Region(*context.GetAnalysedArea()),
      Rect(context.GetAnalysedAreaRect()),
      ExtractedObjects(*context.GetPageObjects()->GetExtractedObjects()) {
    allLines = buildLines();
    // The list holds bare pointers to lines that allLines keeps alive. Filtering it leaves
    // allLines whole, and the text height is measured on the full set.
    allLines->GetObjectsIntersectingRect(Rect, lines);
    RemoveIf(lines, [](const CLineFragment* line) { return line->GetTextQuality() < MinLineQuality; });
    if (lines.IsEmpty())
        return;
    textHeight = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
                     ->CreateSession(context.GetPageObjects()->GetPageInfo())
                     ->MeasureTextHeight(*allLines, true, ExtractedObjects.GetResolution());
    // Without a height there is no unit for the width test. The list then stays unsorted and keeps
    // its narrow lines, so code that relies on the order must first see that the height is not -1.
    if (textHeight == -1)
        return;
    // With a text height of 20, lines narrower than 40 pixels are dropped.
    RemoveIf(lines, [this](const CLineFragment* line) { return line->GetRect().Width() < MinLineWidth * textHeight; });
    SortByBottom(lines);
}

CRequisitesArea::~CRequisitesArea() = default;

Kst::CPtr<CLineFragments> CRequisitesArea::buildLines() const {
    CWords words;
    ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(Rect, words);
    // The search also returns words that merely cross the edge of the rectangle, so they are
    // tested for lying inside it, and then inside the region, which may be smaller.
    RemoveIf(words, [this](const CWordFragment* word) {
        return word->GetQuality() < MinWordQuality || !Rect.IncludesRect(word->GetRect()) ||
            !IsObjectInsideRegion(*word, Region);
    });
    // Just vertical separators serve as obstacles: they keep words of neighbouring columns from
    // being joined into one line.
    CAreas obstacles;
    CollectAreasIntersectingRect(ExtractedObjects.GetVertBlackSeparators().GetMap(), Rect, obstacles);
    auto whiteSeparators = ExtractedObjects.GetVertWhiteSeparators().FindInRect(Rect);
    for (const CWhiteSeparator* separator : whiteSeparators) {
        if (separator->GetQuality() > MaxObstacleDoubt)
            obstacles.Add(separator);
    }
    CollectAreasIntersectingRect(ExtractedObjects.GetVertDottedSeparators().GetMap(), Rect, obstacles);
    CollectAreasIntersectingRect(ExtractedObjects.GetVertGradientSeparators().GetMap(), Rect, obstacles);

    Scrivo::IPageInfo* const pageInfo = Context.GetPageObjects()->GetPageInfo();
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    return extraction->CreateSession(pageInfo)->BuildLinesAtResolution(
        words, obstacles, ExtractedObjects.GetResolution(), params.Ptr());
}

CExtractedLines CRequisitesArea::ExtractLines(const Image::IRegion& region, const CSeals& seals) const {
    CLinesExtractor extractor(&region, Context.GetPageObjects(), nullptr, false,
        Context.HasAnalysisFlag(AF_RotatedImage), Context.HasAnalysisFlag(AF_VerticallyMirroredImage),
        collectWords(region, seals));
    extractor.SetSkipLinesMerging(true);
    // The second option needs both flags, thorough mode and the wish for handwritten texts.
    extractor.SetJoinOptions(
        true, Context.HasAnalysisFlag(AF_ThoroughMode) && Context.HasAnalysisFlag(AF_NeedHandwrittenTexts));
    CExtractedLines result;
    extractor.Extract(result);
    return result;
}

// Collects the words of a region but for those under a stamp, which spoils them and has words of its own.
Kst::CArray<Kst::CPtr<CWordFragment>> CRequisitesArea::collectWords(
    const Image::IRegion& region, const CSeals& seals) const {
    // The search goes by the bounding rectangle, so for a region of another shape it can return
    // words outside it. These are sorted out below.
    auto candidates = ExtractedObjects.GetWordFragments().FindInRect<CWordFragment>(CSRect(region.GetBoundingRect()));
    Kst::CArray<Kst::CPtr<CWordFragment>> words;
    for (CWordFragment* word : candidates) {
        const CSRect& rect = word->GetRect();
        // Both the rectangle and the region of the seal must hold the word. With a round seal, a
        // word in the corner of the rectangle is thus not covered.
        const auto isCoveredBy = [&](const Kst::CPtr<CSealSignatureDocumentModelObject>& seal) {
            return seal->GetRect().IncludesRect(rect) && IsObjectInsideRegion(*word, *seal->GetRegion());
        };
        const auto isTouchedBy = [&rect](const Kst::CPtr<CSealSignatureDocumentModelObject>& seal) {
            return seal->GetRect().Intersects(rect) && seal->GetRegion()->IntersectsRect(rect);
        };
        // A covered word is dropped whatever its quality. One that a seal merely touches stays
        // from 896 up: at 900 it is kept, at 800 it goes. Words clear of seals need no minimum
        // quality, but inverted ones are left out.
        if (!word->IsInverted() && IsObjectInsideRegion(*word, region) && std::ranges::none_of(seals, isCoveredBy) &&
            (word->GetQuality() >= SureWordQuality || std::ranges::none_of(seals, isTouchedBy)))
            words.Add(word);
    }
    return words;
}

}
