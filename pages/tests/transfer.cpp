/*
 * Sends pages, links and symbol lists through a bundle file from one set of folders to another,
 * and keeps auto-play lists across saving and loading. Each bundle test fills m_from, exports to
 * m_bundle, imports into m_to and then looks at the files or lists that arrived. Pages never
 * replace what is there, whereas a symbol list takes the place of the one with its name. Entries
 * that can't be used are named in badFiles while the rest still goes through.
 */
#include "libs/files/ImportJudge.h"
#include "libs/files/PackageFile.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/AutoPlay.h"
#include "pages/Bundles.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/UserFiles.h"
#include "platform/file/path.h"
#include "shell/AppValues.h"

namespace {

class TransferTest : public testing::Test, protected PageWorld {
protected:
    BundleFolders MakeFolders(const CString& name)
    {
        BundleFolders folders { m_root + "/" + name + "/pages", m_root + "/" + name + "/favourites" };
        CreateFolder(folders.pages + "/sub");
        CreateFolder(folders.favourites);
        return folders;
    }
    static CString Describe(const CString& folder, const char* extension)
    {
        CString text;
        for (auto& path : CollectUserFiles(folder, extension))
            text += GetPathBelow(folder, path) + " ";
        return text;
    }
    static CString ReadLink(const CString& path)
    {
        // Macros in the stored address are replaced, so the tests can compare it with a full
        // address or open it as a path.
        XmlDocument link;
        link.LoadFile(path);
        return AppValues().ReplaceUrlMacros(link.SelectNode("/Link/Param").GetAttribute("Url"));
    }

    // The members below are built from m_root in the order of declaration, so it has to come
    // first.
    CString m_root = config.GetRootFolder();
    CString m_bundle = m_root + "/bundle";
    BundleFolders m_from = MakeFolders("from");
    BundleFolders m_to = MakeFolders("to");
};

}

TEST_F(TransferTest, PagesAndLinksArriveWithoutReplacingAnything)
{
    auto page = m_from.pages + "/sub/看盤.qop", link = m_from.favourites + "/mine.qol";
    auto web = m_from.favourites + "/web.qol";
    WriteWholeFile(page, "<Page module='http'/>");
    WriteLinkFile("page://" + page, link);
    WriteLinkFile("http://example.org/a?b=c", web);
    // Same relative path but other contents, so the import has to find a new name for the page
    // that arrives.
    WriteWholeFile(m_to.pages + "/sub/看盤.qop", "older");

    ASSERT_TRUE(ExportPageBundle(m_bundle, { page, link, web }, m_from));
    for (int time = 0; time < 2; ++time) { // what is there already doesn't come again
        ASSERT_TRUE(ImportPageBundle(m_bundle, m_to));
        // The two are the older page and the copy named "(1)". The second round must recognise
        // that copy, or there would be a third.
        EXPECT_EQ(CollectUserFiles(m_to.pages, PageExtension).size(), 2u) << Describe(m_to.pages, PageExtension);
        EXPECT_EQ(CollectUserFiles(m_to.favourites, LinkExtension).size(), 2u);
    }

    EXPECT_EQ(ReadWholeFile(m_to.pages + "/sub/看盤.qop"), "older");
    EXPECT_EQ(ReadWholeFile(m_to.pages + "/sub/看盤(1).qop"), "<Page module='http'/>");
    // The link has to lead to the renamed copy and not to the older page. The size of the literal
    // counts its terminator, so 8 - 1 = 7 characters are skipped.
    EXPECT_EQ(
        ReadWholeFile(ReadLink(m_to.favourites + "/mine.qol").Mid(std::ssize("page://") - 1)), "<Page module='http'/>");
    EXPECT_EQ(ReadLink(m_to.favourites + "/web.qol"), "http://example.org/a?b=c");

    auto missing = m_from.pages + "/missing.qop";
    // The missing page comes first in the list, so the export must go on after a failure.
    auto result = ExportPageBundle(m_bundle, { missing, page }, m_from);
    EXPECT_TRUE(result) << "one that is gone doesn't stop the others";
    EXPECT_EQ(result.badFiles, std::vector { missing });
    // With no page left to write the export fails as a whole, and the bundle from the call before
    // must survive it.
    EXPECT_FALSE(ExportPageBundle(m_bundle, { missing }, m_from));
    EXPECT_TRUE(ImportPageBundle(m_bundle, m_to)) << "a failed export leaves the earlier bundle whole";
}

