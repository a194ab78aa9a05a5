#pragma once

#include "platform/afx.h"

#include <map>
#include <memory>
#include <set>
#include <span>
#include <vector>

class CModeData;
class IAttrSet;
class XmlNode;

// One tab of a cell as a page stores it, with a settings object for every kind of pane that it has shown. Settings of a
// kind that this program doesn't have are kept as they were read, and written again.
class CPaneData {
public:
    static constexpr int NoSyncGroup = -1;

    CPaneData();
    CPaneData(const CPaneData& other); // without the tool in hand and the loaded tools
    CPaneData& operator=(const CPaneData&) = delete;
    ~CPaneData();

    void Assign(const CPaneData& source); // all but the drawing tools
    void Reset(); // no content, and fresh settings of every kind

    CRect Rect; // of the cell, in the page's units
    int SyncID = NoSyncGroup;
    CString PaneName; // empty: the pane names its tab
    int ToolID = 0; // the drawing tool in hand

    int GetModeNo() const { return m_mode; } // 0: no content
    void SetModeNo(int mode);
    bool IsEmpty() const { return m_mode == 0 && m_foreignMode == 0; }
    // Stored with a kind that this program can't show.
    bool IsKindMissing() const;

    // Settings; null when the tab has none of that kind.
    CModeData* GetModeData(int mode) const;
    CModeData* GetCurrentModeData() const { return GetModeData(m_mode); }
    CModeData* AddModeData(std::unique_ptr<CModeData> settings, int mode); // in place of an earlier one
    CModeData* AddDefaultModeData(int mode);
    // The tab's own, else new ones that start from the user's defaults.
    CModeData* ProvideModeData(int mode);

    void ApplyUserOptionsAll();
    void ApplyParamToCurrent(const CString& text, bool honoursLock);
    void ClearInitAll();
    bool MatchesActiveSymbol(const CString& symbol) const;

    // A page keeps the settings of the current kind, the user's defaults those of all kinds.
    bool LoadCurrentMode(IAttrSet* element, int version);
    bool SaveCurrentMode(IAttrSet* element, int version) const;
    bool LoadAllModes(IAttrSet* element, int version);
    bool SaveAllModes(IAttrSet* element, int version) const;

    // What a page carries to another machine: a child "List" for the user's list and "Title" for the user's column set
    // that the tab shows, unless `written` has it.
    void CollectListID(XmlNode root, std::set<CString>& written) const;
    void CollectTitleList(XmlNode root, std::set<CString>& written) const;

    // Drawing tools, each as the text of its record. The list holds those of one symbol, which a chart draws again with
    // each of its changes.
    static constexpr int MostTools = 1000;
    const CString& GetToolDataCommand() const { return m_toolText; }
    void SetToolDataCommand(const CString& text) { m_toolText = text; }
    const CString& GetToolSymbol() const { return m_toolSymbol; }
    std::vector<CString>& GetToolList() { return m_tools; }
    int GetToolCount() const { return static_cast<int>(m_tools.size()); }
    void LoadToolData(const CString& symbol);
    void SaveToolData();
    void AddTool(const CString& record); // once, while there is room
    int RemoveTools(std::span<const int> ascendingIndices); // how many went
    int RemoveAllTools();

private:
    bool LoadParam(IAttrSet* element);
    bool SaveParam(IAttrSet* element) const;
    bool LoadMode(IAttrSet* stored, int mode, int version);
    bool SaveMode(IAttrSet* element, int mode, int version) const;
    int GetStoredModeNo() const { return m_foreignMode ? m_foreignMode : m_mode; }

    int m_mode = 0;
    int m_foreignMode = 0; // an unknown or hidden number that was read as 0
    std::map<int, std::unique_ptr<CModeData>> m_settings;
    std::map<int, CString> m_foreignSettings; // XML, by mode
    CString m_toolText;
    CString m_toolSymbol;
    std::vector<CString> m_tools;
};
