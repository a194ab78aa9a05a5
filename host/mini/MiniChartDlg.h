#pragma once

#include "host/mini/MiniChartPlace.h"
#include "host/mini/MiniChartWnd.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/controls/ToolTip.h"
#include "libs/mini/WindowDrag.h"
#include "platform/dlg/dialog.h"
#include "shell/AppValues.h"
#include "ui/TradingState.h"

class IMiniWindow;

// The floating chart of a symbol of the mini window. While the mouse is away from both, both fade, as far as the user
// wants that. It stays where the user has put it.
class CMiniWVChartDlg : public CDialog, public IColorSetOwner {
public:
    DECLARE_DYNAMIC(CMiniWVChartDlg)

    static constexpr int MostFadeLevels = 10; // invisible

    CMiniWVChartDlg();
    ~CMiniWVChartDlg() override { DestroyWindow(); }

    using CDialog::Create;
    bool Create(CWnd* owner); // hidden
    void SetMiniWindow(IMiniWindow* mini) { m_mini = mini; } // null: it has gone
    void SetSymbol(const CString& symbol);
    void ShowBeside(CPoint anchor, MiniChartSide side);
    void SetFadeLimit(int limit); // the highest level; 0: it never fades
    int GetFadeLevel() const { return m_fadeLevel; }

    CColorSet* GetOwnColorSet() override;

    BOOL OnInitDialog() override;
    void OnOK() override { } // Enter doesn't close it
    void OnCancel() override { ShowWindow(SW_HIDE); }
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void PreInitDialog(DialogTemplate& dialog) override;

private:
    struct Look {
        int state = 0;
        int upLimit = 0;
        int downLimit = 0;
        bool operator==(const Look&) const = default;
    };

    void Arrange();
    void DrawFrame(CDC& dc);
    void PlaceAlertMark(int left);
    void WithdrawAlertMark();
    Look ReadLook();
    std::optional<StateBadge> GetBadge();
    void SetFadeTimer(bool isOn);
    void SetAlpha(int alpha);
    bool IsMouseAtWork() const; // over one of the two windows

    void OnDestroy();
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnShowWindow(BOOL isShown, UINT status);
    LRESULT OnNcHitTest(CPoint point);
    void OnNcLButtonDown(UINT hitTest, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonUp(UINT flags, CPoint point);
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnReload(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    IMiniWindow* m_mini = nullptr;
    CMiniWVChartWnd m_chartWnd;
    CQOToolTip m_toolTip;
    CFont m_captionFont { "Arial", 18, FW_BOLD };
    CFont m_badgeFont { "Arial", 14 };
    CString m_symbol;
    CString m_captionText;
    Look m_lastLook;
    CRect m_captionRect;
    CRect m_closeRect;
    SymbolAlertMark m_alert;
    std::optional<CPoint> m_placedAt; // by the program
    bool m_isMovedByUser = false;
    WindowDrag m_drag;
    int m_fadeLevel = 0;
    int m_fadeLimit = 0;
    bool m_isCloseHot = false;
};
