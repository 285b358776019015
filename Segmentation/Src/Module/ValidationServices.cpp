/*
 * Holds the rules for page and table parameters and raises the error for a bad argument. The free
 * functions decide; CValidationServices, registered by name, offers the same answers through an
 * interface. Bad values give false, while a null pointer fails a check.
 */
#include "Module/ValidationServices.h"

#include "Module/TableStructureModel.h"
#include <Errors.h>
#include <ObjectFactory.h>
#include <Segmentation.h>
#include <UnicodeStr.h>

namespace Folian {

namespace {

const Kst::CMessage ERR_FL__SEGMENTATION__BAD_PARAM_CALL(u"ERR_FL__SEGMENTATION__BAD_PARAM_CALL");

class CValidationServices : public ISegmentationValidationServices {
public:
    bool IsValidPageAnalysisParams(const IPageAnalysisParams* params) const override {
        Kst::Check(params != nullptr);
        // Without the qualifier, the method of the same name would hide the free function.
        return Folian::IsValidPageAnalysisParams(*params);
    }
    bool IsValidTableAnalysisParams(const ITableAnalysisParams* params) const override {
        Kst::Check(params != nullptr);
        return Folian::IsValidTableAnalysisParams(*params);
    }
};

const Kst::CClassRegistrar<CValidationServices> registrar(u"Folian.SegmentationValidationServices");

}

bool IsValidPageAnalysisParams(const IPageAnalysisParams& params) {
    const int analysisMode = params.GetAnalysisMode();
    const int textMode = params.GetMixedDirectionTextMode();
    // Zero passes for the page sides and the threads. Analysis modes are listed one by one, so a
    // new one must be added here, while text modes pass as a range.
    return params.GetPageSize().Width >= 0 && params.GetPageSize().Height >= 0 &&
        (analysisMode == AM_Default || analysisMode == AM_TextExtraction || analysisMode == AM_NewTextExtraction) &&
        textMode >= MDTM_General && textMode <= MDTM_EuropeanBroadcastVerticalTexts &&
        params.GetAdditionalThreads() >= 0;
}

bool IsValidTableAnalysisParams(const ITableAnalysisParams& params) {
    // With GetSingleLine true, disabled models of 4, the bit of TSM_SingleLineModel, give false;
    // with it false, any set of models passes.
    return !params.GetSingleLine() || (params.GetDisabledModels() & (1u << TSM_SingleLineModel)) == 0;
}

void ReportBadParamCall(const char16_t* interfaceName, const char16_t* operationName, int argumentIndex) {
    Kst::GenerateCheck(
        ERR_FL__SEGMENTATION__BAD_PARAM_CALL, interfaceName, operationName, Kst::UnicodeStr(argumentIndex));
}

}
