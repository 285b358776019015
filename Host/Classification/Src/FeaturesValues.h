#pragma once

#include <Classification.h>

namespace Folian {

template <class T> class CSimpleFeaturesValues : public ISimpleFeaturesValues<T> {
public:
    int Size() const override { return values.Size(); }
    void SetSize(int size) override {
        values.DeleteAll();
        values.SetSize(size);
    }
    double GetAsDouble(int index) const override {
        Kst::Check(index >= 0 && index < values.Size());
        return values[index];
    }
    T* GetBuffer() override { return values.GetPtr(); }
    const T* GetBuffer() const override { return values.GetPtr(); }

private:
    Kst::CArray<T> values;
};

// The features of the set with the values that `calculate(name)` gives.
template <class F> CObjectFeatures CalculateByName(const CFeaturesSet& featuresSet, F calculate) {
    const Kst::CPtr<ISimpleFeaturesValues<double>> values = new CSimpleFeaturesValues<double>;
    values->SetSize(featuresSet.Size());
    for (int i = 0; i < featuresSet.Size(); i++)
        values->GetBuffer()[i] = calculate(featuresSet.GetKey(i));
    return CObjectFeatures(values, featuresSet);
}

}
