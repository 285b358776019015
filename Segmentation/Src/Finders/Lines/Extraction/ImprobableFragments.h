#pragma once

namespace Folian {

class CLinesExtractionContext;

// Marks the free fragments that lie on seals, and with accurate probabilities on textures, as used: no line takes them.
void ExcludeImprobableFragments(const CLinesExtractionContext& context);

}
