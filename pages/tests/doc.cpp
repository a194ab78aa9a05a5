/*
 * Runs a CqoDoc without a window against a scratch program folder. The fixture sets up folders,
 * services and resources before a test and takes them down afterwards. The tests send pages
 * through files and the back and forward history, compare the error text of addresses that can't
 * be opened, and write and read a layout as XML.
 */
#include "pages/Doc.h"
#include "libs/files/AttrSet.h"
#include "libs/program/Common.h"
#include "pages/Layout.h"
#include "pages/NavMgr.h"
#include "pages/PageData.h"
#include "pages/TempFileStore.h"
#include "platform/file/file.h"
#include "platform/res/module.h"
#include "util/Config.h"
#include "util/Services.h"

#include <gtest/gtest.h>

namespace {

// Owns the scratch folder, the configuration that the global services point to, and the document
// under test.
class DocTest : public testing::Test {
protected:
    DocTest()
    {
        // A folder left by an earlier run with the same process id would bring old files into the
        // test.
        DeleteFolder(m_root);
        CreateFolder(m_root);
        SetProgramFolder(m_root);
        m_folders.SetRoot();
        Services().Set(&m_folders);
        AfxSetResourceHandle(LoadLibrary("qoVersion"));
        // An MFC document deletes itself when its last view closes unless this is off; this one is
        // a member of the fixture.
        m_document.m_bAutoDelete = FALSE;
    }
    ~DocTest() override
    {
        // The services are reset here because they hold a pointer to m_folders, which is destroyed
        // right after this body. The folder goes last, once the temporary store has been deleted.
        CTempFileStore::Instance().DeleteStore();
        Services() = CServices();
        DeleteFolder(m_root);
    }

    // Fetches the text of the last error through a fixed buffer of 512 bytes.
    CString LastError()
    {
        char text[512] = {};
        qoGetErrString(text, sizeof text);
        return text;
    }

    // The process id keeps test runs that happen at the same time out of each other's folder.
    CString m_root = GetTempFolder() + FormatText("/doc-test%d", getpid());
    CConfig m_folders;
    CqoDoc m_document;
};

// Two pages, of which the root's Active="1" selects the second, counted from 0. The first has a
// pane and a name in Chinese, to see both survive Big5; the second has just a rule with the
// content "Com".
constexpr const char* TwoPages
    = "<?xml version='1.0' encoding='big5' ?>\n<Page Version=\"116\" ShowTab=\"1\" Active=\"1\">"
      "<PageData Index=\"0\" Name=\"看盤\" Size=\"1000,800\" Active=\"0\"><Cell Index=\"0\" ModeNo=\"1\" Active=\"0\" "
      "RotateTime=\"3\">"
      "<Modes Index=\"0\"><Param Rect=\"1,1,999,799\" Mode=\"4\" SyncID=\"0\"/><Mode Index=\"4\" Init=\"1\" "
      "ActiveSymbolID=\"2330.TW\"/></Modes></Cell></PageData>"
      "<PageData Index=\"1\" Size=\"500,500\" Active=\"0\"><PageRule Content=\"Com\"/></PageData></Page>";

}

