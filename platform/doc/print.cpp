/*
 * Builds the print dialog at run time and prints a view page by page from what was chosen in it.
 * DoPreparePrinting shows the dialog that a CPrintInfo owns, and PrintPages later reads printer
 * and range back from that same dialog, so the CPrintInfo has to live for the whole job. A view
 * takes part through OnBeginPrinting, then OnPrepareDC and OnPrint for each page, then
 * OnEndPrinting. A window can be destroyed during such calls, which is why a WindowGuard is asked
 * before members are used again.
 */
#include "platform/doc/print.h"

#include "platform/backend/painter.h"
#include "platform/ctl/button.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/common.h"
#include "platform/dlg/msgbox.h"
#include "platform/doc/app.h"
#include "platform/file/path.h"
#include "platform/res/texts.h"
#include "platform/sys/sound.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNAMIC(CPrintDialog, CDialog)

static constexpr UINT WM_LIST_PRINTERS = WM_APP + 1;

BEGIN_MESSAGE_MAP(CPrintDialog, CDialog)
ON_MESSAGE(WM_LIST_PRINTERS, OnListPrinters)
END_MESSAGE_MAP()

// ---- The dialog -------------------------------------------------------------------------------------------------

namespace {

// AllId, SelectionId and PagesId must stay consecutive and in this order: CheckRadioButton and
// GetCheckedRadioButton get just the first and the last of them.
constexpr int PrinterListId = 1139, AllId = 1056, SelectionId = 1057, PagesId = 1058, FromId = 1152, ToId = 1153,
              CopiesId = 1154, CollateId = 1041;
constexpr DialogText TitleText { 61570, "列印" }, PrinterText { 61571, "印表機(&N):" }, RangeText { 61572, "列印範圍" },
    AllText { 61573, "全部(&F)" }, SelectionText { 61574, "作用欄框/選定範圍(&S)" }, PagesText { 61575, "頁數(&G):" },
    ToPageText { 61576, "到" }, CopiesText { 61577, "份數(&C):" }, CollateText { 61578, "自動分頁(&L)" },
    FileText { 61579, "存成 PDF 檔案" }, FailedText { 61580, "無法列印。" };

// Adds the styles that every control here needs, so the callers give only what differs.
ControlTemplate Control(int id, std::string_view className, std::string_view text, TemplateRect rect, DWORD style)
{
    return { id, className, text, rect, style | WS_CHILD | WS_VISIBLE, 0, 0 };
}

}

// Works on its own copy of the application's printer settings; a choice made here reaches the
// application only if somebody copies it back. Without an application the default settings stay.
CPrintDialog::CPrintDialog(BOOL setupOnly, DWORD flags, CWnd* parent)
    : CDialog(0u, parent)
    , m_isSetup(setupOnly)
{
    m_pd.Flags = flags;
    if (auto* app = AfxGetApp())
        m_printer = app->m_printer;
}

// A resolution of 0 is how the backend's page tells that there is no usable printer.
BOOL CPrintDialog::GetDefaults()
{
    return GetPrinterBackend().GetPage(m_printer).dotsPerInch > 0;
}

