/*
 * Builds the trade settings sheet from pages that each edit one part of a CTradePriceSetting
 * shared by the whole sheet. ReloadSettings fills a page's controls from that setting and OnApply
 * writes them back. Pages with a market list show several markets through one set of controls, so
 * they work on a private copy, m_edited: a click changes the copy for the chosen market, and
 * OnApply carries it over. The constructor at the end picks the pages by a bit mask, and their
 * order there is the order of the tabs.
 */
#include "trade/settings/TradeSettingDlg.h"

#include "libs/orders/DealMgr.h"
#include "platform/ctl/combobox.h"
#include "trade/login/MultiAccountLists.h"
#include "trade/settings/NoConfirmRecord.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT TradeSettingCaptionText = 62647;
// The page templates share these control ids, which lets the helpers below serve different pages.
// The radio buttons must be numbered in sequence, because a stored value is the offset from
// FirstRadio.
constexpr int FirstRadio = 1178, LastRadio = 1180, FirstCheck = 1198, MarketBox = 1275;

// One row of a page's market list: the text shown, the deal kind whose values are edited, and the
// bits of which at least one must be supported for the row to appear.
struct TradeSettingMarket {
    UINT textId;
    GX_DEAL kind;
    DWORD support;
};

// The deal kinds that take what is set for this one, unless they come later in a page's list themselves.
std::vector<GX_DEAL> WithFollowers(GX_DEAL kind)
{
    // The kind itself comes first, and WriteBack relies on the list order to let a follower with
    // its own row override what it got here.
    if (kind == GX_DEAL_STOCK)
        return { kind, GX_DEAL_EMERGING };
    if (kind == GX_DEAL_FUTURES)
        return { kind, GX_DEAL_FUTURES2, GX_DEAL_OPTION, GX_DEAL_OPTION2 };
    return { kind };
}

// A page whose settings are each a number, shown by three radio buttons or by a check box.
class CTradeChoiceTab : public CTradeSettingTabBase {
protected:
    using CTradeSettingTabBase::CTradeSettingTabBase;

    void ShowRadio(int value, int last = LastRadio)
    {
        // A stored value without a button falls back to the first one. Value 2 gives 1180 and is
        // checked; value 3 gives 1181, past LastRadio, so 1178 is checked instead.
        CheckRadioButton(FirstRadio, last, value >= 0 && FirstRadio + value <= last ? FirstRadio + value : FirstRadio);
    }
    int ReadRadio(int last = LastRadio) const
    {
        // GetCheckedRadioButton returns 0 when none is checked, which would make the difference
        // negative; max turns that into value 0, the first button.
        return std::max(0, GetCheckedRadioButton(FirstRadio, last) - FirstRadio);
    }
};

// One with a list of markets, each of which has its own values until the page is applied.
class CTradeMarketTab : public CTradeChoiceTab {
protected:
    using CTradeChoiceTab::CTradeChoiceTab;

