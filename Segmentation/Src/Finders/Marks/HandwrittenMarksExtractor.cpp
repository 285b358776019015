#include "Finders/Marks/HandwrittenMarksExtractor.h"

#include "Finders/Marks/DnnBasedHandwrittenMarkExtractor.h"
#include "Finders/Marks/HandwrittenTextFinder.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int UsualTextHeight = 8; // points

}

CHandwrittenMarksExtractor::CHandwrittenMarksExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects)
    : area(area), pageObjects(pageObjects) {
    Kst::Check(pageObjects != nullptr);
}

CHandwrittenMarksExtractor::~CHandwrittenMarksExtractor() = default;

void CHandwrittenMarksExtractor::Extract(
    const Image::IRegion* excludedArea, Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks) {
    if (FindHandwriting && UseNetwork) {
        CDnnBasedHandwrittenMarkExtractor(pageObjects.Ptr()).Extract(area.Ptr(), marks);
        return;
    }
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    CWords words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(CSRect(area->GetBoundingRect()), words);
    int textHeight = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
                         ->CreateSession(pageObjects->GetPageInfo())
                         ->MeasureTextHeight(words, false, extractedObjects.GetResolution());
    if (textHeight == -1) // nothing there can be read
        textHeight = ConvertPointsToPixels(UsualTextHeight, extractedObjects.GetResolution());

    CHandwrittenTextFinder finder(extractedObjects, area.Ptr(), excludedArea, textHeight);
    finder.FastClassification = pageObjects->GetPageInfo()->AreSeparatorsTrusted();
    finder.MarksMode = FindHandwriting;
    finder.LinkMergedRegions = FindHandwriting;
    Kst::CList<CHandwrittenText> texts;
    finder.Find(texts);
    for (const CHandwrittenText* text = texts.GetFirst(); text != nullptr; text = texts.GetNext(text)) {
        if (!area->ContainsRegion(*text->Region))
            continue;
        const Kst::CPtr<CHandwrittenMarkDocumentModelObject> mark = new CHandwrittenMarkDocumentModelObject(
            text->Region.Ptr(), text->TextQuality, text->PictureQuality, pageObjects.Ptr());
        if (FindHandwriting)
            mark->SetKind(HMK_HandwrittenText);
        marks.Add(mark);
    }
}

}
