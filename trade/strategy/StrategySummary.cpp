/*
 * Shows the key figures and Greeks of a strategy in a list of four columns and lets the user
 * choose a range count for the calculation. ShowFigures fills the list from finished results,
 * while OnRecalculate only checks the field and calls onRecalculate. The last valid count is kept
 * in a static variable that all instances share. OnRangeChanged corrects the field during typing,
 * and GetRangeCount falls back to the shared count when the field holds nothing usable.
 */
#include "trade/strategy/StrategySummary.h"

#include "libs/orders/StockMgr2.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "platform/text/number.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "trade/strategy/AnaList.h"
#include "util/ColorSet.h"

namespace {

enum : UINT {
    SummaryAdvice = 650,
    SummaryRecalculateButton = 759,
    SummaryRangesField = 1121,
    FigureList = 1225,
    SummaryRangesArrows = 1245
};

constexpr UINT FirstFigureText = 37339, FirstGreekText = 37354, DeltaRatioText = 37371;
constexpr int FigureCount = 10, GreekCount = 5, DeltaRatioRow = 6;
enum { FigureName, Figure, GreekName, Greek, SummaryColumnCount };

constexpr double LeastRanges = 0.5, MostRanges = 20, SummaryUsualRanges = 5;
double s_summaryRanges = SummaryUsualRanges; // of all strategy pages

// 0 is out, MostRanges itself is in. Values below LeastRanges, such as 0.3, pass as well; that
// constant is the step and lower end of the arrows.
bool IsRangeCount(double value)
{
    return value > 0 && value <= MostRanges;
}

// Two prices give "95.50,104.50", none gives an empty text.
CString JoinPrices(const std::vector<double>& prices)
{
    CString text;
    for (double price : prices)
        text += CString(FormatText(text.IsEmpty() ? "%.2f" : ",%.2f", price));
    return text;
}

}

BEGIN_MESSAGE_MAP(CStrategySummary, CXTResizeDialog)
ON_WM_SIZE()
ON_BN_CLICKED(SummaryRecalculateButton, OnRecalculate)
ON_CONTROL(EN_CHANGE, SummaryRangesField, OnRangeChanged)
ON_NOTIFY(LVN_ITEMCHANGING, FigureList, OnRowChanging)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

BOOL CStrategySummary::CreatePanel(CWnd* parent)
{
    constexpr UINT TemplateId = 346;
    return Create(TemplateId, parent);
}

BOOL CStrategySummary::OnInitDialog()
{
    SetResize(SummaryAdvice, { 0, 0 }, { 1, 0 });
    SetResize(FigureList, { 0, 0 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    m_list.SubclassDlgItem(FigureList, this);
    m_list.ModifyStyle(0, LVS_NOCOLUMNHEADER);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_INFOTIP);
    // Even columns hold names, aligned left, and odd ones values, aligned right.
    for (int column = 0; column < SummaryColumnCount; ++column)
        m_list.InsertColumn(column, "", column % 2 ? LVCFMT_RIGHT : LVCFMT_LEFT, 50);
    // The Greeks take rows 0 to 4 of the right half; row 5 stays blank there and the delta ratio
    // stands in row 6.
    for (int row = 0; row < FigureCount; ++row) {
        m_list.InsertItem(row, GetString(FirstFigureText + static_cast<UINT>(row)));
        if (row < GreekCount)
            m_list.SetItemText(row, GreekName, GetString(FirstGreekText + static_cast<UINT>(row)));
    }
    m_list.SetItemText(DeltaRatioRow, GreekName, GetString(DeltaRatioText));
    SizeColumns();

    m_ranges.SubclassDlgItem(SummaryRangesField, this);
    m_rangesArrows.SubclassDlgItem(SummaryRangesArrows, this);
    m_rangesArrows.SetRange(LeastRanges, MostRanges);
    m_rangesArrows.SetStep(LeastRanges);
    m_rangesArrows.SetValue(s_summaryRanges);
    return TRUE;
}

void CStrategySummary::SizeColumns()
{
    CRect client;
    m_list.GetClientRect(&client);
    // Whole pixels: a width of 403 gives four columns of 100 and leaves 3 free, so the columns
    // never exceed the list.
    for (int column = 0; column < SummaryColumnCount; ++column)
        m_list.SetColumnWidth(column, client.Width() / SummaryColumnCount);
}

void CStrategySummary::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // The size can change while the dialog is being created, before OnInitDialog has attached the
    // list.
    if (m_list.m_hWnd)
        SizeColumns();
}

void CStrategySummary::FollowColors()
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    m_list.SetBkColor(colors->GetColor(ColorPaneBack));
    m_list.SetTextColor(colors->GetColor(ColorPlain));
}

