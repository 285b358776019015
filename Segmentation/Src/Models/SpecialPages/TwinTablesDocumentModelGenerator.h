#pragma once

#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/SpecialPages/TwinTablesModelInstance.h"
#include <Rect.h>

namespace Folian {

class CLineFragments;

// Finds a frame with a rule near its middle and equally many rules on both sides of that, and reads it as two tables. Each
// attempt does one step, so that the costly ones are spared when another model is better.
class CTwinTablesDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CTwinTablesDocumentModelGenerator();
    ~CTwinTablesDocumentModelGenerator() override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    using CParagraphs = CTwinTablesModelInstance::CParagraphs;

    CSRect boxRect;
    CShortInterval middleRule; // columns
    Kst::CPtr<CLineFragments> tableLines;
    int textHeight = -1;
    bool areParagraphsRead = false;
    CParagraphs paragraphsAbove;
    CParagraphs paragraphsBelow;
    CQuality surroundingsQuality;
    Kst::CPtr<CTwinTablesDocumentModelObject> twinTables;

    bool findFrame();
    Kst::CArray<int> buildRulesProfile() const;
    CShortInterval findMiddleRule(const Kst::CArray<int>& profile) const;

    bool readTableLines();
    CParagraphs readParagraphs(int top, int bottom) const;
    CQuality calculateSurroundingsQuality() const;
    CQuality calculateSideQuality(const CParagraphs& paragraphs) const;
    CQuality calculateSurroundingsWeight() const;
    bool analyseTables();
};

}
