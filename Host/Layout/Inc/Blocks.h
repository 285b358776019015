#pragma once

#include <Array.h>
#include <Object.h>
#include <optional>
#include <Rect.h>
#include <Region.h>
#include <TextBlockSettings.h>
#include <TextOrientation.h>

// The blocks of a layout. Each is made by the name that stands at its interface. Pointers that a block returns live as
// long as the block; objects that are passed in are kept by reference.
namespace Scrivo {

class IPageInfo;

enum TBlockType {
    BT_Container,
    BT_Text,
    BT_Table,
    BT_RasterPicture,
    BT_VectorPicture,
    BT_Separator,
    BT_SeparatorsBox,
    BT_TableCell,
    BT_Checkmark
};

class IBlock : public virtual Kst::IObject {
public:
    // The place of the block in pixels of the page image. A new block has an empty one.
    virtual Image::IRegion* GetRegion() const = 0;
    virtual void SetRegion(Image::IRegion* region) = 0;

    virtual TBlockType GetType() const = 0;

    // -1 never set, 0 background or auxiliary, 1 ordinary, 2 marked (a checked checkmark, marked text).
    virtual int GetMode() const = 0;
    virtual void SetMode(int mode) = 0;

    // Only containers and separators boxes take children. Table cells are no children.
    virtual int GetChildCount() const = 0;
    virtual IBlock* GetChild(int index) const = 0;
    virtual void InsertChild(IBlock* child, int index) = 0;
    virtual void AppendChild(IBlock* child) = 0;
};

// "Scrivo.ContainerBlock"
class IContainerBlock : public virtual IBlock {};

// "Scrivo.SeparatorsBoxBlock"
class ISeparatorsBoxBlock : public virtual IBlock {};

// "Scrivo.VectorPictureBlock"
class IVectorPictureBlock : public virtual IBlock {};

class ITextAnalysisTarget {
public:
    virtual ~ITextAnalysisTarget() = default;

    // Takes over how the text is to be read; all objects are copied. Without a source handwriting is not wanted,
    // without a fixed orientation the rotation is open.
    virtual void AnalyzeText(const IPageInfo* pageInfo, const ITextBlockAnalysisParams* params,
        const IHandwritingSource* source, const ITextOrientation* fixedOrientation, int inversion) = 0;
};

// "Scrivo.TextBlock"
class ITextBlock : public virtual IBlock, public ITextAnalysisTarget {
public:
    // The block's own objects, to be filled with Kst::CopyObject.
    virtual IPageInfo* GetPageInfo() const = 0;
    virtual ITextBlockAnalysisParams* GetAnalysisParams() const = 0;
    virtual IHandwritingSource* GetHandwritingSource() const = 0;
    virtual ITextOrientation* GetTextOrientation() const = 0; // the rotation is open at first

    // -1 not known, 0 dark on light, 1 light on dark.
    virtual int GetInversion() const = 0;
    virtual void SetInversion(int inversion) = 0;

    virtual bool IsFromTextExtraction() const = 0;
    virtual void SetFromTextExtraction(bool isFromTextExtraction) = 0;

    virtual std::optional<unsigned char> GetOptionalFlag() const = 0;
    virtual void SetOptionalFlag(std::optional<unsigned char> flag) = 0;

    // 0 printed, 2 handwritten, 5 a further kind of the analysis.
    virtual int GetTextKind() const = 0;
    virtual void SetTextKind(int kind) = 0;

    // 2: look for handwriting in the whole block.
    virtual int GetHandwritingMark() const = 0;
    virtual void SetHandwritingMark(int mark) = 0;

    // The places of the lines or the handwriting. None means the whole block.
    virtual const Kst::CArray<Kst::CPtr<Image::IRegion>>& GetTextRegions() const = 0;
    virtual void AddTextRegion(Image::IRegion* region) = 0;
};

class ITableCell : public virtual IBlock {
public:
    // Always an ITextBlock.
    virtual IBlock* GetContent() const = 0;

    virtual int GetColumn() const = 0;
    virtual int GetColumnCount() const = 0;
    virtual int GetRow() const = 0;
    virtual int GetRowCount() const = 0;
};

// "Scrivo.TableBlock", also an IPropertySet. First add the separators in ascending order, then join cells; the first
// call about cells fixes the grid. Every place of the grid is a cell of its own until a span joins it with others.
class ITableBlock : public virtual IBlock, public ITextAnalysisTarget {
public:
    // The pixels at x and y belong to the cells right of and below the separator.
    virtual void AddColumnSeparator(int x) = 0;
    virtual void AddRowSeparator(int y) = 0;

    virtual int GetColumnCount() const = 0;
    virtual int GetRowCount() const = 0;

    // Spans must not overlap.
    virtual void SetCellSpan(int column, int columnCount, int row, int rowCount) = 0;

    // The cell that covers the place; null outside the grid.
    virtual ITableCell* GetCell(int column, int row) = 0;

    // All cells, ordered by row, then column.
    virtual int GetCellCount() = 0;
    virtual ITableCell* GetCellAt(int index) = 0;
};

enum TPictureKind : unsigned {
    PIK_Picture,
    PIK_Screenshot,
    PIK_Chart,
    PIK_SealOrSignature,
    PIK_Handwriting,
    PIK_Seal, // found after the other blocks
    PIK_OtherHandwriting, // no analysis makes one
    PIK_SurePicture // of fixed quality
};

// "Scrivo.RasterPictureBlock"
class IRasterPictureBlock : public virtual IBlock {
public:
    // A `TPictureKind`; other numbers are kept as given.
    virtual unsigned GetPictureKind() const = 0;
    virtual void SetPictureKind(unsigned kind) = 0;

    // Numbers of the document's own images that the picture consists of.
    virtual void AddImage(unsigned number) = 0;
    virtual const Kst::CArray<unsigned>& GetImages() const = 0;
};

// "Scrivo.SeparatorBlock"
class ISeparatorBlock : public virtual IBlock {
public:
    virtual Kst::CPoint GetStart() const = 0;
    virtual void SetStart(Kst::CPoint start) = 0;
    virtual Kst::CPoint GetEnd() const = 0;
    virtual void SetEnd(Kst::CPoint end) = 0;

    // -1 white, 0 solid, 1 dotted.
    virtual int GetStyle() const = 0;
    virtual void SetStyle(int style) = 0;

    // Pixels.
    virtual int GetThickness() const = 0;
    virtual void SetThickness(int thickness) = 0;

    virtual bool IsInverted() const = 0;
    virtual void SetInverted(bool isInverted) = 0;
};

// "Scrivo.CheckmarkBlock". A checked one has mode 2.
class ICheckmarkBlock : public virtual IBlock {
public:
    virtual int GetCheckmarkKind() const = 0;
    virtual void SetCheckmarkKind(int kind) = 0;

    virtual IOrientation* GetOrientation() const = 0;

    virtual int GetInversion() const = 0;
    virtual void SetInversion(int inversion) = 0;
};

}