    // Starts the page afresh: pending edits in m_edited are replaced by the shared setting, so
    // this also serves for a reload after the sheet's reset. Call it before anything that uses
    // GetMarket or Edited.
    void ListMarkets(const std::vector<TradeSettingMarket>& markets, DWORD support)
    {
        m_markets.clear();
        m_edited = Setting();
        SendDlgItemMessage(MarketBox, CB_RESETCONTENT);
        for (auto& market : markets) {
            if (support && !(market.support & support)) // all of them before a login
                continue;
            // The index in m_markets must equal the index in the combo box, since GetMarket maps
            // one to the other. Skipped markets enter neither, and the box must not sort its
            // entries.
            m_markets.push_back(market.kind);
            SendDlgItemMessage(
                MarketBox, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(GetString(market.textId).GetString()));
        }
        // Selecting by message raises no CBN_SELCHANGE, so the controls have to be filled by an
        // explicit ShowMarket.
        SendDlgItemMessage(MarketBox, CB_SETCURSEL, 0);
        ShowMarket();
    }
    GX_DEAL GetMarket()
    {
        auto index = SendDlgItemMessage(MarketBox, CB_GETCURSEL);
        // CB_GETCURSEL gives -1 when nothing is selected, for instance when no market passed the
        // filter; stock is then used in place of an invalid index.
        return index < 0 ? GX_DEAL_STOCK : m_markets[index];
    }
    // Gives access to the copy, so a setter called on the result leaves the shared setting alone
    // until WriteBack.
    CTPSettingType& Edited() { return *m_edited.GetTPSettingType(GetMarket()); }
    // Copies one value, named by its getter and setter, from m_edited to the shared setting for
    // each listed market and its followers. Markets that the filter left out are written only if
    // they follow a listed one.
    void WriteBack(int (CTPSettingType::*get)() const, void (CTPSettingType::*set)(int))
    {
        // List order matters. Futures first writes its value to both futures and both option
        // kinds; a later row for GX_DEAL_OPTION then replaces the value for that kind. Were
        // futures to come last, it would overwrite the others' own choices.
        for (auto market : m_markets) {
            for (auto kind : WithFollowers(market))
                (Setting().GetTPSettingType(kind)->*set)((m_edited.GetTPSettingType(market)->*get)());
        }
    }
    virtual void ShowMarket() = 0;

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        // The values of the market just left need no saving here, because OnClick has already put
        // each change into m_edited.
        if (LOWORD(wParam) == MarketBox && HIWORD(wParam) == CBN_SELCHANGE)
            ShowMarket();
        return CTradeChoiceTab::OnCommand(wParam, lParam);
    }

    std::vector<GX_DEAL> m_markets;
    CTradePriceSetting m_edited;
};

// Edits the RTBSType of each market. GX_DEAL_OPTION2 has no row here, so it takes the value of
// futures whenever futures is listed.
class CTradeSettingTab : public CTradeMarketTab {
public:
    DECLARE_DYNCREATE(CTradeSettingTab)
    CTradeSettingTab()
        : CTradeMarketTab(25165)
    {
    }

    void ReloadSettings() override
    {
        ListMarkets({ { 62663, GX_DEAL_STOCK, GX_SUPPORT_STOCK }, { 62652, GX_DEAL_FUTURES, GX_SUPPORT_FUTURES },
                        { 62653, GX_DEAL_FUTURES2, GX_SUPPORT_FUTURES }, { 62654, GX_DEAL_OPTION, GX_SUPPORT_OPTION },
                        { 62656, GX_DEAL_OVERSEAS, GX_SUPPORT_OVERSEAS } },
            DealMgr()->GetAccountSupportTrade(""));
    }
    BOOL OnApply() override { return WriteBack(&CTPSettingType::GetRTBSType, &CTPSettingType::SetRTBSType), TRUE; }

private:
    void ShowMarket() override { ShowRadio(Edited().GetRTBSType()); }
    // Runs for a click on any button of the page, hence the parameter is ignored and the whole
    // radio group is read again.
    void OnClick(int) override { Edited().SetRTBSType(ReadRadio()); }
};

// Edits two values per market, a price type by radio buttons and a flag by the check box. Unlike
// in CTradeSettingTab, GX_DEAL_OPTION2 has a row, so its own values replace those inherited from
// futures.
class CTradeBarSettingTab : public CTradeMarketTab {
public:
    DECLARE_DYNCREATE(CTradeBarSettingTab)
    CTradeBarSettingTab()
        : CTradeMarketTab(25166)
    {
    }

