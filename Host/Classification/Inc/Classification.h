#pragma once

#include <Array.h>
#include <Errors.h>
#include <Map.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>
#include <SelfRegister.h>
#include <UnicodeString.h>

#include <type_traits>

#ifdef GetObject
#undef GetObject // a macro of the operating system
#endif

// Whatever is decided by experience and not by a rule is asked here: the manager gives the model of a name, and the
// model judges a list of features. A classifier says how well an object fits a target, a regressor gives a number.
//
//     const Kst::CPtr<IClassifier> classifier =
//         CClassifiersManager::GetObject().GetClassifier(u"TextBlockBuilder", u"TextBlockBuilder.LineSeparationClassifier");
//     const int target = classifier->GetTargetIndexAssociatedWith(u"NotDivisible");
//     const CObjectFeatures features = calculator.CalculateFeatures(classifier->GetDescription().FeaturesSet);
//     const CQuality quality = classifier->GetTargetQuality(features, target);

namespace Image {
class ICompoundCoordinatesConverter;
class IImage;
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRasterObjectInfo;

static_assert(std::is_signed_v<char>, "features of the type VT_SignedByte are kept in a char");

// A feature in the registry. Every static object of this class registers one, under its group and name, as long as it
// lives; that is, while the library that calculates the feature is loaded.
//
//     static const CFeatureInfo elongation(u"WordPair", u"Elongation", u"Width to height", CFeatureInfo::VT_Double,
//         new CFeatureInfo::CCalculateFunction<double, CWordPairCalculator>(&calculateElongation));
class CFeatureInfo : public Gavrel::CSelfRegisterMapItem<Kst::CUnicodeString, CFeatureInfo> {
public:
    enum TValueType { VT_Double = 0, VT_SignedByte = 2 };

    struct CCalculateFunctionBase {
        virtual ~CCalculateFunctionBase() = default;
    };
    // V is `double` or `char`, as the value type says.
    template <class V, class Calculator> class CCalculateFunction : public CCalculateFunctionBase {
    public:
        typedef V (*TFunction)(const Calculator&);

        explicit CCalculateFunction(TFunction function) : function(function) {}

        V Calculate(const Calculator& calculator) const { return function(calculator); }

    private:
        TFunction function;
    };

    // Stands between group and name in the key.
    static constexpr char16_t groupFeatureDelimiter[] = u".";

    // Takes over the function, which may be null for a feature that is never calculated.
    CFeatureInfo(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name,
        const Kst::CUnicodeString& description, TValueType valueType, CCalculateFunctionBase* function);
    ~CFeatureInfo();

    const Kst::CUnicodeString& GetKey() const { return key; }
    const Kst::CUnicodeString& GetGroup() const { return group; }
    const Kst::CUnicodeString& GetName() const { return name; }
    const Kst::CUnicodeString& GetDescription() const { return description; }
    TValueType GetValueType() const { return valueType; }

    // The feature must be one of this calculator and of this type.
    template <class V, class Calculator> V Calculate(const Calculator& calculator) const {
        const auto* const typedFunction =
            dynamic_cast<const CCalculateFunction<V, Calculator>*>(calculateFunction.Ptr());
        Kst::Check(typedFunction != nullptr);
        return typedFunction->Calculate(calculator);
    }

    // All features by key. It changes only while a library is loaded or unloaded.
    static const Kst::CMap<Kst::CUnicodeString, const CFeatureInfo*>& GetMap();

private:
    Kst::CUnicodeString key;
    Kst::CUnicodeString group;
    Kst::CUnicodeString name;
    Kst::CUnicodeString description;
    TValueType valueType;
    Kst::CPtrOwner<CCalculateFunctionBase> calculateFunction;
};

// The names of features in a fixed order, each once. A value that is cheap to copy. The names are keys of the registry,
// or free ones for values that their user computes and names by himself.
class CFeaturesSet {
public:
    int Size() const { return body ? body->Items.Size() : 0; }
    void Grow(int count); // makes room
    void Add(const Kst::CUnicodeString& key);

    const Kst::CUnicodeString& GetKey(int index) const { return getItem(index).Key; }
    const CFeatureInfo& GetFeatureInfo(int index) const; // an internal error for a free name
    int Find(const Kst::CUnicodeString& key) const; // -1: not in the set

