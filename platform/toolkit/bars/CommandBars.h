#pragma once

#include "platform/toolkit/bars/MenuBar.h"
#include "platform/toolkit/bars/Shortcuts.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/toolkit/popup/PopupBar.h"
#include "platform/win/control.h"

#include <map>

class CXTPControlGalleryItems;
class BarDrag;
class CXTPDockBar;

struct CXTPCommandBarsOptions {
    BOOL alwaysShowKeyboardCues = TRUE; // else mnemonics are underlined after Alt only
    BOOL showKeysInTips = TRUE;
};

// All bars of one site window: their docking, icons, keys, tips and updates. Counted.
class CXTPCommandBars : public CCmdTarget, private MessageObserver {
public:
    DECLARE_DYNCREATE(CXTPCommandBars)

    CXTPCommandBars();
    ~CXTPCommandBars() override;
    void AddRef() { ++m_references; }
    void Release();

    // Shows a copy of the menu until something is chosen; messages flow on meanwhile. Returns the command, 0 for none,
    // also when `target` has died. Without TPM_RETURNCMD the command is sent to the target, too. `owner` is the frame
    // whose icons and keys are shown, when its bars are not given.
    static UINT TrackPopupMenu(CMenu* menu, UINT flags, int x, int y, CWnd* target, const RECT* exclude = nullptr,
        CWnd* owner = nullptr, CXTPCommandBars* bars = nullptr);
    // The same with a pop-up that the caller built and keeps.
    static UINT TrackPopupMenu(CXTPPopupBar* popup, UINT flags, int x, int y, CWnd* target,
        const RECT* exclude = nullptr, CWnd* owner = nullptr, CXTPCommandBars* bars = nullptr);

    // The bars of that window or of the next parent or owner that has some; null: none.
    static CXTPCommandBars* FromWindow(const CWnd* window);

    // ---- Set-up
    // Sees the site's messages from now on.
    BOOL SetSite(CWnd* site);
    CWnd* GetSite() const { return CWnd::FromHandle(m_site); }
    // The window that fills what bars and panes leave; by default the child with the number of a frame's middle.
    void SetClientWindow(CWnd* client);
    // `isOuter`: before the docked bars, as the status bar.
    void AddSiteLayout(CXTPSiteLayout* layout, BOOL isOuter = FALSE);
    void RemoveSiteLayout(CXTPSiteLayout* layout);

    // ---- Bars
    CXTPToolBar* Add(const char* title, XTPBarPosition position, CRuntimeClass* barClass = RUNTIME_CLASS(CXTPToolBar),
        UINT barId = 0);
    CXTPMenuBar* SetMenu(const char* title, UINT menuId); // again: replaces the content of the same bar
    CXTPMenuBar* SetMenu(const char* title, CMenu* menu);
    CXTPMenuBar* GetMenuBar() const;
    void Remove(CXTPToolBar* bar);
    int GetCount() const { return static_cast<int>(m_toolBars.size()); }
    CXTPToolBar* GetAt(int index) const { return index >= 0 && index < GetCount() ? m_toolBars[index] : nullptr; }
    CXTPToolBar* GetToolBar(UINT barId) const;

    void EnableDocking(BOOL enable = TRUE);
    BOOL IsDockingEnabled() const { return m_canDock; }
    // Into the row of `beside`, behind it; without it into a row of its own.
    void DockCommandBar(CXTPToolBar* bar, XTPBarPosition position, const CXTPToolBar* beside = nullptr);
    void FloatCommandBar(CXTPToolBar* bar, const CRect& onScreen);
    void OnBarVisibilityChanged(CXTPToolBar* bar);
    // The mouse moves the bar until its button is released.
    void BeginDrag(CXTPToolBar* bar, CPoint grip);
    CXTPDockBar* GetDockBar(XTPBarPosition side) const { return m_dockBars[side]; }

    // Through the frame, when the site is one.
    void RecalcFrameLayout();
    // Outer layouts, docked bars, a frame's control bars, the other layouts; the client window gets the rest.
    void LayOutSite();
    void DelayLayout();
    void RedrawCommandBars();
    void UpdateCommandBars(); // at idle

    // ---- What bars share
    CXTPImageManager* GetImageManager() const { return m_images; }
    void SetImageManager(CXTPImageManager* images); // shared
    CXTPToolTipContext* GetToolTipContext() { return &m_tips; }
    CXTPCommandBarsOptions* GetOptions() { return &m_options; }
    CXTPShortcutManager* GetShortcutManager() { return &m_shortcuts; }
    CXTPControlGalleryItems* CreateItems(UINT id); // the same collection for the same id

    // Places and visibility of the bars, and what the user changed on them, under the application's settings.
    void SaveState(const char* profile) const;
    // Restores what it can. Bars and controls that the state does not know keep their place; none gets out of reach.
    BOOL LoadState(const char* profile);
    CString GetState() const;
    BOOL ApplyState(const CString& state);

    // A site that is no frame passes its messages through here first.
    BOOL PreTranslateMessage(MSG* message);

    // ---- Overridable
    virtual void ShowContextMenu(CXTPToolBar* bar, CPoint screen);
    // Puts copies of the controls that found no room into the pop-up.
    virtual void FillOverflowPopup(CXTPToolBar* bar, CXTPPopupBar* popup);

private:
    friend class BarDrag;

    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    void Detach();
    void LayOutBars(CRect& rest);
    void DockInPlace(CXTPToolBar* bar, XTPBarPosition position); // row and order are set
    bool ObserveDrag(UINT message, LPARAM lParam);
    void Settle(CXTPToolBar* bar); // its window into the dock bar or the floating frame that it belongs to

    int m_references = 1;
    HWND m_site = nullptr;
    HWND m_client = nullptr;
    std::vector<CXTPToolBar*> m_toolBars;
    CXTPDockBar* m_dockBars[4] = {};
    std::vector<CXTPSiteLayout*> m_outerLayouts;
    std::vector<CXTPSiteLayout*> m_layouts;
    CXTPImageManager* m_images;
    CXTPToolTipContext m_tips;
    CXTPCommandBarsOptions m_options;
    CXTPShortcutManager m_shortcuts;
    std::map<UINT, std::unique_ptr<CXTPControlGalleryItems>> m_galleryItems;
    BOOL m_canDock = FALSE;
    std::unique_ptr<BarDrag> m_drag;
    bool m_isLayoutDue = false;
    bool m_isLayoutOfUser = false; // who has changed a bar, and expects it
    bool m_isLayingOut = false;
};

// Second base of frames and of windows that carry bars.
class CXTPCommandBarsSiteBase {
public:
    CXTPCommandBarsSiteBase() = default;
    virtual ~CXTPCommandBarsSiteBase();

    CXTPCommandBars* GetCommandBars() const { return m_pCommandBars; }

protected:
    // Once, after the site's window was created.
    BOOL InitCommandBars(CWnd* site, CRuntimeClass* barsClass = RUNTIME_CLASS(CXTPCommandBars));

    CXTPCommandBars* m_pCommandBars = nullptr;
};
