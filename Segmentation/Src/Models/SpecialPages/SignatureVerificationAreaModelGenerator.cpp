#include "Models/SpecialPages/SignatureVerificationAreaModelGenerator.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Marks/DnnBasedHandwrittenMarkExtractor.h"
#include "Finders/Marks/HandwrittenMarksResolver.h"
#include "Finders/Marks/SealsLocation.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Classification.h>
#include <cmath>
#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <ProbabilityImage.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(
    DM_SignatureVerificationModel, [](const CModelGeneratorParams&) -> CDocumentModelGenerator* {
        return new CSignatureVerificationAreaModelGenerator;
    });

constexpr CQuality MinBusinessDocumentProbability = 204;
constexpr int PriorityScale = 150;
constexpr int MaxTextLines = 5; // as wide as the area
constexpr int MinRuleHeight = 8; // in text heights
constexpr double MinWindowProbability = 0.5;
constexpr double MaxSealProbability = 0.5; // of a printed word
constexpr CObjectsLocationParams SealsParams = {0.4, 10, true};
constexpr CQuality MaxNoSealQuality = 409;

bool isInRightMode(const CDocumentModelContext& context) {
    return context.HasAnalysisFlag(AF_ThoroughMode) && context.HasAnalysisFlag(AF_NeedHandwrittenTexts) &&
        GetBusinessDocumentProbability(context.GetPageObjects()->GetDocumentImage()) >= MinBusinessDocumentProbability;
}

long long getArea(const CWordFragment& word) {
    return word.HasFreeShape() ? word.GetOwnRegion()->GetArea() : word.GetRect().Area();
}

// The mean probability over the word; where the image is too coarse, that of its centre.
double getMeanProbability(const CWordFragment& word, const CProbabilityImage& image) {
    if (word.HasFreeShape()) {
        const Kst::CPtr<Image::IRegion> region = word.GetOwnRegion()->Copy();
        image.ConvertFromExtractedObjectsToProbImage(*region, true);
        if (!region->IsEmpty())
            return image.CalculateMeanPixelValue(*region);
    } else {
        Kst::CRect rect = word.GetRect();
        image.ConvertFromExtractedObjectsToProbImage(rect, true);
        if (!rect.IsEmpty())
            return image.CalculateMeanPixelValue(rect);
    }
    Kst::CPoint centre{(word.GetLeft() + word.GetRight()) / 2, (word.GetTop() + word.GetBottom()) / 2};
    image.ConvertFromExtractedObjectsToProbImage(centre);
    return image.GetPixelValue(centre.X, centre.Y);
}

bool isUnderHandwriting(const CWordFragment& word, const CWordFragments& handwriting) {
    auto others = handwriting.FindInRect(word.GetRect());
    long long coveredArea = 0;
    for (const CWordFragment* other : others) {
        coveredArea += word.HasFreeShape() ? GetObjectAreaInRegion(*other, *word.GetOwnRegion())
                                           : GetObjectAreaInRect(*other, word.GetRect());
    }
    return 4 * coveredArea > 3 * getArea(word);
}

bool isUnderHandwriting(const Image::IRegion& region, const CWordFragments& handwriting) {
    auto words = handwriting.FindInRect(CSRect(region.GetBoundingRect()));
    long long coveredArea = 0;
    for (const CWordFragment* word : words)
        coveredArea += GetObjectAreaInRegion(*word, region);
    return coveredArea > 3 * region.GetArea() / 4 + 1;
}

}

int CSignatureVerificationAreaModelGenerator::GetPriority() const {
    return static_cast<int>(GetNextQualityBound().Scale(PriorityScale));
}

int CSignatureVerificationAreaModelGenerator::getMixinOption() const {
    return GetContext().IsAccurateModeForLanguage() && IsBusinessDocument(GetContext().GetPageObjects());
}

void CSignatureVerificationAreaModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    if (!isInRightMode(context)) {
        SetStopped();
        return;
    }
    Scrivo::IPageObjects* const pageObjects = context.GetPageObjects();
    IExtractedObjects* const extractedObjects = pageObjects->GetExtractedObjects();
    const CMixinOptionGuard guard(extractedObjects, getMixinOption());
    auto words = extractedObjects->GetWordFragments().FindInRect<CWordFragment>(context.GetAnalysedAreaRect());
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    textHeight = extraction->CreateSession(pageObjects->GetPageInfo())
                     ->MeasureTextHeight(words, true, extractedObjects->GetResolution());
    if (textHeight == -1 || hasMuchText(words))
        SetStopped();
}

