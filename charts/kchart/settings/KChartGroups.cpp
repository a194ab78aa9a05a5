/*
 * Connects two groups of controls with the chart's settings: one for the symbol, its rotation and
 * the display switches, the other for the type, scale and numbers of the main chart. Show fills
 * the controls, Exchange binds and checks them, and Write stores them. Symbol and frequency are
 * the exception, as a saving Exchange stores them at once for the other pages and Write leaves
 * them out. Of the numbers that belong to a chart type, only those of the chosen type are checked
 * and read.
 */
#include "charts/kchart/settings/KChartGroups.h"

#include "services/StockMgr.h"

namespace {

using Settings = CKChartModeData;

constexpr int LockedButton = 1178, FreeButton = 1179, RotationBox = 1199, SecondsEdit = 1123;
constexpr int FrequencyList = 1275, ExDatesBox = 1203;
// Show and Write both walk this table, so a new switch needs one entry here and no other code.
constexpr std::pair<int, bool Settings::*> Switches[]
    = { { 1200, &Settings::ShowSymbolID }, { 1201, &Settings::ShowHighLowPrice }, { 1198, &Settings::ShowGrid },
          { 1204, &Settings::ShowTitle }, { 1202, &Settings::FixedShowInspectWnd } };

constexpr int TypeButtons[MainChartTypeCount] = { 1181, 1183, 1185, 1186, 1187, 1188, 1189 }; // by type
constexpr int LinearButton = 1182, LogarithmicButton = 1184;
constexpr int BoxKindList = 1277, BoxValueEdit = 1124, PercentSign = 1151, ReversalEdit = 1123, BreakLinesEdit = 1126;
constexpr UINT BoxKindTexts[] = { 44068, 44069 };

enum PointAndFigureValue { BoxKind, BoxValue, Reversal };
enum { BoxOfPrice, BoxOfRatio };
// Values are whole numbers in units of the last decimal: 5000 with four decimals is 0.5, and 50
// with two is 0.50 percent.
constexpr TAParamDef PriceBox { .value = 5000, .minimum = 1, .maximum = 327670000, .decimals = 4 };
constexpr TAParamDef RatioBox { .value = 50, .minimum = 1, .maximum = 10000, .decimals = 2 };
constexpr TAParamDef ReversalBoxes { .value = 3, .minimum = 1, .maximum = 10 };
constexpr TAParamDef BreakLines { .value = 3, .minimum = 1, .maximum = 1000 };

CString GetFirstSymbol(CListID list)
{
    CString symbol;
    // Without a hub the result is empty, and callers have to cope with that.
    if (GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(symbol, &list);
    return symbol;
}

}

// ---- Symbol -------------------------------------------------------------------------------------------------------

CKSymbolGroup::CKSymbolGroup(CModePropertyPage& page)
    : CSymbolGroup(page, { .edit = 1121, .search = 1101 })
    , m_rotation(page, { .check = RotationBox, .seconds = SecondsEdit })
    , m_list(page, { .name = 1122, .choose = 1102, .edit = 0 })
    , m_lineWidth(page, 1276)
{
}

void CKSymbolGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, FrequencyList, m_frequency);
    CSymbolGroup::Exchange(exchange);
    if (exchange->m_bSaveAndValidate && m_page.IsInitialized())
        StoreForOtherPages(AsKChart(*m_page.GetSettings()));
}

void CKSymbolGroup::StoreForOtherPages(Settings& settings)
{
    settings.Freq = m_frequency.GetValue();
    // An emptied box falls back to the first symbol of the user's list. The symbol is set only if
    // it differs, and the compare symbol is looked after only if that succeeded.
    if (GetSymbol().IsEmpty())
        SetSymbol(GetFirstSymbol(CListID(ListUser, {})));
    if (GetSymbol() != settings.SymbolID && settings.SetActiveSymbol(GetSymbol(), FALSE, TRUE))
        settings.EnsureCompareSymbol();
}

void CKSymbolGroup::Show(CModeData& data)
{
    auto& settings = AsKChart(data);
    SetSymbol(settings.SymbolID.IsEmpty() ? GetFirstSymbol(*settings.GetListID(TRUE)) : settings.SymbolID);
    for (auto [box, option] : Switches)
        Check(box, settings.*option);
    Check(ExDatesBox, settings.ShowDR);
    m_page.CheckRadioButton(LockedButton, FreeButton, settings.LockSymbol ? LockedButton : FreeButton);
    m_rotation.SetOn(settings.SymbolRotate);
    m_rotation.SetValue(settings.SymbolCycleTime);
    // The answer comes from the buttons, so they must be set before this line.
    m_rotation.Allow(!IsChecked(LockedButton));
    m_frequency.Show(settings.Freq);
    m_lineWidth.SetWidth(settings.LineWidth);
}

void CKSymbolGroup::Write(CModeData& data)
{
    auto& settings = AsKChart(data);
    for (auto [box, option] : Switches)
        settings.*option = IsChecked(box);
    settings.ShowDR = IsChecked(ExDatesBox);
    settings.LockSymbol = IsChecked(LockedButton);
    settings.SymbolRotate = m_rotation.IsOn();
    // While rotation is off, the stored time stays as it was and the number in the box is dropped.
    if (m_rotation.IsOn())
        settings.SymbolCycleTime = m_rotation.GetValue();
    settings.LineWidth = m_lineWidth.GetWidth();
}

