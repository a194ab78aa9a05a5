/*
 * Keeps reports in m_all and draws the filtered ones as cards in a virtual report list.
 * RefreshList derives m_shown from m_all, newest first, as raw pointers to entries that m_all
 * owns. The grid holds a single record, whose cell looks up the message of whichever row is being
 * drawn or clicked. New reports wait for a short timer, while removals, deletions and filter
 * changes rebuild at once. Code that erases from m_all must call RefreshList before a row is read
 * again, or m_shown points to freed entries.
 */
#include "trade/notices/WinActReportDlg.h"

#include "libs/program/Unasked.h"
#include "platform/dlg/msgbox.h"
#include "platform/gdi/readable.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "trade/notices/ActReportSettings.h"
#include "ui/PopupStack.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNAMIC(CWinActReportDlg, CDialog)

BEGIN_MESSAGE_MAP(CWinActReportDlg, CDialog)
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
ON_WM_TIMER()
ON_COMMAND_RANGE(AllButton, FillsButton, OnFilter)
ON_COMMAND(SettingsButton, OnBtnSetting)
ON_COMMAND(DeleteAllButton, OnBtnDeteteAll)
END_MESSAGE_MAP()

namespace {

enum : UINT {
    DeleteShownText = 64906,
    // The filter names take 64908 to 64910 in the order of the filter buttons, so the next text
    // starts at 64911.
    AllText = 64908,
    OrderReportsText = 64911,
    FillReportsText,
    DeleteAllText,
    CaptionText
};

constexpr UINT TemplateId = 26125, PicturesId = 26126, PlaceholderId = 650, ProgramIcon = 2;
constexpr UINT_PTR RefreshTimer = 101;
constexpr UINT RefreshMs = 100;
constexpr std::ptrdiff_t MostReports = 1000;
constexpr int CardHeight = 130, LeastHeight = 235, Gap = 5, BottomMargin = 10;

CString GetFilterName(int button)
{
    // Buttons and texts run in step: FillsButton is AllButton + 2, which gives text 64910.
    return GetString(AllText + static_cast<UINT>(button - CWinActReportDlg::AllButton));
}

// Draw and OnClick both take the mark from here, so the picture and the spot that reacts stay the
// same.
CRect GetDeleteMark(const CRect& card)
{
    return { CPoint(card.right - 25, card.top + 9), CSize(16, 16) };
}

CRect GetChildRect(CWnd& child)
{
    CRect rect;
    child.GetWindowRect(rect);
    child.GetParent()->ScreenToClient(rect);
    return rect;
}

// The one cell that draws all cards.
class ActReportItem : public CXTPReportRecordItem {
public:
    explicit ActReportItem(CWinActReportDlg& centre)
        : m_centre(centre)
    {
    }

    int Draw(XTP_REPORTRECORDITEM_DRAWARGS* args) override;
    BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) override;

private:
    CWinActReportDlg& m_centre;
};

BOOL ActReportItem::OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args)
{
    m_centre.OnCardClicked(args->row->GetIndex(), GetDeleteMark(args->rect).PtInRect(args->pt));
    return TRUE;
}

