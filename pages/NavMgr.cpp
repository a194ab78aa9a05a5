/*
 * Keeps the history of one document as a list of records with a current index. GoTo stores the
 * page being left, notes the target's index in m_pending and asks the document to return there;
 * the index itself moves when the next Add finds that note. Without a note, Add cuts off the
 * entries ahead and appends a new one. A record may own a temporary file, so entries leave the
 * list through Drop, which deletes the file first.
 */
#include "pages/NavMgr.h"

#include "pages/ChildViewWnd.h"
#include "pages/Doc.h"
#include "pages/TempFileStore.h"
#include "pages/UserFiles.h"
#include "platform/file/path.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr std::string_view NavHelpMark = ";WVHELP";

CLinkUrl GetLink(const CqoDoc* document)
{
    auto link = document->GetLinkUrl();
    if (document->IsHelp())
        link.Parse(link.GetAddress() + NavHelpMark);
    return link;
}

void DropSnapshot(CNavRecord& record)
{
    CString error;
    // The key is emptied in the same step, so the record never names a file that has been given
    // up. A failed deletion is ignored.
    if (!record.storeKey.IsEmpty())
        CTempFileStore::Instance().DeleteFile(std::exchange(record.storeKey, {}), error);
}

}

void CNavMgr::Init(CqoDoc* document, int capacity)
{
    m_document = document;
    m_capacity = static_cast<std::size_t>(capacity);
}

const CNavRecord* CNavMgr::GetRecord(int offset) const
{
    int index = m_current + offset;
    // An empty history has m_current at -1 and finds nothing, even for offset 1, which would give
    // index 0.
    return m_current >= 0 && index >= 0 && index < std::ssize(m_records) ? &m_records[index] : nullptr;
}

bool CNavMgr::Add(CqoDoc* document)
{
    // Taking the note also clears it, so one GoTo accounts for one arrival. Later entries stay,
    // which is what lets Forward work after Back.
    if (auto arrived = std::exchange(m_pending, {})) {
        m_current = *arrived;
        return false;
    }
    Drop(static_cast<std::size_t>(m_current + 1), m_records.size());
    // At a capacity of 100 with entry 99 current, the oldest goes, the index falls to 98, and the
    // new entry becomes 99 again.
    if (m_records.size() == m_capacity)
        Drop(0, 1);
    m_records.push_back({ .link = GetLink(document), .title = document->GetTitle() });
    m_current = static_cast<int>(m_records.size()) - 1;
    return true;
}

bool CNavMgr::UpdateCurrent(CqoDoc* document)
{
    if (!GetCurrentRecord())
        return false;
    auto& record = m_records[m_current];
    record.link = GetLink(document);
    if (auto* content = document->GetContentWnd(); content && !content->GetModuleParam().IsEmpty())
        record.link.SetTarget(content->GetModuleParam());
    record.title = document->GetTitle();
    return true;
}

bool CNavMgr::IsCurrent(const CqoDoc* document) const
{
    auto* record = GetCurrentRecord();
    // A document whose URL is the key of the stored copy shows this entry too, though its link
    // differs.
    return record
        && (record->link.IsEqual(GetLink(document))
            || (!record->storeKey.IsEmpty() && record->storeKey == document->GetUrl()));
}

void CNavMgr::SetViewState(const CqoDoc* document, const CString& state)
{
    if (IsCurrent(document))
        m_records[m_current].viewState = state;
}

// The way back shows its view before it has arrived.
CString CNavMgr::GetViewState(const CqoDoc* document) const
{
    if (m_pending)
        return m_records[*m_pending].viewState;
    return IsCurrent(document) ? GetCurrentRecord()->viewState : CString();
}

// A page that no file holds is kept as it is left. Any other is read again, since its file may be newer by then.
bool CNavMgr::Snapshot(CqoDoc* document)
{
    auto* folders = Services().GetConfig();
    if (!GetCurrentRecord() || !folders || !document->GetPageSet())
        return false;
    auto& record = m_records[m_current];
    if (!document->IsUntitledPage() && document->GetChangeLevel() == Unchanged) {
        DropSnapshot(record);
        return true;
    }
    record.changeLevel = document->GetChangeLevel();
    record.isFileProtected = document->IsFileProtected();
    record.fileVersion = document->GetFileVersion();
    // The key is kept for later snapshots, so an entry owns one temporary file at most.
    if (record.storeKey.IsEmpty())
        record.storeKey = folders->NewTempFileName();
    return document->SavePageDocumentToSQLite(record.storeKey);
}

void CNavMgr::FollowMove(const CString& from, const CString& to)
{
    for (auto& record : m_records) {
        auto path = record.link.GetKind() == LinkPage ? GetMovedPath(record.link.GetPath(), from, to) : CString();
        if (path.IsEmpty())
            continue;
        record.link.Set(LinkPage, path, record.link.GetQuery());
        record.title = GetFileTitle(path);
    }
}

bool CNavMgr::GoTo(int offset)
{
    if (!offset || !GetRecord(offset))
        return false;
    Snapshot(m_document);
    auto* target = GetRecord(offset);
    // Set before the call, because GetViewState already needs the target while the page opens. It
    // must be cleared on failure, or the next Add would take a new address for an arrival.
    m_pending = m_current + offset;
    // Passes a copy, since a pointer into m_records would dangle if the list changed during the
    // call.
    if (m_document->ReturnTo(CNavRecord(*target)))
        return true;
    m_pending.reset();
    return false;
}

void CNavMgr::Drop(std::size_t first, std::size_t end)
{
    if (first >= end)
        return;
    for (auto i = first; i < end; ++i)
        DropSnapshot(m_records[i]);
    m_records.erase(m_records.begin() + first, m_records.begin() + end);
    // Only a range that lies wholly before the current entry moves the index. With entry 5
    // current, dropping 0 to 2 (end excluded) makes it 3.
    if (m_current >= static_cast<int>(end))
        m_current -= static_cast<int>(end - first);
}

void CNavMgr::DropCurrent()
{
    if (m_current <= 0)
        return;
    // Steps back before the drop, so the index already lies outside the dropped range. The first
    // entry has none before it and stays.
    auto current = static_cast<std::size_t>(m_current--);
    Drop(current, m_records.size());
}

void CNavMgr::Clear()
{
    Drop(0, m_records.size());
    m_current = -1;
}
