/*
 * Finds the text around a letter's body in two passes. BuildLetterTextBlocks takes the words and
 * separators of the analysed area that lie outside the body, joins the words into lines and groups
 * those into blocks. BuildLetterParagraphs takes these blocks, extracts the lines of each block's
 * region anew, builds paragraphs and appends the accepted ones to the letter. The letter's
 * BodyRects, Seals and TextHeight must be set before the first pass, and its Columns before the
 * second.
 */
#include "Models/BusinessDocuments/Letter/LetterTexts.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// White gaps become obstacles from this quality up, while drawn separators are taken whatever
// their quality.
const CQuality MinWhiteSeparatorQuality = 769;
const CQuality MinSealedWordQuality = 683;
const Kst::rational LinesRatioB(3, 2);

// The three paragraph levels form a ladder in isText: below the first a paragraph is refused at
// once, above the second it needs width and tight gaps to pass, and from the third on its size
// alone can be enough.
const CQuality MinParagraphQuality = 512;
const CQuality MinWideParagraphQuality = 731;
const CQuality SureParagraphQuality = 897;
const CQuality MinLineQuality = 819;
constexpr int MaxGoodLinesNeeded = 4;

// What lies outside the body, as far as it belongs to the analysed area.
class COutside {
public:
    // The area is held by reference, so the context must outlive this object. The body region is
    // built here once and owned.
    COutside(const CDocumentModelContext& context, const CBusinessLetter& letter)
        : area(*context.GetAnalysedArea()), body(CreateRegionFromRects(letter.BodyRects)) {}

    bool Has(const CRegionObject& object) const {
        return IsObjectInsideRegion(object, area) && !IsObjectInsideRegion(object, *body);
    }
    // A separator must lie wholly in the area, and is dropped when it lies wholly in the body. One
    // that starts in the body and sticks out of it is therefore kept.
    template <class TContainer> void CollectSeparators(const TContainer& container, CAreas& areas) const {
        for (const CPageSeparator* separator : container) {
            if (area.ContainsRect(separator->GetRect()) && !body->ContainsRect(separator->GetRect()))
                areas.Add(separator);
        }
    }

private:
    const Image::IRegion& area;
    const Kst::CPtr<Image::IRegion> body;
};

CWords collectWords(const IExtractedObjects& objects, const COutside& outside, const CSealObjects& seals) {
    CWords words;
    for (CWordFragment* word : objects.GetWordFragments()) {
        const auto covers = [word](const auto& seal) { return seal->GetRect().IncludesRect(word->GetRect()); };
        // A word whose rectangle lies wholly within that of a seal must reach the higher quality,
        // as it may be misread print of the seal. A word that merely overlaps a seal is not held
        // to it.
        if (outside.Has(*word) && (word->GetQuality() >= MinSealedWordQuality || std::ranges::none_of(seals, covers)))
            words.Add(word);
    }
    return words;
}

CAreas collectObstacles(const IExtractedObjects& objects, const COutside& outside) {
    CAreas obstacles;
    outside.CollectSeparators(objects.GetHorzBlackSeparators(), obstacles);
    outside.CollectSeparators(objects.GetVertBlackSeparators(), obstacles);
    outside.CollectSeparators(objects.GetHorzDottedSeparators(), obstacles);
    outside.CollectSeparators(objects.GetVertDottedSeparators(), obstacles);
    outside.CollectSeparators(objects.GetHorzGradientSeparators(), obstacles);
    outside.CollectSeparators(objects.GetVertGradientSeparators(), obstacles);
    // The good white separators are filtered into an array of their own first, so that they pass
    // the same area and body test as the drawn ones.
    Kst::CArray<const CWhiteSeparator*> whiteSeparators;
    for (const CWhiteSeparator* separator : objects.GetVertWhiteSeparators()) {
        if (separator->GetQuality() >= MinWhiteSeparatorQuality)
            whiteSeparators.Add(separator);
    }
    outside.CollectSeparators(whiteSeparators, obstacles);
    return obstacles;
}

Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> buildParagraphs(
    const CDocumentModelContext& context, const CAdditionalTextBlock& block) {
    CExtractedLines lines;
    CLinesExtractor(block.GetRegion().Ptr(), context.GetPageObjects(), nullptr, false,
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage))
        .Extract(lines);
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs;
    // A block without lines gives no paragraphs, and the builder is not run for it. The released
    // drop caps are not passed on to the caller.
    if (!lines.Lines.IsEmpty()) {
        CDropCaps releasedDropCaps;
        CParagraphsBuilder(context.GetPageObjects(), lines).Build(paragraphs, releasedDropCaps);
    }
    return paragraphs;
}

// One word that has both the best quality and an XObject is enough for the whole paragraph.
bool hasTextLayerWord(const CParagraphDocumentModelObject& paragraph) {
    const auto& lines = paragraph.GetLines();
    return std::ranges::any_of(lines, [](const Kst::CPtr<CLineDocumentModelObject>& line) {
        const auto& words = line->GetFragments();
        return std::ranges::any_of(words, [](const Kst::CPtr<CWordFragment>& word) {
            return word->GetQuality() == CQuality::BestQuality && word->GetXObjectInfo() != nullptr;
        });
    });
}

// Whether the text stands in the rows of a seal, not far from it.
bool isBesideSeal(const CSRect& rect, const CSRect& seal) {
    // With a seal 120 high and text 30 high, the text may stand up to 450 pixels to the side, and
    // the margin is 10. Text with its top at 190 then needs a seal that ends below 200, so a
    // slight overlap of rows does not count.
    const int distance = 3 * (seal.Height() + rect.Height());
    const int margin = rect.Height() / 3;
    return rect.Left - distance < seal.Right && seal.Left < rect.Right + distance && rect.Top + margin < seal.Bottom &&
        seal.Top < rect.Bottom - margin;
}

