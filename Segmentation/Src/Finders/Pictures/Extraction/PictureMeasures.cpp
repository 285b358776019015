/*
 * Rates an amount on a straight line between two bounds, falling or rising.
 */
#include "Finders/Pictures/Extraction/PictureMeasures.h"

namespace Folian {

CQuality RateFall(long long value, long long good, long long bad) {
    // With bounds 0 and 100, a value of 25 gives 75 / 100. Equal bounds make a step and never
    // reach the division.
    return value <= good ? CQuality(CQuality::BestQuality)
        : value >= bad   ? CQuality(CQuality::WorstQuality)
                         : CQuality(bad - value, bad - good);
}

CQuality RateRise(long long value, long long bad, long long good) {
    return value <= bad ? CQuality(CQuality::WorstQuality)
        : value >= good ? CQuality(CQuality::BestQuality)
                        : CQuality(value - bad, good - bad);
}

}
