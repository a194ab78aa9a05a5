#include "libs/controls/RowsEditDlg.h"

namespace {

constexpr DialogText UpTip { 61537, "上移" };
constexpr DialogText DownTip { 61538, "下移" };
constexpr DialogText DeleteTip { 61539, "刪除" };

}

BEGIN_MESSAGE_MAP(CRowsEditDlg, CXTResizeDialog)
ON_BN_CLICKED(UpButton, OnUp)
ON_BN_CLICKED(DownButton, OnDown)
ON_BN_CLICKED(DeleteButton, OnDelete)
ON_NOTIFY(LVN_KEYDOWN, RowList, OnRowKey)
ON_WM_SIZE()
END_MESSAGE_MAP()

BOOL CRowsEditDlg::OnInitDialog()
{
    SetResize(SourceList, { 0, 0 }, { 0.5, 1 });
    for (int id : { AddButton, SecondAddButton })
        SetResize(id, { 0.5, 0.5 }, { 0.5, 0.5 });
    SetResize(RowList, { 0.5, 0 }, { 1, 1 });
    for (int id : { UpButton, DownButton, DeleteButton })
        SetResize(id, { 1, 0.5 }, { 1, 0.5 });
    SetResize(static_cast<int>(IDOK), { 1, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDCANCEL), { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();

    constexpr UINT ActionStrip = 55;
    constexpr int Side = 16;
    m_tips.Create(this, 0);
    struct {
        CQOIconButton& button;
        int id;
        int picture;
        DialogText tip;
    } buttons[] = { { m_up, UpButton, 3, UpTip }, { m_down, DownButton, 4, DownTip },
        { m_delete, DeleteButton, 7, DeleteTip } };
    for (auto& each : buttons) {
        each.button.SubclassDlgItem(static_cast<UINT>(each.id), this);
        each.button.SetBitmap(ActionStrip, Side, Side, each.picture);
        m_tips.AddWindowTool(&each.button, CString(each.tip));
    }
    m_list.SubclassDlgItem(RowList, this);
    return TRUE;
}

void CRowsEditDlg::MoveSelected(int by)
{
    int row = GetSelectedRow(m_list), other = row + by;
    if (row < 0 || other < 0 || other >= GetRowCount())
        return;
    SwapRows(row, other);
    ShowRows(other);
}

void CRowsEditDlg::OnDelete()
{
    auto rows = GetSelectedRows(m_list);
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        RemoveRow(*row);
    if (!rows.empty())
        ShowRows(rows.front());
}

void CRowsEditDlg::OnRowKey(NMHDR* header, LRESULT*)
{
    auto& key = *reinterpret_cast<NMLVKEYDOWN*>(header);
    if (key.wVKey == VK_DELETE && !(key.flags & KF_REPEAT)) // a held one would remove all
        OnDelete();
}

void CRowsEditDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    if (m_list.GetSafeHwnd())
        FillLastColumn(m_list);
}
