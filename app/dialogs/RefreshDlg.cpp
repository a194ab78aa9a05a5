#include "app/dialogs/RefreshDlg.h"

#include "app/SystemRefresh.h"
#include "libs/controls/GifAnimation.h"
#include "libs/program/Common.h"
#include "libs/quotes/RwProxy.h"
#include "util/DialogParts.h"

IMPLEMENT_DYNAMIC(CRefreshDlg, CDialog)

namespace {

constexpr UINT PageTemplate = 382;
constexpr UINT RefreshChoiceTemplate = 383;
constexpr UINT WaitingTemplate = 384;
constexpr UINT WaitingPicture = 1000;

enum : int {
    PicturePlace = 1151,
    PictureItem = 6549,
    Tabs = 6639,
    SelectAllButton = 6674,
    ItemList = 6675,
    RefreshButton = 6677,
    LeaveButton = 6678,
    AbortButton = 6679,
    StateLabel = 6680,
    ResultEdit = 6681,
};

constexpr UINT PageTitles[] = { 37122, 37123, 37124 };
constexpr UINT DoneText = 37125;
constexpr UINT NothingChosenText = 37126;

std::vector<int> ListSymbolItems()
{
    std::vector<int> items;
    for (auto& exchange : RwGetExch())
        items.push_back(RefreshSymbols | exchange.id);
    return items;
}

// Runs the refresh, then lists what was done.
class CRefreshingDlg : public CDialog {
public:
    CRefreshingDlg(std::vector<int> items, CWnd* parent)
        : CDialog(WaitingTemplate, parent)
        , m_job(std::make_shared<CChosenRefresher>(std::move(items)))
    {
    }

    BOOL OnInitDialog() override
    {
        CDialog::OnInitDialog();
        m_picture.Create(WS_CHILD | WS_VISIBLE, TakeControlPlace(*this, PicturePlace), this, PictureItem);
        m_picture.SetBkColor(GetSysColor(COLOR_BTNFACE));
        m_picture.LoadGIF(WaitingPicture);
        GetDlgItem(LeaveButton)->EnableWindow(FALSE);
        m_refresher.Start(this, m_job);
        return TRUE;
    }

    void OnCancel() override
    {
        m_refresher.Stop();
        CDialog::OnCancel();
    }

private:
    LRESULT OnRefresher(WPARAM, LPARAM)
    {
        m_picture.DropFrames();
        SetDlgItemText(StateLabel, GetString(DoneText));
        SetDlgItemText(ResultEdit, m_job->BuildResultText());
        GetDlgItem(LeaveButton)->EnableWindow();
        GotoDlgCtrl(GetDlgItem(LeaveButton));
        GetDlgItem(AbortButton)->EnableWindow(FALSE);
        return 1;
    }

    std::shared_ptr<CChosenRefresher> m_job;
    CRefresher m_refresher;
    CGifAnimation m_picture;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CRefreshingDlg, CDialog)
ON_BN_CLICKED(LeaveButton, OnOK)
ON_BN_CLICKED(AbortButton, OnCancel)
ON_MESSAGE(WM_REFRESHER, OnRefresher)
END_MESSAGE_MAP()

}

BEGIN_MESSAGE_MAP(CRefreshSymbolDlg, CXTResizeDialog)
ON_BN_CLICKED(SelectAllButton, OnSelectAll)
END_MESSAGE_MAP()

CRefreshSymbolDlg::CRefreshSymbolDlg(std::vector<int> items)
    : CXTResizeDialog(PageTemplate)
    , m_items(std::move(items))
{
}

BOOL CRefreshSymbolDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    m_list.SubclassDlgItem(ItemList, this);
    SetResize(ItemList, { 0, 0 }, { 1, 1 });
    SetResize(SelectAllButton, { 1, 1 }, { 1, 1 });
    for (int item : m_items)
        m_list.AddString(GetRefreshItemName(item));
    OnSelectAll();
    return FALSE;
}

void CRefreshSymbolDlg::OnSelectAll()
{
    for (int i = 0; i < m_list.GetCount(); ++i)
        m_list.SetCheck(i, TRUE);
}

std::vector<int> CRefreshSymbolDlg::CollectSelection() const
{
    std::vector<int> chosen;
    for (int i = 0; i < m_list.GetCount(); ++i) {
        if (m_list.GetCheck(i))
            chosen.push_back(m_items[i]);
    }
    return chosen;
}

BEGIN_MESSAGE_MAP(CRefreshDlg, CDialog)
ON_BN_CLICKED(RefreshButton, OnRefresh)
END_MESSAGE_MAP()

CRefreshDlg::CRefreshDlg(CWnd* parent)
    : CDialog(RefreshChoiceTemplate, parent)
    , m_pages { CRefreshSymbolDlg({ RefreshNewsCategories, RefreshExchanges, RefreshConfiguration }),
        CRefreshSymbolDlg(ListSymbolItems()), CRefreshSymbolDlg(std::vector<int> { RefreshClassification }) }
{
}

BOOL CRefreshDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(Tabs, this);
    for (std::size_t i = 0; i < std::size(m_pages); ++i) {
        if (!m_tabs.AddPage(m_pages[i], PageTitles[i]))
            EndDialog(IDCANCEL);
    }
    m_tabs.SelectPage(0);
    return TRUE;
}

void CRefreshDlg::OnRefresh()
{
    auto items = m_pages[m_tabs.GetCurSel()].CollectSelection();
    if (items.empty()) {
        qoShowMessage(this, NothingChosenText, MB_OK | MB_ICONWARNING);
        return;
    }
    CRefreshingDlg waiting(std::move(items), this);
    qoDoModal(&waiting);
}
