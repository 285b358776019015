#include "Models/Columns/ExhaustiveSingleColumnDocumentModelGenerator.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/Separators/SeparatorsBoxCreatorByRect.h"
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "Models/Columns/ColumnRestrictions.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/SpecialPages/OnePictureDocumentModelGenerator.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(
    DM_ExhaustiveSingleColumnModel, [](const CModelGeneratorParams&) -> CDocumentModelGenerator* {
        return new CExhaustiveSingleColumnDocumentModelGenerator;
    });

constexpr int BestPriority = 200;
constexpr int MinCutQuality = 960; // of the blocks of text
const Kst::rational MaxRowGap(1, 2); // points
constexpr CQuality MinColumnQuality = 512;
constexpr CQuality MinInstanceQuality = 102;

// Above these qualities other instances make this model needless, by what they consist of.
constexpr CQuality MaxJustifiedColumnsQuality = 819;
constexpr CQuality MaxPicturesQuality = 614;
constexpr CQuality MinColumnsQuality = 717;
constexpr CQuality MinSingleColumnQuality = 512;

constexpr int DefaultKernelPoints = 8;
constexpr int MinColumnWidth = 15; // kernel heights
const Kst::rational MinFrameCoverage(4, 10);

using CObjects = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;
using CColumns = Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>;

bool isParagraph(const Kst::CPtr<CDocumentModelObject>& object) {
    return object->GetType() == MOT_Paragraph;
}

bool isJustifiedParagraph(const Kst::CPtr<CDocumentModelObject>& object) {
    return isParagraph(object) &&
        Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetAlignment() == PA_Justified;
}

template <class TPredicate> bool consistOf(const CColumns& columns, const TPredicate& predicate) {
    return std::ranges::all_of(
        columns, [&predicate](const auto& column) { return std::ranges::all_of(column->GetObjects(), predicate); });
}

bool hasObjectsOfType(const CObjects& objects, TDocumentModelObjectType type) {
    Kst::CArray<const CDocumentModelObject*> found;
    for (const Kst::CPtr<CDocumentModelObject>& object : objects)
        CollectModelObjects(*object, type, found);
    return !found.IsEmpty();
}

bool hasPictures(const CDocumentModelInstance& instance) {
    CObjects objects;
    instance.GetObjects(objects);
    return hasObjectsOfType(objects, MOT_Picture) || hasObjectsOfType(objects, MOT_Chart) ||
        hasObjectsOfType(objects, MOT_Screenshot);
}

bool areColumnsReadWell(const CMultyColumnDocumentModelInstance& instance) {
    const CQuality quality = instance.GetRawQuality();
    const CColumns& columns = instance.GetColumns();
    if (quality > MaxJustifiedColumnsQuality && consistOf(columns, isJustifiedParagraph))
        return true;
    if (quality > MaxPicturesQuality && hasPictures(instance))
        return true;
    const int kernelHeight = instance.GetKernelHeight();
    if (quality < MinColumnsQuality || !instance.GetIncuts().IsEmpty() || kernelHeight == -1)
        return false;
    return consistOf(columns, isParagraph) && std::ranges::none_of(columns, [&](const auto& column) {
        return column->GetRect().Width() < MinColumnWidth * kernelHeight;
    });
}

bool hasCaption(const CTableDocumentModelObject& table) {
    for (int position = 0; position < ICaptionedDocumentModelObject::CaptionPositionsCount; position++) {
        if (table.HasCaption(position))
            return true;
    }
    return false;
}

// Whether the object is a table with drawn borders, cells or text; a column of nothing else was read well.
bool isClearlyStructured(const Kst::CPtr<CDocumentModelObject>& object) {
    if (object->GetType() == MOT_Table)
        return Kst::ClassCast<const CTableDocumentModelObject>(object).GetTableInfo().Structure->IsBoundExplicit();
    return isParagraph(object) || object->GetType() == MOT_IndependentCellsAgglomerate;
}

}

CExhaustiveSingleColumnDocumentModelGenerator::CExhaustiveSingleColumnDocumentModelGenerator() = default;
CExhaustiveSingleColumnDocumentModelGenerator::~CExhaustiveSingleColumnDocumentModelGenerator() = default;

int CExhaustiveSingleColumnDocumentModelGenerator::GetPriority() const {
    return static_cast<int>(std::round(GetNextQualityBound().ToInt() * BestPriority / 1024.0));
}

bool CExhaustiveSingleColumnDocumentModelGenerator::IsEqual(const CDocumentModelGenerator& other) const {
    const auto* const generator = Kst::TryCast<const CExhaustiveSingleColumnDocumentModelGenerator>(&other);
    return generator != nullptr && HasEqualContext(other) && coverageArea != nullptr &&
        generator->coverageArea != nullptr && coverageArea->Equals(*generator->coverageArea);
}

void CExhaustiveSingleColumnDocumentModelGenerator::DoPrepare() {
    if (!findColumnArea())
        SetStopped();
}

CQuality CExhaustiveSingleColumnDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    return analyzer == nullptr ? CQuality::BestQuality : analyzer->GetBestRemainingQuality();
}

