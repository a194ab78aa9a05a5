#pragma once

#include "platform/toolkit/core/XtDefs.h"

#include <memory>
#include <vector>

// One thing on a bar or in a menu. Controls belong to their bar's list; those removed inside one of their own calls are
// deleted when it returns.
class CXTPControl : public CObject {
public:
    DECLARE_DYNCREATE(CXTPControl)

    CXTPControl() = default;
    ~CXTPControl() override;

    virtual XTPControlType GetType() const { return xtpControlNone; }

    UINT GetID() const { return m_id; }
    void SetID(UINT id);
    UINT GetIconId() const { return m_iconId ? m_iconId : m_id; }
    void SetIconId(UINT id);
    const CString& GetCaption() const { return m_caption; } // with "&" for the mnemonic
    virtual void SetCaption(const char* caption);
    CString GetTooltip() const; // the caption when none was set
    void SetTooltip(const char* tip) { m_tooltip = tip; }
    const CString& GetDescription() const { return m_description; }
    void SetDescription(const char* text) { m_description = text; }
    const CString& GetParameter() const { return m_parameter; }
    // The key that stands for the command, as menus show it; the accelerator table's when none was set.
    CString GetShortcutText() const;
    void SetShortcutText(const char* text);

    BOOL GetBeginGroup() const { return m_beginsGroup; }
    virtual void SetBeginGroup(BOOL begins);
    virtual BOOL GetEnabled() const { return m_isEnabled; }
    virtual void SetEnabled(BOOL enabled);
    int GetChecked() const { return m_checked; } // 2: undecided
    virtual void SetChecked(int checked);
    BOOL IsRadio() const { return m_isRadio; }
    void SetRadio(BOOL radio);
    BOOL IsVisible() const { return !m_hideFlags; }
    void SetVisible(BOOL visible);
    DWORD GetHideFlags() const { return m_hideFlags; }
    // A change asks the bar for one delayed layout.
    virtual void SetHideFlags(DWORD flags);
    XTPButtonStyle GetStyle() const { return m_style; }
    void SetStyle(XTPButtonStyle style);
    DWORD GetFlags() const { return m_flags; }
    void SetFlags(DWORD flags) { m_flags = flags; }
    int GetWidth() const { return m_width; } // 0: as wide as needed
    virtual void SetWidth(int width);
    BOOL IsTemporary() const { return m_isTemporary; } // made for one opening; never saved
    void SetTemporary(BOOL temporary) { m_isTemporary = temporary; }
    BOOL IsDefault() const { return m_isDefault; } // drawn bold in menus
    void SetDefault(BOOL isDefault) { m_isDefault = isDefault; }

    CXTPCommandBar* GetParent() const { return m_parent; }
    CXTPCommandBars* GetCommandBars() const;
    CXTPPaintManager* GetPaintManager() const;
    int GetIndex() const;
    const CRect& GetRect() const { return m_rect; } // in the bar
    BOOL IsOnPopup() const; // in a menu, not on a tool bar
    BOOL IsFirstInRow() const { return m_isFirstInRow; }

    int GetSelected() const; // 1 by the mouse, 2 by the keyboard
    int GetPressed() const;
    virtual BOOL IsPoppedUp() const { return FALSE; }
    virtual BOOL IsFocused() const { return FALSE; }
    // Whether the mouse and the keys can choose it.
    virtual BOOL IsSelectable() const { return TRUE; }
    // Opens or starts at the press and not at the release.
    virtual BOOL ActsOnPress(CPoint point) const { return FALSE; }

