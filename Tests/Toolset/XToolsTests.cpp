#include "Support/FakeDocumentImage.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <UnicodeSet.h>
#include <WordFragment.h>
#include <XTools.h>

#include <gtest/gtest.h>

using namespace Folian;

namespace {

class CFakeRun final : public IXTextRun {
public:
    Kst::CArray<CXCharacter> Characters;

    int GetCharactersCount() const override { return Characters.Size(); }
    void GetCharacter(int index, CXCharacter& character) const override { character = Characters[index]; }
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return 0; }
};

class CFakeLayer final : public IXTextLayer {
public:
    explicit CFakeLayer(IXTextRun* run) : run(run) {}

    int GetGroupsCount() const override { return 2; }
    int GetRunsCount(int group) const override { return group; }
    IXTextRun* GetRun(int, int) const override { return run.Ptr(); }

private:
    const Kst::CPtr<IXTextRun> run;
};

CXCharacter createCharacter(char16_t character, unsigned flags = 0) {
    CXCharacter result;
    result.Char = character;
    result.Flags = flags;
    result.Rect = {0, 0, 10, 10};
    return result;
}

}

TEST(XTools, LookAtCharacters) {
    const Kst::CPtr<CFakeRun> run = new CFakeRun;
    run->Characters = {
        createCharacter(u'a'), createCharacter(u'$', 2), createCharacter(u'b'), createCharacter(u'$', 1)};
    const Kst::CUnicodeSet set(u"$b");
    char16_t character = 0;
    EXPECT_FALSE(FindFirstLetterInSet(CXTextRunObjectInfo(run.Ptr(), 0, 2), set, character));
    EXPECT_EQ(character, 0);
    EXPECT_TRUE(FindFirstLetterInSet(CXTextRunObjectInfo(run.Ptr(), 0, 4), set, character));
    EXPECT_EQ(character, u'b');
    EXPECT_TRUE(FindFirstLetterInSet(CXTextRunObjectInfo(run.Ptr(), 3, 4), set, character));
    EXPECT_EQ(character, u'$');

    const Kst::CPtr<CFakeLayer> layer = new CFakeLayer(run.Ptr());
    EXPECT_FALSE(HasLetterRects(nullptr));
    EXPECT_FALSE(HasLetterRects(layer.Ptr()));
    EXPECT_EQ(GetLetterRect(run->Characters[3]), Kst::CRect(0, 0, 10, 10));
    run->Characters[3].OwnRect = {2, 2, 4, 4};
    EXPECT_TRUE(HasLetterRects(layer.Ptr()));
    EXPECT_EQ(GetLetterRect(run->Characters[3]), Kst::CRect(2, 2, 4, 4));
}

TEST(XTools, FindThePictureOverAllText) {
    const struct {
        bool HasText;
        Kst::CRect Picture; // the page has 1000 x 500 pixels
        int Order; // of the picture; the text has some from 1 on
        bool Expected;
    } cases[] = {
        {true, {0, 0, 1000, 500}, 1000, true},
        {true, {0, 0, 1000, 500}, 0, false}, // below the text
        {true, {120, 0, 1000, 500}, 1000, false}, // some text is outside
        {false, {120, 0, 1000, 500}, 0, true},
        {false, {0, 0, 1000, 400}, 0, false}, // just eight tenths
        {false, {0, 0, 1000, 401}, 0, true},
    };
    for (const auto& c : cases) {
        Support::CPageMaker maker(1000, 500);
        maker.Options.HasTextLayer = true;
        maker.AddPicture(c.Picture);
        if (c.HasText)
            maker.AddColumn(100, 100, 900, 3);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const IExtractedObjects& objects = *page->GetExtractedObjects();
        ASSERT_EQ(objects.GetTextLayerWords().Size(), 1);
        const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
        info->AddItem(new CXRasterImageObjectInfo(new Support::CFakeDocumentImage({0, 0, 5, 5}, 1 - c.Order)));
        info->AddItem(new CXRasterImageObjectInfo(new Support::CFakeDocumentImage(c.Picture, c.Order)));
        objects.GetTextLayerWords()[0]->SetXObjectInfo(info.Ptr());
        EXPECT_EQ(IsCoveredByTopXPicture(objects), c.Expected) << c.Picture.Left << " " << c.Order;
    }
}