// Finds the area of the column. False: there is no text, or the area cuts through something.
bool CExhaustiveSingleColumnDocumentModelGenerator::findColumnArea() {
    const CDocumentModelContext& context = GetContext();
    if (context.IsDigitalPage() || CountRegionComponents(*context.GetAnalysedArea()) > 1)
        return false;
    coverage = context.GetRxycPage()->CreateCoverage(*context.GetAnalysedArea(), MinCutQuality, nullptr);
    const CSRect textRect = UniteRects(coverage->GetBlocks());
    coverageArea = context.GetAnalysedArea()->Copy();
    coverageArea->IntersectRect(textRect);
    if (coverageArea->IsEmpty())
        return false;
    columnArea = context.GetAnalysedArea()->Copy();
    const int maxGap =
        ConvertPointsToPixels(MaxRowGap, context.GetPageObjects()->GetExtractedObjects()->GetResolution());
    return !HasWideRowGaps(*columnArea, maxGap, maxGap) || IsContentInsideAnalysedArea();
}

Kst::CPtr<CDocumentModelInstance> CExhaustiveSingleColumnDocumentModelGenerator::DoGenerateNextInstance() {
    const CDocumentModelContext& context = GetContext();
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(),
        context.IsAccurateModeForLanguage() && IsBusinessDocument(context.GetPageObjects()));
    if (analyzer == nullptr) {
        analyseArea();
        return nullptr;
    }
    // As long as the bound stays, no other model would get its turn between two steps.
    const CQuality bound = analyzer->GetBestRemainingQuality();
    CTextColumnAnalyzer::CGeneratedColumn generated;
    while (!analyzer->GenerateNextColumn(generated)) {
        if (analyzer->GetBestRemainingQuality() != bound)
            return nullptr;
        CheckCancellation();
    }
    SetStopped();
    const Kst::CPtr<CDocumentModelInstance> instance = CreateInstance(generated.Column.Ptr(), generated.Incuts, false);
    return instance != nullptr && instance->GetRawQuality() >= MinInstanceQuality ? instance : nullptr;
}

void CExhaustiveSingleColumnDocumentModelGenerator::analyseArea() {
    const CDocumentModelContext& context = GetContext();
    analyzer.Reset(new CTextColumnAnalyzer(context.GetAnalysedArea(), context.GetRxycPage(), context.GetPageObjects(),
        context.GetRecognizer(), context.HasAnalysisFlag(AF_RotatedImage),
        context.HasAnalysisFlag(AF_VerticallyMirroredImage), context.HasAnalysisFlag(AF_ThoroughMode)));
    ApplyRestrictions(context, *analyzer);
    analyzer->GetContext().FindHandwriting = context.HasAnalysisFlag(AF_NeedHandwrittenTexts);
    analyzer->GetContext().UseHandwritingNetwork = context.HasAnalysisFlag(AF_NeedHandwrittenTexts);
    analyzer->SetKeepOnlyBestColumn(true);
    analyzer->SetMinQuality(MinColumnQuality);
    analyzer->Analyze();
}

// Other instances

bool CExhaustiveSingleColumnDocumentModelGenerator::IsInstanceAcceptable(const CDocumentModelInstance& instance) const {
    int kernelHeight = instance.GetKernelHeight();
    if (kernelHeight == -1) {
        kernelHeight = ConvertPointsToPixels(
            DefaultKernelPoints, GetContext().GetPageObjects()->GetExtractedObjects()->GetResolution());
    }
    switch (instance.GetModel()) {
    case DM_MultyColumnModel:
        return !areColumnsReadWell(Kst::ClassCast<const CMultyColumnDocumentModelInstance>(&instance));
    case DM_SingleColumnModel:
        return !isColumnReadWell(instance, kernelHeight);
    case DM_OnePictureModel:
        return !isFramed(Kst::ClassCast<const COnePictureDocumentModelInstance>(&instance).GetPicture(), kernelHeight);
    default:
        return true;
    }
}

bool CExhaustiveSingleColumnDocumentModelGenerator::isColumnReadWell(
    const CDocumentModelInstance& instance, int kernelHeight) const {
    const auto* const column = Kst::TryCast<const CSingleColumnDocumentModelInstance>(&instance);
    if (column == nullptr)
        return false;
    if (!column->GetIncuts().IsEmpty())
        return true;
    const CObjects& objects = column->GetTextColumn().GetObjects();
    if (objects.Size() == 1 && objects.First()->GetType() == MOT_Table &&
        !hasCaption(Kst::ClassCast<const CTableDocumentModelObject>(objects.First())))
        return true;
    if (instance.GetRawQuality() < MinSingleColumnQuality)
        return false;
    const bool hasOnlyTextAndFramedPictures = std::ranges::all_of(objects, [&](const auto& object) {
        return isParagraph(object) ||
            (object->GetType() == MOT_Picture &&
                isFramed(Kst::ClassCast<const CPictureDocumentModelObject>(object), kernelHeight));
    });
    return hasOnlyTextAndFramedPictures || std::ranges::all_of(objects, isClearlyStructured);
}

// Whether a frame surrounds the picture; rules above and below are enough.
bool CExhaustiveSingleColumnDocumentModelGenerator::isFramed(
    const CPictureDocumentModelObject& picture, int kernelHeight) const {
    if (picture.HasSeparatorsBox())
        return true;
    CSeparatorsBoxCreatorByRect creator(GetContext().GetPageObjects(), kernelHeight);
    creator.SetMinPerimeterCoverage(MinFrameCoverage);
    creator.SetSeparatorKinds(true, false, true);
    CSeparatorsBox box;
    return creator.CreateBox(CSRect(picture.GetPictureRect().Region->GetBoundingRect()), box) &&
        !box.GetTopSide().Separators.IsEmpty() && !box.GetBottomSide().Separators.IsEmpty();
}

}
