#include "Module/TableStructureModel.h"
#include "Support/Exceptions.h"
#include <AnalysisParams.h>
#include <Archive.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <TableHypothesesFinderParams.h>
#include <vector>

using namespace Folian;

namespace {

Kst::CPtr<ITableAnalysisParams> loadTableParams(const std::vector<unsigned char>& bytes) {
    const auto params = Kst::CreateObject<ITableAnalysisParams>(u"Folian.TableAnalysisParams");
    Kst::CArchive archive(u"test", bytes.data(), static_cast<int>(bytes.size()));
    params->Serialize(archive);
    EXPECT_TRUE(Support::Catch([&] { archive.ReadSmallValue(); })); // everything was read
    return params;
}

}

TEST(TableAnalysisParams, CopiesAndComparison) {
    const auto params = Kst::CreateObject<ITableAnalysisParams>(u"Folian.TableAnalysisParams");
    EXPECT_EQ(params->GetDisabledModels(), 0u);
    params->SetSingleLine(true);
    params->SetDetectCellsOrientation(true);
    params->SetDisabledModels(0x80000401);
    const auto loaded = Kst::InterfaceCast<ITableAnalysisParams>(Kst::DuplicateObject(params.Ptr()));
    EXPECT_TRUE(params->IsEqual(loaded.Ptr()));
    const Kst::CPtr<ITableAnalysisParams> clone = params->Clone();
    EXPECT_TRUE(params->IsEqual(clone.Ptr()));
    clone->SetSplitOnlyBySeparators(true);
    EXPECT_FALSE(params->IsEqual(clone.Ptr()));
    EXPECT_TRUE(Support::IsInternalError([&] { params->IsEqual(nullptr); }));
}

TEST(TableAnalysisParams, OldArchivesKeepDisabledModelsAmongFlags) {
    const Kst::CPtr<ITableAnalysisParams> params = loadTableParams({3, 1, 0, 0, 0, 0x79, 0, 0, 0});
    EXPECT_EQ(params->GetDisabledModels(),
        1u << TSM_FilledLinesTableModel | 1u << TSM_SingleLineModel | 1u << TSM_DigitBodyModel);
    EXPECT_TRUE(params->GetSingleLine());
    EXPECT_TRUE(params->GetDetectCellsInversion());
    EXPECT_FALSE(params->GetSplitOnlyBySeparators());
    EXPECT_TRUE(loadTableParams({2, 1, 0, 0, 0, 4, 0, 0, 0, 99})->GetSplitOnlyBySeparators());
}

TEST(TableAnalysisParams, ArchivesOfUnknownVersionsAreBad) {
    for (const unsigned char version : {5, 254}) {
        const auto error = Support::Catch<Kst::CCheckException>([&] { loadTableParams({version, 0, 4, 0, 0, 0, 0}); });
        ASSERT_TRUE(error) << int(version);
        EXPECT_EQ(error->GetMessageId(), Kst::ERR_BAD_ARCHIVE.GetId());
    }
}

TEST(TableHypothesesFinderParams, LimitAndClone) {
    const auto params = Kst::CreateObject<ITableHypothesesFinderParams>(u"Folian.TableHypothesesFinderParamsClass");
    EXPECT_EQ(params->GetMinGroupSeparators(), -1);
    params->SetMinGroupSeparators(6);
    params->SetSkipWhiteRects(true);
    const Kst::CPtr<ITableHypothesesFinderParams> clone = params->Clone();
    params->SetMinGroupSeparators(-1);
    EXPECT_EQ(clone->GetMinGroupSeparators(), 6);
    EXPECT_TRUE(clone->GetSkipWhiteRects());
    for (const int count : {0, -2})
        EXPECT_TRUE(Support::IsInternalError([&] { params->SetMinGroupSeparators(count); }));
}
