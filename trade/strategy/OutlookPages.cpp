/*
 * Runs the dialog pages that lead from the user's expectations to a suggested strategy, either on
 * one page or in a wizard of three. CAdvicePage is the base of the pages with advice: Recompute
 * gets it from the derived FindAdvice, gives a pack with legs to the rule base and shows the
 * result. In the wizard, the trend and detail pages write their answers into one shared
 * WizardOutlook, which the result page reads, so they must be passed first.
 */
#include "trade/strategy/OutlookPages.h"

#include "libs/quotes/DataNotify.h"
#include "shell/AppValues.h"

namespace {

// Also what the wizard handlers return to name the page to go to, so each value must be the
// template of its page.
enum Template : UINT { QuickPage = 26010, TrendPage = 26011, DetailPage = 26012, ResultPage = 26013 };

enum : UINT {
    AddStrategyText = 63564,
    ConfirmText = 63565,
    MissingInputText = 63566,
    WrongOrderText = 63567,
    SupportTooHighText = 63568,
    ResistanceTooLowText = 63663,
    SuggestedText = 63590,
    LegNameText = 63660,
    LegCountText = 63661,
    TargetPrompt = 63641,
    DaysPrompt = 63642,
    RangePrompt = 63643,
    SupportPrompt = 63644,
    ResistancePrompt = 63645,
    TargetSummary = 63651,
    DaysSummary = 63652,
    RangeSummary = 63653,
    SupportSummary = 63654,
    ResistanceSummary = 63655,
};

constexpr UINT RefreshButton = 1101, RefreshStrip = 26026, OutlookStrip = 26027;
constexpr int HighestPrice = 99999;

// The part of a prompt before and behind its number.
std::pair<CString, CString> SplitPrompt(UINT textId)
{
    auto text = GetString(textId);
    // The text must hold a %d. One such as "Within %d days" gives "Within " and " days"; any
    // further %d is dropped from the second part, so that it never shows in a label.
    int at = text.Find("%d");
    auto behind = text.Mid(at + 2);
    behind.Replace("%d", "");
    return { text.Left(at), behind };
}

UINT GetPrompt(OutlookInput input)
{
    switch (input) {
    case InputTarget:
        return TargetPrompt;
    case InputRange:
        return DaysPrompt;
    case InputSupport:
        return SupportPrompt;
    default:
        return ResistancePrompt;
    }
}

}

C3VPropertySheet::C3VPropertySheet(CWnd* parent)
    : CPropertySheet("", parent)
{
    // Has to be set before the sheet's window is created, as the mode decides how it is built.
    SetWizardMode();
}

void CStrategyPicture::Show(const Picture& picture, const CString& name, CQOToolTip& tips)
{
    // SetIcon gets the address of this member, so the picture lives as long as the control and not
    // just for the call.
    m_icon.picture = picture;
    SetIcon(picture ? &m_icon : nullptr);
    SetWindowText(name);
    tips.AddWindowTool(this, name);
}

// The controls must have consecutive ids from firstId, one for each image, as the position in
// images becomes the index that Select takes. The buttons are held by pointer because MFC keeps
// the address of a subclassed window, which must not move when the vector grows.
void COutlookButtons::Attach(CWnd& page, UINT firstId, UINT strip, CSize cell, std::span<const int> images)
{
    for (std::size_t i = 0; i < images.size(); ++i) {
        auto& button = *m_buttons.emplace_back(std::make_unique<CXTButton>());
        button.SubclassDlgItem(firstId + i, &page);
        button.SetXButtonStyle(xtpButtonThemed | xtpButtonKeepsPushed);
        button.SetBitmap(cell, GetStrategyPicture(strip, images[i]));
    }
}

// An index outside the buttons leaves none of them pressed.
void COutlookButtons::Select(int index)
{
    m_selected = index;
    for (int i = 0; i < std::ssize(m_buttons); ++i)
        m_buttons[i]->SetChecked(i == index);
}

// ---- A page with advice -------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CAdvicePage, CPropertyPage)
ON_BN_CLICKED(RefreshButton, OnRefresh)
ON_WM_DESTROY()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
END_MESSAGE_MAP()

CAdvicePage::CAdvicePage(UINT templateId, CRuleBase& rule, UINT pictureId, UINT nameId, UINT firstVolatilityId)
    : CPropertyPage(templateId)
    , m_rule(rule)
    , m_pictureId(pictureId)
    , m_nameId(nameId)
    , m_firstVolatilityId(firstVolatilityId)
{
}

