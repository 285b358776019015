#pragma once

// Temporary rules that stand in for what is not built yet. Each goes when its reason goes.
namespace Folian {

// A request also decides which models are not tried. When one of its models has no generator yet, others would be
// missing for nothing and text would be lost: such a page is read by the text-only model.
unsigned CorrectRequestedModels(unsigned models);

}
