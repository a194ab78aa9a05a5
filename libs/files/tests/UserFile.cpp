/*
 * Tests how LoadUserFile treats files that are damaged or can't be read for the moment, and what
 * is kept of them. TakeFileTroubles hands over the reports so far and starts anew, so each call
 * marks off the steps before it.
 */
#include "libs/files/UserFile.h"

#include "platform/file/care.h"
#include "platform/file/tests/folder.h"
#include "platform/testing/fulldisk.h"

class UserFiles : public InFolder { };

TEST_F(UserFiles, StrayBytesAreKeptAsideAndNotWrittenBack)
{
    std::pair<std::string, bool> cases[] = { { "<a n='x' m='1\x0e'/>", true }, { "<a n='x'>&#14;</a>", true },
        { "<?xml version='1.0' encoding='big5'?><a n='x' m='\xA4'/>", true },
        { "<a n='x'>&#65533;&#9;&amp;#14;</a>", false } };
    for (auto& [bytes, isDamaged] : cases) {
        WriteWholeFile(In("a.xml"), bytes);
        TakeFileTroubles();
        XmlDocument document;
        // The second start has to find the mended file in order; otherwise there would be two
        // reports.
        for (int start = 0; start < 2; ++start) {
            ASSERT_TRUE(LoadUserFile(document, In("a.xml"), "a")) << bytes;
            EXPECT_EQ(document.GetRoot().GetAttribute("n"), "x");
        }
        auto damaged = TakeFileTroubles().damaged;
        ASSERT_EQ(damaged.size(), isDamaged ? 1u : 0u) << bytes;
        EXPECT_TRUE(!isDamaged || ReadWholeFile(damaged[0].keptAs) == bytes);
        EXPECT_EQ(ReadWholeFile(In("a.xml"))->find("&#14;"), std::string::npos);
    }
}

TEST_F(UserFiles, WhatCannotBeReadJustNowStays)
{
    WriteWholeFile(In("a.xml"), "<List/>");
    XmlDocument document;
    auto loadWithoutHandles = [&] {
        // Files can't be opened until this goes out of scope, at the end of the call.
        NoHandles none;
        return LoadUserFile(document, In("a.xml"), "List");
    };
    EXPECT_FALSE(loadWithoutHandles());
    EXPECT_TRUE(LoadUserFile(document, In("a.xml"), "List"));
    // The read in between succeeded, so this write replaces the file without keeping the old one.
    WriteWholeFile(In("a.xml"), "<List Rows='1'/>");
    EXPECT_TRUE(TakeFileTroubles().damaged.empty());

    EXPECT_FALSE(loadWithoutHandles());
    // Here the last read failed, so the write has to put the unread content aside first.
    WriteWholeFile(In("a.xml"), "<List/>"); // by whoever took it for missing
    auto kept = TakeFileTroubles().damaged;
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(ReadWholeFile(kept[0].keptAs), "<List Rows='1'/>");
    EXPECT_EQ(ReadWholeFile(In("a.xml")), "<List/>");

    EXPECT_FALSE(loadWithoutHandles());
    PutFileAside(In("a.xml"), "it can't be read");
    WriteWholeFile(In("a.xml"), "<List/>");
    EXPECT_EQ(TakeFileTroubles().damaged.size(), 1u) << "told twice";
}
