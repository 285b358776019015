#pragma once

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// By how many pixels the objects of a line may stick out of its place. It is larger while the page shows words of all
// kinds, see `CMixinOptionGuard`.
int GetFragmentTolerance(const Scrivo::IPageObjects& pageObjects);

}
