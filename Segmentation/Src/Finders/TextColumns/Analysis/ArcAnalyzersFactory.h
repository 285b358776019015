#pragma once

#include "Finders/TextColumns/Analysis/ArcAnalyzerBase.h"

namespace Folian::TextColumnAnalysis {

// A new analyzer that reads a strip as one kind of thing.
CCompetingArcAnalyzer* CreateCompetingArcAnalyzer(TArcAnalyzerType kind, const CArcsServices& services);

}
