/*
 * Shows the order-safety settings as a sheet of pages, chosen by the flags given to the
 * constructor. ReloadSettings fills a page's controls from the shared setting, and OnApply reads
 * them back, refusing a bad entry before the page's values are stored. Tables of FlagBox entries
 * tie a check box to its bit and to the controls that depend on it, and serve for showing, reading
 * and enabling alike. Stock lists are edited in CTradeSafeProdDlg, and changed confirmations go
 * through RecordNoConfirmChoice. Whether the password is kept is stored among the user's login
 * items, not in the setting.
 */
#include "trade/settings/TradeSafeSettingDlg.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "platform/ctl/tab.h"
#include "platform/text/number.h"
#include "services/LoginItems.h"
#include "trade/settings/NoConfirmRecord.h"
#include "trade/settings/TradeSafeProdDlg.h"

namespace {

using Safe = CTradeSafeSetting;

constexpr UINT CaptionText = 62650;
enum Complaint : UINT {
    TooManyLots = 62703,
    TooManyContracts = 62705,
    NoLots = 62706,
    NoAmount = 62707,
    NoContracts = 62708,
    WrongBand = 62709,
    NoPriceKind = 62893,
    NoCreditKind = 62894,
    EmptyList = 62895,
    NoDayTradeKind = 62897,
};
// The greatest numbers still accepted: 499 lots pass and 500 are refused.
constexpr int MostLots = 499, MostContracts = 100;
// In percent. The narrowest band also stands for a field left blank.
constexpr double NarrowestBand = 0.1, WidestBand = 99.9;
constexpr auto KeepsPasswordItem = static_cast<UserItem>(18);

void SetKeepsPassword(bool keeps)
{
    QOSSetUserInfo(static_cast<int>(KeepsPasswordItem), keeps ? "1" : "0");
}

}

class CTradeSafeStockTab : public CTradeSafeTab {
public:
    DECLARE_DYNCREATE(CTradeSafeStockTab)
    CTradeSafeStockTab()
        : CTradeSafeTab(25180)
    {
    }

    void ReloadSettings() override
    {
        auto& safe = Setting().Safe;
        ShowFlags(Kinds, safe.StockOptionFlags);
        ShowFlags(Limits, safe.StockFlags);
        SetDlgItemInt(Lots, static_cast<UINT>(safe.StockMaxLots));
        SetDlgItemInt(Amount, static_cast<UINT>(safe.StockMaxAmount));
        SetDlgItemText(BuyBand, FormatBand(safe.BuyPriceLimitPct));
        SetDlgItemText(SellBand, FormatBand(safe.SellPriceLimitPct));
        GetDlgItem(NoMarket)->ShowWindow(DealMgr()->IsTradeSimType() ? SW_HIDE : SW_SHOW);
        m_lists = { safe.GetArNoProd(), safe.GetArUseProd() };
        ShowLists();
    }

