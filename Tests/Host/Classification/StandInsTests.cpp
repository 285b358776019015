/*
 * Asks the shared manager for models by group and name, feeds them small made-up sets of features
 * and checks how they judge. Classifier qualities run from 0 to 1024, and for a pair 512 means
 * that neither side is better. The document ranking is a penalty, where the lowest wins, while the
 * table estimator gives more to a better table. Most checks compare two scores or a score with a
 * bound, so the models can be tuned as long as the order holds. Where a test registers features,
 * it does so before it gets the classifier and keeps them to its end.
 */
#include "../../../Host/Classification/Src/StandIns.h"
#include "RegisteredFeatures.h"
#include "Support/Exceptions.h"

#include <Classification.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <UnicodeStr.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <utility>
#include <vector>

namespace Folian {
namespace {

// A feature without its group. Value is a double, so a variable int inside braces would be a
// narrowing error; the tests multiply such values by 1.0.
struct CNamedValue {
    const char16_t* Name;
    double Value;
};

// The prefix is put before each name as it is, so it has to bring its own dot. The regressors'
// features have no group and take an empty prefix. What is not listed is left out of the set, not
// added as 0.
CObjectFeatures createFeatures(const Kst::CUnicodeString& prefix, const std::vector<CNamedValue>& values) {
    CTempObjectFeatures features;
    for (const CNamedValue& value : values)
        features.AddFeatureValue(prefix + value.Name, value.Value);
    return features.ToObjectFeatures();
}

CClassifiersManager& manager() {
    return CClassifiersManager::GetObject();
}

// All features of the tests below, where nobody else registers them.
struct CStandInsFeatures {
    // Members live as long as the struct, so a test that holds one as a local variable has these
    // features until it ends.
    Support::CRegisteredFeatures Lines{
        u"TextBlockBuilderFeatures", {u"ScoreByKernelVertDistance", u"ScoreByHorzDistance"}};
    Support::CRegisteredFeatures Edges{u"MCDivisionGraphEdge", {u"ScoreByMinQuality", u"ScoreByHorzDistance"}};
    Support::CRegisteredFeatures Cuts{u"TextColumnSplitPoint", {u"RelativeEffectiveThickness"}};
    Support::CRegisteredFeatures Tables{u"TableStructuresPair", {u"DiffByVertSplits_Votes", u"DiffByEmptyRow"}};
};

TEST(StandIns, ClassifiersJudgeByTheirRules) {
    const CStandInsFeatures registration;
    // Each case gives only the features that matter to it, and a model has to cope with the rest
    // being absent; two cases give none at all. The last two are the same pair of tables seen from
    // either side: the signs are turned, and 578 + 446 is 1024.
    const struct {
        const char16_t* Group;
        const char16_t* Name;
        const char16_t* FeaturesGroup;
        std::vector<CNamedValue> Features;
        const char16_t* Target;
        // An exact value, unlike the bounds in the tests below, so a change to a model's rules or
        // weights can show here first.
        int Quality;
    } cases[] = {
        {u"TextBlockBuilder", u"TextBlockBuilder.LineSeparationClassifier", u"TextBlockBuilderFeatures", {},
            u"NotDivisible", 1000},
        {u"TextBlockBuilder", u"TextBlockBuilder.LineSeparationClassifier", u"TextBlockBuilderFeatures",
            {{u"ScoreByKernelVertDistance", 0.25}}, u"NotDivisible", 830},
        {u"TextBlockBuilder", u"TextBlockBuilder.LineSeparationClassifier.TextExtraction.Accurate",
            u"TextBlockBuilderFeatures", {{u"ScoreByHorzDistance", 0.25}}, u"NotDivisible", 890},
        {u"MultyColumn", u"MC.DivisionGraphEdgeClassifier", u"MCDivisionGraphEdge", {{u"ScoreByMinQuality", 1}},
            u"NotDivisible", 900},
        {u"MultyColumn", u"MC.DivisionGraphEdgeClassifier", u"MCDivisionGraphEdge",
            {{u"ScoreByHorzDistance", 0.75}, {u"ScoreByMinQuality", 1}}, u"NotDivisible", 200},
        {u"Folian.TextColumnAnalysis", u"TextColumnAnalysis.SplitPoint", u"TextColumnSplitPoint",
            {{u"RelativeEffectiveThickness", 2.6}}, u"Positive", 555},
        {u"Folian.EmptyPage", u"EmptyPage", u"EmptyPageFeatures", {}, u"Empty", 1024},
        {u"Folian.Tables", u"Tables.TableStructuresPairs", u"TableStructuresPair",
            {{u"DiffByVertSplits_Votes", 30}, {u"DiffByEmptyRow", -10}}, u"FirstBetter", 578},
        {u"Folian.Tables", u"Tables.TableStructuresPairs", u"TableStructuresPair",
            {{u"DiffByVertSplits_Votes", -30}, {u"DiffByEmptyRow", 10}}, u"FirstBetter", 446},
    };
    for (const auto& item : cases) {
        const Kst::CPtr<IClassifier> classifier = manager().GetClassifier(item.Group, item.Name);
        ASSERT_TRUE(classifier);
        // The group of the features is not the group of the model, so each case names both.
        const CObjectFeatures features = createFeatures(Kst::CUnicodeString(item.FeaturesGroup) + u".", item.Features);
        // Targets are looked up by name, as their order is a matter of the model.
        const int target = classifier->GetTargetIndexAssociatedWith(item.Target);
        EXPECT_EQ(classifier->GetTargetQuality(features, target).GetValue(), item.Quality)
            << Kst::CUtfConverter::ToUtf8(item.Name);
        // The classifier's own set gives the same as the caller's.
        const CFeaturesSet& ownSet = classifier->GetDescription().FeaturesSet;
        // Cutting the set down to the features that the model declares must change nothing. A
        // difference would mean that the model reads a feature it does not declare.
        EXPECT_EQ(classifier->GetTargetQuality(features.GetSubset(ownSet), target).GetValue(), item.Quality);
    }
}

TEST(StandIns, RegressorsScore) {
    const Kst::CPtr<IRegressor> ranking = manager().GetRegressor(u"Ranking", u"DocumentModelInstancesScoring");
    // Quality lowers the score and a penalty raises it: -0.75 + 50 / 100 is -0.25. The tolerance
    // is for rounding.
    EXPECT_NEAR(
        ranking->Regress(createFeatures({}, {{u"Quality", 0.75}, {u"ByTextColumnsPenalty", 50}})), -0.25, 1e-12);
    // 0.0 / 0.0 is NaN, which compares false with everything. Let through, it would make the
    // choice of the lowest score depend on the order of the candidates.
    EXPECT_EQ(ranking->Regress(createFeatures({}, {{u"Quality", 0.0 / 0.0}})), 0) << "no number counts 0";
}

// Five columns of figures, and a column of lines that someone may take for rows.
TEST(StandIns, BelieveATableOfFigures) {
    // A number in brackets is part of the feature's name, one bin of a histogram. The bins hold
    // shares: 0.67 and 0.33 of the cells' elongations add up to 1.
    const Kst::CPtr<IRegressor> tables = manager().GetRegressor(u"Folian.Tables", u"QualityEstimator");
    // The values have to fit each other as those of a real table do. Here 6 rows of 5 columns make
    // 30 cells: 24 have a right neighbour (0.8), 25 have one above (0.83), and 23 text gaps over 6
    // rows are 3.83 per line. Change them together.
    const double figures = tables->Regress(createFeatures({},
        {{u"CellsCountQuality", 1}, {u"CellsElongationHisto[5]", 0.67}, {u"CellsElongationHisto[6]", 0.33},
            {u"CellsGeometryQuality", 1}, {u"CellsWidthsHisto[3]", 1}, {u"CellsWordSpaceQuality", 1},
            {u"CellsWordSpacesHisto[0]", 0.83}, {u"CellsWordSpacesHisto[1]", 0.17}, {u"InterCellsInterlineQuality", 1},
            {u"InterCellsLargeInterlinesQuality", 1}, {u"LeftSpacingsHisto[4]", 0.73}, {u"LinesCountHisto[0]", 0.03},
            {u"LinesCountHisto[1]", 0.97}, {u"LinesRectsElongationHisto[4]", 0.03},
            {u"LinesRectsElongationHisto[6]", 0.9}, {u"LinesRectsElongationHisto[7]", 0.07}, {u"RowsCount", 6},
            {u"ColumnsCount", 5}, {u"SplitBySplitInterlineQuality", 1}, {u"RightColumnTextWidth", 0.13},
            {u"RightNeighboursCountHisto[1]", 0.8}, {u"RightSpacingsHisto[4]", 0.73}, {u"TextCoveringQuality", 0.92},
            {u"TooWideTextQuality", 0.99}, {u"TopNeighboursCountHisto[1]", 0.83}, {u"WhiteGapsHisto[0]", 1},
            {u"WordSpacingInPuncts", 4.8}, {u"TextGapsCount", 23}, {u"TextGapsPerLine", 3.83},
            {u"NarrowestTextGap", 3.1}, {u"LeftAlignment", 0.79}, {u"LastColumnLeftAlignment", 0.67},
            {u"WorstColumnAlignment", 1}, {u"TextAboveDistance", 0.93}, {u"TextBelowDistance", 2.17},
            {u"BottomBorderCellsCount", 5}, {u"BottomNeighboursCountHisto[0]", 0.17},
            {u"BottomNeighboursCountHisto[1]", 0.83}, {u"CellsHeightsHisto[3]", 1},
            {u"CellsTextStickingOutOfTableQuality", 1}, {u"FLNetTextHisto[0]", 0.2}, {u"InterlineDistancesHisto[0]", 1},
            {u"InvertedZonesIntersectionQuality", 1}, {u"LeftBorderMeanLinesCount", 1},
            {u"LeftNeighboursCountHisto[1]", 0.8}, {u"LeftSpacingsHisto[0]", 0.27},
            {u"LinesKernelRectsElongationHisto[4]", 0.03}, {u"LinesKernelRectsElongationHisto[6]", 0.17},
            {u"LinesKernelRectsElongationHisto[7]", 0.8}, {u"MeanTextProbabilityByFLNet", 0.35},
            {u"MedianLineHeightsHisto[2]", 0.27}, {u"MedianLineHeightsHisto[3]", 0.7},
            {u"ObjectsRectsElongationHisto[6]", 0.9}, {u"ObjectsRectsElongationHisto[7]", 0.07},
            {u"RightBorderMeanLinesCount", 1}, {u"StickingOutSeparatorsQuality", 1},
            {u"TopNeighboursCountHisto[0]", 0.17}, {u"NarrowestRowGap", 0.6}, {u"UsualRowGap", 0.7},
            {u"UsualLineGap", -5}, {u"NarrowestColumnGap", 1.1}, {u"MeanColumnGap", 2.3}, {u"FirstColumnWords", 1.2},
            {u"FirstColumnTextWidth", 0.14}, {u"ClosedGapsAbove", 3.3}, {u"ClosedGapsBelow", 3.7},
            {u"PageTextShare", 0.1}}));
    EXPECT_GT(figures, 0.7);
    // The geometry and word space qualities are as perfect as those of the figures above, so those
    // alone must not be enough to make a table.
    const double lines = tables->Regress(createFeatures({},
        {{u"CellsGeometryQuality", 1}, {u"CellsWordSpaceQuality", 1}, {u"CellsWordSpacesHisto[0]", 0.45},
            {u"CellsWordSpacesHisto[1]", 0.18}, {u"ExplicitHorzSplitsRatio", 0.09},
            {u"InterCellsInterlineQuality", 0.86}, {u"InterCellsLargeInterlinesQuality", 0.86},
            {u"LinesCountHisto[1]", 0.82}, {u"LinesRectsElongationHisto[7]", 1}, {u"RightColumnTextWidth", 0.72},
            {u"TextCoveringQuality", 1}, {u"TooWideTextQuality", 1}, {u"TopNeighboursCountHisto[1]", 0.91},
            {u"WhiteGapsHisto[0]", 0.64}, {u"WordSpacingInPuncts", 7}}));
    EXPECT_LT(lines, 0.333) << "below every limit";
}

// The numbered lines of a listing look like keys and values, but stand as close as text. So does a list at the side of a
// page, but it stands further from the text than a key from its value. What is known for a list is no form at all.
TEST(StandIns, PreferColumnsToWhatOnlyLooksLikeAForm) {
    const Kst::CPtr<IRegressor> ranking = manager().GetRegressor(u"Ranking", u"DocumentModelInstancesScoring");
    // The rival in all the checks below: a plain column of good quality with no table and no form.
    const double column = ranking->Regress(createFeatures({}, {{u"Quality", 0.9}}));
    // Everything that makes a form is fixed here; only its quality, the gap between its rows, the
    // gap between its columns and the mark of a list vary. The defaults of 12 and 9 used below are
    // a form that should win, and each later check spoils one thing.
    const auto rateForm = [&](double quality, double rowGap, double columnGap, bool isList = false) {
        return ranking->Regress(createFeatures({},
            {{u"Quality", quality}, {u"IsKeyValueModel", 1}, {u"HasTable", 1}, {u"KeyValue.KeyValueTablesCount", 1},
                {u"KeyValue.EmptyOrSingleLineKeyTablesRatio", 1}, {u"KeyValue.MedianTablesHorzSplitsHeight", rowGap},
                {u"KeyValue.MedianVertSplitWidth", columnGap}, {u"HasListLikeTable", isList * 1.0}}));
    };
    // A true form wins with a quality of 0.5 against 0.9, so being a form has to count for more
    // than that difference.
    EXPECT_LT(rateForm(0.5, 12, 9), column) << "the lowest wins";
    // With half the gap the rows stand as close as lines of text.
    EXPECT_GT(rateForm(0.5, 6, 9), column);
    // A gap of 24 between key and value is that of a list at the side of the page.
    EXPECT_GT(rateForm(0.5, 12, 24), column);
    // The bonus of a form is limited and does not make up for a very low quality.
    EXPECT_GT(rateForm(0.2, 12, 9), column);
    // The mark of a list outweighs even a quality equal to the column's.
    EXPECT_GT(rateForm(0.9, 12, 9, true), column);
}

// Alone it lowers the quality of its column more than among paragraphs, but is no worse a table for that.
TEST(StandIns, PreferColumnsWithATableThatStandsAlone) {
    const Kst::CPtr<IRegressor> ranking = manager().GetRegressor(u"Ranking", u"DocumentModelInstancesScoring");
    // The rival is one block of text without a table, of nearly the best quality.
    const double text = ranking->Regress(createFeatures({}, {{u"Quality", 0.95}, {u"TextBlocksCount", 1}}));
    // A blocksCount of 0 means that the table stands alone in its column.
    const auto rateTable = [&](double quality, int blocksCount) {
        return ranking->Regress(
            createFeatures({}, {{u"Quality", quality}, {u"HasTable", 1}, {u"TextBlocksCount", blocksCount * 1.0}}));
    };
    // The quality that a table needs depends on its company. Alone, 0.7 is enough and 0.35 is not;
    // among five blocks, 0.9 is enough and 0.6 is not. One common bound could satisfy these four
    // checks too, but the pairs keep it from moving far.
    EXPECT_LT(rateTable(0.7, 0), text);
    EXPECT_LT(rateTable(0.9, 5), text);
    EXPECT_GT(rateTable(0.6, 5), text);
    EXPECT_GT(rateTable(0.35, 0), text);
}

// Page numbers at the end of an index's lines resemble line numbers a little, but whatever keeps those apart from the text
// must be sure of them. Captions side by side are no lines of one text, even if some drawings near them were joined.
TEST(StandIns, PreferColumnsToDoubtfulLineNumbersAndCrossedText) {
    const Kst::CPtr<IRegressor> ranking = manager().GetRegressor(u"Ranking", u"DocumentModelInstancesScoring");
    const auto rate = [&](const std::vector<CNamedValue>& values) {
        return ranking->Regress(createFeatures({}, values));
    };
    // The votes speak against merging the numbers with the text: the more of them, the worse the
    // merged model.
    const auto rateMerged = [&](double votes) {
        return rate({{u"Quality", 0.8}, {u"ByLineNumbersColumnPenalty(MergeWithText)", votes}});
    };
    // The model that keeps the numbers apart has half the quality of the merged one, so it needs
    // strong votes to win: 48 are too few, 95 are enough.
    const double numbers = rate({{u"Quality", 0.4}});
    EXPECT_LT(rateMerged(48), numbers) << "the lowest wins";
    EXPECT_GT(rateMerged(95), numbers);

    // The emergency model wins with a quality of 0.5 and a small penalty of its own against 0.8,
    // because text crossed by a separator costs the other one more.
    const double freeText = rate(
        {{u"Quality", 0.5}, {u"IsEmergencyModel", 1}, {u"HasChart", 1}, {u"ByLargeWhiteGapInsidePicturePenalty", 20}});
    EXPECT_LT(freeText, rate({{u"Quality", 0.8}, {u"ByTextBlockCrossedByWhiteSeparatorPenalty", 48}}));
}

// What the build makes of trees is what reading them gives.
TEST(StandIns, TreesAreCompiledAsWritten) {
    // FOLIAN_MODELS has to be a string literal, since it is joined to the file name at compile
    // time.
    std::ifstream file(FOLIAN_MODELS "/TablesQuality.model");
    // The empty braces are the end of the stream. Going through the buffer keeps white space,
    // which reading with >> would skip.
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    Kst::CArray<CModelEntry> written;
    // The last field is left empty, so the trees have to come from the text.
    ReadModels({"TablesQuality.model", text, {}}, written);
    Kst::CArray<CModelEntry> compiled;
    // The name is made a std::string so that the contents are compared and not addresses.
    const auto standIns = std::ranges::find(StandIns, std::string("TablesQuality.model"), &CModelsText::FileName);
    // This has to stop the test, because the iterator is dereferenced next.
    ASSERT_NE(standIns, StandIns.end());
    ReadModels(*standIns, compiled);

    ASSERT_EQ(compiled.Size(), written.Size());
    const CModelRules& expected = *written.First().Rules;
    const CModelRules& rules = *compiled.First().Rules;
    // Without this, two empty lists of trees would be equal and the checks below would pass for
    // nothing.
    EXPECT_GT(expected.Trees.size(), 100u);
    // Nothing was parsed for the compiled model: its trees are those that the build made, not a
    // second reading of the text.
    EXPECT_TRUE(rules.ReadTrees.IsEmpty());
    EXPECT_TRUE(std::ranges::equal(rules.TreeFeatures, expected.TreeFeatures));
    EXPECT_TRUE(std::ranges::equal(rules.Trees, expected.Trees));
    // The nodes are compared field by field and the values exactly, so a build that rounds a
    // threshold when it writes it out fails here.
    EXPECT_TRUE(std::ranges::equal(rules.TreeNodes, expected.TreeNodes, [](const auto& a, const auto& b) {
        return a.Feature == b.Feature && a.Above == b.Above && a.Value == b.Value;
    }));
}

TEST(StandIns, ExchangingAPairExchangesTheQualities) {
    const Support::CRegisteredFeatures registration(u"ShadowHypothesesSorter", {u"ScoreByDividedText"});
    const Kst::CPtr<IClassifier> classifier =
        manager().GetClassifier(u"Folian.Shadow", u"HypothesesSorter.Recognizable");
    const int first = classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(PCT_FirstBetter));
    const int second = classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(PCT_SecondBetter));
    // Tests below pass 0 for the first target without looking it up, and Classify is compared with
    // these numbers.
    ASSERT_TRUE(first == 0 && second == 1);
    // The scores lie on both sides of 0.15, where the choice changes, and 1000 tries the far end
    // of the scale. With 0 the pair and its exchange are the same, so the quality has to be 512.
    for (const double score : {0.0, 0.1, 0.2, 1.0, 3.0, 1000.0}) {
        const CObjectFeatures pair = createFeatures(u"ShadowHypothesesSorter.", {{u"ScoreByDividedText", score}});
        // Turning the sign of a difference is the same as exchanging the two hypotheses.
        const CObjectFeatures exchanged = createFeatures(u"ShadowHypothesesSorter.", {{u"ScoreByDividedText", -score}});
        const int quality = classifier->GetTargetQuality(pair, first).GetValue();
        EXPECT_EQ(classifier->GetTargetQuality(exchanged, first).GetValue(), 1024 - quality);
        // The two targets share the 1024, so the second quality follows from the first.
        EXPECT_EQ(classifier->GetTargetQuality(pair, second).GetValue(), 1024 - quality);
        EXPECT_EQ(classifier->Classify(pair), 0);
        // A small lead is not enough to leave the first hypothesis: with 0.1 against it the first
        // is still chosen, with 0.2 no longer.
        EXPECT_EQ(classifier->Classify(exchanged), score < 0.15 ? 0 : 1) << score;
    }
    EXPECT_TRUE(Support::IsInternalError([&] { classifier->GetTargetQuality(createFeatures({}, {}), -1); }));
    // There are two targets, so 2 is the first index beyond them.
    EXPECT_TRUE(Support::IsInternalError([&] { classifier->GetTargetQuality(createFeatures({}, {}), 2); }));
}