    void ReloadSettings() override
    {
        ListMarkets({ { 62651, GX_DEAL_STOCK, GX_SUPPORT_STOCK }, { 62652, GX_DEAL_FUTURES, GX_SUPPORT_FUTURES },
                        { 62653, GX_DEAL_FUTURES2, GX_SUPPORT_FUTURES }, { 62654, GX_DEAL_OPTION, GX_SUPPORT_OPTION },
                        { 62655, GX_DEAL_OPTION2, GX_SUPPORT_OPTION2 } },
            DealMgr()->GetConfigObject().supportTrade);
    }
    BOOL OnApply() override
    {
        // Each value needs its own pass, as WriteBack carries a single getter and setter pair.
        WriteBack(&CTPSettingType::GetBarPriceType, &CTPSettingType::SetBarPriceType);
        WriteBack(&CTPSettingType::GetShowBarRTPrice, &CTPSettingType::SetShowBarRTPrice);
        return TRUE;
    }

private:
    void ShowMarket() override
    {
        ShowRadio(Edited().GetBarPriceType());
        CheckDlgButton(FirstCheck, Edited().GetShowBarRTPrice() != 0);
    }
    void OnClick(int) override
    {
        // Both values are stored on each click, whichever control was hit; the one not touched is
        // simply written again unchanged.
        Edited().SetBarPriceType(ReadRadio());
        Edited().SetShowBarRTPrice(IsChecked(FirstCheck));
    }
};

class CTradeToBarSettingTab : public CTradeChoiceTab {
public:
    DECLARE_DYNCREATE(CTradeToBarSettingTab)
    CTradeToBarSettingTab()
        : CTradeChoiceTab(25167)
    {
    }

    void ReloadSettings() override
    {
        ShowRadio(Setting().QuoteToOrderTarget);
        CheckDlgButton(FirstCheck, Setting().QuoteAtMarketPrice != 0);
        // The box is only hidden, not cleared. OnApply still reads its state, so the stored
        // QuoteAtMarketPrice survives an OK while it is invisible.
        GetDlgItem(FirstCheck)->ShowWindow(DealMgr()->IsTradeSimType() ? SW_HIDE : SW_SHOW);
    }
    BOOL OnApply() override
    {
        Setting().QuoteToOrderTarget = ReadRadio();
        Setting().QuoteAtMarketPrice = IsChecked(FirstCheck);
        return TRUE;
    }
};

class CTradeToBarSettingTab2 : public CTradeChoiceTab {
public:
    DECLARE_DYNCREATE(CTradeToBarSettingTab2)
    CTradeToBarSettingTab2()
        : CTradeChoiceTab(25187)
    {
    }

    void ReloadSettings() override { ShowRadio(Setting().OddLotInterface); }
    // The comma operator stores the value first and then yields TRUE, so the result doesn't depend
    // on the value chosen.
    BOOL OnApply() override { return Setting().OddLotInterface = ReadRadio(), TRUE; }
};

class CTradeMyHoldingSettingTab : public CTradeChoiceTab {
public:
    DECLARE_DYNCREATE(CTradeMyHoldingSettingTab)
    CTradeMyHoldingSettingTab()
        : CTradeChoiceTab(25722)
    {
    }

    // This page uses two radio buttons, 1178 and 1179, so the value is 0 or 1. A stored 2 would
    // exceed the last button and shows as 0; ReloadSettings and OnApply must pass the same last
    // id.
    void ReloadSettings() override { ShowRadio(Setting().HoldingQuoteKind, FirstRadio + 1); }
    BOOL OnApply() override { return Setting().HoldingQuoteKind = ReadRadio(FirstRadio + 1), TRUE; }
};

class CTradeCASettingTab : public CTradeChoiceTab {
public:
    DECLARE_DYNCREATE(CTradeCASettingTab)
    CTradeCASettingTab()
        : CTradeChoiceTab(25721)
    {
    }

    void ReloadSettings() override { CheckDlgButton(FirstCheck, Setting().CertCheckAtLogin != 0); }
    BOOL OnApply() override { return Setting().CertCheckAtLogin = IsChecked(FirstCheck), TRUE; }
};

