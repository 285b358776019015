#pragma once

#include "Module/TableStructureModel.h"
#include "Objects/Tables/TableCellsStructure.h"
#include "Objects/Tables/TableGridStructure.h"
#include "Objects/Tables/TableHeaderStructureModel.h"
#include <LineFragment.h>
#include <optional>

namespace Folian {

class ITableAnalysisParams;

// The extent of a row or a column, as the generator of a structure saw it.
struct CTableBand {
    int Begin = 0;
    int End = 0;
};

// One hypothesis about the rows, columns and cells of a table. The generator of a structure makes it, gives it a grid,
// a header and merged cells, and rates it; from then on it is only read, and shared:
//
//     const Kst::CPtr<CTableStructure> structure = new CTableStructure(rect, textHeight, model, lines, words, ...);
//     structure->SetGrid(grid);
//     structure->SetHeader(headerKind, leftColumns, topRows, 0, 0);
//     CEmptyTableCellsMerger(*structure).Merge();
//     structure->SetQuality(quality);
class CTableStructure : public CRectangularObject {
public:
    // The text height is in pixels, -1 when unknown. The words may be null.
    CTableStructure(const CSRect& rect, int textHeight, TTableStructureModel model, Kst::CPtr<CLineFragments> lines,
        Kst::CPtr<CWordFragments> words, const Kst::CArray<CTableBand>& rowBands,
        const Kst::CArray<CTableBand>& columnBands, int resolution);
    ~CTableStructure() override;

    // A table of one cell without borders. Of the lines it takes those that reach into the rectangle.
    static Kst::CPtr<CTableStructure> CreateWithoutSplits(const CSRect& rect, int textHeight,
        TTableStructureModel model, CLineFragments& allLines, Kst::CPtr<CWordFragments> words, int resolution);

    TTableStructureModel GetModel() const { return model; }
    int GetTextHeight() const { return textHeight; }
    int GetResolution() const { return resolution; }
    CLineFragments& GetLines() const { return *lines; }
    CWordFragments* GetWords() const { return words.Ptr(); }
    const Kst::CArray<CTableBand>& GetRowBands() const { return rowBands; }
    const Kst::CArray<CTableBand>& GetColumnBands() const { return columnBands; }
    const CQuality& GetQualityRef() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    bool IsRightToLeft() const { return isRightToLeft; } // its first column is the right one
    void SetRightToLeft(bool value) { isRightToLeft = value; }

    // All that follows needs a grid. It also makes the cells anew; the segments of its splits come with `UpdateGrid`.
    void SetGrid(Kst::CPtrOwner<CTableGridStructure> newGrid);
    const CTableGridStructure& GetGrid() const;
    const CTableCellsStructure& GetCells() const;
    CTableGridStructure& GetGridForChange();
    CTableCellsStructure& GetCellsForChange();
    // After cells are merged: drops the splits that no cell has as a border.
    void RemoveRedundantSplits();
    // After any change of the cells: tells the splits which cells they have.
    void UpdateGrid();

    int GetRowsCount() const { return GetGrid().GetHorzSplits().Size() + 1; }
    int GetColumnsCount() const { return GetGrid().GetVertSplits().Size() + 1; }
    bool HasMergedCells() const;
    bool IsBoundExplicit() const { return GetGrid().IsBoundExplicit(); }

    // How many rows and columns at each side are the header.
    void SetHeader(TTableHeaderStructureModel kind, int leftColumns, int topRows, int rightColumns, int bottomRows);
    TTableHeaderStructureModel GetHeaderKind() const { return headerKind; }
    int GetLeftHeaderColumnsCount() const { return headerSizes[TCS_Left]; }
    int GetTopHeaderRowsCount() const { return headerSizes[TCS_Top]; }
    int GetRightHeaderColumnsCount() const { return headerSizes[TCS_Right]; }
    int GetBottomHeaderRowsCount() const { return headerSizes[TCS_Bottom]; }

    // These are computed once for the present grid, cells and header.
    const CSRect& GetBodyRect() const; // without the header
    CSRect GetTopHeaderRect() const;
    const CSRect& GetContentRect() const; // of all cells
    // What the rules along the edges enclose, with the text of the cells when that is not the whole table.
    const CSRect& GetFrameRect() const;
    int GetWordSpacingInPuncts() const; // typical space between words, in pixels
    bool IsExplicitSeparatorsTable() const; // everything is drawn and nothing goes on in white
    bool IsSingleLineBody() const; // no body cell has two rows of text
    bool IsPurelyWhiteTable() const; // nothing is drawn

private:
    struct CFlags {
        bool IsExplicitSeparatorsTable = true;
        bool IsSingleLineBody = true;
        bool IsPurelyWhiteTable = true;
    };
    struct CMeasures {
        std::optional<CSRect> ContentRect;
        std::optional<CSRect> FrameRect;
        std::optional<CSRect> BodyRect;
        std::optional<int> WordSpacing;
        std::optional<CFlags> Flags;
    };

    const int textHeight;
    const TTableStructureModel model;
    const int resolution;
    TTableHeaderStructureModel headerKind = THM_Empty;
    int headerSizes[4] = {}; // columns or rows, by side
    bool isRightToLeft = false;
    CQuality quality;
    Kst::CPtr<CLineFragments> lines;
    Kst::CPtr<CWordFragments> words;
    Kst::CArray<CTableBand> rowBands;
    Kst::CArray<CTableBand> columnBands;
    Kst::CPtrOwner<CTableGridStructure> grid; // outlives the cells, which point into it
    Kst::CPtrOwner<CTableCellsStructure> cells;
    mutable CMeasures measures;

    CSRect calculateBodyRect() const;
    CSRect calculateFrameRect() const;
    int calculateWordSpacing() const;
    const CFlags& getFlags() const;
    CFlags calculateFlags() const;
    bool isSingleLineCell(const CTableCell& cell) const;
};

// The models that may be tried, as a set of TTableStructureModel.
unsigned GetEnabledTableStructureModels(const ITableAnalysisParams* params);

}
