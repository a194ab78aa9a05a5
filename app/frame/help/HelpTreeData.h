#pragma once

#include "libs/symbols/ListID.h"
#include "platform/afx.h"

#include <map>

class DataNotify;

// The trees of the side panel, as they are stored.
enum HelpKind : int { HelpSymbols, HelpGroups, HelpIndicators, HelpFavourites, HelpMenu, HelpKindCount };

struct HelpNode {
    CString text;
    bool isFolder = false;
    CString id; // of a symbol, a file or a menu entry
    int value = 0; // the content's own
    CListID list; // that it stands for, or that holds the symbol
    std::vector<HelpNode> children; // without any, a folder asks for them whenever it opens
};

// What one tab of the side panel shows. It knows no window: the tree control asks it and shows the answer.
class CWVHelpTreeDataBase {
public:
    struct Images {
        int open, closed, leaf;
    };

    virtual ~CWVHelpTreeDataBase() = default;

    virtual Images GetImages() const { return { 0, 1, 2 }; }
    virtual std::vector<HelpNode> GetRoots() const = 0;
    virtual std::vector<HelpNode> GetChildren(const HelpNode& folder) const = 0;
    virtual void OnSelChanged(const HelpNode& node, CWnd& frame) = 0;
    virtual void OnRightClick(const HelpNode& node, CWnd& frame) { }
    // True: the tree is out of date.
    virtual bool OnQuoteNotify(const DataNotify& notify) const { return false; }
    virtual bool OnLoginNotify(int kind, const void* payload) const { return false; }
};

// An indicator goes into the selected area of the active chart.
class CTecPointTreeData : public CWVHelpTreeDataBase {
public:
    std::vector<HelpNode> GetRoots() const override;
    std::vector<HelpNode> GetChildren(const HelpNode& folder) const override;
    void OnSelChanged(const HelpNode& node, CWnd& frame) override;
};

class CWVHelpMyFavorite : public CWVHelpTreeDataBase {
public:
    std::vector<HelpNode> GetRoots() const override;
    std::vector<HelpNode> GetChildren(const HelpNode& folder) const override;
    void OnSelChanged(const HelpNode& node, CWnd& frame) override;
};

// The menu that a web page has handed over.
class CWVHelpHTMLData : public CWVHelpTreeDataBase {
public:
    bool SetMenu(const CString& xml); // true: it is another than before
    void SetCode(const CString& code) { m_code = code; }
    const CString& GetCode() const { return m_code; } // of the page that is shown
    void Reset() { *this = {}; }
    bool IsEmpty() const { return m_roots.empty(); }

    std::vector<HelpNode> GetRoots() const override { return m_roots; }
    std::vector<HelpNode> GetChildren(const HelpNode& folder) const override { return folder.children; }
    void OnSelChanged(const HelpNode& node, CWnd& frame) override;

private:
    std::vector<HelpNode> ReadEntries(const class XmlNode& parent, int depth);

    CString m_xml;
    CString m_code;
    std::vector<HelpNode> m_roots;
    std::map<int, CString> m_addresses; // by code
};
