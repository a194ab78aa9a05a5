#pragma once

#include "platform/toolkit/bars/ToolBar.h"
#include "ui/BarCommands.h"
#include "ui/BarControls.h"
#include "ui/SymbolListSelector.h"
#include "ui/SymbolSearchBox.h"

#include <span>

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

    CFAPSymbolComboBox* GetSymbolBox() const { return FindBox<CFAPSymbolComboBox>(SymbolBox); }
    CFAPSymbolComboBoxEditCtrl* GetSymbolEdit() const;
    CXTPControlComboBox* GetPaneKindBox() const { return FindBox<CXTPControlComboBox>(PaneKindBox); }
    CXTPControlComboBox* GetBookmarkBox() const { return FindBox<CXTPControlComboBox>(BookmarkBox); }
    SymbolListSelector* GetListSelector() const { return m_listSelector.get(); }
    void ReloadGroupCombos();
    bool RefreshPaneKinds();

    int ProcessSpecialKey(XTPSpecialKey key) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    virtual bool HasBarsMenu() const { return true; } // for the right button
    CXTPControlPopup* AddPopup(UINT id, const CString& caption, CMenu* menu, int position = -1);
    void RemoveControl(UINT id) { GetControls()->Remove(GetControls()->FindControl(id)); }

    void OnRButtonDown(UINT flags, CPoint point);
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

private:
    template <class Box> Box* FindBox(UINT id) const { return dynamic_cast<Box*>(GetControls()->FindControl(id)); }
    void AddButton(UINT id);
    void AddSymbolListGroup();
    void AddSymbolBoxGroup();
    void AddPaneKindGroup();
    void AddBookmarkGroup();
    int GetTextWidth(const char* text) const;

    bool m_hasText = false;
    std::vector<UINT> m_groups; // those that stand on the bar
    std::unique_ptr<SymbolListSelector> m_listSelector;
};

// The simple menu.
class CEazyToolBar : public CQOToolBar {
public:
    DECLARE_DYNCREATE(CEazyToolBar)

    void FinishLayout() override;
};

// The bar of a full screen: the buttons of the missing caption stand at its end.
class CFullScreenToolBar : public CQOToolBar {
public:
    DECLARE_DYNCREATE(CFullScreenToolBar)

    void FinishLayout() override;

protected:
    bool HasBarsMenu() const override { return false; }
};

// The menus of a web workspace.
class CHtmlToolBar : public CQOToolBar {
public:
    DECLARE_DYNCREATE(CHtmlToolBar)

protected:
    bool HasBarsMenu() const override { return false; }
};

// The bar of the report workspace.
class CMatchReportToolBar : public CQOToolBar {
public:
    DECLARE_DYNCREATE(CMatchReportToolBar)

    void FinishLayout() override;
    // A button for each kind of report, and their menu, in place of those before. False: a kind is unknown.
    bool SetReportKinds(std::span<const int> kinds);

protected:
    bool HasBarsMenu() const override { return false; }
};

// The string of a command has three parts.
enum CommandTextPart { DescriptionPart, TipPart, CaptionPart };
CString GetCommandText(UINT id, CommandTextPart part);

// What the user may put on his own bars; 0 is a separator.
const std::vector<UINT>& GetToolBarCommandList();
