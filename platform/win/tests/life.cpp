#include "platform/afx.h"
#include "platform/win/control.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT Ask = WM_USER + 1;
constexpr CRect Somewhere { 10, 20, 110, 70 };

std::string theLog;

void Note(const std::string& text)
{
    theLog += (theLog.empty() ? "" : " ") + text;
}

// Writes down its life and deletes itself at its end.
class CPane : public CWnd {
public:
    explicit CPane(std::string name, int createResult = 0)
        : m_name(std::move(name))
        , m_createResult(createResult)
    {
    }
    ~CPane() override { Note("~" + m_name); }

    bool m_deletesItself = true;
    std::function<LRESULT()> m_onAsk;

protected:
    int OnCreate(const CREATESTRUCT*)
    {
        Note("create " + m_name);
        return m_createResult;
    }
    void OnDestroy() { Note("destroy " + m_name); }
    LRESULT OnAsk(WPARAM, LPARAM) { return m_onAsk ? m_onAsk() : 7; }
    void OnButton() { Note("button"); }
    void PostNcDestroy() override
    {
        Note("post " + m_name);
        if (m_deletesItself)
            DeleteSelf();
    }

    std::string m_name;
    int m_createResult;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CPane, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_MESSAGE(Ask, OnAsk)
ON_COMMAND(105000, OnButton)
END_MESSAGE_MAP()

class Life : public testing::Test {
protected:
    Life()
    {
        theLog.clear();
        m_top.CreateEx(0, nullptr, "top", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    }

    CPane* AddPane(const char* name, CWnd* parent = nullptr)
    {
        auto* pane = new CPane(name);
        EXPECT_TRUE(pane->Create(nullptr, name, WS_VISIBLE, Somewhere, parent ? parent : &m_top, 5));
        return pane;
    }

    CWnd m_top;
};

}

TEST_F(Life, EndsParentFirstAndObjectsDeleteThemselves)
{
    auto* outer = AddPane("outer");
    AddPane("inner", outer);
    theLog.clear();
    m_top.DestroyWindow();
    EXPECT_EQ(theLog, "destroy outer destroy inner post inner ~inner post outer ~outer");
    EXPECT_EQ(m_top.m_hWnd, nullptr);
}

TEST_F(Life, LeavesAMemberOfItsOwnerAlone)
{
    CPane member("member");
    member.m_deletesItself = false;
    member.Create(nullptr, "", 0, Somewhere, &m_top, 1);
    member.DestroyWindow();
    EXPECT_EQ(theLog, "create member destroy member post member");
    EXPECT_TRUE(member.Create(nullptr, "", 0, Somewhere, &m_top, 1));
}

TEST_F(Life, KeepsTheObjectWhenCreationFails)
{
    // Three levels down: each one's window depends on the next.
    struct CNested : CPane {
        CNested(int depth)
            : CPane("n" + std::to_string(depth), depth == 2 ? -1 : 0)
            , m_depth(depth)
        {
        }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            auto result = CPane::WindowProc(message, wParam, lParam);
            if (message == WM_CREATE && m_depth < 2) {
                m_child = std::make_unique<CNested>(m_depth + 1);
                if (!m_child->Create(nullptr, "", 0, Somewhere, this, 1))
                    return -1;
            }
            return result;
        }
        int m_depth;
        std::unique_ptr<CNested> m_child;
    };
    auto pane = std::make_unique<CNested>(0);
    EXPECT_FALSE(pane->Create(nullptr, "", 0, Somewhere, &m_top, 1));
    EXPECT_EQ(theLog, "create n0 create n1 create n2 destroy n2 destroy n1 destroy n0");
    EXPECT_EQ(pane->m_hWnd, nullptr);
    EXPECT_EQ(m_top.GetTopWindow(), nullptr);
}

TEST_F(Life, OutlivesItsRunningHandlers)
{
    auto* pane = AddPane("pane");
    HWND handle = pane->m_hWnd;
    pane->m_onAsk = [pane, name = std::string("still here")]() -> LRESULT {
        WindowGuard alive(pane);
        pane->DestroyWindow();
        Note(alive ? "alive" : "dead");
        Note(name);
        return 3;
    };
    theLog.clear();
    EXPECT_EQ(::SendMessage(handle, Ask), 3);
    EXPECT_EQ(theLog, "destroy pane post pane dead still here ~pane");
}

