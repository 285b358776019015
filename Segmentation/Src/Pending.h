#pragma once

// Temporary rules that stand in for what is not built yet. Each goes when its reason goes.
namespace Folian {

// A request also decides which models are not tried. When one of its models has no generator yet, others would be
// missing for nothing and text would be lost: such a page is read by the text-only model.
unsigned CorrectRequestedModels(unsigned models);

// A page that is to be read as text columns is left to the document models when no column is found. Once columns are
// found this is false: the page has no text then.
bool ShouldTextColumnsFallBackToModels();

}