// Stacks the parts from top to bottom, with y as the upper edge of what comes next. With the range
// part and further controls 40 high, y goes 28, 96, 136, the buttons lie at 140 and the dialog is
// 162 high. For setup alone, y stays 28 and the height is 54.
void CPrintDialog::BuildTemplate()
{
    constexpr int Width = 280;
    m_dialog = {};
    m_dialog.title = TitleText;
    m_dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    auto& controls = m_dialog.controls;
    controls = {
        Control(-1, "STATIC", PrinterText, { 8, 10, 60, 10 }, 0),
        Control(PrinterListId, "COMBOBOX", "", { 70, 8, Width - 78, 100 }, WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST),
    };
    int y = 28;
    if (!m_isSetup) {
        // WS_GROUP on the first radio button and again on the first edit field encloses the three
        // buttons, so that checking one clears just the other two.
        controls.insert(controls.end(),
            {
                Control(-1, "BUTTON", RangeText, { 8, y, 150, 62 }, BS_GROUPBOX),
                Control(AllId, "BUTTON", AllText, { 16, y + 12, 130, 12 }, WS_GROUP | WS_TABSTOP | BS_AUTORADIOBUTTON),
                Control(SelectionId, "BUTTON", SelectionText, { 16, y + 27, 130, 12 }, BS_AUTORADIOBUTTON),
                Control(PagesId, "BUTTON", PagesText, { 16, y + 42, 50, 12 }, BS_AUTORADIOBUTTON),
                Control(FromId, "EDIT", "", { 68, y + 41, 28, 13 }, WS_GROUP | WS_TABSTOP | WS_BORDER | ES_NUMBER),
                Control(-1, "STATIC", ToPageText, { 100, y + 43, 14, 10 }, 0),
                Control(ToId, "EDIT", "", { 116, y + 41, 28, 13 }, WS_TABSTOP | WS_BORDER | ES_NUMBER),
                Control(-1, "STATIC", CopiesText, { 170, y + 14, 50, 10 }, 0),
                Control(CopiesId, "EDIT", "", { 224, y + 12, 30, 13 }, WS_TABSTOP | WS_BORDER | ES_NUMBER),
                Control(CollateId, "BUTTON", CollateText, { 170, y + 30, 100, 12 }, WS_TABSTOP | BS_AUTOCHECKBOX),
            });
        y += 68;
    }
    // The further controls are placed relative to their own template, so each is moved down by y.
    // The loop changes copies.
    auto extra = m_pd.Flags & PD_ENABLEPRINTTEMPLATE ? FindDialogTemplate(m_pd.lpPrintTemplateName) : std::nullopt;
    if (extra) {
        for (auto control : extra->controls) {
            control.rect.y += y;
            controls.push_back(control);
        }
        y += extra->rect.height;
    }
    controls.push_back(Control(
        IDOK, "BUTTON", dialog_text::Ok, { Width - 120, y + 4, 52, 15 }, WS_GROUP | WS_TABSTOP | BS_DEFPUSHBUTTON));
    controls.push_back(Control(IDCANCEL, "BUTTON", dialog_text::Cancel, { Width - 60, y + 4, 52, 15 }, WS_TABSTOP));
    m_dialog.rect = { 0, 0, Width, y + 26 };
}

INT_PTR CPrintDialog::DoModal()
{
    if (m_pd.Flags & PD_RETURNDEFAULT)
        return GetDefaults() ? IDOK : IDCANCEL;
    BuildTemplate();
    // The template is passed by address and therefore is a member, which lasts as long as the
    // dialog runs.
    InitModalIndirect(&m_dialog, m_pParentWnd);
    return CDialog::DoModal();
}

BOOL CPrintDialog::OnInitDialog()
{
    CDialog::OnInitDialog();
    GetDlgItem(IDOK)->EnableWindow(FALSE); // until the printers are known
    // Posted, not called: OnInitDialog can finish before the backend is asked for its printers.
    PostMessage(WM_LIST_PRINTERS);
    if (m_isSetup)
        return TRUE;
    // A page range wins when the flags hold both a range and a selection.
    CheckRadioButton(AllId, PagesId, PrintRange() ? PagesId : PrintSelection() ? SelectionId : AllId);
    GetDlgItem(SelectionId)->EnableWindow(!(m_pd.Flags & PD_NOSELECTION));
    for (int id : { PagesId, FromId, ToId })
        GetDlgItem(id)->EnableWindow(!(m_pd.Flags & PD_NOPAGENUMS));
    SetDlgItemInt(FromId, static_cast<UINT>(m_pd.nFromPage));
    SetDlgItemInt(ToId, static_cast<UINT>(m_pd.nToPage));
    SetDlgItemInt(CopiesId, static_cast<UINT>(m_printer.copies));
    CheckDlgButton(CollateId, m_printer.collates);
    return TRUE;
}

