#pragma once

#include "platform/dlg/dialog.h"

class CPropertySheet;
class CTabCtrl;

constexpr DWORD PSH_HASHELP = 0x200;
constexpr DWORD PSH_WIZARD = 0x20;
constexpr DWORD PSH_WIZARDHASFINISH = 0x10;
constexpr DWORD PSH_NOAPPLYNOW = 0x80;
constexpr DWORD PSWIZB_BACK = 1;
constexpr DWORD PSWIZB_NEXT = 2;
constexpr DWORD PSWIZB_FINISH = 4;
constexpr DWORD PSWIZB_DISABLEDFINISH = 8;
constexpr int PSBTN_BACK = 0;
constexpr int PSBTN_NEXT = 1;
constexpr int PSBTN_FINISH = 2;
constexpr int PSBTN_OK = 3;
constexpr int PSBTN_APPLYNOW = 4;
constexpr int PSBTN_CANCEL = 5;
constexpr int PSBTN_HELP = 6;

constexpr UINT PSM_SETCURSEL = WM_USER + 0x65;
constexpr UINT PSM_CHANGED = WM_USER + 0x68;
constexpr UINT PSM_UNCHANGED = WM_USER + 0x6D;
constexpr UINT PSM_SETWIZBUTTONS = WM_USER + 0x70; // lParam: PSWIZB_*
constexpr UINT PSM_PRESSBUTTON = WM_USER + 0x71;
constexpr UINT PSM_GETTABCONTROL = WM_USER + 0x74;
constexpr int ID_PSTABCONTROL = 12320;

// A page's window is made when the page is shown for the first time, so OnInitDialog may never run.
class CPropertyPage : public CDialog {
public:
    DECLARE_DYNCREATE(CPropertyPage)

    CPropertyPage() = default;
    explicit CPropertyPage(UINT templateId, UINT captionId = 0);
    ~CPropertyPage() override;

    virtual BOOL OnSetActive(); // FALSE: the page is passed over
    virtual BOOL OnKillActive(); // exchanges the data; FALSE keeps the page
    virtual BOOL OnApply(); // FALSE keeps the sheet open on this page
    virtual BOOL OnQueryCancel() { return TRUE; }
    virtual void OnReset() { OnCancel(); }
    virtual LRESULT OnWizardBack() { return 0; } // 0 the neighbour, -1 stay, else the template id of the page to go to
    virtual LRESULT OnWizardNext() { return 0; }
    virtual BOOL OnWizardFinish() { return TRUE; } // FALSE keeps the sheet open

    void SetModified(BOOL changed = TRUE); // enables Apply
    CPropertySheet* GetParentSheet() const;

    // A page does not end by itself; the sheet does.
    void OnOK() override { }
    void OnCancel() override { }
    BOOL PreTranslateMessage(MSG* message) override;

    CString m_strCaption; // of the tab; empty: the template's

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    friend class CPropertySheet;
    void MoveInto(const CRect& place); // where it is higher, it scrolls
    void ScrollTo(int top);
    void ScrollToFocus();

    CPropertySheet* m_sheet = nullptr;
    bool m_isModified = false;
    bool m_wasShown = false;
};

struct PROPSHEETHEADER {
    DWORD dwFlags = 0;
    int nStartPage = 0;
};

// Pages behind tabs, or one after another as a wizard. The pages belong to the caller. The buttons are plain child
// windows that stay where a page moves them.
class CPropertySheet : public CWnd {
public:
    DECLARE_DYNCREATE(CPropertySheet)

    CPropertySheet() = default;
    explicit CPropertySheet(const char* caption, CWnd* parent = nullptr, UINT startPage = 0);
    explicit CPropertySheet(UINT captionId, CWnd* parent = nullptr, UINT startPage = 0);
    ~CPropertySheet() override;

    PROPSHEETHEADER m_psh;

    virtual INT_PTR DoModal(); // IDOK, IDCANCEL, ID_WIZFINISH; -1 when the sheet could not be made
    using CWnd::Create;
    BOOL Create(CWnd* parent = nullptr, DWORD style = 0, DWORD exStyle = 0);
    void EndDialog(int result);

    void AddPage(CPropertyPage* page);
    void RemovePage(CPropertyPage* page);
    void RemovePage(int index);
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPropertyPage* GetPage(int index) const;
    int GetPageIndex(const CPropertyPage* page) const;
    int GetActiveIndex() const { return m_active; }
    CPropertyPage* GetActivePage() const { return GetPage(m_active); }
    BOOL SetActivePage(int index);
    BOOL SetActivePage(CPropertyPage* page) { return SetActivePage(GetPageIndex(page)); }
    CTabCtrl* GetTabControl() const; // null in a wizard
    BOOL PressButton(int button);
    void SetWizardButtons(DWORD flags) { PostMessage(PSM_SETWIZBUTTONS, 0, static_cast<LPARAM>(flags)); }
    void SetWizardMode() { m_psh.dwFlags |= PSH_WIZARD; }
    void SetTitle(const char* text);
    BOOL IsWizard() const { return (m_psh.dwFlags & PSH_WIZARD) != 0; }
    // Where the pages stand, in client coordinates.
    CRect GetPageRect() const { return m_pageRect; }

    virtual BOOL OnInitDialog();
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

    CWnd* m_pParentWnd = nullptr;

private:
    friend class CPropertyPage; // tells its changes

    bool CreateSheet(CWnd* parent, DWORD style, DWORD exStyle);
    void CreateTabs();
    void PlacePages(const CWnd* parent);
    void CreateButtons();
    CSize MeasurePages() const;
    bool CreatePage(CPropertyPage& page);
    // The first page from there on, in that direction, that agrees.
    bool ShowPage(int index, int direction);
    bool LeavePage();
    bool ApplyPages();
    void PressOk();
    void PressCancel();
    void PressApply();
    void PressFinish();
    void TurnPage(int direction);
    void ShowWizardButtons(DWORD flags);
    void SetModified(CPropertyPage& page, bool isModified);
    void FocusPage();

    CString m_caption;
    std::vector<CPropertyPage*> m_pages;
    int m_active = -1;
    CRect m_pageRect;
    UINT m_defaultId = IDOK;
    bool m_isModal = false;
    bool m_isEnded = false;
    int m_result = -1;
};
