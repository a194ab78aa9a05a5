/*
 * Decides whether a tick child shows its rows or something in their place, and hands reading,
 * layout and drawing to the derived kind accordingly. FindCover works out that state afresh, while
 * m_cover keeps what the last Restart found; data, login and paint events compare the two and
 * restart on a difference. Restart stores the cover, loads the rows or hides the controls, and
 * ends in Rearrange with its repaint. GetShownKey answers from the stored cover, so the derived
 * operations wait until a Restart has found nothing in the way.
 */
#include "panes/tick/tables/TickRowsWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/TickModeData.h"
#include "ui/table/StripControls.h"

IMPLEMENT_DYNAMIC(CTickRowsWnd, CTickChildWnd)

BEGIN_MESSAGE_MAP(CTickRowsWnd, CTickChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_VSCROLL()
ON_WM_KEYDOWN()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

CTickRowsWnd::CTickRowsWnd(UINT scrollBarId, RowView::Kind kind)
    : m_view(kind)
    , m_scrollBarId(scrollBarId)
{
}

int CTickRowsWnd::OnCreate(const CREATESTRUCT* create)
{
    // CreateControls comes last because CreateToolButton adds its tips to m_toolTip, which must
    // exist by then. A failure at any step stops the chain, and the -1 makes the window's creation
    // fail.
    bool isCreated = CTickChildWnd::OnCreate(create) != -1 && CreateScrollBar(m_scrollBar, m_scrollBarId)
        && m_toolTip.Create(this, 0) && CreateControls();
    return isCreated ? 0 : -1;
}

// ---- When to read -------------------------------------------------------------------------------------------------

void CTickRowsWnd::OnShowChild(bool isShown)
{
    if (isShown)
        Restart(Start::Shown);
    else
        m_toolTip.Pop();
}

void CTickRowsWnd::Restart(Start start)
{
    if (!GetSafeHwnd() || !IsChildShown())
        return;
    m_cover = FindCover();
    if (m_cover != Cover::ClosedData)
        RemoveCompanionLink();
    if (auto* key = GetShownKey())
        LoadRows(*key, start);
    else {
        // Arrange does not run behind a cover, so the controls are hidden here, by an empty
        // rectangle.
        for (auto* control : m_controls)
            PlaceControl(*control, {});
    }
    Rearrange();
}

void CTickRowsWnd::Rearrange()
{
    if (auto* key = GetShownKey())
        Arrange(*key);
    Repaint();
}

void CTickRowsWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    auto* key = isForPaneSymbol ? GetStockKey() : nullptr;
    if (!key)
        return;
    // Tested ahead of IsNotifyForMe, so these two kinds restart even when the key would not take
    // the notification as its own.
    if (notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage)
        return Restart(Start::Corrected);
    if (!key->IsNotifyForMe(notify)) // but for its spot or a benchmark
        return;
    // TakeChange is left for the case where neither the day nor the cover has changed: the rows
    // are loaded by then and only the difference matters.
    if (notify.AsSunrise())
        Restart(Start::NewSymbol);
    else if (FindCover() != m_cover)
        Restart(Start::Shown);
    else if (GetShownKey())
        TakeChange(*key, notify);
}

LRESULT CTickRowsWnd::OnLoginNotify(WPARAM, LPARAM)
{
    if (FindCover() != m_cover)
        Restart(Start::Shown);
    return 0;
}

// The order of the tests is the order of precedence, and the first one guards the rest, which
// dereference the key. A symbol that is unsupported and also limited to closed data yields
// Unsupported.
CTickRowsWnd::Cover CTickRowsWnd::FindCover()
{
    auto* key = GetStockKey();
    if (!key || !GetColorSet() || !GetFontRef(FontText) || !GetFontRef(FontDigit))
        return Cover::Nothing;
    if (!IsSupported(*key))
        return Cover::Unsupported;
    if (NeedsLiveData() && IsEntitlementLimited() && CExchAuthUtil::IsInTradingTime(key->GetField(market::FieldState)))
        return Cover::ClosedData;
    return GetNotice(*key).text.IsEmpty() ? Cover::None : Cover::Notice;
}

