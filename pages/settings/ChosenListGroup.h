#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "pages/settings/ModePropertyPage.h"
#include "platform/ctl/listbox.h"

// Two lists: what is offered, and what the user chose of it, in order and each ticked or not. Items are known by their
// place among the offered texts, since texts may repeat. Without ticks a blank row ends the chosen ones, and a new one
// is put above the selected row.
class CChosenListGroup : public CControlGroup {
public:
    struct Ids {
        int offered, chosen, add, remove, up, down;
    };
    struct Choice {
        std::size_t item;
        bool isTicked;
    };

    CChosenListGroup(CModePropertyPage& page, Ids ids, bool hasTicks = true)
        : CControlGroup(page)
        , m_ids(ids)
        , m_hasTicks(hasTicks)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void OnControl(int id, int notification) override;

protected:
    void SetItems(std::vector<CString> texts, const std::vector<Choice>& choices);
    std::vector<Choice> GetChoices() const;
    // A page may offer one category at a time, and calls UpdateOffered for another.
    virtual bool IsOffered(std::size_t item) const { return true; }
    virtual CString GetChosenText(std::size_t item) const { return m_texts[item]; }
    virtual std::optional<COLORREF> GetColor(std::size_t item) const { return {}; }
    const CString& GetText(std::size_t item) const { return m_texts[item]; }
    void UpdateOffered();

private:
    Choice GetChoice(int row) const;
    void InsertChoice(int row, Choice choice);
    void FillOffered();
    bool RequireSelection(const CListBox& list);
    void Add();
    void Remove();
    void Move(int by);
    void UpdateButtons();

    int GetChoiceCount() const { return m_chosen.GetCount() - !m_hasTicks; }

    Ids m_ids;
    bool m_hasTicks;
    std::vector<CString> m_texts;
    CListBox m_offered;
    CCheckListBox m_ticked;
    CListBox m_plain;
    CListBox& m_chosen = m_hasTicks ? m_ticked : m_plain;
    CQOIconButton m_up, m_down;
    CQOToolTip m_tips;
};
