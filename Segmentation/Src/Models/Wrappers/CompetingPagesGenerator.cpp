/*
 * Orders the instances of a page and of its changed copy in one list and shuts out generators that
 * have had their turn. Instances are told apart by the page objects they belong to.
 */
#include "Models/Wrappers/CompetingPagesGenerator.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Wrappers/TransformedPageModel.h"

namespace Folian {

void CCompetingPagesGenerator::AddLayoutChild(unsigned removedModels) {
    // Changed as a copy, so the other children can still get the removed models.
    CDocumentModelContext context = GetContext();
    context.RemoveRequestedModels(removedModels);
    const Kst::CPtr<CDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator(context.GetRxycPage());
    AddChild(generator.Ptr());
    generator->EnsurePrepared(context);
}

void CCompetingPagesGenerator::InsertInstances(const CInstances& source, CInstances& target) const {
    for (const Kst::CPtr<CDocumentModelInstance>& instance : source) {
        const CQuality quality = instance->GetQuality();
        // The list rises in quality. Given page instances of 300 and 500, another 500 of the page
        // goes to position 1, but one of the copy goes behind its equal, to position 2.
        int position = 0;
        while (position < target.Size() && target[position]->GetQuality() < quality)
            position++;
        if (!IsFromThisPage(*instance)) {
            while (position < target.Size() && target[position]->GetQuality() == quality &&
                IsFromThisPage(*target[position]))
                position++;
        }
        InsertInstance(target, instance, position);
    }
}

bool CCompetingPagesGenerator::ShouldKeepOrder(
    const CDocumentModelGenerator& earlier, const CDocumentModelGenerator& later) const {
    // False only for a layout generator followed by one for a transformed page.
    return Kst::TryCast<const CLayoutDocumentModelGenerator>(&earlier) == nullptr ||
        Kst::TryCast<const CTransformedPageGenerator>(&later) == nullptr;
}

void CCompetingPagesGenerator::ApplyRules(CDocumentModelGenerator& child, const CDocumentModelInstance* instance) {
    if (instance == nullptr)
        return;
    // The child itself is excluded in either case, hence a single instance from each.
    if (instance->GetQuality() >= sureQuality)
        ExcludeOthers(child);
    Exclude(child);
}

bool CCompetingPagesGenerator::IsFromThisPage(const CDocumentModelInstance& instance) const {
    return instance.GetPageObjects() == GetContext().GetPageObjects();
}

}
