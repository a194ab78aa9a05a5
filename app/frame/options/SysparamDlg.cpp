/*
 * Lets the user edit the system parameters on four pages of a property sheet. The sheet holds a
 * copy of the parameters, and its pages write into that copy through a shared reference, so the
 * caller's object stays as it is until the caller fetches the result. Each page moves its values
 * in DoDataExchange, which serves both directions: into the controls when the page opens, and back
 * when it is left or confirmed. Pages with lists fill them before the base OnInitDialog, which
 * triggers the first load.
 */
#include "app/frame/options/SysparamDlg.h"

#include "libs/controls/SpinBox.h"
#include "libs/program/Common.h"
#include "libs/quotes/RwProxy.h"
#include "libs/text/Texts.h"
#include "pages/dialogs/FileTree.h"
#include "pages/dialogs/Texts.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/listbox.h"
#include "shell/AppValues.h"
#include "util/FontMgr2.h"
#include "util/FontSize.h"
#include "util/Services.h"

namespace {

constexpr UINT TitleText = 60090;

void DDX_Flag(CDataExchange* exchange, int id, bool& flag)
{
    int value = flag;
    DDX_Check(exchange, id, value);
    flag = value != 0;
}

// A value that no button stands for stays as it is.
void DDX_Choice(CDataExchange* exchange, int firstId, int& value)
{
    // The choice goes through a copy, since DDX_Radio gives -1 when no button is marked. With 7
    // stored for a group of three, loading marks none, saving yields -1, and the 7 survives.
    int chosen = value;
    DDX_Radio(exchange, firstId, chosen);
    if (chosen >= 0)
        value = chosen;
}

// Offers the texts for the values; one that isn't among them is offered as it is.
class CTextChoice : public CComboBox {
public:
    void Add(const CString& text, const CString& value)
    {
        // The box must not sort its entries: texts and values are matched by position, so both
        // have to land at the same index.
        AddString(text);
        m_values.push_back(value);
    }
    void Exchange(CDataExchange* exchange, CString& value)
    {
        if (exchange->m_bSaveAndValidate) {
            // Loading has selected an entry before this runs; without a selection the index would
            // be -1, and at would throw.
            value = m_values.at(GetCurSel());
            return;
        }
        // This keeps a font that is no longer installed, for example: it is added under its own
        // name, where otherwise nothing would be selected.
        if (std::ranges::find(m_values, value) == m_values.end())
            Add(value, value);
        SetCurSel(static_cast<int>(std::ranges::find(m_values, value) - m_values.begin()));
    }

private:
    std::vector<CString> m_values;
};

class CParameterPage : public CPropertyPage {
public:
    CParameterPage(UINT templateId, CSysParam& parameters)
        : CPropertyPage(templateId)
        , m_parameters(parameters)
    {
    }

protected:
    CSysParam& m_parameters;
};

class CGeneralPage : public CParameterPage {
public:
    explicit CGeneralPage(CSysParam& parameters)
        : CParameterPage(TemplateId, parameters)
    {
    }

private:
    static constexpr UINT TemplateId = 571;
    enum { Keyboard = 1181, Unhandled = 1183 };
    enum { AutoSave = 1198, ShowTab, RememberSymbols, LastDisplay, ByAccount };

    void DoDataExchange(CDataExchange* exchange) override
    {
        DDX_Flag(exchange, AutoSave, m_parameters.AutoSavePage);
        DDX_Flag(exchange, ShowTab, m_parameters.SingleBigTab);
        DDX_Flag(exchange, RememberSymbols, m_parameters.RemRecentSymbol);
        DDX_Flag(exchange, LastDisplay, m_parameters.LastTVMode);
        DDX_Flag(exchange, ByAccount, m_parameters.SaveSettingByAcc);
        DDX_Choice(exchange, Keyboard, m_parameters.KeyBoardType);
        DDX_Choice(exchange, Unhandled, m_parameters.UnhandledSymbol);
    }
};

class CDisplayPage : public CParameterPage {
public:
    explicit CDisplayPage(CSysParam& parameters)
        : CParameterPage(TemplateId, parameters)
    {
    }

private:
    static constexpr UINT TemplateId = 572;
    enum { SortSeconds = 1121, GridLines = 1178, ChangeMark = 1181 };
    enum { TrialQuotes = 1198, CorrectedBars, AutoSort, FixCursor };
    enum { FontSize = 1275, TextFace, DigitFace, TabSize };

