#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ArcAnalyzersFactory.h"
#include "Finders/TextColumns/Analysis/CaptionedObjectArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/EmptyArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/OrArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/TableArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/TextArcAnalyzer.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <map>
#include <memory>
#include <vector>

namespace Folian::TextColumnAnalysis {

namespace {

std::map<TArcAnalyzerType, int> fakeQualities;

// Finds a picture that fills the strip, once.
class CFakeAnalyzer : public CCompetingArcAnalyzer {
public:
    CFakeAnalyzer(TArcAnalyzerType type, const CArcsServices& services) : CCompetingArcAnalyzer(services), type(type) {}

    TArcAnalyzerType GetType() const override { return type; }
    using CCompetingArcAnalyzer::calculateUncoveredObjectsQuality;
    using CCompetingArcAnalyzer::cutOffStrip;

protected:
    void doAnalyze() override {}
    CQuality calculateQuality() const override { return fakeQualities[type]; }
    Kst::CPtr<CArcAnalysisResult> createResult() override {
        setExhausted();
        const Kst::CPtr<CPictureDocumentModelObject> picture = CPictureDocumentModelObject::Create(
            CreateRegion(getStripRect()).Ptr(), getContext().PageObjects.Ptr(), true);
        picture->UpdateRect();
        return new CSingleObjectArcAnalysisResult(picture.Ptr(), fakeQualities[type]);
    }

private:
    const TArcAnalyzerType type;
};

CCompetingArcAnalyzer* createFake(TArcAnalyzerType kind, const CArcsServices& services) {
    return new CFakeAnalyzer(kind, services);
}

// The services of one analysis.
class CServices {
public:
    explicit CServices(const Support::CPageMaker& maker) : context(maker) {}

    CContext& Context() { return context.Context; }

private:
    Support::CAnalysisContext context;
    CApriorQualityCalculator aprioriQualities{context.Context};
    CCutOffIntervalsManager cutOffIntervals;

public:
    CArcsServices Services{context.Context, aprioriQualities, cutOffIntervals, createFake};
};

std::vector<int> getResultQualities(CArcAnalyzerBase& analyzer) {
    std::vector<int> qualities;
    while (analyzer.GetQuality() > CQuality::WorstQuality) {
        if (const Kst::CPtr<CArcAnalysisResult> result = analyzer.GetResult())
            qualities.push_back(result->Quality.GetValue());
    }
    EXPECT_TRUE(analyzer.GetResult() == nullptr);
    return qualities;
}

}

TEST(OrArcAnalyzer, HandsOutWhatMayBeNearlyAsGood) {
    const struct {
        std::map<TArcAnalyzerType, int> Qualities;
        std::vector<int> Results;
    } cases[] = {
        {{}, {}},
        {{{AAT_Text, 600}, {AAT_Table, 601}}, {600, 601}}, // as good as equal
        {{{AAT_Text, 600}, {AAT_Table, 602}}, {602, 600}},
        {{{AAT_Text, 699}, {AAT_Table, 700}, {AAT_Picture, 800}}, {800, 700}},
    };
    CServices services{Support::CPageMaker(200, 200)};
    for (const auto& i : cases) {
        fakeQualities = i.Qualities;
        unsigned kinds = 0;
        for (const auto& [kind, quality] : i.Qualities)
            kinds |= 1u << kind;
        COrArcAnalyzer analyzer(services.Services, kinds);
        analyzer.Analyze(CreateRegion(Kst::CRect(0, 0, 200, 200)).Ptr());
        EXPECT_EQ(getResultQualities(analyzer), i.Results);
    }
}

TEST(CompetingArcAnalyzer, SettlesAStripForTheOthers) {
    CServices services{Support::CPageMaker(200, 200)};
    fakeQualities = {{AAT_Table, 1000}, {AAT_Picture, 1000}};
    const auto analyse = [&services](TArcAnalyzerType type, const Kst::CRect& strip) {
        auto analyzer = std::make_unique<CFakeAnalyzer>(type, services.Services);
        analyzer->Analyze(CreateRegion(strip).Ptr());
        return analyzer;
    };
    analyse(AAT_Table, {0, 0, 200, 100})->cutOffStrip(COM_Equal);
    EXPECT_TRUE(analyse(AAT_Table, {0, 0, 200, 100})->GetResult() != nullptr);
    EXPECT_TRUE(analyse(AAT_Picture, {0, 0, 200, 101})->GetResult() != nullptr);
    const auto picture = analyse(AAT_Picture, {0, 0, 200, 100});
    EXPECT_TRUE(picture->GetResult() == nullptr);
    EXPECT_EQ(picture->GetQuality(), CQuality::WorstQuality);
}

TEST(CompetingArcAnalyzer, LargeWordsBesideAnObjectSpeakAgainstIt) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 600, 1100, 4);
    maker.TextSize = 60;
    const Kst::CRect word = maker.AddLine(100, 200, u"nnnn");
    CServices services(maker);
    CFakeAnalyzer analyzer(AAT_Picture, services.Services);
    analyzer.Analyze(CreateRegion(Kst::CRect(0, 0, 1600, 500)).Ptr());
    const auto rate = [&](int left, int right) {
        return analyzer.calculateUncoveredObjectsQuality({left, 0, right, 500}).GetValue();
    };
    EXPECT_EQ(rate(0, 1600), 1024);
    EXPECT_EQ(rate(word.Right, 1600), 512);
    EXPECT_NEAR(rate((word.Left + word.Right) / 2, 1600), 768, 5);
}