    // True for the same names in the same order.
    bool operator==(const CFeaturesSet& other) const;

private:
    struct CItem {
        Kst::CUnicodeString Key;
        const CFeatureInfo* Info; // null for a free name
    };
    struct CBody : public Kst::IObject {
        Kst::CArray<CItem> Items;
        Kst::CMap<Kst::CUnicodeString, int> Indices;
    };

    Kst::CPtr<CBody> body; // shared by copies until one of them changes; null: empty

    const CItem& getItem(int index) const;
    void prepareToChange();
};

// The values of the features of a set, in its order. Objects are made by name: "Folian.DoubleSimpleFeaturesValues" and
// "Folian.CharSimpleFeaturesValues" are the two simple ones.
class IFeaturesValues : public virtual Kst::IObject {
public:
    virtual int Size() const = 0;
    virtual void SetSize(int size) = 0; // all values become 0
    virtual double GetAsDouble(int index) const = 0;
};

// T is `double` or `char`.
template <class T> class ISimpleFeaturesValues : public IFeaturesValues {
public:
    virtual T* GetBuffer() = 0;
    virtual const T* GetBuffer() const = 0;
};

// An object as the models see it.
class CObjectFeatures {
public:
    // There are as many values as names.
    CObjectFeatures(const Kst::CPtr<IFeaturesValues>& values, const CFeaturesSet& featuresSet);

    const Kst::CPtr<IFeaturesValues>& GetValues() const { return values; }
    const CFeaturesSet& GetFeaturesSet() const { return featuresSet; }

    // The features of another set, 0 where this object has none of the name.
    CObjectFeatures GetSubset(const CFeaturesSet& subset) const;

private:
    Kst::CPtr<IFeaturesValues> values;
    CFeaturesSet featuresSet;
};

// Collects values by name, each once, until the object is complete.
class CTempObjectFeatures {
public:
    // Keeps only what the set has, if one is given. It must outlive the object.
    explicit CTempObjectFeatures(const CFeaturesSet* wanted = nullptr) : wanted(wanted) {}

    bool IsWanted(const Kst::CUnicodeString& name) const { return wanted == nullptr || wanted->Find(name) >= 0; }
    void AddFeatureValue(const Kst::CUnicodeString& name, double value);
    // For values that take long: only the wanted ones are calculated.
    template <class TCalculate> void Add(const Kst::CUnicodeString& name, const TCalculate& calculate) {
        if (IsWanted(name))
            AddFeatureValue(name, calculate());
    }
    CObjectFeatures ToObjectFeatures() const;

private:
    const CFeaturesSet* const wanted;
    CFeaturesSet featuresSet;
    Kst::CArray<double> values;
};

// Which of two competitors is better.
enum TPairClassificationTarget { PCT_FirstBetter = 0, PCT_SecondBetter = 1 };

enum TPageObject { PO_Handwriting = 5 };

// What a model decides between. Names are compared in any case.
class CClassificationTargets {
public:
    CClassificationTargets() = default;
    explicit CClassificationTargets(const Kst::CArray<Kst::CUnicodeString>& names) : names(names) {}

    int Size() const { return names.Size(); }
    const Kst::CUnicodeString& GetName(int index) const;
    int Find(const Kst::CUnicodeString& name) const; // -1: unknown
    bool IsBinaryTargetCase() const { return names.Size() == 2; }

private:
    Kst::CArray<Kst::CUnicodeString> names;
};

struct CModelDescription {
    CFeaturesSet FeaturesSet; // what the model wants to know
    CClassificationTargets Targets;
};

// Models never change, so several threads may ask one at once. They look up every feature by its name in the set that
// comes with the values, and take one that is missing there for 0.
class IClassifier : public virtual Kst::IObject {
public:
    // The target of the highest quality, the first of equal ones.
    virtual int Classify(const CObjectFeatures& features) const = 0;
    // 0 to 1024. The target must be one of the classifier's.
    virtual CQuality GetTargetQuality(const CObjectFeatures& features, int target) const = 0;
    virtual const CModelDescription& GetDescription() const = 0;