    BOOL OnInitDialog() override
    {
        // Subclassing comes first, because a box can't take entries before it is tied to its
        // control. The base call further down then selects the stored values among them.
        m_fontSize.SubclassDlgItem(FontSize, this);
        m_tabSize.SubclassDlgItem(TabSize, this);
        m_textFace.SubclassDlgItem(TextFace, this);
        m_digitFace.SubclassDlgItem(DigitFace, this);
        FillFontSizeCombo(m_fontSize);
        FillFontSizeCombo(m_tabSize);
        for (auto& [shown, face] : Services().GetFontMgr()->GetFaceNames()) {
            m_textFace.Add(shown, face);
            m_digitFace.Add(shown, face);
        }
        CPropertyPage::OnInitDialog();
        // The server sorts again and again for those who may.
        for (int id : std::initializer_list<int> { AutoSort, SortSeconds, FixCursor })
            GetDlgItem(id)->EnableWindow(m_parameters.HasRealTimeSort());
        return TRUE;
    }

    void DoDataExchange(CDataExchange* exchange) override
    {
        constexpr int ShortestSortSeconds = 3, LongestSortSeconds = 600;
        ExchangeSize(exchange, m_fontSize, m_parameters.DefaultFont);
        ExchangeSize(exchange, m_tabSize, m_parameters.TabCtrlFontSize);
        m_textFace.Exchange(exchange, m_parameters.TextFont);
        m_digitFace.Exchange(exchange, m_parameters.DigitFont);
        DDX_Choice(exchange, GridLines, m_parameters.GridLineType);
        DDX_Choice(exchange, ChangeMark, m_parameters.ShowDataUpdateBkClr);
        DDX_Flag(exchange, TrialQuotes, m_parameters.ShowSimQuote);
        DDX_Flag(exchange, CorrectedBars, m_parameters.ShowTSEKData);
        DDX_Flag(exchange, AutoSort, m_parameters.FieldAutoSort);
        DDX_Flag(exchange, FixCursor, m_parameters.FixCursorCommodity);
        auto& seconds = m_parameters.FieldAutoSortSecs;
        DDX_SpinBox(exchange, SortSeconds, m_seconds, ShortestSortSeconds, LongestSortSeconds, 0, seconds);
        // The check has to follow directly on the exchange of its control, since a failed check
        // puts the focus on the control exchanged last. Values from 3 to 600 pass.
        DDV_MinMaxSpinBox(exchange, SortSeconds, m_seconds, ShortestSortSeconds, LongestSortSeconds, 0);
    }

    static void ExchangeSize(CDataExchange* exchange, CComboBox& box, int& size)
    {
        if (exchange->m_bSaveAndValidate)
            size = GetSelectedFontSize(box);
        else
            SelectFontSizeInCombo(box, size);
    }

    CComboBox m_fontSize, m_tabSize;
    CTextChoice m_textFace, m_digitFace;
    CQOSpinBox m_seconds;
};

class CHomePage : public CParameterPage {
public:
    CHomePage(CSysParam& parameters, const HomePageCandidate& current)
        : CParameterPage(TemplateId, parameters)
        , m_current(current)
    {
    }

private:
    static constexpr UINT TemplateId = 573;
    // OnUseCurrent turns the four buttons 1101 to 1104 into indexes 0 to 3, so both home page
    // arrays need an entry for each of them.
    enum { FirstButton = 1101, LastButton = 1104, FirstTitle = 1121, FirstKind = 1178, TrendPage = 1275, ChartPage };
    // The kinds run from 0 to HomeIsOwnPage with a radio button for each, and the groups follow
    // one another without a gap: the second home page starts at 1178 + KindCount.
    static constexpr int KindCount = HomeIsOwnPage + 1;

    BOOL OnInitDialog() override
    {
        m_trendPage.SubclassDlgItem(TrendPage, this);
        m_chartPage.SubclassDlgItem(ChartPage, this);
        for (auto* box : { &m_trendPage, &m_chartPage }) {
            box->Add(GetString(page_text::SystemPages), "");
            for (auto& file : ListUserFiles(UserFolder::Pages().path, PageExtension)) {
                if (!file.isFolder)
                    box->Add(file.title, AppValues().MakeUrlPortable(file.path));
            }
        }
        return CPropertyPage::OnInitDialog();
    }

    void DoDataExchange(CDataExchange* exchange) override
    {
        for (std::size_t i = 0; i < m_parameters.HomePageType.size(); ++i) {
            DDX_Choice(exchange, FirstKind + KindCount * static_cast<int>(i), m_parameters.HomePageType[i]);
            // The stored text is title, @ and address, and only the part before the first @ is
            // shown. This runs on saving too, where it leaves the parameters unchanged.
            SetDlgItemText(FirstTitle + static_cast<int>(i), m_parameters.HomePageUrl[i].SpanExcluding("@"));
        }
        m_trendPage.Exchange(exchange, m_parameters.CustomPage0);
        m_chartPage.Exchange(exchange, m_parameters.CustomPage1);
    }

