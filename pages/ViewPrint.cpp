/*
 * Prints a view, shows its preview and saves it as a picture, all by letting the content draw into
 * another device context. The print mode decides what is drawn: GetPrintedPane turns it into a
 * single pane or into null for the whole view, and sizes, scale and page count follow from that. A
 * job runs from OnPreparePrinting through OnBeginPrinting and OnPrint for each page to
 * OnEndPrinting. Panes that print as a text, and content that prints itself, leave this path
 * early.
 */
#include "libs/controls/SaveBmp.h"
#include "libs/files/RegConfig.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/PreviewView.h"
#include "pages/PrintDialog.h"
#include "pages/PrintMargins.h"
#include "pages/View.h"
#include "platform/dlg/common.h"
#include "platform/doc/print.h"
#include "platform/gdi/context.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

#include <cmath>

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
    // The margins come off both sides, but the rectangle starts at 0, 0, because OnPrint moves the
    // origin of the viewport instead. A device of 2480 by 3508 gives 2180 by 3108.
    return { 0, 0, dc.GetDeviceCaps(HORZRES) - 2 * SideMargin, dc.GetDeviceCaps(VERTRES) - 2 * TopMargin };
}

// While it lives, a view of a dark style draws in the white one: paper isn't filled with ink.
class PaperColors {
public:
    // Changes the view's own colour set in place and tells the windows below. It must therefore
    // end before the screen is painted again, and the set has to outlive it.
    explicit PaperColors(CWnd& view)
        : m_view(view)
        , m_colors(GetColorSetOf(&view))
    {
        constexpr int WhiteStyle = 2, DarkBelow = 128;
        // Green alone serves as the measure of brightness. From 128 on the style counts as light,
        // nothing is saved, and the destructor has nothing to restore.
        if (!m_colors || GetGValue(m_colors->GetColor(ColorPaneBack)) >= DarkBelow)
            return;
        // ApplyStyle overwrites the set, so this copy is the only way back.
        m_screenColors = *m_colors;
        m_colors->ApplyStyle(WhiteStyle);
        Announce(RDW_VALIDATE); // the screen never shows it
    }
    ~PaperColors()
    {
        if (!m_screenColors)
            return;
        *m_colors = *m_screenColors;
        Announce(RDW_INVALIDATE);
    }
    // A copy would restore the colours a second time, perhaps too early.
    PaperColors(const PaperColors&) = delete;
    PaperColors& operator=(const PaperColors&) = delete;

private:
    void Announce(UINT redraw)
    {
        // Sent and not posted: the windows have to know the new colours before the drawing that
        // follows.
        m_view.SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
        m_view.RedrawWindow(nullptr, nullptr, redraw | RDW_ALLCHILDREN);
    }

    CWnd& m_view;
    CColorSet* m_colors;
    std::optional<CColorSet> m_screenColors;
};
}

CPaneWnd* CqoView::GetPrintedPane(int mode) const
{
    auto* pages = DYNAMIC_DOWNCAST(CPageViewWnd, m_content);
    // While a cell is zoomed, its pane is printed in either mode. Content other than a
    // CPageViewWnd has no single pane, so null leads to the whole view.
    return pages && (mode == PrintActivePart || pages->IsCellZoomed()) ? pages->GetActivePane() : nullptr;
}

CSize CqoView::GetPrintedSize(int mode) const
{
    auto* pane = GetPrintedPane(mode);
    // A single pane is measured by its frame, not by its own client area.
    const CWnd* printed = pane ? static_cast<const CWnd*>(pane->GetPaneFrame()) : this;
    CRect rect;
    printed->GetClientRect(&rect);
    // At least 1 each way, as OnPrint divides by both.
    return { std::max(1, rect.Width()), std::max(1, rect.Height()) };
}

