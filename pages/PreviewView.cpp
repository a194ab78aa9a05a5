/*
 * Runs a print preview whose zoom goes through ten levels, chosen in a list on the tool bar or
 * stepped by mouse clicks on a page. The base class keeps the zoom as a state number; the list and
 * the clicks work in levels, and ToLevel and ToState translate between them. Each click that
 * changes the zoom also updates the list. The settings button reopens the print dialog and then
 * either rebuilds the preview or closes it.
 */
#include "pages/PreviewView.h"

#include "pages/PrintDialog.h"
#include "platform/doc/app.h"

IMPLEMENT_DYNCREATE(CQOPreviewView, CPreviewView)

namespace {

constexpr UINT ZoomList = 8434;
constexpr UINT SettingsButton = 8435;
constexpr UINT ZoomIcon = 8437; // the tool that the mouse is, always
constexpr UINT ButtonPictures = 1006;
constexpr int PictureSize = 16, PrintPicture = 0, ZoomPicture = 1, SettingsPicture = 2;
constexpr UINT MagnifierCursor = 0x7902;
constexpr UINT FirstZoomText = 47001;

constexpr int ZoomPercents[] = { 25, 50, 75, 100, 125, 150, 200, 300, 400, 500 };
constexpr int LevelCount = std::ssize(ZoomPercents);

// State 0, in which pages are flipped and not scrolled, is the second level.
int ToLevel(UINT state)
{
    // State 0 becomes level 1 (50 %), state 1 level 2 (75 %), and state 9 wraps round to level 0
    // (25 %). ToState must stay its exact inverse.
    return (static_cast<int>(state) + 1) % LevelCount;
}
UINT ToState(int level)
{
    return static_cast<UINT>((level + LevelCount - 1) % LevelCount);
}

}

BEGIN_MESSAGE_MAP(CQOPreviewView, CPreviewView)
ON_WM_CREATE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_RBUTTONDBLCLK()
ON_WM_SETCURSOR()
ON_CONTROL(CBN_SELENDOK, ZoomList, OnZoomChosen)
ON_COMMAND(SettingsButton, OnSettings)
ON_COMMAND(ZoomIcon, OnZoomIcon)
END_MESSAGE_MAP()

int CQOPreviewView::OnCreate(CREATESTRUCT* create)
{
    auto* bar = GetToolBar();
    // The controls of the tool bar are subclassed one by one, and a single failure returns -1,
    // which makes the creation of the window fail. The pictures and the list's texts can be set
    // only after that.
    if (CPreviewView::OnCreate(create) == -1 || !m_zoomList.SubclassDlgItem(ZoomList, bar)
        || !m_printButton.SubclassDlgItem(AFX_ID_PREVIEW_PRINT, bar)
        || !m_settingsButton.SubclassDlgItem(SettingsButton, bar) || !m_zoomIcon.SubclassDlgItem(ZoomIcon, bar)
        || !m_closeButton.SubclassDlgItem(AFX_ID_PREVIEW_CLOSE, bar))
        return -1;
    m_printButton.SetBitmap(ButtonPictures, PictureSize, PictureSize, PrintPicture);
    m_settingsButton.SetBitmap(ButtonPictures, PictureSize, PictureSize, SettingsPicture);
    m_zoomIcon.SetBitmap(ButtonPictures, PictureSize, PictureSize, ZoomPicture);
    m_zoomIcon.SetChecked(TRUE);
    for (UINT level = 0; level < LevelCount; ++level)
        m_zoomList.AddString(GetString(FirstZoomText + level));
    m_zoomList.SetCurSel(GetZoomLevel());
    return 0;
}

// Printing may follow at once, which is a modal operation of its own.
void CQOPreviewView::OnPreviewClose()
{
    m_modalOperation.reset();
    CPreviewView::OnPreviewClose();
}

void CQOPreviewView::OnSettings()
{
    auto* view = static_cast<CqoView*>(GetPrintView());
    auto dialog = view->MakePrintDialog(this);
    // The view may be destroyed while the dialog is open, so nothing of it is touched afterwards
    // unless the guard still holds.
    WindowGuard alive(this);
    if (AfxGetApp()->DoPrintDialog(dialog.get()) != IDOK || !alive)
        return;
    view->SetPrintMode(dialog->GetPrintMode());
    // The close command is posted, not called, so that this handler has returned before the
    // preview goes away.
    if (view->PrintSpecialPane(true))
        PostMessage(WM_COMMAND, AFX_ID_PREVIEW_CLOSE);
    else
        Restart();
}

// ---- Zoom ---------------------------------------------------------------------------------------------------------

int CQOPreviewView::GetZoomLevel() const
{
    return ToLevel(GetZoomState());
}

CSize CQOPreviewView::GetZoomScale(UINT state) const
{
    return { ZoomPercents[ToLevel(state)], 100 };
}

void CQOPreviewView::ZoomAt(CPoint point, int steps)
{
    SetFocus();
    if (UINT page = 0; !FindPageRect(point, page))
        return;
    // The clamp makes a step beyond either end stay where it is: at level 9 (500 %), one step up
    // gives level 9 again. The point goes along as the place to zoom at.
    SetZoomState(ToState(std::clamp(GetZoomLevel() + steps, 0, LevelCount - 1)), &point);
    m_zoomList.SetCurSel(GetZoomLevel());
}

void CQOPreviewView::OnZoomChosen()
{
    // GetCurSel gives -1 when nothing is selected, which must not reach ToState.
    if (int level = m_zoomList.GetCurSel(); level >= 0)
        SetZoomState(ToState(level));
}

BOOL CQOPreviewView::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    if (hit != HTCLIENT)
        return CPreviewView::OnSetCursor(window, hit, message);
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    UINT page = 0;
    // The magnifier promises that a left click will enlarge, so it is shown over a page only, and
    // no longer at the last level.
    bool magnifies = GetZoomLevel() < LevelCount - 1 && FindPageRect(point, page);
    ::SetCursor(magnifies ? LoadCursor(MagnifierCursor) : LoadCursor(IDC_ARROW));
    return TRUE;
}
