#pragma once

#include <Quality.h>

namespace Folian {

class IPageGrayImage;

// How likely the page is a business document. Without an image it is none.
CQuality GetBusinessDocumentProbability(IPageGrayImage* documentImage);

}
