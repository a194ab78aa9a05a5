#pragma once

#include "app/frame/help/HelpTreeData.h"

// What the two trees of symbols share: the user's lists, the holdings and the groups of the quote service.
class CWVHelpTreeDataStockUserImpl : public CWVHelpTreeDataBase {
public:
    std::vector<HelpNode> GetRoots() const override;
    bool OnQuoteNotify(const DataNotify& notify) const override;
    bool OnLoginNotify(int kind, const void* payload) const override;

protected:
    enum Level { RootLevel, ListLevel, SymbolLevel }; // a node's value

    virtual bool ShowsRankings() const = 0;
    static std::vector<HelpNode> GetLists(const HelpNode& root, bool areFolders);
};

// Lists open into their symbols; a symbol becomes that of the page.
class CWVHelpTreeDataStockUserList : public CWVHelpTreeDataStockUserImpl {
public:
    Images GetImages() const override { return { 7, 8, 9 }; }
    std::vector<HelpNode> GetChildren(const HelpNode& folder) const override;
    void OnSelChanged(const HelpNode& node, CWnd& frame) override;
    void OnRightClick(const HelpNode& node, CWnd& frame) override;

private:
    bool ShowsRankings() const override { return false; }
};

// A list becomes that of the active pane.
class CWVHelpTreeDataStockUserGroup : public CWVHelpTreeDataStockUserImpl {
public:
    std::vector<HelpNode> GetChildren(const HelpNode& folder) const override { return GetLists(folder, false); }
    void OnSelChanged(const HelpNode& node, CWnd& frame) override;

private:
    bool ShowsRankings() const override { return true; }
};