// Four independent check boxes, each tied to one setting. They are read only in OnApply, so no
// click handler or private copy is needed.
class CTradeBarSyncSettingTab : public CTradeChoiceTab {
public:
    DECLARE_DYNCREATE(CTradeBarSyncSettingTab)
    CTradeBarSyncSettingTab()
        : CTradeChoiceTab(25164)
    {
    }

    void ReloadSettings() override
    {
        CheckDlgButton(Symbols, Setting().GetPriceToOrder() != 0);
        CheckDlgButton(Forms, Setting().GetViewSyncAccTrade() != 0);
        CheckDlgButton(Views, Setting().GetViewSyncAccView() != 0);
        CheckDlgButton(Reminder, Setting().RemindsOfSettlement != 0);
    }
    BOOL OnApply() override
    {
        Setting().SetPriceToOrder(IsChecked(Symbols));
        Setting().SetViewSyncAccTrade(IsChecked(Forms));
        Setting().SetViewSyncAccView(IsChecked(Views));
        Setting().RemindsOfSettlement = IsChecked(Reminder);
        return TRUE;
    }

private:
    // Numbered on from FirstCheck: 1198, 1199, 1200 and 1201. Inserting a name in the middle would
    // shift the later ones away from their controls.
    enum Id { Symbols = FirstCheck, Forms, Views, Reminder };
};

// Edits what happens to an order form after an order, and whether orders are confirmed. The option
// word in OrderOptions is kept per market and edited through Word, while the default side and
// KeepsSellFirst are one choice for all the listed markets.
class CTradeAfterSettingTab : public CTradeMarketTab {
public:
    DECLARE_DYNCREATE(CTradeAfterSettingTab)
    CTradeAfterSettingTab()
        : CTradeMarketTab(25168)
    {
    }

    void ReloadSettings() override
    {
        ListMarkets({ { 62658, GX_DEAL_STOCK, GX_SUPPORT_STOCK }, { 62659, GX_DEAL_FUTURES, GX_SUPPORT_FUTURES },
                        { 62656, GX_DEAL_OVERSEAS, GX_SUPPORT_OVERSEAS } },
            DealMgr()->GetAccountSupportTrade(""));
        for (auto& word : m_edited.OrderOptions) {
            // Either bit of 0x801 marks a word in the older form. It is rewritten as
            // OptionClearAll, plus OptionNoConfirm if either no-confirm bit was set; its other
            // bits are dropped. Only the copy changes until the page is applied.
            if (word & ClearsAllOfOld)
                word = OptionClearAll | (word & (OptionNoConfirm | OptionNoConfirmOld) ? OptionNoConfirm : 0);
        }
        // ListMarkets has already shown the first market, but from the word as it was before the
        // conversion above.
        ShowMarket();
        SetDlgItemText(Client, DescribeClient());
        // The side and KeepsSellFirst are taken from the first listed market and stand for all of
        // them. Any side other than sell or none shows as the first button, buy.
        int side = Edited().GetDefBuySell();
        ShowRadio(side == GX_BS_SELL ? 1 : side == GX_BS_NONE ? 2 : 0);
        CheckDlgButton(KeepsSellFirst, Edited().GetSaveOT16() != 0);
    }

