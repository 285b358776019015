#include <TextBlockSettings.h>

#include "ContentArchive.h"

namespace Scrivo {

namespace {

class CTextBlockAnalysisParams : public ITextBlockAnalysisParams {
public:
    int GetAnalysisMode() const override { return mode; }
    void SetAnalysisMode(int value) override { mode = value; }

    bool GetDetectOrientation() const override { return shouldDetectOrientation; }
    void SetDetectOrientation(bool value) override { shouldDetectOrientation = value; }

    bool GetDetectInversion() const override { return shouldDetectInversion; }
    void SetDetectInversion(bool value) override { shouldDetectInversion = value; }

    void Serialize(Kst::CArchive& archive) override {
        SerializeVersion(archive);
        archive.SerializeInt(mode);
        archive.SerializeBool(shouldDetectOrientation);
        archive.SerializeBool(shouldDetectInversion);
    }

private:
    int mode = 0;
    bool shouldDetectOrientation = false;
    bool shouldDetectInversion = false;
};

class CHandwritingSource : public IHandwritingSource {
public:
    unsigned GetFlags() const override { return flags; }
    void SetFlags(unsigned value) override { flags = value; }

    void Serialize(Kst::CArchive& archive) override {
        SerializeVersion(archive);
        SerializeUnsigned(archive, flags);
    }

private:
    unsigned flags = 0;
};

const Kst::CClassRegistrar<CTextBlockAnalysisParams> paramsClass(u"Scrivo.TextBlockAnalysisParams");
const Kst::CClassRegistrar<CHandwritingSource> sourceClass(u"Scrivo.HandwritingSource");

}

}