// A document without the noise beside the text is better than one with it, whatever tells the noise. So is one with its
// page number, even if the number is rated by its ink alone.
TEST(StandIns, RemovedNoiseAndKeptPageNumbersNeverSpeakAgainstADocument) {
    const std::vector<const char16_t*> names = {u"ScoreByRemovedPunchNoise",
        u"ScoreByRemovedWordNoiseDistanceFromHorzBorder", u"ScoreByNumericalRTByGradient",
        u"ScoreByNumericalRTByAnotherPage", u"ScoreByNumericalRTBySureNumbers"};
    // Each feature is tried alone, so a wrong sign in one cannot hide behind the others.
    for (const char16_t* const name : names) {
        const Support::CRegisteredFeatures registration(u"ShadowHypothesesSorter", {name});
        const Kst::CPtr<IClassifier> classifier =
            manager().GetClassifier(u"Folian.Shadow", u"HypothesesSorter.Recognizable");
        // A value above 0 speaks for the first hypothesis. A quality of exactly 512 is allowed, as
        // the feature need not help, only do no harm.
        EXPECT_GE(classifier->GetTargetQuality(createFeatures(u"ShadowHypothesesSorter.", {{name, 20}}), 0), 512)
            << Kst::CUtfConverter::ToUtf8(name);
    }
}

