#pragma once

#include <Array.h>
#include <Object.h>

namespace Folian {

class CLinesExtractionContext;
class CWordFragment;

// Fill the fragments of a context and clear their marks.

// Fills the context with the words of the page that lie in the region.
void TakeFragmentsOfPage(CLinesExtractionContext& context);

// Fills the context with these fragments, wherever they lie.
void TakeFragments(CLinesExtractionContext& context, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

// Takes the free ones of the fragments that lie in the region out of the list.
void TakeFreeFragmentsOfRegion(CLinesExtractionContext& context, Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

}
