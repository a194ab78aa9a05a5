/*
 * Lets the user enter a symbol and three assumed numbers, checks them together and hands them to a
 * callback. The Calculate button, Return in a number box and the execute notification of the
 * symbol combo all end in Apply, which resolves the symbol before it reads the boxes. For the
 * layout, FlowConditions breaks the numbers into rows; FitInto uses it to choose a font and tell
 * the height, Arrange to place the controls. Both give up until ApplyLooks has made the font, and
 * that needs the window to exist.
 */
#include "panes/quote/warrants/ConditionSetDlg.h"

#include "libs/market/Exchanges.h"
#include "platform/ctl/static.h"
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
// Runs parallel to ConditionBoxes and to Flow::places: one index picks a label, its box and its
// place, so all three need the same order and length.
constexpr int ConditionLabels[] = { PriceLabel, VolatilityLabel, DaysLabel };
constexpr int ConditionBoxes[] = { PriceBox, VolatilityBox, DaysBox };
constexpr CSize ButtonSize { 32, 16 };
constexpr int SymbolGap = 8, BoxGap = 10, ButtonGap = 20;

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
    // The window goes while the members attached to its controls still exist; by the time of the
    // base destructor they would be gone.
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
    // This runs DoDataExchange, which attaches the boxes and the button to their members; they
    // have no window before it.
    CDialog::OnInitDialog();
    m_calculate.SetXButtonStyle(xtpButtonFlat); // its picture is the whole button
    m_calculate.SetBorderGap(0);
    for (int label : { UnderlyingLabel, PriceLabel, VolatilityLabel, DaysLabel })
        GetDlgItem(label)->ModifyStyle(0, SS_CENTERIMAGE); // in line with its value
    // Arrange puts the symbol bar beside the label of the underlying and does not use this
    // control.
    GetDlgItem(SymbolPlace)->ShowWindow(SW_HIDE);
    // Without the bar, FitInto answers 0 and Arrange places only the other controls.
    if (m_symbolBar.CreateSymbolBar(this)) {
        m_symbolBar.SetOwnerSite(this);
        m_symbolBar.GetSymbolCombo()->SetSearchExchanges({ market::ExchangeTaiwan });
        m_symbolBar.GetSymbolCombo()->SetAllowedExchanges("TW");
        m_symbolBar.GetSymbolCombo()->OfferRecent(false); // few of them have warrants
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
    // A brush object cannot be created anew while it still holds a handle, so the old one goes
    // first.
    m_background.DeleteObject();
    m_background.CreateSolidBrush(m_backColor);
    m_symbolBar.SetBackColor(m_backColor);
    m_symbolBar.SetTextColor(m_textColor);
    m_calculate.SetBitmap(ConditionSetButtonStrip, ButtonSize.cx, ButtonSize.cy, std::max(colors.GetStyleColumn(), 0));

    // The wanted face is kept apart from the one in use, so that FitInto can start again from full
    // size. UseFont has to come before FitInto, which does nothing without m_font.
    font.GetLogFont(&m_wantedFont);
    UseFont(m_wantedFont);
    // With the fitted width reset to 0, FitInto sees a change and chooses the size again for the
    // new face. If no width has been fitted yet, it gets 0, sees no change and keeps the wanted
    // size.
    FitInto(std::exchange(m_fittedWidth, 0));
    // A new font brings no WM_SIZE of its own, so the controls are placed here.
    Arrange();
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CConditionSetDlg::UseFont(const LOGFONT& face)
{
    // WM_SETFONT passes only a handle, so the font has to live as long as the controls draw with
    // it; that is why it ends up in a member.
    auto font = std::make_unique<CFont>();
    font->CreateFontIndirect(&face);
    for (auto* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT))
        child->SetFont(font.get());
    m_symbolBar.SetBarFont(font.get());
    m_symbolBar.ApplyToCombo(m_symbolBar.MeasureComboWidth("000000P.TW"));
    m_font = std::move(font); // the controls have let go of the old one
}

int CConditionSetDlg::FitInto(int width)
{
    constexpr int LeastFontHeight = 15, RowGap = 2;
    if (!m_symbolBar.GetSafeHwnd() || !m_font)
        return 0;
    // The font is chosen only when the width has changed; another call with the same width just
    // computes the height.
    if (std::exchange(m_fittedWidth, width) != width) {
        auto isTooWide = [&] {
            // Too wide means that the underlying sticks out, that the numbers need a second row,
            // or that a row is wider than the strip. The last needs its own test, as
            // FlowConditions does not wrap the first condition of a row.
            auto first = MeasureText(GetLabel(UnderlyingLabel)).cx + SymbolGap + m_symbolBar.CalcLayout().cx;
            return first > width || FlowConditions(width).rows > 1 || FlowConditions(width).width > width;
        };
        // It starts from the wanted size each time, so the font grows back when the strip gets
        // wider.
        auto face = m_wantedFont;
        UseFont(face);
        // The height may be negative, hence the abs. The last step can go below the limit: -20
        // becomes -18, -16 and then -14, where it ends even if the text is still too wide.
        while (std::abs(face.lfHeight) > LeastFontHeight && isTooWide()) {
            face.lfHeight = face.lfHeight * 9 / 10;
            UseFont(face);
        }
    }
    // All rows are equally high. With a bar of 26, boxes of 20 and two rows of numbers, that is
    // max(26, 22) * 3 = 78.
    auto rowHeight = std::max<int>(m_symbolBar.CalcLayout().cy, GetBoxHeight() + RowGap);
    return rowHeight * (1 + FlowConditions(width).rows);
}

void CConditionSetDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    // Sizes can arrive while the dialog is being created; Arrange ignores them as long as there is
    // no font.
    Arrange();
}