// Line numbers beside the text may look a little like the facing page. Only one that is seen clearly outweighs lost text.
TEST(StandIns, DocumentsLoseTextOnlyToAClearFacingPage) {
    constexpr const char16_t* AnotherPage = u"ScoreByAnotherPage";
    constexpr const char16_t* LostText = u"ScoreByLostRecognizedText";
    constexpr const char16_t* Numbers = u"ScoreByNumericalRTBySureNumbers";
    const Support::CRegisteredFeatures registration(u"ShadowHypothesesSorter", {AnotherPage, LostText, Numbers});
    const Kst::CPtr<IClassifier> classifier =
        manager().GetClassifier(u"Folian.Shadow", u"HypothesesSorter.Recognizable");
    // The first hypothesis has lost text and is a little worse by its numbers. Only the evidence
    // for a facing page changes between the calls.
    const auto rateCut = [&](double anotherPage) {
        return classifier->GetTargetQuality(
            createFeatures(u"ShadowHypothesesSorter.", {{AnotherPage, anotherPage}, {LostText, -100}, {Numbers, -4}}),
            0);
    };
    // 6 is a vague likeness and 53 a clear one; the same loss of text is wrong in the one case and
    // right in the other.
    EXPECT_LT(rateCut(6), 512);
    EXPECT_GT(rateCut(53), 512);
}

