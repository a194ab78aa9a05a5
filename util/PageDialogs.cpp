#include "util/PageDialogs.h"

#include "libs/controls/ListTools.h"
#include "libs/text/Texts.h"
#include "util/Services.h"
#include "util/SysParam.h"

// ---- What a page prescribes ---------------------------------------------------------------------------------------

CPageSetDlg::CPageSetDlg(CWnd* parent, int mode)
    : CDialog(222, parent)
{
    constexpr int TickPane = 1, KChart = 10;
    m_boxes = { { 1198, &CPageSetDlg::UseUserFont, true }, { 1199, &CPageSetDlg::UseUserSymbol, true },
        { 1200, &CPageSetDlg::UseUserList, true }, { 1201, &CPageSetDlg::UserSubMode, mode == TickPane },
        { 1202, &CPageSetDlg::UserDualSymbol, mode == KChart },
        { 1203, &CPageSetDlg::SyncTradeBar, mode == TickPane || mode == KChart } };
}

BOOL CPageSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (auto& box : m_boxes) {
        CheckDlgButton(box.id, box.isOffered && this->*box.flag);
        GetDlgItem(box.id)->EnableWindow(box.isOffered);
    }
    return TRUE;
}

void CPageSetDlg::OnOK()
{
    for (auto& box : m_boxes) {
        if (box.isOffered)
            this->*box.flag = IsDlgButtonChecked(box.id) != 0;
    }
    CDialog::OnOK();
}

// ---- Order --------------------------------------------------------------------------------------------------------

namespace {

constexpr UINT OrderTemplate = 217;
constexpr int ItemList = 1225;
constexpr int UpButton = 1101;
constexpr int DownButton = 1102;
constexpr int RenameButton = 1103;

}

BEGIN_MESSAGE_MAP(CChangeColOrderDlg, CDialog)
ON_BN_CLICKED(UpButton, OnUp)
ON_BN_CLICKED(DownButton, OnDown)
ON_BN_CLICKED(RenameButton, OnRename)
ON_CONTROL(LBN_SELCHANGE, ItemList, OnSelected)
ON_CONTROL(LBN_DBLCLK, ItemList, OnRename)
END_MESSAGE_MAP()

CChangeColOrderDlg::CChangeColOrderDlg(CStringArray& titles, CUIntArray& order, CWnd* parent)
    : CDialog(OrderTemplate, parent)
    , m_titles(titles)
    , m_order(order)
{
    for (int i = 0; i < titles.GetSize(); ++i)
        m_items.push_back({ titles[i], i < order.GetSize() ? order[i] : static_cast<UINT>(i) });
}

BOOL CChangeColOrderDlg::OnInitDialog()
{
    constexpr UINT ActionStrip = 55;
    constexpr int UpPicture = 3, DownPicture = 4;
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(ItemList, this);
    m_up.SubclassDlgItem(UpButton, this);
    m_up.SetBitmap(ActionStrip, 16, 16, UpPicture);
    m_down.SubclassDlgItem(DownButton, this);
    m_down.SetBitmap(ActionStrip, 16, 16, DownPicture);
    GetDlgItem(RenameButton)->ShowWindow(CanRename() ? SW_SHOW : SW_HIDE);
    Show(m_current);
    return TRUE;
}

void CChangeColOrderDlg::Show(int selected)
{
    m_list.ResetContent();
    for (auto& item : m_items)
        m_list.AddString(item.title);
    m_list.SetCurSel(selected);
    OnSelected();
}

void CChangeColOrderDlg::OnSelected()
{
    int selected = m_list.GetCurSel();
    m_up.EnableWindow(selected > 0);
    m_down.EnableWindow(selected >= 0 && selected + 1 < std::ssize(m_items));
    GetDlgItem(RenameButton)->EnableWindow(selected >= 0);
}

void CChangeColOrderDlg::Move(int by)
{
    int from = m_list.GetCurSel(), to = from + by;
    if (from < 0 || to < 0 || to >= std::ssize(m_items))
        return;
    std::swap(m_items[from], m_items[to]);
    Show(to);
    m_list.SetFocus(); // the button may have been disabled
}

void CChangeColOrderDlg::OnRename()
{
    int selected = m_list.GetCurSel();
    if (selected < 0 || !CanRename())
        return;
    constexpr DialogText NoName { texts::NameMissing, "名稱不可以為空白" };
    CString caption;
    GetDlgItemText(RenameButton, caption);
    auto& item = m_items[selected];
    auto name = AskForName(
        this, caption, item.title, [&](const CString& typed) { return typed.IsEmpty() ? CString(NoName) : CString(); });
    if (!name)
        return;
    item.title = *name;
    Show(selected);
}

void CChangeColOrderDlg::OnOK()
{
    m_titles.RemoveAll();
    m_order.RemoveAll();
    for (auto& item : m_items) {
        m_titles.Add(item.title);
        m_order.Add(item.place);
    }
    CDialog::OnOK();
}

// ---- Taking turns -------------------------------------------------------------------------------------------------

namespace {

constexpr UINT RotateTemplate = 531;
constexpr int RotateBox = 1198;
constexpr int SecondsEdit = 1121;
constexpr int SecondsArrows = 1245;

}

BEGIN_MESSAGE_MAP(CSetMultiPageRotateDlg, CDialog)
ON_BN_CLICKED(RotateBox, OnRotate)
END_MESSAGE_MAP()

CSetMultiPageRotateDlg::CSetMultiPageRotateDlg(CWnd* parent, bool rotates, int seconds)
    : CDialog(RotateTemplate, parent)
    , m_rotates(rotates)
    , m_seconds(std::clamp(seconds, ShortestSeconds, LongestSeconds))
{
}

BOOL CSetMultiPageRotateDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    OnRotate();
    return TRUE;
}

void CSetMultiPageRotateDlg::DoDataExchange(CDataExchange* exchange)
{
    CDialog::DoDataExchange(exchange);
    DDX_Check(exchange, RotateBox, m_rotates);
    // A number that isn't used never keeps the dialog open.
    if (exchange->m_bSaveAndValidate && !m_rotates)
        return;
    DDX_SpinBox(exchange, SecondsEdit, m_box, ShortestSeconds, LongestSeconds, 0, m_seconds);
    DDV_MinMaxSpinBox(exchange, SecondsEdit, m_box, ShortestSeconds, LongestSeconds, 0);
}

void CSetMultiPageRotateDlg::OnRotate()
{
    for (int id : { SecondsEdit, SecondsArrows })
        GetDlgItem(id)->EnableWindow(IsDlgButtonChecked(RotateBox) != 0);
}
