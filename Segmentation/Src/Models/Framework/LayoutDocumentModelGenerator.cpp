/*
 * Reads an area under the requested models through child generators and scores their instances
 * against each other. Preparation provides the page cuts and the regressor, then creates the
 * children in stages: two pages, skew, special models, main models, and the emergency model if no
 * stage took over. Some stages hand the models still open to a nested generator of this same
 * class, with the same cuts. While instances are produced, the rules at the end let one child
 * delay or exclude its siblings.
 */
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Framework/CompoundPageGenerator.h"
#include "Models/Framework/InstancesScores.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include <Classification.h>
#include <PageKind.h>
#include <PageObjectsSource.h>

namespace Folian {

namespace {

// In the order in which the generators are made; of children of equal priority the first is asked first.
constexpr TDocumentModel SpecialModels[] = {
    DM_DocumentWithBlackLines, DM_ShadowModel, DM_LegalPreprintedModel, DM_VexlorPageModel};
// The order also decides what a generator is told: `createChild` strikes out a model before it
// prepares the generator, so the compound page still sees the requests for the models after it,
// while later ones no longer see those before them.
constexpr TDocumentModel MainModels[] = {DM_CompoundPageModel, DM_SingleColumnModel, DM_ExhaustiveSingleColumnModel,
    DM_MultyColumnModel, DM_TwoColumnsWithLineNumbersColumnBetweenModel, DM_TableOfContentsModel, DM_MarginTextModel,
    DM_ComplexPicturesModel, DM_BusinessLetterModel, DM_RequisitesModel, DM_SignatureVerificationModel,
    DM_KeyValueModel, DM_TwinTablesModel, DM_OnePictureModel, DM_EmptyPageModel, DM_TextOnlyModel, DM_TextExtraction,
    DM_ID};

// The models that a compound page tries on its parts.
constexpr unsigned CompoundPagePartModels = GetModelsMask(DM_SingleColumnModel, DM_ExhaustiveSingleColumnModel,
    DM_MultyColumnModel, DM_OnePictureModel, DM_TextOnlyModel, DM_EmergencyModel);

}

// A null page makes `DoPrepare` cut the area itself; nested layouts get the cuts of the layout
// that makes them.
CLayoutDocumentModelGenerator::CLayoutDocumentModelGenerator(CRxycPage* rxycPage) : rxycPage(rxycPage) {
}

CLayoutDocumentModelGenerator::~CLayoutDocumentModelGenerator() = default;

// Handwriting takes precedence: with its flag set, digital and scanned pages use the same
// regressor.
Kst::CPtr<IRegressor> CLayoutDocumentModelGenerator::GetRankingRegressor(bool isDigitalPage, unsigned analysisFlags) {
    const char16_t* name = isDigitalPage ? u"DocumentModelInstancesScoring_X" : u"DocumentModelInstancesScoring";
    if ((analysisFlags & AF_NeedHandwrittenTexts) != 0)
        name = u"DocumentModelInstancesScoring.HW";
    return CClassifiersManager::GetObject().GetRegressor(u"Ranking", name);
}

void CLayoutDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    // In the text extraction modes the page stays null, as the context demands.
    if (rxycPage == nullptr && !context.IsTextExtractionMode()) {
        const Scrivo::IPageObjects& page = *context.GetPageObjects();
        rxycPage = new CRxycPage(context.GetAnalysedArea(), page.GetExtractedObjects(), page.GetPageInfo(), {}, true);
    }
    regressor = GetRankingRegressor(context.IsDigitalPage(), context.GetAnalysisFlags());
    createChildren();
    COrDocumentModelGenerator::DoPrepare();
}

void CLayoutDocumentModelGenerator::createChildren() {
    CDocumentModelContext context = GetContext();
    context.SetRxycPage(rxycPage.Ptr());

    // The first stage that answers true ends the chain; those before it may already have struck
    // models out of the shared copy. With a single column and the emergency model requested, this
    // layout makes the single column child and a nested layout, which finds only the emergency
    // model left and gets to the last line.
    if (createTwoPagesChild(context) || createSkewedChild(context) || createSpecialChildren(context) ||
        createMainChildren(context))
        return;
    createChild(DM_EmergencyModel, context);
}

