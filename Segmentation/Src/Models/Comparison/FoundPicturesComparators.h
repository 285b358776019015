#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Pictures that only an incut of a column holds, text that the other instance takes into a picture beyond its frame, and
// on digital pages pictures that the other instance loses.
int CompareByPictures(const CInstancesComparison& comparison);

// Long thin strips that are called pictures, where the other instance sees an empty page.
int CompareByStrangePictureElongation(const CInstancesComparison& comparison);

// One picture of the whole page, or several with text around them.
int CompareByPictureModels(const CInstancesComparison& comparison);

// Pictures that an empty page would lose: for those that look like pictures, and against the others.
int CompareByKeptPictures(const CInstancesComparison& comparison);
int CompareByFalsePictures(const CInstancesComparison& comparison);

}