// News are printed as a text, not as a picture.
bool CqoView::PrintSpecialPane(bool preview)
{
    auto* pane = GetPrintedPane(m_printMode);
    if (!pane || !pane->GetTraits().printsAsText)
        return false;
    // The choice held for this job only; the next dialog starts with the whole again.
    m_printMode = PrintWhole;
    if (preview) {
        CClientDC dc(pane);
        pane->Paint(&dc, 1);
    } else
        pane->PrintAsDocument();
    return true;
}

void CqoView::ApplyPrintFlags(CQOPrintDialog& dialog, int mode) const
{
    auto& flags = dialog.m_pd.Flags;
    // Both are cleared first, since at most one may be set. With neither, the dialog stands at
    // printing everything.
    flags &= ~(PD_PAGENUMS | PD_SELECTION);
    if (mode == PrintSomePages)
        flags |= PD_PAGENUMS;
    if (mode == PrintActivePart)
        flags |= PD_SELECTION;
    int kind = GetDocument()->GetKind();
    // Pages and modules offer no range of page numbers, and a module offers no active part either.
    if (kind == LinkPage || kind == LinkModule)
        flags |= PD_NOPAGENUMS;
    if (kind == LinkModule)
        flags |= PD_NOSELECTION;
}

void CqoView::SetPaneModeFlag(CQOPrintDialog& dialog) const
{
    auto* pane = GetPrintedPane(PrintActivePart);
    dialog.AllowOrientationWithSelection(!pane || !pane->GetTraits().printsAsText);
}

std::unique_ptr<CQOPrintDialog> CqoView::MakePrintDialog(CWnd* parent)
{
    auto dialog = std::make_unique<CQOPrintDialog>(parent);
    // In full screen only the active part can be chosen, so it is also the one selected below.
    dialog->EnableAllRange(!IsPageViewFullScreen());
    ApplyPrintFlags(*dialog, IsPageViewFullScreen() ? PrintActivePart : m_printMode);
    SetPaneModeFlag(*dialog);
    return dialog;
}

BOOL CqoView::OnPreparePrinting(CPrintInfo* info)
{
    // A preview asks nothing and keeps the present mode.
    if (info->m_bPreview)
        return DoPreparePrinting(info);
    auto dialog = MakePrintDialog(this);
    // The dialog passes to `info` in the next step. This reference reads the choices afterwards
    // and is valid as long as `info` keeps the dialog.
    auto& choices = *dialog;
    info->m_pPD = std::move(dialog);
    WindowGuard alive(this);
    bool isWanted = DoPreparePrinting(info);
    // The dialog runs a message loop in which the view can be destroyed, so no member may be
    // touched before this test.
    if (!alive)
        return FALSE;
    m_printMode = isWanted ? choices.GetPrintMode() : PrintCancelled;
    // A pane that prints as a text has done so by now, and FALSE keeps the ordinary job from
    // starting as well.
    return isWanted && !PrintSpecialPane(false);
}

void CqoView::OnBeginPrinting(CDC* dc, CPrintInfo* info)
{
    int pageCount = 1;
    if (auto scale = GetOwnPrintScale()) {
        auto* fonts = Services().GetFontMgr();
        int fontSize = fonts ? fonts->GetRangeSize(PrintFontRange) : 0;
        // A scale exists only where there is a printed pane, so the pointer can't be null here.
        pageCount
            = GetPrintedPane(m_printMode)->GetPrintPageCount(*scale, GetPrintableRect(*dc), info->m_bPreview, fontSize);
    }
    info->SetMaxPage(static_cast<UINT>(std::max(1, pageCount)));
    if (m_content)
        m_content->OnBeginPrinting(dc, info); // may know of more pages
    // The user can't change anything while pages are being printed. OnEndPrinting has to undo this
    // under the same condition. A preview leaves the frame usable.
    if (auto* frame = info->m_bPreview ? nullptr : GetMainFrameOf(this))
        frame->GetWnd()->EnableWindow(FALSE);
}

std::optional<int> CqoView::GetOwnPrintScale() const
{
    int own = 1;
    auto* pane = GetPrintedPane(m_printMode);
    return pane && pane->GetPrintScale(own) ? std::optional(own) : std::nullopt;
}

