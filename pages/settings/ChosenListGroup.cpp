/*
 * Items move between an offered and a chosen list box, and the data of a row holds the item's
 * index, which links it to its text. SetItems fills both lists, OnControl turns button and list
 * messages into Add, Remove or Move, and UpdateButtons then adapts the buttons to the result.
 * Without ticks the chosen list ends in a blank row that GetChoiceCount leaves out, so the code
 * uses that count wherever real choices are meant.
 */
#include "pages/settings/ChosenListGroup.h"

#include "libs/text/Texts.h"
#include "pages/settings/ControlGroups.h"
#include "shell/AppValues.h"

namespace {

constexpr UINT NothingSelectedText = 43500;

// The row that follows takes the selection, or the last one.
void DeleteSelectedRow(CListBox& list)
{
    // Needs a selected row. Deleting row 4 of 5 leaves four rows and selects row 3; deleting the
    // last remaining one gives -1, which selects nothing.
    auto row = list.GetCurSel();
    list.DeleteString(static_cast<UINT>(row));
    list.SetCurSel(std::min(row, list.GetCount() - 1));
}

}

void CChosenListGroup::Exchange(CDataExchange* exchange)
{
    if (m_offered.GetSafeHwnd())
        return;
    DDX_Control(exchange, m_ids.offered, m_offered);
    DDX_Control(exchange, m_ids.chosen, m_chosen);
    DDX_Control(exchange, m_ids.up, m_up);
    DDX_Control(exchange, m_ids.down, m_down);
    SetButtonImage(m_up, SettingsImage::Up, xtpButtonFlat);
    SetButtonImage(m_down, SettingsImage::Down, xtpButtonFlat);
    m_tips.Create(&m_page, 0);
    m_tips.AddWindowTool(&m_up, GetString(texts::MoveUp));
    m_tips.AddWindowTool(&m_down, GetString(texts::MoveDown));
}

void CChosenListGroup::SetItems(std::vector<CString> texts, const std::vector<Choice>& choices)
{
    m_texts = std::move(texts);
    m_chosen.ResetContent();
    // The blank row isn't there yet, so GetCount is the end of the list; GetChoiceCount would be
    // one too low.
    for (auto choice : choices)
        InsertChoice(m_chosen.GetCount(), choice);
    if (!m_hasTicks)
        m_chosen.SetCurSel(m_chosen.AddString(" "));
    UpdateOffered();
}

CChosenListGroup::Choice CChosenListGroup::GetChoice(int row) const
{
    // Without ticks the check list has no window to ask, and a choice counts as ticked.
    return { m_chosen.GetItemData(row), !m_hasTicks || m_ticked.GetCheck(row) != 0 };
}

std::vector<CChosenListGroup::Choice> CChosenListGroup::GetChoices() const
{
    std::vector<Choice> choices;
    for (int row = 0; row < GetChoiceCount(); ++row)
        choices.push_back(GetChoice(row));
    return choices;
}

void CChosenListGroup::InsertChoice(int row, Choice choice)
{
    m_chosen.InsertString(row, GetChosenText(choice.item));
    m_chosen.SetItemData(row, choice.item);
    // Colours and ticks belong to the check list, so the plain one gets neither.
    if (auto color = GetColor(choice.item); color && m_hasTicks)
        m_ticked.SetItemColor(row, *color);
    if (m_hasTicks)
        m_ticked.SetCheck(row, choice.isTicked);
    m_chosen.SetCurSel(row);
}

void CChosenListGroup::FillOffered()
{
    auto choices = GetChoices();
    m_offered.ResetContent();
    for (std::size_t item = 0; item < m_texts.size(); ++item) {
        // Compared by index, so choosing one of two items with the same text leaves the other on
        // offer.
        if (!IsOffered(item) || std::ranges::find(choices, item, &Choice::item) != choices.end())
            continue;
        // The returned row is used for the data, which stays right even if the list box sorts.
        auto row = m_offered.AddString(m_texts[item]);
        m_offered.SetItemData(row, item);
        if (auto color = GetColor(item))
            m_offered.SetItemColor(row, *color);
    }
    m_offered.SetCurSel(0);
}

