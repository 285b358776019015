#include "RegisteredFeatures.h"
#include "Support/Exceptions.h"

#include <Classification.h>
#include <gtest/gtest.h>
#include <MemoryManagers.h>
#include <ObjectFactory.h>

namespace Folian {
namespace {

struct CBox {
    int Width;
    int Height;
};

double getElongation(const CBox& box) {
    return static_cast<double>(box.Width) / box.Height;
}
char getVerdict(const CBox& box) {
    return static_cast<char>(box.Height - box.Width);
}

CFeaturesSet createSet(std::initializer_list<const char16_t*> names) {
    CFeaturesSet set;
    for (const char16_t* name : names)
        set.Add(name);
    return set;
}

TEST(FeatureInfo, IsRegisteredAndCalculatedWhileItLives) {
    {
        const CFeatureInfo elongation(u"TestBox", u"Elongation", u"Width to height", CFeatureInfo::VT_Double,
            new CFeatureInfo::CCalculateFunction<double, CBox>(&getElongation));
        const CFeatureInfo verdict(u"TestBox", u"Verdict", u"", CFeatureInfo::VT_SignedByte,
            new CFeatureInfo::CCalculateFunction<char, CBox>(&getVerdict));
        const CFeaturesSet set = createSet({u"TestBox.Verdict", u"TestBox.Elongation"});
        EXPECT_EQ(&set.GetFeatureInfo(1), &elongation);
        EXPECT_TRUE(elongation.GetKey() == u"TestBox.Elongation" && elongation.GetGroup() == u"TestBox");
        const CBox box{30, 20};
        EXPECT_EQ(set.GetFeatureInfo(1).Calculate<double>(box), 1.5);
        EXPECT_EQ(set.GetFeatureInfo(0).Calculate<char>(box), -10);
        EXPECT_TRUE(Support::IsInternalError([&] { elongation.Calculate<char>(box); }));
        EXPECT_TRUE(Support::IsInternalError([&] { elongation.Calculate<double>(30); }));
    }
    EXPECT_FALSE(CFeatureInfo::GetMap().Has(u"TestBox.Elongation"));
}

TEST(FeatureInfo, RegistryOutlivesThePrivateHeapOfACall) {
    Kst::CHeapManager heap;
    heap.Create(0);
    const Kst::CMemoryManagerSwitcher switcher(&heap);
    const int blockCount = heap.GetBlockCount();
    const CFeatureInfo info(u"TestHeap", u"A", u"", CFeatureInfo::VT_Double, nullptr);
    EXPECT_EQ(heap.GetBlockCount(), blockCount);
}

TEST(FeaturesSet, KeepsTheOrderOfItsNames) {
    CFeaturesSet set = createSet({u"RowsCount", u"Area", u"Quality"});
    const CFeaturesSet copy = set;
    set.Add(u"Width");
    EXPECT_EQ(set.Size(), 4);
    EXPECT_EQ(copy.Size(), 3);
    EXPECT_TRUE(copy.GetKey(1) == u"Area");
    EXPECT_EQ(set.Find(u"Quality"), 2);
    EXPECT_EQ(set.Find(u"quality"), -1);
    EXPECT_FALSE(copy == set);
    EXPECT_TRUE(copy == createSet({u"RowsCount", u"Area", u"Quality"}));
    EXPECT_FALSE(copy == createSet({u"Area", u"RowsCount", u"Quality"}));
    EXPECT_TRUE(Support::IsInternalError([&] { set.Add(u"Area"); }));
    EXPECT_TRUE(Support::IsInternalError([&] { set.GetFeatureInfo(0); })) << "a free name";
    EXPECT_TRUE(Support::IsInternalError([&] { set.GetKey(4); }));
}

TEST(ObjectFeatures, HoldValuesInTheOrderOfTheSet) {
    const auto values = Kst::CreateObject<ISimpleFeaturesValues<char>>(u"Folian.CharSimpleFeaturesValues");
    EXPECT_EQ(values->Size(), 0);
    values->SetSize(2);
    values->GetBuffer()[1] = -100;
    EXPECT_TRUE(Support::IsInternalError([&] { CObjectFeatures(values, createSet({u"A"})); }));

    const CObjectFeatures subset = CObjectFeatures(values, createSet({u"A", u"B"})).GetSubset(createSet({u"C", u"B"}));
    ASSERT_EQ(subset.GetValues()->Size(), 2);
    EXPECT_EQ(subset.GetValues()->GetAsDouble(0), 0) << "never computed";
    EXPECT_EQ(subset.GetValues()->GetAsDouble(1), -100);

    values->SetSize(2);
    EXPECT_EQ(values->GetAsDouble(1), 0) << "every new size starts with zeros";
}

TEST(ObjectFeatures, AreCollectedByName) {
    CTempObjectFeatures features;
    features.AddFeatureValue(u"RowsCount", 6);
    features.AddFeatureValue(u"Area", 0.25);
    EXPECT_TRUE(Support::IsInternalError([&] { features.AddFeatureValue(u"RowsCount", 7); }));
    const CObjectFeatures result = features.ToObjectFeatures();
    EXPECT_EQ(result.GetFeaturesSet().Find(u"Area"), 1);
    EXPECT_EQ(result.GetValues()->GetAsDouble(0), 6);
    EXPECT_EQ(result.GetValues()->GetAsDouble(1), 0.25);
}

TEST(ClassificationTargets, AreFoundInAnyCase) {
    const CClassificationTargets targets({u"true", u"false"});
    EXPECT_EQ(targets.Find(u"TRUE"), 0);
    EXPECT_EQ(targets.Find(u"False"), 1);
    EXPECT_EQ(targets.Find(u"maybe"), -1);
    EXPECT_TRUE(targets.IsBinaryTargetCase());
}

}
}
