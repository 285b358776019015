#include "Models/Columns/MultyColumnDocumentModelGenerator.h"

#include "Models/Columns/MultyColumn/BoundedColumns.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr CQuality GoodQuality = 716;

const CModelGeneratorMaker maker(DM_MultyColumnModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CMultyColumnDocumentModelGenerator; });

}

CMultyColumnDocumentModelGenerator::CMultyColumnDocumentModelGenerator() = default;
CMultyColumnDocumentModelGenerator::~CMultyColumnDocumentModelGenerator() = default;

bool CMultyColumnDocumentModelGenerator::IsEqual(const CDocumentModelGenerator& other) const {
    const auto* const generator = dynamic_cast<const CMultyColumnDocumentModelGenerator*>(&other);
    if (generator == nullptr || !HasEqualContext(other))
        return false;
    const Kst::CPtr<Image::IRegion>& textRegion = search->Area.TextRegion;
    const Kst::CPtr<Image::IRegion>& otherTextRegion = generator->search->Area.TextRegion;
    return textRegion != nullptr && otherTextRegion != nullptr && textRegion->Equals(*otherTextRegion);
}

void CMultyColumnDocumentModelGenerator::DoPrepare() {
    search = Kst::CPtrOwner(new CColumnsSearch(GetContext()));
    if (!search->Area.Prepare()) {
        SetStopped();
        return;
    }
    boundedColumnsReader = Kst::CPtrOwner(new CBoundedColumnsReader(*search));
    columnsCount = MinColumnsCount;
}

CQuality CMultyColumnDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    const bool isExhausted = stage > S_EvenColumns && columnsCount > MaxColumnsCount;
    return isExhausted ? CQuality::WorstQuality : CQuality::BestQuality;
}

template <class TRead>
Kst::CPtr<CDocumentModelInstance> CMultyColumnDocumentModelGenerator::readNextCount(
    unsigned& counts, const TRead& read) {
    while (columnsCount <= MaxColumnsCount) {
        const int count = columnsCount++;
        if ((counts >> count & 1) == 0)
            continue;
        counts &= ~(1u << count);
        if (const Kst::CPtr<CMultyColumnDocumentModelInstance> instance = read(count))
            return instance.Ptr();
    }
    return nullptr;
}

Kst::CPtr<CDocumentModelInstance> CMultyColumnDocumentModelGenerator::DoGenerateNextInstance() {
    const auto rememberQuality = [this](const Kst::CPtr<CDocumentModelInstance>& instance) {
        isGoodInstanceFound |= instance->GetRawQuality() >= GoodQuality;
        return instance;
    };
    if (stage == S_ColumnCounts) {
        search->Area.FindColumnCounts();
        search->CountsForBounds = search->Area.ColumnCounts;
        stage = S_EvenColumns;
    }
    if (stage == S_EvenColumns) {
        const Kst::CPtr<CDocumentModelInstance> instance =
            readNextCount(search->Area.ColumnCounts, [this](int count) { return ReadEvenColumns(*search, count); });
        if (instance != nullptr)
            return rememberQuality(instance);
        stage = S_TracedColumns;
        columnsCount = MinColumnsCount;
    }
    if (stage == S_TracedColumns && !isGoodInstanceFound) {
        stage = S_BoundedColumns;
        if (const Kst::CPtr<CMultyColumnDocumentModelInstance> instance = ReadTracedColumns(*search))
            return rememberQuality(instance.Ptr());
    }
    if (isGoodInstanceFound || HasPhraseSpaces(GetContext().GetPageObjects()->GetPageInfo()->GetLanguageKind())) {
        SetStopped();
        return nullptr;
    }
    return readNextCount(search->CountsForBounds, [this](int count) { return boundedColumnsReader->Read(count); });
}

}
