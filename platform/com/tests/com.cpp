/*
 * Checks the text form of a GUID and follows one counted object through several smart pointers, to
 * see that it is deleted with its last reference and not before.
 */
#include "platform/com/unknown.h"

#include <gtest/gtest.h>

namespace {

struct ISpeaker : IUnknown {
    // Hides the identifier inherited from IUnknown; QueryInterface compares against this one.
    static constexpr IID InterfaceId { 1, 2, 3, {} };
    virtual int Speak() = 0;
};

struct Speaker : CountedObject<ISpeaker> {
    ~Speaker() override { ++deaths; }
    int Speak() override { return 5; }
    static inline int deaths = 0;
};

struct IOther : IUnknown {
    static constexpr IID InterfaceId { 9, 9, 9, {} };
};

}

TEST(Guid, IsWrittenInBracesAndMadeOnce)
{
    GUID guid { 0xA02525CC, 0x0C58, 0x487B, { 0xB3, 0xC6, 0x62, 0x34, 0x41, 0x83, 0xFE, 0x06 } };
    EXPECT_EQ(GuidToText(guid), "{A02525CC-0C58-487B-B3C6-62344183FE06}");
    EXPECT_NE(CreateGuid(), CreateGuid());
}

TEST(Unknown, LivesAsLongAsSomebodyHoldsIt)
{
    Speaker::deaths = 0;
    CComPtr<ISpeaker> speaker;
    // Attach takes over the reference that the object is born with. The constructor from a plain
    // pointer would add a second, and the object would never go.
    speaker.Attach(new Speaker);
    {
        CComPtr<IUnknown> unknown;
        EXPECT_EQ(speaker.QueryInterface(&unknown), S_OK);
        CComPtr<ISpeaker> again;
        EXPECT_EQ(unknown.QueryInterface(&again), S_OK);
        EXPECT_EQ(again->Speak(), 5);
        CComPtr<IOther> other;
        EXPECT_EQ(speaker.QueryInterface(&other), E_NOINTERFACE);
        EXPECT_EQ(other.p, nullptr);
        // Three references are held before and after this: the copy adds one and the replaced
        // pointer gives one up. The Release below leaves two, which end with the block.
        again = speaker;
        speaker.Release();
        EXPECT_EQ(Speaker::deaths, 0);
    }
    EXPECT_EQ(Speaker::deaths, 1);
}
