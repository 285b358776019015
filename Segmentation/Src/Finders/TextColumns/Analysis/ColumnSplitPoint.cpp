#include "Finders/TextColumns/Analysis/ColumnSplitPoint.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"

namespace Folian::TextColumnAnalysis {

CSplitPoint::CSplitPoint() = default;

CSplitPoint::~CSplitPoint() = default;

}
