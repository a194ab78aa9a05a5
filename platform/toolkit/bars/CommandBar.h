#pragma once

#include "platform/toolkit/bars/Control.h"

class CMenu;

// Posted by a bar to itself when many changes need one layout.
constexpr UINT WM_XTP_DELAYEDLAYOUT = WM_USER + 0x2470;

// What tool bars, menu bars and pop-ups have in common: a window with a list of controls.
class CXTPCommandBar : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPCommandBar)

    CXTPCommandBar();
    ~CXTPCommandBar() override;

    CXTPControls* GetControls() { return &m_controls; }
    const CXTPControls* GetControls() const { return &m_controls; }
    virtual CXTPControl* HitTest(CPoint point) const;

    CXTPCommandBars* GetCommandBars() const { return m_bars; }
    void SetCommandBars(CXTPCommandBars* bars) { m_bars = bars; }
    // The window that gets notifications and commands and answers updates: that of the bars, else the owner.
    CWnd* GetOwnerSite() const;
    void SetOwnerSite(CWnd* site) { m_site = HandleOf(site); }

    CXTPPaintManager* GetPaintManager() const; // its own, else the process-wide one
    void SetPaintManager(CXTPPaintManager* manager); // takes it over

    XTPBarType GetType() const { return m_type; }
    XTPBarPosition GetPosition() const { return m_position; }
    BOOL IsVertical() const { return m_position == xtpBarLeft || m_position == xtpBarRight; }
    UINT GetBarID() const { return m_barId; }
    void SetBarID(UINT id) { m_barId = id; }
    const CString& GetTitle() const { return m_title; }
    void SetTitle(const char* title) { m_title = title; }
    CSize GetIconSize() const { return m_iconSize; }
    void SetIconSize(CSize size);
    CSize GetButtonSize() const;
    void SetButtonSize(CSize size);
    BOOL IsTextBelowIcons() const { return m_isTextBelow; }
    void ShowTextBelowIcons(BOOL below);

    // Replaces the content.
    void LoadMenu(CMenu* menu);
    BOOL LoadToolBar(UINT id); // with the icons of the same id, unless these are known
    void SetButtons(const UINT* ids, int count); // 0: a separator
    // Sends WM_XTP_POPUPOPENING, then asks the update handlers for every control.
    void Prepare();
    void UpdateControls(CCmdTarget* target, BOOL disablesUnhandled);
    // Whether commands without any handler are grey; by default where the site is a frame. Pop-ups follow their
    // parents.
    void SetDisablesUnhandled(BOOL disables) { m_disablesUnhandled = disables; }
    BOOL DisablesUnhandled() const;

    // ---- Selection and tracking
    CXTPControl* GetSelected() const { return m_selected; }
    void SetSelected(CXTPControl* control, BOOL isKeyboard = FALSE);
    BOOL IsSelectedByKeyboard() const { return m_isKeyboard; }
    CXTPControl* GetPressed() const { return m_pressed; }
    virtual CXTPControl* GetPoppedUp() const; // the control whose pop-up is open
    BOOL IsTrackingMode() const { return m_isTracking; }
    // Keys come here from now on, before the focused window.
    virtual void SetTrackingMode(BOOL on);
    virtual int ProcessSpecialKey(XTPSpecialKey key);
    virtual int OnHookKeyDown(UINT key, LPARAM lParam);
    // While it is open, keys that it leaves alone go on to the focused window.
    virtual BOOL SharesKeyboard() const { return FALSE; }
    void SelectNext(int step);
    // The control whose underlined letter this is; several take turns.
    CXTPControl* FindMnemonic(char32_t character) const;

    // Tells the site: code 100, then the command unless the site handled that.
    static void NotifyExecute(HWND site, HWND bar, CXTPControl* control);

    // For a pop-up: the control that it belongs to.
    CXTPControlPopup* GetParentControl() const { return m_parentControl; }
    void SetParentControl(CXTPControlPopup* control) { m_parentControl = control; }
    CXTPCommandBar* GetParentCommandBar() const;

    virtual CXTPCommandBar* Clone() const;
    virtual void Copy(const CXTPCommandBar* source);
    // Destroys the window and deletes the object as soon as none of its handlers runs.
    void Free();

    virtual void OnRecalcLayout() { }
    // One layout for many changes.
    void DelayLayout();
    void DelayRedraw();
    void RedrawControl(const CXTPControl* control);

    BOOL PreTranslateMessage(MSG* message) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    virtual void DrawCommandBar(CDC* dc, const CRect& clip);
    void SetPressed(CXTPControl* control);
    // The letter that a key stands for in captions.
    static char32_t GetMnemonicOf(UINT key);

    void OnDestroy();
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    LRESULT OnSecondPress(WPARAM wParam, LPARAM lParam);
    void OnCancelMode();
    void OnCaptureChanged(CWnd* window);
    HBRUSH OnCtlColor(CDC* dc, CWnd* window, UINT kind);
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    LRESULT OnDelayedLayout(WPARAM wParam, LPARAM lParam);
    LRESULT OnIdleUpdate(WPARAM wParam, LPARAM lParam);
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    DECLARE_MESSAGE_MAP()

    XTPBarType m_type = xtpBarTypeNormal;
    XTPBarPosition m_position = xtpBarTop;

private:
    friend class CXTPControls;
    friend class CXTPCommandBars;
    friend class CXTPPopupBar;
    friend class CXTPToolBar;
    void ForgetControl(CXTPControl* control);
    int OfferSpecialKey(UINT key); // to ProcessSpecialKey, when it is one

    CXTPControls m_controls { this };
    CXTPCommandBars* m_bars = nullptr;
    HWND m_site = nullptr;
    std::unique_ptr<CXTPPaintManager> m_paintManager;
    CXTPControlPopup* m_parentControl = nullptr;
    CXTPControl* m_selected = nullptr;
    CXTPControl* m_pressed = nullptr;
    UINT m_barId = 0;
    CString m_title;
    CSize m_iconSize { 16, 16 };
    CSize m_buttonSize;
    BOOL m_isTextBelow = FALSE;
    BOOL m_isKeyboard = FALSE;
    BOOL m_isTracking = FALSE;
    std::optional<BOOL> m_disablesUnhandled;
    bool m_isLayoutDue = false;
    CBrush m_fieldBrush;
    COLORREF m_fieldColor = CLR_NONE;
};
