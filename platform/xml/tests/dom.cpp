/*
 * Checks loading by encoding, the round trip through Big5, node selection and lifetime, refusal of
 * broken input, and removal of very deep trees. The literals are UTF-8, so cases in other
 * encodings are converted or written as bytes. Each test builds its own documents, so their order
 * doesn't matter.
 */
#include "platform/xml/dom.h"

#include "platform/text/mbcs.h"

#include <gtest/gtest.h>

TEST(Xml, BytesAreReadByMarkDeclarationOrContent)
{
    auto big5 = [](const char* declaration) { return declaration + ToBig5("<a n='漲停'/>"); };
    // Big5 with and without a declaration, declared GBK, plain UTF-8, UTF-8 whose mark outweighs a
    // false declaration, and UTF-16. The last holds zero bytes, so its length of 24 must be given.
    const std::string cases[] = {
        big5("<?xml version='1.0' encoding='BIG5' ?>\n"),
        big5(""),
        "<?xml version=\"1.0\" encoding=\"gb2312\"?>" + ToGbk("<a n='漲停'/>"),
        "<a n='漲停'/>",
        "\xEF\xBB\xBF<?xml version='1.0' encoding='big5'?><a n='漲停'/>",
        std::string("\xFF\xFE<\0a\0 \0n\0=\0'\0\x32\x6F\x5C\x50'\0/\0>\0", 24),
    };
    for (auto& bytes : cases) {
        XmlDocument document;
        EXPECT_TRUE(document.LoadBytes(bytes)) << document.GetError();
        EXPECT_EQ(document.GetRoot().GetAttribute("n"), "漲停") << bytes;
    }
    // A text in memory is UTF-8 whatever was glued in front of it.
    XmlDocument document;
    EXPECT_TRUE(document.LoadText("<?xml version='1.0' encoding='big5'?><a n='漲停'/>"));
    EXPECT_EQ(document.GetXml(), "<a n=\"漲停\"/>");
}

TEST(Xml, WritesWhatItReadAndLosesNoCharacter)
{
    XmlDocument document;
    auto root = document.CreateRoot("Pages");
    auto page = root.AddChild("Page");
    page.SetAttribute("Title", "a\nb \"<漲📈>\"");
    page.SetAttribute("Id", 7);
    // Setting Title again must not move it behind Id.
    page.SetAttribute("Title", page.GetAttribute("Title") + "!");
    root.AddChild("Note").SetText("1 < 2");
    EXPECT_EQ(document.GetXml(),
        "<Pages><Page Title=\"a&#10;b &quot;&lt;漲📈>&quot;!\" Id=\"7\"/><Note>1 &lt; 2</Note></Pages>");

    auto bytes = document.ToBytes("big5");
    EXPECT_TRUE(bytes.starts_with("<?xml version='1.0' encoding='big5' ?>\n<Pages>"));
    XmlDocument again;
    ASSERT_TRUE(again.LoadBytes(bytes));
    EXPECT_EQ(again.GetXml(), document.GetXml());

    // This name is accepted, but Big5 would turn it into a reference, so ToBytes falls back to
    // UTF-8. The next one has a question mark and never enters the document.
    root.SetAttribute("📈", "a name can't hold a reference");
    root.SetAttribute("AL1.?TWWidth", "nor such characters");
    ASSERT_TRUE(again.LoadBytes(document.ToBytes("big5")));
    EXPECT_EQ(again.GetXml(), document.GetXml());
}

TEST(Xml, NodesAreSelectedCopiedAndOutliveTheirDocument)
{
    XmlNode quote;
    {
        XmlDocument document;
        ASSERT_TRUE(document.LoadText("<r><!-- c --><p k='1'><q>x</q></p>text<p k='2'/></r>"));
        EXPECT_EQ(document.SelectNodes("//p").size(), 2U);
        EXPECT_EQ(document.SelectNode("/r/p[@k='2']/@k").GetText(), "2");
        EXPECT_FALSE(document.SelectNode("//p["));
        auto root = document.GetRoot();
        quote = root.GetFirstChild("p");
        EXPECT_EQ(root.GetChildren().size(), 2U);
        EXPECT_EQ(quote.GetParent(), root);
        EXPECT_FALSE(root.GetParent());
        // Starts a new tree; quote keeps the old one alive.
        EXPECT_TRUE(document.LoadText("<other/>"));
    }
    EXPECT_EQ(quote.GetXml(), "<p k=\"1\"><q>x</q></p>");
    EXPECT_EQ(quote.GetNextSibling("p").GetAttribute("k"), "2");
    EXPECT_EQ(XmlNode().GetFirstChild().GetAttribute("k", "-"), "-");
}

TEST(Xml, RefusesWhatIsNotWellFormedAndFollowsNoEntity)
{
    XmlDocument document;
    EXPECT_FALSE(document.LoadText("<a><b></a>"));
    EXPECT_FALSE(document.GetError().IsEmpty());
    EXPECT_FALSE(document.GetRoot());
    EXPECT_FALSE(document.LoadFile("/none"));
    // The entity must stay as written: no file is opened for it.
    ASSERT_TRUE(document.LoadText("<!DOCTYPE a [<!ENTITY e SYSTEM 'file:///etc/passwd'>]><a>&e;</a>"));
    EXPECT_EQ(document.GetRoot().GetText(), "&e;");
}

TEST(Xml, RemovesWhatIsNestedWithoutEnd)
{
    std::string open, close;
    // Deep enough that removal by recursion would exhaust a usual stack. Afterwards the tree is
    // flat, so the document's own teardown has little to do.
    for (int level = 0; level < 300'000; ++level) {
        open += "<a>";
        close += "</a>";
    }
    XmlDocument document;
    ASSERT_TRUE(document.LoadText("<r>" + open + close + "<b/></r>"));
    auto root = document.GetRoot();
    root.RemoveChild(root.GetFirstChild());
    EXPECT_EQ(root.GetXml(), "<r><b/></r>");
}
