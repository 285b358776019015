#pragma once

namespace Folian {

class IPageAnalysisParams;
class ITableAnalysisParams;

// Whether a session takes the parameters: a page size, a number of threads and modes that exist.
bool IsValidPageAnalysisParams(const IPageAnalysisParams& params);
// Tables of single lines need the model of single lines.
bool IsValidTableAnalysisParams(const ITableAnalysisParams& params);

// Raises "ERR_FL__SEGMENTATION__BAD_PARAM_CALL". The arguments count from 0.
[[noreturn]] void ReportBadParamCall(const char16_t* interfaceName, const char16_t* operationName, int argumentIndex);

}
