#pragma once

#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"

namespace Folian {

class CTextColumnDocumentModelObject;
class IExtractedObjects;

// How much the running titles at one end of a page stand apart from a text column of another reading, which may hold the
// same lines: above 0 they do, below 0 they look like lines of the column.
int RateTitlesInColumn(const CRunningTitles::CTitles& titles, const CTextColumnDocumentModelObject& column,
    const IExtractedObjects& extractedObjects);

}
