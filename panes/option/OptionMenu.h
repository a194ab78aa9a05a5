#pragma once

#include "platform/afx.h"

class CMenu;
class COptionModeData;
class COptionPaneWnd;
class IOptionPane;

// The menus of an option chain, and the commands that choose what it shows or take its contracts elsewhere. While one
// is open all messages flow on, and the pane may have ended afterwards, and this with it.
class COptionMenu : public CCmdTarget {
public:
    COptionMenu(COptionPaneWnd& window, IOptionPane& chain)
        : m_window(window)
        , m_chain(chain)
    {
    }

    void ShowForPane(CPoint screen);
    void ShowForSymbol(const CString& symbol, CPoint screen);
    void ChooseLayout(int layout); // COptionModeData::ShowType

private:
    void ApplyChoice(const std::function<void(COptionModeData&)>& change);

    void OnFontSize(UINT command);
    void OnSettings();
    void OnArrange(UINT command);
    void OnUpdateArrange(CCmdUI* command);
    void OnLayout(UINT command);
    void OnUpdateLayout(CCmdUI* command);
    void OnAddToList();
    void OnExport();

    COptionPaneWnd& m_window;
    IOptionPane& m_chain;
    CString m_symbol; // while a command of its menu runs

    DECLARE_MESSAGE_MAP()
};