// The tests run from the surest to the weakest and the first that decides ends the method, so
// their order matters. The size limits at the end apply just to paragraphs that no earlier test
// has settled.
bool isText(const CDocumentModelContext& context, const CBusinessLetter& letter,
    const CParagraphDocumentModelObject& paragraph) {
    const CSRect& rect = paragraph.GetRect();
    const CQuality quality = paragraph.GetQuality();
    if (quality < MinParagraphQuality)
        return false;
    // A sure paragraph passes when it is more than four times as wide as high: at a width of 300
    // it must be lower than 75.
    if (quality >= SureParagraphQuality && 4 * rect.Height() < rect.Width())
        return true;
    const auto& lines = paragraph.GetLines();
    if (lines.Size() > 1) {
        // Up to four lines must all be good, and a longer paragraph needs four good ones: two of
        // two, but four of ten. A single line cannot pass here and goes on to the stricter tests.
        const auto goodCount =
            std::ranges::count_if(lines, [](const auto& line) { return line->GetQuality() >= MinLineQuality; });
        if (goodCount >= std::min(lines.Size(), MaxGoodLinesNeeded))
            return true;
    }
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    if (page.GetTextLayer() != nullptr && hasTextLayerWord(paragraph))
        return true;
    const auto isBeside = [&rect](const auto& seal) { return isBesideSeal(rect, seal->GetRect()); };
    // Beside a seal the answer is final either way, so a doubtful paragraph there cannot slip
    // through the size tests below. Width is compared with the first line's kernel height, not
    // with the height of the paragraph.
    if (std::ranges::any_of(letter.Seals, isBeside))
        return quality >= SureParagraphQuality && 4 * lines.First()->GetKernelHeight() < rect.Width();

    const int textHeight = letter.TextHeight;
    // Arabic text gets a lower limit for its kernel height. With a text height of 20 the kernel
    // must be over 10 for Arabic and over 15 otherwise, and in both cases under 80.
    const int minHeight = page.GetPageInfo()->GetLanguageKind() == LGK_Arabic ? textHeight / 2 : 3 * textHeight / 4;
    const int kernelHeight = paragraph.GetKernelHeight();
    // The area must exceed three squares of the text height, 1200 pixels for a height of 20. The
    // 3LL makes the product 64-bit, so it cannot overflow an int.
    if (rect.Area() <= 3LL * textHeight * textHeight || kernelHeight <= minHeight || kernelHeight >= 4 * textHeight)
        return false;
    // For a text height of 20, a paragraph that is not sure must be wider than 160 pixels, with a
    // typical gap below 80.
    return quality >= SureParagraphQuality ||
        (quality > MinWideParagraphQuality && rect.Width() > 8 * textHeight &&
            paragraph.GetTypicalGap() < 4 * textHeight);
}

}

void BuildLetterTextBlocks(const CDocumentModelContext& context, const CBusinessLetter& letter,
    Kst::CPointerArray<CAdditionalTextBlock>& blocks) {
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    IExtractedObjects* const objects = page->GetExtractedObjects();
    const COutside outside(context, letter);
    const CAreas obstacles = collectObstacles(*objects, outside);
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params =
        extraction->CreateParameters(page->GetPageInfo()->GetLanguageKind());
    params->SetRatioB(LinesRatioB);
    const Kst::CPtr<CLineFragments> allLines =
        extraction->CreateSession(page->GetPageInfo())
            ->BuildLines(collectWords(*objects, outside, letter.Seals), obstacles, objects, params.Ptr(), nullptr);

    // These are bare pointers to lines of allLines, which has to stay alive until the blocks are
    // built. Taking the smaller side drops thin lines whichever way they run.
    Kst::CArray<CLineFragment*> lines;
    for (CLineFragment* line : *allLines) {
        if (std::min(line->GetRect().Width(), line->GetRect().Height()) >= letter.TextHeight / 2)
            lines.Add(line);
    }
    // What remains of the area's rectangle once the area itself is cut out. The block builder gets
    // it as foreign ground, which matters when the area is not a plain rectangle.
    const Kst::CPtr<Image::IRegion> foreignRegion = CreateRegion(Kst::CRect(context.GetAnalysedAreaRect()));
    foreignRegion->SubtractRegion(*context.GetAnalysedArea());
    const CTextBlockBuilder::CRegions foreignRegions{foreignRegion};
    CTextBlockBuilder(page, lines, obstacles, foreignRegions).Build(blocks);
}

void BuildLetterParagraphs(const CDocumentModelContext& context, const Kst::CPointerArray<CAdditionalTextBlock>& blocks,
    CBusinessLetter& letter) {
    // A paragraph is level with the body when it overlaps the rows of a column by more than a
    // third of its own height; the horizontal position plays no part. For a paragraph from 100 to
    // 130 the margin is 10, so a column that ends at 110 leaves it in and one that ends at 111
    // drops it.
    const auto isBesideBody = [&letter](const CSRect& rect) {
        const int margin = rect.Height() / 3;
        return std::ranges::any_of(letter.Columns, [&](const auto& column) {
            return rect.Top + margin < column->GetBottom() && column->GetTop() < rect.Bottom - margin;
        });
    };
    for (const CAdditionalTextBlock* block : blocks) {
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : buildParagraphs(context, *block)) {
            // Paragraphs are appended and the list is not cleared, so a second call with the same
            // blocks would add them again.
            if (isText(context, letter, *paragraph) && !isBesideBody(paragraph->GetRect()))
                letter.Paragraphs.Add(paragraph);
        }
    }
}

}
