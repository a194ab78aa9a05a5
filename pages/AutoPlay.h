#pragma once

#include "services/ServiceHost.h"

#include <array>
#include <map>

// A page in a list of the user's.
struct PageEntry {
    static constexpr int ShortestSeconds = 1;
    static constexpr int LongestSeconds = 3600;

    CString address; // portable
    CString name;
    int seconds = 10; // for which auto-play shows it
};

// The lists of pages that main frames show in turn, and which of them each frame plays.
class CAutoPlayStore : public IAutoPlayList {
public:
    static constexpr int ListCount = 5;

    void Load(const CString& dataFolder) override; // a missing or broken file leaves the lists empty
    bool Save() const;

    int GetListIndex(int frameIndex) const;
    void SetListIndex(int frameIndex, int list) { m_listOfFrame[frameIndex] = std::clamp(list, 0, ListCount - 1); }
    std::vector<PageEntry>& GetList(int list) { return m_lists.at(list); }

private:
    CString m_path;
    std::array<std::vector<PageEntry>, ListCount> m_lists;
    std::map<int, int> m_listOfFrame;
};
