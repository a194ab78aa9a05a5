/*
 * Lets the user edit a copy of the ladder's settings on three pages and writes it back to the
 * caller's object when the sheet ends with IDOK. Each page fills its controls from that copy in
 * LoadSettings. The general page stores its values in OnKillActive, so a refused entry keeps it in
 * front; the other two store most of theirs in OnOK. A page gets its window when it is first
 * shown, so one that was never opened leaves its part of the copy untouched. The keyboard switch
 * is written at once, because the general page's spread part is refreshed from it.
 */
#include "trade/ladder/QTSettingDlg4.h"

#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "platform/ctl/combobox.h"
#include "util/ColorSet.h"
#include "util/Fitting.h"

IMPLEMENT_DYNAMIC(CQTSettingDlg4, CPropertySheet)

namespace {

constexpr UINT GeneralPage = 11055, KeyboardPage = 11056, ColorPage = 11057;
enum Control : int { DefaultsButton = 1101, KeyboardBox = 1198, ListControl = 1225, FontSizeCombo = 1275 };

constexpr UINT NoConfirmationText = 63110, UseKeysText = 59764;
// Each of these starts a run of consecutive text ids that is indexed by column, row or size: key
// row 2 takes its action from 59706 and its key from 59722.
constexpr UINT FirstKeyColumnText = 59701, FirstActionText = 59704, FirstKeyText = 59720;
constexpr UINT FirstColorColumnText = 59740, FirstColorText = 59743, FirstFontSizeText = 59760;
constexpr int KeyRows = 9, FontSizes = 4;

constexpr int Separators[] = { 1151, 1152, 1153 }, TouchSeparator = 1154, SeparatorMargin = 7;

constexpr int TouchBox = 1201, TouchBuyPrice = 1277, TouchSellPrice = 1278;
// Shown or hidden together in Show. TouchSeparator isn't among them because OnPaint draws it under
// the same condition.
constexpr int TouchSection[] = { TouchBox, 1155, TouchBuyPrice, 1162, 1157, TouchSellPrice, 1158 };
constexpr UINT BetterText = 59765;
constexpr int MarketChoices = 2; // before the ticks
// These two are only measured, to get column widths that follow the font.
constexpr auto BoxColumnText = "國國國", ColorNameText = "國國國國國國國%";
constexpr int WidestColor = 150;

int MeasureText(CWnd& window, const char* text)
{
    CClientDC dc(&window);
    // A new DC starts with the system font, so the measure would be wrong without the window's
    // own.
    CContextObjHandler font(&dc, window.GetFont());
    return dc.GetTextExtent(text).cx;
}

void AddColumns(CListCtrl& list, UINT firstTextId, std::initializer_list<int> widths)
{
    int column = 0;
    for (int width : widths) {
        list.InsertColumn(column, GetString(firstTextId + static_cast<UINT>(column)), LVCFMT_CENTER, width);
        ++column;
    }
}

int GetRoom(CListCtrl& list)
{
    CRect client;
    list.GetClientRect(client);
    return client.Width();
}

}

BEGIN_MESSAGE_MAP(CQTModePP4, CPropertyPage)
ON_BN_CLICKED(DefaultsButton, OnDefaultsButton)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CQTModePP4_1, CQTModePP4)
ON_WM_PAINT()
ON_BN_CLICKED(OrderOptionsForm::LaysOrders, OnSpreadBox)
ON_BN_CLICKED(OrderOptionsForm::SkipsConfirmation, OnCheckWindowConfirmCheck)
ON_BN_CLICKED(TouchBox, OnTouchBox)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CQTModePP4_2, CQTModePP4)
ON_BN_CLICKED(KeyboardBox, OnKeyboardBox)
END_MESSAGE_MAP()

// ---- Every page -------------------------------------------------------------------------------------------------

BOOL CQTModePP4::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    // Runs virtually, so a page whose LoadSettings needs rows or columns must build them first and
    // can't use this method as it is.
    LoadSettings();
    return TRUE;
}