    BOOL OnApply() override
    {
        // A copy, so a refused page leaves the setting as it was.
        auto safe = Read();
        // A ban that is on without any kind ticked would bar nothing, so it is refused.
        auto lacks = [&](int flag, int kinds) { return (safe.StockFlags & flag) && !(safe.StockOptionFlags & kinds); };
        auto isOn = [&](int flag) { return (safe.StockFlags & flag) != 0; };
        // Written as a negation, so that a band that is not a number is wrong too.
        auto isWrong = [](double band) { return !(band >= NarrowestBand && band <= WidestBand); };
        // The first broken rule is the one reported, with the control it concerns. Rules for the
        // same field exclude each other, so the order only decides between fields.
        struct {
            bool isBroken;
            Complaint text;
            int control;
        } rules[] = { { isOn(Safe::LimitLots) && safe.StockMaxLots <= 0, NoLots, Lots },
            { isOn(Safe::LimitLots) && safe.StockMaxLots > MostLots, TooManyLots, Lots },
            { isOn(Safe::LimitAmount) && safe.StockMaxAmount <= 0, NoAmount, Amount },
            { isOn(Safe::LimitBuyPrice) && isWrong(safe.BuyPriceLimitPct), WrongBand, BuyBand },
            { isOn(Safe::LimitSellPrice) && isWrong(safe.SellPriceLimitPct), WrongBand, SellBand },
            { lacks(Safe::BarCreditKinds, Safe::KindMargin | Safe::KindShort), NoCreditKind, Margin },
            { lacks(Safe::BarPriceKinds, Safe::KindLimitUp | Safe::KindLimitDown), NoPriceKind, LimitUp },
            { lacks(Safe::BarDayTradeKinds, Safe::KindNoCreditDayTrade | Safe::KindNoCashDayTrade), NoDayTradeKind,
                NoCreditDayTrade },
            { isOn(Safe::UseNoTradeList) && m_lists[0].empty(), EmptyList, EditNoTrade },
            { isOn(Safe::UseOnlyTradeList) && m_lists[1].empty(), EmptyList, EditOnlyTrade } };
        for (auto& rule : rules) {
            if (rule.isBroken)
                return Refuse(rule.text, rule.control);
        }
        Setting().Safe = safe;
        return TRUE;
    }

private:
    // NoTradeText and OnlyTradeText must stay next to each other, for ShowLists counts up from the
    // first.
    enum Id {
        EditNoTrade = 1101,
        EditOnlyTrade,
        Lots = 1121,
        Amount,
        NoTradeText,
        OnlyTradeText,
        BuyBand,
        SellBand,
        NoMarket = 1208,
        Margin = 1750,
        Short,
        LimitUp,
        LimitDown,
        NoCashDayTrade,
        NoCreditDayTrade,
    };
    // These bits go to StockFlags and those of Kinds to StockOptionFlags. A kind counts only while
    // the box that lists it here as a dependant is on.
    static inline const std::vector<FlagBox> Limits { { 1198, Safe::LimitLots, { Lots } },
        { 1199, Safe::LimitAmount, { Amount } }, { 1206, Safe::LimitBuyPrice, { BuyBand } },
        { 1207, Safe::LimitSellPrice, { SellBand } }, { 1200, Safe::BarPriceKinds, { LimitUp, LimitDown } },
        { 1201, Safe::BarCreditKinds, { Margin, Short } },
        { 1205, Safe::BarDayTradeKinds, { NoCreditDayTrade, NoCashDayTrade } }, { NoMarket, Safe::BarStockMarket },
        { 1202, Safe::UseNoTradeList, { EditNoTrade } }, { 1203, Safe::UseOnlyTradeList, { EditOnlyTrade } } };
    static inline const std::vector<FlagBox> Kinds { { LimitUp, Safe::KindLimitUp }, { LimitDown, Safe::KindLimitDown },
        { Margin, Safe::KindMargin }, { Short, Safe::KindShort }, { NoCreditDayTrade, Safe::KindNoCreditDayTrade },
        { NoCashDayTrade, Safe::KindNoCashDayTrade } };

    // As many decimals as were typed, for what is shown is stored again.
    static CString FormatBand(double band)
    {
        // 2.5 survives the rounding to one decimal and is shown so; 2.25 doesn't, and %g shows it
        // as 2.25.
        CString text = FormatText("%0.1f", band);
        return atof(text) == band ? text : CString(FormatText("%g", band));
    }

    // A limit that is off keeps its number.
    Safe Read() const
    {
        // Starts from the whole setting, so that fields of other pages survive when OnApply stores
        // the result.
        auto safe = Setting().Safe;
        // A blank field becomes 0.1 and passes; text that is no number becomes 0, which OnApply
        // refuses as a wrong band.
        auto band = [&](int id) { return GetText(id).IsEmpty() ? NarrowestBand : ReadNumber(GetText(id)).value_or(0); };
        safe.StockFlags = ReadFlags(Limits);
        safe.StockOptionFlags = ReadFlags(Kinds);
        if (safe.StockFlags & Safe::LimitLots)
            safe.StockMaxLots = GetWhole(Lots);
        if (safe.StockFlags & Safe::LimitAmount)
            safe.StockMaxAmount = GetWhole(Amount);
        if (safe.StockFlags & Safe::LimitBuyPrice)
            safe.BuyPriceLimitPct = band(BuyBand);
        if (safe.StockFlags & Safe::LimitSellPrice)
            safe.SellPriceLimitPct = band(SellBand);
        // Stored even while their boxes are off, so unticking a box doesn't lose its list.
        safe.SetArNoProd(m_lists[0]);
        safe.SetArUseProd(m_lists[1]);
        return safe;
    }

