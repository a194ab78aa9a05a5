/*
 * Supplies what the content windows of a document have in common: the painted ground, the way back
 * to the document, and the handling of keys before they are dispatched. Input passes through
 * PreTranslateMessage, which may stop the countdown, turn a key into a command, or hand typed text
 * to the frame's symbol box. Commands then go to the window itself or to the main frame, as
 * RouteKeyCommand decides. Derived windows can step in through the virtual methods on that path.
 */
#include "pages/ChildViewWnd.h"

#include "pages/FunctionKeys.h"
#include "pages/View.h"
#include "platform/ctl/edit.h"
#include "platform/text/mbcs.h"
#include "platform/win/ime.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/Services.h"
#include "util/SysParam.h"

IMPLEMENT_DYNCREATE(CChildViewWnd, CWnd)

namespace {

constexpr int KeysAreCommands = 1; // KeyBoardType

struct KeyCommand {
    UINT key;
    UINT command;
};
constexpr KeyCommand KeyCommands[] = {
    { VK_INSERT, 6118 },
    { VK_ADD, 6205 },
    { VK_SUBTRACT, 6204 },
    { VK_F2, 6201 },
    { VK_F5, 6203 },
    { VK_F6, 6251 },
    { VK_F7, 6481 },
    { VK_F8, 6482 },
    { VK_F9, 6483 },
    { VK_F10, 6206 },
    { VK_F12, 6484 },
};
// An input method sends its whole text at once; it must not be torn apart when the symbol box takes the keyboard.
CString GatherTyped(const MSG& first)
{
    constexpr int MostUnits = 32;
    std::string text;
    AppendCharacter(text, static_cast<char32_t>(first.wParam));
    MSG next;
    // Only a first character above 0x7F empties the queue; a plain "A" (0x41) is returned alone.
    // Characters beyond the limit are removed too, and then cut off.
    while (first.wParam > 0x7F && PeekMessage(&next, first.hwnd, WM_CHAR, WM_CHAR, PM_REMOVE))
        AppendCharacter(text, static_cast<char32_t>(next.wParam));
    return MbLeft(text, MostUnits);
}

// A text that can only be read takes nothing.
bool IsForField(const MSG& message)
{
    // Edit controls answer WM_GETDLGCODE with DLGC_HASSETSEL, so fields are found without knowing
    // their class.
    return message.hwnd && ::SendMessage(message.hwnd, WM_GETDLGCODE) & DLGC_HASSETSEL
        && !(::GetWindowLong(message.hwnd, GWL_STYLE) & ES_READONLY);
}

// These go to the main frame, the others to this window: F5 gives 6203 for the frame, F8 gives
// 6482 for the window.
constexpr UINT FrameCommands[] = { 6201, 6203, 6251, 6483, 6484 };

}

BEGIN_MESSAGE_MAP(CChildViewWnd, CWnd)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CChildViewWnd::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(client, colors->GetColor(ColorBackground));
}

BOOL CChildViewWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // The registered class has no background brush, so OnPaint alone fills the ground.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(0, LoadCursor(IDC_ARROW));
    create.dwExStyle |= WS_EX_COMPOSES;
    return CWnd::PreCreateWindow(create);
}

int CChildViewWnd::GetActiveSymbol(CString& symbol)
{
    symbol.Empty();
    return 0;
}

int CChildViewWnd::GetActiveListName(CString& name)
{
    name.Empty();
    return 0;
}

CqoDoc* CChildViewWnd::GetDocument() const
{
    auto* view = DYNAMIC_DOWNCAST(CqoView, GetParentWnd());
    return view ? view->GetDocument() : nullptr;
}

bool CChildViewWnd::IsWorkspaceCurrent() const
{
    auto* document = GetDocument();
    auto* frame = document ? GetMainFrameOf(this) : nullptr;
    // Without a document the frame stays null, so two nulls never count as a match.
    return frame && frame->GetWorkspaceDoc(frame->GetCurrentWorkspace()) == document;
}

int CChildViewWnd::MapKeyToCommand(UINT key)
{
    auto found = std::ranges::find(KeyCommands, key, &KeyCommand::key);
    return found == std::end(KeyCommands) ? 0 : RouteKeyCommand(found->command);
}

int CChildViewWnd::RouteKeyCommand(UINT id)
{
    // Counts as handled whatever PostCommand returns. A listed command without a frame gives 0,
    // and the key goes on.
    if (std::ranges::find(FrameCommands, id) == std::end(FrameCommands))
        return PostCommand(id), 1;
    auto* frame = GetMainFrameOf(this);
    return frame && frame->GetWnd()->PostMessage(WM_COMMAND, id);
}

int CChildViewWnd::PostCommand(UINT id)
{
    return PostMessage(WM_COMMAND, id);
}

// Typing anywhere in a page begins a symbol.
BOOL CChildViewWnd::PreTranslateMessage(MSG* message)
{
    auto* frame = GetMainFrameOf(this);
    // Windows sends F10 as WM_SYSKEYDOWN, which a test for WM_KEYDOWN would miss.
    bool isKey = message->message == WM_KEYDOWN || IsPlainF10(*message);
    if (frame && (isKey || message->message == WM_RBUTTONDOWN)) {
        // The frame's Escape stops auto-play itself; finding it stopped, it would go back a page.
        if (message->wParam != VK_F6 && message->wParam != VK_ESCAPE)
            frame->StopCountdownTimer();
        auto* parameters = Services().GetSysParam();
        if (isKey && parameters && parameters->KeyBoardType == KeysAreCommands
            && OnKeyCommand(static_cast<UINT>(message->wParam)))
            return TRUE;
    }
    bool isTyped = message->message == WM_IME_STARTCOMPOSITION || message->message == WM_CHAR;
    if (isTyped && IsForField(*message))
        return CWnd::PreTranslateMessage(message);
    // A composition that is just starting has no text yet, so the box gets an empty one.
    if (frame && message->message == WM_IME_STARTCOMPOSITION && AcceptsTyping()) {
        frame->SetSymbolBoxText("");
        return TRUE;
    }
    // Space and control characters, such as Enter (13) or Ctrl+A (1), begin no symbol.
    bool mayType
        = frame && message->message == WM_CHAR && message->wParam > ' ' && message->wParam != 0x7F && AcceptsTyping();
    if (!mayType)
        return CWnd::PreTranslateMessage(message);
    frame->SetSymbolBoxText(GatherTyped(*message));
    return TRUE;
}
