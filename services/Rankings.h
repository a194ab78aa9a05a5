#pragma once

class CStockList;
class DataNotify;

// For the notifications of symbols, by which the service may tell of a ranking, too: has the list new members?
bool HasNewMembers(CStockList& list, const DataNotify& notify);
