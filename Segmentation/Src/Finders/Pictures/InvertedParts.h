#pragma once

#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

// A part of the page with light and dark exchanged, as a page of its own. Readings of one page ask for the same parts
// again and again: they get the same one while an analysis is running.
Kst::CPtr<Scrivo::IPageObjects> GetInvertedPart(Scrivo::IPageObjects& page, const Image::IRegion& imageRegion);

// For the length of an analysis, in its thread.
void CreateInvertedPartsCache();
void DestroyInvertedPartsCache();

// Whether there are light words in a rectangle of the page. Without any, its inverted part has no text.
bool HasLightWords(const IExtractedObjects& extractedObjects, const CSRect& rect);

}