int ActReportItem::Draw(XTP_REPORTRECORDITEM_DRAWARGS* args)
{
    // The text blocks stack up: write returns the height it used, and the next block starts
    // LineGap below. A title 20 pixels high moves the order text down by 26.
    constexpr int Margin = 11, TextLeft = 52, IconSize = 35, LineGap = 6;
    auto* message = m_centre.GetShowData(args->row->GetIndex());
    if (!message)
        return 0;
    auto& [report, content, look, number, addedAt] = *message;
    auto& dc = *args->dc;
    auto* paint = args->control->GetPaintManager();
    CRect card = args->rect, mark = GetDeleteMark(card);
    auto ground = theme::AdaptGround(look.background);
    dc.FillSolidRect(card, ground);
    dc.DrawIconEx(card.left + Margin, card.top + Margin + 16, LoadIcon(look.icon), IconSize, IconSize);
    dc.DrawIconEx(mark.left, mark.top, LoadIcon(DeleteMarkIcon), mark.Width(), mark.Height());

    int oldMode = dc.SetBkMode(TRANSPARENT);
    CRect rest(card.left + TextLeft, card.top + Margin, card.right - Gap, card.bottom);
    auto write = [&](const CString& text, CRect rect, CFont* font, COLORREF color, UINT format) {
        CContextObjHandler selected(&dc, font);
        CColorText colored(&dc, color);
        // Without DT_NOPREFIX an ampersand in a text would vanish and underline the letter after
        // it.
        return dc.DrawText(text, rect, format | DT_NOPREFIX);
    };
    auto ink = theme::Adapt(theme::Text);
    // The time shares the first line with the title and ends 6 pixels before the delete mark.
    write(GetTimeLine(report), { rest.left, rest.top, mark.left - LineGap, rest.bottom }, paint->GetTextFont(), ink,
        DT_RIGHT);
    rest.top
        += write(content.title, rest, paint->GetBoldFont(), MakeReadable(look.title, ground), DT_WORDBREAK) + LineGap;
    rest.top += write(content.order, rest, paint->GetTextFont(), ink, DT_WORDBREAK) + LineGap;
    write(content.detail, rest, paint->GetTextFont(), ink, DT_WORDBREAK);
    dc.SetBkMode(oldMode);
    return 0;
}

}

CWinActReportDlg::CWinActReportDlg(std::function<void(const COrder&)> openDetails)
    : CDialog(TemplateId)
    , m_openDetails(std::move(openDetails))
{
}

BOOL CWinActReportDlg::Create(CWnd* owner)
{
    return CDialog::Create(TemplateId, owner);
}

BOOL CWinActReportDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetIcon(LoadIcon(ProgramIcon), FALSE);
    m_fixedWidth = CXTPWindowRect(this).Width();
    SetUpButtons();
    SetUpList();
    // This first rebuild also labels the filter buttons and switches the list to virtual mode, so
    // buttons and list must exist by now.
    OnFilter(AllButton);
    // FALSE tells the dialog manager not to set the focus.
    return FALSE;
}

void CWinActReportDlg::SetUpButtons()
{
    constexpr int PictureSize = 24, FilterWidth = 72;
    auto strip = LoadPicture(ResourceKind::Bitmap, PicturesId).picture;
    // i picks both the picture cell and the control id, so it may only grow after the cell is cut.
    for (int i = 0; CXTButton * button : { static_cast<CXTButton*>(&m_settingsButton), &m_deleteAllButton }) {
        CRect cell(CPoint(i * PictureSize, 0), CSize(PictureSize, PictureSize));
        button->SubclassDlgItem(static_cast<UINT>(SettingsButton + i++), this);
        button->SetXButtonStyle(xtpButtonFlat);
        button->SetBorderGap(0);
        if (strip)
            button->SetBitmap(cell.Size(), strip.Cut(cell, RGB(192, 192, 192)));
    }
    auto place = GetChildRect(m_settingsButton);
    // Each filter button starts 5 pixels right of the one before. If the settings button ends at
    // 30, they span 35 to 107, 112 to 184 and 189 to 261.
    for (UINT id = AllButton; auto& button : m_filterButtons) {
        place = { place.right + Gap, place.top, place.right + Gap + FilterWidth, place.bottom };
        button.SubclassDlgItem(id++, this);
        button.SetXButtonStyle(xtpButtonThemed | xtpButtonKeepsPushed);
        button.MoveWindow(place);
    }

    auto toggle = [](bool ActReportSettings::* kind) {
        // Loaded anew at each click, so the other settings are saved as they stand now and not as
        // they stood when the menu was built.
        auto settings = ActReportSettings::Load();
        settings.*kind = !(settings.*kind);
        settings.Save();
    };
    m_settingsButton.AddItem(
        OrderReportsText, GetString(OrderReportsText), [=] { toggle(&ActReportSettings::showsOrders); });
    m_settingsButton.AddItem(
        FillReportsText, GetString(FillReportsText), [=] { toggle(&ActReportSettings::showsFills); });
}

