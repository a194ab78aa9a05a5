#pragma once

#include "platform/toolkit/bars/ToolBar.h"
#include "ui/GroupComboBinder.h"
#include "ui/SymbolBox.h"

// Commands that stand for several controls on a bar.
enum ToolGroup : UINT {
    SymbolListGroup = 5001,
    SymbolBoxGroup = 5011,
    PaneKindGroup = 5021,
    BookmarkGroup = 25341,
};

// The controls of those groups.
enum ToolControl : UINT {
    ListCategoryBox = 5003,
    ListMemberBox = 5004,
    ApplyListButton = 5005,
    SymbolBox = 5013,
    SwitchSymbolButton = 5014,
    SearchSymbolButton = 5015,
    TrendPageButton = 5016,
    ChartPageButton = 5017,
    PaneKindBox = 5023,
    BookmarkBox = 25348,
};

// Plain buttons that vanish while their bar stands upright.
class CQOControlButton : public CXTPControl {
public:
    DECLARE_DYNCREATE(CQOControlButton)
    XTPControlType GetType() const override { return xtpControlButton; }
    void OnCalcDynamicSize(DWORD mode) override;
};

// A tool bar of the main frame. The site asks it first when a control is to be made.
class CQOToolBar : public CXTPToolBar {
public:
    DECLARE_DYNCREATE(CQOToolBar)

    void SetButtonsWithText(bool on) { m_hasText = on; }
    // True: the request was one of this bar's own; its group stands there already.
    bool CreateGroupControl(XTPCREATECONTROL& request);
    // After the buttons were loaded: the place-holders of the groups go.
    virtual void FinishLayout();
    void RemoveControlGroups(); // before they are loaded anew

    CQOSymbolEditComboBox* GetSymbolBox() const { return FindBox<CQOSymbolEditComboBox>(SymbolBox); }
    CXTPControlComboBox* GetPaneKindBox() const { return FindBox<CXTPControlComboBox>(PaneKindBox); }
    CXTPControlComboBox* GetBookmarkBox() const { return FindBox<CXTPControlComboBox>(BookmarkBox); }
    CGroupComboBinder* GetBinder() const { return m_binder.get(); }
    void ReloadGroupCombos();
    bool RefreshPaneKinds();

    void Copy(const CXTPCommandBar* source) override { CXTPToolBar::Copy(source); }
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    void OnRButtonDown(UINT flags, CPoint point);
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

private:
    template <class Box>
    Box* FindBox(UINT id) const { return dynamic_cast<Box*>(GetControls()->FindControl(id)); }
    void AddButton(UINT id);
    void AddSymbolListGroup();
    void AddSymbolBoxGroup();
    void AddPaneKindGroup();
    void AddBookmarkGroup();
    int GetTextWidth(const char* text) const;

    bool m_hasText = false;
    std::vector<UINT> m_groups; // those that stand on the bar
    std::unique_ptr<CGroupComboBinder> m_binder;
};

// The bar of a full screen: the buttons of the missing caption stand at its end.
class CFullScreenToolBar : public CQOToolBar {
public:
    DECLARE_DYNCREATE(CFullScreenToolBar)
};

// As wide as the longest text. With `minimum` at least that wide.
void FitDropDownWidth(CXTPControlComboBox* box, int minimum = 0, bool setsControlWidth = true);

// Whether users are offered that kind of pane.
bool IsPaneKindHidden(int kind);
CString GetPaneKindName(int kind);
constexpr int PaneKindCount = 17;

// What the user may put on his own bars; 0 is a separator.
const std::vector<UINT>& GetToolBarCommandList();
