/*
 * Asks the registered makers in turn and lets the first one with the wanted model number make the
 * generator; without a match the answer is null.
 */
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Framework/DocumentModelGenerator.h"

template class Gavrel::CSelfRegisterListNode<Folian::CModelGeneratorMaker>;

namespace Folian {

Kst::CPtr<CDocumentModelGenerator> CModelGeneratorMaker::Make(
    TDocumentModel model, const CModelGeneratorParams& params) {
    for (const CModelGeneratorMaker* maker = GetFirst(); maker != nullptr; maker = maker->GetNext()) {
        if (maker->model == model)
            return maker->function(params);
    }
    return nullptr;
}

}
