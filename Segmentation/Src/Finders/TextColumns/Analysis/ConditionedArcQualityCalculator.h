#pragma once

#include <Quality.h>

namespace Folian::TextColumnAnalysis {

class CArcAnalysisResult;

// How likely a strip follows the one above. Two tables in a row, or text whose gaps go on as the columns of a table, are
// rather one thing.
CQuality CalculateConditionedArcQuality(const CArcAnalysisResult& result, const CArcAnalysisResult& resultAbove);

}
