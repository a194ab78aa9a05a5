/*
 * Checks what the frame keeps in files and in the registry: bookmarks, references to pages that
 * move, the key of an older edition and downloaded updates, and also which handlers a menu action
 * may start. The tests take their folders from the configuration of World. They mostly change
 * something through one object and then look at it through another, or straight in the file or the
 * registry.
 */
#include "app/frame/AppMenu.h"
#include "app/frame/bookmarks/Bookmarks.h"
#include "app/frame/OldFrameKey.h"
#include "app/frame/PageMove.h"
#include "libs/files/RegConfig.h"
#include "pages/Bundles.h"
#include "pages/UserFiles.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "services/tests/World.h"
#include "shell/MenuHandler.h"

namespace {

// Writes the tree as one text, so that names, nesting and order are compared in one go. A bookmark
// gives "a=1 " and a folder "f[...]", with the brackets empty when nothing is in it.
CString Describe(const Bookmark& folder)
{
    CString text;
    for (auto& entry : folder.children)
        text += entry.name + (entry.IsFolder() ? "[" + Describe(entry) + "]" : "=" + entry.address + " ");
    return text;
}

class FrameStores : public testing::Test, protected World {
protected:
    // The path holds positions from the bar downwards: { 2, 0 } is the first entry of the third
    // one. If it leads to a folder, the new entry goes into it; if it leads to a bookmark, behind
    // it. An empty path adds to the end of the bar.
    BookmarkResult Insert(Bookmark::Path place, const CString& name, const CString& address = {})
    {
        return m_bar.Insert(place, { name, address });
    }

    Bookmark m_bar;
    CString m_path = config.GetRootFolder() + "/BookMark.xml";
};

}

TEST_F(FrameStores, BookmarksKeepTheirLimits)
{
    Insert({}, "a", "1");
    Insert({}, "f");
    // A bookmark whose name is taken gets a number, here "A(1)", and case makes no difference. A
    // folder is refused instead, as "F" is below, and so is a new name given by Rename.
    Insert({ 0 }, "A", "2");
    Insert({ 2 }, "g");
    Insert({ 2, 0 }, "h");
    EXPECT_EQ(Insert({ 2, 0, 0 }, "i"), BookmarkRefusal::TooDeep);
    EXPECT_EQ(Insert({}, "F"), BookmarkRefusal::NameTaken);
    EXPECT_EQ(m_bar.Rename({ 1 }, "a"), BookmarkRefusal::NameTaken);
    EXPECT_EQ(Describe(m_bar), "a=1 A(1)=2 f[g[h[]]]");

    // A result that tests false means success. The repeated name is no obstacle, so only the
    // number of entries ends this. The ASSERT leaves the test when an insertion fails, where the
    // loop would otherwise never end.
    while (std::ssize(m_bar.children) < Bookmark::MostEntries)
        ASSERT_FALSE(Insert({}, "b", "3"));
    EXPECT_EQ(Insert({}, "b", "3"), BookmarkRefusal::TooManyEntries);

    // Eight characters fit; from the ninth on, dots take the place of the rest.
    EXPECT_EQ(ShortenBookmarkName("一二三四五六七八"), "一二三四五六七八");
    EXPECT_EQ(ShortenBookmarkName("一二三四五六七八九"), "一二三四五六七八...");
}