void CStrategySummary::ShowFigures(const CAnaList& data)
{
    FollowColors();
    auto& stat = data.GetResult().stat;
    auto index = CStockMgr2::FormatPriceNow(PooledKey(CAnaList::UnderlyingId).Get());
    auto whole = [](double value) { return CString(FormatText("%.0f", ToDisplayPrecision(value))); };
    auto exact = [](double value) { return CString(FormatText("%.2f", ToDisplayPrecision(value))); };
    // In the order of the rows and of their name texts, so an entry added here needs a new
    // FigureCount and a text at the same place. The last one divides by maxRisk, hence the
    // separate text when that is 0; 300 against 200 gives "1.50".
    const CString figures[] = { exact(stat.premium), index, exact(stat.expectedReturn), JoinPrices(stat.breakEvens),
        exact(stat.profitProbability * 100) + "%", whole(stat.profitTarget), whole(stat.targetPrice),
        whole(stat.maxRisk), whole(stat.maxLossPoint),
        stat.maxRisk == 0 ? GetString(texts::Unlimited) : exact(stat.profitTarget / stat.maxRisk) };
    bool hasCurves = data.GetPointCount() > 0;
    // Without legs the figures are "0"; with legs but no curves they are "--". The index in row 1
    // doesn't depend on the strategy and is always shown.
    const CString unknown = "--", missing = data.GetLegs().empty() ? CString("0") : unknown;
    for (int row = 0; row < FigureCount; ++row)
        m_list.SetItemText(row, Figure, hasCurves || row == 1 ? figures[row] : missing);
    // CurveDelta lands in row 0 and the following kinds below it. The curves are asked for a value
    // only when they have points.
    for (int kind = CurveDelta; kind < CurveValueCount; ++kind) {
        double value
            = hasCurves ? data.GetValue(data.GetWhole(), static_cast<CurveValue>(kind), data.GetPointNow()) : 0;
        CString figure = FormatText(kind == CurveGamma ? "%.4f" : "%.2f", ToDisplayPrecision(value));
        m_list.SetItemText(kind - CurveDelta, Greek, hasCurves ? figure : missing);
    }
    // Only a ratio above 0 is shown as a number; otherwise the cell tells whether there is nothing
    // to calculate or no usable ratio.
    double ratio = data.GetDeltaRatio();
    m_list.SetItemText(DeltaRatioRow, Greek, ratio > 0 ? exact(ratio) : hasCurves ? unknown : missing);
}

double CStrategySummary::GetRangeCount() const
{
    double ranges = m_ranges.GetNumber();
    // Although const, this stores a valid count for all instances. With "0." in the field and 5
    // stored, it returns 5 and stores nothing.
    return IsRangeCount(ranges) ? s_summaryRanges = ranges : s_summaryRanges;
}

void CStrategySummary::OnRecalculate()
{
    // The message box handles messages while it is open, and this window may be destroyed
    // meanwhile; the guard is asked before a member is touched again.
    WindowGuard alive(this);
    if (!IsRangeCount(m_ranges.GetNumber())) {
        ShowMessageBox(this, FormatText(GetString(texts::VolatilityRange), 0, static_cast<int>(MostRanges)));
        if (alive)
            m_rangesArrows.SetValue(s_summaryRanges);
    } else if (onRecalculate) {
        onRecalculate();
    }
}

// One decimal is enough; what lies outside becomes the nearest that doesn't.
void CStrategySummary::OnRangeChanged()
{
    CString text;
    m_ranges.GetWindowText(text);
    // Also ends the nested call: SetWindowText below raises EN_CHANGE again, by which time the new
    // text is already the accepted one.
    if (text == m_acceptedText)
        return;
    int point = text.Find('.');
    // Counts the point and what follows: "2.5" gives 2 and passes, "2.55" gives 3 and is put back
    // to the text before it.
    bool isTooExact = point >= 0 && text.GetLength() - point > 2;
    auto value = ReadNumber(text);
    // An empty field, "0" and "0." must stay as they are, or nobody could type "0.5".
    bool isBegun = !value || text == "0" || text == "0."; // on the way to a number
    // The first match wins: "25" becomes "20", "0.0" becomes "0.5", but "25.55" goes back to the
    // accepted text. A missing value compares as less than any number, so only isBegun keeps it
    // out of the third case.
    CString wanted = isTooExact  ? m_acceptedText
        : value > MostRanges     ? CString(FormatText("%.0f", MostRanges))
        : value <= 0 && !isBegun ? CString(FormatText("%.1f", LeastRanges))
                                 : text;
    // Has to be set before SetWindowText, as the nested call compares with it.
    m_acceptedText = wanted;
    if (wanted == text)
        return;
    m_ranges.SetWindowText(wanted);
    // Replacing the text moves the caret to the front; this puts it back behind the last character
    // so that typing can go on.
    m_ranges.SetSel(wanted.GetLength(), wanted.GetLength());
}
