#pragma once

#include <Array.h>
#include <Object.h>

// Temporary rules that stand in for what is not built yet. Each goes when its reason goes.
namespace Folian {

class CDocumentModelGenerator;
class CWordFragment;

// A request also decides which models are not tried. When one of its models has no generator yet, others would be
// missing for nothing and text would be lost: such a page is read by the text-only model.
unsigned CorrectRequestedModels(unsigned models);

namespace TextColumnAnalysis {

// The kinds of strips of a column, a set of `TArcAnalyzerType`, that have an analyzer.
unsigned CorrectArcKinds(unsigned kinds);

}

// Nobody else reads the words of vertical text: adds those that lie in the area of the generator and are not there yet.
void AddWordsOfVerticalText(const CDocumentModelGenerator& generator, Kst::CArray<Kst::CPtr<CWordFragment>>& words);

}
