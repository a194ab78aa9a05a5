#pragma once

#include "platform/toolkit/bars/ToolBar.h"
#include "platform/toolkit/core/PaintManager.h"

class CQOSymbolEditComboBox;

constexpr UINT SymbolComboId = 5030;
constexpr UINT PaneSymbolBarId = 8162;
constexpr UINT WM_SYMBOLBAR_DUE = WM_USER + 0x267; // to the owner: a delayed show falls due

// A flat look in the colors of the pane that the bar lies on.
class CToolBarPaintManager : public CXTPPaintManager {
public:
    CToolBarPaintManager();

    CSize DrawControlComboBox(CDC* dc, CXTPControlComboBox* combo, BOOL draw) override;
    COLORREF GetControlEditBackColor(CXTPControl*) override { return m_crBarBack; }
    void FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar) override;
    void DrawRectangle(CDC* dc, CRect rect, int selected, int pressed, BOOL isEnabled, int checked, BOOL isPoppedUp,
        XTPBarType type, XTPBarPosition position) override;

    COLORREF m_crBarBack;
    COLORREF m_crBarText;
};

// A bar with one symbol box, for panes. The owner hears XTP_NOTIFY_EXECUTE from SymbolComboId and reads the text.
class CQOSymbolEditToolBar : public CXTPToolBar {
public:
    DECLARE_DYNCREATE(CQOSymbolEditToolBar)

    // The window, the flat look and the box.
    bool CreateSymbolBar(CWnd* parent, UINT id = PaneSymbolBarId, int width = 110);
    void CreateSymbolCombo(int width);
    CQOSymbolEditComboBox* GetSymbolCombo() const { return m_pSymbolCombo; } // for its filters
    bool IsComboWindow(const CWnd* window) const;

    CString GetSymbolText() const;
    void SetSymbolText(const CString& text);
    // The id of what was entered. When that isn't clear, or the user asked for more, he picks it in the search dialog;
    // false when he doesn't.
    bool ResolveSymbol(CString& symbol);

    void SetBackColor(COLORREF color);
    void SetTextColor(COLORREF color);
    CFont* SetBarFont(CFont* font);

    void ApplyToCombo(int width);
    int MeasureComboWidth(const CString& text);
    CSize CalcLayout() { return CalcSize(SHRT_MAX, FALSE); }

    void ShowBar(bool isDelayed, bool takesFocus);
    void HideBar(bool cancelsPending);

    CRect GetToolBarBorder() override { return { 1, 1, 1, 1 }; }
    int ProcessSpecialKey(XTPSpecialKey key) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnTimer(UINT_PTR id);
    LRESULT OnIdleUpdate(WPARAM, LPARAM) { return 0; }
    DECLARE_MESSAGE_MAP()

private:
    CToolBarPaintManager* GetFlatLook() const { return dynamic_cast<CToolBarPaintManager*>(GetPaintManager()); }
    int MeasureText(const CString& text);

    CQOSymbolEditComboBox* m_pSymbolCombo = nullptr; // the bar's controls own it
    bool m_bShowPending = false;
};
