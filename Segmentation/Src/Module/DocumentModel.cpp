#include "Module/DocumentModel.h"
#include <Errors.h>

namespace {

constexpr const char16_t* names[Folian::DocumentModelsCount] = {u"SkewedModel", u"InvertedModel", u"CjkModel",
    u"RtlModel", u"TwoPagesModel", u"ShadowModel", u"RunningTitlesModel", u"CompoundPageModel", u"SingleColumnModel",
    u"ExhaustiveSingleColumnModel", u"MultyColumnModel", u"TableOfContentsModel", u"OnePictureModel", u"EmptyPageModel",
    u"BusinessLetterModel", u"RequisitesModel", u"PriceListModel", u"LegalPreprintedModel", u"ComplexPicturesModel",
    u"MarginTextModel", u"TwoColumnsWithLineNumbersColumnBetweenModel", u"KeyValueModel", u"TwinTablesModel",
    u"VexlorPageModel", u"SignatureVerificationModel", u"DocumentWithBlackLines", u"TextOnlyModel", u"EmergencyModel",
    u"TextExtraction", u"ID"};
static_assert(names[Folian::DocumentModelsCount - 1] != nullptr);

}

Kst::CUnicodeString Kst::UnicodeStr(Folian::TDocumentModel model) {
    Check(model >= 0 && model < Folian::DocumentModelsCount);
    return names[model];
}