void CqoView::OnPrint(CDC* dc, CPrintInfo* info)
{
    // Lives to the end of the function, so both ways of drawing below use the paper colours.
    PaperColors colors(*this);
    info->m_rectDraw = GetPrintableRect(*dc);
    auto size = GetPrintedSize(m_printMode);
    auto centre
        = [&](int width) { dc->SetViewportOrg(std::max(0, (dc->GetDeviceCaps(HORZRES) - width) / 2), TopMargin); };
    if (auto scale = GetOwnPrintScale()) {
        // PrintContent sets the extents but not the origin, so the centring holds.
        centre(size.cx * *scale);
        return PrintContent(*dc, *scale, info);
    }
    // Windows draw themselves in whole steps. One step too large, they are shrunk to fill the paper.
    auto room = info->m_rectDraw.Size();
    // A window of 1000 by 800 on room of 2180 by 3108 fits 2.18 times by width and 3.885 times by
    // height. The smaller counts and is rounded up to 3, so the picture has 3000 by 2400 pixels
    // and is printed as 2180 by 1744. A window larger than the paper is drawn at scale 1 and
    // shrunk.
    double fit = std::min(double(room.cx) / size.cx, double(room.cy) / size.cy);
    int scale = static_cast<int>(std::ceil(fit));
    Surface picture(size.cx * scale, size.cy * scale);
    {
        CDC drawn;
        drawn.Attach(CreateDeviceContext({ .surface = &picture,
            .clip = { { 0, 0, picture.Width(), picture.Height() } },
            .printer = dc->GetSafeHdc()->options.printer }));
        // What no window paints has to come out as white paper.
        drawn.FillSolidRect(0, 0, picture.Width(), picture.Height(), RGB(255, 255, 255));
        PrintContent(drawn, scale, info);
        // Drawing into the surface ends before it is copied to the paper.
        drawn.DeleteDC();
    }
    dc->SetMapMode(MM_ANISOTROPIC);
    // One unit is one pixel of the picture; the viewport extent set below shrinks it to the
    // printed size.
    dc->SetWindowExt(picture.Width(), picture.Height());
    if (GetDocument()->GetKind() == LinkModule)
        PrintMargins(*dc, *info, *this);
    CSize printed(std::lround(size.cx * fit), std::lround(size.cy * fit));
    dc->SetViewportExt(printed.cx, printed.cy);
    centre(printed.cx);
    dc->DrawSurface(0, 0, picture);
}

void CqoView::PrintContent(CDC& dc, int scale, CPrintInfo* info)
{
    auto size = GetPrintedSize(m_printMode);
    dc.SetMapMode(MM_ANISOTROPIC);
    // The content goes on drawing in the coordinates of its window, and each unit becomes `scale`
    // device units. At scale 3, x = 100 lands at 300.
    dc.SetWindowExt(size.cx, size.cy);
    dc.SetViewportExt(size.cx * scale, size.cy * scale);
    // A single pane gets no background from the view; the whole view needs it around and between
    // its panes.
    if (!GetPrintedPane(m_printMode))
        OnDraw(&dc);
    bool isAcross = dc.GetDeviceCaps(HORZRES) > dc.GetDeviceCaps(VERTRES);
    if (m_content)
        m_content->OnPrint(&dc, m_printMode, isAcross ? 2 : 1, info);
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
    auto* document = GetDocument();
    // Modules 0 and 3 and those that show trade pages are never printed, even when they have
    // content.
    return m_content
        && !(document->GetKind() == LinkModule
            && (document->GetModuleKind() == 0 || document->GetModuleKind() == 3 || document->ShowsTradePages()));
}

void CqoView::OnPrintCommand()
{
    CSingleDBChecker checker;
    if (!checker.Check(this) || IsMainFrameDispMode2(this))
        return;
    m_isPreview = false;
    // True means that the content has printed on its own, and the framework's printing isn't
    // started.
    if (!m_content->PrintItself(false))
        OnFilePrint();
}