void CWinActReportDlg::SetUpList()
{
    // The template's placeholder only lends its place, which must be read before it is destroyed.
    auto place = GetChildRect(*GetDlgItem(PlaceholderId));
    GetDlgItem(PlaceholderId)->DestroyWindow();
    m_list.Create(this, CQotReportCtrl::UsualId, place);
    m_list.ShowHeader(FALSE);
    m_list.SetGridStyle(FALSE, xtpReportGridSolid);
    m_list.ShowHorizontalScrollBar(FALSE);
    m_list.GetPaintManager()->m_rowHeight = CardHeight;
    auto* column = new CQotReportCol;
    column->Init(0, "", 30, TRUE, -1, FALSE, AlignLeft, FALSE, TRUE, FALSE);
    m_list.AddColumn(column);
}

void CWinActReportDlg::Show()
{
    if (!std::exchange(m_isPositioned, true)) {
        auto corner = GetNoticeArea().BottomRight() - CXTPWindowRect(this).Size();
        SetWindowPos(&wndTopMost, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    }
    ShowUnasked(*this, nullptr);
}

void CWinActReportDlg::Hide()
{
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

// A burst of reports costs one rebuild.
void CWinActReportDlg::AddReport(const COrder& report, const ReportContent& content)
{
    // Each entry has its own allocation, so the pointers in m_shown survive when m_all grows
    // before the next rebuild.
    m_all.push_back(
        std::make_unique<ActReportData>(ActReportData { report, content, GetReportLook(report), ++m_lastNumber }));
    // Only the first report of a burst starts the timer. Starting it again for each one would put
    // the rebuild off as long as reports keep coming.
    if (!std::exchange(m_isDirty, true))
        SetTimer(RefreshTimer, RefreshMs);
}

// A rebuild follows only if something was erased, and then at once, because m_shown may still
// point to the erased entries.
void CWinActReportDlg::RemoveReports(const std::function<bool(const ActReportData&)>& areMeant)
{
    if (std::erase_if(m_all, [&](auto& message) { return areMeant(*message); }))
        RefreshList();
}

const ActReportData* CWinActReportDlg::GetShowData(int row) const
{
    return row >= 0 && row < std::ssize(m_shown) ? m_shown[row] : nullptr;
}

bool CWinActReportDlg::Passes(const ActReportData& message, int filterButton) const
{
    return filterButton == AllButton
        || message.look.type == (filterButton == FillsButton ? ReportType::Fill : ReportType::Order);
}

void CWinActReportDlg::RefreshList()
{
    KillTimer(RefreshTimer);
    m_isDirty = false;
    m_shown.clear();
    // The oldest go first: of 1002 reports the first two are erased. Between rebuilds m_all may
    // hold more than the limit.
    if (std::ssize(m_all) > MostReports)
        m_all.erase(m_all.begin(), m_all.end() - MostReports);
    for (auto message = m_all.rbegin(); message != m_all.rend(); ++message) {
        if (Passes(**message, m_filter))
            m_shown.push_back(message->get());
    }
    // The position is kept as a row number, so a card added on top moves the visible ones down by
    // one.
    int top = m_list.GetTopRowIndex();
    auto* record = m_shown.empty() ? nullptr : new CXTPReportRecord;
    if (record)
        record->AddItem(new ActReportItem(*this));
    m_list.SetVirtualMode(record, static_cast<int>(m_shown.size()));
    m_list.Populate();
    m_list.SetTopRow(top);

    for (int id = AllButton; auto& button : m_filterButtons) {
        // Counted over m_all and not m_shown, so each button tells its own total whatever filter
        // is on. A count of 0 leaves the bare word.
        auto count = std::ranges::count_if(m_all, [&](auto& message) { return Passes(*message, id); });
        auto word = GetFilterName(id);
        button.SetWindowText(count ? CString(FormatText("%s %d", word, count)) : word);
        button.SetChecked(id++ == m_filter);
    }
}

void CWinActReportDlg::OnFilter(UINT button)
{
    m_filter = static_cast<int>(button);
    m_list.SetTopRow(0);
    RefreshList();
}

void CWinActReportDlg::OnBtnSetting()
{
    auto settings = ActReportSettings::Load();
    m_settingsButton.GetMenu().CheckMenuItem(OrderReportsText, settings.showsOrders ? MF_CHECKED : MF_UNCHECKED);
    m_settingsButton.GetMenu().CheckMenuItem(FillReportsText, settings.showsFills ? MF_CHECKED : MF_UNCHECKED);
    m_settingsButton.TrackMenu();
}

// Those that the list shows now, and none that comes while the user is asked.
void CWinActReportDlg::OnBtnDeteteAll()
{
    // Both are taken before the question, because reports still arrive while it is open. If the
    // newest shown is 7, an 8 that comes meanwhile stays. Numbers start at 1, so the 0 of an empty
    // list deletes nothing.
    int filter = m_filter, newest = m_shown.empty() ? 0 : m_shown.front()->number;
    auto question = filter == AllButton ? GetString(DeleteAllText)
                                        : CString(FormatText(GetString(DeleteShownText), GetFilterName(filter)));
    if (MessageBox(m_hWnd, question, GetString(CaptionText), MB_OKCANCEL) != IDOK)
        return;
    WriteProgramLog(LogDebug, "CWinActReportDlg::OnBtnDeteteAll()");
    std::erase_if(m_all, [&](auto& message) { return message->number <= newest && Passes(*message, filter); });
    RefreshList();
}

// The number stays with a message while newer cards push it to another row.
CString CWinActReportDlg::CardList::GetRowName(int row) const
{
    auto* message = m_centre.GetShowData(row);
    return message ? CString(FormatText("%d", message->number)) : CString();
}

void CWinActReportDlg::OnCardClicked(int row, bool isDeleteMark)
{
    auto* message = GetShowData(row);
    if (!message)
        return;
    // A copy, so that the report outlives its entry if the list changes while m_openDetails runs.
    auto report = message->report;
    if (!isDeleteMark)
        return m_openDetails(report);
    WriteProgramLog(LogDebug, "[CWinActReportDlg::OnReportItemClick] deleteFlag=On data=[%s,%s,%s,%s,%s,%d]",
        report.account, report.symbol, report.leg2.symbol, report.referenceCode, report.orderNo, report.m_dwOFT);
    // Compared by address, since two cards may hold equal reports.
    std::erase_if(m_all, [=](auto& held) { return held.get() == message; });
    RefreshList();
}

void CWinActReportDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    // The size message also comes before the list is created, and with zeros when the window is
    // minimized.
    if (!m_list.m_hWnd || !width || !height)
        return;
    auto place = GetChildRect(m_list);
    place.bottom = std::max<int>(place.top, height - BottomMargin);
    m_list.MoveWindow(place);
}

void CWinActReportDlg::OnGetMinMaxInfo(MINMAXINFO* limits)
{
    // Equal limits leave only the height adjustable. Until OnInitDialog has measured the
    // template's width, it is 0 and sets no limit.
    if (m_fixedWidth)
        limits->ptMinTrackSize.x = limits->ptMaxTrackSize.x = m_fixedWidth;
    limits->ptMinTrackSize.y = LeastHeight;
}

void CWinActReportDlg::OnTimer(UINT_PTR id)
{
    // RefreshList stops the timer itself, so it fires once for each burst.
    id == RefreshTimer ? RefreshList() : CDialog::OnTimer(id);
}
