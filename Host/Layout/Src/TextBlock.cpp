#include <Blocks.h>

#include "Block.h"

#include <PageInfo.h>

namespace Scrivo {

namespace {

class CTextBlock : public CBlock<ITextBlock, BT_Text> {
public:
    CTextBlock() { textOrientation->GetOrientation()->SetRotation(RT_Undefined); }

    IPageInfo* GetPageInfo() const override { return pageInfo.Ptr(); }
    ITextBlockAnalysisParams* GetAnalysisParams() const override { return params.Ptr(); }
    IHandwritingSource* GetHandwritingSource() const override { return source.Ptr(); }
    ITextOrientation* GetTextOrientation() const override { return textOrientation.Ptr(); }

    int GetInversion() const override { return inversion; }
    void SetInversion(int value) override {
        Kst::Check(-1 <= value && value <= 1);
        inversion = value;
    }

    bool IsFromTextExtraction() const override { return isFromTextExtraction; }
    void SetFromTextExtraction(bool value) override { isFromTextExtraction = value; }

    std::optional<unsigned char> GetOptionalFlag() const override { return optionalFlag; }
    void SetOptionalFlag(std::optional<unsigned char> value) override { optionalFlag = value; }

    int GetTextKind() const override { return kind; }
    void SetTextKind(int value) override { kind = value; }

    int GetHandwritingMark() const override { return handwritingMark; }
    void SetHandwritingMark(int value) override { handwritingMark = value; }

    const Kst::CArray<Kst::CPtr<Image::IRegion>>& GetTextRegions() const override { return textRegions; }
    void AddTextRegion(Image::IRegion* region) override {
        Kst::Check(region != nullptr);
        textRegions.Add(region);
    }

    void AnalyzeText(const IPageInfo* newPageInfo, const ITextBlockAnalysisParams* newParams,
        const IHandwritingSource* newSource, const ITextOrientation* fixedOrientation, int newInversion) override {
        Kst::CopyObject(newPageInfo, pageInfo.Ptr());
        Kst::CopyObject(newParams, params.Ptr());
        if (newSource != nullptr)
            Kst::CopyObject(newSource, source.Ptr());
        else
            source->SetFlags(0);
        if (fixedOrientation != nullptr)
            Kst::CopyObject(fixedOrientation, textOrientation.Ptr());
        else
            textOrientation->GetOrientation()->SetRotation(RT_Undefined);
        SetInversion(newInversion);
    }

    void Serialize(Kst::CArchive& archive) override {
        CBlock::Serialize(archive);
        pageInfo->Serialize(archive);
        params->Serialize(archive);
        source->Serialize(archive);
        textOrientation->Serialize(archive);
        archive.SerializeSmallValue(inversion);
        archive.SerializeBool(isFromTextExtraction);
        int storedFlag = optionalFlag ? *optionalFlag : -1;
        archive.SerializeSmallValue(storedFlag);
        optionalFlag =
            storedFlag < 0 ? std::nullopt : std::optional<unsigned char>(static_cast<unsigned char>(storedFlag));
        archive.SerializeInt(kind);
        archive.SerializeInt(handwritingMark);
        SerializeList(archive, textRegions);
    }

private:
    Kst::CPtr<IPageInfo> pageInfo = Kst::CreateObject<IPageInfo>(u"Scrivo.PageInfo");
    Kst::CPtr<ITextBlockAnalysisParams> params =
        Kst::CreateObject<ITextBlockAnalysisParams>(u"Scrivo.TextBlockAnalysisParams");
    Kst::CPtr<IHandwritingSource> source = Kst::CreateObject<IHandwritingSource>(u"Scrivo.HandwritingSource");
    Kst::CPtr<ITextOrientation> textOrientation = Kst::CreateObject<ITextOrientation>(u"Scrivo.TextOrientation");
    int inversion = -1;
    bool isFromTextExtraction = false;
    std::optional<unsigned char> optionalFlag;
    int kind = 0;
    int handwritingMark = 0;
    Kst::CArray<Kst::CPtr<Image::IRegion>> textRegions;
};

const Kst::CClassRegistrar<CTextBlock> textClass(u"Scrivo.TextBlock");

}

}
