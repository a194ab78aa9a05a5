#pragma once

#include "platform/text/string.h"

#include <memory>

class CQOTitle;
class CQOTitleMgr;
class CStockMgr;

// A grid's handle on a column set; levels are the fields stacked in a column, 0 the lowest.
class CTitleList {
public:
    CTitleList(CStockMgr* owner, CQOTitleMgr* titles);
    virtual ~CTitleList();

    // The default set when there is no such one; false without that either.
    BOOL LoadByID(const CString& id);

    int GetCount() const;
    int GetCycleTime() const; // seconds
    CString GetID() const;
    CQOTitleMgr* GetTitleMgr() const { return m_titles; }
    int GetFieldID(int level, int column) const; // of the next lower level that has one; 0 = none
    int GetFieldName(int level, int column, char* name) const; // CQOTitleMgr::FieldNameSize; its length
    int GetLevelCount() const; // 0 to 3
    // Against the manager's set. Both flags stay clear when that is gone.
    BOOL IsUpToDate(int& isCycleTimeChanged, int& areFieldsChanged) const;

private:
    std::unique_ptr<CQOTitle> m_title;
    CStockMgr* m_owner;
    CQOTitleMgr* m_titles;
};