CString CConditionSetDlg::GetLabel(int id) const
{
    CString text;
    GetDlgItemText(id, text);
    return text;
}

CSize CConditionSetDlg::MeasureText(const CString& text) const
{
    // The screen's context is enough for measuring, but m_font must exist. FitInto and Arrange
    // check that before they come here.
    CClientDC dc(nullptr);
    CContextObjHandler<CFont> usesFont(&dc, m_font.get());
    return dc.GetTextExtent(text);
}

int CConditionSetDlg::GetBoxWidth() const
{
    constexpr int LeastWidth = 78, Margins = 6;
    return std::max<int>(LeastWidth, MeasureText("99999.99").cx + Margins);
}

int CConditionSetDlg::GetBoxHeight() const
{
    constexpr int Borders = 4;
    return MeasureText("國").cy + Borders;
}

// Beside each other; one that has no room there begins a row.
CConditionSetDlg::Flow CConditionSetDlg::FlowConditions(int room) const
{
    Flow flow;
    // With labels of 30 and boxes of 78, a condition takes 118, the last one 170 with its button.
    // They start at 1, 129 and 257 and end at 427, so a room of 427 holds one row. In 400 the
    // third moves to row 2, and the widest row is 247.
    int left = 1;
    for (std::size_t i = 0; i < flow.places.size(); ++i) {
        auto isLast = i + 1 == flow.places.size();
        auto width = MeasureText(GetLabel(ConditionLabels[i])).cx + BoxGap + GetBoxWidth()
            + (isLast ? ButtonGap + ButtonSize.cx : 0);
        // The first of a row stays there however little room it has; otherwise an empty row would
        // come before it.
        if (left > 1 && left + width > room) {
            ++flow.rows;
            left = 1;
        }
        flow.places[i] = { left, flow.rows };
        flow.width = std::max(flow.width, left + width);
        left += width + BoxGap;
    }
    return flow;
}

// The underlying above, the numbers below it.
void CConditionSetDlg::Arrange()
{
    CRect client;
    GetClientRect(client);
    if (client.IsRectEmpty() || !m_font)
        return;
    // The rows are counted for the real width and share the real height, so this also works when
    // the parent gave another height than FitInto asked for.
    auto flow = FlowConditions(client.Width());
    auto rowHeight = client.Height() / (1 + flow.rows);
    // Row 0 is the underlying. With rows of 30, something 20 high in row 1 starts at 30 + 5 = 35.
    auto topOf = [&](int row, int height) { return row * rowHeight + (rowHeight - height) / 2; };
    auto placeLabel = [&](int id, CPoint at) {
        auto height = std::min(GetBoxHeight(), rowHeight);
        CRect place(CPoint(at.x, topOf(at.y, height)), CSize(MeasureText(GetLabel(id)).cx, height));
        GetDlgItem(id)->MoveWindow(place);
        return place;
    };
    auto place = placeLabel(UnderlyingLabel, { 1, 0 });
    if (m_symbolBar.GetSafeHwnd()) {
        auto size = m_symbolBar.CalcLayout();
        m_symbolBar.MoveWindow(CRect(CPoint(place.right + SymbolGap, topOf(0, size.cy)), size));
        m_symbolBar.PlaceControls();
    }
    for (std::size_t i = 0; i < flow.places.size(); ++i) {
        place = placeLabel(ConditionLabels[i], flow.places[i]);
        // The rectangle of the label turns into that of its box, so after the loop it is the last
        // box, and the button goes beside it.
        place.left = place.right + BoxGap;
        place.right = place.left + GetBoxWidth();
        GetDlgItem(ConditionBoxes[i])->MoveWindow(place);
    }
    m_calculate.MoveWindow(
        CRect(CPoint(place.right + ButtonGap, place.CenterPoint().y - ButtonSize.cy / 2), ButtonSize));
}

HBRUSH CConditionSetDlg::OnCtlColor(CDC* dc, CWnd*, UINT)
{
    dc->SetBkMode(TRANSPARENT);
    dc->SetBkColor(m_backColor);
    dc->SetTextColor(m_textColor);
    // Windows does not take over this brush; m_background keeps owning it and has to outlive the
    // painting.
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
    // The underlying is the last one accepted, not what is being typed into the combo. The numbers
    // come from the boxes as they are, unchecked.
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
    // The window may be gone after resolving, so the guard is asked before any further member is
    // used. The flag comes first and stops a second run while the message of the first is open.
    if (m_isApplying || !m_symbolBar.ResolveSymbol(underlying) || !alive)
        return;
    // Price and volatility of another stock say nothing about this one.
    if (underlying.CompareNoCase(m_underlying) != 0)
        SetConditions({ .underlying = underlying });
    else
        m_symbolBar.SetSymbolText(m_underlying);
    // For a new underlying the boxes have just been emptied, the days too, so they are read only
    // now.
    auto conditions = GetConditions();
    auto error = CheckConditions(conditions);
    // The callback may destroy the strip, so nothing comes after it.
    if (!error)
        return m_onApply(conditions);
    m_isApplying = true;
    ShowMessageBox(this, error->message);
    // If the strip went while the message was open, not even the flag may be touched.
    if (!alive)
        return;
    m_isApplying = false;
    // When the error belongs to one input, its whole text is selected, so that typing replaces it.
    if (error->input) {
        GetBox(*error->input).SetFocus();
        GetBox(*error->input).SetSel(0, -1);
    }
}

BOOL CConditionSetDlg::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // The pointer is tested before it is read as a notification header.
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
    // Apply may have ended the strip, so no member is used after it. TRUE keeps the key from being
    // dispatched any further.
    Apply();
    return TRUE;
}
