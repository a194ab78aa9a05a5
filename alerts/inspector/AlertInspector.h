#pragma once

#include "alerts/inspector/AlertListBox.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/controls/FlatScrollbar.h"
#include "platform/doc/bars.h"

// The small frame around it. Closing it hides the inspector.
class CAlertInspectFrame : public CMiniDockFrameWnd {
public:
    DECLARE_DYNCREATE(CAlertInspectFrame)

private:
    void OnClose();
    void OnSize(UINT type, int width, int height);

    DECLARE_MESSAGE_MAP()
};

// Lists the alerts of one symbol, the newest first. The alert manager leads it to the marks beside symbols' names.
class CAlertInspector : public CDialogBar, public IWVSymbolAlertInspector {
public:
    DECLARE_DYNAMIC(CAlertInspector)

    ~CAlertInspector() override;

    bool Create(CFrameWnd& frame); // hidden
    void Hide();

    void Refresh() override;
    void RefreshAndRepaint() override { Refresh(); }
    void SetPosition(CPoint screen) override;
    void ShowInspector(int isShown) override;
    void ClearAlerts() override { m_list.SetRows({}); }
    void SetSymbol(const CString& symbol) override;
    CString GetSymbol() override { return m_symbol; }
    void SetUserValue(int value) override { m_userValue = value; }
    int GetUserValue() override { return m_userValue; }

    CSize CalcDynamicLayout(int, DWORD) override { return m_size; }

private:
    void ListPage(int first);
    void ArrangeColumns();
    void Widen(); // until no text is cut off, as far as the screen goes
    int GetPageSize() const;
    CFontRef* GetTextFont() const;

    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    CAlertListBox m_list;
    CFlatScrollbar m_scrollBar;
    CBrush m_background;
    AlertColumns m_columns;
    CString m_symbol, m_title;
    CSize m_size { 300, 200 };
    int m_first = 0; // alert in the top row; 0 = the newest
    int m_count = 0;
    int m_missingWidth = 0; // for its texts; negative: to spare
    int m_userValue = 0;

    DECLARE_MESSAGE_MAP()
};
