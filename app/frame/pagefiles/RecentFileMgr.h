#pragma once

#include "platform/afx.h"
#include "shell/FrameCommands.h"

#include <vector>

class CRegConfig;
class CXTPControl;
class CqoDoc;

// What a main frame showed last, the newest first. An entry is a link file in the user's folder that has the document's
// title, so that web pages and modules come back like page files.
class CRecentFileMgr {
public:
    static constexpr UINT FirstCommand = FirstRecentFile;
    static constexpr UINT LastCommand = LastRecentFile;

    void Init(int count); // empty, for the user of the symbol hub; at most nine
    void Load(const CRegConfig& store);
    void Save(CRegConfig& store) const;

    bool AddDocument(CqoDoc& document); // false: not a kind that is remembered, or no link could be written
    void AddPath(const CString& path);
    bool RemoveByPath(const CString& path);
    CString GetEntry(int index) const; // empty outside
    static void Prune(std::size_t mostFiles); // of the folder; the longest unused go, two at a time

    // Puts the entries behind the anchor and hides it; without any it stays, greyed.
    void BuildMenu(CXTPControl& anchor) const;

private:
    CString GetSection() const;

    std::vector<CString> m_entries;
    std::size_t m_capacity = 0;
    CString m_account;
};