LRESULT CPrintDialog::OnListPrinters(WPARAM, LPARAM)
{
    // The dialog may be gone when the backend calls return, so no control is touched before this
    // guard has been asked.
    WindowGuard alive(this);
    auto& backend = GetPrinterBackend();
    auto chosen = m_printer.printer.IsEmpty() ? backend.GetDefaultPrinter() : m_printer.printer;
    auto names = backend.GetPrinters();
    if (!alive)
        return 0;
    // The PDF entry must come last, as OnOK knows it by its position. For the same reason the
    // combo box has no CBS_SORT.
    names.emplace_back(FileText);
    auto* list = static_cast<CComboBox*>(GetDlgItem(PrinterListId));
    for (auto& name : names) {
        auto index = list->AddString(name);
        if (name == chosen)
            list->SetCurSel(index);
    }
    // The remembered printer may no longer exist. The first entry is taken then, which is the PDF
    // entry when there are no printers.
    if (list->GetCurSel() < 0)
        list->SetCurSel(0);
    GetDlgItem(IDOK)->EnableWindow(TRUE);
    return 0;
}

void CPrintDialog::OnOK()
{
    auto* list = static_cast<CComboBox*>(GetDlgItem(PrinterListId));
    if (list->GetCurSel() >= 0)
        list->GetLBText(list->GetCurSel(), m_printer.printer);
    if (!m_isSetup) {
        auto range = GetCheckedRadioButton(AllId, PagesId);
        // PD_ALLPAGES is 0, so clearing both bits is what selects all pages.
        m_pd.Flags &= ~(PD_SELECTION | PD_PAGENUMS);
        m_pd.Flags |= range == SelectionId ? PD_SELECTION : range == PagesId ? PD_PAGENUMS : PD_ALLPAGES;
        if (range == PagesId) {
            auto from = static_cast<int>(GetDlgItemInt(FromId)), to = static_cast<int>(GetDlgItemInt(ToId));
            // An empty field reads as 0 and fails against the usual minimum of 1. With pages 1 to
            // 3, both "2 to 9" and "3 to 2" are refused, and the dialog stays open with the focus
            // in the first field.
            if (from < m_pd.nMinPage || to > m_pd.nMaxPage || from > to) {
                GetDlgItem(FromId)->SetFocus();
                MessageBeep(MB_OK);
                return;
            }
            m_pd.nFromPage = from;
            m_pd.nToPage = to;
        }
        // An empty field or 0 gives 1 copy, 5000 gives 999.
        m_printer.copies = std::clamp(static_cast<int>(GetDlgItemInt(CopiesId)), 1, 999);
        m_pd.nCopies = m_printer.copies;
        m_printer.collates = IsDlgButtonChecked(CollateId) != 0;
    }
    // Drops the file of an earlier choice, so that a real printer is not given one; AskForFile
    // sets it anew. Cancelling that question leaves this dialog open.
    m_printer.file.Empty();
    bool isFile = list->GetCurSel() == list->GetCount() - 1;
    if (!isFile || m_documentName.IsEmpty() || AskForFile())
        CDialog::OnOK();
}

bool CPrintDialog::AskForFile()
{
    CFileDialog dialog(
        FALSE, "pdf", m_documentName, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, "PDF (*.pdf)|*.pdf||", this);
    dialog.m_ofn.lpstrTitle = CString(FileText);
    if (dialog.DoModal() != IDOK)
        return false;
    m_printer.file = ToNativePath(dialog.GetPathName());
    return true;
}

CPrintInfo::CPrintInfo()
    : m_pPD(std::make_unique<CPrintDialog>(FALSE))
{
}
CPrintInfo::~CPrintInfo() = default;

// ---- Views on paper ---------------------------------------------------------------------------------------------

namespace {

CRect PrintablePart(const CDC& dc)
{
    return { 0, 0, dc.GetDeviceCaps(HORZRES), dc.GetDeviceCaps(VERTRES) };
}

// Falls back to the application's name without a document or title. DoPreparePrinting also passes
// the result on as m_documentName, which makes OnOK ask for a file.
CString GetJobName(const CDocument* document)
{
    return document && !document->GetTitle().IsEmpty() ? document->GetTitle() : CString(AfxGetAppName());
}
}

