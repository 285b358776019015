#pragma once

#include <Rect.h>

namespace Folian {

class IExtractedObjects;

// Where the labels of a drawing were not read, what was read around it is text of the page.
CSRect CutForeignTextOff(const CSRect& picture, const IExtractedObjects& objects);

// A drawing may come with the text and the rules of the page around it. What is left is the drawing with its labels, which
// stand close to it and take less room than it does.
CSRect CutTextOff(const CSRect& picture, const IExtractedObjects& objects);

// Whether each of two pictures side by side has a text of its own in these rows, which does not reach to the other one.
bool HaveOwnTexts(
    const CSRect& left, const CSRect& right, const CShortInterval& rows, const IExtractedObjects& objects);

}
