#pragma once

#include "libs/controls/IconButton.h"
#include "platform/ctl/edit.h"

class CQOToolTip;

enum AlertFilterKind : int { FilterBySymbol = 0, FilterByAlertName = 1 };

class IRTMonitorFilterEvent {
public:
    virtual ~IRTMonitorFilterEvent() = default;
    virtual void OnFilterChanged(int kind, CString text) = 0;
};

// The small bar in which the user types what the alerts are filtered by. It tells its owner soon after the last key.
class CRTMonitorFilterWnd : public CWnd {
public:
    bool Create(CWnd& parent, IRTMonitorFilterEvent& sink, CQOToolTip& toolTip);

    void SetFilter(int kind, const CString& text); // also tells the owner
    void SetFonts(CFont* font);
    int GetMinWidth() const;
    void OnColorChanged();

    BOOL PreTranslateMessage(MSG* message) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnKindButton(UINT id);
    void OnClear();
    void OnEditChange();
    void Select(int kind);
    void Report();
    int GetButtonWidth() const;

    CQOTwoStateTextBtn m_symbolButton, m_alertButton;
    CQOTwoStateBtn m_clearButton;
    CEdit m_edit;
    CFont m_editFont;
    IRTMonitorFilterEvent* m_sink = nullptr;
    bool m_isChangePending = false;
    bool m_reportsAtOnce = false;

    DECLARE_MESSAGE_MAP()
};
