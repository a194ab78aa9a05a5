#pragma once

#include "platform/text/string.h"

#include <memory>
#include <vector>

class CQOTitle;
class CTitleList;
class IQuoteTablePane;

// The columns of a quote table: those of its title set, at one of their levels, and the messages behind them.
class CQuoteColumns {
public:
    explicit CQuoteColumns(const IQuoteTablePane& pane);
    ~CQuoteColumns();

    bool Load(); // the set that the settings name; false: there is none
    CTitleList* GetTitles() const { return m_titles.get(); } // null without a set
    bool Contains(int field) const; // at any level

    void ShowLevel(int level); // beyond the last: the first
    int GetLevel() const { return m_level; }
    int GetCount() const { return static_cast<int>(m_fields.size()); }
    int GetField(int column) const; // at that level; 0 outside

    // Code and name stay on the left while the others are shifted.
    void Freeze();
    int GetFrozenCount() const { return m_frozenCount; }

    // ---- The set itself, which all panes that show it share. False: the change could not be saved.
    std::unique_ptr<CQOTitle> CopySet() const; // null when it is gone
    bool InsertField(int after, int field);
    bool DeleteColumn(const CQOTitle& seen, int column); // of the set as the user saw it

private:
    bool SaveSet(CQOTitle& set, const CString& fields);

    const IQuoteTablePane& m_pane;
    std::unique_ptr<CTitleList> m_titles;
    int m_level = 0;
    std::vector<int> m_fields;
    int m_frozenCount = 2;
};
