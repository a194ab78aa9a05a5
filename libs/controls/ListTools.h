#pragma once

#include "platform/ctl/listctrl.h"
#include "platform/dlg/dialog.h"
#include "platform/res/texts.h"

#include <functional>
#include <optional>
#include <vector>

// What dialogs with lists have in common.

int GetSelectedRow(const CListCtrl& list); // the first; -1: none
void SelectRow(CListCtrl& list, int row); // that one alone, and scrolls to it
std::vector<int> GetSelectedRows(const CListCtrl& list);
void PrepareList(
    CListCtrl& list, std::initializer_list<std::pair<DialogText, int>> columns); // headings with their widths
// The last column takes what the others leave.
void FillLastColumn(CListCtrl& list);
// Arrow and page keys in the search field move the selection in the list below it. True: the message is done.
bool PassKeysToList(CDialog& dialog, const MSG& message, int editId, CListCtrl& list);

constexpr int LongestListName = 48; // in units; more don't fit QOSymbolListInfo

// A name for something, checked before the dialog closes: `refuse` says what is wrong, or nothing. None when cancelled.
std::optional<CString> AskForName(CWnd* parent, const CString& title, const CString& name,
    std::function<CString(const CString&)> refuse, int longest = 60);
