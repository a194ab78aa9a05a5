/*
 * Shows the parameters of one indicator in a fixed set of dialog controls and reads them back.
 * Bind must come first, then Show, which keeps the indicator's spec and a copy of the parameters
 * and hides the controls that the spec has no use for. Read starts from that copy and replaces
 * what the controls can edit; it checks nothing, so Check has to run before it. A picked item goes
 * straight into the copy, because its edit box shows only a description.
 */
#include "charts/kchart/settings/IndicatorRows.h"

#include "libs/market/DataSets.h"
#include "util/SymbolSearch.h"

namespace {

using enum IndicatorSetup;

// The jForm buttons are stored in params[3] and the chartStyle buttons in params[0], each as 1 or
// 2.
constexpr int RowCount = 4, RsvRow = 3, JFormParameter = 3, ChartStyleParameter = 0;
constexpr int IdleValue = 2; // stored for a row that the indicator doesn't use
constexpr UINT RawMaterialsTitle = 41450, RawMaterialsHeading = 41451;

}

CIndicatorRows::CIndicatorRows(CWnd& dialog, Ids ids)
    : m_dialog(dialog)
    , m_ids(ids)
    , m_symbol(dialog, { .edit = ids.symbol, .search = ids.pick })
{
}

void CIndicatorRows::Bind(CDataExchange* exchange)
{
    for (int row = 0; row < RowCount; ++row)
        m_fields[row].Bind(exchange, m_ids.edit + row);
    m_symbol.Bind(exchange);
}

const TAParamDef* CIndicatorRows::FindField(int row) const
{
    // A spec may list fewer parameters than there are rows, or one without a label. With two
    // parameters, rows 2 and 3 have no field.
    bool hasField = m_spec && row < std::ssize(m_spec->parameters) && m_spec->parameters[row].label;
    return hasField ? &m_spec->parameters[row] : nullptr;
}

UINT CIndicatorRows::GetSwitchText(int row) const
{
    // A switched field lends its label to the check box. The RSV switch has a fixed text and needs
    // no field in its row.
    if (Is(SwitchedFields) && FindField(row))
        return FindField(row)->label;
    return row == RsvRow && (Is(RsvSwitch) || Is(RsvSwitchAndJForm)) ? UINT { LabelShowRsv } : 0;
}

bool CIndicatorRows::HasParameters() const
{
    return FindField(0) || Is(Symbol) || Is(Item);
}

void CIndicatorRows::Show(int indicator, const TAIndexParam& params)
{
    m_spec = FindIndicatorSpec(indicator);
    // ShowRow and ShowSymbol read from this copy, so it must be set before they run.
    m_params = params;
    for (int row = 0; row < RowCount; ++row)
        ShowRow(row);
    ShowPair(m_ids.jForm, Is(RsvSwitchAndJForm), params.params[JFormParameter]);
    ShowPair(m_ids.chartStyle, Is(Symbol), params.params[ChartStyleParameter]);
    ShowSymbol();
}

void CIndicatorRows::ShowControl(int id, bool isShown)
{
    // An id of 0 means that the dialog lacks this control.
    if (id)
        m_dialog.GetDlgItem(id)->ShowWindow(isShown ? SW_SHOW : SW_HIDE);
}

void CIndicatorRows::ShowRow(int row)
{
    auto* field = FindField(row);
    auto switchText = GetSwitchText(row);
    if (field) {
        m_dialog.SetDlgItemText(m_ids.label + row, GetString(field->label));
        m_fields[row].Show(*field, m_params.params[row]);
    }
    if (switchText) {
        m_dialog.SetDlgItemText(m_ids.check + row, GetString(switchText));
        m_dialog.CheckDlgButton(m_ids.check + row, m_params.showLines[row] != 0);
    }
    // The check box takes the place of the plain label, so at most one of the two shows.
    ShowControl(m_ids.label + row, field && !switchText);
    ShowControl(m_ids.check + row, switchText);
    ShowControl(m_ids.edit + row, field);
    ShowControl(m_ids.arrows + row, field);
}

// The buttons stand for 1 and 2.
void CIndicatorRows::ShowPair(int first, bool isShown, int value)
{
    // Any value but 2 checks the first button. With first at 1178, a 2 checks 1179, while 1 and 0
    // both check 1178, and a 0 is then read back as 1.
    m_dialog.CheckRadioButton(first, first + 1, first + (value == 2));
    ShowControl(first, isShown);
    ShowControl(first + 1, isShown);
}

