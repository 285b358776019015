/*
 * Scores the objects of a small scene with CShadowObjectsScorer and checks how borders,
 * handwriting, a facing page and enclosed text change the result. A test changes the scene step by
 * step and asks GetScore after each step, which scores everything anew. Expected values are exact,
 * so they pin the rounding as well.
 */
#include "Finders/Shadows/ShadowObjectsScorer.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LanguageKind.h>

using namespace Folian;

namespace {

const CSRect PageRect(0, 0, 1000, 1400);

class CScores : public Support::CShadowScene {
public:
    // A straight vertical border over the full height, as start and end are the same x.
    void SetLeftBorder(int x) {
        ContextObjects.LeftBorder.Reset(new CShadowDocumentBorderHypothesis(x, x, PageRect, {}, true));
    }
    // Looks the score up by address: pass a reference to the object's own rectangle, since a copy
    // would give -1.
    int GetScore(const CSRect& rect) { // -1: it has none
        CShadowObjectScores scores;
        CShadowObjectsScorer(*Page->GetExtractedObjects(), LGK_European, ContextObjects)
            .ScoreObjects(AreaObjects.InvertedZones, scores);
        const CQuality* const score = scores.Find(&rect);
        return score == nullptr ? -1 : score->GetValue();
    }
};

}

TEST(ShadowObjectsScorer, TrustsTextLessBehindBordersAndUnderHandwriting) {
    CScores scene;
    CWordFragment* const word = scene.AddWord({100, 100, 200, 120});
    word->SetRasterInfo(new CRasterObjectInfo);
    scene.ContextObjects.TextKernel->Objects.Add(word);
    EXPECT_EQ(scene.GetScore(word->GetRect()), 1024);
    scene.SetLeftBorder(150); // through the middle
    EXPECT_EQ(scene.GetScore(word->GetRect()), 1024);
    // The middle of the word, x 150, now lies left of the border.
    scene.SetLeftBorder(151);
    EXPECT_EQ(scene.GetScore(word->GetRect()), 918);
    for (int i = 0; i < 2; i++)
        scene.ContextObjects.HandwrittenTexts.Append(new CHandwrittenText(*word, true));
    // Two handwritings leave a sixteenth: 918 / 16 is 57.
    EXPECT_EQ(scene.GetScore(word->GetRect()), 57);
}

TEST(ShadowObjectsScorer, TrustsInvertedZonesLessBesideAnotherPage) {
    CScores scene;
    const CSRect& zone = scene.AddInvertedZone({100, 100, 200, 200})->GetRect();
    EXPECT_EQ(scene.GetScore(zone), 299);
    scene.SetLeftBorder(300);
    // The border takes the same share as from text: 299 * 918 / 1024 is 268.
    EXPECT_EQ(scene.GetScore(zone), 268);
    // Reaches one pixel past the left edge of the zone, and lies well below it.
    scene.ContextObjects.AnotherPageTextKernel->Rect = CSRect(0, 500, 101, 900);
    EXPECT_EQ(scene.GetScore(zone), 118);
}

TEST(ShadowObjectsScorer, TrustsBoxesByTheirText) {
    CScores scene;
    CSeparatorsBox box;
    box.Rect = CSRect(100, 100, 500, 500);
    scene.ContextObjects.SeparatorsBoxes.Add(box);
    scene.ContextObjects.TableHypotheses.Add({box.Rect, THK_Grid, 0});
    // Taken after both lists are filled, as adding to a list may move its items and so change the
    // addresses.
    const CSRect& boxRect = scene.ContextObjects.SeparatorsBoxes[0].Rect;
    const CSRect& tableRect = scene.ContextObjects.TableHypotheses[0].Rect;
    EXPECT_EQ(scene.GetScore(boxRect), 0);
    EXPECT_EQ(scene.GetScore(tableRect), -1); // tables without text have no score at all
    scene.AddLine({100, 200, 350, 220}); // 12 line heights of good text
    // Integer division gives 477.
    EXPECT_EQ(scene.GetScore(boxRect), 7 * 1024 / 15);
    EXPECT_EQ(scene.GetScore(tableRect), 7 * 1024 / 15);
}

TEST(ShadowObjectsScorer, DoubtsPicturesAroundTheWholeText) {
    CScores scene;
    scene.ContextObjects.TextKernel->Rect = CSRect(100, 100, 900, 1300);
    // The picture starts 51 pixels inside the text and still passes for one around it; at 52 it
    // keeps its own 512.
    scene.ContextObjects.PictureLikeObjects.Add({CSRect(151, 100, 900, 1300), 0, 512}); // margin: 51 pixels
    const CSRect& rect = scene.ContextObjects.PictureLikeObjects[0].Rect;
    EXPECT_EQ(scene.GetScore(rect), 91);
    scene.ContextObjects.PictureLikeObjects[0].Rect.Left = 152;
    EXPECT_EQ(scene.GetScore(rect), 512);
}
