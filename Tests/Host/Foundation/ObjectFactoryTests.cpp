/*
 * Creates objects by their registered names and copies, duplicates and compares them through
 * Serialize. A registrar keeps its class known for as long as it lives, and the tests rely on its
 * scope. Test.Box is registered for the whole run, while Test.RoundBox comes and goes within
 * single tests. The last test registers a class inside a static part, where an error withdraws the
 * registration when the part ends.
 */
#include "Support/Exceptions.h"
#include <Archive.h>
#include <gtest/gtest.h>
#include <Module.h>
#include <ObjectFactory.h>

using namespace Kst;

namespace {

class CBox : public IObject {
public:
    int Width = 0;

    void Serialize(CArchive& archive) override { archive.SerializeInt(Width); }
};

class CRoundBox : public CBox {};
// Has the same data as CBox, so that only the class can make the two differ.
class CUnregistered : public CBox {};

const CClassRegistrar<CBox> boxRegistrar(u"Test.Box");

CPtr<CBox> createBox(int width) {
    const CPtr<CBox> box = CreateObject<CBox>(u"Test.Box");
    box->Width = width;
    return box;
}

}

TEST(ObjectFactory, CreatesByExactNameWhileRegistered) {
    EXPECT_FALSE(IsRegisteredClassName(u"Test.RoundBox"));
    {
        const CClassRegistrar<CRoundBox> registrar(u"Test.RoundBox");
        // The returned pointer is the sole owner of the new object.
        EXPECT_EQ(CreateObject<CRoundBox>(u"Test.RoundBox")->GetRefCount(), 1);
        // Names are compared with regard to case.
        EXPECT_FALSE(IsRegisteredClassName(u"test.roundbox"));
        // A class can have one name and a name one class; both attempts fail while the registrar
        // above is alive.
        EXPECT_TRUE(Support::IsInternalError([] { CClassRegistrar<CRoundBox>(u"Test.Other"); }));
        EXPECT_TRUE(Support::IsInternalError([] { CClassRegistrar<CUnregistered>(u"Test.RoundBox"); }));
    }
    EXPECT_FALSE(IsRegisteredClassName(u"Test.RoundBox"));
    EXPECT_TRUE(Support::IsInternalError([] { DoCreateObject(u"Test.RoundBox"); }));
    // Unregistering a class that is not registered does nothing.
    UnregisterCreateObjectFunction(typeid(CRoundBox));
}

TEST(ObjectFactory, CopiesThroughSerialization) {
    const CPtr<CBox> box = createBox(7);
    const CPtr<CBox> other = createBox(8);
    EXPECT_FALSE(IsEqualBySerialization(box.Ptr(), other.Ptr()));
    // Copies from the first object into the second.
    CopyObject(box.Ptr(), other.Ptr());
    EXPECT_EQ(other->Width, 7);
    EXPECT_TRUE(IsEqualBySerialization(box.Ptr(), other.Ptr()));

    const CPtr<IObject> duplicate = DuplicateObject(box.Ptr());
    EXPECT_NE(duplicate, box);
    EXPECT_EQ(ClassCast<CBox>(duplicate).Width, 7);
}

TEST(ObjectFactory, OnlyObjectsOfOneClassCompareOrCopy) {
    const CPtr<CBox> box = createBox(7);
    const CPtr<CBox> unregistered = new CUnregistered;
    unregistered->Width = 7;
    // Equal widths are not enough when the classes differ. A null equals just another null.
    EXPECT_FALSE(IsEqualBySerialization(box.Ptr(), unregistered.Ptr()));
    EXPECT_FALSE(IsEqualBySerialization(box.Ptr(), nullptr));
    EXPECT_TRUE(IsEqualBySerialization(nullptr, nullptr));
    EXPECT_TRUE(Support::IsInternalError([&] { CopyObject(box.Ptr(), unregistered.Ptr()); }));
    EXPECT_TRUE(Support::IsInternalError([&] { CopyObject(box.Ptr(), nullptr); }));
    // A duplicate needs a registered class, even though the object itself exists.
    EXPECT_TRUE(Support::IsInternalError([&] { DuplicateObject(unregistered.Ptr()); }));
}

TEST(ObjectFactory, RefusedModuleLeavesNoClassBehind) {
    const auto create = []() -> CPtr<IObject> { return new CRoundBox; };
    SetTraceFunction([](const CUnicodeString&) {});
    for (const bool isRefused : {false, true}) {
        BeginStaticPart();
        // A new static part starts without the errors of an earlier one.
        EXPECT_FALSE(HasStaticPartError());
        RegisterCreateObjectFunction(create, typeid(CRoundBox), u"Test.RoundBox");
        if (isRefused)
            AddStaticPartError("Version", 1);
        // Decides the fate of the class: it stays after a part without errors and is removed after
        // a refused one.
        EndStaticPart();
        EXPECT_EQ(HasStaticPartError(), isRefused);
        EXPECT_EQ(IsRegisteredClassName(u"Test.RoundBox"), !isRefused);
        // Called in both rounds, so the second starts with the name free.
        UnregisterCreateObjectFunction(typeid(CRoundBox));
    }
    SetTraceFunction(nullptr);
    EXPECT_TRUE(IsRegisteredClassName(u"Test.Box"));
    // Outside a static part there is nothing to add the error to, so the call itself is an error.
    EXPECT_TRUE(Support::IsInternalError([] { AddStaticPartError("Version", 1); }));
}