CQTModeData4& CQTModePP4::Edited() const
{
    // Works only for a page that has its window inside a CQTSettingDlg4, as the cast isn't
    // checked.
    return static_cast<CQTSettingDlg4*>(GetParentSheet())->GetEdited();
}

// ---- General ----------------------------------------------------------------------------------------------------

CQTModePP4_1::CQTModePP4_1()
    : CQTModePP4(GeneralPage)
{
}

void CQTModePP4_1::ShowSpread()
{
    // The sheet may have been opened on another page. Until this one is shown it has no controls
    // and no parent to ask for the settings; LoadSettings then picks up the new state anyway.
    if (m_hWnd)
        m_form.ShowSpread(Edited());
}

// Takes the settings as a parameter so that RestoreDefaults can display defaults without storing
// them. The touch-price controls are filled even while hidden, since OnKillActive reads them back
// in either case.
void CQTModePP4_1::Show(const CQTModeData4& settings)
{
    m_form.Show(settings);
    for (int control : TouchSection)
        GetDlgItem(control)->ShowWindow(CQTModeData4::IsMITAllowed() ? SW_SHOWNA : SW_HIDE);
    CheckDlgButton(TouchBox, settings.isMitOn);
    for (int combo : { TouchBuyPrice, TouchSellPrice }) {
        auto add = [&](const CString& text) {
            SendDlgItemMessage(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(static_cast<const char*>(text)));
        };
        SendDlgItemMessage(combo, CB_RESETCONTENT);
        add(GetString(trade_text::Market));
        add(GetString(trade_text::RangeMarket));
        for (int ticks = 0; ticks <= CQTModeData4::MostBetterTicks; ++ticks)
            add(FormatText(GetString(BetterText), ticks));
        int price = settings.GetMITPrice(combo == TouchBuyPrice);
        // Negative prices stand for the two market choices, the others for ticks: -1 selects entry
        // 0, -2 entry 1, and 3 ticks entry 3 + 2 = 5.
        SendDlgItemMessage(combo, CB_SETCURSEL, static_cast<WPARAM>(price < 0 ? -price - 1 : price + MarketChoices));
    }
    OnTouchBox();
}

void CQTModePP4_1::OnTouchBox()
{
    for (int combo : { TouchBuyPrice, TouchSellPrice })
        GetDlgItem(combo)->EnableWindow(IsDlgButtonChecked(TouchBox) != 0);
}

BOOL CQTModePP4_1::OnKillActive()
{
    // Returning FALSE keeps the page active, so neither a change of page nor OK gets past a
    // refused entry.
    if (auto refusal = m_form.Read(Edited(), true)) {
        m_form.Refuse(*refusal);
        return FALSE;
    }
    Edited().isMitOn = IsDlgButtonChecked(TouchBox) != 0;
    for (int combo : { TouchBuyPrice, TouchSellPrice }) {
        int choice = static_cast<int>(SendDlgItemMessage(combo, CB_GETCURSEL));
        // The reverse of the mapping in Show: entry 0 gives -1, entry 1 gives -2, entry 5 gives 3
        // ticks.
        Edited().SetMITPrice(choice < MarketChoices ? -choice - 1 : choice - MarketChoices, combo == TouchBuyPrice);
    }
    return TRUE;
}

void CQTModePP4_1::RestoreDefaults()
{
    CQTModeData4 defaults;
    // The keyboard switch belongs to the keyboard page, so the defaults shown here keep its
    // present state. Nothing else is stored until OnKillActive.
    defaults.isKeyboardOn = Edited().isKeyboardOn;
    Show(defaults);
    m_form.LogConfirmation();
}

void CQTModePP4_1::OnPaint()
{
    CPaintDC dc(this);
    for (int control : Separators)
        DrawGroupSeparator(&dc, this, control, SeparatorMargin);
    if (CQTModeData4::IsMITAllowed())
        DrawGroupSeparator(&dc, this, TouchSeparator, SeparatorMargin);
}

