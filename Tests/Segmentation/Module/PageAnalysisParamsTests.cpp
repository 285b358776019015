#include "Module/PageAnalysisParams.h"
#include "Support/Exceptions.h"
#include <Archive.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <vector>

using namespace Folian;

namespace {

using CBytes = std::vector<unsigned char>;

CBytes store(IPageAnalysisParams& params) {
    Kst::CArchive archive(u"test");
    params.Serialize(archive);
    return CBytes(archive.GetData().begin(), archive.GetData().end());
}

std::unique_ptr<Kst::CCheckException> load(const CBytes& bytes, IPageAnalysisParams& params) {
    Kst::CArchive archive(u"test", bytes.data(), static_cast<int>(bytes.size()));
    return Support::Catch<Kst::CCheckException>([&] { params.Serialize(archive); });
}

CBytes join(const std::vector<CBytes>& parts) {
    CBytes result;
    for (const CBytes& part : parts)
        result.insert(result.end(), part.begin(), part.end());
    return result;
}

const CBytes noBits = {0, 0, 0, 0};
const CBytes noSize = {0, 0, 0, 0, 0, 0, 0, 0};
CBytes bits(unsigned char low, unsigned char next = 0, unsigned char third = 0) {
    return {1, 0, 0, 0, low, next, third, 0};
}

}

TEST(PageAnalysisParams, ArchiveOfNewObject) {
    const auto params = Kst::CreateObject<IPageAnalysisParams>(u"Folian.PageAnalysisParams");
    EXPECT_EQ(store(*params), join({{5}, noBits, bits(4), {0}, noSize, {0, 0, 1}}));
}

TEST(PageAnalysisParams, ArchiveKeepsEverything) {
    const Kst::CPtr<IPageAnalysisParams> params = new CPageAnalysisParams;
    params->SetProhibitTableDetection(true);
    params->SetProhibitCheckmarkDetection(true);
    params->SetProhibitTwoPagesModel(false);
    params->SetReservedModelFlag(true);
    params->SetMixedDirectionTextMode(MDTM_CJKHorizontal);
    params->SetPageSize({2480, 3508});
    params->SetAnalysisMode(AM_NewTextExtraction);
    params->SetSpeedQualityMode(SQM_Accurate);
    params->SetAdditionalThreads(300);
    const CBytes bytes = store(*params);
    const Kst::CPtr<IPageAnalysisParams> copy = new CPageAnalysisParams;
    EXPECT_EQ(load(bytes, *copy), nullptr);
    EXPECT_EQ(store(*copy), bytes);
    EXPECT_TRUE(copy->GetProhibitCheckmarkDetection());
    EXPECT_EQ(copy->GetAdditionalThreads(), 300);
    EXPECT_EQ(store(*params->Clone()), bytes);
}

TEST(PageAnalysisParams, OldArchives) {
    const struct {
        CBytes Bytes;
        int AnalysisMode;
        int SpeedQualityMode;
    } cases[] = {
        {join({{0}, noBits, bits(0x01)}), AM_TextExtraction, SQM_Accurate},
        {join({{0}, noBits, bits(0x11)}), AM_Default, SQM_Fast},
        {join({{1}, noBits, bits(0x31), {1}}), AM_TextExtraction, SQM_Fast},
        {join({{2}, noBits, noBits, {0}, noSize}), AM_Default, SQM_Accurate},
        {join({{3}, noBits, noBits, {0}, noSize, {1}}), AM_Default, SQM_Accurate},
        {join({{3}, noBits, noBits, {0}, noSize, {2}}), AM_Default, SQM_Fast},
        {join({{3}, noBits, bits(0x01), {0}, noSize, {4}}), AM_Default, SQM_Accurate},
        {join({{4}, noBits, noBits, {0}, noSize, {5, 0}}), AM_NewTextExtraction, SQM_Fast},
        {join({{4}, {2, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0}, noBits, {0}, noSize, {3, 1}}), AM_TextExtraction,
            SQM_Accurate},
    };
    for (const auto& item : cases) {
        const Kst::CPtr<IPageAnalysisParams> params = new CPageAnalysisParams;
        params->SetSpeedQualityMode(SQM_Accurate); // stays where the archive has none
        params->SetAdditionalThreads(7);
        const int index = static_cast<int>(&item - cases);
        EXPECT_EQ(load(item.Bytes, *params), nullptr) << index;
        EXPECT_EQ(params->GetAnalysisMode(), item.AnalysisMode) << index;
        EXPECT_EQ(params->GetSpeedQualityMode(), item.SpeedQualityMode) << index;
        EXPECT_EQ(params->GetAdditionalThreads(), 7) << index;
    }
}