TEST_F(TransferTest, AHarmfulNameOrADamagedPageIsLeftOutOfABundle)
{
    // The first two names climb out of the target folder, the third has a foreign extension and
    // the fourth is empty. The last text contains zero bytes, so its length of 9 is given;
    // otherwise it would end after "<Page".
    struct {
        std::string_view name, text;
    } cases[] = {
        { "..\\out.qop", "<Page/>" },
        { "sub/../../out.qop", "<Page/>" },
        { "program.sh", "<Page/>" },
        { "", "<Page/>" },
        { "damaged.qop", { "<Page\0\0/>", 9 } },
    };
    for (auto& [name, text] : cases) {
        {
            // The handle lives in this inner block, so the package is closed before the import
            // reads it.
            SSFILEHANDLE package;
            ssFileOpen(m_bundle, "Test", 0, SSFILE_CREATE, package);
            auto write = [&](const char* item, std::string_view bytes) {
                package->Write(item, bytes.data(), static_cast<int>(bytes.size()));
            };
            // The count is four bytes with the lowest first. Its length is spelled out because the
            // text would end at the first zero.
            write("FileHeadFileCount", { "\2\0\0\0", 4 });
            write("FileContentFileName_0", "good.qop");
            write("FileContentFileText_0", "<Page/>");
            write("FileContentFileName_1", name);
            write("FileContentFileText_1", text);
        }
        auto result = ImportPageBundle(m_bundle, m_to);
        // One bad entry doesn't fail the import, since good.qop still arrives.
        EXPECT_TRUE(result) << name;
        EXPECT_EQ(result.badFiles, std::vector { CString(name) });
        // Stays at one over all rounds, because the same good.qop is already there from the second
        // round on.
        EXPECT_EQ(CollectUserFiles(m_to.pages, PageExtension).size(), 1u) << Describe(m_root, PageExtension);
    }
}

TEST_F(TransferTest, ASymbolListReplacesItsNamesake)
{
    CQOSymbolListMgr from, to;
    from.Init(m_from.pages, {});
    to.Init(m_to.pages, {});
    from.AddSymbolList("權值", ListUser, "權值", "#電子,2330.TW,2317.TW");
    to.AddSymbolList("權值", ListUser, "權值", "1101.TW");

    // One unknown name fails the whole export, unlike a missing page in a page bundle.
    EXPECT_FALSE(ExportSymbolListBundle(m_bundle, { "權值", "unknown" }, from));
    ASSERT_TRUE(ExportSymbolListBundle(m_bundle, { "權值" }, from));
    // Named only while the contents differ: after the import both sides are equal and the list is
    // empty.
    EXPECT_EQ(FindReplacedLists(m_bundle, to), std::vector<CString> { "權值" });
    ASSERT_TRUE(ImportSymbolListBundle(m_bundle, to));
    EXPECT_EQ(FindReplacedLists(m_bundle, to), std::vector<CString>());
    // A bundle of symbol lists isn't accepted as one of pages.
    EXPECT_FALSE(ImportPageBundle(m_bundle, m_to));

    CQOSymbolList *sent = nullptr, *received = nullptr;
    ASSERT_TRUE(to.UpdateQOSymbolList() && from.GetSymbolList("權值", sent) && to.GetSymbolList("權值", received));
    EXPECT_EQ(received->GetText(), sent->GetText());

    CString endless;
    // Grows by 8 characters a round and stops with the first length above the limit.
    while (endless.Std().size() <= LongestImportedText)
        endless += "2330.TW,";
    from.AddSymbolList("endless", ListUser, "endless", endless);
    ASSERT_TRUE(ExportSymbolListBundle(m_bundle, { "權值", "endless" }, from));
    // The limit counts on import only, so the export succeeds and just the long list is turned
    // away.
    EXPECT_EQ(ImportSymbolListBundle(m_bundle, to).badFiles, std::vector<CString> { "endless" });
}

TEST_F(TransferTest, AutoPlayListsAreKeptWithinTheirLimits)
{
    CAutoPlayStore store;
    store.Load(m_root);
    // One page has no time, one has no address and one is complete. After loading, 0 seconds have
    // become 1 and the page without an address is gone.
    store.GetList(4) = { { "page://a.qop?x=1&y=2", "甲", 0 }, { "", "nowhere" }, { "page://b.qop", "乙", 30 } };
    // An index of 9 is out of range; after loading it leads to list 4, the one filled above.
    store.SetListIndex(1, 9);
    ASSERT_TRUE(store.Save());

    store.Load(m_root);
    CString text;
    for (auto& page : store.GetList(store.GetListIndex(1)))
        text.AppendFormat("%s %s %d;", page.address, page.name, page.seconds);
    EXPECT_EQ(text, "page://a.qop?x=1&y=2 甲 1;page://b.qop 乙 30;");
    EXPECT_EQ(store.GetListIndex(0), 0);
}