void CKSymbolGroup::OnControl(int id, int notification)
{
    if (id == LockedButton || id == FreeButton)
        m_rotation.Allow(!IsChecked(LockedButton));
    CSymbolGroup::OnControl(id, notification);
}

// ---- Main chart ---------------------------------------------------------------------------------------------------

CKMainChartGroup::CKMainChartGroup(CModePropertyPage& page)
    : CSymbolGroup(page, { .edit = 1125, .search = 1101 })
{
}

int CKMainChartGroup::GetType() const
{
    // The place of the checked button is the type, so 1185, the third, gives 2. With none checked
    // the result is MainChartTypeCount, which is no type.
    return static_cast<int>(std::ranges::find_if(TypeButtons, [this](int id) { return IsChecked(id); }) - TypeButtons);
}

void CKMainChartGroup::Exchange(CDataExchange* exchange)
{
    if (!exchange->m_bSaveAndValidate) {
        Bind(exchange);
        DDX_Control(exchange, BoxKindList, m_boxKind);
        m_boxValue.Bind(exchange, BoxValueEdit);
        m_reversal.Bind(exchange, ReversalEdit);
        m_breakLines.Bind(exchange, BreakLinesEdit);
        return;
    }
    // A wrong number in a field of another type doesn't keep the user on the page.
    if (GetType() == ChartPointAndFigure) {
        m_boxValue.Check(exchange);
        m_reversal.Check(exchange);
    } else if (GetType() == ChartLineBreak) {
        m_breakLines.Check(exchange);
    }
    // Two symbols can't be drawn without the second one, so Require runs in any case. For other
    // types it runs only when the typed text wasn't taken.
    if (GetType() == ChartTwoSymbols || !TakeTypedText())
        Require(exchange);
}

void CKMainChartGroup::Show(CModeData& data)
{
    auto& settings = AsKChart(data);
    auto& record = settings.GetAreas().main;
    // The buttons are set one by one because the two scale buttons, 1182 and 1184, lie between
    // their ids. CheckRadioButton over the whole range would clear those too.
    for (int type = 0; type < MainChartTypeCount; ++type)
        Check(TypeButtons[type], type == settings.GetAreas().GetChosenType());
    Check(LinearButton, record.Coord != CoordLogarithmic);
    Check(LogarithmicButton, record.Coord == CoordLogarithmic);

    m_boxKind.ResetContent();
    for (auto text : BoxKindTexts)
        m_boxKind.AddString(GetString(text));
    m_boxKind.SetCurSel(record.OX[BoxKind] == BoxOfPrice ? BoxOfPrice : BoxOfRatio);
    // The kind is read from the list, so its selection must be set first.
    ShowBoxValue(record);
    m_reversal.Show(ReversalBoxes, record.OX[Reversal]);
    m_breakLines.Show(BreakLines, record.TLB);

    // EnsureCompareSymbol may change the settings, so it works on a copy. The symbol is just an
    // offer, remembered so that Write can tell whether the user replaced it.
    auto offered = settings;
    offered.EnsureCompareSymbol();
    SetSymbol(m_offeredSymbol = offered.GetCompareSymbol());
}

// The number stored for one kind means nothing for the other.
void CKMainChartGroup::ShowBoxValue(const CKChartMainSetting& record)
{
    int kind = m_boxKind.GetCurSel();
    auto& parameter = kind == BoxOfRatio ? RatioBox : PriceBox;
    // With a price box of 12000 stored, choosing the ratio shows its default of 50, and going back
    // to price shows 12000 again.
    m_boxValue.Show(parameter, kind == record.OX[BoxKind] ? record.OX[BoxValue] : parameter.value);
    m_page.GetDlgItem(PercentSign)->ShowWindow(kind == BoxOfRatio ? SW_SHOW : SW_HIDE);
}

void CKMainChartGroup::Write(CModeData& data)
{
    auto& settings = AsKChart(data);
    int type = GetType();
    // The types must be compared before SetMainChartTypeAll replaces the old one.
    if (type != settings.GetAreas().GetChosenType())
        settings.GetAreas().ResetLayoutChanged();
    settings.SetMainChartTypeAll(type);
    settings.SetMainChartCoordAll(IsChecked(LogarithmicButton) ? CoordLogarithmic : CoordLinear);
    // The value is reset together with the kind, since the box's number is read only for point and
    // figure. Otherwise a price could be left behind as a ratio.
    if (int kind = m_boxKind.GetCurSel(); kind != settings.GetAreas().main.OX[BoxKind]) {
        settings.SetOXAll(BoxKind, kind);
        settings.SetOXAll(BoxValue, (kind == BoxOfRatio ? RatioBox : PriceBox).value);
    }
    if (type == ChartPointAndFigure) {
        settings.SetOXAll(BoxValue, m_boxValue.Read());
        settings.SetOXAll(Reversal, m_reversal.Read());
    }
    if (type == ChartLineBreak)
        settings.SetTLBAll(m_breakLines.Read());
    // An offered symbol that the user left alone is stored only if the chart shows two symbols.
    if (!GetSymbol().IsEmpty() && (type == ChartTwoSymbols || GetSymbol() != m_offeredSymbol))
        settings.SetCompareSymbolAll(GetSymbol());
}

void CKMainChartGroup::OnControl(int id, int notification)
{
    // The stored record is used here, so a number typed for the former kind is lost when the kind
    // changes.
    if (id == BoxKindList && notification == CBN_SELCHANGE)
        ShowBoxValue(AsKChart(*m_page.GetSettings()).GetAreas().main);
    CSymbolGroup::OnControl(id, notification);
}
