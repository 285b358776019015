#include "TextLayerBuilder.h"
#include "DescribedWords.h"
#include <TextOrientation.h>

#include <algorithm>

namespace Folian {

namespace {

class CDocumentImage final : public Sidelo::IDocumentImage {
public:
    CDocumentImage(int number, const Kst::CRect& rect) : number(number), rect(rect) {}

    unsigned GetNumber() const override { return number; }
    void GetRect(Kst::CRect& result) const override { result = rect; }
    int GetOrder() const override { return number; }
    bool IsBackground() const override { return false; }

private:
    const int number;
    const Kst::CRect rect;
};

class CTextRun final : public IXTextRun {
public:
    CTextRun(const Scrivo::CDescribedWord& word, int order, int resolution)
        : word(word), order(order), resolution(resolution) {}

    int GetCharactersCount() const override { return word.Text.Length(); }

    // Characters share the length of the word equally, from its first to its last.
    void GetCharacter(int index, CXCharacter& character) const override {
        const int count = word.Text.Length();
        Kst::Check(index >= 0 && index < count);
        character = {};
        character.Char = word.Text[index];
        character.Rect = word.Rect;
        const int place = isBackward() ? count - 1 - index : index;
        if (IsVerticalWord(word)) {
            character.Rect.Top = word.Rect.Top + word.Rect.Height() * place / count;
            character.Rect.Bottom = word.Rect.Top + word.Rect.Height() * (place + 1) / count;
        } else {
            character.Rect.Left = word.Rect.Left + word.Rect.Width() * place / count;
            character.Rect.Right = word.Rect.Left + word.Rect.Width() * (place + 1) / count;
        }
    }

    int GetOrder() const override { return order; }
    int GetStyle() const override {
        return (IsVerticalWord(word) ? word.Rect.Width() : word.Rect.Height()) * 72 / resolution;
    }
    int GetWritingMode() const override { return word.IsVerticalWriting ? Scrivo::WM_Vertical : Scrivo::WM_Horizontal; }

    int GetOrientationCode() const override {
        static constexpr int QuarterTurns[] = {0, 1, 3, 2}; // by rotation
        return QuarterTurns[word.Rotation];
    }

private:
    const Scrivo::CDescribedWord word;
    const int order;
    const int resolution;

    // Whether the text runs to the left or upwards.
    bool isBackward() const {
        return word.Rotation == Scrivo::RT_UpsideDown ||
            word.Rotation == (word.IsVerticalWriting ? Scrivo::RT_Counterclockwise : Scrivo::RT_Clockwise);
    }
};

class CTextLayer final : public IXTextLayer {
public:
    std::vector<std::vector<Kst::CPtr<IXTextRun>>> Groups;

    int GetGroupsCount() const override { return static_cast<int>(Groups.size()); }
    int GetRunsCount(int group) const override { return static_cast<int>(getGroup(group).size()); }
    IXTextRun* GetRun(int group, int run) const override {
        Kst::Check(run >= 0 && run < GetRunsCount(group));
        return getGroup(group)[run].Ptr();
    }

private:
    const std::vector<Kst::CPtr<IXTextRun>>& getGroup(int group) const {
        Kst::Check(group >= 0 && group < GetGroupsCount());
        return Groups[group];
    }
};

}

Kst::CPtr<IXTextLayer> CreateTextLayer(const CFoundObjects& objects, CPageContent& content) {
    const Scrivo::CPageDescription& description = content.Description;
    int order = 0;
    for (const Scrivo::CDescribedPicture& picture : description.Pictures)
        content.DocumentImages.push_back(new CDocumentImage(order++, picture.Rect));

    std::vector<std::pair<const CWordFragment*, int>> places; // of the words in the description
    for (int i = 0; i < static_cast<int>(objects.DescribedWords.size()); i++)
        places.push_back({objects.DescribedWords[i], i});
    std::sort(places.begin(), places.end());

    content.TextRuns.resize(description.Words.size());
    const Kst::CPtr<CTextLayer> layer = new CTextLayer;
    for (const CLineFragment* line : *objects.Lines) {
        layer->Groups.emplace_back();
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            const int place =
                std::lower_bound(places.begin(), places.end(), std::pair<const CWordFragment*, int>(word.Ptr(), 0))
                    ->second;
            content.TextRuns[place] = new CTextRun(description.Words[place], order++, description.Resolution);
            layer->Groups.back().push_back(content.TextRuns[place]);
        }
    }
    return layer;
}

void AttachTextLayer(const CPageContent& content, CFoundObjects& objects) {
    for (std::size_t i = 0; i < content.TextRuns.size(); i++) {
        CWordFragment* const word = objects.DescribedWords[i];
        if (word == nullptr || !content.TextRuns[i])
            continue;
        const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
        info->AddItem(new CXTextRunObjectInfo(content.TextRuns[i].Ptr(), 0, content.TextRuns[i]->GetCharactersCount()));
        word->SetXObjectInfo(info.Ptr());
        (word->IsVertical() ? objects.VertXWords : objects.XWords)->AddObject(word);
    }
    for (std::size_t i = 0; i < content.DocumentImages.size(); i++) {
        const Kst::CPtr<CWordFragment> picture = new CWordFragment(CSRect(content.Description.Pictures[i].Rect));
        picture->SetQuality(CQuality::WorstQuality);
        picture->SetSecondQuality(CQuality::WorstQuality);
        const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
        info->AddItem(new CXRasterImageObjectInfo(content.DocumentImages[i].Ptr()));
        picture->SetXObjectInfo(info.Ptr());
        objects.TextLayerWords->AddObject(picture.Ptr());
    }
}

}
