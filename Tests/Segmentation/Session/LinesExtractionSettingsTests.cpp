/*
 * Checks which settings each finder of lines gives to the extraction host. A scope registers a
 * recording host under the name of the real one, which still makes the settings objects. The
 * recorder marks these before it hands them out and keeps them in static lists. record runs a
 * finder twice, with the flags off and then on, and turns what it left in the objects into
 * strings; whatever still follows the marks counts as not set. The lists serve one run at a time
 * and are emptied after each.
 */
#include "Finders/Charts/ChartsExtractor.h"
#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Finders/Shadows/ShadowTools.h"
#include "Finders/Tables/Hypotheses/TableHypothesesInputs.h"
#include "Finders/Tables/TableCellLinesExtractor.h"
#include "Models/Text/TextOnlyDocumentModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <iterator>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <RegionTools.h>
#include <set>
#include <string>
#include <UnicodeStr.h>
#include <vector>

// Our host ignores most settings of the extraction of lines. Here stands one that keeps what it is given.

namespace Folian {

namespace {

constexpr char16_t ExtractionName[] = u"Folian.ObjectsExtraction";
// Marks a ratio that nobody has set. A caller that sets 99 itself could not be told from one that
// sets nothing.
const Kst::rational UntouchedRatio = 99;

// Hands out settings that its callers have not touched yet, and makes lines as the real one does.
class CRecordingExtraction : public IObjectsExtraction {
public:
    // Static, because the factory makes the recorders and the test never holds one. They can work
    // only while Real is set.
    static inline Kst::CPtr<IObjectsExtraction> Real;
    static inline bool AreFlagsOn; // as it makes them
    static inline std::vector<Kst::CPtr<ILinesExtractionParams>> Params;
    static inline std::vector<Kst::CPtr<IObjectsExtractionOptions>> Options;

    Kst::CPtr<IObjectsExtractionSession> CreateSession(Scrivo::IPageInfo* pageInfo) override {
        return Real->CreateSession(pageInfo);
    }
    Kst::CPtr<ILinesExtractionParams> CreateParameters(TLanguageKind languageKind) override {
        // The list and the caller share one object, so what the caller sets later can be read here
        // after the run.
        Params.push_back(Real->CreateParameters(languageKind));
        Params.back()->SetRatioA(UntouchedRatio);
        Params.back()->SetRatioB(UntouchedRatio);
        Params.back()->SetRatioC(UntouchedRatio);
        setFlags(*Params.back());
        return Params.back();
    }
    Kst::CPtr<IObjectsExtractionOptions> CreateOptions() override {
        Options.push_back(Real->CreateOptions());
        setFlags(*Options.back());
        return Options.back();
    }
    Kst::CPtr<IWhiteSeparatorsParams> CreateWhiteSeparatorsParams() override {
        return Real->CreateWhiteSeparatorsParams();
    }

private:
    // Both kinds of settings have the same five flags, so one template marks them both.
    template <class T> static void setFlags(T& settings) {
        settings.SetFlagA(AreFlagsOn);
        settings.SetFlagB(AreFlagsOn);
        settings.SetFlagC(AreFlagsOn);
        settings.SetFlagD(AreFlagsOn);
        settings.SetFlagE(AreFlagsOn);
    }
};

// Puts the recording host into the place of the real one.
class CRecordingScope {
public:
    // The order counts: the creating function is fetched and the real host is made while its
    // registration still stands. Only then is that registration removed, under the type of the
    // object just made.
    CRecordingScope() : create(Kst::GetCreateObjectFunction(ExtractionName)) {
        CRecordingExtraction::Real = Kst::CreateObject<IObjectsExtraction>(ExtractionName);
        Kst::UnregisterCreateObjectFunction(getRealType());
        Kst::RegisterCreateObjectFunction(
            []() -> Kst::CPtr<Kst::IObject> { return static_cast<Kst::IObject*>(new CRecordingExtraction); },
            typeid(CRecordingExtraction), ExtractionName);
    }
    ~CRecordingScope() {
        Kst::UnregisterCreateObjectFunction(typeid(CRecordingExtraction));
        // getRealType looks into Real, so Real may be let go only after this line.
        Kst::RegisterCreateObjectFunction(create, getRealType(), ExtractionName);
        CRecordingExtraction::Real = nullptr;
    }

private:
    const Kst::TCreateObjectFunction create;

