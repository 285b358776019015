#include "../../../Host/Classification/Src/ModelsLibrary.h"
#include "RegisteredFeatures.h"
#include "Support/Exceptions.h"

#include <Classification.h>
#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

namespace Folian {
namespace {

// A folder with model files.
class CModelsFolder {
public:
    CModelsFolder()
        : path(std::filesystem::path(testing::TempDir()) /
              (testing::UnitTest::GetInstance()->current_test_info()->name() + std::to_string(getpid()))) {
        std::filesystem::remove_all(path);
        std::filesystem::create_directories(path);
    }
    ~CModelsFolder() { std::filesystem::remove_all(path); }

    const std::filesystem::path& GetPath() const { return path; }
    void AddFile(const char* name, const char* text) const { std::ofstream(path / name, std::ios::binary) << text; }

private:
    std::filesystem::path path;
};

CObjectFeatures createFeatures(std::initializer_list<std::pair<const char16_t*, double>> values) {
    CTempObjectFeatures features;
    for (const auto& [name, value] : values)
        features.AddFeatureValue(name, value);
    return features.ToObjectFeatures();
}

double regress(CModelsLibrary& library, const char16_t* name, const CObjectFeatures& features) {
    return Kst::InterfaceCast<IRegressor>(library.FindModel(u"Test", name))->Regress(features);
}

TEST(ModelsLibrary, ReadsEveryKindOfLine) {
    const CModelsFolder folder;
    folder.AddFile("Test.model",
        "# a comment\r\n"
        "model \"Test\" \"One\"   # and another\r\n"
        "model \"Test\" \"Two\"\r\n"
        "kind regressor\r\n"
        "bias 0.5\r\n"
        "2 \"A\"\r\n"
        "  \"B#1\"\r\n"
        "\r\n"
        "10 from 1 to 3 \"A\"\r\n"
        "100 from 3 to 1 \"C\"\r\n"
        "1000 clip 2 \"B#1\"\r\n"
        "model \"Test\" \"Three\"\n"
        "kind regressor");
    CModelsLibrary library(folder.GetPath());
    const CObjectFeatures features = createFeatures({{u"B#1", -3}, {u"A", 2}, {u"C", 0}});
    EXPECT_EQ(regress(library, u"One", features), 0.5 + 4 - 6 + 5 + 100 - 2000);
    EXPECT_EQ(regress(library, u"Two", features), 0.5 + 4 - 6 + 5 + 100 - 2000);
    EXPECT_EQ(regress(library, u"Three", features), 0);
}

TEST(ModelsLibrary, CountsATermAsFarAsItsConditionHolds) {
    const CModelsFolder folder;
    folder.AddFile("Test.model",
        "model \"Test\" \"M\"\n"
        "kind regressor\n"
        "bias 1\n"
        "10 from 0 to 4 \"A\" \"B\" if from 2 to 0 \"C\"\n"
        "100 \"A\" if from 0 to 1 \"D\"");
    CModelsLibrary library(folder.GetPath());
    const struct {
        double C, D, Expected;
    } cases[] = {{0, 0, 1 + 5 + 10}, {1.5, 0, 1 + 1.25 + 2.5}, {2, 0, 1}, {9, 0.5, 1 + 100}, {-9, 7, 1 + 15 + 200},
        {std::nan(""), 0, 1}};
    for (const auto& [c, d, expected] : cases)
        EXPECT_EQ(regress(library, u"M", createFeatures({{u"A", 2}, {u"B", 4}, {u"C", c}, {u"D", d}})), expected);
}

TEST(ModelsLibrary, AddsTheAnswersOfTrees) {
    const CModelsFolder folder;
    folder.AddFile("Test.model",
        "model \"Test\" \"M\"\n"
        "kind regressor\n"
        "tree \"A\" 2\n"
        "    \"B\" 0 10\n"
        "        \"A\" 1 20 30\n"
        "    \"B\" -1 40 50\n"
        "1000 \"A\"\n"
        "tree 100");
    CModelsLibrary library(folder.GetPath());
    const struct {
        double A, B, Expected;
    } cases[] = {{0, 0, 110}, {1, 0.5, 1120}, {2, 0.5, 2130}, {3, -1, 3140}, {3, 0, 3150}, {std::nan(""), 1, 120}};
    for (const auto& [a, b, expected] : cases)
        EXPECT_EQ(regress(library, u"M", createFeatures({{u"B", b}, {u"A", a}})), expected) << a << ' ' << b;
}

TEST(ModelsLibrary, FindsTheFirstOfSeveralFiles) {
    const CModelsFolder folder;
    folder.AddFile("b.model", "model \"Test\" \"M\"\nkind regressor\nbias 2");
    folder.AddFile("B.model", "model \"Test\" \"M\"\nkind regressor\nbias 1");
    folder.AddFile("A.txt", "no model");
    std::filesystem::create_directory(folder.GetPath() / "Old.model");
    folder.AddFile("Monospace.model", "model \"Monospace\" \"Monospace\"\nkind regressor\nbias 3");
    CModelsLibrary library(folder.GetPath());
    EXPECT_EQ(regress(library, u"M", createFeatures({})), 1);
    EXPECT_TRUE(Kst::TryCast<IRegressor>(library.FindModel(u"Monospace", u"Monospace"))) << "replaces the shipped one";
    EXPECT_TRUE(library.FindModel(u"Folian.EmptyPage", u"EmptyPage"));
    EXPECT_TRUE(CModelsLibrary(folder.GetPath() / "Missing").FindModel(u"Monospace", u"Monospace"));
}

TEST(ModelsLibrary, FollowsTheFeaturesRegistry) {
    const CModelsFolder folder;
    folder.AddFile(
        "Test.model", "model \"Test\" \"M\"\nkind regressor\nfeatures \"TestRest\"\n1 \"Named\" \"Unknown\"\nrest 10");
    CModelsLibrary library(folder.GetPath());
    const CObjectFeatures features =
        createFeatures({{u"TestRest.Named", 1}, {u"TestRest.Other", 1}, {u"TestRest.Another", 1}});
    EXPECT_EQ(regress(library, u"M", features), 0);
    const auto isFaulty = [&library](const char16_t* key) {
        Kst::CArray<Kst::CUnicodeString> faults;
        library.GetFaults(faults);
        return std::any_of(faults.begin(), faults.end(), [&](const auto& fault) { return fault.Find(key) >= 0; });
    };
    EXPECT_TRUE(isFaulty(u"TestRest.Named"));
    {
        const Support::CRegisteredFeatures registration(u"TestRest", {u"Other", u"Named", u"Another"});
        EXPECT_EQ(regress(library, u"M", features), 21);
        const Kst::CPtr<IRegressor> regressor = Kst::InterfaceCast<IRegressor>(library.FindModel(u"Test", u"M"));
        const CFeaturesSet& set = regressor->GetDescription().FeaturesSet;
        ASSERT_EQ(set.Size(), 3);
        EXPECT_TRUE(set.GetKey(1) == u"TestRest.Another") << "the rest by ascending keys";
        EXPECT_FALSE(isFaulty(u"TestRest.Named"));
        EXPECT_TRUE(isFaulty(u"TestRest.Unknown"));
    }
    EXPECT_EQ(regress(library, u"M", features), 0);
}

TEST(ModelsLibrary, ReportsFileAndLineOfAFault) {
    const std::pair<const char*, int> cases[] = {
        {"kind regressor", 1}, // of no model
        {"model \"Test\"", 1},
        {"model \"Test\" \"M\"", 1}, // of no kind
        {"\nmodel \"Test\" \"M\"\nkind classifier\nbias 5", 2}, // no targets
        {"model \"Test\" \"M\"\nkind classifier\ntargets \"A\"\nbias 0.5", 1},
        {"model \"Test\" \"M\"\nkind oracle", 2},
        {"model \"Test\" \"M\"\nkind regressor\n1 \"A", 3}, // an open quote
        {"model \"Test\" \"M\"\nkind regressor\n1 A", 3},
        {"model \"Test\" \"M\"\nkind regressor\n\n1", 4},
        {"model \"Test\" \"M\"\nkind regressor\none \"A\"", 3},
        {"model \"Test\" \"M\"\nkind regressor\n1 from 2 to 2 \"A\"", 3},
        {"model \"Test\" \"M\"\nkind regressor\n1 \"A\" if \"B\"", 3},
        {"model \"Test\" \"M\"\nkind regressor\n1 \"A\" if from 0 to 1 \"B\" \"C\"", 3},
        {"model \"Test\" \"M\"\nkind regressor\nrest 1", 3}, // of no group
        {"model \"Test\" \"M\"\nkind regressor\ntree \"A\" 1 2", 3},
        {"model \"Test\" \"M\"\nkind regressor\ntree \"A\" 1 2 3 4", 3},
        {"model \"Test\" \"M\"\nkind regressor\nfeatures \"G\"\ntree \"A\" 1 2 3", 1},
        {"model \"Test\" \"M\"\nkind network\nmethod Magic", 1},
    };
    for (const auto& [text, line] : cases) {
        const CModelsFolder folder;
        folder.AddFile("Bad.model", text);
        CModelsLibrary library(folder.GetPath());
        for (int i = 0; i < 2; i++) {
            const auto error = Support::Catch([&] { library.FindModel(u"Monospace", u"Monospace"); });
            ASSERT_TRUE(error) << text;
            EXPECT_TRUE(error->GetSource() == u"Bad.model");
            EXPECT_EQ(error->GetLine(), line) << text;
        }
    }
}

}
}
