/*
 * Links a document to a child window and shows it as a drawing, a scrolled area or a form of
 * controls. A view takes its document from the creation context in OnCreate and registers there;
 * the destructor signs it off. Painting runs OnPrepareDC before OnDraw, and that is where a scroll
 * view shifts the origin by m_position. Scroll bars, wheel and resizing end in ScrollToPosition,
 * which clamps the position and moves the picture. The form looks up its dialog template twice,
 * for its size before the window exists and for its controls once it does.
 */
#include "platform/doc/view.h"

#include "platform/dlg/navigation.h"
#include "platform/dlg/template.h"
#include "platform/doc/print.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNAMIC(CView, CWnd)
IMPLEMENT_DYNAMIC(CScrollView, CView)
IMPLEMENT_DYNAMIC(CFormView, CScrollView)

BEGIN_MESSAGE_MAP(CView, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_INITIALUPDATE, OnInitialUpdateMessage)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CScrollView, CView)
ON_WM_SIZE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CFormView, CScrollView)
ON_WM_CREATE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

// ---- CView ------------------------------------------------------------------------------------------------------

CView::~CView()
{
    // After ForgetDocument the pointer is null, so a document that goes first isn't called back.
    if (m_pDocument)
        m_pDocument->RemoveView(this);
}

int CView::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    // The context is the last argument of Create. Without one the view lives with no document,
    // which is why other methods test m_pDocument.
    auto* context = static_cast<CCreateContext*>(create->lpCreateParams);
    if (context && context->m_pCurrentDoc) {
        m_pDocument = context->m_pCurrentDoc;
        m_pDocument->AddView(this);
    }
    return 0;
}

void CView::OnDestroy()
{
    // Preview and frame are dealt with while the window still has its parents; the base call comes
    // last for that reason.
    CPreviewView::CloseIn(GetTopLevelFrame(), this);
    if (auto* frame = GetParentFrame(); frame && frame->GetActiveView() == this)
        frame->SetActiveView(nullptr);
    CWnd::OnDestroy();
}

void CView::OnPaint()
{
    CPaintDC dc(this);
    OnPrepareDC(&dc);
    OnDraw(&dc);
}

void CView::OnActivateView(BOOL activate, CView*, CView*)
{
    // Activation in a window that isn't the active one must not pull the focus over to it.
    if (activate && GetActiveWindow() == GetTopLevelParent())
        SetFocus();
}

int CView::OnMouseActivate(CWnd* top, UINT hitTest, UINT message)
{
    auto answer = CWnd::OnMouseActivate(top, hitTest, message);
    // A null frame also stands for an answer that forbids activation, so the next test covers both
    // cases.
    auto* frame = answer == MA_NOACTIVATE || answer == MA_NOACTIVATEANDEAT ? nullptr : GetParentFrame();
    if (!frame || !top || (top != frame && !top->IsChild(frame)) || frame->GetActiveView() == this)
        return answer;
    // A press inside may have been meant for a window that has the focus already.
    auto* focus = GetFocus();
    // IsChild counts a control inside the view, such as a form's edit field, as focus that is here
    // already.
    bool hadFocus = focus && (focus == this || IsChild(focus));
    frame->SetActiveView(this, !hadFocus);
    return answer;
}

LRESULT CView::OnInitialUpdateMessage(WPARAM, LPARAM)
{
    OnInitialUpdate();
    return 0;
}

BOOL CView::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    // The document gets a command only when the view and its base have not handled it.
    return CWnd::OnCmdMsg(id, code, extra, handlerInfo)
        || (m_pDocument && m_pDocument->OnCmdMsg(id, code, extra, handlerInfo));
}

// ---- CScrollView ------------------------------------------------------------------------------------------------

void CScrollView::SetScrollSizes(int, SIZE total, SIZE page, SIZE line)
{
    m_total = total;
    // With zeros for page and line, a total of 2000 gives a page of 200 and a line of 20. The line
    // is derived from the page just stored, so this order matters.
    m_page = { page.cx ? page.cx : total.cx / 10, page.cy ? page.cy : total.cy / 10 };
    m_line = { line.cx ? line.cx : m_page.cx / 10, line.cy ? line.cy : m_page.cy / 10 };
    if (m_hWnd)
        UpdateBars();
}

void CScrollView::UpdateBars()
{
    // One bar takes room that the other may then lack.
    for (int round = 0; round < 2; ++round) {
        for (int bar : { SB_HORZ, SB_VERT }) {
            // Measured anew for each bar, because setting the one before may have changed the
            // client area.
            CRect client;
            GetClientRect(client);
            SCROLLINFO info;
            info.fMask = SIF_RANGE | SIF_PAGE;
            // The range includes its end: 500 pixels run from 0 to 499, and a page of 200 leaves
            // 300 as the furthest position.
            info.nMax = std::max((bar == SB_HORZ ? m_total.cx : m_total.cy) - 1, 0);
            info.nPage = static_cast<UINT>(bar == SB_HORZ ? client.Width() : client.Height());
            SetScrollInfo(bar, &info);
        }
    }
    // A grown window lowers the limits, so the old position may now lie beyond them and has to be
    // clamped again.
    ScrollToPosition(m_position);
}