void CQTModePP4_1::OnCheckWindowConfirmCheck()
{
    // Asks only when the box was just ticked; clearing it needs no answer. Anything but OK takes
    // the tick away again.
    bool isWanted = IsDlgButtonChecked(OrderOptionsForm::SkipsConfirmation)
        && qoShowMessage(this, NoConfirmationText, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    CheckDlgButton(OrderOptionsForm::SkipsConfirmation, isWanted);
    m_form.LogConfirmation();
}

// ---- Keyboard ---------------------------------------------------------------------------------------------------

CQTModePP4_2::CQTModePP4_2()
    : CQTModePP4(KeyboardPage)
{
}

void CQTModePP4_2::DoDataExchange(CDataExchange* exchange)
{
    CQTModePP4::DoDataExchange(exchange);
    DDX_Control(exchange, ListControl, m_list);
}

BOOL CQTModePP4_2::OnInitDialog()
{
    // Skips CQTModePP4::OnInitDialog, which would call LoadSettings before the list has rows to
    // tick.
    CPropertyPage::OnInitDialog();
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES | LVS_EX_GRIDLINES);
    int box = MeasureText(m_list, BoxColumnText), rest = GetRoom(m_list) - box;
    // The last column takes what the division leaves over, so the three fill the list exactly: a
    // rest of 101 becomes 60 and 41.
    AddColumns(m_list, FirstKeyColumnText, { box, rest * 3 / 5, rest - rest * 3 / 5 });
    for (int row = 0; row < KeyRows; ++row) {
        m_list.InsertItem(row, "");
        m_list.SetItemText(row, 1, GetString(FirstActionText + static_cast<UINT>(row)));
        m_list.SetItemText(row, 2, GetString(FirstKeyText + static_cast<UINT>(row)));
    }
    LoadSettings();
    return TRUE;
}

void CQTModePP4_2::LoadSettings()
{
    CheckDlgButton(KeyboardBox, Edited().isKeyboardOn);
    for (int row = 0; row < KeyRows; ++row)
        m_list.SetCheck(row, std::ranges::count(Edited().hotKeys, row) > 0);
}

void CQTModePP4_2::SwitchKeyboard(bool isOn)
{
    CheckDlgButton(KeyboardBox, isOn);
    // Must be stored before the sheet is told, because the general page reads the switch from the
    // edited settings.
    Edited().isKeyboardOn = isOn;
    static_cast<CQTSettingDlg4*>(GetParentSheet())->OnKeyboardSwitched();
}

void CQTModePP4_2::OnKeyboardBox()
{
    SwitchKeyboard(
        IsDlgButtonChecked(KeyboardBox) && qoShowMessage(this, UseKeysText, MB_YESNO | MB_ICONQUESTION) == IDYES);
}

void CQTModePP4_2::RestoreDefaults()
{
    // Turns the keys off without the question that OnKeyboardBox asks, then ticks all rows.
    SwitchKeyboard(false);
    for (int row = 0; row < KeyRows; ++row)
        m_list.SetCheck(row);
}

// Replaces only the keys this list shows. Values from KeyRows up stay in hotKeys, in their order,
// behind the ticked ones.
void CQTModePP4_2::OnOK()
{
    auto& keys = Edited().hotKeys;
    std::erase_if(keys, [](int row) { return row < KeyRows; });
    // Goes backwards because each row is put in front, which leaves them ascending. With 12 and 3
    // stored and rows 0 and 3 ticked, the steps are {12}, {3, 12}, {0, 3, 12}.
    for (int row = KeyRows - 1; row >= 0; --row) {
        if (m_list.GetCheck(row))
            keys.insert(keys.begin(), row);
    }
}

// ---- Colors and font -------------------------------------------------------------------------------------------

CSelectFieldColorListCtrl4::CSelectFieldColorListCtrl4()
{
    SetColumnEditable(1);
    SetColumnEditable(2);
    LoadSelectSymbolColorList(m_colors.data(), static_cast<int>(m_colors.size()));
}