void CChosenListGroup::UpdateOffered()
{
    FillOffered();
    UpdateButtons();
}

void CChosenListGroup::OnControl(int id, int notification)
{
    // Selecting another chosen row changes no list but still gets as far as UpdateButtons. Other
    // messages end here.
    if (id == m_ids.add || (id == m_ids.offered && notification == LBN_DBLCLK))
        Add();
    else if (id == m_ids.remove)
        Remove();
    else if (id == m_ids.up || id == m_ids.down)
        Move(id == m_ids.up ? -1 : 1);
    else if (id != m_ids.chosen || notification != LBN_SELCHANGE)
        return;
    UpdateButtons();
}

bool CChosenListGroup::RequireSelection(const CListBox& list)
{
    if (list.GetCurSel() != LB_ERR)
        return true;
    ShowMessageBoxById(&m_page, NothingSelectedText);
    return false;
}

void CChosenListGroup::Add()
{
    if (!RequireSelection(m_offered))
        return;
    auto selected = m_chosen.GetCurSel();
    // The flag counts as 1 or 0: with row 2 selected, the new choice goes to row 3 with ticks, and
    // to row 2, above the selection, without.
    InsertChoice(selected == LB_ERR ? GetChoiceCount() : selected + m_hasTicks,
        { m_offered.GetItemData(m_offered.GetCurSel()), true });
    // InsertChoice has selected the new row. Going one further returns to the row selected before,
    // so that several additions stay in the order they were made.
    if (!m_hasTicks)
        m_chosen.SetCurSel(m_chosen.GetCurSel() + 1);
    // Deleting the row instead of refilling moves the selection on, and repeated adding walks down
    // the list.
    DeleteSelectedRow(m_offered);
}

void CChosenListGroup::Remove()
{
    if (!RequireSelection(m_chosen))
        return;
    DeleteSelectedRow(m_chosen);
    // Refilling puts the item back at its old place, provided it belongs to what is offered now.
    FillOffered();
}

void CChosenListGroup::Move(int by)
{
    auto row = m_chosen.GetCurSel();
    // GetChoiceCount keeps the blank row from being moved and the others from passing it.
    if (!RequireSelection(m_chosen) || row >= GetChoiceCount() || row + by < 0 || row + by >= GetChoiceCount())
        return;
    // Deleting a row loses its item and tick, so both are read first.
    auto choice = GetChoice(row);
    m_chosen.DeleteString(static_cast<UINT>(row));
    InsertChoice(row + by, choice);
}

void CChosenListGroup::UpdateButtons()
{
    // Of add and remove, the one that stays takes the focus from the other.
    auto enable = [&](int id, bool isEnabled, int other) {
        // A disabled control can't take the focus, so the other button is enabled before the focus
        // goes there. Its own state is settled by its own call.
        if (!isEnabled && CWnd::GetFocus() == m_page.GetDlgItem(id)) {
            Enable(other, true);
            m_page.GotoDlgCtrl(m_page.GetDlgItem(other));
        }
        Enable(id, isEnabled);
    };
    enable(m_ids.add, m_offered.GetCount() > 0, m_ids.remove);
    auto row = m_chosen.GetCurSel();
    auto isChoice = row != LB_ERR && row < GetChoiceCount();
    // Without ticks a real choice must be selected, which protects the blank row from removal.
    // With ticks it is enough that there are choices.
    enable(m_ids.remove, m_hasTicks ? GetChoiceCount() > 0 : isChoice, m_ids.add);
    Enable(m_ids.up, isChoice && row > 0);
    Enable(m_ids.down, isChoice && row < GetChoiceCount() - 1);
}