// Words beside the text may go when they were read badly or lie at the side of the page, and only then.
TEST(StandIns, DocumentsShouldNotLoseReadWords) {
    constexpr const char16_t* Count = u"ScoreByRemovedWordNoiseTextKernelIntersection";
    constexpr const char16_t* Badness = u"ScoreByRemovedWordNoiseTextQuality";
    constexpr const char16_t* Nearness = u"ScoreByRemovedWordNoiseDistanceFromVertBorder";
    const Support::CRegisteredFeatures registration(u"ShadowHypothesesSorter", {Count, Badness, Nearness});
    const Kst::CPtr<IClassifier> classifier =
        manager().GetClassifier(u"Folian.Shadow", u"HypothesesSorter.Recognizable");
    // Each value is for the first hypothesis, the one that removed the words: how many, how badly
    // they were read, and how near they lie to the side of the page.
    const auto rateLoss = [&](double count, double badness, double nearness) {
        const CObjectFeatures features =
            createFeatures(u"ShadowHypothesesSorter.", {{Count, count}, {Badness, badness}, {Nearness, nearness}});
        return classifier->GetTargetQuality(features, 0);
    };
    // Five words that were read well and lie away from the side should stay. Either excuse alone,
    // bad reading or nearness, lifts the quality to at least 512.
    EXPECT_LT(rateLoss(5, 0.4, 0), 512);
    EXPECT_GE(rateLoss(5, 5, 0), 512);
    EXPECT_GE(rateLoss(5, 0.4, 5), 512);
}