    BOOL OnApply() override
    {
        auto& words = m_edited.OrderOptions;
        // Options have no row of their own on this page, so they take over the word that was set
        // for futures.
        words[WordOption] = words[WordFutures];
        auto offIn = [](const CTradePriceSetting& setting) {
            // True means that the confirmation is off, the reverse of IsConfirmed.
            return std::tuple(!setting.IsConfirmed(GX_DEAL_STOCK), !setting.IsConfirmed(GX_DEAL_FUTURES),
                !setting.IsConfirmed(GX_DEAL_OVERSEAS));
        };
        auto [stock, futOpt, overseas] = offIn(m_edited);
        // The choice is recorded only if it differs from the shared setting for at least one of
        // the three markets. This comes before the first write to Setting, so a refusal leaves the
        // setting as it was, and FALSE keeps the sheet open.
        if (offIn(m_edited) != offIn(Setting()) && !RecordNoConfirmChoice(FindClient(), stock, futOpt, overseas, this))
            return FALSE;
        Setting().OrderOptions = words;
        // The names must stand in the order of the words in OrderOptions, since the index simply
        // counts along with them.
        for (std::size_t word = 0; auto* name : { "STOCK", "FUTURE", "OPTION", "HK" })
            WriteProgramLog(LogInformation, "CTradeAfterSettingTab %s=%d", name, words[word++]);

        // The inverse of the mapping in ReloadSettings: button 0 is buy, 1 sell and 2 none. Change
        // both together.
        constexpr GX_BS sides[] = { GX_BS_BUY, GX_BS_SELL, GX_BS_NONE };
        for (auto market : m_markets) {
            // The side goes into the copy first, so that WriteBack below can pass it on to the
            // followers as well. SetSaveOT16 writes straight to the shared setting, for the listed
            // markets alone.
            m_edited.GetTPSettingType(market)->SetDefBuySell(sides[ReadRadio()]);
            Setting().GetTPSettingType(market)->SetSaveOT16(IsChecked(KeepsSellFirst));
        }
        WriteBack(&CTPSettingType::GetDefBuySell, &CTPSettingType::SetDefBuySell);
        return TRUE;
    }

private:
    // The check boxes run from 1198 for ClearsSide to 1203 for KeepsSellFirst; NoConfirm lies at
    // 1200, between the parts, so the parts are not one unbroken range.
    enum Id {
        Warning = 652,
        Client,
        ClearsSide = FirstCheck,
        ClearsQty,
        NoConfirm,
        ClearsPrice,
        ClearsAll,
        KeepsSellFirst
    };
    static constexpr int ClearsAllOfOld = 0x801;
    // The boxes that each clear one part of the form. ClearsAll and NoConfirm are left out because
    // they are combined with these separately.
    static inline const std::vector<FlagBox> Parts { { ClearsSide, OptionClearSide }, { ClearsQty, OptionClearQty },
        { ClearsPrice, OptionClearPrice } };

    // Where several are signed in, nobody shall switch off another's confirmation.
    CString DescribeClient() const
    {
        auto& accounts = DealMgr()->GetLogins().GetAccounts();
        auto isHis = [client = FindClient()](auto& account) { return client == account.uid; };
        auto his = std::ranges::find_if(accounts, isHis);
        // The text is empty if the client isn't among the accounts or if each account is his. It
        // names him only where somebody else is signed in too.
        return his == accounts.end() || std::ranges::all_of(accounts, isHis)
            ? CString()
            : CString(FormatText("(%s %s)", GetHolderName(*his), his->dispUid));
    }

    // Returns a reference into m_edited, so that OnClick can assign through it. Any market besides
    // stock and futures counts as overseas, which fits the three rows listed by this page.
    int& Word()
    {
        auto market = GetMarket();
        return m_edited.OrderOptions[market == GX_DEAL_STOCK ? WordStock
                : market == GX_DEAL_FUTURES                  ? WordFutures
                                                             : WordOverseas];
    }

    void ShowMarket() override
    {
        constexpr UINT LotsText = 52620, SharesText = 52621;
        // Compared with the full mask, so that a word holding just some of its bits is not taken
        // for clearing everything.
        bool clearsAll = (Word() & OptionClearAll) == OptionClearAll;
        // Clearing everything and clearing parts exclude each other on the screen: with ClearsAll
        // on, the parts are shown unchecked.
        ShowFlags(Parts, clearsAll ? 0 : Word());
        CheckDlgButton(ClearsAll, clearsAll);
        CheckDlgButton(NoConfirm, (Word() & OptionNoConfirm) != 0);
        SetDlgItemText(ClearsQty, GetString(GetMarket() == GX_DEAL_OVERSEAS ? SharesText : LotsText));
    }