BOOL CAdvicePage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    m_tips.Create(this, 0);
    m_picture.SubclassDlgItem(m_pictureId, this);
    m_refresh.SubclassDlgItem(RefreshButton, this);
    m_refresh.SetBitmap(RefreshStrip, 24, 24, 0);
    // NoVolatilityOutlook means that there is no suggestion; then no button is checked for the
    // user.
    if (int suggested = CRuleBase::GetVolatilitySuggestion(); suggested < NoVolatilityOutlook)
        CheckDlgButton(m_firstVolatilityId + suggested, TRUE);
    // From here on notices of quotes arrive at this window, until OnDestroy takes it off the list
    // again.
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    m_rule.RefreshQuotes();
    return TRUE;
}

void CAdvicePage::OnDestroy()
{
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    CPropertyPage::OnDestroy();
}

BOOL CAdvicePage::OnSetActive()
{
    // Runs each time the page comes up, since the answers on the pages before it may have changed.
    MarkSuggestedVolatility();
    Recompute();
    return CPropertyPage::OnSetActive();
}

void CAdvicePage::MarkSuggestedVolatility()
{
    auto mark = GetString(SuggestedText);
    for (int i = 0; i < NoVolatilityOutlook; ++i) {
        CString caption;
        GetDlgItemText(m_firstVolatilityId + i, caption);
        // Taken off before it is put on, so that repeated calls don't pile up marks and a mark
        // leaves the button that is no longer suggested.
        caption.Replace(mark, "");
        SetDlgItemText(m_firstVolatilityId + i, i == CRuleBase::GetVolatilitySuggestion() ? caption + mark : caption);
    }
}

HBRUSH CAdvicePage::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    auto* brush = CPropertyPage::OnCtlColor(dc, control, kind);
    int suggested = CRuleBase::GetVolatilitySuggestion();
    // Only the suggested choice turns red; the other controls keep the colors that the base class
    // set.
    if (suggested < NoVolatilityOutlook && control->GetDlgCtrlID() == static_cast<int>(m_firstVolatilityId) + suggested)
        dc->SetTextColor(RGB(255, 0, 0));
    return brush;
}

// Gives count when nothing is checked. For two volatility buttons that is 2, the value of
// NoVolatilityOutlook, which fits no recommendation.
int CAdvicePage::GetCheckedOf(UINT firstId, int count) const
{
    int index = 0;
    while (index < count && !IsDlgButtonChecked(firstId + index))
        ++index;
    return index;
}

void CAdvicePage::Recompute()
{
    auto advice = FindAdvice();
    // Advice without legs doesn't replace the pack that the rule base has; ShowAdvice disables the
    // finish button in that case, so it can't be confirmed.
    if (!advice.pack.legs.empty())
        m_rule.SetSuggestedPack(advice.pack);
    ShowAdvice(advice, GetString(advice.nameId));
}

void CAdvicePage::ShowAdvice(const StrategyAdvice& advice, const CString& name)
{
    SetDlgItemText(m_nameId, name);
    m_picture.Show(GetStrategyPicture(advice.pictureBitmap, advice.pictureIndex), name, m_tips);
    // Back has a page to go to only when the sheet holds more than one.
    bool hasBack = GetParentSheet()->GetPageCount() > 1;
    DWORD finish = advice.pack.legs.empty() ? PSWIZB_DISABLEDFINISH : PSWIZB_FINISH;
    GetParentSheet()->SendMessage(PSM_SETWIZBUTTONS, 0, (hasBack ? PSWIZB_BACK : 0) | finish);
}

void CAdvicePage::OnRefresh()
{
    // The suggested volatility may have changed with the quotes too, so the marks are renewed
    // along with the advice.
    MarkSuggestedVolatility();
    Recompute();
}

// The advice stays until the user asks anew.
LRESULT CAdvicePage::OnQuoteNotice(WPARAM, LPARAM)
{
    m_rule.RefreshQuotes();
    return 0;
}

// ---- One page for all ---------------------------------------------------------------------------------------------

namespace {

// The outlook buttons stand in the order of Outlook, so an id less FirstOutlook is the outlook
// itself: 1180 is Range. The trend page uses the same ids for its five trends.
enum QuickControl : UINT {
    FirstOutlook = 1178,
    LastOutlook = 1182,
    QuickVolatility = 1183,
    QuickVolatilityEnd = 1184,
    NothingPanel = 1152,
    LegList = 1225,
};

}