// Every model that the analysis asks for, with the target that it looks up.
TEST(StandIns, EveryModelIsThere) {
    const struct {
        const char16_t* Group;
        std::vector<const char16_t*> Names;
        // A string of its own, because several targets are made at run time from enum or bool
        // values.
        Kst::CUnicodeString Target;
    } classifiers[] = {
        {u"TextBlockBuilder",
            {u"TextBlockBuilder.LineSeparationClassifier", u"TextBlockBuilder.LineSeparationClassifier.Accurate",
                u"TextBlockBuilder.LineSeparationClassifier.SaveAllText",
                u"TextBlockBuilder.LineSeparationClassifier.SaveAllText.Accurate",
                u"TextBlockBuilder.LineSeparationClassifier.TextExtraction",
                u"TextBlockBuilder.LineSeparationClassifier.TextExtraction.Accurate"},
            u"NotDivisible"},
        {u"MultyColumn", {u"MC.DivisionGraphEdgeClassifier"}, u"NotDivisible"},
        {u"Folian.TextColumnAnalysis", {u"TextColumnAnalysis.SplitPoint"}, u"Positive"},
        {u"Folian.TextColumnAnalysis", {u"TextColumnAnalysis.ColumnsPairs"}, Kst::UnicodeStr(PCT_SecondBetter)},
        {u"Monospace", {u"Monospace"}, Kst::UnicodeStr(true)},
        {u"Folian.EmptyPage", {u"EmptyPage"}, u"Empty"},
        {u"Folian.Handwrite", {u"HandwritingVsText", u"HandwritingVsPicture"}, Kst::UnicodeStr(PO_Handwriting)},
        {u"Folian.Tables", {u"Tables.TableStructuresPairs", u"Tables.TableHeaderStructuresPairs"},
            Kst::UnicodeStr(PCT_SecondBetter)},
        {u"Pictures", {u"Pictures.PictureDescriptive", u"Pictures.PictureVsText"}, u"2"},
        {u"Folian.Compound", {u"Compound.ModelAnalysisSplitClassifier", u"Compound.SplitClassifier"}, u"NotBad"},
        {u"Folian.Compound_X", {u"Compound.ModelAnalysisSplitClassifier", u"Compound.SplitClassifier"}, u"NotBad"},
        {u"Folian.Compound", {u"Compound.SplitsComparator"}, Kst::UnicodeStr(PCT_SecondBetter)},
        {u"Folian.Compound_X", {u"Compound.SplitsComparator"}, Kst::UnicodeStr(PCT_SecondBetter)},
        {u"Folian.Shadow",
            {u"HypothesesSorter.Recognizable", u"HypothesesSorter.NonRecognizable",
                u"HypothesesSorter.HandwritingsSave"},
            Kst::UnicodeStr(PCT_SecondBetter)},
    };
    for (const auto& item : classifiers) {
        for (const char16_t* name : item.Names) {
            const Kst::CPtr<IClassifier> classifier = manager().GetClassifier(item.Group, name);
            // The pointer is used on the next line, so a missing model ends the test, while a
            // missing target lets it go on to the other models.
            ASSERT_TRUE(classifier) << Kst::CUtfConverter::ToUtf8(name);
            EXPECT_GE(classifier->GetTargetIndexAssociatedWith(item.Target), 0) << Kst::CUtfConverter::ToUtf8(name);
        }
    }
    // Regressors have no targets to look up, so it is enough that they are found.
    const std::pair<const char16_t*, const char16_t*> regressors[] = {{u"Ranking", u"DocumentModelInstancesScoring"},
        {u"Ranking", u"DocumentModelInstancesScoring_X"}, {u"Ranking", u"DocumentModelInstancesScoring.HW"},
        {u"Folian.Tables", u"QualityEstimator"}, {u"Folian.Tables", u"QualityEstimator_X"},
        {u"Folian.Tables", u"QualityEstimator.TextExtraction"},
        {u"Folian.Tables", u"QualityEstimator_X.TextExtraction"}, {u"Folian.Tables", u"TableStructuresScoring"},
        {u"Folian.Tables", u"TableStructuresScoring.Accurate"}};
    for (const auto& [group, name] : regressors)
        EXPECT_TRUE(manager().GetRegressor(group, name)) << Kst::CUtfConverter::ToUtf8(name);
    const auto chartArc = manager().GetRleImageClassifier(u"Folian.TextColumnAnalysis", u"TextColumnAnalysis.ChartArc");
    EXPECT_EQ(chartArc->GetTargetAssociatedWith(u"Positive"), 0);
    const auto letters = manager().GetRleImageClassifier(u"BlackLines", u"BusinessDocumentClassifier");
    EXPECT_EQ(letters->GetTargetAssociatedWith(u"BusinessDocument"), 0);
    // An unknown target gives -1 and no error. Estimating with a negative index is an error, so
    // callers have to check it first.
    EXPECT_EQ(letters->GetTargetAssociatedWith(u"Positive"), -1);
}

