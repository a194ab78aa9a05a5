#include "libs/qoUtil/SingleDBChecker.h"
#include "pages/ChildViewWnd.h"
#include "pages/View.h"
#include "platform/doc/print.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"

namespace {

constexpr UINT PreviewBar = 8436;
constexpr UINT PreviewFailedText = 61705;
constexpr int TopMargin = 200, SideMargins = 300, TopAndBottom = 400;

constexpr int Cancelled = 0, Whole = 1, SomePages = 2, ActivePart = 3; // the print mode

// As large as the paper allows, in whole steps, so that lines stay sharp.
int GetPrintScale(CDC& dc, CSize size)
{
    int width = dc.GetDeviceCaps(HORZRES), height = dc.GetDeviceCaps(VERTRES);
    bool isTall = height / size.cy < width / size.cx;
    return std::max(1, isTall ? (height - TopAndBottom) / size.cy : (width - SideMargins) / size.cx);
}

}

// How much of the print dialog makes sense here.
void CqoView::ApplyPrintFlags(PRINTDLG& dialog, int mode) const
{
    dialog.Flags &= ~(PD_PAGENUMS | PD_SELECTION);
    if (mode == SomePages)
        dialog.Flags |= PD_PAGENUMS;
    if (mode == ActivePart)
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
    ApplyPrintFlags(info->m_pPD->m_pd, IsPageViewFullScreen() ? ActivePart : m_printMode);
    if (!DoPreparePrinting(info)) {
        m_printMode = Cancelled;
        return FALSE;
    }
    m_printMode = info->m_pPD->PrintRange() ? SomePages : info->m_pPD->PrintSelection() ? ActivePart : Whole;
    return TRUE;
}

void CqoView::OnBeginPrinting(CDC* dc, CPrintInfo* info)
{
    info->SetMaxPage(1);
    if (m_content)
        m_content->OnBeginPrinting(dc, info); // may know of more pages
    if (auto* frame = info->m_bPreview ? nullptr : GetMainFrameOf(this))
        frame->GetWnd()->EnableWindow(FALSE);
}

void CqoView::OnPrint(CDC* dc, CPrintInfo* info)
{
    CRect client;
    GetClientRect(&client);
    if (client.IsRectEmpty())
        return;
    int scale = GetPrintScale(*dc, client.Size());
    dc->SetMapMode(MM_ANISOTROPIC);
    dc->SetWindowExt(client.Width(), client.Height());
    dc->SetViewportExt(client.Width() * scale, client.Height() * scale);
    dc->SetViewportOrg((dc->GetDeviceCaps(HORZRES) - client.Width() * scale) / 2, TopMargin);
    if (m_printMode == Whole)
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
    return m_content && !(document->GetKind() == LinkModule && (document->GetModuleKind() == 0 || document->GetModuleKind() == 3 || document->GetModuleKind() == TradeView));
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
    if (!checker.Check(this) || IsMainFrameDispMode2(this) || m_content->PrintItself(true))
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
