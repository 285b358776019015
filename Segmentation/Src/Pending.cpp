// Bodies of classes that are not built yet. They answer that nothing was found.

#include "Pending.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <Blocks.h>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Region.h>

namespace Folian {

// Document models

// Models that are not built yet are left out of a request. When only the last resorts are left, text is read as it stands.
unsigned CorrectRequestedModels(unsigned models) {
    // The layout generator makes no generators of these.
    constexpr unsigned NotMadeModels = GetModelsMask(DM_InvertedModel, DM_PriceListModel);
    constexpr unsigned LastResorts = GetModelsMask(DM_EmergencyModel, DM_RtlModel);
    // They need another model to read the text of the page.
    constexpr unsigned HelpingModels = GetModelsMask(
        DM_TwoPagesModel, DM_SkewedModel, DM_RunningTitlesModel, DM_EmptyPageModel, DM_LegalPreprintedModel);
    const unsigned knownModels = CModelGeneratorMaker::GetKnownModels();
    const unsigned missingModels = models & ~NotMadeModels & ~knownModels;
    if (missingModels == 0)
        return models;
    const bool isAnyLeft = (models & knownModels & ~LastResorts & ~HelpingModels) != 0;
    return isAnyLeft ? models & ~missingModels
                     : (models & knownModels & HelpingModels) | GetModelsMask(DM_TextOnlyModel);
}

}