// A pen fills less of a word's rectangle than type does. 682 and 409 are the bounds that are asked for first and last.
TEST(StandIns, TellHandwritingByItsThinStrokes) {
    for (const char16_t* const name : {u"HandwritingVsText", u"HandwritingVsPicture"}) {
        const Kst::CPtr<IClassifier> classifier = manager().GetClassifier(u"Folian.Handwrite", name);
        // The quality of target 0 falls as the share of ink grows. On the scale of 1024, 682 is
        // about two thirds and 409 about 0.4, so a share of 0.13 passes the strictest bound and
        // 0.18 fails even the mildest.
        const auto judge = [&](double inkShare) {
            CTempObjectFeatures features;
            features.AddFeatureValue(u"Handwriting.InkShare", inkShare);
            return classifier->GetTargetQuality(features.ToObjectFeatures(), 0).GetValue();
        };
        EXPECT_GE(judge(0.13), 682);
        EXPECT_LT(judge(0.18), 409);
        EXPECT_EQ(judge(0.23), 0);
    }
}

TEST(StandIns, NameFeaturesOfTheAnalysis) {
    Kst::CArray<Kst::CUnicodeString> faults;
    manager().GetFaults(faults);
    // Each fault is a failure of its own, so one run shows them all. An empty list passes.
    for (const Kst::CUnicodeString& fault : faults)
        ADD_FAILURE() << Kst::CUtfConverter::ToUtf8(fault);
}

