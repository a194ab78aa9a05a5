/*
 * Gives a grid its own copy of a column set, so changes in the manager don't reach it until it
 * loads again. LoadByID takes the copy, and the readers work on that and answer 0 or empty text
 * without one. IsUpToDate compares the copy with the manager's current set, which tells when to
 * load again.
 */
#include "services/TitleList.h"

#include "libs/symbols/Title.h"

#include <cstring>

CTitleList::CTitleList(CStockMgr* owner, CQOTitleMgr* titles)
    : m_owner(owner)
    , m_titles(titles)
{
}
CTitleList::~CTitleList() = default;

BOOL CTitleList::LoadByID(const CString& id)
{
    auto* title = m_titles ? m_titles->GetTitle(id) : nullptr;
    if (!title && m_titles)
        title = m_titles->GetDefault();
    m_title = title ? std::make_unique<CQOTitle>(*title) : nullptr;
    return m_title != nullptr;
}

int CTitleList::GetCount() const
{
    return m_title ? m_title->GetCount() : 0;
}
int CTitleList::GetCycleTime() const
{
    return m_title ? m_title->GetCycleTime() : 0;
}
CString CTitleList::GetID() const
{
    return m_title ? m_title->GetID() : CString();
}

int CTitleList::GetFieldID(int level, int column) const
{
    QOTitleField field;
    // GetCount is 0 without a set, so the column test also keeps m_title from being used while
    // null.
    if (level < 0 || column < 0 || column >= GetCount() || !m_title->GetTitleField(column, &field))
        return 0;
    // A level beyond the top is capped. With the ids 5, 0, 7 on levels 0 to 2, level 1 gives 5 and
    // level 9 gives 7.
    for (level = std::min<int>(level, std::ssize(field.level) - 1); level >= 0; --level) {
        if (field.level[level] > 0)
            return field.level[level];
    }
    return 0;
}

int CTitleList::GetFieldName(int level, int column, char* name) const
{
    *name = '\0';
    auto field = GetFieldID(level, column);
    return field && m_title->GetFieldName(field, name) ? static_cast<int>(std::strlen(name)) : 0;
}

int CTitleList::GetLevelCount() const
{
    int levels = 0;
    for (int column = 0; column < GetCount(); ++column) {
        QOTitleField field;
        if (!m_title->GetTitleField(column, &field))
            return 0;
        // Begins at the count reached so far, since a column can only raise it. Gaps count: ids on
        // levels 0 and 2 make three levels.
        for (int level = levels; level < std::ssize(field.level); ++level) {
            if (field.level[level] > 0)
                levels = level + 1;
        }
    }
    return levels;
}

BOOL CTitleList::IsUpToDate(int& isCycleTimeChanged, int& areFieldsChanged) const
{
    isCycleTimeChanged = areFieldsChanged = 0;
    if (!m_titles || !m_title)
        return FALSE;
    for (int i = 0; i < m_titles->GetCount(); ++i) {
        auto* current = m_titles->GetTitle(i);
        if (!current || current->GetID() != m_title->GetID())
            continue;
        isCycleTimeChanged = current->GetCycleTime() != m_title->GetCycleTime();
        areFieldsChanged = current->GetFieldList() != m_title->GetFieldList();
        return !isCycleTimeChanged && !areFieldsChanged;
    }
    return FALSE;
}
