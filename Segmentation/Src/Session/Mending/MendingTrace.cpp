#include "Session/Mending/MendingTrace.h"

#include "FoundLayout/FoundLayout.h"
#include "Module/Settings.h"
#include <Errors.h>
#include <UnicodeStr.h>

namespace Folian {

CMendingTrace::CMendingTrace(const CFoundLayout& foundLayout)
    : foundLayout(foundLayout), isOn(GetTraceReadingsSetting()), entries(collectEntries()) {
}

void CMendingTrace::Tell(const char16_t* step) {
    if (!isOn)
        return;
    const CEntries newEntries = collectEntries();
    const auto tellMissing = [step](const CEntries& from, const CEntries& in, const char16_t* verb) {
        for (const CEntry& entry : from) {
            if (in.Find(entry) == -1)
                Kst::Trace(Kst::CUnicodeString(u"Mended, ") + step + u": " + Kst::UnicodeStr(entry.Block->GetType()) +
                    u" " + Kst::UnicodeStr(Kst::CRect(entry.Rect)) + verb);
        }
    };
    tellMissing(entries, newEntries, u" goes");
    tellMissing(newEntries, entries, u" comes");
    entries = newEntries;
}

CMendingTrace::CEntries CMendingTrace::collectEntries() const {
    CEntries result;
    if (!isOn)
        return result;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        result.Add({block, block->GetRect()});
    return result;
}

}
