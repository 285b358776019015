#include "BlackSeparatorsFinder.h"
#include "ComponentsFinder.h"
#include "GradientImages.h"
#include "LinesBuilder.h"
#include "Points.h"
#include "RunRows.h"
#include "StoredValues.h"
#include "TextMeasures.h"
#include "WhiteSeparatorsFinder.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int DrawnWordQuality = 716;
constexpr int RulesMode = 1;
constexpr int MaxDrawingInLine = 72; // points

void setRatio(Kst::rational& ratio, const Kst::rational& value) {
    Kst::Check(value > Kst::rational(0));
    ratio = value;
}

class CLinesExtractionParams final : public ILinesExtractionParams {
public:
    int GetTextHeight() const override { return textHeight; }
    void SetTextHeight(int height) override { textHeight = height; }
    const Kst::rational& GetMaxWordGap() const override { return maxWordGap; }
    void SetMaxWordGap(const Kst::rational& gap) override { setRatio(maxWordGap, gap); }

    Kst::CPtr<ILinesExtractionParams> Clone() const override {
        return Kst::InterfaceCast<ILinesExtractionParams>(Kst::DuplicateObject(this));
    }
    bool IsEqual(const ILinesExtractionParams* other) const override {
        return textHeight == other->GetTextHeight() && maxWordGap == other->GetMaxWordGap();
    }
    void Serialize(Kst::CArchive& archive) override { SerializeValues(archive, textHeight, maxWordGap); }

private:
    int textHeight = -1;
    Kst::rational maxWordGap = UsualMaxWordGap;
};

class CWhiteSeparatorsParams final : public IWhiteSeparatorsParams {
public:
    bool IsScannedPage() const override { return isScannedPage; }
    void SetScannedPage(bool value) override { isScannedPage = value; }
    const Kst::rational& GetMinLength() const override { return minLength; }
    void SetMinLength(const Kst::rational& length) override { setRatio(minLength, length); }

    void Serialize(Kst::CArchive& archive) override { SerializeValues(archive, isScannedPage, minLength); }

private:
    bool isScannedPage = true;
    Kst::rational minLength{3};
};

void getWords(const CLineFragment& line, CWords& words) {
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
        words.Add(word.Ptr());
}

template <class TLines> CWords getLinesWords(const TLines& lines) {
    CWords words;
    for (const CLineFragment* line : lines)
        getWords(*line, words);
    return words;
}

class CObjectsExtractionSession final : public IObjectsExtractionSession, public IObjectsExtractionSessionPrivate {
public:
    Kst::CPtr<CLineFragments> BuildLines(const CWords& words, const CAreas& obstacles, IExtractedObjects* objects,
        ILinesExtractionParams* params) override {
        Kst::Check(objects != nullptr && params != nullptr);
        return BuildTextLines(words, obstacles, params->GetTextHeight(), params->GetMaxWordGap(),
            PointsToPixels(MaxDrawingInLine, objects->GetResolution()));
    }

    Kst::CPtr<CLineFragments> BuildLinesAtResolution(
        const CWords& words, const CAreas& obstacles, int resolution, ILinesExtractionParams* params) override {
        Kst::Check(params != nullptr);
        return BuildTextLines(words, obstacles, params->GetTextHeight(), params->GetMaxWordGap(),
            PointsToPixels(MaxDrawingInLine, resolution));
    }

    Kst::CPtr<CLineFragments> RebuildLines(const CLineFragments& lines, IExtractedObjects* objects) override {
        Kst::Check(objects != nullptr);
        const Kst::CPtr<CLineFragments> result = new CLineFragments(lines.Size());
        for (CLineFragment* line : lines)
            result->AddObject(line);
        return result;
    }

    Kst::CPtr<CWordFragments> ExtractWordFragments(const CLineFragments& lines, IExtractedObjects* objects) override {
        Kst::Check(objects != nullptr);
        return createContainer(getLinesWords(lines));
    }

    Kst::CPtr<CWordFragments> ExtractWordFragments(const CLineFragment& line, CExtendedRleImage*, int) override {
        CWords words;
        getWords(line, words);
        return createContainer(words);
    }

    Kst::CPtr<CWordFragment> CreateWordFragment(Image::IImage* image, bool isInverted) override {
        Kst::Check(image != nullptr);
        const std::vector<Kst::CPtr<CRasterComponent>> components = FindComponents(*image);
        if (components.empty())
            return nullptr;
        const Kst::CPtr<CRasterObjectInfo> rasterInfo = new CRasterObjectInfo;
        CSRect rect;
        for (const Kst::CPtr<CRasterComponent>& component : components) {
            component->SetInverted(isInverted);
            rasterInfo->AddComponent(component.Ptr());
            rect.UnionRect(component->GetRect());
        }
        const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
        word->SetInverted(isInverted);
        word->SetQuality(DrawnWordQuality);
        word->SetSecondQuality(CQuality::WorstQuality);
        word->SetRasterInfo(rasterInfo.Ptr());
        return word;
    }

