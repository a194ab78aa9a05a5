#include "ui/PFTimeWnd.h"

#include "platform/gdi/guards.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/adapt.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/DatePeriods.h"

namespace {

constexpr UINT PeriodButtonId = 60036, RangeId = 60065, PeriodMenu = 60025, LabelText = 60037;
constexpr UINT ButtonStrip = 57;
constexpr int ButtonIcon = 5, ButtonSize = 16, ButtonLeft = 4, ButtonTop = 2, LabelLeft = 24, RoomBesideTexts = 38;
constexpr int ColorLabel = 378;
constexpr const char* WidestRange = "9999/99/99 - 9999/99/99";
constexpr COLORREF PrintedBorder = RGB(192, 192, 192), PrintedBack = RGB(255, 255, 255), PrintedText = 0;

int MeasureWidth(CFont& font, const CString& text)
{
    CClientDC dc(nullptr);
    CContextObjHandler selected(&dc, &font);
    return dc.GetTextExtent(text).cx;
}

CRect PlaceOf(const CWnd& child, const CWnd& parent)
{
    CRect place;
    child.GetWindowRect(place);
    parent.ScreenToClient(place);
    return place;
}

}

BEGIN_MESSAGE_MAP(CPFEdit, CEdit)
ON_WM_CHAR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CPFTimeWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_COMMAND(PeriodButtonId, OnPeriodButton)
END_MESSAGE_MAP()

void CPFEdit::SetRange(int start, int end)
{
    SetWindowText(FormatDate(start) + " - " + FormatDate(end));
}

void CPFEdit::Print(CDC& dc, const CRect& place)
{
    CString text;
    GetWindowText(text);
    dc.FillSolidRect(place, PrintedBack);
    dc.Draw3dRect(place, PrintedBorder, PrintedBack);
    CContextObjHandler selected(&dc, GetFont());
    CColorText color(&dc, PrintedText);
    dc.SetBkMode(TRANSPARENT);
    CRect inside = place;
    dc.DrawText(text, inside, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

CPFTimeWnd::CPFTimeWnd()
    : m_rangeFont("Arial", 14)
    , m_labelFont("Arial", 16)
{
}

BOOL CPFTimeWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    create.dwExStyle |= WS_EX_FOLLOWSFRAME;
    return CWnd::PreCreateWindow(create);
}

int CPFTimeWnd::OnCreate(const CREATESTRUCT*)
{
    bool isMade = m_periodButton.Create("", WS_CHILD | WS_VISIBLE | BS_CENTER, CRect(), this, PeriodButtonId)
        && m_range.CreateEx(
            WS_EX_CLIENTEDGE, "EDIT", "", WS_CHILD | WS_VISIBLE | ES_CENTER | ES_READONLY, CRect(), this, RangeId);
    if (!isMade)
        return -1;
    m_periodButton.SetBitmap(ButtonStrip, ButtonSize, ButtonSize, ButtonIcon);
    m_range.SetFont(&m_rangeFont);
    return 0;
}

int CPFTimeWnd::GetFullWidth()
{
    return MeasureWidth(m_rangeFont, WidestRange) + MeasureWidth(m_labelFont, GetString(LabelText)) + RoomBesideTexts;
}

void CPFTimeWnd::OnSize(UINT, int width, int height)
{
    int textWidth = MeasureWidth(m_rangeFont, WidestRange);
    m_range.MoveWindow(width - 10 - textWidth, 1, textWidth + 6, height - 2);
    m_labelRect = { LabelLeft, 0, LabelLeft + MeasureWidth(m_labelFont, GetString(LabelText)), height };
    m_periodButton.MoveWindow(ButtonLeft, ButtonTop, ButtonSize, ButtonSize);
}

void CPFTimeWnd::SetPeriod(int period, int end)
{
    if (auto start = GetPeriodStart(period, end))
        SetRange(*start, end);
}

void CPFTimeWnd::DrawBackground(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    CContextObjHandler selected(&dc, &m_labelFont);
    CColorText color(&dc, colors->GetColor(ColorLabel));
    dc.SetBkMode(TRANSPARENT);
    CRect label = m_labelRect;
    dc.DrawText(GetString(LabelText), label, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

void CPFTimeWnd::OnPaint()
{
    CPaintDC dc(this);
    DrawBackground(dc);
}

void CPFTimeWnd::Print(CDC& dc)
{
    DrawBackground(dc);
    auto origin = dc.GetWindowOrg();
    auto button = PlaceOf(m_periodButton, *this);
    dc.SetWindowOrg(origin.x - button.left, origin.y - button.top);
    m_periodButton.Printing(&dc, ButtonStrip, ButtonSize, ButtonSize, ButtonIcon);
    dc.SetWindowOrg(origin.x, origin.y);
    m_range.Print(dc, PlaceOf(m_range, *this));
}

void CPFTimeWnd::OnPeriodButton()
{
    CMenu menu;
    auto* frame = GetMainFrameOf(this);
    if (!frame || !menu.LoadMenu(PeriodMenu))
        return;
    CRect button;
    m_periodButton.GetWindowRect(button);
    CXTPCommandBars::TrackPopupMenu(
        menu.GetSubMenu(0), TPM_RIGHTBUTTON, button.left, button.bottom, frame->GetWnd(), button);
}