BOOL CSelectFieldColorListCtrl4::GetCellColors(
    int row, int column, int& count, const COLORREF*& colors, COLORREF& standard) const
{
    auto usual = CQTModeData4::GetDefaultColor(row);
    count = static_cast<int>(m_colors.size());
    // Points into this object's own array, so the palette stays valid after the return.
    colors = m_colors.data();
    standard = column == 1 ? usual.background : usual.text;
    return TRUE;
}

CQTModePP4_3::CQTModePP4_3()
    : CQTModePP4(ColorPage)
{
}

void CQTModePP4_3::DoDataExchange(CDataExchange* exchange)
{
    CQTModePP4::DoDataExchange(exchange);
    DDX_Control(exchange, ListControl, m_list);
}

BOOL CQTModePP4_3::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    for (UINT size = 0; size < FontSizes; ++size)
        SendDlgItemMessage(FontSizeCombo, CB_ADDSTRING, 0,
            reinterpret_cast<LPARAM>(static_cast<const char*>(GetString(FirstFontSizeText + size))));
    m_list.SetExtendedStyle(LVS_EX_GRIDLINES);
    // The name column keeps at least its measured width while there is room for it. With 400
    // pixels and a name of 120 each color gets 140; with 500 it would be 190, so the limit of 150
    // applies and the names get 200.
    int color = std::min(WidestColor, (GetRoom(m_list) - MeasureText(m_list, ColorNameText)) / 2);
    AddColumns(m_list, FirstColorColumnText, { GetRoom(m_list) - 2 * color, color, color });
    for (int item = 0; item < CQTModeData4::ColorItemCount; ++item)
        m_list.InsertItem(item, GetString(FirstColorText + static_cast<UINT>(item)));
    LoadSettings();
    return TRUE;
}

void CQTModePP4_3::LoadSettings()
{
    // A stored size outside the list would leave nothing selected, so 7 becomes 3 and -1 becomes
    // 0.
    SendDlgItemMessage(
        FontSizeCombo, CB_SETCURSEL, static_cast<WPARAM>(std::clamp(Edited().fontSize, 0, FontSizes - 1)));
    for (int item = 0; item < CQTModeData4::ColorItemCount; ++item) {
        auto color = Edited().GetItemColor(item);
        m_list.SetCellValue(item, 1, static_cast<int>(color.background));
        m_list.SetCellValue(item, 2, static_cast<int>(color.text));
    }
}

// Unlike the general page, this one changes the edited settings directly and then reloads the
// controls from them. Cancel still discards it all.
void CQTModePP4_3::RestoreDefaults()
{
    Edited().fontSize = CQTModeData4().fontSize;
    Edited().ResetColors();
    LoadSettings();
}

void CQTModePP4_3::OnOK()
{
    Edited().fontSize = static_cast<int>(SendDlgItemMessage(FontSizeCombo, CB_GETCURSEL));
    for (int item = 0; item < CQTModeData4::ColorItemCount; ++item) {
        int background = 0, text = 0;
        // An item changes only if both of its cells yield a value; otherwise it keeps its former
        // pair.
        if (m_list.GetCellValue(item, 1, background) && m_list.GetCellValue(item, 2, text))
            Edited().SetItemColor({ static_cast<COLORREF>(background), static_cast<COLORREF>(text), item });
    }
}

// ---- The sheet --------------------------------------------------------------------------------------------------

CQTSettingDlg4::CQTSettingDlg4(const char* caption, CWnd* parent, CQTModeData4& settings, UINT firstPage)
    : CPropertySheet(caption, parent, firstPage)
    , m_settings(settings)
    , m_edited(settings)
{
    // Without an Apply button, OK is the one way to accept, which suits DoModal copying the
    // settings back just once.
    m_psh.dwFlags |= PSH_NOAPPLYNOW;
    AddPage(&m_general);
    AddPage(&m_keyboard);
    AddPage(&m_colors);
}

INT_PTR CQTSettingDlg4::DoModal()
{
    auto result = CPropertySheet::DoModal();
    // The referenced settings must outlive the sheet. After any other result they are as they were
    // before.
    if (result == IDOK)
        m_settings = m_edited;
    return result;
}