    void OnClick(int id) override
    {
        // Choosing a part ends ClearsAll. If ClearsAll is on and ClearsSide is ticked, ClearsAll
        // goes off first and the word becomes OptionClearSide, plus OptionNoConfirm if that is
        // checked. Without this step the new tick would be ignored and wiped by ShowMarket.
        if (std::ranges::count(Parts, id, &FlagBox::id))
            CheckDlgButton(ClearsAll, FALSE);
        // The word is rebuilt entirely from the boxes, so bits without a box don't outlive a
        // click.
        Word()
            = (IsChecked(ClearsAll) ? OptionClearAll : ReadFlags(Parts)) | (IsChecked(NoConfirm) ? OptionNoConfirm : 0);
        ShowMarket();
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // The base class goes first, since it prepares the device context and returns the
        // background brush; a text colour set before it could be overwritten.
        auto result = CTradeMarketTab::WindowProc(message, wParam, lParam);
        if (message == WM_CTLCOLORSTATIC && ::GetDlgCtrlID(reinterpret_cast<HWND>(lParam)) == Warning)
            CDC::FromHandle(reinterpret_cast<HDC>(wParam))->SetTextColor(RGB(208, 0, 0));
        return result;
    }
};

// Edits the default quantities per market and the sizes at which large orders are split. As the
// user types numbers here, it overrides Check, which the sheet calls before it applies the pages.
class CTradeAftDefSettingTab : public CTradeSettingTabBase {
public:
    DECLARE_DYNCREATE(CTradeAftDefSettingTab)
    CTradeAftDefSettingTab()
        : CTradeSettingTabBase(25162)
    {
    }

    void ReloadSettings() override
    {
        auto& setting = Setting();
        for (auto& field : Fields) {
            auto& kind = *setting.GetTPSettingType(field.kind);
            int stored = field.id == OddShares ? kind.GetDefShares() : kind.GetDefPieces();
            // A stored number outside 1 to the field's limit is shown as 1. For futures, 100 is
            // shown as it is, while 0 or 101 becomes 1.
            SetDlgItemInt(field.id, stored >= 1 && stored <= field.most ? static_cast<UINT>(stored) : 1);
        }
        // Zero means that no size was set, and a proposal is shown in its place: 99 lots here, 999
        // shares below.
        SetDlgItemInt(SplitLots, static_cast<UINT>(setting.GetSplitVol() ? setting.GetSplitVol() : 99));
        SetDlgItemInt(SplitShares, static_cast<UINT>(setting.GetSplitOddVol() ? setting.GetSplitOddVol() : MostShares));
        CheckDlgButton(Splits, setting.GetSplit() != 0);
        CheckDlgButton(SplitsOdd, setting.GetSplitOdd() != 0);
    }

    bool Check() override
    {
        for (auto& field : Fields) {
            // An empty field passes, but a typed number must lie between 1 and the limit. The
            // first bad field ends the check, and Refuse brings the user to it.
            if (!GetText(field.id).IsEmpty() && !IsWithin(field.id, field.most))
                return Refuse(field.complaint, field.id);
        }
        // Splitting that is on without a number would send orders whole that the user believes split.
        if ((!GetText(SplitLots).IsEmpty() || IsChecked(Splits)) && !IsWithin(SplitLots, MostLots))
            return Refuse(63825, SplitLots);
        if (IsChecked(SplitsOdd) && !IsWithin(SplitShares, MostShares))
            return Refuse(63826, SplitShares);
        return true;
    }

