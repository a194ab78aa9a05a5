#pragma once

#include "platform/coll/arrays.h"

#include <memory>
#include <set>
#include <vector>

class CWnd;

// The quote fields of one column, stacked from the top; at most 0 = none.
struct QOTitleField {
    std::int32_t level[3] = {};
    bool operator==(const QOTitleField&) const = default;
};

// A named set of columns of a quote list. Written as "1,2,48:78,51": columns by ",", levels by ":".
class CQOTitle {
public:
    CQOTitle() = default;
    CQOTitle(
        const CString& id, const CString& name, const CString& fields, int cycleSeconds = 0, bool isSystem = false);
    virtual ~CQOTitle() = default;

    const CString& GetID() const { return m_id; }
    const CString& GetName() const { return m_name; }
    const CString& GetDispName() const { return m_name; }
    void SetName(const CString& name) { m_name = name; }
    int GetCount() const { return static_cast<int>(m_columns.size()); }
    int GetTitleField(int column, QOTitleField* field) const;
    int GetCycleTime() const { return m_cycleSeconds; }
    void SetCycleTime(int seconds) { m_cycleSeconds = seconds; }
    CString GetFieldList() const;
    void ChangeTitleField(const CString& fields);
    bool IsSystemTitle() const { return m_isSystem; }
    void Copy(const CQOTitle& other) { *this = other; }
    // Cycle time and fields; neither id nor name.
    bool operator!=(const CQOTitle& other) const
    {
        return m_cycleSeconds != other.m_cycleSeconds || m_columns != other.m_columns;
    }

    virtual int GetFieldName(int field, char* name) const;

private:
    CString m_id;
    CString m_name;
    std::vector<QOTitleField> m_columns;
    int m_cycleSeconds = 0;
    bool m_isSystem = false;
};

// All column sets: those of the system and the user's own, kept in TitleList.xml.
class CQOTitleMgr {
public:
    int Init(const CString& dataFolder);
    int InitVersion() { return 1; } // the file has had one form so far
    int Update(); // reads the user's sets again

    int GetCount() const { return static_cast<int>(m_titles.size()); }
    CQOTitle* GetTitle(int index) const; // the manager's own, until the sets are saved or read again; null: none
    CQOTitle* GetTitle(const CString& id) const { return GetTitle(IndexOf(id)); }
    CQOTitle* GetDefault() const { return GetTitle(GetDefaultIndex()); }
    int GetDefaultIndex() const { return 0; }

    static constexpr int FieldNameSize = 260;
    static int GetFieldName(int field, char* name); // 0 without a name
    int GetFieldGroupNames(CUIntArray& ids, CStringArray& names) const;
    int GetFieldGroupContent(int group, CUIntArray& fields) const;

    std::vector<CQOTitle> GetTitleList() const;
    int SaveTitleList(const std::vector<CQOTitle>& titles);
    int SaveSysTitleList(const CQOTitle& title); // the user's version of a system set
    bool HasUnsavedTitles() const { return !m_isSaved; }
    CString NewUserID() const; // "USR0001"
    // The user has deleted or renamed it, and pages that were saved before still carry it. Ids alone don't tell: every
    // user counts from the same one.
    bool IsFormer(const CQOTitle& title) const { return m_former.contains({ title.GetID(), title.GetName() }); }

    // ---- Dialogs (TitleDialogs.cpp). Non-zero when the user agreed and something changed.

    int DoTitleEditUI(const CString& id, CWnd* parent = nullptr);
    int DoTitleNewUI(CWnd* parent = nullptr); // the new set comes last
    int DoTitleListUI(CWnd* parent);

private:
    bool Save();
    CString GetFile() const { return m_folder + "\\TitleList.xml"; }
    int IndexOf(const CString& id) const;

    CString m_folder;
    std::vector<std::unique_ptr<CQOTitle>> m_titles;
    std::set<std::pair<CString, CString>> m_former; // ids and names
    bool m_isSaved = true;
};
