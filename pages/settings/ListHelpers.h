#pragma once

#include "libs/symbols/ListID.h"
#include "platform/base/types.h"

#include <vector>

// Sets type and id, then name and symbols as the list manager has them.
void SetListIDFromKey(CListID* list, int type, const CString& id);
// Fills name and symbols; a name that is there stays.
void LoadListIDSymbols(CListID& list);
// Keeps a user list that came with a page. A list of that name that the user has already is never replaced: 0.
int SaveUserSymbolList(CListID& list);
int SaveUserSymbolLists(std::vector<CListID>& lists); // the same for several, at once
// A list of the user that is gone has the default list's name. False, and the name untouched, for a group that is gone.
BOOL GetListDisplayName(int type, const CString& id, CString& name);
CString GetCloudListName(const CString& id); // of "group,list" or "list"
// Whether lists of that type may have other symbols after this notification of the login service. The holdings come
// with the trade login, and change with each fill.
bool ChangesLists(int listType, WPARAM kind, LPARAM payload);
