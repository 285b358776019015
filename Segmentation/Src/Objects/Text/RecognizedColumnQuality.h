#pragma once

#include <Quality.h>

namespace Folian {

// How well a column reads as line numbers. The counts are -1 when its lines were not read.
struct CRecognizedColumnQuality {
    CQuality Quality;
    int NumberLines = -1;
    int DecoratedNumberLines = -1;
    int RepeatedNumbers = -1;
};

}
