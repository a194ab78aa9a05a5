#pragma once

#include "platform/afx.h"

class CMenu;
class CQuoteColumns;
class CQuoteFeed;
class CQuoteListEditor;
class CQuotePaneWnd;
class CQuoteSorter;
class CStockKey;

// The menus of a quote pane, and those of their commands that change its looks or take its symbols elsewhere. While one
// is open all messages flow on: lists change, and the pane may have ended afterwards, and this with it.
class CQuoteMenu : public CCmdTarget {
public:
    CQuoteMenu(CQuotePaneWnd& pane, CQuoteColumns& columns, const CQuoteFeed& feed, const CQuoteListEditor& editor,
        CQuoteSorter& sorter);

    void ShowForPane(CPoint screen);
    void ShowForColumn(int column, CPoint screen); // -1: behind the last
    void ShowForSymbol(CStockKey& key, const CString& symbol, CPoint screen);

    void AddToLists(); // the symbol of the menu whose command runs, or the one at the cursor

private:
    void DeleteColumn(int column);
    void WarnUnlessSaved(bool areColumnsSaved);

    void OnSwitch(UINT command);
    void OnUpdateSwitch(CCmdUI* command);
    void OnFontSize(UINT command);
    void OnSortMode(UINT command);
    void OnUpdateSortMode(CCmdUI* command);
    void OnExport(UINT command);
    void OnUpdateCopy(CCmdUI* command);

    CQuotePaneWnd& m_pane;
    CQuoteColumns& m_columns;
    const CQuoteFeed& m_feed;
    const CQuoteListEditor& m_editor;
    CQuoteSorter& m_sorter;
    CString m_symbol; // while a command of its menu runs

    DECLARE_MESSAGE_MAP()
};
