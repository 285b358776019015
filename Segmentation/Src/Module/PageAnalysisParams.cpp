#include "Module/PageAnalysisParams.h"

#include "Module/ValidationServices.h"
#include <BitSetSerialization.h>
#include <climits>
#include <ObjectFactory.h>

namespace Folian {

namespace {

const Kst::CClassRegistrar<CPageAnalysisParams> registrar(u"Folian.PageAnalysisParams");

constexpr int CurrentVersion = 5;
constexpr unsigned StoredFlags = 0xFFFF;
constexpr unsigned StoredModelFlags = 0xFF;

// Older hosts chose the speed with the analysis mode.
constexpr int OldFastMode = 2;
constexpr int OldAccurateMode = 4;

unsigned readFlags(Kst::CArchive& archive, unsigned possibleFlags) {
    unsigned highBits = 0;
    const unsigned flags = ReadBitSet(archive, highBits);
    archive.CheckData(highBits == 0 && (flags & ~possibleFlags) == 0);
    return flags;
}

int readSmallValue(Kst::CArchive& archive, int maxValue) {
    const int value = archive.ReadSmallValue();
    archive.CheckData(value >= 0 && value <= maxValue);
    return value;
}

}

Kst::CPtr<IPageAnalysisParams> CPageAnalysisParams::Clone() const {
    return new CPageAnalysisParams(*this);
}

bool CPageAnalysisParams::IsEqual(const Kst::IObject* other) const {
    if (other == this)
        return true;
    if (const auto* const params = Kst::TryCast<const CPageAnalysisParams>(other)) {
        return flags == params->flags && modelFlags == params->modelFlags && pageSize.Width == params->pageSize.Width &&
            pageSize.Height == params->pageSize.Height;
    }
    return Kst::IsEqualBySerialization(this, other);
}

void CPageAnalysisParams::SetAnalysisMode(int mode) {
    Kst::Check(mode >= 0 && mode <= AM_NewTextExtraction && mode != 1);
    if (mode == OldFastMode || mode == OldAccurateMode) {
        analysisMode = AM_Default;
        speedQualityMode = mode == OldFastMode ? SQM_Fast : SQM_Accurate;
    } else {
        analysisMode = mode;
    }
}

void CPageAnalysisParams::SetSpeedQualityMode(int mode) {
    Kst::Check(mode <= SQM_Accurate);
    speedQualityMode = mode;
}

void CPageAnalysisParams::Serialize(Kst::CArchive& archive) {
    if (archive.IsStoring())
        store(archive);
    else
        load(archive);
}

void CPageAnalysisParams::store(Kst::CArchive& archive) const {
    // What could not be loaded again must not look stored.
    Kst::Check(IsValidPageAnalysisParams(*this) && speedQualityMode >= 0);
    archive.SerializeVersion(CurrentVersion);
    WriteBitSet(archive, flags & StoredFlags);
    WriteBitSet(archive, modelFlags & StoredModelFlags);
    archive.WriteSmallValue(mixedDirectionTextMode);
    archive.WriteInt(pageSize.Width);
    archive.WriteInt(pageSize.Height);
    archive.WriteSmallValue(analysisMode);
    archive.WriteSmallValue(speedQualityMode);
    archive.WriteSmallValue(additionalThreads);
}

void CPageAnalysisParams::load(Kst::CArchive& archive) {
    const int version = archive.SerializeVersion(CurrentVersion);
    archive.CheckData(version >= 0);
    Kst::Check(version <= CurrentVersion);

    flags = readFlags(archive, StoredFlags);
    modelFlags = readFlags(archive, StoredModelFlags);
    if (version >= 1)
        mixedDirectionTextMode = readSmallValue(archive, MDTM_EuropeanBroadcastVerticalTexts);
    if (version >= 2) {
        pageSize.Width = archive.ReadInt();
        pageSize.Height = archive.ReadInt();
        archive.CheckData(pageSize.Width >= 0 && pageSize.Height >= 0);
    }
    if (version >= 3) {
        const int mode = readSmallValue(archive, AM_NewTextExtraction);
        SetAnalysisMode(mode == 1 ? AM_Default : mode);
    } else {
        setOldAnalysisMode();
    }
    if (version >= 4)
        speedQualityMode = readSmallValue(archive, SQM_Accurate);
    if (version >= 5)
        additionalThreads = readSmallValue(archive, INT_MAX);
    archive.CheckData(IsValidPageAnalysisParams(*this));
}

// Finds the mode that an old archive keeps as flags. The later flag wins, also over the speed.
void CPageAnalysisParams::setOldAnalysisMode() {
    if (has(MF_OldTextExtraction))
        SetAnalysisMode(AM_TextExtraction);
    if (has(MF_OldFast))
        SetAnalysisMode(OldFastMode);
    if (has(MF_OldTextExtraction2))
        SetAnalysisMode(AM_TextExtraction);
}

}