    static const std::type_info& getRealType() {
        const IObjectsExtraction& real = *CRecordingExtraction::Real;
        // For a reference to a polymorphic object typeid gives the type of the object itself, not
        // that of the interface.
        return typeid(real);
    }
};

template <class T> std::string getFlags(const T& settings) {
    std::string flags;
    for (const bool flag :
        {settings.GetFlagA(), settings.GetFlagB(), settings.GetFlagC(), settings.GetFlagD(), settings.GetFlagE()})
        flags += flag ? '+' : '-';
    return flags;
}

std::string getRatio(const Kst::rational& ratio) {
    return ratio == UntouchedRatio ? "."
                                   : std::to_string(ratio.Numerator()) + "/" + std::to_string(ratio.Denominator());
}

// "3/4 . . +-..." has the ratios and the flags that are switched on and off. Dots were left as the host made them.
std::vector<std::string> record(const Support::CPageMaker& maker, void (*buildLines)(Scrivo::IPageObjects&)) {
    // Indexed by areFlagsOn: 0 holds the run with the flags off, 1 the one with the flags on.
    std::vector<std::string> settings[2];
    for (const bool areFlagsOn : {false, true}) {
        CRecordingExtraction::AreFlagsOn = areFlagsOn;
        {
            const CAnalysisCachesScope caches;
            buildLines(*maker.Build());
        }
        // All the parameters come before all the options, whatever the order in which the finder
        // asked for them. The expected lists below follow this.
        for (const Kst::CPtr<ILinesExtractionParams>& params : CRecordingExtraction::Params)
            settings[areFlagsOn].push_back(getRatio(params->GetRatioA()) + " " + getRatio(params->GetRatioB()) + " " +
                getRatio(params->GetRatioC()) + " " + getFlags(*params));
        for (const Kst::CPtr<IObjectsExtractionOptions>& options : CRecordingExtraction::Options)
            settings[areFlagsOn].push_back(getFlags(*options));
        // Without this the second run would also count the objects of the first.
        CRecordingExtraction::Params.clear();
        CRecordingExtraction::Options.clear();
    }
    EXPECT_EQ(settings[0].size(), settings[1].size());
    // A failed expectation does not stop the function, so the shorter list sets the bound.
    for (std::size_t i = 0; i < std::min(settings[0].size(), settings[1].size()); i++) {
        // A flag that the caller sets reads the same in both runs; one that it leaves alone
        // follows the host and becomes a dot. If only the last flag is switched on, the runs give
        // ----+ and +++++, and the result is ....+
        std::ranges::transform(settings[0][i], settings[1][i], settings[0][i].begin(),
            [](char first, char second) { return first == second ? first : '.'; });
    }
    return settings[0];
}

const CSRect PageRect(0, 0, 1600, 1200);

void buildTableLines(Scrivo::IPageObjects& page) {
    CLinesBuilderForTableAnalysis(CreateRegion(PageRect).Ptr(), &page).BuildLines();
}

void buildKeyValueLines(Scrivo::IPageObjects& page) {
    CLinesBuilderForTableAnalysis builder(CreateRegion(PageRect).Ptr(), &page);
    // The fifth flag shows the effect of this call: + in the table case, - in the case of keys and
    // values.
    builder.SetExtractionOption(false);
    builder.BuildLines();
}

void buildCellLines(Scrivo::IPageObjects& page) {
    CTableCellLinesExtractor(page.GetExtractedObjects(), page.GetPageInfo(), 20, false).GetCellLines(PageRect);
}

void findTableHypotheses(Scrivo::IPageObjects& page) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(PageRect);
    CTableHypothesesInputs(*area, page).ExtractLines();
}

void findCharts(Scrivo::IPageObjects& page) {
    Kst::CArray<Kst::CPtr<CChartDocumentModelObject>> charts;
    CChartsExtractor(CreateRegion(PageRect).Ptr(), &page, page.GetPageInfo(), nullptr, false).Extract(charts);
}

void buildScreenLines(Scrivo::IPageObjects& page) {
    CScreenshotsArea(CreateRegion(PageRect).Ptr(), &page, 20).GetLines();
}

void buildShadowLines(Scrivo::IPageObjects& page) {
    BuildShadowLines({}, {}, *page.GetExtractedObjects(), *page.GetPageInfo(), {});
}

void readTextOnly(Scrivo::IPageObjects& page) {
    const Kst::CPtr<CDocumentModelGenerator> generator = new CTextOnlyDocumentModelGenerator(false);
    generator->EnsurePrepared(Support::MakeContext(&page));
    // The instance itself is thrown away; only the settings recorded on the way to it count.
    generator->GetNextInstance(0);
}

}

TEST(LinesExtractionSettings, ReachTheHost) {
    const struct {
        const char* Name;
        void (*BuildLines)(Scrivo::IPageObjects&);
        int InfoKind;
        int LanguageKind;
        std::vector<std::string> Settings;
    } cases[] = {
        {"table", buildTableLines, 0, 0, {"3/4 3/5 2/1 ....+"}},
        {"digital table", buildTableLines, 2, 0, {"1/2 3/5 2/1 ....+"}},
        {"keys and values", buildKeyValueLines, 0, 0, {"3/4 3/5 2/1 ....-"}},
        {"cell", buildCellLines, 0, 0, {". . . ..+.."}},
        {"Chinese cell", buildCellLines, 0, LGK_Chinese, {"3/2 . . ..+.."}},
        {"table hypotheses", findTableHypotheses, 0, 0, {"3/2 . . .....", "-+++."}},
        {"digital table hypotheses", findTableHypotheses, 2, 0, {"3/4 . . ++...", "-+++."}},
        {"charts", findCharts, 0, 0, {"1/1 . . .....", "+++-."}},
        {"digital charts", findCharts, 2, 0, {"1/1 . . ....."}},
        {"screenshots", buildScreenLines, 0, 0, {"3/4 3/5 2/1 ....-"}},
        {"shadows", buildShadowLines, 0, 0, {"2/1 2/5 . --..."}},
        {"Chinese shadows", buildShadowLines, 0, LGK_Chinese, {"7/8 1/1 . +-...", "+++.."}},
        {"text only", readTextOnly, 0, 0, {"7/4 137/200 2/1 .-+-+"}},
    };
    // Lives through all the cases, and its destructor puts the real host back afterwards.
    const CRecordingScope scope;
    for (const auto& data : cases) {
        Support::CPageMaker maker;
        maker.AddLine(100, 200, u"one two three");
        maker.Options.InfoKind = data.InfoKind;
        maker.Description.LanguageKind = data.LanguageKind;
        EXPECT_EQ(record(maker, data.BuildLines), data.Settings) << data.Name;
    }
}

}