BEGIN_MESSAGE_MAP(C3VStrategySetting, CAdvicePage)
ON_CONTROL_RANGE(BN_CLICKED, FirstOutlook, LastOutlook, OnOutlook)
ON_CONTROL_RANGE(BN_CLICKED, QuickVolatility, QuickVolatilityEnd, OnChoice)
END_MESSAGE_MAP()

C3VStrategySetting::C3VStrategySetting(CRuleBase& rule)
    : CAdvicePage(QuickPage, rule, 1151, 1153, QuickVolatility)
{
}

BOOL C3VStrategySetting::OnInitDialog()
{
    CAdvicePage::OnInitDialog();
    constexpr int images[] = { 0, 1, 2, 3, 4 };
    m_outlook.Attach(*this, FirstOutlook, OutlookStrip, { 48, 48 }, images);
    m_legs.SubclassDlgItem(LegList, this);
    m_legs.InsertColumn(0, GetString(LegNameText), LVCFMT_LEFT, 150);
    m_legs.InsertColumn(1, GetString(LegCountText), LVCFMT_RIGHT, 50);
    return TRUE;
}

BOOL C3VStrategySetting::OnSetActive()
{
    // The buttons belong to the sheet and not to the page, so they are set up whenever this page
    // becomes active.
    GetParentSheet()->GetDlgItem(ID_WIZBACK)->ShowWindow(SW_HIDE);
    GetParentSheet()->SetDlgItemText(ID_WIZFINISH, GetString(ConfirmText));
    return CAdvicePage::OnSetActive();
}

void C3VStrategySetting::OnOutlook(UINT id)
{
    m_outlook.Select(id - FirstOutlook);
    Recompute();
}

StrategyAdvice C3VStrategySetting::FindAdvice() const
{
    // Picked anew each time, as the near month may run out. The band must come from the same
    // contract as the legs.
    int contract = PickQuickContract(m_rule);
    return SuggestStrategy(m_rule, contract, m_outlook.GetSelected(), GetVolatility(), m_rule.GetExpiryBand(contract));
}

void C3VStrategySetting::ShowAdvice(const StrategyAdvice& advice, const CString& name)
{
    CAdvicePage::ShowAdvice(advice, name);
    // Each call shows the whole advice, so the legs of the last one have to go first. Without legs
    // the list and the picture give way to the panel.
    m_legs.DeleteAllItems();
    for (auto& leg : advice.pack.legs) {
        int row = m_legs.InsertItem(m_legs.GetItemCount(), leg.contract.name);
        // A bought leg counts as 1, a sold one as -1.
        m_legs.SetItemText(row, 1, leg.side == GX_BS_BUY ? "1" : "-1");
    }
    bool hasAdvice = !advice.pack.legs.empty();
    GetDlgItem(NothingPanel)->ShowWindow(hasAdvice ? SW_HIDE : SW_SHOW);
    m_picture.ShowWindow(hasAdvice ? SW_SHOW : SW_HIDE);
    m_legs.ShowWindow(hasAdvice ? SW_SHOW : SW_HIDE);
}

// ---- Three pages: the trend ---------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CTrendPropertyPage, CPropertyPage)
ON_CONTROL_RANGE(BN_CLICKED, FirstOutlook, LastOutlook, OnTrend)
END_MESSAGE_MAP()

CTrendPropertyPage::CTrendPropertyPage(WizardOutlook& answers)
    : CPropertyPage(TrendPage)
    , m_answers(answers)
{
}

BOOL CTrendPropertyPage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    std::vector<int> images;
    // Asked for in the order of the trends, so that the index of a button is its trend although
    // the strip is ordered otherwise.
    for (int trend = 0; trend < TrendCount; ++trend)
        images.push_back(GetTrendChoice(trend).imageIndex);
    m_trend.Attach(*this, FirstOutlook, GetTrendChoice(0).bitmapId, { 96, 75 }, images);
    // Something is chosen from the start, so Next finds a valid trend even if the user clicks
    // nothing.
    m_trend.Select(RisingTrend);
    return TRUE;
}

BOOL CTrendPropertyPage::OnSetActive()
{
    GetParentSheet()->SetWizardButtons(PSWIZB_NEXT);
    GetParentSheet()->GetDlgItem(ID_WIZBACK)->ShowWindow(SW_HIDE);
    return CPropertyPage::OnSetActive();
}

