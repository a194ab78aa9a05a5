/*
 * Builds a running page inside a test: services, document, main frame and view, with the frame
 * recording the requests of its panes in public fields. Show turns short cell descriptions into
 * page XML, and ShowXml writes that to a file, opens it in the document and puts a new view on it.
 * After that, tests reach the panes through Cell and Pane and send commands through the frame.
 * Modal dialogs block the caller, so steps for them are queued with Then or Answer before the
 * command that opens the dialog.
 */
#pragma once

#include "libs/login/QOSProxy.h"
#include "libs/orders/Order.h"
#include "libs/quotes/StockKey.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/TempFileStore.h"
#include "pages/View.h"
#include "platform/file/file.h"
#include "platform/testing/inject.h"
#include "platform/text/mbcs.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/modal.h"
#include "services/LoginControl.h"
#include "services/tests/World.h"
#include "shell/tests/PlainFrames.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"

#include <deque>

// A main frame with one document and nothing around it. Writes down what its panes ask of it.
class TestMainFrame : public CFrameWnd,
                      public PlainMainFrame,
                      public ISymbolBoxFeature,
                      public ISymbolPagesFeature,
                      public ISymbolMenuFeature,
                      public IToolsFeature,
                      public PlainTradeFeature {
public:
    TestMainFrame() { colors.ApplyStyle(0); }

    CWnd* GetWnd() override { return this; }
    CColorSet* GetColorSet() override { return &colors; }
    bool IsDispMode2() const override { return isBare; }
    bool IsShowSync() const override { return showsSync; }
    CqoDoc* GetActiveDoc() override { return document; }
    CqoView* GetActiveDocView() override { return static_cast<CqoView*>(GetActiveView()); }
    bool IsInCurrentWorkspace(CWnd* window) override { return isViewActive && IsChild(window); }
    CqoDoc* GetWorkspaceDoc(int workspace) override { return workspace == 0 ? document : nullptr; }
    CString GetCurrentSymbolText() override { return currentSymbol; }
    void SetCurrentSymbolText(const CString& symbol) override { currentSymbol = symbol; }
    bool ParseSymbolInput(const CString& typed, CString& symbol) override { return symbol = typed, true; }
    CString GetSymbolEditText() override { return {}; }
    void SetSymbolBoxText(const CString&, bool) override { }
    void OnSymbolChosen(const CString&) override { }
    std::unique_ptr<CMenu> BuildSymbolMenu(int, int, const CString& symbol) override
    {
        return menuSymbol = symbol, nullptr;
    }
    CToolMgr* GetToolMgr() override { return tools; }
    bool OpenSymbol(const CString& symbol) override { return opened.push_back(symbol), true; }
    // Item 3 for A.US is kept as "3:A.US". OpenSymbolChartPage stores its kind in the same form,
    // so the entries of the two calls look alike.
    void OpenUrlItem(int item, const CString& symbol) override { opened.push_back(FormatText("%d:%s", item, symbol)); }
    void OpenSymbolChartPage(const CString& symbol, int kind) override { OpenUrlItem(kind, symbol); }
    bool FillTradePaneFromQuote(CStockKey* quote, int field, bool onlyAsks, int, int) override
    {
        // A call with onlyAsks set gets the same answer but leaves no trace in the lists.
        if (takesOrders && !onlyAsks) {
            orderedFields.push_back(field);
            orderedPrices.push_back(quote->GetField(field));
        }
        return takesOrders;
    }
    // Adds a price without a field, as SendPriceToTradePane does, so orderedFields and
    // orderedPrices can differ in length and must not be paired by index.
    void OpenOrderDialog(COrder* order) override { orderedPrices.push_back(order->price); }
    bool SendPriceToTradePane(CStockKey*, double price, int, bool onlyAsks) override
    {
        if (takesOrders && !onlyAsks)
            orderedPrices.push_back(price);
        return takesOrders;
    }

    // Runs when the next dialog, message box or menu has the thread; one step for each.
    void Then(std::function<void()> step)
    {
        m_steps.push_back(std::move(step));
        // The timer repeats until WindowProc finds a dialog or menu open, so a step may be queued
        // well before that. Setting it again under the same ID replaces the running timer.
        SetTimer(StepTimer, 1);
    }

    CColorSet colors;
    CqoDoc* document = nullptr;
    CToolMgr* tools = nullptr;
    CString currentSymbol;
    CString menuSymbol;
    std::vector<CString> opened;
    std::vector<int> orderedFields;
    std::vector<double> orderedPrices;
    bool takesOrders = false;
    bool isBare = false;
    bool showsSync = false;
    bool isViewActive = true;

private:
    static constexpr UINT_PTR StepTimer = 77;

    // The frame is a member of PageWorld; the CFrameWnd version would delete it as if it came from
    // the heap.
    void PostNcDestroy() override { }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::deque<std::function<void()>> m_steps;
};

