#pragma once

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Whether the page shows words of all kinds, also such that others are a part of. See `CMixinOptionGuard`.
bool AreWordsMixed(const Scrivo::IPageObjects& pageObjects);

// By how many pixels the objects of a line may stick out of its place. It is larger while words are mixed.
int GetFragmentTolerance(const Scrivo::IPageObjects& pageObjects);

}
