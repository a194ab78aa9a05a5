/*
 * Takes one list of recent pages through adding, saving, loading, removal, renaming and pruning;
 * later steps build on what earlier ones left.
 */
#include "app/frame/pagefiles/RecentFileMgr.h"
#include "pages/Doc.h"
#include "platform/file/file.h"
#include "services/tests/World.h"

#include <utime.h>

TEST(RecentFiles, KeepTheNewestTitlesOnceAndComeBackForTheirUser)
{
    World world;
    world.config.SetUserFolderName("A1");
    auto link = [&](const char* title) { return world.config.GetRecentFolder() + "\\" + title + ".qol"; };
    CRecentFileMgr recent;
    recent.Init(3);
    // "A" replaces "a" and moves to the front, as case doesn't count. With room for three, d, A
    // and c remain and b drops out.
    for (auto* title : { "a", "b", "c", "A", "d" })
        recent.AddPath(link(title));
    recent.Save(world.registry);
    EXPECT_EQ(
        world.registry.Load("Setting", "Recent0", ""), world.config.GetRootFolder() + "\\[ZOLT.USER]\\Recent\\d.qol");

    CRecentFileMgr loaded;
    loaded.Init(8);
    loaded.Load(world.registry);
    EXPECT_TRUE(loaded.RemoveByPath(link("D")));
    EXPECT_EQ(loaded.GetEntry(0), link("A"));
    EXPECT_EQ(loaded.GetEntry(1), link("c"));
    EXPECT_EQ(loaded.GetEntry(2), "");

    // A page that has a new name stands there once.
    CqoDoc page;
    // The page lives on the stack, so the framework must not delete it.
    page.m_bAutoDelete = FALSE;
    auto file = world.config.GetRootFolder() + "/page.qop";
    ASSERT_TRUE(
        WriteWholeFile(file, "<Page Version='116'><PageData/></Page>") && page.OnOpenDocument("page://" + file));
    for (auto* title : { "Desk", "Table" }) {
        page.SetTitle(title);
        EXPECT_TRUE(recent.AddDocument(page));
    }
    // The second title takes the place of "Desk", so "d" follows directly.
    EXPECT_EQ(recent.GetEntry(0), link("Table"));
    EXPECT_EQ(recent.GetEntry(1), link("d"));

    DeleteFolder(world.config.GetRecentFolder());
    CreateFolder(world.config.GetRecentFolder());
    time_t used = 1000;
    for (auto* title : { "z", "y", "x", "w" }) {
        WriteWholeFile(link(title), "");
        // Braces are evaluated from left to right, so both times of a file are equal: z gets 1000
        // and w, the newest, 1003.
        utimbuf times { used, used++ };
        utime(ToNativePath(link(title)).c_str(), &times);
    }
    CRecentFileMgr::Prune(1);
    EXPECT_FALSE(PathFileExists(link("y")));
    EXPECT_TRUE(PathFileExists(link("x")));
}