// The services, signed in, and a main frame of 1000 x 700 that shows pages.
class PageWorld : public World {
public:
    PageWorld()
    {
        EXPECT_TRUE(Start());
        SetLoginConnState(1);
        QOSAppInitState(2);
        fonts.Load();
        Services().Set(&fonts);
        LoadUserDefaults();
        // The document is a member and outlives its views. With auto-delete on, MFC would close
        // and delete it when ShowXml destroys the last view.
        document.m_bAutoDelete = FALSE;
        frame.document = &document;
        frame.Create(nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1000, 700));
    }
    // Those of the clients who are signed in at "broker" from now on.
    static void SetTradeAccounts(const std::vector<const char*>& ids)
    {
        // Clearing first makes each call replace the accounts of the one before; an empty list
        // leaves none.
        QOSClearTSAccount("broker");
        for (auto* id : ids) {
            QOS_ACCOUNTINFO account { .kind = 1 };
            CopyFixed(account.accountId, id);
            QOSAddTSAccount("broker", &account);
        }
        QOSSetTSStatus("broker", 1);
    }
    ~PageWorld()
    {
        // The window goes first, while the document and fonts it uses still exist. The font
        // service is unset last, before the fonts member dies.
        frame.DestroyWindow();
        CTempFileStore::Instance().DeleteStore();
        Services().Set(static_cast<CFontMgr2*>(nullptr));
    }

    // A tab as a page stores it; `settings` are the attributes of its kind.
    static CString Tab(int mode, const CString& settings = {}, int syncID = -1)
    {
        // Tab(4, "A='1'") gives "<Param Mode='4' SyncID='-1'/><Mode Index='4' A='1'/>"; without
        // settings the Mode element is left out.
        return FormatText("<Param Mode='%d' SyncID='%d'/>", mode, syncID)
            + (settings.IsEmpty() ? CString() : CString(FormatText("<Mode Index='%d' %s/>", mode, settings)));
    }
    struct CellText {
        std::vector<CString> tabs;
        CString attributes;
    };
    // Shows one page with these cells side by side; the first is the active one.
    bool Show(const std::vector<CellText>& cells, const CString& pageAttributes = {})
    {
        constexpr int CellWidth = 300;
        auto xml = "<Page Version='116' " + pageAttributes
            + FormatText("><PageData Index='0' Active='0' Size='%d,300'>", CellWidth * std::ssize(cells));
        for (int index = 0; auto& cell : cells) {
            xml.AppendFormat(
                "<Cell Index='%d' ModeNo='%d' Active='0' %s>", index, std::ssize(cell.tabs), cell.attributes);
            // Left without its closing bracket, because it replaces the start of the tab's own
            // Param element. Cell 1 gets the Rect 301,1,599,299, one pixel inside its 300 wide
            // share.
            CString param = FormatText("<Param Rect='%d,1,%d,299'", index * CellWidth + 1, (index + 1) * CellWidth - 1);
            for (int place = 0; auto tab : cell.tabs) {
                // Works on a copy of the tab, so the caller's cells stay unchanged. Every "<Param"
                // in the text is replaced, so settings must not contain another one.
                tab.Replace("<Param", param);
                xml.AppendFormat("<Modes Index='%d'>%s</Modes>", place++, tab);
            }
            xml += "</Cell>";
            ++index;
        }
        return ShowXml(xml + "</PageData></Page>");
    }
    bool ShowXml(const CString& xml)
    {
        // The old view goes before the document loads anew. If writing or opening then fails, the
        // frame is left without a view.
        if (auto* old = frame.GetActiveView())
            old->DestroyWindow();
        auto file = config.GetRootFolder() + "/shown.qop";
        if (!WriteWholeFile(file, xml.Std()) || !document.OnOpenDocument("page://" + file))
            return false;
        CCreateContext context { .m_pCurrentDoc = &document };
        auto* view = new CqoView;
        view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), &frame, AFX_IDW_PANE_FIRST, &context);
        frame.SetActiveView(view);
        // The view was created with an empty rectangle; this gives it its size before
        // OnInitialUpdate runs.
        frame.RecalcLayout();
        view->OnInitialUpdate();
        app.Pump();
        // Follows the pump, so that messages handled while the page comes up cannot alter the
        // level afterwards.
        document.SetChangeLevel(0, false, true);
        return View() != nullptr;
    }

    CPageViewWnd* View() { return DYNAMIC_DOWNCAST(CPageViewWnd, document.GetContentWnd()); }
    // Dereferences View() unchecked, so a page must have been shown successfully before.
    CPaneFrame& Cell(int index = 0) { return *View()->GetPaneFrameAt(index); }
    // Tab -1: the shown one.
    template <class Kind = CPaneWnd> Kind* Pane(int cell = 0, int tab = -1)
    {
        // Gives null if the tab holds another kind of pane, so a test that dereferences the result
        // relies on the kind.
        return dynamic_cast<Kind*>(tab < 0 ? Cell(cell).GetActivePane() : Cell(cell).GetPaneWnd(tab));
    }

    // As from the main menu.
    void Command(UINT id)
    {
        // SendMessage returns only when the command is done, including any modal dialog it opens.
        // The pump then handles what the command posted.
        frame.SendMessage(WM_COMMAND, id);
        app.Pump();
    }
    struct CommandState : CCmdUI {
        // DoUpdate looks at m_bEnableChanged afterwards; if it were not set, it would take the
        // command as unanswered and enable or disable it by whether a handler exists.
        void Enable(BOOL on) override { isEnabled = on, m_bEnableChanged = TRUE; }
        void SetCheck(int check) override { isChecked = check; }
        void SetRadio(BOOL on) override { isChecked = on; }
        void SetText(const char*) override { }
        bool isEnabled = false;
        bool isChecked = false;
    };
    CommandState StateOf(UINT id)
    {
        CommandState state;
        state.m_nID = id;
        state.DoUpdate(&frame, TRUE);
        return state;
    }
    // Needs an open modal window. An open menu also lets steps run, but it does not by itself fill
    // this list.
    static CWnd& Dialog() { return *CWnd::FromHandle(GetModalWindows().back()); }
    // Presses that button of the next dialog or message box.
    void Answer(UINT button)
    {
        // The button is captured by value because the step runs after Answer has returned.
        frame.Then([button] { Dialog().SendMessage(WM_COMMAND, button); });
    }

    CFontMgr2 fonts;
    CqoDoc document;
    TestMainFrame frame;
    TestUser user { app };
};

inline LRESULT TestMainFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TIMER || wParam != StepTimer)
        return CFrameWnd::WindowProc(message, wParam, lParam);
    // Nothing is open yet: the step stays queued and the timer keeps ticking.
    if (GetModalWindows().empty() && !menu_tracker::IsAnyOpen())
        return 0;
    // The step leaves the queue and the timer stops before it runs, since a step may run a message
    // loop of its own. Otherwise a tick in there could start the same step again or the next one
    // too early.
    auto step = std::move(m_steps.front());
    m_steps.pop_front();
    KillTimer(StepTimer);
    step();
    if (!m_steps.empty())
        SetTimer(StepTimer, 1);
    return 0;
}