TEST_F(FrameStores, BookmarksComeBackFromTheirFileAndABrokenOneIsPutAside)
{
    CBookmarkFile file(m_path), again(m_path);
    ASSERT_TRUE(file.Load());
    ASSERT_EQ(file.GetBarCount(), 5);
    // The address contains characters that XML must escape and the names are not ASCII, so a slip
    // in either direction shows in the comparison.
    file.GetBar(1)->children = { { "夾", "", { { "頁", "http://example.org/?a=1&b=<2>" } } } };
    ASSERT_FALSE(file.Save());
    ASSERT_TRUE(again.Load());
    EXPECT_EQ(Describe(again.Root()), Describe(file.Root()));

    WriteWholeFile(m_path, "<BOOKMARK><CATEGORY");
    // Clears the troubles noted so far, so that the count below covers only the broken file.
    TakeFileTroubles();
    EXPECT_TRUE(again.Load());
    EXPECT_EQ(again.GetBarCount(), 5);
    // Saving succeeds although the file was damaged, because its old content is kept under another
    // name first. That copy must hold the very bytes that were found.
    EXPECT_FALSE(again.Save());
    auto damaged = TakeFileTroubles().damaged;
    ASSERT_EQ(damaged.size(), 1u);
    EXPECT_EQ(ReadWholeFile(damaged[0].keptAs), "<BOOKMARK><CATEGORY");

    DeleteFile(m_path);
    CreateFolder(m_path); // stands for one that can't be read
    EXPECT_FALSE(again.Load());
    EXPECT_EQ(again.Save(), BookmarkRefusal::NotSaved);
    DeleteFolder(m_path);
}

// The file may be a stranger's. Whoever goes down by recursion must not run out of stack.
TEST_F(FrameStores, BookmarksInEndlessFoldersAreReadWithoutThem)
{
    std::string open, close;
    for (int level = 0; level < 200'000; ++level) {
        open += "<FOLDER Name='f'>";
        close += "</FOLDER>";
    }
    WriteWholeFile(m_path,
        "<BOOKMARK><CATEGORY Name='bar'>" + open + close
            + "<ITEM Text='page' Url='http://example.org'/></CATEGORY></BOOKMARK>");
    // The page stands behind the folders, so finding it shows that reading went on past them.
    // Saving has to get through what was kept as well.
    CBookmarkFile file(m_path);
    ASSERT_TRUE(file.Load());
    EXPECT_TRUE(file.Root().HoldsBookmark("page"));
    EXPECT_FALSE(file.Save());
}

TEST_F(FrameStores, WhatLeadsToAPageFollowsIt)
{
    auto folder = config.GetUserPageFolder() + "\\";
    auto page = [&](const char* name) { return MakePageAddress(folder + name); };
    const CString query = "?[ZOLTSTKPAGE.SYMBOL]";
    // The names are relative to the page folder, and an empty last field means that the address
    // must stay as it is. A query is carried along, and a moved folder takes the pages deep inside
    // it. "subway.qop" merely begins like the folder "sub" and stays, as do a web address and a
    // path that starts with a variable.
    struct {
        const char *from, *to;
        CString address, followed;
    } cases[] = {
        { "Desk.qop", "Mine.qop", page("Desk.qop"), page("Mine.qop") },
        { "Desk.qop", "sub\\Desk.qop", page("Desk.qop") + query, page("sub\\Desk.qop") + query },
        { "sub", "other", page("sub\\a\\Desk.qop"), page("other\\a\\Desk.qop") },
        { "sub", "other", page("subway.qop"), {} },
        { "Desk.qop", "Mine.qop", "http://example.org/Desk.qop", {} },
        { "Desk.qop", "Mine.qop", "page://[ZOLT.RCFILE]\\Desk.qop", {} },
    };
    for (auto& c : cases) {
        auto address = c.address;
        EXPECT_EQ(PageMove(folder + c.from, folder + c.to).Follow(address), !c.followed.IsEmpty()) << c.address;
        EXPECT_EQ(address, c.followed.IsEmpty() ? c.address : c.followed);
    }

    PageMove move(folder + "Desk.qop", folder + "Mine.qop");
    // The name changes only where it was the title of the file: "Desk" becomes "Mine".
    PageEntry entry { page("Desk.qop"), "Desk" }, named { page("Desk.qop"), "早盤" };
    EXPECT_TRUE(move.Follow(entry) && move.Follow(named));
    EXPECT_EQ(entry.name, "Mine");
    EXPECT_EQ(named.name, "早盤") << "the user's own name for it";

    auto links = config.GetRootFolder() + "/links", link = links + "/sub/早盤.qol";
    ASSERT_TRUE(WriteLinkFile(page("Desk.qop"), link));
    // The link lies one folder further down, so the search must descend into subfolders.
    move.FollowInLinkFiles(links);
    EXPECT_NE(ReadWholeFile(link).value_or("").find("Mine.qop"), std::string::npos);
}

