#pragma once

#include <initializer_list>
#include <PageRecognizer.h>

namespace Support {

// Answers what it is given and remembers where it was asked.
class CFakeRecognizer final : public Folian::IPageRecognizer {
public:
    Kst::CPtr<Folian::CRecognizedText> Text = new Folian::CRecognizedText;
    Kst::CArray<Folian::CRecognitionVariant> Variants;
    Folian::CRecognitionLanguages Languages;
    CSRect Rect;

    // The text becomes one line of words that were read for sure.
    void SetLine(std::initializer_list<const char16_t*> words) {
        Folian::CRecognizedLine line;
        for (const char16_t* const text : words) {
            Folian::CRecognizedWordVariant variant;
            variant.Text = text;
            for (const char16_t character : variant.Text)
                variant.Characters.Add({character, 55});
            variant.Confidence = 1;
            variant.Flags = 0x10;
            variant.Kind = 1;
            Folian::CRecognizedWord word;
            word.Variants.Add(variant);
            line.Words.Add(word);
        }
        Text = new Folian::CRecognizedText;
        Text->Lines.Add(line);
    }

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