    void OnUseCurrent(UINT id)
    {
        if (m_current.refusalId) {
            qoShowMessage(this, m_current.refusalId, MB_ICONEXCLAMATION);
            return;
        }
        // Takes over what the user has changed on the page so far, because the reload below sets
        // every control from the parameters again.
        UpdateData(TRUE);
        m_parameters.HomePageType[id - FirstButton] = HomeIsOwnPage;
        m_parameters.HomePageUrl[id - FirstButton] = m_current.text;
        UpdateData(FALSE);
    }

    HomePageCandidate m_current;
    CTextChoice m_trendPage, m_chartPage;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CHomePage, CPropertyPage)
ON_COMMAND_RANGE(FirstButton, LastButton, OnUseCurrent)
END_MESSAGE_MAP()

class CExchangePage : public CParameterPage {
public:
    explicit CExchangePage(CSysParam& parameters)
        : CParameterPage(TemplateId, parameters)
    {
    }

private:
    static constexpr UINT TemplateId = 574;
    enum { UseOwn = 1198, ExchangeList = 1225 };

    BOOL OnInitDialog() override
    {
        m_list.SubclassDlgItem(ExchangeList, this);
        auto& chosen = m_parameters.UserDefExch;
        for (auto& exchange : RwGetExch()) {
            // The row is the one AddString returns, since a sorted list may insert anywhere. The
            // id travels with the row as item data, so saving doesn't depend on the order.
            int row = m_list.AddString(exchange.name);
            m_list.SetItemData(row, static_cast<DWORD_PTR>(exchange.id));
            m_list.SetCheck(row, std::ranges::find(chosen, static_cast<UINT>(exchange.id)) != chosen.end());
        }
        CPropertyPage::OnInitDialog();
        // Must follow the base call, which sets the check box that OnUseOwn reads.
        OnUseOwn();
        return TRUE;
    }

    void DoDataExchange(CDataExchange* exchange) override
    {
        DDX_Check(exchange, UseOwn, m_parameters.UserDefExchMode);
        if (!exchange->m_bSaveAndValidate)
            return;
        // The choice is rebuilt from the ticks even while the user's own list is switched off, so
        // the ticks are kept for later.
        m_parameters.UserDefExch.RemoveAll();
        for (int row = 0; row < m_list.GetCount(); ++row) {
            if (m_list.GetCheck(row))
                m_parameters.UserDefExch.Add(static_cast<UINT>(m_list.GetItemData(row)));
        }
        // Fail throws, and UpdateData then returns FALSE, so the user can't leave the page until
        // an exchange is ticked or the check box is cleared.
        if (m_parameters.UserDefExchMode && m_parameters.UserDefExch.IsEmpty()) {
            qoShowMessage(this, texts::NoExchangeTicked, MB_ICONEXCLAMATION);
            exchange->Fail();
        }
    }

    void OnUseOwn() { m_list.EnableWindow(IsDlgButtonChecked(UseOwn) != 0); }

    CCheckListBox m_list;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CExchangePage, CPropertyPage)
ON_BN_CLICKED(UseOwn, OnUseOwn)
END_MESSAGE_MAP()

}

CString MakeHomePageText(CString title, const CString& address)
{
    // The first @ must be the separator, or CHomePage would cut the title short: title "A@B" with
    // address "x" becomes "AB@x".
    title.Remove('@');
    title.Remove('$');
    return title + "@" + address;
}

CSysparamDlg::CSysparamDlg(CWnd* parent, const CSysParam& parameters, const HomePageCandidate& current)
    : CPropertySheet(TitleText, parent)
    , m_parameters(parameters)
{
    // Without an Apply button, the caller gets the changes only when the sheet is closed with OK.
    m_psh.dwFlags |= PSH_NOAPPLYNOW;
    m_ownPages.push_back(std::make_unique<CGeneralPage>(m_parameters));
    m_ownPages.push_back(std::make_unique<CDisplayPage>(m_parameters));
    m_ownPages.push_back(std::make_unique<CHomePage>(m_parameters, current));
    m_ownPages.push_back(std::make_unique<CExchangePage>(m_parameters));
    // AddPage keeps just the pointer, so m_ownPages must hold the pages for as long as the sheet
    // is in use.
    for (auto& page : m_ownPages)
        AddPage(page.get());
}