    BOOL OnApply() override
    {
        auto& setting = Setting();
        for (auto& field : Fields) {
            // Stock has two fields for the same deal kind, one in lots and one in odd shares; the
            // control id decides which setter gets the number.
            auto set = field.id == OddShares ? &CTPSettingType::SetDefShares : &CTPSettingType::SetDefPieces;
            // The kind with two legs gets the same number as its plain kind, so 5 for futures is
            // also stored for GX_DEAL_FUTURES2. Where both names are equal, the same value is
            // merely stored twice.
            for (auto kind : { field.kind, field.twoLegs })
                (setting.GetTPSettingType(kind)->*set)(GetWhole(field.id));
        }
        setting.SetSplit(IsChecked(Splits));
        setting.SetSplitOdd(IsChecked(SplitsOdd));
        setting.SetSplitVol(GetWhole(SplitLots));
        setting.SetSplitOddVol(GetWhole(SplitShares));
        return TRUE;
    }

private:
    enum Id { OddShares = 1123, SplitLots = 1126, SplitShares, Splits = FirstCheck, SplitsOdd };
    static constexpr int MostLots = 499, MostShares = 999;
    struct Field {
        int id;
        GX_DEAL kind, twoLegs;
        int most;
        UINT complaint;
    };
    // ReloadSettings, Check and OnApply all run over this table, so a new quantity field needs
    // just a row here and a control. The futures row, for example, accepts 1 to 100 in control
    // 1122 and complains with text 63822.
    static constexpr Field Fields[] = { { 1121, GX_DEAL_STOCK, GX_DEAL_STOCK, MostLots, 63820 },
        { OddShares, GX_DEAL_STOCK, GX_DEAL_STOCK, MostShares, 63821 },
        { 1122, GX_DEAL_FUTURES, GX_DEAL_FUTURES2, 100, 63822 }, { 1124, GX_DEAL_OPTION, GX_DEAL_OPTION2, 200, 63823 },
        { 1125, GX_DEAL_OVERSEAS, GX_DEAL_OVERSEAS, 1'000'000, 63824 } };

    bool IsWithin(int id, int most) const { return GetWhole(id) >= 1 && GetWhole(id) <= most; }
};

// The base named here is CTradeSettingTabBase, although other classes lie between, because those
// declare no runtime class of their own.
IMPLEMENT_DYNCREATE(CTradeSettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeBarSettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeToBarSettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeToBarSettingTab2, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeMyHoldingSettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeCASettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeBarSyncSettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeAfterSettingTab, CTradeSettingTabBase)
IMPLEMENT_DYNCREATE(CTradeAftDefSettingTab, CTradeSettingTabBase)

}

IMPLEMENT_DYNAMIC(CTradeSettingDlg, CTradeSheet)

CTradeSettingDlg::CTradeSettingDlg(CWnd* parent, int pages, UINT firstPage, CTradePriceSetting& setting)
    : CTradeSheet(TradeSettingCaptionText, parent, firstPage, setting)
{
    // Adds a page if its bit is in the mask; with mask 0, the flags below 0x80 qualify, from Sides
    // to HoldingQuotes. A page that isn't wanted is destroyed on return. Pages with key 0 get no
    // keyboard shortcut.
    auto add = [&](int flag, std::unique_ptr<CTradeSettingTabBase> page, char key = 0) {
        if (pages ? pages & flag : flag < OddLotTarget)
            Add(std::move(page), key);
    };
    add(Sides, std::make_unique<CTradeSettingTab>(), 'K');
    add(OrderBar, std::make_unique<CTradeBarSettingTab>(), 'E');
    add(Target, std::make_unique<CTradeToBarSettingTab>(), 'Q');
    add(Personal, std::make_unique<CTradeAfterSettingTab>(), 'S');
    add(Defaults, std::make_unique<CTradeAftDefSettingTab>(), 'D');
    add(Sync, std::make_unique<CTradeBarSyncSettingTab>(), 'C');
    add(HoldingQuotes, std::make_unique<CTradeMyHoldingSettingTab>());
    add(OddLotTarget, std::make_unique<CTradeToBarSettingTab2>());
    add(Certificate, std::make_unique<CTradeCASettingTab>());
}
