/*
 * Declares the pairwise rules that settle which of two overlapping objects of different types is
 * kept, and the context handed to each of them. A preference rule has no tie: true keeps the first
 * object, false the second. The parameters stand in the order of the types in the resolver's table
 * of pairs, so a caller that holds the objects the other way round must swap them and negate the
 * answer. The coexistence rule is asked before the preference, and a true answer there leaves both
 * objects in place.
 */
#pragma once

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CChartDocumentModelObject;
class CDocumentModelObject;
class CHandwrittenMarkDocumentModelObject;
class CIndependentCellsAgglomerate;
class CPictureDocumentModelObject;
class CScreenshotDocumentModelObject;
class CTableDocumentModelObject;
class CTableOfContentsDocumentModelObject;
class IPageRecognizer;

// What the rules about two conflicting objects may ask.
struct CConflictContext {
    // Plain pointers keep nothing alive, so a context must not outlive whoever holds the page
    // objects and the recognizer. The resolver has CPtr members for both beside its own context.
    Scrivo::IPageObjects* PageObjects;
    IPageRecognizer* Recognizer; // or null
    int Distance; // pixels: the tolerance of many geometric tests, about the height of small text
    // Needed to turn sizes given in points into pixels; the resolver takes it from the extracted
    // objects of the page.
    int Resolution;
};

// Each of these tells whether the first of two overlapping objects wins. Tables, charts, pictures and screenshots must
// be calculated.
bool PreferTableToTableOfContents(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CTableOfContentsDocumentModelObject& toc);
bool PreferTableToPicture(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CPictureDocumentModelObject& picture);
bool PreferTableToScreenshot(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CScreenshotDocumentModelObject& screenshot);
bool PreferTableToChart(
    const CConflictContext& context, const CTableDocumentModelObject& table, const CChartDocumentModelObject& chart);
bool PreferTableToAgglomerate(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CIndependentCellsAgglomerate& agglomerate);
bool PreferTableOfContentsToPicture(const CConflictContext& context, const CTableOfContentsDocumentModelObject& toc,
    const CPictureDocumentModelObject& picture);
bool PreferTableOfContentsToScreenshot(const CConflictContext& context, const CTableOfContentsDocumentModelObject& toc,
    const CScreenshotDocumentModelObject& screenshot);
bool PreferTableOfContentsToChart(const CConflictContext& context, const CTableOfContentsDocumentModelObject& toc,
    const CChartDocumentModelObject& chart);
bool PreferPictureToScreenshot(const CConflictContext& context, const CPictureDocumentModelObject& picture,
    const CScreenshotDocumentModelObject& screenshot);
bool PreferPictureToChart(const CConflictContext& context, const CPictureDocumentModelObject& picture,
    const CChartDocumentModelObject& chart);
// Takes both objects by their base class, so its signature is already that of the table of pairs
// and it is entered there without a casting wrapper.
bool PreferPictureToAgglomerate(
    const CConflictContext& context, const CDocumentModelObject& picture, const CDocumentModelObject& agglomerate);
bool PreferPictureToHandwrittenMark(const CConflictContext& context, const CPictureDocumentModelObject& picture,
    const CHandwrittenMarkDocumentModelObject& mark);
bool PreferScreenshotToChart(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot,
    const CChartDocumentModelObject& chart);
bool PreferScreenshotToAgglomerate(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot,
    const CIndependentCellsAgglomerate& agglomerate);
bool PreferChartToAgglomerate(const CConflictContext& context, const CChartDocumentModelObject& chart,
    const CIndependentCellsAgglomerate& agglomerate);

// Both stay: the picture only touches the drawn top or bottom border of the table.
bool CanTableAndPictureCoexist(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CPictureDocumentModelObject& picture);

}