void CqoView::OnPreviewCommand()
{
    CSingleDBChecker checker;
    // The order matters: first the content may show its own preview, then a text pane may do so,
    // and either one ends the command.
    if (!checker.Check(this) || IsMainFrameDispMode2(this) || m_content->PrintItself(true) || PrintSpecialPane(true))
        return;
    auto* frame = GetMainFrameOf(this);
    auto state = std::make_unique<CPrintPreviewState>();
    // Set before the call, because the preview already prepares the printing during it. A failure
    // takes it back.
    m_isPreview = true;
    if (!DoPrintPreview(PreviewBar, this, RUNTIME_CLASS(CQOPreviewView), state.get())) {
        m_isPreview = false;
        ShowMessageBoxById(frame ? frame->GetWnd() : nullptr, PreviewFailedText);
        return;
    }
    // The open preview still needs the state after this function returns, so it mustn't be deleted
    // here.
    state.release();
    // Hidden only once the preview stands; OnEndPrintPreview brings the bars back.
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
    constexpr int BrowserModules[] = { 2, 22 };
    int kind = GetDocument()->GetKind();
    bool isPainted
        = std::ranges::count(BrowserModules, GetDocument()->GetModuleKind()) == 0 && !GetDocument()->ShowsTradePages();
    // Pages qualify whenever they have content, modules unless they are 2 or 22 or show trade
    // pages.
    command->Enable(m_content && (kind == LinkPage || (kind == LinkModule && isPainted)));
}

void CqoView::OnPictureCommand()
{
    CSingleDBChecker checker;
    if (!checker.Check(this) || IsMainFrameDispMode2(this))
        return;
    auto* settings = Services().GetRegConfig();
    CFileDialog dialog(FALSE, "bmp", GetDocument()->GetTitle(), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
        GetString(PictureFilter) + "PNG (*.png)|*.png|JPEG (*.jpg)|*.jpg;*.jpeg|", this);
    dialog.m_ofn.lpstrTitle = GetString(PictureCaption);
    dialog.m_ofn.lpstrInitialDir = settings ? settings->Load(SettingSection, PictureFolderValue, "") : CString();
    dialog.SetChoices(GetString(PictureRangeLabel), { GetString(WholeChoice), GetString(ActiveCellChoice) }, 0);
    WindowGuard alive(this);
    // The view can be destroyed while the dialog is open; `settings` and the members are used only
    // after this test.
    if (dialog.DoModal() != IDOK || !alive)
        return;
    // The folder is remembered only when the picture was really written, so a failed attempt
    // doesn't change where the next one starts.
    if (SavePicture(dialog.GetPathName(), dialog.GetSelectedChoice() == 0 ? PrintWhole : PrintActivePart) && settings)
        settings->Save(SettingSection, PictureFolderValue, dialog.GetFolderPath());
}

bool CqoView::SavePicture(const CString& path, PrintMode mode)
{
    // Tells the user and gives false, so that each failing step can return it directly.
    auto fail = [&](UINT text) {
        qoShowMessage(this, text, MB_ICONWARNING, path);
        return false;
    };
    CClientDC screen(this);
    CDC dc;
    CBitmap picture;
    // Measured as for printing, but drawn at its screen size without a scale.
    auto size = GetPrintedSize(mode);
    if (!m_content || !dc.CreateCompatibleDC(&screen))
        return fail(NoDeviceText);
    if (!picture.CreateCompatibleBitmap(&screen, size.cx, size.cy))
        return fail(NoBitmapText);
    {
        // The block ends the selection before SaveDIB gets the bitmap: GDI functions such as
        // GetDIBits require one that isn't selected into a context.
        CContextObjHandler selected(&dc, &picture);
        OnDraw(&dc);
        // There is no paper, hence 0 in place of the orientation 1 or 2, and no print information.
        // PaperColors isn't used either, so the picture keeps the colours of the screen.
        m_content->OnPrint(&dc, mode, 0, nullptr);
    }
    return SaveDIB(picture, path) || fail(PictureNotWrittenText);
}