    void ShowLists()
    {
        // A symbol that isn't valid is left out of the text but stays in m_lists.
        for (int id = NoTradeText; auto& list : m_lists) {
            CString names;
            for (auto& symbol : list)
                names += COrderUtil::IsValidSymbol(symbol) ? COrderUtil::FormatSymbolString(symbol, "", 0) + " " : "";
            SetDlgItemText(id++, names.TrimRight());
        }
    }

    void OnClick(int id) override
    {
        EnableDependants(Limits);
        if (id != EditNoTrade && id != EditOnlyTrade)
            return;
        CTradeSafeProdDlg dialog(this);
        // The dialog works on a copy: Cancel drops its changes, and OK brings them only as far as
        // m_lists, from where OnApply stores them.
        dialog.lists = m_lists;
        if (dialog.DoModal() == IDOK) {
            m_lists = dialog.lists;
            ShowLists();
        }
    }

    CTradeSafeProdDlg::Lists m_lists;
};

class CTradeSafeTFXTab : public CTradeSafeTab {
public:
    DECLARE_DYNCREATE(CTradeSafeTFXTab)
    CTradeSafeTFXTab()
        : CTradeSafeTab(25181)
    {
    }

    void ReloadSettings() override
    {
        auto& safe = Setting().Safe;
        // With neither condition stored, the automatic one is shown, so the pair doesn't start
        // blank.
        bool hasCondition = safe.FutDefaultCondition & (Safe::ConditionAuto | Safe::ConditionDayTrade);
        ShowFlags(Conditions, hasCondition ? safe.FutDefaultCondition : Safe::ConditionAuto);
        ShowFlags(Limits, safe.FutOptFlags);
        SetDlgItemInt(Contracts, static_cast<UINT>(safe.FutOptMaxLots));
    }

    BOOL OnApply() override
    {
        // The setting itself, not a copy, so the check has to come before the first write.
        auto& safe = Setting().Safe;
        int flags = ReadFlags(Limits), most = GetWhole(Contracts);
        if (flags & Safe::LimitContracts) {
            if (most <= 0 || most > MostContracts)
                return Refuse(most <= 0 ? NoContracts : TooManyContracts, Contracts);
            safe.FutOptMaxLots = most;
        }
        safe.FutOptFlags = flags;
        safe.FutDefaultCondition = ReadFlags(Conditions);
        return TRUE;
    }

private:
    enum Id { Automatic = 688, DayTrade, Contracts = 1121 };
    static inline const std::vector<FlagBox> Limits { { 1198, Safe::LimitContracts, { Contracts } },
        { 1199, Safe::BarFutOptMarket }, { 1200, Safe::UseDefaultCondition, { Automatic, DayTrade } } };
    static inline const std::vector<FlagBox> Conditions { { Automatic, Safe::ConditionAuto },
        { DayTrade, Safe::ConditionDayTrade } };

    void OnClick(int) override { EnableDependants(Limits); }
};

class CTradeSafeHKTab : public CTradeSafeTab {
public:
    DECLARE_DYNCREATE(CTradeSafeHKTab)
    CTradeSafeHKTab()
        : CTradeSafeTab(25184)
    {
    }

    void ReloadSettings() override
    {
        ShowFlags(Flags, Setting().Safe.SubBrokerageFlags);
        // 1 is local; any other stored value shows as foreign.
        CheckRadioButton(Foreign, Local, Setting().Safe.SubBrokerageCurrency == 1 ? Local : Foreign);
    }

    BOOL OnApply() override
    {
        auto& safe = Setting().Safe;
        safe.SubBrokerageFlags = ReadFlags(Flags);
        // Stores 1 for local and 0 for foreign, but only while the default is in use; otherwise
        // the earlier choice stays.
        if (safe.SubBrokerageFlags)
            safe.SubBrokerageCurrency = !IsChecked(Foreign);
        return TRUE;
    }

private:
    enum Id { Foreign = 1178, Local };
    static inline const std::vector<FlagBox> Flags { { 1198, Safe::UseDefaultCurrency, { Foreign, Local } } };

