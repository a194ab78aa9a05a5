#pragma once

#include "libs/qoSymbol/ListID.h"

// Sets type and id, then name and symbols as the list manager has them.
void SetListIDFromKey(CListID* list, int type, const CString& id);
// Fills name and symbols; a name that is there stays.
void LoadListIDSymbols(CListID& list);
// Keeps a user list that came with a page. A list of that name that the user has already is never replaced: 0.
int SaveUserSymbolList(CListID& list);
// False, and the name untouched, when there is no such list.
BOOL GetListDisplayName(int type, const CString& id, CString& name);
