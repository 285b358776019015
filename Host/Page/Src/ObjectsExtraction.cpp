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

// The switches A to E of a settings interface.
template <class TInterface> class CWithFlags : public TInterface {
public:
    bool GetFlagA() const override { return flagA; }
    void SetFlagA(bool flag) override { flagA = flag; }
    bool GetFlagB() const override { return flagB; }
    void SetFlagB(bool flag) override { flagB = flag; }
    bool GetFlagC() const override { return flagC; }
    void SetFlagC(bool flag) override { flagC = flag; }
    bool GetFlagD() const override { return flagD; }
    void SetFlagD(bool flag) override { flagD = flag; }
    bool GetFlagE() const override { return flagE; }
    void SetFlagE(bool flag) override { flagE = flag; }

    Kst::CPtr<TInterface> Clone() const override { return Kst::InterfaceCast<TInterface>(Kst::DuplicateObject(this)); }
    bool IsEqual(const TInterface* other) const override { return Kst::IsEqualBySerialization(this, other); }

protected:
    bool flagA = false;
    bool flagB = false;
    bool flagC = false;
    bool flagD = false;
    bool flagE = false;
};

void setRatio(Kst::rational& ratio, const Kst::rational& value) {
    Kst::Check(value > Kst::rational(0));
    ratio = value;
}

class CLinesExtractionParams final : public CWithFlags<ILinesExtractionParams> {
public:
    int GetTextHeight() const override { return textHeight; }
    void SetTextHeight(int height) override { textHeight = height; }
    const Kst::rational& GetRatioA() const override { return ratioA; }
    void SetRatioA(const Kst::rational& ratio) override { setRatio(ratioA, ratio); }
    const Kst::rational& GetRatioB() const override { return ratioB; }
    void SetRatioB(const Kst::rational& ratio) override { setRatio(ratioB, ratio); }
    const Kst::rational& GetRatioC() const override { return ratioC; }
    void SetRatioC(const Kst::rational& ratio) override { setRatio(ratioC, ratio); }

    void Serialize(Kst::CArchive& archive) override {
        SerializeValues(archive, textHeight, ratioA, ratioB, ratioC, flagA, flagB, flagC, flagD, flagE);
    }

private:
    int textHeight = -1;
    Kst::rational ratioA = UsualMaxWordGap;
    Kst::rational ratioB{1};
    Kst::rational ratioC{2};
};

class CObjectsExtractionOptions final : public CWithFlags<IObjectsExtractionOptions> {
public:
    void Serialize(Kst::CArchive& archive) override { SerializeValues(archive, flagA, flagB, flagC, flagD, flagE); }
};

class CWhiteSeparatorsParams final : public IWhiteSeparatorsParams {
public:
    bool GetFlag() const override { return isScannedPage; }
    void SetFlag(bool flag) override { isScannedPage = flag; }
    const Kst::rational& GetMinLength() const override { return minLength; }
    void SetMinLength(const Kst::rational& textHeights) override { setRatio(minLength, textHeights); }
    const Kst::rational& GetTolerance() const override { return tolerance; }
    void SetTolerance(const Kst::rational& value) override { tolerance = value; }

    void Serialize(Kst::CArchive& archive) override { SerializeValues(archive, isScannedPage, minLength, tolerance); }

private:
    bool isScannedPage = true;
    Kst::rational minLength{3};
    Kst::rational tolerance{1, 10};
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
        ILinesExtractionParams* params, IObjectsExtractionOptions*) override {
        Kst::Check(objects != nullptr && params != nullptr);
        return BuildTextLines(words, obstacles, params->GetTextHeight(), params->GetRatioA(),
            PointsToPixels(MaxDrawingInLine, objects->GetResolution()));
    }

    Kst::CPtr<CLineFragments> BuildLinesAtResolution(
        const CWords& words, const CAreas& obstacles, int resolution, ILinesExtractionParams* params) override {
        Kst::Check(params != nullptr);
        return BuildTextLines(words, obstacles, params->GetTextHeight(), params->GetRatioA(),
            PointsToPixels(MaxDrawingInLine, resolution));
    }

    Kst::CPtr<CLineFragments> RebuildLines(
        const CLineFragments& lines, IExtractedObjects* objects, IObjectsExtractionOptions*) override {
        Kst::Check(objects != nullptr);
        const Kst::CPtr<CLineFragments> result = new CLineFragments(lines.Size());
        for (CLineFragment* line : lines)
            result->AddObject(line);
        return result;
    }

    Kst::CPtr<CWordFragments> ExtractWordFragments(
        const CLineFragments& lines, IExtractedObjects* objects, IObjectsExtractionOptions*) override {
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
        CWhiteSeparatorsFinder(textHeight, params->GetFlag(), params->GetMinLength())
            .Find(lineRects, obstacleRects, {}, bands);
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
        rules[false] = FindHorzRules(*image, {});
        rules[true] = FindVertRules(*transposedImage, {}, rules[false]);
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
    Kst::CPtr<IObjectsExtractionOptions> CreateOptions() override { return new CObjectsExtractionOptions; }
    Kst::CPtr<IWhiteSeparatorsParams> CreateWhiteSeparatorsParams() override { return new CWhiteSeparatorsParams; }
};

const Kst::CClassRegistrar<CObjectsExtraction> extractionRegistrar(u"Folian.ObjectsExtraction");
const Kst::CClassRegistrar<CLinesExtractionParams> linesParamsRegistrar(u"Folian.LinesExtractionParams");
const Kst::CClassRegistrar<CObjectsExtractionOptions> optionsRegistrar(u"Folian.ObjectsExtractionOptions");
const Kst::CClassRegistrar<CWhiteSeparatorsParams> whiteParamsRegistrar(u"Folian.WhiteSeparatorsParams");

}

}
