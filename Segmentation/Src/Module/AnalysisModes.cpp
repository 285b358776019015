#include <AnalysisParams.h>
#include <MemoryManagers.h>

namespace Folian {

namespace {

// The tables may be made during a call of the host, and outlive it.
Kst::CEnum<int> createNames(std::initializer_list<std::pair<int, const char16_t*>> names) {
    const Kst::CMemoryManagerSwitcher switcher(nullptr);
    return Kst::CEnum<int>(names);
}

}

const Kst::CEnum<int>& GetAnalysisModeNames() {
    static const Kst::CEnum<int> names = createNames({{AM_Default, u"Default"}, {AM_TextExtraction, u"TextExtraction"},
        {AM_NewTextExtraction, u"NewTextExtraction"}});
    return names;
}

const Kst::CEnum<int>& GetSpeedQualityModeNames() {
    static const Kst::CEnum<int> names = createNames({{SQM_Fast, u"Fast"}, {SQM_Accurate, u"Accurate"}});
    return names;
}

const Kst::CEnum<int>& GetMixedDirectionTextModeNames() {
    static const Kst::CEnum<int> names = createNames({{MDTM_Unknown, u"Unknown"}, {MDTM_General, u"General"},
        {MDTM_CJKUniform, u"CJKUniform"}, {MDTM_CJKHorizontal, u"CJKHorizontal"},
        {MDTM_EuropeanBroadcastVerticalTexts, u"EuropeanBroadcastVerticalTexts"}});
    return names;
}

}
