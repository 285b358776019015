#pragma once

#include <PageRecognizer.h>

namespace Support {

// Answers what it is given and remembers where it was asked.
class CFakeRecognizer final : public Folian::IPageRecognizer {
public:
    Kst::CPtr<Folian::CRecognizedText> Text;
    Kst::CArray<Folian::CRecognitionVariant> Variants;
    Folian::CRecognitionLanguages Languages;
    CSRect Rect;

    bool IsAvailable() const override { return true; }
    int GetMargin() const override { return 10; }
    Kst::CPtr<Folian::CRecognizedText> Recognize(const CSRect&, bool, int, int) override { return Text; }
    void RecognizeVariants(
        const CSRect& imageRect, bool, int, Kst::CArray<Folian::CRecognitionVariant>& variants) override {
        Rect = imageRect;
        variants = Variants;
    }
    const Folian::CRecognitionLanguages& GetLanguages() const override { return Languages; }
    Scrivo::IHandwritingSource* GetHandwritingSource() const override { return nullptr; }
    Kst::IObject* GetImageContext() const override { return nullptr; }
};

}
