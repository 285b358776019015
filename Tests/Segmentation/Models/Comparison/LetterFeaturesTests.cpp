#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

double getFeature(
    const Support::CReadingsMaker& readings, const CDocumentModelInstance& instance, const char16_t* name) {
    CTempObjectFeatures tempFeatures;
    AddLetterFeatures(readings.Context, instance, tempFeatures);
    const CObjectFeatures features = tempFeatures.ToObjectFeatures();
    return features.GetValues()->GetAsDouble(features.GetFeaturesSet().Find(name));
}

}

// The text height is 20, the body has 800 x 320 pixels.
TEST(LetterFeatures, MeasureWhatStandsAroundTheBody) {
    const Support::CReadingsMaker readings;
    CBusinessLetter letter;
    letter.Columns.Add(readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 400, 900, 420}, 11)}));
    letter.Paragraphs.Add(readings.Objects.MakeParagraph({100, 100, 500, 120}, 1));
    letter.Paragraphs.Add(readings.Objects.MakeParagraph({950, 390, 1150, 410}, 1));
    const Kst::CPtr<CDocumentModelInstance> instance =
        new CBusinessLetterDocumentModelInstance(readings.Context, letter, 900);
    const struct {
        const char16_t* Name;
        double OfLetter;
        double OfOther;
    } cases[] = {{u"BusinessLetter.AdditionalParagraphsCount", 2, 0}, {u"BusinessLetter.MainColumnsCount", 1, 0},
        {u"BusinessLetter.AdditionalTextsVertOverlapCount", 1, 0},
        {u"BusinessLetter.AdditionalTextsVertOverlapLength", 0.5, 0},
        {u"BusinessLetter.AdditionalTextsToMainColumnArea", 12000.0 / 256000, -1},
        {u"BusinessLetter.SealSignaturesToMainColumnArea", 0, -1}, {u"Requisites.HaveMainModel", 0, 0}};
    for (const auto& test : cases) {
        EXPECT_DOUBLE_EQ(getFeature(readings, *instance, test.Name), test.OfLetter);
        EXPECT_DOUBLE_EQ(getFeature(readings, *readings.Make({}), test.Name), test.OfOther);
    }
}