// A handler may delete another object whose handler called it.
TEST_F(Life, SurvivesTheDeletionOfAnObjectThatIsSending)
{
    auto* first = AddPane("first");
    auto* second = AddPane("second");
    first->m_onAsk = [handle = second->m_hWnd] { return ::SendMessage(handle, Ask); };
    second->m_onAsk = [first]() -> LRESULT {
        delete first;
        return 5;
    };
    EXPECT_EQ(::SendMessage(first->m_hWnd, Ask), 5);
}

// As the symbol hub does it: the count is read again at each step.
TEST_F(Life, ToldWindowsMayDieInTheirHandlers)
{
    std::vector<HWND> registered;
    std::string asked;
    for (int i = 0; i < 4; ++i) {
        auto* pane = AddPane("p");
        registered.push_back(pane->m_hWnd);
        pane->m_onAsk = [&, i, pane]() -> LRESULT {
            asked += std::to_string(i);
            if (i == 1) {
                ::DestroyWindow(registered[2]);
                pane->DestroyWindow();
            }
            return 0;
        };
    }
    for (std::size_t i = 0; i < registered.size(); ++i) {
        if (IsWindow(registered[i]))
            ::SendMessage(registered[i], Ask);
    }
    EXPECT_EQ(asked, "013");
}

TEST_F(Life, CutsCommandIdsToSixteenBits)
{
    auto* pane = AddPane("pane");
    CWnd button;
    button.Create(nullptr, "", 0, Somewhere, pane, 105000);
    theLog.clear();
    NotifyCommand(button, 0);
    pane->SendMessage(WM_COMMAND, 39464);
    EXPECT_EQ(theLog, "button button");
    EXPECT_EQ(pane->GetDlgItem(105000), &button);
}

TEST_F(Life, SizesAreToldInsideTheCallAndOnlyWhenTheyChange)
{
    struct CSized : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_SIZE)
                m_sizes.push_back(CPoint(lParam));
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::vector<CPoint> m_sizes;
    } window;
    window.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 1);
    window.m_sizes.clear();
    window.MoveWindow(0, 0, 50, 40);
    window.MoveWindow(7, 7, 50, 40);
    window.SetWindowPos(nullptr, 0, 0, 50, 41, SWP_NOMOVE);
    EXPECT_EQ(window.m_sizes, (std::vector<CPoint> { { 50, 40 }, { 50, 41 } }));
    CRect rect;
    window.GetWindowRect(&rect);
    EXPECT_EQ(rect, CRect(7, 7, 57, 48));
}

TEST_F(Life, ADialogOfATopmostWindowStaysAboveTheOthers)
{
    CWnd pinned, dialog, other;
    pinned.CreateEx(WS_EX_TOPMOST, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    dialog.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), &pinned, 0);
    other.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    EXPECT_EQ(CWnd::WindowFromPoint({ 10, 10 }), &dialog) << "also above one that is new";
    other.BringWindowToTop();
    EXPECT_EQ(CWnd::WindowFromPoint({ 10, 10 }), &dialog);
    for (auto* window : { &other, &dialog, &pinned })
        window->DestroyWindow();
}

TEST_F(Life, GivesATemplatesControlToTheProgramsObject)
{
    struct CounterState : ControlBehaviour {
        using ControlBehaviour::ControlBehaviour;
        LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            return message == Ask ? ++count : DefaultProcedure(m_window, message, wParam, lParam);
        }
        int count = 0;
    };
    struct CCounter : CWnd { };
    WNDCLASS properties;
    properties.lpszClassName = "Counter";
    RegisterControlClass({ properties, &MakeBehaviour<CounterState>, &MakeControlObject<CCounter> });

    auto* made = CreateTemplateControl(0, "COUNTER", "", 0, Somewhere, &m_top, 3);
    ASSERT_TRUE(dynamic_cast<CCounter*>(made));
    EXPECT_EQ(CWnd::FromHandlePermanent(*made), nullptr);
    EXPECT_EQ(made->SendMessage(Ask), 1);

    CWnd mine;
    ASSERT_TRUE(mine.SubclassDlgItem(3, &m_top));
    EXPECT_EQ(m_top.GetDlgItem(3), &mine);
    EXPECT_EQ(mine.SendMessage(Ask), 2);
}
