#pragma once

#include "platform/backend/printer.h"
#include "platform/dlg/dialog.h"
#include "platform/doc/bars.h"
#include "platform/doc/view.h"

#include <map>

constexpr DWORD PD_ALLPAGES = 0;
constexpr DWORD PD_SELECTION = 1;
constexpr DWORD PD_PAGENUMS = 2;
constexpr DWORD PD_NOSELECTION = 4;
constexpr DWORD PD_NOPAGENUMS = 8;
constexpr DWORD PD_COLLATE = 0x10;
constexpr DWORD PD_PRINTTOFILE = 0x20;
constexpr DWORD PD_RETURNDEFAULT = 0x400; // the default printer, without showing anything
constexpr DWORD PD_ENABLEPRINTTEMPLATE = 0x4000;
constexpr DWORD PD_USEDEVMODECOPIES = 0x40000;
constexpr DWORD PD_HIDEPRINTTOFILE = 0x100000;

constexpr UINT AFX_ID_PREVIEW_PRINT = 0xE304;
constexpr UINT AFX_IDW_PANE_SAVE = 0xEA00; // the frame's own middle while a preview is there
constexpr UINT AFX_IDW_PREVIEW_BAR = AFX_IDW_CONTROLBAR_LAST;

struct PRINTDLG {
    DWORD Flags = 0;
    int nFromPage = 1;
    int nToPage = 1;
    int nMinPage = 1;
    int nMaxPage = 0xFFFF;
    int nCopies = 1;
    UINT lpPrintTemplateName = 0; // further controls below ours, when PD_ENABLEPRINTTEMPLATE is set
};

// Chooses printer, pages and copies. The range buttons have the ids 1056 (all), 1057 (selection) and 1058 (pages).
class CPrintDialog : public CDialog {
public:
    DECLARE_DYNAMIC(CPrintDialog)

    explicit CPrintDialog(BOOL setupOnly,
        DWORD flags = PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOPAGENUMS | PD_HIDEPRINTTOFILE | PD_NOSELECTION,
        CWnd* parent = nullptr);

    PRINTDLG m_pd;
    PrinterSettings m_printer;
    CString m_documentName; // proposed for a PDF file; empty: nothing is printed now, so no file is asked for

    INT_PTR DoModal() override;
    BOOL GetDefaults(); // FALSE when there is no printer
    BOOL PrintRange() const { return (m_pd.Flags & PD_PAGENUMS) != 0; }
    BOOL PrintSelection() const { return (m_pd.Flags & PD_SELECTION) != 0; }

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    void BuildTemplate();
    LRESULT OnListPrinters(WPARAM, LPARAM);
    bool AskForFile();

    bool m_isSetup;
    DialogTemplate m_dialog;

    DECLARE_MESSAGE_MAP()
};

// One printing or preview.
struct CPrintInfo {
    CPrintInfo();
    ~CPrintInfo();

    std::unique_ptr<CPrintDialog> m_pPD;
    BOOL m_bPreview = FALSE;
    BOOL m_bContinuePrinting = TRUE; // OnPrepareDC clears it behind the last page
    UINT m_nCurPage = 1;
    UINT m_nNumPreviewPages = 1;
    void* m_lpUserData = nullptr;
    CRect m_rectDraw; // the printable part of the page

    void SetMaxPage(UINT page) { m_pPD->m_pd.nMaxPage = static_cast<int>(page); }
    UINT GetMinPage() const { return static_cast<UINT>(m_pPD->m_pd.nMinPage); }
    UINT GetMaxPage() const { return static_cast<UINT>(m_pPD->m_pd.nMaxPage); }
    UINT GetFromPage() const { return static_cast<UINT>(m_pPD->m_pd.nFromPage); }
    UINT GetToPage() const { return static_cast<UINT>(m_pPD->m_pd.nToPage); }
};

class CPreviewView;

// What the frame looked like before the preview. The caller makes it, the preview deletes it when it ends.
struct CPrintPreviewState {
    CFrameWnd* frame = nullptr;
    HWND hiddenPane = nullptr;
    HWND oldFocus = nullptr;
    CView* oldView = nullptr;
    std::vector<HWND> hiddenBars;
};

// Shows the printed pages of another view in its place. Zoom state 0 shows whole pages; the others scroll.
class CPreviewView : public CScrollView {
public:
    DECLARE_DYNCREATE(CPreviewView)

    ~CPreviewView() override;

    // Puts it into the frame; false when the view does not print. A tool bar of number 0 is left out.
    bool Start(CView& printed, UINT toolBarId, CPrintPreviewState* state);
    // Ends the preview that the frame shows, when given only that of `printed`; false when there is none.
    static bool CloseIn(CFrameWnd* frame, const CView* printed = nullptr);
    CView* GetPrintView() const { return m_pPrintView; }
    CDialogBar* GetToolBar() { return m_pToolBar.get(); }

    UINT GetZoomState() const { return m_nZoomState; }
    // `point` (client coordinates) stays in sight when given.
    void SetZoomState(UINT state, const CPoint* point = nullptr);
    UINT GetCurrentPage() const { return m_pPreviewInfo->m_nCurPage; }
    void SetCurrentPage(UINT page);
    UINT GetLastPage() const;
    // Where the page lies in the window; m_nPages of them are shown.
    CRect GetPageRect(UINT index) const;
    bool FindPageRect(CPoint point, UINT& index) const;

    virtual void OnPreviewClose();
    virtual void OnPreviewPrint();

protected:
    // Of the page's size on the screen, as cx / cy.
    virtual CSize GetZoomScale(UINT state) const;
    void OnDraw(CDC* dc) override;
    void OnSize(UINT type, int width, int height);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnDestroy();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    // Printer or range have changed: the view lays out its pages anew.
    void Restart();

    UINT m_nPages = 1; // side by side

private:
    bool PreparePaper(CView& printed);
    void BeginPrinting();
    std::shared_ptr<Surface> GetPage(UINT page);
    CSize GetPaperOnScreen() const;
    void PlacePages();
    void EndPrinting();

    CView* m_pPrintView = nullptr;
    std::unique_ptr<CPrintInfo> m_pPreviewInfo;
    std::unique_ptr<CDialogBar> m_pToolBar;
    std::unique_ptr<CPrintPreviewState> m_state;
    std::map<UINT, std::shared_ptr<Surface>> m_pictures;
    PrinterPage m_paper;
    CDC m_measuringDC; // the printer as OnBeginPrinting sees it
    UINT m_nZoomState = 0;

    DECLARE_MESSAGE_MAP()
};
