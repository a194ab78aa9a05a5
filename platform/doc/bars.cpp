/*
 * Places bars along the sides of a frame or lets them float in a small frame of their own. A bar
 * joins its frame in OnCreate and leaves it in OnDestroy. For a layout the frame sends
 * WM_SIZEPARENT to one bar after another, and each cuts its strip from the same free area, so bars
 * asked earlier lie further out. A floating bar is asked for its size through CalcDynamicLayout,
 * and the small frame then fits itself around the answer.
 */
#include "platform/doc/bars.h"

#include "platform/dlg/navigation.h"
#include "platform/dlg/template.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNAMIC(CControlBar, CWnd)
IMPLEMENT_DYNAMIC(CDialogBar, CControlBar)
IMPLEMENT_DYNCREATE(CMiniDockFrameWnd, CMiniFrameWnd)

BEGIN_MESSAGE_MAP(CControlBar, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_MESSAGE(WM_SIZEPARENT, OnSizeParent)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CMiniDockFrameWnd, CMiniFrameWnd)
ON_WM_CLOSE()
ON_WM_SIZE()
END_MESSAGE_MAP()

namespace {

constexpr UINT DelayedLayout = WM_USER + 0x7F0; // to the bar itself

}

// ---- CControlBar ------------------------------------------------------------------------------------------------

CControlBar::~CControlBar()
{
    // OnDestroy clears m_pDockSite, so this only acts for a bar that is still listed when it dies.
    // The frame would otherwise keep a dangling pointer.
    if (m_pDockSite)
        m_pDockSite->RemoveControlBar(this);
}

int CControlBar::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    auto* parent = GetParent();
    // The site is set once, from the parent or the nearest frame above it. Floating changes the
    // parent but not the site, so GetDockingFrame still finds the frame the bar belongs to.
    m_pDockSite = DYNAMIC_DOWNCAST(CFrameWnd, parent);
    if (!m_pDockSite && parent)
        m_pDockSite = parent->GetParentFrame();
    if (m_pDockSite)
        m_pDockSite->AddControlBar(this);
    return 0;
}

void CControlBar::OnDestroy()
{
    if (m_pDockSite)
        m_pDockSite->RemoveControlBar(this);
    m_pDockSite = nullptr;
    CWnd::OnDestroy();
}

void CControlBar::PostNcDestroy()
{
    if (m_bAutoDelete)
        DeleteSelf();
}

CFrameWnd* CControlBar::GetFloatingFrame() const
{
    return DYNAMIC_DOWNCAST(CMiniDockFrameWnd, GetParent());
}

// Setting a timer again under the same id replaces the waiting one, so ten calls in a row end in
// one RecalcLayout.
void CControlBar::DelayLayout()
{
    // At the next idle moment, once for many changes.
    SetTimer(DelayedLayout, 1, [](HWND window, UINT, UINT_PTR id, DWORD) {
        ::KillTimer(window, id);
        if (auto* frame = static_cast<CControlBar*>(CWnd::FromHandle(window))->GetDockingFrame())
            frame->RecalcLayout();
    });
}

CSize CControlBar::CalcFixedLayout(BOOL stretch, BOOL horizontal)
{
    // A number larger than any real side. A horizontal bar that stretches gets 32767 by 0 here,
    // and derived classes add the thickness.
    constexpr int Endless = 32767;
    return { stretch && horizontal ? Endless : 0, stretch && !horizontal ? Endless : 0 };
}

CSize CControlBar::CalcDynamicLayout(int, DWORD mode)
{
    return CalcFixedLayout((mode & LM_STRETCH) != 0, (mode & LM_HORZ) != 0);
}

LRESULT CControlBar::OnSizeParent(WPARAM, LPARAM param)
{
    auto& request = *reinterpret_cast<SizeParentRequest*>(param);
    if (!IsVisible() || IsFloating())
        return 0;
    auto& area = request.freeArea;
    // A bar without any alignment bit counts as horizontal and goes to the top.
    bool isHorizontal = !(m_dwStyle & (CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT));
    auto size = CalcDynamicLayout(-1, LM_STRETCH | (isHorizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK));
    auto bar = area;
    if (isHorizontal) {
        // The limit keeps the free area from turning negative when the frame is too small. With an
        // area from 0 to 300 and a bottom bar 28 high, area.bottom and bar.top both become 272, so
        // the bar fills 272 to 300.
        auto height = std::min(size.cy, area.Height());
        if (m_dwStyle & CBRS_ALIGN_BOTTOM)
            bar.top = area.bottom -= height;
        else
            bar.bottom = area.top += height;
    } else {
        auto width = std::min(size.cx, area.Width());
        if (m_dwStyle & CBRS_ALIGN_RIGHT)
            bar.left = area.right -= width;
        else
            bar.right = area.left += width;
    }
    // When only measuring, the free area has shrunk all the same, but no window moves.
    if (!request.isMeasuring)
        MoveWindow(bar);
    return 0;
}