    int MeasureTextHeight(const CWords& words, bool, int) override { return Folian::MeasureTextHeight(words); }
    int MeasureTextHeight(const CLineFragments& lines, bool, int) override {
        return Folian::MeasureTextHeight(getLinesWords(lines));
    }
    int MeasureVerticalTextHeight(const CWords& words, bool, int) override {
        return Folian::MeasureVerticalTextHeight(words);
    }
    int MeasureLineGap(const CWords& words, bool, int, int textHeight) override {
        return Folian::MeasureLineGap(words, textHeight);
    }
    int MeasureLineGap(const CLineFragments& lines, bool, int, int textHeight) override {
        return Folian::MeasureLineGap(getLinesWords(lines), textHeight);
    }
    int MeasureWordGap(const CWords& words, const CAreas& separators, int, int textHeight) override {
        return Folian::MeasureWordGap(words, separators, textHeight);
    }

    Kst::CPtr<CWhiteSeparators> FindWhiteSeparators(const Kst::CArray<CLineFragment*>& lines, const CAreas& obstacles,
        int, IWhiteSeparatorsParams* params) override {
        Kst::Check(params != nullptr);
        const Kst::CPtr<CWhiteSeparators> result = new CWhiteSeparators;
        const int textHeight = Folian::MeasureTextHeight(getLinesWords(lines));
        if (textHeight < 0)
            return result;
        Kst::CArray<CSRect> lineRects;
        for (const CLineFragment* line : lines)
            lineRects.Add(line->GetRect());
        Kst::CArray<CSRect> obstacleRects;
        for (const CRectangularArea* obstacle : obstacles)
            obstacleRects.Add(obstacle->GetRect());
        Kst::CArray<CWhiteBand> bands;
        CWhiteSeparatorsFinder(textHeight, params->IsScannedPage(), params->GetMinLength())
            .Find(lineRects, obstacleRects, bands);
        for (const CWhiteBand& band : bands)
            result->AddObject(new CWhiteSeparator(band.Rect, true, band.Quality));
        return result;
    }

    void CreateGradientImages(
        Image::IImage* gray, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) override {
        Kst::Check(gray != nullptr);
        Folian::CreateGradientImages(*gray, first, second);
    }

    Kst::CPtr<CBlackSeparators> FindBlackSeparators(Image::IImage* image, int mode) override {
        Kst::Check(image != nullptr && mode == RulesMode);
        const Kst::CPtr<Image::IImage> transposedImage = TransposeImage(*image);
        const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(*image);
        const Kst::CPtr<CBlackSeparators> result = new CBlackSeparators;
        std::vector<CFoundRule> rules[2];
        FindHorzRules(*image, {}, rules[false]);
        FindVertRules(*transposedImage, {}, rules[false], rules[true]);
        for (const bool isVertical : {false, true}) {
            for (const CFoundRule& rule : rules[isVertical])
                result->AddObject(createSeparator(rule, isVertical, *reader).Ptr());
        }
        return result;
    }

private:
    static Kst::CPtr<CWordFragments> createContainer(const CWords& words) {
        const Kst::CPtr<CWordFragments> result = new CWordFragments(words.Size());
        for (CWordFragment* word : words)
            result->AddObject(word);
        return result;
    }

    static Kst::CPtr<CBlackSeparator> createSeparator(
        const CFoundRule& rule, bool isVertical, Image::IRLEImageReader& reader) {
        const Kst::CPtr<CBlackSeparator> separator = new CBlackSeparator(rule.Rect, isVertical, rule.Quality);
        separator->SetOwnRegion(rule.Region.Ptr());
        const Kst::CPtr<CRasterObjectInfo> rasterInfo = new CRasterObjectInfo;
        rasterInfo->AddComponent(MeasureBlackPixels(reader, *rule.Region).Ptr());
        separator->SetRasterInfo(rasterInfo.Ptr());
        return separator;
    }
};

class CObjectsExtraction final : public IObjectsExtraction {
public:
    Kst::CPtr<IObjectsExtractionSession> CreateSession(Scrivo::IPageInfo* pageInfo) override {
        Kst::Check(pageInfo != nullptr);
        return new CObjectsExtractionSession;
    }
    Kst::CPtr<ILinesExtractionParams> CreateParameters(TLanguageKind) override { return new CLinesExtractionParams; }
    Kst::CPtr<IWhiteSeparatorsParams> CreateWhiteSeparatorsParams() override { return new CWhiteSeparatorsParams; }
};

const Kst::CClassRegistrar<CObjectsExtraction> extractionRegistrar(u"Folian.ObjectsExtraction");
const Kst::CClassRegistrar<CLinesExtractionParams> linesParamsRegistrar(u"Folian.LinesExtractionParams");
const Kst::CClassRegistrar<CWhiteSeparatorsParams> whiteParamsRegistrar(u"Folian.WhiteSeparatorsParams");

}

}
