#include "libs/qoCommon/Common.h"
#include "libs/QOSaveBmp/SaveBmp.h"
#include "libs/qoUtil/RegConfig.h"
#include "libs/qoUtil/SingleDBChecker.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"
#include "platform/dlg/common.h"
#include "platform/doc/print.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/PaneKinds.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

namespace {

constexpr UINT PreviewBar = 8436;
constexpr UINT PreviewFailedText = 61705;
constexpr int SideMargin = 150, TopMargin = 200; // device units
constexpr int PrintFontRange = 14;

enum PictureText : UINT {
    NoDeviceText = 35075,
    NoBitmapText = 35076,
    PictureNotWrittenText = 35117,
    PictureCaption = 47253,
    PictureRangeLabel = 47254,
    WholeChoice = 47255,
    ActiveCellChoice = 47256,
    PictureFilter = 47258,
};
constexpr const char* SettingSection = "Setting";
constexpr const char* PictureFolderValue = "LastDirectory";

CRect GetPrintableRect(CDC& dc)
{
    return { 0, 0, dc.GetDeviceCaps(HORZRES) - 2 * SideMargin, dc.GetDeviceCaps(VERTRES) - 2 * TopMargin };
}

}

CPaneWnd* CqoView::GetPrintedPane(int mode) const
{
    auto* pages = DYNAMIC_DOWNCAST(CPageViewWnd, m_content);
    return pages && (mode == PrintActivePart || pages->IsCellZoomed()) ? pages->GetActivePane() : nullptr;
}

CSize CqoView::GetPrintedSize(int mode) const
{
    auto* pane = GetPrintedPane(mode);
    const CWnd* printed = pane ? static_cast<const CWnd*>(pane->GetPaneFrame()) : this;
    CRect rect;
    printed->GetClientRect(&rect);
    return { std::max(1, rect.Width()), std::max(1, rect.Height()) };
}

// As large as the paper allows, in whole steps, so that lines stay sharp.
int CqoView::GetPrintScale(CDC& dc) const
{
    int own = 1;
    if (auto* pane = GetPrintedPane(m_printMode); pane && pane->GetPrintScale(own))
        return own;
    auto paper = GetPrintableRect(dc).Size(), size = GetPrintedSize(m_printMode);
    return std::max<int>(1, std::min(paper.cx / size.cx, paper.cy / size.cy));
}

// News are printed as a text, not as a picture.
bool CqoView::PrintSpecialPane()
{
    auto* pane = GetPrintedPane(m_printMode);
    if (!pane || pane->GetCurrentModeNo() != ModeNews)
        return false;
    m_printMode = PrintWhole;
    pane->PrintAsDocument();
    return true;
}

// How much of the print dialog makes sense here.
void CqoView::ApplyPrintFlags(PRINTDLG& dialog, int mode) const
{
    dialog.Flags &= ~(PD_PAGENUMS | PD_SELECTION);
    if (mode == PrintSomePages)
        dialog.Flags |= PD_PAGENUMS;
    if (mode == PrintActivePart)
        dialog.Flags |= PD_SELECTION;
    int kind = GetDocument()->GetKind();
    if (kind == LinkPage || kind == LinkModule)
        dialog.Flags |= PD_NOPAGENUMS;
    if (kind == LinkModule)
        dialog.Flags |= PD_NOSELECTION;
    else
        dialog.Flags &= ~PD_NOSELECTION;
}

BOOL CqoView::OnPreparePrinting(CPrintInfo* info)
{
    if (info->m_bPreview)
        return DoPreparePrinting(info);
    ApplyPrintFlags(info->m_pPD->m_pd, IsPageViewFullScreen() ? PrintActivePart : m_printMode);
    if (!DoPreparePrinting(info)) {
        m_printMode = PrintCancelled;
        return FALSE;
    }
    m_printMode = info->m_pPD->PrintRange() ? PrintSomePages
        : info->m_pPD->PrintSelection()     ? PrintActivePart
                                            : PrintWhole;
    return !PrintSpecialPane();
}

void CqoView::OnBeginPrinting(CDC* dc, CPrintInfo* info)
{
    int pageCount = 1;
    if (auto* pane = GetPrintedPane(m_printMode)) {
        auto* fonts = Services().GetFontMgr();
        int fontSize = fonts ? fonts->GetRangeSize(PrintFontRange) : 0;
        pageCount = pane->GetPrintPageCount(GetPrintScale(*dc), GetPrintableRect(*dc), info->m_bPreview, fontSize);
    }
    info->SetMaxPage(static_cast<UINT>(std::max(1, pageCount)));
    if (m_content)
        m_content->OnBeginPrinting(dc, info); // may know of more pages
    if (auto* frame = info->m_bPreview ? nullptr : GetMainFrameOf(this))
        frame->GetWnd()->EnableWindow(FALSE);
}

