#pragma once

namespace Folian {

class CMultyColumnDocumentModelInstance;
class CTextColumnDocumentModelObject;
class IExtractedObjects;

// Text that one instance reads as a single column and another one as several. Above 0 the single column is right: the
// others cut its paragraphs at usual gaps between words, or its tables.
int RateColumnAgainstColumns(const CTextColumnDocumentModelObject& column,
    const CMultyColumnDocumentModelInstance& columnsPage, const IExtractedObjects& extractedObjects);

}
