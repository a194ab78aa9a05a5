#pragma once

#include "libs/controls/IconButton.h"
#include "platform/ctl/tooltip.h"
#include "platform/toolkit/side/ShortcutBar.h"
#include "platform/toolkit/side/TaskPanel.h"
#include "web/user/UserHtmlSink.h"
#include "web/warrants/SearchSettings.h"

struct CPageRule;

// The warrant search: the site's search pages and the user's lists behind a row of buttons. What they find goes to the
// lists beside it. It can be folded to a strip.
class CUserHtmlSinkEx : public CUserHtmlSink {
public:
    CUserHtmlSinkEx(CUserPaneWnd& pane, const CPageRule& rule);

    void ShowActiveItem();

    void OnPageHook(const CString& symbols) override;
    void SetPaneValue(const CString& name, const CString& value) override;
    void GetPaneValue(const CString& name, CString& value) override;

private:
    void ResizeControl(int width, int height) override;

    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    LRESULT OnShortcutNotify(WPARAM code, LPARAM item);
    LRESULT OnListChosen(WPARAM, LPARAM item);
    LRESULT OnLoginMessage(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnCmdCollapse();

    bool IsFolded() const;
    const SearchItem* GetActiveItem() const;
    void UpdateCollapseButton();
    void FillSymbolLists();
    CString ReadWarrantsOfList() const;

    const bool m_isHongKong;
    const std::vector<SearchItem> m_items;
    CXTPShortcutBar m_bar;
    CXTPTaskPanel m_listPanel;
    CQOTwoStateBtn m_foldButton;
    CToolTipCtrl m_tips;
    std::vector<CString> m_lists; // their ids, as the panel shows them
    CString m_chosenList;
    CString m_shownSymbols;

    DECLARE_MESSAGE_MAP()
};
