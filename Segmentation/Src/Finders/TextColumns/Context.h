#pragma once

namespace Folian::TextColumnAnalysis {

// What one analysis of text columns works on; here its options, set before it starts.
class CContext {
public:
    bool TableDetectionAllowed = false;
    bool HiddenTextAllowed = false;
    bool AggressiveDetection = false;
};

}
