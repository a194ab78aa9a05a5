#include "libs/files/UserFile.h"

#include "platform/file/care.h"
#include "platform/file/tests/folder.h"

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

TEST_F(UserFiles, WhatCannotBeReadIsPutAsideAndTold)
{
    TakeFileTroubles();
    XmlDocument document;
    EXPECT_FALSE(LoadUserFile(document, In("missing.xml")));
    EXPECT_TRUE(TakeFileTroubles().damaged.empty());
    CreateFolder(In("a.xml"));
    EXPECT_FALSE(LoadUserFile(document, In("a.xml")));
    EXPECT_EQ(TakeFileTroubles().damaged.size(), 1u);
    EXPECT_FALSE(PathFileExists(In("a.xml")));
}