bool CLayoutDocumentModelGenerator::createTwoPagesChild(CDocumentModelContext& context) {
    if (!context.IsModelRequested(DM_TwoPagesModel))
        return false;
    // Struck out first, so that neither the generator nor a nested layout tries to split the page
    // again.
    context.RemoveRequestedModels(GetModelsMask(DM_TwoPagesModel));
    const Kst::CPtr<CDocumentModelGenerator> generator = CModelGeneratorMaker::Make(DM_TwoPagesModel, {});
    if (generator == nullptr)
        return false;

    // Sureness is false until a generator is prepared, so this one is prepared before it is added.
    // If it is not sure, it is not added at all and a nested layout takes the remaining models.
    generator->EnsurePrepared(context);
    if (!generator->IsNextInstanceSure()) {
        createNestedLayoutChild(context); // no sure double page
        return true;
    }
    AddChild(generator.Ptr());
    childModels.Add(generator.Ptr(), DM_TwoPagesModel);
    ExcludeOthers(*generator);
    return true;
}

// Makes the child that reads the page straightened, when its lines lean. The page is read as it is as well.
bool CLayoutDocumentModelGenerator::createSkewedChild(CDocumentModelContext& context) {
    if (!context.IsModelRequested(DM_SkewedModel) || !context.GetPageObjects()->HasSkew()) {
        // Nested layouts need not look for skew again.
        context.RemoveRequestedModels(GetModelsMask(DM_SkewedModel));
        return false;
    }
    const Kst::CPtr<CDocumentModelGenerator> generator = CModelGeneratorMaker::Make(DM_SkewedModel, {});
    if (generator == nullptr)
        return false;
    AddChild(generator.Ptr());
    childModels.Add(generator.Ptr(), DM_SkewedModel);
    generator->EnsurePrepared(context);
    return true;
}

bool CLayoutDocumentModelGenerator::createSpecialChildren(CDocumentModelContext& context) {
    bool isAnyCreated = false;
    // `|=` does not stop at the first success, so each special model that is requested gets its
    // child. The nested layout is made after the loop and therefore receives none of these
    // requests.
    for (const TDocumentModel model : SpecialModels)
        isAnyCreated |= createChild(model, context) != nullptr;
    if (isAnyCreated)
        createNestedLayoutChild(context);
    return isAnyCreated;
}

bool CLayoutDocumentModelGenerator::createMainChildren(CDocumentModelContext& context) {
    // Must be determined before models are struck out. With a single column and one picture
    // requested, only the picture would be left when its turn comes, and it would wrongly pass for
    // the only model.
    const bool isOnlyModel = context.GetRequestedModels() == GetModelsMask(DM_OnePictureModel);
    // The mirrored page has a layout generator of its own for the other models.
    if (createChild(DM_RtlModel, context) != nullptr)
        return true;

    bool isAnyCreated = createChild(DM_RunningTitlesModel, context) != nullptr;
    // With this model requested the main models are not tried here, and no nested layout is made
    // for them.
    if (context.IsCjkModelRequested()) {
        createCjkChildren(context);
        return true;
    }
    for (const TDocumentModel model : MainModels)
        isAnyCreated |= createChild(model, context, isOnlyModel) != nullptr;
    if (isAnyCreated)
        createNestedLayoutChild(context);
    return isAnyCreated;
}

void CLayoutDocumentModelGenerator::createCjkChildren(CDocumentModelContext& context) {
    // Copied before `createChild` strikes the model out; with the used context the second call
    // would find no request and make nothing. The added flag also keeps the two children from
    // being equal in the cache.
    CDocumentModelContext uniformTextContext = context;
    createChild(DM_CjkModel, context);
    if (context.GetPageObjects()->GetPageKind() == PGK_MixedDirection && context.IsCjkLanguagePage() &&
        !context.HasAnalysisFlag(AF_ProhibitMixedDirection)) {
        uniformTextContext.AddAnalysisFlags(AF_ProhibitMixedDirection);
        createChild(DM_CjkModel, uniformTextContext);
    }
}

// Makes the child for a model; null when the model is not requested or has no generator. Its generator and those made
// after it do not get the request any more.
CDocumentModelGenerator* CLayoutDocumentModelGenerator::createChild(
    TDocumentModel model, CDocumentModelContext& context, bool isOnlyModel) {
    if (!context.IsModelRequested(model))
        return nullptr;
    context.RemoveRequestedModels(GetModelsMask(model));
    const Kst::CPtr<CDocumentModelGenerator> generator = CModelGeneratorMaker::Make(model, {isOnlyModel});
    if (generator == nullptr)
        return nullptr;
    AddChild(generator.Ptr());
    childModels.Add(generator.Ptr(), model);
    generator->EnsurePrepared(context);
    return generator.Ptr();
}

