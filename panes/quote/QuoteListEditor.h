#pragma once

#include "platform/afx.h"

class CDialog;
class CQuoteModeData;
class CQuoteRowTable;
class CStockList;
struct CQOSymbolList;

// The pane whose list is edited.
class IQuoteListPane {
public:
    virtual CQuoteModeData* GetQuoteModeData() const = 0;
    virtual CStockList* GetListHolder() = 0;
    // Builds the rows anew; `order` has the position of each.
    virtual void ShowEditedList(const std::vector<UINT>& order, int cursorRow) = 0;
    virtual void ShowCursorSymbol() = 0; // on the screen, and to the page

protected:
    ~IQuoteListPane() = default;
};

// Lets the user change his list at the cursor of its rows. They keep the places that they had, sorted or not.
class CQuoteListEditor {
public:
    CQuoteListEditor(CWnd& window, IQuoteListPane& pane, CQuoteRowTable& rows);

    bool CanEdit() const { return GetUserList() != nullptr; }
    // Not yet saved. False: nothing changed. The pane may end in them.
    bool DoDeleteSymbolInList();
    bool DoMoveSymbol(bool isDown);
    bool DoInsertSymbol(const CString& symbol, bool isBefore); // the cursor goes to it
    bool DoReplaceSymbolInList(const CString& symbol);
    void Save(const char* caller);

    void Run(CDialog& dialog); // which edits the list; saved afterwards. Ends with the pane.
    bool IsRunning() const { return m_dialog != nullptr; }
    void Cancel();

    // The list as a whole, with those around it. Lists in the cloud are the user's, too.
    CQOSymbolList* FindStoredList() const; // null: he may not change it
    void EditStoredList();

private:
    CStockList* GetUserList() const; // null: it is no list of the user
    bool RefusesListed(const CString& symbol);

    CWnd& m_window;
    IQuoteListPane& m_pane;
    CQuoteRowTable& m_rows;
    CDialog* m_dialog = nullptr;
};