void CqoView::OnPrint(CDC* dc, CPrintInfo* info)
{
    auto size = GetPrintedSize(m_printMode);
    int scale = GetPrintScale(*dc);
    dc->SetMapMode(MM_ANISOTROPIC);
    dc->SetWindowExt(size.cx, size.cy);
    dc->SetViewportExt(size.cx * scale, size.cy * scale);
    dc->SetViewportOrg(std::max(0, (dc->GetDeviceCaps(HORZRES) - size.cx * scale) / 2), TopMargin);
    info->m_rectDraw = GetPrintableRect(*dc);
    if (!GetPrintedPane(m_printMode))
        OnDraw(dc);
    bool isAcross = dc->GetDeviceCaps(HORZRES) > dc->GetDeviceCaps(VERTRES);
    if (m_content)
        m_content->OnPrint(dc, m_printMode, isAcross ? 2 : 1, info);
}

void CqoView::OnEndPrinting(CDC* dc, CPrintInfo* info)
{
    if (m_content)
        m_content->OnEndPrinting(dc);
    if (auto* frame = info->m_bPreview ? nullptr : GetMainFrameOf(this))
        frame->GetWnd()->EnableWindow(TRUE);
}

bool CqoView::CanPrint() const
{
    constexpr int TradeView = 23;
    auto* document = GetDocument();
    return m_content
        && !(document->GetKind() == LinkModule
            && (document->GetModuleKind() == 0 || document->GetModuleKind() == 3
                || document->GetModuleKind() == TradeView));
}

void CqoView::OnPrintCommand()
{
    CSingleDBChecker checker;
    if (!checker.Check(this) || IsMainFrameDispMode2(this))
        return;
    m_isPreview = false;
    if (!m_content->PrintItself(false))
        OnFilePrint();
}

void CqoView::OnPreviewCommand()
{
    CSingleDBChecker checker;
    if (!checker.Check(this) || IsMainFrameDispMode2(this) || m_content->PrintItself(true) || PrintSpecialPane())
        return;
    auto* frame = GetMainFrameOf(this);
    auto state = std::make_unique<CPrintPreviewState>();
    m_isPreview = true;
    auto* previewClass = CRuntimeClass::FromName("CQOPreviewView");
    if (!DoPrintPreview(PreviewBar, this, previewClass ? previewClass : RUNTIME_CLASS(CPreviewView), state.get())) {
        m_isPreview = false;
        ShowMessageBoxById(frame ? frame->GetWnd() : nullptr, PreviewFailedText);
        return;
    }
    state.release();
    if (frame)
        frame->ShowCommandBars(false);
}

void CqoView::OnEndPrintPreview(CDC* dc, CPrintInfo* info, POINT point, CPreviewView* preview)
{
    if (auto* frame = GetMainFrameOf(this))
        frame->ShowCommandBars(true);
    m_isPreview = false;
    CView::OnEndPrintPreview(dc, info, point, preview);
}

// ---- Pictures -----------------------------------------------------------------------------------------------------

void CqoView::OnUpdatePicture(CCmdUI* command)
{
    constexpr int BrowserModules[] = { 2, 22, 23 };
    int kind = GetDocument()->GetKind();
    bool isPainted = std::ranges::count(BrowserModules, GetDocument()->GetModuleKind()) == 0;
    command->Enable(m_content && (kind == LinkPage || (kind == LinkModule && isPainted)));
}

void CqoView::OnPictureCommand()
{
    CSingleDBChecker checker;
    if (!checker.Check(this) || IsMainFrameDispMode2(this))
        return;
    auto* settings = Services().GetRegConfig();
    CFileDialog dialog(FALSE, "bmp", GetDocument()->GetTitle(), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
        GetString(PictureFilter), this);
    dialog.m_ofn.lpstrTitle = GetString(PictureCaption);
    dialog.m_ofn.lpstrInitialDir = settings ? settings->Load(SettingSection, PictureFolderValue, "") : CString();
    dialog.SetChoices(GetString(PictureRangeLabel), { GetString(WholeChoice), GetString(ActiveCellChoice) }, 0);
    WindowGuard alive(this);
    if (dialog.DoModal() != IDOK || !alive)
        return;
    if (SavePicture(dialog.GetPathName(), dialog.GetSelectedChoice() == 0 ? PrintWhole : PrintActivePart) && settings)
        settings->Save(SettingSection, PictureFolderValue, dialog.GetFolderPath());
}

bool CqoView::SavePicture(const CString& path, PrintMode mode)
{
    auto fail = [&](UINT text) {
        qoShowMessage(this, text, MB_ICONWARNING, path);
        return false;
    };
    CClientDC screen(this);
    CDC dc;
    CBitmap picture;
    auto size = GetPrintedSize(mode);
    if (!m_content || !dc.CreateCompatibleDC(&screen))
        return fail(NoDeviceText);
    if (!picture.CreateCompatibleBitmap(&screen, size.cx, size.cy))
        return fail(NoBitmapText);
    {
        CContextObjHandler selected(&dc, &picture);
        OnDraw(&dc);
        m_content->OnPrint(&dc, mode, 0, nullptr);
    }
    return SaveDIB(picture, path) || fail(PictureNotWrittenText);
}