bool CSignatureVerificationAreaModelGenerator::hasMuchText(const Kst::CArray<CWordFragment*>& words) const {
    const long long maxArea =
        static_cast<long long>(GetContext().GetAnalysedAreaRect().Width()) * textHeight * MaxTextLines;
    long long textArea = 0;
    for (const CWordFragment* word : words) {
        const double share = 3 * word->GetQuality().ToDouble() - 2; // only words of more than 2/3 are surely text
        textArea += std::max(0LL, std::llround(share * static_cast<double>(word->GetRect().Area())));
    }
    return textArea > maxArea;
}

Kst::CPtr<CDocumentModelInstance> CSignatureVerificationAreaModelGenerator::DoGenerateNextInstance() {
    const CDocumentModelContext& context = GetContext();
    Kst::Check(isInRightMode(context));
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(), getMixinOption());
    if (!areRulesCounted) {
        areRulesCounted = true;
        const CQuality rulesQuality = estimateQualityByRules();
        if (rulesQuality < CQuality::BestQuality) {
            upperQuality = upperQuality * rulesQuality;
            return nullptr;
        }
    }
    SetStopped();
    if (!hasHandwritingOrSeals())
        return nullptr;
    CSignedArea content;
    findSeals(content);
    CWordPtrs freeWords;
    findTextAndMarks(content, freeWords);
    turnSignaturesIntoSeals(content);
    return new CSignatureVerificationAreaModelInstance(
        context, content, upperQuality * calculateQuality(content, freeWords));
}

// Lowers the quality for high vertical rules, which speak for a table.
CQuality CSignatureVerificationAreaModelGenerator::estimateQualityByRules() const {
    const CSRect& rect = GetContext().GetAnalysedAreaRect();
    const int minHeight = std::max(MinRuleHeight * textHeight, rect.Height() / 4);
    auto rules = GetContext().GetPageObjects()->GetExtractedObjects()->GetVertBlackSeparators().FindInRect(rect);
    CQuality quality = CQuality::BestQuality;
    for (const CBlackSeparator* rule : rules) {
        const CQuality heightQuality(std::clamp(rule->GetRect().Height(), 0, minHeight), minHeight);
        const CQuality heightDoubt = 1024 - heightQuality.ToInt();
        const CQuality ruleDoubt = 1024 - rule->GetQuality().ToInt();
        quality = quality * (ruleDoubt | 512 | heightDoubt);
    }
    return quality | 512;
}

bool CSignatureVerificationAreaModelGenerator::hasHandwritingOrSeals() const {
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const Image::IRegion& area = *GetContext().GetAnalysedArea();
    return HasDenseProbabilityWindow(*extractedObjects.GetProbabilityImage(PIT_Handwriting),
               {4 * textHeight, 2 * textHeight}, area, MinWindowProbability) ||
        HasDenseProbabilityWindow(*extractedObjects.GetProbabilityImage(PIT_AccurateSeal),
            {4 * textHeight, 4 * textHeight}, area, MinWindowProbability);
}

CSignatureVerificationAreaModelGenerator::CWordPtrs
CSignatureVerificationAreaModelGenerator::collectPrintedWords() const {
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CProbabilityImage& sealImage = *extractedObjects.GetProbabilityImage(PIT_AccurateSeal);
    CWordPtrs words;
    for (CWordFragment* word : extractedObjects.GetWordFragments()) {
        if (IsObjectInsideRegion(*word, *GetContext().GetAnalysedArea()) &&
            !isUnderHandwriting(*word, extractedObjects.GetHandwritingWords()) &&
            getMeanProbability(*word, sealImage) <= MaxSealProbability)
            words.Add(word);
    }
    return words;
}

void CSignatureVerificationAreaModelGenerator::findSeals(CSignedArea& content) const {
    Scrivo::IPageObjects* const pageObjects = GetContext().GetPageObjects();
    LocateSeals(pageObjects, *GetContext().GetAnalysedArea(), PIT_AccurateSeal, SealsParams, content.Seals);
    const CWordFragments& handwriting = pageObjects->GetExtractedObjects()->GetHandwritingWords();
    RemoveIf(content.Seals, [&handwriting](const Kst::CPtr<CSealSignatureDocumentModelObject>& seal) {
        return seal->GetSealQuality() <= MaxNoSealQuality || isUnderHandwriting(*seal->GetRegion(), handwriting);
    });
}