// This child is deliberately missing from `childModels`: that is how `ShouldKeepOrder` recognises
// it, and `isAnyOf` is false for it whatever the models.
void CLayoutDocumentModelGenerator::createNestedLayoutChild(const CDocumentModelContext& context) {
    const Kst::CPtr<CDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator(rxycPage.Ptr());
    AddChild(generator.Ptr());
    generator->EnsurePrepared(context);
}

void CLayoutDocumentModelGenerator::InsertInstances(const CInstances& source, CInstances& target) const {
    // A single instance has no rival, so the regressor is not asked.
    if (source.Size() < 2) {
        COrDocumentModelGenerator::InsertInstances(source, target);
        return;
    }
    const Kst::CArray<double> sourceScores = CalculateInstancesScores(GetContext(), source, *regressor);
    Kst::CArray<double> scores; // descending
    for (int i = 0; i < source.Size(); i++) {
        const double score = sourceScores[i];
        int position = 0;
        while (position < scores.Size() && scores[position] >= score)
            position++;
        scores.InsertAt(score, position);
        InsertInstance(target, source[i], position);
    }
}

// False for three pairs only: a shadow model before a legal preprinted one, a nested layout before
// a shadow model, and complex pictures before a compound page.
bool CLayoutDocumentModelGenerator::ShouldKeepOrder(
    const CDocumentModelGenerator& earlier, const CDocumentModelGenerator& later) const {
    const bool isNestedLayout = !childModels.Has(&earlier);
    if (isAnyOf(later, GetModelsMask(DM_LegalPreprintedModel)))
        return !isAnyOf(earlier, GetModelsMask(DM_ShadowModel));
    if (isAnyOf(later, GetModelsMask(DM_ShadowModel)))
        return !isNestedLayout;
    if (isAnyOf(later, GetModelsMask(DM_CompoundPageModel)))
        return !isAnyOf(earlier, GetModelsMask(DM_ComplexPicturesModel));
    return true;
}

void CLayoutDocumentModelGenerator::ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance* instance) {
    // A sure child displaces its siblings except the one for black lines, which may go on.
    if (child.IsNextInstanceSure()) {
        ExcludeOthers(child, [this](const CDocumentModelGenerator& other) {
            return !isAnyOf(other, GetModelsMask(DM_DocumentWithBlackLines));
        });
    }
    if (instance != nullptr) {
        ExcludeOthers(
            child, [instance](const CDocumentModelGenerator& other) { return !other.IsInstanceAcceptable(*instance); });
    }
    // It has compared the readings of the page as it is and straightened.
    if (instance != nullptr && isAnyOf(child, GetModelsMask(DM_SkewedModel)))
        Exclude(child);
    // Done without an instance too, because the split kind is read afresh each time.
    if (isAnyOf(child, GetModelsMask(DM_CompoundPageModel)))
        applyCompoundPageRules(child);
}

// Lets whatever else would read the page as a whole wait or give up, while it may still be split into parts.
void CLayoutDocumentModelGenerator::applyCompoundPageRules(const CDocumentModelGenerator& child) {
    const auto isComplexPictures = [this](const CDocumentModelGenerator& other) {
        return isAnyOf(other, GetModelsMask(DM_ComplexPicturesModel));
    };
    const auto isPartModel = [this](const CDocumentModelGenerator& other) {
        return isAnyOf(other, CompoundPagePartModels);
    };
    const auto& compoundPage = Kst::ClassCast<const ICompoundPageGenerator>(&child);
    // Without a split both groups wait. A weak split releases the part models but keeps complex
    // pictures waiting; a strong one excludes both. So a page that goes from no split to a weak
    // one gets its part models back, whereas exclusion is used only once the split is strong.
    switch (compoundPage.GetSplitKind()) {
    case CPS_None:
        AddWaits(child, isComplexPictures);
        AddWaits(child, isPartModel);
        break;
    case CPS_Weak:
        AddWaits(child, isComplexPictures);
        RemoveWaits(child, isPartModel);
        break;
    case CPS_Strong:
        ExcludeOthers(child, isComplexPictures);
        ExcludeOthers(child, isPartModel);
        break;
    }
    // An instance of the compound page rules out complex pictures even if the split is weak, but
    // leaves the part models alone.
    if (compoundPage.IsInstanceCreated())
        ExcludeOthers(child, isComplexPictures);
}

// Children that were not registered with a model, such as the nested layout, match no set, so the
// compound page rules neither delay nor exclude them.
bool CLayoutDocumentModelGenerator::isAnyOf(const CDocumentModelGenerator& child, unsigned models) const {
    const TDocumentModel* const model = childModels.Find(&child);
    return model != nullptr && (GetModelsMask(*model) & models) != 0;
}

}
