#pragma once

#include <Archive.h>
#include <Array.h>
#include <Errors.h>
#include <Object.h>
#include <ObjectFactory.h>
#include <Region.h>

// How the classes of a layout store themselves. Loading takes version 1 only.
namespace Scrivo {

inline void SerializeVersion(Kst::CArchive& archive) {
    archive.CheckData(archive.SerializeVersion(1) == 1);
}

inline void SerializeUnsigned(Kst::CArchive& archive, unsigned& value) {
    int stored = static_cast<int>(value);
    archive.SerializeInt(stored);
    value = static_cast<unsigned>(stored);
}

inline void SerializePoint(Kst::CArchive& archive, Kst::CPoint& value) {
    archive.SerializeInt(value.X);
    archive.SerializeInt(value.Y);
}

inline Kst::CPtr<Image::IRegion> CreateEmptyRegion() {
    return Kst::CreateObject<Image::IRegion>(u"Image.Region");
}

// A loaded region is a new object: others may hold the old one.
inline void SerializeRegion(Kst::CArchive& archive, Kst::CPtr<Image::IRegion>& region) {
    if (archive.IsLoading())
        region = CreateEmptyRegion();
    region->Serialize(archive);
}

// An object that is never null, with the name of its class.
template <class T> void SerializeElement(Kst::CArchive& archive, Kst::CPtr<T>& element) {
    Kst::CPtr<Kst::IObject> object = element.Ptr();
    archive.SerializeObject(object);
    if (archive.IsLoading()) {
        element = Kst::TryCast<T>(object.Ptr());
        archive.CheckData(element != nullptr);
    }
}

inline void SerializeElement(Kst::CArchive& archive, unsigned& element) {
    SerializeUnsigned(archive, element);
}

inline void SerializeElement(Kst::CArchive& archive, int& element) {
    archive.SerializeInt(element);
}

template <class T> void SerializeList(Kst::CArchive& archive, Kst::CArray<T>& list) {
    int count = list.Size();
    archive.SerializeSmallValue(count);
    if (archive.IsStoring()) {
        for (T& element : list)
            SerializeElement(archive, element);
        return;
    }
    archive.CheckData(count >= 0);
    list.DeleteAll();
    for (int i = 0; i < count; i++) {
        T element{};
        SerializeElement(archive, element);
        list.Add(element);
    }
}

}
