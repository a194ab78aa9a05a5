#include "panes/quote/warrants/ConditionSetDlg.h"

#include "libs/market/Exchanges.h"
#include "platform/dlg/ddx.h"
#include "shell/AppValues.h"
#include "ui/SymbolSearchBox.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT Template = 8160, ConditionSetButtonStrip = 25765, CalculateTip = 40141;
enum Control : int {
    UnderlyingLabel = 650,
    PriceLabel,
    VolatilityLabel,
    DaysLabel,
    SymbolPlace,
    CalculateButton = 1101,
    PriceBox = 1121,
    VolatilityBox,
    DaysBox,
};
constexpr CSize ButtonSize { 32, 16 };

}

BEGIN_MESSAGE_MAP(CConditionSetDlg, CDialog)
ON_WM_SIZE()
ON_WM_CTLCOLOR()
ON_WM_ERASEBKGND()
ON_BN_CLICKED(CalculateButton, OnCalculate)
END_MESSAGE_MAP()

CConditionSetDlg::CConditionSetDlg(std::function<void(const WarrantConditions&)> onApply)
    : m_onApply(std::move(onApply))
{
}

CConditionSetDlg::~CConditionSetDlg()
{
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CConditionSetDlg::CreateStrip(CWnd* parent)
{
    return Create(Template, parent);
}

void CConditionSetDlg::DoDataExchange(CDataExchange* exchange)
{
    CDialog::DoDataExchange(exchange);
    DDX_Control(exchange, PriceBox, m_price);
    DDX_Control(exchange, VolatilityBox, m_volatility);
    DDX_Control(exchange, DaysBox, m_holdingDays);
    DDX_Control(exchange, CalculateButton, m_calculate);
    m_calculate.SetXButtonStyle(xtpButtonFlat, FALSE);
    m_calculate.SetBorderGap(0); // the picture is the whole button
}

BOOL CConditionSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_holdingDays.SetRefusedChars(U".");
    m_calculate.SetXButtonStyle(xtpButtonFlat); // its picture is the whole button
    m_calculate.SetBorderGap(0);
    GetDlgItem(SymbolPlace)->ShowWindow(SW_HIDE);
    if (m_symbolBar.CreateSymbolBar(this)) {
        m_symbolBar.SetOwnerSite(this);
        m_symbolBar.GetSymbolCombo()->SetSearchExchanges({ market::ExchangeTaiwan });
        m_symbolBar.GetSymbolCombo()->SetAllowedExchanges("TW");
    }
    m_tip.Create(this, 0);
    m_tip.AddWindowTool(&m_calculate, GetString(CalculateTip));
    SetConditions({});
    return TRUE;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CConditionSetDlg::ApplyLooks(const CColorSet& colors, CFont& font)
{
    m_backColor = colors.GetColor(ColorPaneBack);
    m_textColor = colors.GetColor(ColorPlain);
    m_background.DeleteObject();
    m_background.CreateSolidBrush(m_backColor);
    m_symbolBar.SetBackColor(m_backColor);
    m_symbolBar.SetTextColor(m_textColor);
    m_calculate.SetBitmap(ConditionSetButtonStrip, ButtonSize.cx, ButtonSize.cy, std::max(colors.GetStyleColumn(), 0));

    LOGFONT face {};
    font.GetLogFont(&face);
    auto made = std::make_unique<CFont>();
    made->CreateFontIndirect(&face);
    for (auto* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT))
        child->SetFont(made.get());
    m_symbolBar.SetBarFont(made.get());
    m_symbolBar.ApplyToCombo(m_symbolBar.MeasureComboWidth("000000P.TW"));
    m_font = std::move(made); // the controls have let go of the old one
    Arrange();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

int CConditionSetDlg::GetBarHeight()
{
    constexpr int Rows = 2, Margin = 4;
    return m_symbolBar.GetSafeHwnd() ? m_symbolBar.CalcLayout().cy * Rows + Margin : 0;
}

void CConditionSetDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    Arrange();
}

