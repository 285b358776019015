#pragma once

#include <UnicodeString.h>

namespace Folian {

// The kinds of page that the analysis knows. A set of them is a word with bit i for value i.
enum TDocumentModel {
    DM_SkewedModel,
    DM_InvertedModel,
    DM_CjkModel,
    DM_RtlModel,
    DM_TwoPagesModel,
    DM_ShadowModel,
    DM_RunningTitlesModel,
    DM_CompoundPageModel,
    DM_SingleColumnModel,
    DM_ExhaustiveSingleColumnModel,
    DM_MultyColumnModel,
    DM_TableOfContentsModel,
    DM_OnePictureModel,
    DM_EmptyPageModel,
    DM_BusinessLetterModel,
    DM_RequisitesModel,
    DM_PriceListModel, // hosts may name it, but no reading is made by it
    DM_LegalPreprintedModel,
    DM_ComplexPicturesModel,
    DM_MarginTextModel,
    DM_TwoColumnsWithLineNumbersColumnBetweenModel,
    DM_KeyValueModel,
    DM_TwinTablesModel,
    DM_VexlorPageModel,
    DM_SignatureVerificationModel,
    DM_DocumentWithBlackLines,
    DM_TextOnlyModel,
    DM_EmergencyModel,
    DM_TextExtraction,
    DM_ID,
    DocumentModelsCount // new ones go before it
};
static_assert(DocumentModelsCount <= 32);

template <class... TModels> constexpr unsigned GetModelsMask(TModels... models) {
    return (0u | ... | (1u << static_cast<TDocumentModel>(models)));
}

constexpr unsigned AllModelsMask = ~0u >> (32 - DocumentModelsCount);

// What may be tried on a part of a page, as an incut or an area of a compound page.
constexpr unsigned NestedModelsMask = GetModelsMask(DM_InvertedModel, DM_SingleColumnModel,
    DM_ExhaustiveSingleColumnModel, DM_MultyColumnModel, DM_OnePictureModel, DM_EmptyPageModel, DM_EmergencyModel);

}

namespace Kst {

CUnicodeString UnicodeStr(Folian::TDocumentModel model); // "SkewedModel" ... "ID"

}