TEST(ClassifiersManager, GivesNullForWhatItDoesNotKnow) {
    // Names are compared with their case.
    EXPECT_FALSE(manager().GetClassifier(u"Monospace", u"monospace"));
    // The name exists, but as a classifier. For a model from the files that gives null; for a
    // registered class it is an error, as shown below.
    EXPECT_FALSE(manager().GetRegressor(u"Monospace", u"Monospace")) << "a model of another kind";
    EXPECT_FALSE(manager().GetImageToImageClassifier(u"SplitModel", u"SPLERGE")) << "the group comes first";
}

// Ignores its features and gives 7, a score by which the test can tell it from the model in the
// files.
class CConstantRegressor : public IRegressor {
public:
    double Regress(const CObjectFeatures&) const override { return 7; }
    const CModelDescription& GetDescription() const override { return description; }

private:
    // GetDescription returns a reference, so the description has to live in the object.
    CModelDescription description;
};

TEST(ClassifiersManager, ARegisteredClassComesBeforeTheFiles) {
    {
        // The class name is "Folian.Model." followed by the group, a dot and the model's name. The
        // regressor is declared after the registrar and so is released before the class is
        // unregistered.
        const Kst::CClassRegistrar<CConstantRegressor> registrar(u"Folian.Model.Folian.Tables.QualityEstimator");
        const Kst::CPtr<IRegressor> regressor = manager().GetRegressor(u"Folian.Tables", u"QualityEstimator");
        EXPECT_EQ(regressor->Regress(createFeatures({}, {})), 7);
        // A registered class of the wrong kind does not fall back to the files.
        EXPECT_TRUE(Support::IsInternalError([] { manager().GetClassifier(u"Folian.Tables", u"QualityEstimator"); }));
    }
    EXPECT_TRUE(manager().GetRegressor(u"Folian.Tables", u"QualityEstimator"));
    // Once the registrar is gone the model from the files is back, so the manager must not keep
    // the registered one for later calls.
    EXPECT_FALSE(Kst::TryCast<CConstantRegressor>(manager().GetRegressor(u"Folian.Tables", u"QualityEstimator")));
}

}
}