TEST(EmptyArcAnalyzer, SeesWhatCouldBeRead) {
    Support::CPageMaker maker;
    const Kst::CRect line = maker.AddLine(100, 100, u"Some words that can be read");
    maker.AddBlackRect({100, 300, 104, 304});
    maker.AddPicture({100, 400, 500, 800});
    CServices services(maker);
    for (const auto& [strip, isEmpty] : {std::pair(Kst::CRect(0, 0, 1600, line.Top), true),
             {Kst::CRect(0, 200, 1600, 350), true}, {Kst::CRect(0, line.Top, 1600, 200), false}}) {
        CEmptyArcAnalyzer analyzer(services.Services);
        analyzer.Analyze(CreateRegion(strip).Ptr());
        EXPECT_EQ(analyzer.GetQuality(), isEmpty ? CQuality::BestQuality : CQuality::WorstQuality) << strip.Top;
    }
}

TEST(TextArcAnalyzer, SettlesRowsOfPlainText) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 900, 6);
    const Kst::CRect second = maker.AddColumn(100, 600, 900, 6);
    maker.AddHorzRule(100, 1000, 900);
    CServices services(maker);
    const auto read = [&services](const Kst::CRect& strip) {
        CTextArcAnalyzer analyzer(services.Services);
        analyzer.Analyze(CreateRegion(strip).Ptr());
        return analyzer.GetResult();
    };
    EXPECT_TRUE(read({0, 450, 1600, 550}) == nullptr) << "no lines";
    const Kst::CPtr<CArcAnalysisResult> result = read({0, 550, 1600, 1100});
    ASSERT_TRUE(result != nullptr);
    EXPECT_EQ(result->GetRect(), CSRect(second));
    EXPECT_GE(result->Quality, 921);
    EXPECT_FALSE(services.Services.CutOffIntervals.IsCutOff({600, 700}, AAT_Table)) << "a rule may be part of a table";
    EXPECT_TRUE(read({0, 0, 1600, 550}) != nullptr);
    EXPECT_TRUE(services.Services.CutOffIntervals.IsCutOff({100, 300}, AAT_Table));
    EXPECT_TRUE(read({0, 50, 1600, 500}) == nullptr) << "the rows are settled";
}

// Tables have words that belong to no line, such as those of a dark header.
TEST(TableArcAnalyzer, OnlyDropCapitalsSpeakAgainstATable) {
    Support::CPageMaker maker;
    maker.AddLine(100, 100, u"Name");
    maker.AddLine(500, 100, u"Value");
    const auto rate = [&maker](bool isDropCap) {
        CServices services(maker);
        CContextObjects& objects = services.Context().GetObjects();
        CExtractedLines lines = objects.GetInitialLines();
        const Kst::CPtr<CWordFragment> word = lines.Lines.First()->GetFragments().First();
        if (isDropCap) {
            lines.DropCaps.Add(CDropCapDocumentModelObject::Create(services.Context().PageObjects.Ptr()));
            lines.DropCaps.Last()->AddFragment(word.Ptr());
            lines.DropCaps.Last()->Finalize();
        } else {
            lines.Fragments.Add(word);
        }
        objects.SetInitialLines(lines);
        CTableArcAnalyzer analyzer(services.Services);
        const CSRect& rect = word->GetRect();
        analyzer.Analyze(
            CreateRegion(Kst::CRect(0, rect.Top - rect.Height(), 1600, rect.Bottom + 2 * rect.Height())).Ptr());
        return analyzer.GetQuality().GetValue();
    };
    EXPECT_EQ(rate(false), 1024);
    EXPECT_EQ(rate(true), 768) << "a quarter of the rows";
}