TEST_F(FrameStores, TheOldEditionsKeyIsTakenOverButForItsSettings)
{
    auto& names = GetProductNames();
    auto keyOf = [&](const char* edition, const char* section) {
        return CString(FormatText("Software\\%s\\%s\\%s\\1\\%s", names.company, names.product, edition, section));
    };
    for (auto* section : { "Bars", "Setting" }) {
        CRegKey old;
        ASSERT_TRUE(old.Create(HKEY_CURRENT_USER, keyOf("WV2005", section)) && old.SetString("Name", "kept"));
    }

    // The 1 is the number that stands before the section in the keys above. "Bars" moves to the
    // present edition, "Setting" is not taken over, and the old key is gone afterwards.
    MigrateOldFrameKey(1);

    CRegKey bars;
    ASSERT_TRUE(bars.Open(HKEY_CURRENT_USER, keyOf(names.applicationId, "Bars")));
    EXPECT_TRUE(bars.Query("Name"));
    EXPECT_FALSE(CRegKey().Open(HKEY_CURRENT_USER, keyOf(names.applicationId, "Setting")));
    EXPECT_FALSE(CRegKey().Open(HKEY_CURRENT_USER, keyOf("WV2005", "Bars")));
}

TEST_F(FrameStores, ADownloadedUpdateStaysUntilANewerOneIsOffered)
{
    // Both items have the same id and version, but only the first learns of the download. The
    // other one is like the program after a new start.
    CAppMenuItem program, later;
    program.id = later.id = "qo";
    program.version = later.version = "1.9.0";
    auto offer = [](CAppMenuItem& item, const char* version) {
        item.OfferUpdate(version, "TW", "http://site.test/Setup.exe");
        return item.upgrade.state;
    };
    EXPECT_EQ(offer(program, "1.10.125"), UpgradeAbsent);
    auto file = program.GetUpgradeFilePath();
    ASSERT_TRUE(CreateFolder(GetFolderOf(file)) && WriteWholeFile(file, "package"));
    // State and address set by hand, with a file at the expected path, make up a finished
    // download. Offering the same version again must leave both as they are.
    program.upgrade.state = UpgradeComplete;
    CopyFixed(program.upgrade.address, file);
    EXPECT_EQ(offer(program, "1.10.125"), UpgradeComplete);
    EXPECT_TRUE(PathFileExists(file));
    EXPECT_EQ(offer(later, "1.10.126"), UpgradeAbsent) << "after a restart";
    // A newer offer makes the finished package worthless: the state falls back and the file of
    // 1.10.125 goes from the disk.
    EXPECT_EQ(offer(program, "1.10.126"), UpgradeAbsent);
    EXPECT_FALSE(PathFileExists(file));
}

class CNotingHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CNotingHandler)

    bool Run(const CString& parameter, const CString&, int) override { return noted += parameter, true; }

    // It is static because the handler is created from its class name, and the test never holds
    // the object.
    static inline CString noted;
};
IMPLEMENT_DYNCREATE(CNotingHandler, CMenuCustomHandler)

TEST_F(FrameStores, AnActionMakesHandlersAndNothingElse)
{
    // The action passes on what follows the brackets, question mark included, and the direct call
    // passes its text as it is. Together they give "?a=1b". The three refused addresses name a
    // class that is no handler, an unknown class and another scheme, and they must add nothing to
    // it.
    EXPECT_TRUE(HandleMenuAction("Action://[CNotingHandler]?a=1"));
    EXPECT_TRUE(RunMenuHandler("b", "CNotingHandler", 0));
    for (auto* address : { "Action://[CMainFrame]?c", "Action://[Unknown]?c", "page://[CNotingHandler]?c" })
        EXPECT_FALSE(HandleMenuAction(address)) << address;
    EXPECT_EQ(CNotingHandler::noted, "?a=1b");
}
