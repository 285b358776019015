#pragma once

#include <Rect.h>

namespace Folian {

class IExtractedObjects;

// A drawing may come with the text and the rules of the page around it. What is left is the drawing with its labels, which
// stand close to it and take less room than it does.
CSRect CutTextOff(const CSRect& picture, const IExtractedObjects& objects);

}