// The rules end the table, so the text above them would be one cell, read across both columns.
TEST(TableArcAnalyzer, TakesNoColumnsOfTextIntoATable) {
    const auto isTable = [](int linesCount) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 100, 784, linesCount);
        maker.AddColumn(824, 111, 1500, linesCount);
        for (int i = 0; i <= 7; i++)
            maker.AddHorzRule(290, 710 + 60 * i, 1350);
        for (int i = 0; i < 7; i++) {
            for (int j = 0; j < 5; j++) {
                const char16_t* const text = (i + j) % 3 == 0 ? u"harbour" : j % 2 == 1 ? u"1416" : u"boats";
                maker.AddLine(310 + 212 * j, 750 + 60 * i, text);
            }
        }
        CServices services(maker);
        CTableArcAnalyzer analyzer(services.Services);
        analyzer.Analyze(CreateRegion(Kst::CRect(0, 50, 1600, 1200)).Ptr());
        Kst::CPtr<CArcAnalysisResult> result;
        while (result == nullptr && analyzer.GetQuality() > CQuality::WorstQuality)
            result = analyzer.GetResult();
        return result != nullptr;
    };
    EXPECT_TRUE(isTable(0));
    EXPECT_FALSE(isTable(11));
}

TEST(CaptionedObjectArcAnalyzer, GivesTheCaptionsToTheObject) {
    Support::CPageMaker maker;
    const Kst::CRect above = maker.AddColumn(400, 100, 1000, 2);
    maker.AddPicture({400, 300, 1000, 700});
    const Kst::CRect below = maker.AddColumn(400, 800, 1000, 2);
    CServices services(maker);
    fakeQualities = {{AAT_Picture, 1000}};
    const auto find = [&services](const Kst::CRect& strip) {
        CCaptionedObjectArcAnalyzer analyzer(services.Services);
        analyzer.Analyze(CreateRegion(strip).Ptr());
        std::vector<Kst::CPtr<CArcAnalysisResult>> results;
        while (analyzer.GetQuality() > CQuality::WorstQuality) {
            if (const Kst::CPtr<CArcAnalysisResult> result = analyzer.GetResult())
                results.push_back(result);
        }
        return results;
    };
    services.Context().AllowedKinds = AllArcKinds & ~(1u << AAT_Picture);
    fakeQualities[AAT_KnownChart] = fakeQualities[AAT_UnknownChart] = fakeQualities[AAT_Screenshot] = 0;
    EXPECT_TRUE(find({0, 50, 1600, 750}).empty());

    services.Context().AllowedKinds = AllArcKinds;
    EXPECT_TRUE(find({0, 250, 1600, 750}).empty()) << "no caption";
    EXPECT_TRUE(find({0, above.Top + 5, 1600, 750}).empty()) << "text across the edge";
    for (const auto& [strip, position, caption] :
        {std::tuple(Kst::CRect(0, 50, 1600, 750), 0, above), {Kst::CRect(0, 250, 1600, 1000), 1, below}}) {
        const auto results = find(strip);
        ASSERT_EQ(results.size(), 1);
        EXPECT_GT(results.front()->Quality, 900);
        const auto& picture = Kst::ClassCast<const CPictureDocumentModelObject>(
            &Kst::ClassCast<const CSingleObjectArcAnalysisResult>(results.front()).GetObject());
        ASSERT_TRUE(picture.HasCaption(position) && !picture.HasCaption(1 - position));
        EXPECT_EQ(picture.GetCaption(position).GetRect(), CSRect(caption));
        EXPECT_TRUE(picture.GetRect().IncludesRect(CSRect(caption)));
        EXPECT_EQ(picture.GetPictureRect().Rect, CSRect(400, 300, 1000, 700));
    }
}

}
