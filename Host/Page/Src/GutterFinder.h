#pragma once

#include <optional>
#include <Rect.h>

namespace Folian {

class IExtractedObjects;

// Finds where the pages of an opened book meet: the columns without text near the middle of a scan that is wider than
// high. There must be text on both sides and no other way through it that is nearly as wide: then it is one page of
// columns.
std::optional<CShortInterval> FindGutter(const IExtractedObjects& objects);

}
