#pragma once

#include <GridRange.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IBlock;
class IContainerBlock;
class ILayout;
class IPageObjects;
class ITableBlock;
class ITextAnalysisTarget;
class ITextBlock;
}

namespace Folian {

class CFoundBlock;
class CFoundChartBlock;
class CFoundCheckmarkBlock;
class CFoundContainerBlock;
class CFoundLayout;
class CFoundPictureBlock;
class CFoundTableBlock;
class CFoundTextBlock;
class IPageRecognizer;

// What the translation needs of the session that it works for.
class IFoundLayoutTranslatorSession {
public:
    virtual bool ShouldFindHandwrittenTexts() const = 0;
    // Finds the structure of a table that was left for later; null when none is found.
    virtual Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) = 0;
    // Tells a new block of the host how its text is to be read.
    virtual void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget& textBlock) = 0;

protected:
    ~IFoundLayoutTranslatorSession() = default;
};

// Turns what was found on a page into the host's blocks, whose regions are in pixels of the page image. Tables that
// were left for later get their structure now, also in the found layout.
class CFoundLayoutTranslator {
public:
    // The session must outlive the translator.
    CFoundLayoutTranslator(
        Scrivo::IPageObjects* page, IPageRecognizer* recognizer, IFoundLayoutTranslatorSession* session);
    ~CFoundLayoutTranslator();

    // The blocks are cut to the region, which is in image coordinates. Null: to the rectangle of the layout, or to the
    // page when it has none.
    Kst::CPtr<Scrivo::ILayout> TranslateLayout(CFoundLayout& layout, const Image::IRegion* region) const;
    Kst::CPtr<Scrivo::ITableBlock> TranslateTable(CFoundTableBlock& table, const Kst::CRect& imageRect) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> page;
    const Kst::CPtr<IPageRecognizer> recognizer;
    IFoundLayoutTranslatorSession* const session;

    Kst::CPtr<Image::IRegion> convertToImage(const Image::IRegion& region) const;
    Kst::CPtr<Image::IRegion> convertToImage(const Image::IRegion& region, const Image::IRegion& clip) const;
    Kst::CPoint convertToImage(Kst::CPoint point) const;
    Kst::CPtr<Image::IRegion> createPageRegion() const;
    Kst::CPtr<Image::IRegion> createLayoutRegion(const CFoundLayout& layout) const;

    // These answer null when nothing is left for the host.
    Kst::CPtr<Scrivo::IBlock> translateBlock(const Image::IRegion& clip, CFoundBlock& found) const;
    Kst::CPtr<Scrivo::IBlock> translatePicture(const Image::IRegion& clip, const CFoundPictureBlock& picture) const;
    Kst::CPtr<Scrivo::IBlock> translateChart(const Image::IRegion& clip, const CFoundChartBlock& chart) const;
    Kst::CPtr<Scrivo::IBlock> translateCheckmark(
        const Image::IRegion& clip, const CFoundCheckmarkBlock& checkmark) const;

    void translateContainer(
        const Image::IRegion& clip, const CFoundContainerBlock& container, Scrivo::IContainerBlock& block) const;

    Kst::CPtr<Scrivo::IBlock> translateTextBlock(const Image::IRegion& clip, const CFoundTextBlock& text) const;
    void setHandwriting(const CFoundTextBlock& text, Scrivo::ITextBlock& block) const;
    void detectTextOrientation(const CFoundTextBlock& text, Scrivo::ITextBlock& block) const;

    // How the grid of a table lies on the image.
    struct CGridTurn {
        bool IsTransposed = false;
        bool AreColumnsReversed = false; // before the transposition, as the rows
        bool AreRowsReversed = false;
        int ColumnsCount = 0;
        int RowsCount = 0;

        CGridRange Turn(CGridRange place) const;
    };

    Kst::CPtr<Scrivo::ITableBlock> translateTable(const Image::IRegion& clip, CFoundTableBlock& table) const;
    void fillTableBlock(const Image::IRegion& clip, const CFoundTableBlock& table, Scrivo::ITableBlock& block) const;
    CGridTurn addSeparators(const CFoundTableBlock& table, Scrivo::ITableBlock& block) const;

    Kst::CPtr<Scrivo::IContainerBlock> createVertWhiteSeparators(const Image::IRegion& layoutRegion) const;
};

}