    int GetTargetIndexAssociatedWith(const Kst::CUnicodeString& name) const { // -1: unknown
        return GetDescription().Targets.Find(name);
    }
};

// Some classifiers have several members and answer faster, though less surely, when only the first ones are asked.
class IEnsembleClassifier : public IClassifier {
public:
    virtual int GetMembersCount() const = 0;
    virtual CQuality GetTargetQualityByMembers(const CObjectFeatures& features, int target, int members) const = 0;
};

class IRegressor : public virtual Kst::IObject {
public:
    virtual double Regress(const CObjectFeatures& features) const = 0;
    virtual const CModelDescription& GetDescription() const = 0;
};

// Judges a picture by its pixels.
class CImageClassifier : public virtual Kst::IObject {
public:
    virtual int GetTargetAssociatedWith(const Kst::CUnicodeString& name) const = 0; // -1: unknown
    virtual Kst::CSize GetInputImageSize() const = 0;
    virtual CQuality EstimateProbability(const Image::IImage& image, int target) const = 0;
    // One probability for each sample, that is for one or more images of the same thing.
    virtual void EstimateProbabilityForBatch(const Kst::CArray<Kst::CArray<Kst::CPtr<Image::IImage>>>& samples,
        int target, Kst::CArray<CQuality>& probabilities) const = 0;
};

struct COutputDescription {
    int Kind; // 1: a map of pixels
    Kst::CUnicodeString Name;
};

// A network that makes probability images from an image.
class CImageToImageClassifier : public virtual Kst::IObject {
public:
    virtual const CClassificationTargets& GetTargets() const = 0;
    virtual const Kst::CArray<COutputDescription>& GetOutputDescriptions() const = 0;
    // Gives one image for each output description. What leads from the input's to the outputs' coordinates is added to
    // the converter.
    virtual void Classify(const Image::IImage& image, const Kst::CArray<Kst::CPtr<Image::IImage>>& maps,
        Kst::CArray<Kst::CPtr<Image::IImage>>& outputs, Image::ICompoundCoordinatesConverter& converter,
        bool isCutImage) const = 0;
};

// Features that the host itself calculates. A name that it does not know gets the value 0.
class CFeaturesCalculator {
public:
    // Measures a part of the page, which must not be empty: "Region.TextShare", the share of its bounding rectangle
    // that well-read words cover, and "Region.MidToneShare", the share of its pixels that are neither light nor dark.
    static CObjectFeatures Calculate(
        const CFeaturesSet& featuresSet, const Image::IRegion& imageRegion, const Scrivo::IPageObjects& page);

    // Measures something written: "Handwriting.InkShare", "Handwriting.Elongation" and "Handwriting.ComponentsCount".
    static CObjectFeatures CalculateHandwritingFeatures(
        const CFeaturesSet& featuresSet, const CRasterObjectInfo& rasterInfo, const Image::IImage& image);
};

struct CObjectsLocationParams {
    double Threshold; // least probability of an object's pixels, above 0
    int MinSize; // least width and height in pixels
    bool JoinDiagonally; // do pixels that touch at a corner belong together?
};

// The objects on a probability map: connected pixels, in map coordinates, ordered by their first pixels.
void LocateObjectsOnMap(
    const Image::IImage& map, const CObjectsLocationParams& params, Kst::CArray<Kst::CPtr<Image::IRegion>>& regions);

class CModelsLibrary;

// Knows every model by its group and name. An object of the class "Folian.Model." + group + "." + name is asked for
// first, then the files `*.model` in the folder `Models` beside this library, then the models that the library brings.
// For an unknown name, and for a model of another kind, the answer is null.
class CClassifiersManager {
public:
    static CClassifiersManager& GetObject();

    Kst::CPtr<IClassifier> GetClassifier(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name);
    Kst::CPtr<IRegressor> GetRegressor(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name);
    Kst::CPtr<CImageClassifier> GetRleImageClassifier(
        const Kst::CUnicodeString& group, const Kst::CUnicodeString& name);
    Kst::CPtr<CImageToImageClassifier> GetImageToImageClassifier(
        const Kst::CUnicodeString& group, const Kst::CUnicodeString& name);

    // Lists the features that the models of the files name but nobody has registered.
    void GetFaults(Kst::CArray<Kst::CUnicodeString>& faults);

private:
    CModelsLibrary& library;

    explicit CClassifiersManager(CModelsLibrary& library) : library(library) {}
    template <class T> Kst::CPtr<T> getModel(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name);
};

}

namespace Kst {

// The names under which classifiers know these values.
CUnicodeString UnicodeStr(Folian::TPairClassificationTarget target);
CUnicodeString UnicodeStr(Folian::TPageObject object);

}