    void OnClick(int) override { EnableDependants(Flags); }
};

class CTradeSafeShareTab : public CTradeSafeTab {
public:
    DECLARE_DYNCREATE(CTradeSafeShareTab)
    CTradeSafeShareTab()
        : CTradeSafeTab(25185)
    {
    }

    void ReloadSettings() override
    {
        CheckDlgButton(NoConfirm, IsOffSomewhere());
        CheckDlgButton(KeepsPassword, atoi(GetUserItem(KeepsPasswordItem)) != 0);
    }

    // Left as it was shown, it doesn't spread one market's "no confirmation" to the others.
    BOOL OnApply() override
    {
        SetKeepsPassword(IsChecked(KeepsPassword));
        bool isOff = IsChecked(NoConfirm);
        // The box stands for all markets at once. With one market of several off it shows ticked,
        // and unticking it brings the confirmation back for each of them.
        if (isOff == IsOffSomewhere())
            return TRUE;
        // The record comes before the change, also when confirmation is switched back on; a
        // refusal leaves the option words untouched.
        if (!RecordNoConfirmChoice(FindClient(), isOff, isOff, isOff, this))
            return FALSE;
        // Switching off sets one bit, but either bit counts as off, so switching on clears both.
        for (auto& word : Setting().OrderOptions)
            word = isOff ? word | OptionNoConfirm : word & ~Off;
        return TRUE;
    }

private:
    enum Id { NoConfirm = 1198, KeepsPassword };
    static constexpr int Off = OptionNoConfirm | OptionNoConfirmOld;

    bool IsOffSomewhere() const
    {
        return std::ranges::any_of(Setting().OrderOptions, [](int word) { return word & Off; });
    }
};

class CTradeSafeStockOrderTab : public CTradeSafeTab {
public:
    DECLARE_DYNCREATE(CTradeSafeStockOrderTab)
    CTradeSafeStockOrderTab()
        : CTradeSafeTab(25186)
    {
    }

    void ReloadSettings() override
    {
        auto& safe = Setting().Safe;
        ShowFlags(Warnings, safe.StockWarnFlags);
        SetDlgItemInt(MarginQuota, static_cast<UINT>(safe.MarginQuotaLots));
        SetDlgItemInt(ShortQuota, static_cast<UINT>(safe.ShortQuotaLots));
        // Sets up the dependent fields and the description as if the first box had been clicked.
        OnClick(FirstBox);
    }

    BOOL OnApply() override
    {
        auto safe = Setting().Safe;
        safe.StockWarnFlags = ReadFlags(Warnings);
        // The pointers lead into the copy, so a refusal at the second quota doesn't store the
        // first. A quota whose box is off keeps its number, for && stops before the assignment.
        for (auto [bit, id, lots] : { std::tuple(Safe::WarnMarginQuota, MarginQuota, &safe.MarginQuotaLots),
                 { Safe::WarnShortQuota, ShortQuota, &safe.ShortQuotaLots } }) {
            if ((safe.StockWarnFlags & bit) && (*lots = GetWhole(id)) <= 0)
                return Refuse(NoLots, id);
        }
        Setting().Safe = safe;
        return TRUE;
    }

private:
    // The boxes from FirstBox to LastBox must run without gaps, in the order of their description
    // texts.
    enum Id { Description = 651, MarginQuota = 1121, ShortQuota, FirstBox = 1198, LastBox = 1205 };
    static constexpr int FirstDescription = 47911;
    static inline const std::vector<FlagBox> Warnings { { 1198, Safe::WarnMarginStopped },
        { 1199, Safe::WarnShortStopped }, { 1200, Safe::WarnMarginQuota, { MarginQuota } },
        { 1201, Safe::WarnShortQuota, { ShortQuota } }, { 1202, Safe::WarnDisposition },
        { 1203, Safe::WarnSingleRestricted }, { 1204, Safe::WarnMultipleRestricted },
        { 1205, Safe::WarnNoShortBelowClose } };