// The underlying above, the numbers below it.
void CConditionSetDlg::Arrange()
{
    constexpr int SymbolGap = 8, BoxGap = 10, LeastBoxWidth = 78, BoxMargins = 6, ButtonGap = 20;
    CRect client;
    GetClientRect(client);
    if (client.IsRectEmpty() || !m_font)
        return;
    CClientDC dc(this);
    CContextObjHandler<CFont> usesFont(&dc, m_font.get());
    auto middle = client.CenterPoint().y;
    auto lineHeight = dc.GetTextExtent("國").cy;
    auto boxWidth = std::max<int>(LeastBoxWidth, dc.GetTextExtent("99999.99").cx + BoxMargins);
    auto placeLabel = [&](int id, int left, int top, int bottom, int height) {
        auto* label = GetDlgItem(id);
        CString text;
        label->GetWindowText(text);
        height = std::min(height, bottom - top);
        CRect place(CPoint(left, top + (bottom - top - height) / 2), CSize(dc.GetTextExtent(text).cx, height));
        label->MoveWindow(place);
        return place;
    };
    auto place = placeLabel(UnderlyingLabel, client.left + 1, client.top + 1, middle - 1, lineHeight);
    if (m_symbolBar.GetSafeHwnd()) {
        m_symbolBar.MoveWindow(CRect(CPoint(place.right + SymbolGap, client.top), m_symbolBar.CalcLayout()));
        m_symbolBar.PlaceControls();
    }
    auto left = client.left + 1;
    for (auto [label, box] :
        { std::pair(PriceLabel, &m_price), { VolatilityLabel, &m_volatility }, { DaysLabel, &m_holdingDays } }) {
        place = placeLabel(label, left, middle + 1, client.bottom - 1, lineHeight + 4);
        place.left = place.right + BoxGap;
        place.right = place.left + boxWidth;
        box->MoveWindow(place);
        left = place.right + BoxGap;
    }
    m_calculate.MoveWindow(
        CRect(CPoint(place.right + ButtonGap, place.CenterPoint().y - ButtonSize.cy / 2), ButtonSize));
}

HBRUSH CConditionSetDlg::OnCtlColor(CDC* dc, CWnd*, UINT)
{
    dc->SetBkMode(TRANSPARENT);
    dc->SetBkColor(m_backColor);
    dc->SetTextColor(m_textColor);
    return static_cast<HBRUSH>(m_background.GetSafeHandle());
}

BOOL CConditionSetDlg::OnEraseBkgnd(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, m_backColor);
    return TRUE;
}

// ---- The conditions -----------------------------------------------------------------------------------------------

CUIEditBox& CConditionSetDlg::GetBox(WarrantInput input)
{
    return input == WarrantInput::Price ? m_price : input == WarrantInput::Volatility ? m_volatility : m_holdingDays;
}

WarrantConditions CConditionSetDlg::GetConditions() const
{
    WarrantConditions conditions { .underlying = m_underlying };
    m_price.GetWindowText(conditions.price);
    m_volatility.GetWindowText(conditions.volatility);
    m_holdingDays.GetWindowText(conditions.holdingDays);
    return conditions;
}

void CConditionSetDlg::SetConditions(const WarrantConditions& conditions)
{
    m_underlying = conditions.underlying;
    m_symbolBar.SetSymbolText(conditions.underlying);
    m_price.SetWindowText(conditions.price);
    m_volatility.SetWindowText(conditions.volatility);
    m_holdingDays.SetWindowText(conditions.holdingDays);
}

void CConditionSetDlg::Apply()
{
    CString underlying;
    WindowGuard alive(this);
    if (m_isApplying || !m_symbolBar.ResolveSymbol(underlying) || !alive)
        return;
    // Price and volatility of another stock say nothing about this one.
    if (underlying.CompareNoCase(m_underlying) != 0)
        SetConditions({ .underlying = underlying });
    else
        m_symbolBar.SetSymbolText(m_underlying);
    auto conditions = GetConditions();
    auto error = CheckConditions(conditions);
    if (!error)
        return m_onApply(conditions);
    m_isApplying = true;
    ShowMessageBox(this, error->message);
    if (!alive)
        return;
    m_isApplying = false;
    if (error->input) {
        GetBox(*error->input).SetFocus();
        GetBox(*error->input).SetSel(0, -1);
    }
}

BOOL CConditionSetDlg::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (lParam && wParam == SymbolComboId && reinterpret_cast<NMHDR*>(lParam)->code == XTP_NOTIFY_EXECUTE) {
        Apply();
        return TRUE;
    }
    return CDialog::OnNotify(wParam, lParam, result);
}

BOOL CConditionSetDlg::PreTranslateMessage(MSG* message)
{
    auto isBox = message->hwnd == m_price.m_hWnd || message->hwnd == m_volatility.m_hWnd
        || message->hwnd == m_holdingDays.m_hWnd;
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN || !isBox)
        return CDialog::PreTranslateMessage(message);
    Apply();
    return TRUE;
}