    // ---- What bars call
    virtual void OnCalcDynamicSize(DWORD mode) { }
    virtual CSize GetSize(CDC* dc);
    virtual void SetRect(CRect rect);
    virtual void Draw(CDC* dc);
    virtual void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint());
    virtual void OnExecute();
    virtual BOOL OnSetSelected(int selected);
    virtual void OnMouseHover() { }
    virtual BOOL OnSetPopup(BOOL open) { return FALSE; }
    // A key while the control or its pop-up is tracked: xtpKeyIgnored, xtpKeyTaken, xtpKeyForWindow.
    virtual int OnHookKeyDown(UINT key, LPARAM lParam) { return xtpKeyIgnored; }
    virtual void OnAdded() { } // its bar is known now
    virtual void OnRemoved() { }

    CXTPControl* Clone(BOOL isRecursive = FALSE) const;
    virtual void Copy(const CXTPControl* source, BOOL isRecursive);

    void Redraw();
    void RequestLayout(); // of the bar, when the current message is done

private:
    friend class CXTPControls;
    friend class CXTPControlCall;
    friend class CXTPCommandBar;
    friend class CXTPToolBar;
    friend class CXTPPopupBar;

    CXTPCommandBar* m_parent = nullptr;
    UINT m_id = 0;
    UINT m_iconId = 0;
    CString m_caption;
    CString m_tooltip;
    CString m_description;
    CString m_parameter;
    CString m_shortcut;
    DWORD_PTR m_tag = 0;
    DWORD m_hideFlags = 0;
    DWORD m_flags = 0;
    XTPButtonStyle m_style = xtpButtonAutomatic;
    int m_width = 0;
    int m_checked = 0;
    BOOL m_isRadio = FALSE;
    BOOL m_isEnabled = TRUE;
    BOOL m_beginsGroup = FALSE;
    BOOL m_isTemporary = FALSE;
    BOOL m_isDefault = FALSE;
    BOOL m_isFirstInRow = FALSE;
    CRect m_rect;
    int m_runningCalls = 0;
    bool m_isOrphan = false;
};

// Keeps a control alive while one of its operations runs; false afterwards when its bar has removed it.
class CXTPControlCall {
public:
    explicit CXTPControlCall(CXTPControl* control);
    ~CXTPControlCall();
    CXTPControlCall(const CXTPControlCall&) = delete;
    CXTPControlCall& operator=(const CXTPControlCall&) = delete;
    explicit operator bool() const { return m_control && !m_control->m_isOrphan; }

private:
    CXTPControl* m_control;
};

// What stands on a bar, in order.
class CXTPControls {
public:
    explicit CXTPControls(CXTPCommandBar* bar)
        : m_bar(bar)
    {
    }
    ~CXTPControls() { RemoveAll(); }

    int GetCount() const { return static_cast<int>(m_controls.size()); }
    CXTPControl* GetAt(int index) const { return index >= 0 && index < GetCount() ? m_controls[index] : nullptr; }
    auto begin() const { return m_controls.begin(); }
    auto end() const { return m_controls.end(); }

    // Asks the site for a control of its own first (WM_XTP_CREATECONTROL); caption and texts come from the id's string.
    CXTPControl* Add(XTPControlType type, UINT id, int position = -1, const char* caption = nullptr);
    // Takes the control over. Id 0: it keeps its own.
    CXTPControl* Add(CXTPControl* control, UINT id = 0, int position = -1);
    CXTPControl* AddClone(const CXTPControl* control, int position = -1, BOOL isRecursive = FALSE);
    void Remove(CXTPControl* control);
    void Remove(int index) { Remove(GetAt(index)); }
    void RemoveAll();
    void Move(CXTPControl* control, int position);

    // With `isRecursive` also in the pop-ups below.
    CXTPControl* FindControl(UINT id, BOOL isRecursive = FALSE) const;
    CXTPControl* FindControl(XTPControlType type, UINT id, BOOL isRecursive = FALSE) const;
    int IndexOf(const CXTPControl* control) const;
    CXTPControl* GetNextVisible(const CXTPControl* control) const;
    CXTPCommandBar* GetParent() const { return m_bar; }

    static CXTPControl* CreateControl(XTPControlType type);

private:
    CXTPCommandBar* m_bar;
    std::vector<CXTPControl*> m_controls;
};