BOOL CTrendPropertyPage::OnKillActive()
{
    // Undoes what OnSetActive did, as the pages that follow use the same button.
    GetParentSheet()->GetDlgItem(ID_WIZBACK)->ShowWindow(SW_SHOW);
    return CPropertyPage::OnKillActive();
}

void CTrendPropertyPage::OnTrend(UINT id)
{
    m_trend.Select(id - FirstOutlook);
}

LRESULT CTrendPropertyPage::OnWizardNext()
{
    m_answers.Trend = m_trend.GetSelected();
    // Returning 0 lets the sheet go on to the next page. A trend with a single detail, which is
    // LevelTrend, leaves nothing to ask, so its detail is set here and the page for it is skipped.
    if (GetDetailChoices(m_answers.Trend).size() > 1)
        return 0;
    m_answers.Detail = 0;
    return ResultPage;
}

// ---- Its details --------------------------------------------------------------------------------------------------

namespace {

enum DetailControl : UINT {
    ValueField = 1121,
    LowField = 1122,
    HighField = 1123,
    InputGroup = 1153,
    ValueLabel = 1155,
    ValueUnit = 1156,
    RangeLabel = 1157,
    RangeSeparator = 1158,
    ValueArrows = 1245,
    LowArrows = 1246,
    HighArrows = 1247,
};
// The controls that are shown or hidden together. The first row serves each kind of input, the
// second only a range.
constexpr UINT ValueRow[] = { ValueLabel, ValueField, ValueArrows, ValueUnit };
constexpr UINT RangeRow[] = { RangeLabel, LowField, LowArrows, RangeSeparator, HighField, HighArrows };

}

BEGIN_MESSAGE_MAP(CTDetailPropertyPage, CPropertyPage)
ON_NOTIFY(LVN_ITEMCHANGED, LegList, OnDetailChanged)
END_MESSAGE_MAP()

CTDetailPropertyPage::CTDetailPropertyPage(WizardOutlook& answers, CRuleBase& rule)
    : CPropertyPage(DetailPage)
    , m_answers(answers)
    , m_rule(rule)
{
}

BOOL CTDetailPropertyPage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    m_tips.Create(this, 0);
    m_picture.SubclassDlgItem(1151, this);
    m_list.SubclassDlgItem(LegList, this);
    m_list.ModifyStyle(0, LVS_NOCOLUMNHEADER | LVS_SINGLESEL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    CRect area;
    m_list.GetClientRect(&area);
    m_list.InsertColumn(0, "", LVCFMT_LEFT, area.Width());
    for (auto [field, id] : { std::pair(&m_value, ValueField), { &m_low, LowField }, { &m_high, HighField } }) {
        field->SubclassDlgItem(id, this);
        field->TakeArrows();
        // The lowest value is also what GetIndexPrice gives without a price, so that the default
        // fits the field.
        field->SetRange(1, HighestPrice);
        field->SetValue(1);
    }
    return TRUE;
}

BOOL CTDetailPropertyPage::OnSetActive()
{
    GetParentSheet()->SetWizardButtons(PSWIZB_BACK | PSWIZB_NEXT);
    // Refilled only for another trend, so that going back and forth keeps the chosen detail and
    // the numbers that were typed.
    if (m_filledTrend != m_answers.Trend)
        FillDetailList();
    return CPropertyPage::OnSetActive();
}

