#include "FoundLayout/FoundPictureBlock.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Comparison/LetterSealsComparator.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

TEST(LetterSealsComparator, SealsOfALetterNeedTheirPlace) {
    const Support::CReadingsMaker readings;
    const CSRect seal(400, 400, 600, 600);
    CBusinessLetter letter;
    letter.Seals.Add(
        new CSealSignatureDocumentModelObject(CreateRegion(Kst::CRect(seal)).Ptr(), readings.Objects.Page.Ptr()));
    const Support::CReadingsMaker::CInstance instance =
        new CBusinessLetterDocumentModelInstance(readings.Context, letter, 900);

    const auto makePicture = [](const CSRect& rect) {
        return Support::CReadingsMaker::CBlock(
            new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), Scrivo::PIK_Picture));
    };
    CColumnSet columns;
    columns.Columns.Add(readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 395, 900, 605}, 1)}));
    const Support::CReadingsMaker::CInstance body =
        new CMultyColumnDocumentModelInstance(readings.Context, columns, 900, PA_None);
    const Support::CReadingsMaker::CInstance titledPage =
        new CRunningTitlesDocumentModelInstance(readings.Context, {}, body, 900);
    const struct {
        Support::CReadingsMaker::CInstance Other;
        int Votes;
    } cases[] = {
        {readings.Make({}), 32},
        {readings.Make({makePicture(seal)}), 0},
        {readings.Make({makePicture({400, 500, 600, 600})}), 32},
        {readings.Make({readings.MakeTable({400, 400, 600, 600}, {500}, {500})}), -16},
        {readings.MakeColumn({readings.Objects.MakeParagraph({100, 395, 900, 605}, 1)}), -20},
        {titledPage, -20},
        {instance, 0},
    };
    for (const auto& test : cases)
        EXPECT_EQ(readings.Compare(CompareBusinessLetterWithIncut, *instance, *test.Other), test.Votes);
}
