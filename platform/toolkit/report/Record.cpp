/*
 * Keeps the tree of records behind the grid. A list owns its records, and a record owns its cells,
 * its preview item and the list of its children, while plain pointers lead back up to the control.
 * Each record stores its own index, so a change to a list ends in Renumber. A removed record first
 * loses its links to the editor, its row and its list, and then goes to the control, which keeps
 * it alive while a handler runs.
 */
#include "platform/toolkit/report/Record.h"

#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNAMIC(CXTPReportRecords, CObject)
IMPLEMENT_DYNCREATE(CXTPReportRecord, CObject)

// ---- Lists of records -------------------------------------------------------------------------------------------

CXTPReportRecords::~CXTPReportRecords() = default;

CXTPReportControl* CXTPReportRecords::GetControl() const
{
    // A child list has no control of its own and climbs through its parent record. Null when the
    // top record stands in no list.
    return m_control ? m_control : m_parent ? m_parent->GetControl() : nullptr;
}

CXTPReportRecord* CXTPReportRecords::Add(CXTPReportRecord* record)
{
    return InsertAt(GetCount(), record);
}

CXTPReportRecord* CXTPReportRecords::InsertAt(int index, CXTPReportRecord* record)
{
    // An index outside goes to the nearer end: 99 in a list of three appends.
    index = std::clamp(index, 0, GetCount());
    // The record must come from new and belong to no other list, since the list takes it over
    // without asking.
    record->m_records = this;
    m_records.insert(m_records.begin() + index, std::unique_ptr<CXTPReportRecord>(record));
    Renumber(index);
    return record;
}

CXTPReportRecord* CXTPReportRecords::GetAt(int index) const
{
    return index >= 0 && index < GetCount() ? m_records[index].get() : nullptr;
}

int CXTPReportRecords::IndexOf(const CXTPReportRecord* record) const
{
    // Checking the list first keeps a record of another list from answering with an index that
    // means something else here.
    return record && record->m_records == this ? record->m_index : -1;
}

void CXTPReportRecords::Renumber(int first)
{
    for (int i = first; i < GetCount(); ++i)
        m_records[i]->m_index = i;
}

void CXTPReportRecords::Detach(CXTPReportRecord& record)
{
    // Both directions are cut, because a row can outlive its record until the next Populate. The
    // children follow, as they go away with their parent.
    if (auto* row = std::exchange(record.m_row, nullptr))
        row->m_record = nullptr;
    if (record.m_children) {
        for (auto& child : record.m_children->m_records)
            Detach(*child);
    }
}

// The rows that showed it are blank until the next Populate.
void CXTPReportRecords::Discard(CXTPReportControl* control, std::unique_ptr<CXTPReportRecord> record)
{
    // The editor hears of it first, while the record still has its row and list.
    if (control)
        control->m_editor.OnRecordRemoved(record.get());
    Detach(*record);
    record->m_records = nullptr;
    // Without a control the record is destroyed when this method returns.
    if (control)
        control->Retire(std::move(record));
}

void CXTPReportRecords::RemoveAt(int index)
{
    // RemoveRecord lands here with -1 for a record that is not in this list, and nothing happens.
    if (!GetAt(index))
        return;
    auto record = std::move(m_records[index]);
    m_records.erase(m_records.begin() + index);
    // Done before Discard, so that code it calls finds a list with correct indexes.
    Renumber(index);
    Discard(GetControl(), std::move(record));
}

void CXTPReportRecords::RemoveAll()
{
    auto* control = GetControl();
    // The member is already empty while the records go, so nothing reached from Discard can find
    // them in the list.
    for (auto& record : std::exchange(m_records, {}))
        Discard(control, std::move(record));
}

void CXTPReportRecords::Move(int position, const std::vector<CXTPReportRecord*>& records)
{
    position = std::clamp(position, 0, GetCount());
    std::vector<std::unique_ptr<CXTPReportRecord>> moved;
    int before = 0; // of the moved ones, those that stood above the position
    for (auto* record : records) {
        int index = IndexOf(record);
        // A record named twice has left an empty slot the first time and is skipped the second.
        if (index < 0 || !m_records[index])
            continue;
        // The position counts the list before the move. In A B C D, moving A and C to position 3
        // gives 2 here, so they go in at 1 and the result is B A C D.
        before += index < position;
        moved.push_back(std::move(m_records[index]));
    }
    // Empty slots stay until the loop is over, because the stored indexes are still needed in it.
    std::erase(m_records, nullptr);
    m_records.insert(m_records.begin() + position - before, std::make_move_iterator(moved.begin()),
        std::make_move_iterator(moved.end()));
    Renumber(0);
}

// ---- One record -------------------------------------------------------------------------------------------------

CXTPReportRecord::~CXTPReportRecord()
{
    if (m_row)
        m_row->m_record = nullptr;
}

CXTPReportRecordItem* CXTPReportRecord::AddItem(CXTPReportRecordItem* item)
{
    item->m_record = this;
    m_items.emplace_back(item);
    return item;
}

CXTPReportRecordItem* CXTPReportRecord::GetItem(int index) const
{
    return index >= 0 && index < GetItemCount() ? m_items[index].get() : nullptr;
}

CXTPReportRecordItem* CXTPReportRecord::GetItem(const CXTPReportColumn* column) const
{
    return column ? GetItem(column->GetItemIndex()) : nullptr;
}

int CXTPReportRecord::IndexOf(const CXTPReportRecordItem* item) const
{
    auto found = std::find_if(m_items.begin(), m_items.end(), [item](auto& other) { return other.get() == item; });
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}

CXTPReportRecordItem* CXTPReportRecord::SetPreviewItem(CXTPReportRecordItem* item)
{
    item->m_record = this;
    // The former preview item is destroyed here, and pointers to it end with it.
    m_preview.reset(item);
    return item;
}

CXTPReportRecords* CXTPReportRecord::GetChilds()
{
    // Made on first request, so records without children carry no list. Use HasChildren to ask
    // without making one.
    if (!m_children)
        m_children = std::make_unique<CXTPReportRecords>(nullptr, this);
    return m_children.get();
}

CXTPReportControl* CXTPReportRecord::GetControl() const
{
    return m_records ? m_records->GetControl() : nullptr;
}

void CXTPReportRecord::Delete()
{
    // Without a running handler in the control, the record is destroyed before this returns; do
    // not use it afterwards.
    if (m_records)
        m_records->RemoveRecord(this);
}

void CXTPReportRecord::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    // Null when the record has no item for the column, in which case the metrics stay as they
    // came.
    if (args->item)
        args->item->GetItemMetrics(args, metrics);
}
