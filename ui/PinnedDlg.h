#pragma once

#include "libs/controls/CaptionDlg.h"

// A floating window that stays usable beside modal dialogs and hides instead of closing. A pin in its caption keeps it
// on top.
class CPinnedDlg : public COwnerDrawCaptionDlg {
public:
    DECLARE_DYNAMIC(CPinnedDlg)

    virtual void Hide() = 0;
    bool IsTopMost() const { return m_isTopMost; }
    // Greater than that of all in which the user was before he came to this one, also in earlier runs. 0: never.
    std::int64_t GetActivation() const { return m_activation; }

    BOOL OnInitDialog() override;
    void OnOK() override { }
    void OnCancel() override { Hide(); }

protected:
    CPinnedDlg(UINT templateId, bool isTopMost);

    bool IsOpenIn(const CWnd* owner) const; // the user sees it, and it belongs to that main frame
    // Hidden, in the middle of the owner's screen, of which it takes that share. One that is there stays, but who asks
    // for it in another main frame may trade for somebody else: it is made anew for him. False: it can't be now.
    bool ProvideIn(CWnd* owner, CSize percent);
    void Reveal(); // also when it is minimised
    void ApplyTopMost(); // once it is shown
    void SetTopMost(bool isTopMost) { m_isTopMost = isTopMost; } // before it is shown
    CRect GetContentRect() const; // without the edge by which it is sized
    CRect GetPinRect() const; // in the window, as the caption
    void DrawTitleBarDetail(CDC* dc, const CCaptionRect& caption) override;

    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnNcLButtonDown(UINT hitTest, CPoint screen);
    DECLARE_MESSAGE_MAP()

private:
    bool IsOnPin(CPoint screen) const;
    bool IsBehind(const CWnd* owner) const;
    void SetupToolTip() override;
    void ToggleTopMost();
    void ShowMenu(CPoint screen); // its own, as on its caption

    void OnSysCommand(UINT id, LPARAM lParam);
    void OnContextMenu(CWnd* window, CPoint screen);
    void OnNcMouseMove(UINT hitTest, CPoint screen);
    void OnActivate(UINT state, CWnd* other, BOOL minimized);

    std::int64_t m_activation = 0;
    std::int64_t m_activeSince = 0; // on the steady clock
    std::int64_t m_leftAt = 0; // 0: it is active
    bool m_isTopMost;
    bool m_isPinHot = false;
};