CStockKey* CTickRowsWnd::GetShownKey() const
{
    return m_cover == Cover::None && GetSafeHwnd() && IsChildShown() ? GetStockKey() : nullptr;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CTickRowsWnd::OnColorChange()
{
    m_background.reset();
    for (auto* control : m_controls)
        ApplyColors(*control);
    Repaint();
}

void CTickRowsWnd::ApplyColors(CWnd& control) const
{
    if (auto* button = dynamic_cast<CQOTwoStateBtn*>(&control))
        button->SetBackColor(GetColor(ColorPaneBack));
    else if (auto* bar = dynamic_cast<CRowScrollBar*>(&control))
        bar->SetColors(GetColorSet());
    else if (control.GetSafeHwnd())
        control.Invalidate(FALSE);
}

void CTickRowsWnd::OnDraw(CDC* dc)
{
    DrawBackground(dc);
    if (!IsPaneInitialized() || !IsChildShown())
        return;
    // Catches a cover that has changed without a restart, for instance when trading hours begin,
    // before m_cover picks what to draw. Cover::None then implies a key, which the dereference
    // below relies on.
    if (FindCover() != m_cover)
        Restart(Start::Shown);
    auto* key = GetStockKey();
    if (m_cover == Cover::None)
        DrawContent(dc, *key);
    else if (m_cover == Cover::Unsupported)
        DrawUnsupportedNotice(dc);
    else if (m_cover == Cover::ClosedData)
        DrawEntitlementNotice(dc, *key, GetChildType() == ChildNone ? CString() : GetTickChildTitle(GetChildType()));
    else if (m_cover == Cover::Notice)
        DrawOwnNotice(dc, GetNotice(*key));
}

void CTickRowsWnd::DrawOwnNotice(CDC* dc, const Notice& notice)
{
    auto area = GetInnerRect();
    if (notice.style == Notice::Centered)
        return DrawNotice(dc, notice.text);
    if (notice.style == Notice::Heading) {
        return DrawTextOut(dc, notice.text, area.left, area.top, area, GetModeData()->GetLargerFontRef(FontDigit),
            GetColor(table_color::NoticeHeading), GetColor(ColorPaneBack));
    }
    auto painter = GetPainter(dc);
    area.bottom = area.top + painter.GetTextHeight();
    painter.Draw(LabelCell(notice.text, ColorPlain, DT_CENTER), area);
}

void CTickRowsWnd::Print(CDC* dc, int scale)
{
    OnDraw(dc);
    // OnDraw does not paint the child windows, so those with WS_VISIBLE are asked to paint into
    // the same dc. Their offset is scaled: at scale 4 a control at (300, 20) moves the viewport
    // origin by (1200, 80), and the old origin is put back before the next one.
    for (auto* control : m_controls) {
        if (!control->GetSafeHwnd() || !(control->GetStyle() & WS_VISIBLE))
            continue;
        CRect place;
        control->GetWindowRect(&place);
        ScreenToClient(&place);
        auto origin = dc->OffsetViewportOrg(scale * place.left, scale * place.top);
        control->SendMessage(WM_PRINT, reinterpret_cast<WPARAM>(dc->GetSafeHdc()), PRF_CLIENT);
        dc->SetViewportOrg(origin);
    }
}

// m_background stays the owner of the brush, because the system goes on using a brush returned
// here and does not delete it.
HBRUSH CTickRowsWnd::OnCtlColor(CDC* dc, CWnd*, UINT)
{
    if (!m_background)
        m_background = std::make_unique<CBrush>(GetColor(ColorPaneBack));
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(GetColor(m_controlTextColor));
    return *m_background;
}

CRect CTickRowsWnd::GetInnerRect() const
{
    CRect client;
    GetClientRect(&client);
    return { 1, 1, std::max<int>(client.right - 1, 1), std::max<int>(client.bottom - 1, 1) };
}

UINT CTickRowsWnd::GetColorStyle() const
{
    return GetColorSet() ? static_cast<UINT>(std::max(GetColorSet()->GetStyleColumn(), 0)) : 0;
}

CellMetrics CTickRowsWnd::GetMetrics(bool isSmaller) const
{
    int steps = m_fontSteps - isSmaller;
    auto font = GetModeData()->GetShownFont();
    return { *font.GetFontRef(steps, FontText), *font.GetFontRef(steps, FontDigit) };
}

CellPainter CTickRowsWnd::GetPainter(CDC* dc, bool isSmaller) const
{
    return { dc, *GetColorSet(), GetMetrics(isSmaller) };
}

// ---- Controls -----------------------------------------------------------------------------------------------------

bool CTickRowsWnd::CreateScrollBar(CRowScrollBar& bar, UINT id, bool isHorizontal)
{
    m_controls.push_back(&bar);
    return bar.CreateIn(this, id, GetColorSet(), isHorizontal);
}

bool CTickRowsWnd::CreateButton(CButton& button, UINT id, DWORD style, UINT textId)
{
    if (!button.Create(textId ? GetString(textId) : CString(), WS_CHILD | WS_CLIPSIBLINGS | style, CRect(), this, id))
        return false;
    m_controls.push_back(&button);
    ApplyColors(button);
    return true;
}

bool CTickRowsWnd::CreateToolButton(CQOTwoStateBtn& button, UINT id, int picture, UINT tipId)
{
    constexpr UINT ToolStripBitmap = 57;
    if (!CreateButton(button, id))
        return false;
    button.InitBitmap(ToolStripBitmap, { ControlSize, ControlSize }, picture);
    m_toolTip.AddWindowTool(&button, GetString(tipId));
    return true;
}

void CTickRowsWnd::PlaceStrip(CRect strip, std::initializer_list<CWnd*> buttons, bool hasScrollBar)
{
    constexpr int ShortestBar = 20;
    // The strip is a copy that loses 16 pixels per button, whether it fits or not. In a strip from
    // 0 to 50, two buttons take 34 to 50 and 18 to 34; the 18 pixels left are under ShortestBar,
    // so the scroll bar is hidden.
    for (auto* button : buttons) {
        bool fits = strip.Height() >= ControlSize;
        PlaceControl(
            *button, fits ? CRect(strip.left, strip.bottom - ControlSize, strip.right, strip.bottom) : CRect());
        strip.bottom -= ControlSize;
    }
    m_scrollBar.ShowView(m_view);
    PlaceControl(m_scrollBar, hasScrollBar && strip.Height() >= ShortestBar ? strip : CRect());
}

void CTickRowsWnd::ReturnFocus()
{
    if (auto* pane = GetTickPane())
        pane->SetFocus();
}

void CTickRowsWnd::ShowTip(int place, const CRect& area, const CString& text, UINT flags, CPoint point)
{
    if (std::exchange(m_tipPlace, place) != place)
        m_toolTip.ClearAllToolTip(this);
    if (place < 0)
        return;
    m_toolTip.AddRectTool(this, text, &area, static_cast<UINT>(place) + 1);
    // The tool was added only after the mouse had moved, so that move is rebuilt and relayed for
    // the tool tip to notice it.
    MSG moved { .hwnd = m_hWnd, .message = WM_MOUSEMOVE, .wParam = flags, .lParam = MAKELPARAM(point.x, point.y) };
    ::GetCursorPos(&moved.pt);
    m_toolTip.RelayEvent(&moved);
}

void CTickRowsWnd::OnSize(UINT, int, int)
{
    Default();
    Rearrange();
}

void CTickRowsWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (!GetShownKey())
        return;
    bool hasMoved = m_view.Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position), GetPageStep());
    // Told even when nothing moved, as at the end of the rows, so that a kind can react to the
    // attempt itself.
    OnUserScrolled(hasMoved);
    if (hasMoved)
        Rearrange();
}

void CTickRowsWnd::OnKeyDown(UINT key, UINT, UINT)
{
    // Keys become a WM_VSCROLL to this same window, so they pass through OnVScroll with its check
    // for a shown key and its call of OnUserScrolled.
    if (auto code = GetScrollCodeOfKey(key))
        SendMessage(WM_VSCROLL, static_cast<WPARAM>(*code), reinterpret_cast<LPARAM>(m_scrollBar.GetSafeHwnd()));
}