void CScrollView::ScrollToPosition(POINT position)
{
    // std::clamp needs an upper bound that isn't below the lower one, hence the inner max with 0.
    CPoint target { std::clamp(position.x, 0, std::max(GetScrollLimit(SB_HORZ), 0)),
        std::clamp(position.y, 0, std::max(GetScrollLimit(SB_VERT), 0)) };
    if (target == m_position)
        return;
    // Old minus new: going from 0 down to 30 gives -30, which moves the picture up.
    auto by = m_position - POINT(target);
    m_position = target;
    SetScrollPos(SB_HORZ, target.x);
    SetScrollPos(SB_VERT, target.y);
    ScrollWindow(by.cx, by.cy);
}

void CScrollView::OnPrepareDC(CDC* dc, CPrintInfo* info)
{
    CView::OnPrepareDC(dc, info);
    // Printing passes an info, and a page on paper must not depend on how far the screen is
    // scrolled.
    if (!info)
        dc->SetViewportOrg(-m_position.x, -m_position.y);
}

void CScrollView::OnSize(UINT type, int width, int height)
{
    CView::OnSize(type, width, height);
    // Until SetScrollSizes has given a total there is nothing to set the bars for.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0 && m_total != CSize())
        UpdateBars();
}

void CScrollView::Scroll(int bar, UINT code)
{
    bool isVertical = bar == SB_VERT;
    auto line = isVertical ? m_line.cy : m_line.cx;
    auto page = isVertical ? m_page.cy : m_page.cx;
    auto target = m_position;
    // Refers to one coordinate of the copy, so the other axis stays put. Overshooting is fine
    // here, as ScrollToPosition clamps.
    auto& value = isVertical ? target.y : target.x;
    SCROLLINFO info;
    switch (code) {
    case SB_LINEUP:
        value -= line;
        break;
    case SB_LINEDOWN:
        value += line;
        break;
    case SB_PAGEUP:
        value -= page;
        break;
    case SB_PAGEDOWN:
        value += page;
        break;
    case SB_TOP:
        value = 0;
        break;
    case SB_BOTTOM:
        value = GetScrollLimit(bar);
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        GetScrollInfo(bar, &info, SIF_TRACKPOS);
        value = info.nTrackPos;
        break;
    default:
        return;
    }
    ScrollToPosition(target);
}

void CScrollView::OnHScroll(UINT code, UINT position, CScrollBar* bar)
{
    // A non-null bar is a scroll bar control and not the window's own bar, so it doesn't move the
    // view.
    if (bar)
        CView::OnHScroll(code, position, bar);
    else
        Scroll(SB_HORZ, code);
}

void CScrollView::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    if (bar)
        CView::OnVScroll(code, position, bar);
    else
        Scroll(SB_VERT, code);
}

BOOL CScrollView::OnMouseWheel(UINT keys, short delta, CPoint screen)
{
    constexpr int LinesOfAStep = 3;
    if (GetScrollLimit(SB_VERT) <= 0)
        return CView::OnMouseWheel(keys, delta, screen);
    // One notch of 120 with a line of 20 moves by 3 * 20 = 60 pixels, upwards when delta is
    // positive.
    ScrollToPosition({ m_position.x, m_position.y - delta / WHEEL_DELTA * LinesOfAStep * std::max(m_line.cy, 1) });
    return TRUE;
}

// ---- CFormView --------------------------------------------------------------------------------------------------

BOOL CFormView::Create(
    const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id, void* context)
{
    auto dialog = FindDialogTemplate(m_templateId);
    if (!dialog)
        return FALSE;
    m_formSize
        = DialogUnits::ForFontSize(dialog->fontSize).ToPixels({ 0, 0, dialog->rect.width, dialog->rect.height }).Size();
    CRect place = rect;
    // An empty rectangle keeps its corner and takes the size of the template.
    if (place.IsRectEmpty())
        place = { place.TopLeft(), m_formSize };
    return CreateEx(
        WS_EX_CONTROLPARENT, className, text, style | WS_CHILD | WS_CLIPCHILDREN, place, parent, id, context);
}

int CFormView::OnCreate(CREATESTRUCT* create)
{
    // The base comes first, so the document is attached before the controls are made. Returning -1
    // makes the creation of the window fail.
    if (CScrollView::OnCreate(create) == -1)
        return -1;
    auto dialog = FindDialogTemplate(m_templateId);
    if (!dialog || !CreateTemplateControls(*this, *dialog))
        return -1;
    SetFont(GetDialogFont(dialog->fontFace, dialog->fontSize), FALSE);
    return 0;
}

void CFormView::OnInitialUpdate()
{
    // Fills the controls from the members before the base calls OnUpdate, which can then count on
    // them.
    UpdateData(FALSE);
    CScrollView::OnInitialUpdate();
}

BOOL CFormView::PreTranslateMessage(MSG* message)
{
    return CScrollView::PreTranslateMessage(message) || IsDialogMessage(this, message);
}

void CFormView::OnSetFocus(CWnd*)
{
    // The form passes the focus on to its first tab stop and keeps it when there is none.
    if (auto* first = GetNextDlgTabItem(this, nullptr))
        first->SetFocus();
}

BOOL CFormView::OnEraseBkgnd(CDC* dc)
{
    CRect clip;
    dc->GetClipBox(clip);
    dc->FillSolidRect(clip, theme::Face);
    return TRUE;
}
