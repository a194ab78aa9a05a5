#pragma once

#include "news/pane/settings/NewsTree.h"
#include "pages/settings/ControlGroups.h"

class CNewsModeData;

// Whose news the pane shows, and how.
class CNewsContentGroup : public CControlGroup {
public:
    using CControlGroup::CControlGroup;

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    int GetType() const; // 0: none is chosen
    bool IsOwnChoice() const { return m_content.GetCurSel() == 1; }
    void OnContentChosen();
    void UpdateControls();

    CComboBox m_content, m_speed;
    CFontGroup m_font { m_page, { .size = 1276, .textFace = 1275, .digitFace = 0 } };
};

// Which of them: about the stocks of a list, of some sources, of some categories.
class CNewsFilterGroup : public CControlGroup {
public:
    explicit CNewsFilterGroup(CModePropertyPage& page);

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;
    void FollowContent(); // the user's own choice of sources has no others beside it

private:
    // A list that the user chooses is one he wants to filter by.
    class CWatchListGroup : public CSymbolListGroup {
    public:
        using CSymbolListGroup::CSymbolListGroup;
        void OnControl(int id, int notification) override;

    private:
        CListID GetList();
    };
    class CFilterTree : public CNewsTree {
    public:
        std::function<void()> onTicked;

    private:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    };

    struct Filters {
        bool byProvider = false, byCategory = false;
        std::vector<CString> providers, categories; // codes
    };
    void ShowFilters(const Filters& filters);
    Filters ReadFilters() const;

    CWatchListGroup m_list;
    CFilterTree m_providers, m_categories;
    std::optional<Filters> m_setAside; // while the user's own sources are chosen
};
