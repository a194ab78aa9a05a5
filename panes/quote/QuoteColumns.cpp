/*
 * Holds the fields of a quote table's columns at the title level shown, and edits the stored set
 * they come from. Load creates the title list named in the settings and has ShowLevel fill
 * m_fields, which GetField reads. The message column is not part of the set but is put behind it
 * when the settings ask for it. Edits are made on a copy from CopySet and go through SaveSet.
 */
#include "panes/quote/QuoteColumns.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/symbols/Title.h"
#include "panes/quote/QuoteFieldList.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteTablePane.h"
#include "services/StockMgr.h"
#include "services/TitleList.h"
#include "ui/grid/FieldRoles.h"

CQuoteColumns::CQuoteColumns(const IQuoteTablePane& pane)
    : m_pane(pane)
{
}

CQuoteColumns::~CQuoteColumns() = default;

bool CQuoteColumns::Load()
{
    auto& settings = *m_pane.GetQuoteModeData();
    m_titles = GetSymbolHub() ? GetSymbolHub()->CreateTitleList(settings.GetTitleListID()) : nullptr;
    if (!m_titles)
        return false;
    // Widths are stored by position, so they no longer fit once the number of columns differs.
    if (auto count = m_titles->GetCount() + (settings.GetShowMessageField() ? 1 : 0);
        settings.GetColumnWidthCount() != count)
        settings.ResetColumnWidths(count);
    ShowLevel(m_level);
    return true;
}

bool CQuoteColumns::Contains(int field) const
{
    auto* settings = m_pane.GetQuoteModeData();
    if (!settings || !m_titles)
        return false;
    if (field == FieldMessage && settings->GetShowMessageField())
        return true;
    // Searches every level, so a field counts even if the level shown doesn't have it.
    for (int level = m_titles->GetLevelCount() - 1; level >= 0; --level) {
        for (int column = 0; column < m_titles->GetCount(); ++column) {
            if (m_titles->GetFieldID(level, column) == field)
                return true;
        }
    }
    return false;
}

void CQuoteColumns::ShowLevel(int level)
{
    m_fields.clear();
    if (!m_titles)
        return;
    // Load passes the level shown before, which the new set may lack: level 2 of a set with two
    // levels becomes 0.
    m_level = level < m_titles->GetLevelCount() ? level : 0;
    for (int column = 0; column < m_titles->GetCount(); ++column)
        m_fields.push_back(m_titles->GetFieldID(m_level, column));
    if (m_pane.GetQuoteModeData()->GetShowMessageField())
        m_fields.push_back(FieldMessage);
}

int CQuoteColumns::GetField(int column) const
{
    // 0 stands for no column, so callers may pass an index that is out of range.
    return column >= 0 && column < GetCount() ? m_fields[column] : 0;
}

void CQuoteColumns::Freeze()
{
    if (!m_titles)
        return;
    auto& settings = *m_pane.GetQuoteModeData();
    auto startsWithCodeAndName
        = m_titles->GetFieldID(0, 0) == market::FieldId && IsSymbolLabelField(m_titles->GetFieldID(0, 1));
    m_frozenCount = startsWithCodeAndName ? 2 : 1;
    // The first scrolling column must lie behind the frozen ones and before the last. With 8
    // columns, 2 of them frozen, 2 to 6 are kept and anything else goes back to 2.
    if (settings.GetFirstCol() < m_frozenCount || settings.GetFirstCol() >= m_titles->GetCount() - 1)
        settings.SetFirstCol(m_titles->GetCount() < 2 ? 0 : m_frozenCount);
}

// ---- The set itself

std::unique_ptr<CQOTitle> CQuoteColumns::CopySet() const
{
    // A copy, so that the manager's own set stays unchanged while fields are edited. Null if no
    // titles are loaded or the manager has no set with that id.
    auto* set = m_titles ? m_titles->GetTitleMgr()->GetTitle(m_titles->GetID()) : nullptr;
    return set ? std::make_unique<CQOTitle>(*set) : nullptr;
}

bool CQuoteColumns::InsertField(int after, int field)
{
    auto set = CopySet();
    // With no set to change this is true as well; false means that saving failed.
    return !set || SaveSet(*set, WithFieldAfter(set->GetFieldList(), after, field));
}

bool CQuoteColumns::DeleteColumn(const CQOTitle& seen, int column)
{
    auto set = CopySet();
    // The column was picked in `seen`. If another set has been loaded since, nothing is deleted;
    // if the same set has changed, FindSeenColumn looks up where the column is now.
    if (!set || set->GetID() != seen.GetID())
        return true;
    auto fields = set->GetFieldList();
    return SaveSet(*set, WithoutColumn(fields, FindSeenColumn(fields, seen.GetFieldList(), column)));
}

bool CQuoteColumns::SaveSet(CQOTitle& set, const CString& fields)
{
    auto& manager = *m_titles->GetTitleMgr();
    set.ChangeTitleField(fields);
    auto sets = manager.GetTitleList();
    // The manager saves its sets as a whole list, so the edited copy takes the place of the one
    // with the same id. A system set is saved by itself and doesn't use this list.
    std::ranges::replace_if(sets, [&set](auto& other) { return other.GetID() == set.GetID(); }, set);
    auto isSaved = set.IsSystemTitle() ? manager.SaveSysTitleList(set) : manager.SaveTitleList(sets);
    // Everybody reads the file again, which also takes back what could not be saved.
    QOSCall("", -1, QOSC_Titles);
    return isSaved;
}