// ---- CDialogBar -------------------------------------------------------------------------------------------------

BOOL CDialogBar::Create(CWnd* parent, UINT templateId, UINT style, UINT id)
{
    auto dialog = FindDialogTemplate(templateId);
    if (!dialog)
        return FALSE;
    // Set before the window exists, so that a layout during creation already knows the side.
    m_dwStyle = style;
    auto rect = DialogUnits::ForFontSize(dialog->fontSize).ToPixels({ 0, 0, dialog->rect.width, dialog->rect.height });
    m_sizeDefault = rect.Size();
    if (!CWnd::CreateEx(WS_EX_CONTROLPARENT | WS_EX_FOLLOWSFRAME, nullptr, CString(dialog->title),
            WS_CHILD | WS_CLIPCHILDREN, rect, parent, id))
        return FALSE;
    SetFont(GetDialogFont(dialog->fontFace, dialog->fontSize), FALSE);
    if (!CreateTemplateControls(*this, *dialog)) {
        DestroyWindow();
        return FALSE;
    }
    if (dialog->style & WS_VISIBLE || style & WS_VISIBLE)
        ShowWindow(SW_SHOWNA);
    return TRUE;
}

CSize CDialogBar::CalcFixedLayout(BOOL stretch, BOOL horizontal)
{
    auto size = CControlBar::CalcFixedLayout(stretch, horizontal);
    // The template's size is the minimum. For 200 by 28 and a horizontal stretch the result is
    // 32767 by 28.
    return { std::max(size.cx, m_sizeDefault.cx), std::max(size.cy, m_sizeDefault.cy) };
}

BOOL CDialogBar::PreTranslateMessage(MSG* message)
{
    return CControlBar::PreTranslateMessage(message) || IsDialogMessage(this, message);
}

// ---- Floating ---------------------------------------------------------------------------------------------------

bool CMiniDockFrameWnd::CreateFor(CControlBar& bar, CFrameWnd& owner, CPoint screen, DWORD style)
{
    auto size = bar.CalcDynamicLayout(0, LM_HORZ | LM_MRUWIDTH | LM_COMMIT);
    CString title;
    bar.GetWindowText(title);
    bool isVisible = bar.IsVisible();
    if (!CreateEx(0, nullptr, title, WS_THICKFRAME | WS_CLIPCHILDREN | (style & ~CBRS_ALIGN_ANY), CRect(screen, size),
            &owner))
        return false;
    // Until here m_bar is null, so size messages during CreateEx are passed over by OnSize.
    m_bar = &bar;
    bar.SetParent(this);
    RecalcLayout();
    if (isVisible)
        ShowWindow(SW_SHOWNA);
    return true;
}

void CMiniDockFrameWnd::RecalcLayout(BOOL)
{
    CRect client;
    GetClientRect(client);
    if (m_bar && m_bar->m_hWnd)
        m_bar->MoveWindow(client);
}

// The bar decides which sizes it takes.
void CMiniDockFrameWnd::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    if (!m_bar || type == SIZE_MINIMIZED || width <= 0 || height <= 0)
        return;
    auto size = m_bar->CalcDynamicLayout(width, LM_HORZ | LM_COMMIT);
    CRect whole;
    GetWindowRect(whole);
    // Zero or 32767 is no usable answer, so the bar just fills the client area. Otherwise the
    // border is added to the answer: a window 316 by 89 with a client area of 300 by 50 becomes
    // 296 by 99 for an answer of 280 by 60. The new size brings another OnSize, which ends in
    // RecalcLayout once the bar agrees.
    if (size.cx > 0 && size.cy > 0 && size.cx < 32767 && size.cy < 32767 && size != CSize(width, height))
        SetWindowPos(nullptr, 0, 0, whole.Width() - width + size.cx, whole.Height() - height + size.cy,
            SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    else
        RecalcLayout();
}

void CMiniDockFrameWnd::OnClose()
{
    // ShowControlBar hides the bar together with this frame. Nothing is destroyed, so both can be
    // shown again.
    if (auto* owner = m_bar ? m_bar->GetDockingFrame() : nullptr)
        owner->ShowControlBar(m_bar, FALSE, FALSE);
    else
        ShowWindow(SW_HIDE);
}