void CSignatureVerificationAreaModelGenerator::findTextAndMarks(CSignedArea& content, CWordPtrs& freeWords) const {
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const pageObjects = context.GetPageObjects();
    CLinesExtractor extractor(context.GetAnalysedArea(), pageObjects, nullptr, false,
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage),
        collectPrintedWords());
    extractor.SetJoinOptions(true, true);
    extractor.SetSkipLinesMerging(true);
    extractor.SetSkipUnderlinesJoining(false);
    extractor.SetCaptureDarkFragments(true);
    CExtractedLines lines;
    extractor.Extract(lines);
    Kst::Check(lines.DropCaps.IsEmpty());

    CDropCaps releasedDropCaps;
    CParagraphsBuilder(pageObjects, lines).Build(content.Paragraphs, releasedDropCaps);
    for (const Kst::CPtr<CWordFragment>& word : lines.Fragments)
        freeWords.Add(word);
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : releasedDropCaps)
        freeWords.Append(dropCap->GetFragments());

    CDnnBasedHandwrittenMarkExtractor(pageObjects).Extract(context.GetAnalysedArea(), content.Marks);
    RemoveIf(freeWords, [&content](const Kst::CPtr<CWordFragment>& word) {
        return std::ranges::any_of(content.Marks, [&word](const auto& mark) {
            return 4 * GetObjectAreaInRegion(*word, *mark->GetRegion()) > 3 * getArea(*word);
        });
    });
    CHandwrittenMarksResolver(
        textHeight, pageObjects->GetPageInfo()->GetLanguageKind(), pageObjects->GetExtractedObjects()->GetResolution())
        .ResolveInParagraphs(content.Marks, content.Paragraphs);
}

void CSignatureVerificationAreaModelGenerator::turnSignaturesIntoSeals(CSignedArea& content) const {
    Scrivo::IPageObjects* const pageObjects = GetContext().GetPageObjects();
    CProbabilityImage* const image = pageObjects->GetExtractedObjects()->GetProbabilityImage(PIT_Handwriting);
    for (int i = content.Marks.Size() - 1; i >= 0; i--) {
        if (content.Marks[i]->GetKind() != HMK_Signature)
            continue;
        content.Seals.Add(
            CSealSignatureDocumentModelObject::CreateSignature(content.Marks[i]->GetRegion(), image, pageObjects));
        content.Marks.DeleteAt(i);
    }
}

// Rates the reading by the paragraphs, and by the words that are left out.
CQuality CSignatureVerificationAreaModelGenerator::calculateQuality(
    const CSignedArea& content, const CWordPtrs& freeWords) const {
    const CMixinOptionGuard guard(GetContext().GetPageObjects()->GetExtractedObjects(), 0);
    Kst::CArray<CQualityPerPiece> pieces;
    Kst::CArray<CSRect> rects;
    for (const auto& paragraph : content.Paragraphs) {
        pieces.Add({paragraph->GetQuality(), paragraph->GetRect().Height()});
        rects.Add(paragraph->GetRect());
    }
    const Kst::CPtr<Image::IRegion> coveredRegion = CreateRegionFromRects(rects);
    for (const auto& seal : content.Seals)
        coveredRegion->Unite(*seal->GetRegion());
    for (const auto& mark : content.Marks)
        coveredRegion->Unite(*mark->GetRegion());
    CWordPtrs lostWords = freeWords;
    RemoveIf(lostWords, [&content](const Kst::CPtr<CWordFragment>& word) {
        return std::ranges::any_of(
            content.Seals, [&word](const auto& seal) { return seal->GetRect().IncludesRect(word->GetRect()); });
    });

    const Image::IRegion& area = *GetContext().GetAnalysedArea();
    const CTextColumnQualityCalculator calculator(GetContext().GetPageObjects(), false);
    return upperQuality * calculator.CalculateLostTextQuality(area, *coveredRegion, textHeight, true) *
        CQuality::CombineGeometricQualities(pieces) * calculator.CalculateLostWordsQuality(area, lostWords, textHeight);
}

}
