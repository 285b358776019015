#include "Models/Text/IDDocumentModelGenerator.h"

#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Framework/RequestedModels.h"
#include "Models/Text/TextExtractionInstance.h"
#include "Models/Text/TextOnlyDocumentModelInstance.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <Map.h>
#include <PageObjectsSource.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr CQuality MaxInstanceQuality = 512;
constexpr CQuality MinObjectQuality = 768;
constexpr CQuality MaxNonTextWordQuality = 511;
constexpr CTextLineThresholds LineThresholds = {901, 286};
const Kst::rational LinesRatioA(7, 4);

const CModelGeneratorMaker maker(
    DM_ID, [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CIDDocumentModelGenerator; });

// Leaves one word at each place, which may have been read in both directions, or twice: the best one, of equal ones the
// last horizontal one.
void removeDuplicateWords(CTextOnlyArea::CWordRefs& words) {
    Kst::CMap<Kst::CRect, const CWordFragment*> bestWords;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        const CWordFragment*& best = bestWords.GetOrAdd(word->GetRect());
        if (best == nullptr || word->GetQuality() > best->GetQuality() ||
            (word->GetQuality() == best->GetQuality() && !word->IsVertical()))
            best = word.Ptr();
    }
    CTextOnlyArea::CWordRefs result;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (bestWords.Get(word->GetRect()) == word.Ptr())
            result.Add(word);
    }
    words = std::move(result);
}

}

CIDDocumentModelGenerator::~CIDDocumentModelGenerator() = default;

void CIDDocumentModelGenerator::DoPrepare() {
    const Scrivo::IPageObjects& page = *GetContext().GetPageObjects();
    Kst::Check(IsIdDocumentPage(*page.GetPageInfo(), page.GetPageKind()));
    isNewTextExtraction = GetContext().HasAnalysisFlag(AF_TextExtractionAnalysis);
}

CQuality CIDDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    return isNewTextExtraction ? CQuality::BestQuality : MaxInstanceQuality;
}

Kst::CPtr<CDocumentModelInstance> CIDDocumentModelGenerator::DoGenerateNextInstance() {
    const CTextOnlyArea area(GetContext());
    const CWordRefs words = collectWords(area);
    const CLineRefs lines = extractLines(area, collectObstacles(area, words), words);
    CTextExtractionObjects objects;
    if (isNewTextExtraction && !GetContext().HasAnalysisFlag(AF_ProhibitPictures))
        objects.Pictures = CreateFacePictures(GetContext(), true);
    SetStopped();
    return createInstance(lines, objects);
}

CIDDocumentModelGenerator::CWordRefs CIDDocumentModelGenerator::collectWords(const CTextOnlyArea& area) const {
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    const CSRect& rect = GetContext().GetAnalysedAreaRect();
    auto pageWords = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(rect);
    extractedObjects.GetVertWordFragments().GetObjectsIntersectingRect(rect, pageWords);
    CWordRefs words;
    for (CWordFragment* word : pageWords) {
        if (area.Contains(*word))
            words.Add(word);
    }
    removeDuplicateWords(words);
    return words;
}

CAreas CIDDocumentModelGenerator::collectObstacles(const CTextOnlyArea& area, const CWordRefs& words) const {
    const auto holdsText = [&words](const CWhiteSeparator& object) {
        return std::ranges::any_of(words, [&object](const Kst::CPtr<CWordFragment>& word) {
            return word->GetQuality() > MaxNonTextWordQuality && object.GetRect().IncludesRect(word->GetRect());
        });
    };
    auto objects = GetContext().GetPageObjects()->GetExtractedObjects()->GetVertWhiteSeparators().FindInRect(
        GetContext().GetAnalysedAreaRect());
    CAreas obstacles;
    for (const CWhiteSeparator* object : objects) {
        if (object->GetQuality() > MinObjectQuality && !holdsText(*object))
            obstacles.Add(object);
    }
    area.AddDottedSeparators(obstacles);
    area.AddGradientSeparators(obstacles);
    area.AddBlackSeparators(false, obstacles);
    return obstacles;
}

CIDDocumentModelGenerator::CLineRefs CIDDocumentModelGenerator::extractLines(
    const CTextOnlyArea& area, const CAreas& obstacles, const CWordRefs& words) const {
    const Kst::CPtr<ILinesExtractionParams> params = area.CreateLinesParams();
    params->SetFlagC(true);
    params->SetRatioA(LinesRatioA);
    params->SetFlagD(true);
    CLineRefs lines;
    const Kst::CPtr<CLineFragments> allLines = area.BuildLines(words, obstacles, *params);
    for (CLineFragment* line : *allLines) {
        if (area.IsTextLine(*line, LineThresholds))
            lines.Add(line);
    }
    area.CalculateKernels(lines);
    return lines;
}

Kst::CPtr<CDocumentModelInstance> CIDDocumentModelGenerator::createInstance(
    const CLineRefs& lines, const CTextExtractionObjects& objects) const {
    const CDocumentModelContext& context = GetContext();
    CTextOnlyDocumentModelInstance::CTexts texts;
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        CAdditionalTextBlock block(line->GetRect(), line->IsInverted(), line->IsVertical(), true, 1);
        block.AddLine(line.Ptr());
        texts.Add(CUnconstrainedText::CreateFromAdditionalTextBlock(block, false, context.GetPageObjects()));
    }
    if (isNewTextExtraction) {
        return new CTextExtractionInstance(context, std::move(texts), objects);
    }
    return new CTextOnlyDocumentModelInstance(context, std::move(texts), objects, false);
}

}
