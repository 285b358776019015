#include "FeaturesRegistry.h"
#include "FeaturesValues.h"

#include <Classification.h>
#include <MemoryManagers.h>
#include <ObjectFactory.h>

#include <atomic>

namespace Folian {

namespace {

constinit std::atomic<int> registryRevision = 0;

const Kst::CClassRegistrar<CSimpleFeaturesValues<double>> doubleValuesRegistrar(u"Folian.DoubleSimpleFeaturesValues");
const Kst::CClassRegistrar<CSimpleFeaturesValues<char>> charValuesRegistrar(u"Folian.CharSimpleFeaturesValues");

}

int GetFeaturesRegistryRevision() {
    return registryRevision;
}

CFeatureInfo::CFeatureInfo(const Kst::CUnicodeString& group, const Kst::CUnicodeString& name,
    const Kst::CUnicodeString& description, TValueType valueType, CCalculateFunctionBase* function)
    : CSelfRegisterMapItem(group + groupFeatureDelimiter + name),
      key(group + groupFeatureDelimiter + name),
      group(group),
      name(name),
      description(description),
      valueType(valueType),
      calculateFunction(function) {
    Kst::Check(valueType == VT_Double || valueType == VT_SignedByte);
    registryRevision++;
}

CFeatureInfo::~CFeatureInfo() {
    registryRevision++;
}

const Kst::CMap<Kst::CUnicodeString, const CFeatureInfo*>& CFeatureInfo::GetMap() {
    // Never destroyed: it serves the last static object of every library.
    static const auto* const map = [] {
        const Kst::CMemoryManagerSwitcher switcher(nullptr);
        return new Kst::CMap<Kst::CUnicodeString, const CFeatureInfo*>;
    }();
    return *map;
}

void CFeaturesSet::Grow(int count) {
    prepareToChange();
    body->Items.SetBufferSize(body->Items.Size() + count);
}

void CFeaturesSet::Add(const Kst::CUnicodeString& key) {
    Kst::Check(Find(key) < 0);
    prepareToChange();
    const CFeatureInfo* const* const info = CFeatureInfo::GetMap().Find(key);
    body->Indices.Add(key, body->Items.Size());
    body->Items.Add({key, info != nullptr ? *info : nullptr});
}

const CFeatureInfo& CFeaturesSet::GetFeatureInfo(int index) const {
    const CFeatureInfo* const info = getItem(index).Info;
    Kst::Check(info != nullptr);
    return *info;
}

int CFeaturesSet::Find(const Kst::CUnicodeString& key) const {
    const int* const index = body ? body->Indices.Find(key) : nullptr;
    return index != nullptr ? *index : -1;
}

bool CFeaturesSet::operator==(const CFeaturesSet& other) const {
    if (body == other.body)
        return true;
    if (Size() != other.Size())
        return false;
    for (int i = 0; i < Size(); i++) {
        if (!(GetKey(i) == other.GetKey(i)))
            return false;
    }
    return true;
}

const CFeaturesSet::CItem& CFeaturesSet::getItem(int index) const {
    Kst::Check(index >= 0 && index < Size());
    return body->Items[index];
}

void CFeaturesSet::prepareToChange() {
    if (!body)
        body = new CBody;
    else if (body->GetRefCount() > 1)
        body = new CBody(*body);
}

CObjectFeatures::CObjectFeatures(const Kst::CPtr<IFeaturesValues>& values, const CFeaturesSet& featuresSet)
    : values(values), featuresSet(featuresSet) {
    Kst::Check(values->Size() == featuresSet.Size());
}

CObjectFeatures CObjectFeatures::GetSubset(const CFeaturesSet& subset) const {
    return CalculateByName(subset, [this](const Kst::CUnicodeString& name) {
        const int index = featuresSet.Find(name);
        return index >= 0 ? values->GetAsDouble(index) : 0;
    });
}

void CTempObjectFeatures::AddFeatureValue(const Kst::CUnicodeString& name, double value) {
    if (!IsWanted(name))
        return;
    featuresSet.Add(name);
    values.Add(value);
}

CObjectFeatures CTempObjectFeatures::ToObjectFeatures() const {
    int index = 0;
    return CalculateByName(featuresSet, [&](const Kst::CUnicodeString&) { return values[index++]; });
}

}
