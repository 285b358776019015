/*
 * Supplies the tests of the document models with a context, an instance and a generator whose
 * results are set in advance. A test makes a context with MakeContext(), prepares its generators
 * with it and draws from them, often through PullQualities(). CTestGenerator answers with one
 * CTestInstance for each quality in its list, so the expected order can be worked out from the
 * numbers alone. Public fields switch single answers and count calls.
 */
#pragma once

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Framework/DocumentModelGenerator.h"
#include "Objects/DocumentModelObject.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include <Region.h>
#include <RegionTools.h>
#include <vector>

// Models that find what a test wants them to find.
namespace Support {

// Covers its rectangle with a block of text.
class CTestInstance : public Folian::CDocumentModelInstance {
public:
    CTestInstance(const Folian::CDocumentModelContext& context, Folian::CQuality quality,
        Folian::TDocumentModel model = Folian::DM_SingleColumnModel, const CSRect& rect = {100, 100, 1500, 1100})
        : CDocumentModelInstance(context, quality), model(model), rect(rect) {}

    // Plain pointers here and in Inner: the test has to keep these instances alive.
    Kst::CArray<const CDocumentModelInstance*> Wrapped;
    const CDocumentModelInstance* Inner = nullptr;
    // If set, it is used instead of the layout with a single block.
    Kst::CPtr<Folian::CFoundLayout> Layout;
    Kst::CArray<Kst::CPtr<Folian::CDocumentModelObject>> Objects;
    // Mutable because CreateFoundLayout() is const. It counts each call, also when Layout is set,
    // so a test can see whether the layout is kept.
    mutable int LayoutsCount = 0;

    Folian::TDocumentModel GetModel() const override { return model; }
    const CDocumentModelInstance* GetInnerInstance() const override { return Inner; }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override {
        instances.Append(Wrapped);
    }
    void GetObjects(Kst::CArray<Kst::CPtr<Folian::CDocumentModelObject>>& objects) const override {
        objects.Append(Objects);
    }

protected:
    Kst::CPtr<Folian::CFoundLayout> CreateFoundLayout() const override {
        LayoutsCount++;
        if (Layout != nullptr)
            return Layout;
        const Kst::CPtr<Folian::CFoundLayout> layout = new Folian::CFoundLayout;
        // Needs the namespace, since the member CreateRegion() without parameters hides the free
        // function of that name.
        layout->GetRoot()->AddBlock(new Folian::CFoundTextBlock(Folian::CreateRegion(rect).Ptr()));
        return layout;
    }
    Kst::CPtr<const Image::IRegion> CreateRegion() const override { return Folian::CreateRegion(rect); }

private:
    const Folian::TDocumentModel model;
    const CSRect rect;
};

// Finds instances of these qualities, one after the other. Generators with equal qualities are equal.
class CTestGenerator : public Folian::CDocumentModelGenerator {
public:
    explicit CTestGenerator(
        std::vector<int> qualities = {}, Folian::TDocumentModel model = Folian::DM_SingleColumnModel)
        : qualities(std::move(qualities)), model(model) {}

    bool IsSure = false;
    int AcceptedModel = -1; // whose instances are acceptable; -1: all
    int GeneratedCount = 0;

    Folian::TDocumentModel GetModel() const { return model; }

    // The base class has to agree first, as the static_cast does not check the type. Model, IsSure
    // and AcceptedModel are left out of the comparison.
    bool IsEqual(const CDocumentModelGenerator& other) const override {
        return CDocumentModelGenerator::IsEqual(other) &&
            static_cast<const CTestGenerator&>(other).qualities == qualities;
    }
    bool IsInstanceAcceptable(const Folian::CDocumentModelInstance& instance) const override {
        return AcceptedModel == -1 || instance.GetModel() == AcceptedModel;
    }

protected:
    void DoPrepare() override {}
    Kst::CPtr<Folian::CDocumentModelInstance> DoGenerateNextInstance() override {
        // The index is not checked, so there has to be a quality left. With {900, 890} the second
        // call raises the count to 2, the size of the list, and stops the generator along with its
        // last instance.
        const int quality = qualities[GeneratedCount++];
        if (GeneratedCount == static_cast<int>(qualities.size()))
            SetStopped();
        return new CTestInstance(GetContext(), quality, model);
    }
    // Promises exactly what comes next, so a parent generator can rank its children without error.
    // Once the list is used up, or if it was empty, the worst quality says that nothing more is to
    // be expected.
    Folian::CQuality DoGetNextInstanceUpperQuality() const override {
        return GeneratedCount < static_cast<int>(qualities.size()) ? Folian::CQuality(qualities[GeneratedCount])
                                                                   : Folian::CQuality::WorstQuality;
    }
    bool IsInstanceSure() const override { return IsSure; }

private:
    const std::vector<int> qualities;
    const Folian::TDocumentModel model;
};

// The page must not be null, as its image rectangle becomes the analysed area. By default no
// models are requested and no flags are set.
inline Folian::CDocumentModelContext MakeContext(Scrivo::IPageObjects* page, unsigned models = 0, unsigned flags = 0) {
    Folian::CDocumentModelContext context;
    const Kst::CPtr<CFakeRecognizer> recognizer = new CFakeRecognizer; // reads nothing
    // An empty text, so that there is a result to read even though nothing is recognized.
    recognizer->Text = new Folian::CRecognizedText;
    context.SetPageObjects(page);
    context.SetRecognizer(recognizer.Ptr());
    context.SetAnalysedArea(Folian::CreateRegion(page->GetImageRect()).Ptr());
    context.SetRequestedModels(models);
    context.SetAnalysisFlags(flags);
    return context;
}

// The qualities of all instances in the order in which the generator hands them out.
inline std::vector<int> PullQualities(Folian::CDocumentModelGenerator& generator) {
    std::vector<int> qualities;
    // Asks with the worst quality as the limit, so that no instance is held back for being too
    // poor. The first null ends the loop, and the generator is used up afterwards.
    while (const auto instance = generator.GetNextInstance(Folian::CQuality::WorstQuality))
        qualities.push_back(instance->GetQuality().GetValue());
    return qualities;
}

}
