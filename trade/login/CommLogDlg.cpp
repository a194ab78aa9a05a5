#include "trade/login/CommLogDlg.h"

#include "libs/text/Texts.h"
#include "util/DialogParts.h"

IMPLEMENT_DYNAMIC(CCommLogDlg, CXTResizeDialog)

namespace {

constexpr UINT TemplateId = 239;
constexpr int ReportId = 6966;

enum : UINT {
    QuotesText = 37172,
    NoItemsText = 37473,
    TimeTitle = 38988,
    KindTitle = 38989,
    EventTitle = 38990,
};

enum Column { TimeColumn, KindColumn, EventColumn };

CString GetKindName(DWORD kind)
{
    return GetString(kind == QuoteLog ? QuotesText : texts::Reports);
}

class CCommLogRecord : public CXTPReportRecord {
public:
    explicit CCommLogRecord(const CommLogItem& item)
    {
        AddItem(new CXTPReportRecordItemDateTime(item.time));
        AddItem(new CXTPReportRecordItemText(GetKindName(item.kind)));
        AddItem(new CXTPReportRecordItemText(item.text));
    }
};

}

CCommLogDlg::CCommLogDlg(CommLogKind kind)
    : CXTResizeDialog(TemplateId)
    , m_kind(kind)
{
}

BOOL CCommLogDlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    SetProgramIcon(*this);
    CString caption;
    GetWindowText(caption);
    SetWindowText(GetKindName(m_kind) + caption);
    if (!m_report.Create(
            WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP, TakeControlPlace(*this, ReportId), this, ReportId)) {
        EndDialog(IDCANCEL);
        return TRUE;
    }
    SetResize(ReportId, { 0, 0 }, { 1, 1 });
    SetResize(IDOK, { 1, 1 }, { 1, 1 });
    m_report.SetGridStyle(TRUE, xtpReportGridNone);
    m_report.SetSingleSelection(TRUE);
    m_report.ShowHorizontalScrollBar(FALSE);
    m_report.GetPaintManager()->m_sortByText = GetString(texts::SortOrder);
    m_report.GetPaintManager()->m_noItemsText = GetString(NoItemsText);
    m_report.EnableToolTips();
    AddColumns();
    m_report.GetRecords()->RemoveAll(); // of an earlier window
    AddItems(ReadCommLog(m_kind));
    return TRUE;
}

void CCommLogDlg::AddColumns()
{
    if (m_report.GetColumns()->GetCount() > 0)
        return;
    auto add = [&](Column index, UINT title, int width) {
        auto* column = m_report.AddColumn(new CXTPReportColumn(index, GetString(title), width));
        column->SetDraggable(FALSE);
        return column;
    };
    auto* time = add(TimeColumn, TimeTitle, 140);
    time->SetAutoSize(FALSE);
    add(KindColumn, KindTitle, 120)->SetVisible(FALSE);
    add(EventColumn, EventTitle, 480)->SetSortable(FALSE);
    m_report.GetColumns()->SetSortColumn(time);
}

bool CCommLogDlg::AddItems(std::span<const CommLogItem> items)
{
    if (!m_report.GetSafeHwnd())
        return false;
    for (auto& item : items)
        m_report.AddRecord(new CCommLogRecord(item));
    m_report.Populate();
    m_report.EnsureVisible(m_report.GetRows()->GetCount() - 1);
    return true;
}