TEST(PageAnalysisParams, DamagedArchives) {
    const CBytes huge = {0xFF, 0xFF, 0xFF, 0x7F, 0, 0, 0, 0};
    const CBytes minusOne = {0xFF, 0xFF, 0xFF, 0xFF, 0xFF};
    const CBytes cases[] = {
        {},
        join({minusOne}),
        join({{5}, {0xFF, 0xFF, 0xFF, 0xFF}}),
        join({{5}, huge, noBits, {0}, noSize, {0, 0, 1}}),
        join({{5}, bits(0, 0, 1), noBits, {0}, noSize, {0, 0, 1}}),
        join({{5}, noBits, bits(0, 1), {0}, noSize, {0, 0, 1}}),
        join({{5}, {2, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}, noBits, {0}, noSize, {0, 0, 1}}),
        join({{5}, noBits, noBits, {4}, noSize, {0, 0, 1}}),
        join({{5}, noBits, noBits, {0}, {0, 0, 0, 0x80, 0, 0, 0, 0}, {0, 0, 1}}),
        join({{5}, noBits, noBits, {0}, noSize, {6, 0, 1}}),
        join({{5}, noBits, noBits, {0}, noSize, {0, 2, 1}}),
        join({{5}, noBits, noBits, {0}, noSize, {0, 0}, minusOne}),
        join({{5}, noBits, noBits, {0}, noSize, {0, 0}}),
    };
    for (const CBytes& bytes : cases) {
        const Kst::CPtr<IPageAnalysisParams> params = new CPageAnalysisParams;
        const auto error = load(bytes, *params);
        ASSERT_NE(error, nullptr) << &bytes - cases;
        EXPECT_EQ(error->GetMessageId(), Kst::ERR_BAD_ARCHIVE.GetId());
    }
}

TEST(PageAnalysisParams, WhatCannotBeLoadedIsNotStored) {
    void (*const changes[])(IPageAnalysisParams&) = {
        [](IPageAnalysisParams& params) { params.SetMixedDirectionTextMode(MDTM_Unknown); },
        [](IPageAnalysisParams& params) {
            params.SetPageSize({-1, 0});
        },
        [](IPageAnalysisParams& params) { params.SetSpeedQualityMode(-1); },
        [](IPageAnalysisParams& params) { params.SetAdditionalThreads(-1); },
    };
    for (const auto change : changes) {
        const Kst::CPtr<IPageAnalysisParams> params = new CPageAnalysisParams;
        change(*params);
        EXPECT_TRUE(Support::IsInternalError([&] { store(*params); }));
    }
}

TEST(PageAnalysisParams, AnalysisModes) {
    const Kst::CPtr<IPageAnalysisParams> params = new CPageAnalysisParams;
    params->SetAnalysisMode(4);
    EXPECT_EQ(params->GetAnalysisMode(), AM_Default);
    EXPECT_EQ(params->GetSpeedQualityMode(), SQM_Accurate);
    for (const int mode : {-1, 1, 6})
        EXPECT_TRUE(Support::IsInternalError([&] { params->SetAnalysisMode(mode); }));
    EXPECT_TRUE(Support::IsInternalError([&] { params->SetSpeedQualityMode(2); }));
}

TEST(PageAnalysisParams, EqualityLeavesModesOut) {
    const Kst::CPtr<IPageAnalysisParams> params = new CPageAnalysisParams;
    const Kst::CPtr<IPageAnalysisParams> other = params->Clone();
    other->SetAnalysisMode(AM_TextExtraction);
    other->SetAdditionalThreads(5);
    EXPECT_TRUE(params->IsEqual(other.Ptr()));
    other->SetPageSize({1, 0});
    EXPECT_FALSE(params->IsEqual(other.Ptr()));
    EXPECT_FALSE(params->IsEqual(nullptr));
}