    void OnClick(int id) override
    {
        EnableDependants(Warnings);
        // Box 1200 shows text 47911 + 1200 - 1198 = 47913.
        if (id >= FirstBox && id <= LastBox)
            SetDlgItemText(Description, GetString(static_cast<UINT>(FirstDescription + id - FirstBox)));
    }
};

IMPLEMENT_DYNCREATE(CTradeSafeStockTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeSafeTFXTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeSafeHKTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeSafeShareTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeSafeStockOrderTab, CTradeSettingTabBase)
IMPLEMENT_DYNAMIC(CTradeSafeSettingDlg, CTradeSheet)

CTradeSafeSettingDlg::CTradeSafeSettingDlg(CWnd* parent, int pages, UINT firstPage, CTradePriceSetting& setting)
    : CTradeSheet(CaptionText, parent, firstPage, setting)
    , m_pages(pages)
{
    // The letter goes by place, not by kind: the first page shown gets S and the second T, so with
    // only futures and overseas shown, futures gets S. A page that isn't wanted is made all the
    // same and destroyed with its pointer.
    auto add = [&](int flag, std::unique_ptr<CTradeSafeTab> page) {
        if (Shows(flag))
            Add(std::move(page), GetPageCount() == 0 ? 'S' : GetPageCount() == 1 ? 'T' : '\0');
    };
    add(Stock, std::make_unique<CTradeSafeStockTab>());
    add(Warnings, std::make_unique<CTradeSafeStockOrderTab>());
    add(FutOpt, std::make_unique<CTradeSafeTFXTab>());
    add(Overseas, std::make_unique<CTradeSafeHKTab>());
    add(Shared, std::make_unique<CTradeSafeShareTab>());
}

BOOL CTradeSafeSettingDlg::OnInitDialog()
{
    constexpr int Room = 20;
    // The base goes first, for the tab control and the OK button are measured as it leaves them.
    auto result = CTradeSheet::OnInitDialog();
    CRect tabs, ok;
    GetTabControl()->GetWindowRect(&tabs);
    GetDlgItem(IDOK)->GetWindowRect(&ok);
    CClientDC dc(this);
    // The text is measured in the font that the new button gets below; another font would give a
    // wrong width.
    CContextObjHandler font(&dc, GetDlgItem(IDOK)->GetFont());
    auto text = GetString(ResetText);
    // Flush with the left edge of the tabs and level with OK. A text 60 pixels wide gives a button
    // of 80. These are screen coordinates until ScreenToClient.
    CRect place(tabs.left, ok.top, tabs.left + dc.GetTextExtent(text).cx + Room, ok.bottom);
    ScreenToClient(&place);
    m_reset.Create(text, WS_CHILD | WS_VISIBLE | WS_TABSTOP, place, this, ResetId);
    m_reset.SetFont(GetDlgItem(IDOK)->GetFont());
    return result;
}

// Only what its pages show. The currency stays.
void CTradeSafeSettingDlg::Reset()
{
    auto& safe = GetSetting().Safe;
    // Copies the given members from a default-made Safe if their page is shown, so the default
    // values stay defined in one place.
    auto reset = [&, fresh = Safe()](int page, auto... members) {
        if (Shows(page))
            ((safe.*members = fresh.*members), ...);
    };
    reset(Stock, &Safe::StockFlags, &Safe::StockOptionFlags, &Safe::StockMaxLots, &Safe::StockMaxAmount,
        &Safe::BuyPriceLimitPct, &Safe::SellPriceLimitPct);
    reset(Warnings, &Safe::StockWarnFlags, &Safe::MarginQuotaLots, &Safe::ShortQuotaLots);
    reset(FutOpt, &Safe::FutOptFlags, &Safe::FutOptMaxLots, &Safe::FutDefaultCondition);
    // The lists are written through setters, so they can't be passed to the lambda as members.
    if (Shows(Stock)) {
        safe.SetArNoProd({});
        safe.SetArUseProd({});
    }
    for (auto& word : GetSetting().OrderOptions)
        word &= ~(OptionNoConfirm | OptionNoConfirmOld);
    SetKeepsPassword(false);
}
