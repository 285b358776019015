#pragma once

#include "Module/DocumentModel.h"
#include <Object.h>
#include <SelfRegister.h>

namespace Folian {

class CDocumentModelGenerator;

// What some generators want to know when they are made.
struct CModelGeneratorParams {
    bool IsOnlyModel = false; // no other model was requested
};

// Makes generators from the number of their model, for those who cannot know all of them. Each generator that takes part
// in the competition of models has a maker in its source file:
//
//     const CModelGeneratorMaker maker(DM_KeyValueModel,
//         [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CKeyValuePageGenerator; });
class CModelGeneratorMaker : public Gavrel::CSelfRegisterListNode<CModelGeneratorMaker> {
public:
    using TFunction = CDocumentModelGenerator* (*)(const CModelGeneratorParams& params);

    CModelGeneratorMaker(TDocumentModel model, TFunction function) : model(model), function(function) {}

    // Null for a model without a generator.
    static Kst::CPtr<CDocumentModelGenerator> Make(TDocumentModel model, const CModelGeneratorParams& params);

private:
    const TDocumentModel model;
    const TFunction function;
};

}

extern template class Gavrel::CSelfRegisterListNode<Folian::CModelGeneratorMaker>;
