#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "panes/quote/warrants/WarrantConditions.h"
#include "platform/dlg/dialog.h"
#include "ui/SymbolEditToolBar.h"
#include "ui/UIEditBox.h"

#include <array>

class CColorSet;

// The strip above the warrants of a stock: the underlying, and what is assumed about it.
class CConditionSetDlg : public CDialog {
public:
    // Hears of conditions that the user has asked for; the strip may be gone afterwards.
    explicit CConditionSetDlg(std::function<void(const WarrantConditions&)> onApply);
    ~CConditionSetDlg() override;

    BOOL CreateStrip(CWnd* parent);
    // How high it is in that width. Its font gets smaller before the conditions take more rows.
    int FitInto(int width);
    void ApplyLooks(const CColorSet& colors, CFont& font);

    WarrantConditions GetConditions() const;
    void SetConditions(const WarrantConditions& conditions);

protected:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnOK() override { } // neither key closes it
    void OnCancel() override { }
    void OnSize(UINT type, int width, int height);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    BOOL OnEraseBkgnd(CDC* dc);
    void OnCalculate() { Apply(); }
    DECLARE_MESSAGE_MAP()

private:
    struct Flow {
        std::array<CPoint, 3> places; // of the conditions: left, and row below the underlying
        int rows = 1;
        int width = 0; // of the widest row
    };

    void Apply();
    void UseFont(const LOGFONT& face);
    CString GetLabel(int id) const;
    CSize MeasureText(const CString& text) const;
    int GetBoxWidth() const;
    int GetBoxHeight() const;
    Flow FlowConditions(int room) const;
    void Arrange();
    CUIEditBox& GetBox(WarrantInput input);

    std::function<void(const WarrantConditions&)> m_onApply;
    CString m_underlying;
    CQOSymbolEditToolBar m_symbolBar;
    CUIEditBox m_price, m_volatility, m_holdingDays;
    CQOIconButton m_calculate;
    CQOToolTip m_tip;
    LOGFONT m_wantedFont {};
    std::unique_ptr<CFont> m_font; // that or a smaller one
    int m_fittedWidth = 0;
    CBrush m_background;
    COLORREF m_backColor = 0, m_textColor = 0;
    bool m_isApplying = false; // its message takes the focus from the boxes, which would apply again
};