// A preview needs no choice and goes on at once. Otherwise the application may put its own dialog
// in place of ours by overriding DoPrintDialog.
BOOL CView::DoPreparePrinting(CPrintInfo* info)
{
    if (info->m_bPreview)
        return TRUE;
    info->m_pPD->m_documentName = GetJobName(m_pDocument);
    auto* app = AfxGetApp();
    return (app ? app->DoPrintDialog(info->m_pPD.get()) : info->m_pPD->DoModal()) == IDOK;
}

void CView::OnPrint(CDC* dc, CPrintInfo*)
{
    OnDraw(dc);
}

// 0xFFFF is the maximum that PRINTDLG starts with. If OnBeginPrinting leaves it, page 1 passes,
// page 2 clears the flag, and PrintPages stops before starting a second sheet.
void CView::OnPrepareDC(CDC*, CPrintInfo* info)
{
    // Who doesn't tell the number of pages has one.
    if (info)
        info->m_bContinuePrinting = info->GetMaxPage() != 0xFFFF || info->m_nCurPage == 1;
}

BOOL CView::PrintPages(CPrintInfo& info)
{
    WindowGuard alive(this);
    CDC dc;
    // The guard is asked before StartDoc because the job name is read from a member.
    if (!dc.CreatePrinterDC(info.m_pPD->m_printer) || !alive || dc.StartDoc(GetJobName(m_pDocument)) <= 0)
        return FALSE;
    info.m_rectDraw = PrintablePart(dc);
    // Must come before the last page is computed, since views call SetMaxPage in here.
    OnBeginPrinting(&dc, &info);

    bool hasRange = info.m_pPD->PrintRange();
    // The range is cut to the pages that exist: 3 to 9 of a view with 3 pages prints page 3 alone.
    auto last = hasRange ? std::min(info.GetToPage(), info.GetMaxPage()) : info.GetMaxPage();
    bool isGood = true;
    for (info.m_nCurPage = hasRange ? std::max(info.GetFromPage(), info.GetMinPage()) : info.GetMinPage();
        alive && isGood && info.m_nCurPage <= last; ++info.m_nCurPage) {
        OnPrepareDC(&dc, &info);
        if (!info.m_bContinuePrinting)
            break;
        // OnPrint and EndPage are skipped when the page could not be started, and the failure ends
        // the loop.
        isGood = dc.StartPage() > 0;
        if (isGood)
            OnPrint(&dc, &info);
        isGood = isGood && dc.EndPage() > 0;
    }
    // OnEndPrinting is a method of the view, so it cannot be called once the view is gone.
    if (!alive)
        return FALSE;
    OnEndPrinting(&dc, &info);
    // A job with a failed page is aborted, not ended as if it were complete.
    return isGood ? dc.EndDoc() > 0 : (dc.AbortDoc(), FALSE);
}

void CView::OnFilePrint()
{
    // Cancelling the dialog is no failure and brings no message.
    CPrintInfo info;
    if (OnPreparePrinting(&info) && !PrintPages(info))
        AfxMessageBox(CString(FailedText), MB_OK | MB_ICONEXCLAMATION);
}

BOOL CView::DoPrintPreview(UINT toolBarId, CView* printed, CRuntimeClass* previewClass, CPrintPreviewState* state)
{
    std::unique_ptr<CPreviewView> preview(DYNAMIC_DOWNCAST(CPreviewView, previewClass->CreateObject()));
    if (!preview || !preview->Start(*printed, toolBarId, state))
        return FALSE;
    // Once started, the preview no longer belongs to this function. Before that, the unique_ptr
    // deletes it on failure.
    static_cast<void>(preview.release());
    return TRUE;
}

void CView::OnEndPrintPreview(CDC* dc, CPrintInfo* info, POINT, CPreviewView*)
{
    OnEndPrinting(dc, info);
}
