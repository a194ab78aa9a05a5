#include "news/board/MsgBoardDlg.h"

#include "libs/text/Texts.h"
#include "shell/ServicePage.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT TemplateId = 238;
enum Control : int { HistoryButton = 6965, MessageTable = 6966 };
enum Text : UINT { TimeTitle = 38994, MessageTitle, OlderGroup, YearGroup, MonthGroup, TodayGroup };
enum Column : int { TitleColumn, TimeColumn };

class CMsgRecordItemDate : public CXTPReportRecordItemDateTime {
public:
    using CXTPReportRecordItemDateTime::CXTPReportRecordItemDateTime;

    CString GetGroupCaption(CXTPReportColumn*) override
    {
        return GetAgeGroup(GetValue(), COleDateTime::GetCurrentTime());
    }
};

std::unique_ptr<CXTPReportRecord> MakeRecord(const CMsgItem& message)
{
    constexpr COLORREF Pink = RGB(255, 192, 225), Grey = RGB(225, 225, 225);
    auto record = std::make_unique<CXTPReportRecord>();
    record->AddItem(new CXTPReportRecordItemText(message.Title));
    record->AddItem(new CMsgRecordItemDate(message.Time));
    for (int item = 0; item < record->GetItemCount(); ++item) {
        record->GetItem(item)->SetBackgroundColor(message.IDType == "1" ? Grey : Pink);
        record->GetItem(item)->SetTextColor(RGB(0, 0, 0));
    }
    record->SetPreviewItem(new CXTPReportRecordItemPreview(message.Content));
    return record;
}

}

CString GetAgeGroup(const COleDateTime& time, const COleDateTime& today)
{
    if (time.GetYear() < today.GetYear())
        return GetString(OlderGroup);
    if (time.GetMonth() < today.GetMonth())
        return GetString(YearGroup);
    return GetString(time.GetDay() < today.GetDay() ? MonthGroup : TodayGroup);
}

IMPLEMENT_DYNAMIC(CMsgBoardDlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CMsgBoardDlg, CXTResizeDialog)
ON_BN_CLICKED(HistoryButton, OnHistory)
END_MESSAGE_MAP()

CMsgBoardDlg::CMsgBoardDlg()
    : CXTResizeDialog(TemplateId)
{
}

CMsgBoardDlg::~CMsgBoardDlg()
{
    DestroyWindow();
}

BOOL CMsgBoardDlg::OnInitDialog()
{
    constexpr int TitleWidth = 300, TimeWidth = 170, PreviewLines = 100;
    CXTResizeDialog::OnInitDialog();
    SetProgramIcon(*this);
    SetResize(HistoryButton, { 1, 1 }, { 1, 1 });
    SetResize(IDOK, { 1, 1 }, { 1, 1 });
    SetResize(MessageTable, { 0, 0 }, { 1, 1 });
    auto place = TakeControlPlace(*this, MessageTable);
    if (!m_messages.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP, place, this, MessageTable)) {
        EndDialog(IDCANCEL);
        return TRUE;
    }
    m_messages.SetGridStyle(TRUE, xtpReportGridNone);
    m_messages.SetSingleSelection(TRUE);
    m_messages.EnableToolTips();
    m_messages.EnablePreviewMode(TRUE, PreviewLines);
    m_messages.GetPaintManager()->m_sortByText = GetString(texts::SortOrder);
    m_messages.GetPaintManager()->m_noItemsText = GetString(texts::NoData);

    auto* title = m_messages.AddColumn(new CXTPReportColumn(TitleColumn, GetString(MessageTitle), TitleWidth));
    auto* time = m_messages.AddColumn(new CXTPReportColumn(TimeColumn, GetString(TimeTitle), TimeWidth, FALSE));
    title->SetSortable(FALSE);
    for (auto* column : { title, time }) {
        column->SetDraggable(FALSE);
        column->SetResizable(FALSE);
    }
    m_messages.GetColumns()->AddGroupColumn(time, FALSE);
    m_messages.GetColumns()->SetSortColumn(time, FALSE);
    AddMessages(LoadMessageRecords());
    return TRUE;
}

void CMsgBoardDlg::AddMessages(const std::vector<CMsgItem>& messages)
{
    if (!m_messages.GetSafeHwnd())
        return;
    for (auto& message : messages)
        m_messages.AddRecord(MakeRecord(message).release());
    m_messages.Populate();
}

void CMsgBoardDlg::OnHistory()
{
    if (!m_historyAddress.IsEmpty())
        OpenServicePage(m_historyAddress);
}
