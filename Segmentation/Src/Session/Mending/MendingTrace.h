#pragma once

#include "FoundLayout/FoundBlock.h"

namespace Folian {

class CFoundLayout;

// Tells developers what the mending makes of the reading that won, a line for each block that goes or comes. Without
// `GetTraceReadingsSetting` it does nothing.
class CMendingTrace {
public:
    explicit CMendingTrace(const CFoundLayout& foundLayout); // which must outlive it

    // What changed since the last call, and by which step.
    void Tell(const char16_t* step);

private:
    struct CEntry {
        Kst::CPtr<const CFoundBlock> Block;
        CSRect Rect;

        bool operator==(const CEntry&) const = default;
    };
    using CEntries = Kst::CArray<CEntry>;

    const CFoundLayout& foundLayout;
    const bool isOn;
    CEntries entries;

    CEntries collectEntries() const;
};

}
