/*
 * Copies, compares and archives the table parameters, which are two sets of bits. Serialize passes
 * both sets through serializeSet in the current version; an older version goes to loadOldVersion,
 * which turns former flags into disabled models.
 */
#include "Module/TableAnalysisParams.h"

#include "Module/TableStructureModel.h"
#include <BitSetSerialization.h>
#include <ObjectFactory.h>

namespace Folian {

namespace {

const Kst::CClassRegistrar<CTableAnalysisParams> registrar(u"Folian.TableAnalysisParams");

constexpr int CurrentVersion = 4;

// Writes or reads a set of 32 bits: a version of its own, its size in bytes, the bytes.
void serializeSet(Kst::CArchive& archive, unsigned& bits) {
    archive.SerializeVersion(0);
    int size = sizeof(bits);
    archive.SerializeSmallValue(size);
    // Refuses an archived set of another size, whose bytes would not fit the one word handled
    // next.
    Kst::Check(size == sizeof(bits));
    int word = static_cast<int>(bits);
    archive.SerializeInt(word);
    bits = static_cast<unsigned>(word);
}

// Before version 4 these models were switched off by flags.
constexpr struct {
    unsigned Flag;
    TTableStructureModel Model;
} oldModelFlags[] = {
    {1u << 4, TSM_FilledLinesTableModel}, {1u << 5, TSM_SingleLineModel}, {1u << 6, TSM_DigitBodyModel}};

}

Kst::CPtr<ITableAnalysisParams> CTableAnalysisParams::Clone() const {
    return new CTableAnalysisParams(*this);
}

bool CTableAnalysisParams::IsEqual(const ITableAnalysisParams* other) const {
    Kst::Check(other != nullptr);
    const auto* const params = Kst::TryCast<const CTableAnalysisParams>(other);
    // Parameters of another class count as unequal, while null fails the check above.
    return params != nullptr && flags == params->flags && disabledModels == params->disabledModels;
}

void CTableAnalysisParams::Serialize(Kst::CArchive& archive) {
    const int version = archive.SerializeVersion(CurrentVersion);
    archive.CheckData(version >= 0 && version <= CurrentVersion);
    if (version < CurrentVersion) {
        loadOldVersion(archive, version);
        return;
    }
    serializeSet(archive, flags);
    serializeSet(archive, disabledModels);
}

void CTableAnalysisParams::loadOldVersion(Kst::CArchive& archive, int version) {
    unsigned unusedBits = 0;
    flags = ReadBitSet(archive, unusedBits);
    if (version == 2)
        archive.ReadSmallValue(); // a value that has no meaning any more
    // Cleared first, since the object may already hold models and the loop only adds bits.
    disabledModels = 0;
    for (const auto& old : oldModelFlags) {
        // Old flags 0x41, for example, have bits 6 and 0: bit 6 becomes 1u << TSM_DigitBodyModel,
        // which is 8, and flags keep 0x01, F_DetectCellsInversion.
        if ((flags & old.Flag) != 0)
            disabledModels |= 1u << old.Model;
        flags &= ~old.Flag;
    }
}

}
