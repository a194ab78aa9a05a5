#pragma once

#include "shell/LinkUrl.h"

#include <optional>
#include <vector>

class CqoDoc;

struct CNavRecord {
    CLinkUrl link;
    CString title;
    CString storeKey; // of the page as it was left; empty: none
    int changeLevel = 0; // of that page
    bool isFileProtected = false;
    std::int64_t fileVersion = 0;
    CString viewState;

    CLinkUrl GetUrl() const { return link; }
};

// Where a document has been.
class CNavMgr {
public:
    ~CNavMgr() { Clear(); }

    void Init(CqoDoc* document, int capacity);
    // Behind the current entry; later ones are dropped. False when the document has just arrived at an entry.
    bool Add(CqoDoc* document);
    bool UpdateCurrent(CqoDoc* document);
    bool IsCurrent(const CqoDoc* document) const;
    bool CanGo(int offset) const { return GetRecord(offset) != nullptr; }
    bool GoTo(int offset);
    bool Back() { return GoTo(-1); }
    bool Forward() { return GoTo(1); }
    void DropCurrent(); // which was never reached; the one before it is current again
    void Clear();
    bool Snapshot(CqoDoc* document);
    void FollowMove(const CString& from, const CString& to); // of a page's file or a folder of them

    const CNavRecord* GetCurrentRecord() const { return GetRecord(0); }
    const CNavRecord* GetRecord(int offset) const;
    // What a view keeps of its looks with the address that it shows.
    void SetViewState(const CqoDoc* document, const CString& state);
    CString GetViewState(const CqoDoc* document) const;

private:
    void Drop(std::size_t first, std::size_t end);

    CqoDoc* m_document = nullptr;
    std::size_t m_capacity = 100;
    std::vector<CNavRecord> m_records;
    int m_current = -1;
    std::optional<int> m_pending; // the entry that is being opened
};