void CTDetailPropertyPage::FillDetailList()
{
    m_filledTrend = m_answers.Trend;
    // Forgets the detail of the former trend; otherwise selecting row 0 again would look unchanged
    // and the input rows would stay as they were.
    m_shownDetail = -1;
    auto trend = GetTrendChoice(m_filledTrend);
    m_picture.Show(GetStrategyPicture(trend.bitmapId, trend.imageIndex), GetString(trend.textId), m_tips);
    m_list.DeleteAllItems();
    // Needs a known trend: each of these has at least one detail, which front relies on.
    auto choices = GetDetailChoices(m_filledTrend);
    // Each trend has its own strip, and the old image list must be gone before Create can attach a
    // new one.
    m_icons.DeleteImageList();
    m_icons.Create(choices.front().bitmapId, 32, 0, StripMask);
    m_list.SetImageList(&m_icons, LVSIL_SMALL);
    for (auto& choice : choices)
        m_list.InsertItem(choice.imageIndex, GetString(choice.textId), choice.imageIndex);
    // The change of state notifies OnDetailChanged, which lays out the input rows for the first
    // detail.
    m_list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

int CTDetailPropertyPage::GetSelectedDetail() const
{
    return m_list.GetNextItem(-1, LVNI_SELECTED);
}

void CTDetailPropertyPage::OnDetailChanged(NMHDR*, LRESULT* result)
{
    *result = 0;
    // The list also reports lost selections and changes of focus. Those give -1 or the detail
    // already shown and are passed over, as a new layout would overwrite typed numbers with the
    // defaults.
    if (int detail = GetSelectedDetail(); detail >= 0 && std::exchange(m_shownDetail, detail) != detail)
        LayoutInputRows();
}

void CTDetailPropertyPage::LayoutInputRows()
{
    auto input = GetNeededInput(m_answers.Trend, m_shownDetail);
    auto show = [&](std::span<const UINT> row, bool isShown) {
        for (auto id : row)
            GetDlgItem(id)->ShowWindow(isShown ? SW_SHOW : SW_HIDE);
    };
    show(ValueRow, input != InputNothing);
    show(RangeRow, input == InputRange);
    GetDlgItem(InputGroup)->ShowWindow(input == InputNothing ? SW_HIDE : SW_SHOW);
    if (input == InputNothing)
        return;
    auto [label, unit] = SplitPrompt(GetPrompt(input));
    SetDlgItemText(ValueLabel, label);
    SetDlgItemText(ValueUnit, unit);
    SetDlgItemText(RangeLabel, SplitPrompt(RangePrompt).first);
    SetDefaults(input);
}

// A strike of 17000 gives a range of 16900 to 17100, kept within what the fields take. Without a
// strike the range is as wide as the fields allow, 1 to 99999.
void CTDetailPropertyPage::SetDefaults(OutlookInput input)
{
    constexpr int UsualDays = 5, UsualReach = 100;
    m_value.SetValue(input == InputRange ? UsualDays : GetIndexPrice());
    double strike = m_rule.GetAtmStrike(NearMonth);
    bool hasStrike = strike != NoPrice;
    m_low.SetValue(hasStrike ? std::max(static_cast<int>(strike) - UsualReach, 1) : 1);
    m_high.SetValue(hasStrike ? std::min(static_cast<int>(strike) + UsualReach, HighestPrice) : HighestPrice);
}

int CTDetailPropertyPage::GetIndexPrice() const
{
    double price = m_rule.GetLastPrice();
    return price == NoPrice ? 1 : static_cast<int>(price);
}

// Returns false, so that a check can report the fault, put the user in the field and fail in one
// statement.
bool CTDetailPropertyPage::Refuse(const CString& text, CQOSpinBox& field)
{
    ShowMessageBox(this, text);
    field.SetFocus();
    return false;
}

bool CTDetailPropertyPage::ValidateInputs()
{
    auto input = GetNeededInput(m_answers.Trend, m_shownDetail);
    for (auto* field : { &m_value, &m_low, &m_high }) {
        // A hidden field must not hold the user up, so the bounds are read only for a range.
        bool isNeeded = input != InputNothing && (field == &m_value || input == InputRange);
        if (isNeeded && !field->ReadValue())
            return Refuse(GetString(MissingInputText), *field);
    }
    // Equal bounds are accepted. Refuse is reached only for a range in the wrong order, so the
    // message appears in no other case.
    return input != InputRange || m_low.GetValue() <= m_high.GetValue() || Refuse(GetString(WrongOrderText), m_low);
}

bool CTDetailPropertyPage::CheckSupportResistance()
{
    int price = GetIndexPrice();
    auto input = GetNeededInput(m_answers.Trend, m_shownDetail);
    // Compared with the index in whole points; a support or a resistance right at the price is
    // accepted.
    if (input == InputSupport && m_value.GetValue() > price)
        return Refuse(FormatText(GetString(SupportTooHighText), price), m_value);
    if (input == InputResistance && m_value.GetValue() < price)
        return Refuse(FormatText(GetString(ResistanceTooLowText), price), m_value);
    return true;
}

LRESULT CTDetailPropertyPage::OnWizardBack()
{
    // Going back also takes valid input, and -1 keeps the page open. The answers aren't stored
    // here, only by OnWizardNext.
    return ValidateInputs() ? TrendPage : -1;
}

LRESULT CTDetailPropertyPage::OnWizardNext()
{
    // Stops at the first check that fails, so the user sees one message at a time.
    if (GetSelectedDetail() < 0 || !ValidateInputs() || !CheckSupportResistance())
        return -1;
    m_answers.Detail = GetSelectedDetail();
    // One field holds either a price or a number of days. Both answers get it, and the kind of
    // input decides which of them is read later.
    m_answers.Value = m_answers.Days = m_value.GetValue();
    m_answers.RangeLow = m_low.GetValue();
    m_answers.RangeHigh = m_high.GetValue();
    return ResultPage;
}

// ---- The advice ---------------------------------------------------------------------------------------------------

namespace {

// The ids of the contracts and of the volatilities follow each other without a gap, from 1178 to
// 1182, so that a single message range covers both groups.
enum ResultControl : UINT {
    DetailPicture = 1152,
    ValueSummaryText = 1153,
    RangeSummaryText = 1154,
    DetailText = 1157,
    FirstContract = 1178,
    LastContract = 1180,
    ResultVolatility = 1181,
    ResultVolatilityEnd = 1182,
};

CString SummariseValue(OutlookInput input, int value)
{
    switch (input) {
    case InputTarget:
        return FormatText(GetString(TargetSummary), value);
    case InputRange:
        return FormatText(GetString(DaysSummary), value);
    case InputSupport:
        return FormatText(GetString(SupportSummary), value);
    case InputResistance:
        return FormatText(GetString(ResistanceSummary), value);
    default:
        return {};
    }
}

}

BEGIN_MESSAGE_MAP(C3VResultPropertyPage, CAdvicePage)
ON_CONTROL_RANGE(BN_CLICKED, FirstContract, ResultVolatilityEnd, OnChoice)
END_MESSAGE_MAP()

C3VResultPropertyPage::C3VResultPropertyPage(WizardOutlook& answers, CRuleBase& rule)
    : CAdvicePage(ResultPage, rule, 1156, 1155, ResultVolatility)
    , m_answers(answers)
{
}

BOOL C3VResultPropertyPage::OnInitDialog()
{
    CAdvicePage::OnInitDialog();
    m_trend.SubclassDlgItem(1151, this);
    m_detail.SubclassDlgItem(DetailPicture, this);
    // Keeps FindAdvice within the contracts: with none checked, GetCheckedOf would give 3, one
    // past the last.
    CheckDlgButton(FirstContract, TRUE);
    return TRUE;
}

BOOL C3VResultPropertyPage::OnSetActive()
{
    GetParentSheet()->SetDlgItemText(ID_WIZFINISH, GetString(AddStrategyText));
    ShowOutlookSummary();
    return CAdvicePage::OnSetActive();
}

void C3VResultPropertyPage::ShowOutlookSummary()
{
    auto trend = GetTrendChoice(m_answers.Trend);
    // The detail must be one that this trend has. The detail page stores it, or the trend page
    // where it skips that one.
    auto detail = GetDetailChoices(m_answers.Trend)[m_answers.Detail];
    auto name = GetString(detail.textId);
    m_trend.Show(GetStrategyPicture(trend.bitmapId, trend.imageIndex), GetString(trend.textId), m_tips);
    m_detail.Show(GetStrategyPicture(detail.bitmapId, detail.imageIndex), name, m_tips);
    SetDlgItemText(DetailText, name);
    auto input = GetNeededInput(m_answers.Trend, m_answers.Detail);
    SetDlgItemText(ValueSummaryText, SummariseValue(input, m_answers.Value));
    SetDlgItemText(RangeSummaryText,
        input == InputRange ? FormatText(GetString(RangeSummary), m_answers.RangeLow, m_answers.RangeHigh) : CString());
}

LRESULT C3VResultPropertyPage::OnWizardBack()
{
    // The mirror of the trend page's Next: a trend with a single detail never showed the detail
    // page, so Back passes over it too.
    return GetDetailChoices(m_answers.Trend).size() > 1 ? DetailPage : TrendPage;
}

StrategyAdvice C3VResultPropertyPage::FindAdvice() const
{
    int contract = GetCheckedOf(FirstContract, LastContract - FirstContract + 1);
    // The contract counts for the outlook as well as for the band. A rising break expected in 5
    // days gives Rise for a contract with 30 days left, but Range for one with 3.
    return SuggestStrategy(
        m_rule, contract, MapOutlook(m_rule, contract, m_answers), GetVolatility(), m_rule.GetExpiryBand(contract));
}