int CIndicatorRows::ReadPair(int first) const
{
    return m_dialog.IsDlgButtonChecked(first + 1) ? 2 : 1;
}

void CIndicatorRows::ShowSymbol()
{
    for (int id : { m_ids.symbolLabel, m_ids.symbol, m_ids.pick, m_ids.pickKey })
        ShowControl(id, Is(Symbol) || Is(Item));
    // An item's box holds a description and not its code, so the user may change it only through
    // the search.
    m_dialog.GetDlgItem(m_ids.symbol)->SendMessage(EM_SETREADONLY, Is(Item));
    m_symbol.SetSymbol(Is(Symbol) ? m_params.text.SpanExcluding(",") : CString());
    if (!Is(Item))
        return;
    // The first entry is put into the copy too, so Read returns it even if the user never picks
    // one.
    if (m_params.text.IsEmpty())
        m_params.text = GetStockInfoFirstText(m_spec->infoTable);
    m_dialog.SetDlgItemText(m_ids.symbol, GetStockInfoEntryText(m_params.text, m_spec->infoTable));
}

void CIndicatorRows::Check(CDataExchange* exchange)
{
    for (int row = 0; row < RowCount; ++row) {
        // The second field is checked against the number in the first, which the loop has already
        // checked by then.
        if (row == 1 && Is(AscendingFields))
            m_fields[row].CheckFrom(exchange, m_fields[0].Read());
        else if (FindField(row))
            m_fields[row].Check(exchange);
    }
    if (Is(Symbol))
        m_symbol.Require(exchange);
}

// Without an indicator no control is read, so the numbers stay equal to the copy and m_spec isn't
// used. With a spec of two parameters, a change to either also sets params[2] and params[3] to
// IdleValue.
TAIndexParam CIndicatorRows::Read() const
{
    auto read = m_params;
    for (int row = 0; row < RowCount; ++row) {
        if (FindField(row))
            read.params[row] = m_fields[row].Read();
        if (GetSwitchText(row))
            read.showLines[row] = m_dialog.IsDlgButtonChecked(m_ids.check + row) != 0;
    }
    if (Is(RsvSwitchAndJForm))
        read.params[JFormParameter] = ReadPair(m_ids.jForm);
    if (Is(Symbol)) {
        read.params[ChartStyleParameter] = ReadPair(m_ids.chartStyle);
        read.text = m_symbol.GetSymbol();
    }
    // Figures belong to an indicator with all four of its numbers, so none changes without need.
    if (read.params != m_params.params)
        std::fill(read.params.begin() + std::ssize(m_spec->parameters), read.params.end(), IdleValue);
    return read;
}

void CIndicatorRows::OnControl(int id, int notification)
{
    if (Is(Symbol))
        m_symbol.OnControl(id, notification);
    else if (Is(Item) && id == m_ids.pick && notification == BN_CLICKED)
        PickItem();
}

bool CIndicatorRows::TakesKey(const MSG& message)
{
    // Alt+X opens the search for an item; for a symbol the symbol field handles its own keys.
    if (Is(Item) && message.message == WM_SYSKEYDOWN && message.wParam == 'X')
        return PickItem(), true;
    return Is(Symbol) && m_symbol.TakesKey(message);
}

void CIndicatorRows::PickItem()
{
    int table = m_spec->infoTable;
    CString name, code, labelType;
    if (table == market::InfoEconomy)
        SearchFinancialIndicator(&m_dialog, m_params.text, name, code);
    else if (table == market::InfoForeignFutures)
        SearchOptionIndicator(&m_dialog, m_params.text, name, code, labelType);
    else if (table == market::InfoRawMaterials)
        SearchSymbolsUI(
            &m_dialog, m_params.text, name, code, GetString(RawMaterialsTitle), GetString(RawMaterialsHeading), table);
    else
        SearchSymbolsUI(&m_dialog, m_params.text, name, code, "", "", table);
    // The code stays empty when nothing was picked, and the dialog may have been closed while the
    // search was open.
    if (code.IsEmpty() || !m_dialog.GetSafeHwnd())
        return;
    m_params.text = code;
    // Only the search for foreign futures is given labelType. After the others it is empty, and
    // atoi makes it 0.
    m_params.labelType = std::atoi(labelType);
    ShowSymbol();
}