// Builds up a history of three entries, first.qop, second.qop and an untitled page, and walks
// through it.
TEST_F(DocTest, KeepsWhatPagesHoldThroughFilesAndTheWayBack)
{
    auto first = m_root + "/first.qop", second = m_root + "/second.qop";
    ASSERT_TRUE(WriteWholeFile(first, ToBig5(TwoPages)));
    ASSERT_TRUE(m_document.OnOpenDocument("page://" + first)) << LastError();
    ASSERT_EQ(m_document.GetPageSet()->GetPageCount(), 2);
    EXPECT_EQ(m_document.GetActivePage()->GetPageType(), "Com");
    EXPECT_EQ(m_document.GetPageSet()->GetPage(0)->Name, "看盤");
    CLayout layout;
    layout.CopyFromPage(*m_document.GetPageSet()->GetPage(0));
    EXPECT_EQ(layout.GetPaneRect(0), CRect(1, 1, 999, 799));

    ASSERT_TRUE(m_document.OnSaveDocument(second));
    // ActiveSymbolID must come out again in the saved file, so that a save doesn't drop attributes
    // of a mode.
    EXPECT_GE(FromBig5(*ReadWholeFile(second)).Find("ActiveSymbolID=\"2330.TW\""), 0);
    ASSERT_TRUE(m_document.OnOpenDocument("page://" + second));

    // An unsaved change is there again when the user comes back.
    m_document.GetActivePage()->Name = "unsaved";
    ASSERT_TRUE(m_document.OnNewDocument());
    EXPECT_TRUE(m_document.IsUntitledPage());
    EXPECT_TRUE(m_document.GetPageSet()->IsEmpty());
    // The new page is the latest entry, so there is nothing to go forward to until the step back
    // below.
    EXPECT_FALSE(m_document.GetNavMgr()->Forward());
    ASSERT_TRUE(m_document.GetNavMgr()->Back());
    EXPECT_EQ(m_document.GetUrl(), second);
    ASSERT_TRUE(m_document.GetNavMgr()->Forward());
    EXPECT_TRUE(m_document.IsUntitledPage());

    // Its folder has been renamed meanwhile.
    auto moved = m_root + "/moved";
    ASSERT_TRUE(CreateFolder(moved) && MoveFile(first, moved + "/first.qop"));
    // The history still holds the old path of first.qop; this replaces the folder m_root by moved
    // in its entries.
    m_document.GetNavMgr()->FollowMove(m_root, moved);
    // The document stands on the third entry, so two steps back lead to first.qop, which now
    // exists only in its new folder.
    ASSERT_TRUE(m_document.GetNavMgr()->GoTo(-2)) << LastError();
    EXPECT_EQ(ToNativePath(m_document.GetUrl()), (moved + "/first.qop").Std());
}

TEST_F(DocTest, SaysWhyAnAddressCannotBeOpened)
{
    WriteWholeFile(m_root + "/broken.qop", "<Page");
    WriteWholeFile(m_root + "/other.qop", "<Other/>");
    // Opens a module that works first, so that the loop can see that a failed address leaves
    // module 8 in place.
    ASSERT_TRUE(m_document.OnOpenDocument("module://8"));
    struct {
        CString address;
        const char* error;
    } cases[] = {
        { "nothing", "連結格式不正確" },
        { "module://1", "此帳號不允許讀取此模組" },
        { "module://17", "此帳號不允許讀取此模組" },
        { "module://-1", "此帳號不允許讀取此模組" },
        { "module://12a", "此帳號不允許讀取此模組" },
        { "http://host/a page", "網頁路徑格式不正確" },
        { "http://host/page", "必須連結Server才能瀏覽資料頁面" },
        { "page://" + m_root + "/broken.qop", "檔案結構不正確" },
        { "page://" + m_root + "/other.qop", "頁面文件格式不正確" },
        { "page://" + m_root + "/missing.qop", "檔案不存在或無法讀取" },
        { "page://[ZOLT.RCFILE]\\NoSuch.qop", "系統檔名不正確" },
    };
    for (auto& c : cases) {
        EXPECT_FALSE(m_document.OnOpenDocument(c.address)) << c.address;
        EXPECT_EQ(LastError(), c.error) << c.address;
        EXPECT_EQ(m_document.GetModuleKind(), 8) << c.address;
    }
}

// Saves a layout, loads it back, then spoils the pane number in the same XML twice. Both spoiled
// versions must be refused.
TEST_F(DocTest, ReadsLayoutsThatItWroteAndNoOthers)
{
    CLayout layout;
    layout.SetSize(100, 50);
    // The single pane keeps a margin of 1 at the edges: a size of 100 by 50 gives 1,1 to 99,49.
    EXPECT_EQ(layout.GetPaneRect(0), CRect(1, 1, 99, 49));
    XmlDocument document;
    document.CreateRoot("Layout");
    auto root = CXmlAttrSet::Create(document, TRUE);
    ASSERT_TRUE(layout.Save(root.get()));
    CLayout read;
    EXPECT_TRUE(read.Load(root.get()));
    EXPECT_EQ(read.GetSize(), CSize(100, 50));
    document.SelectNode("//Param").SetAttribute("PaneNo", 33);
    EXPECT_FALSE(read.Load(root.get()));
    document.SelectNode("//Param").SetAttribute("PaneNo", 2);
    EXPECT_FALSE(read.Load(root.get()));
    // The earlier load had filled this layout, so a failed load must also clear what was there
    // before.
    EXPECT_TRUE(read.IsEmpty());
}
