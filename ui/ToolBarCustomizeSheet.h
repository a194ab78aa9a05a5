#pragma once

#include "libs/controls/IconButton.h"
#include "platform/dlg/sheet.h"
#include "ui/CommandsListBox.h"
#include "ui/CustomToolBar.h"

#include <array>
#include <span>

// Moves commands between those that there are and those of one bar.
class CToolBarCustomizePage : public CPropertyPage {
public:
    CToolBarCustomizePage(std::span<const UINT> available, UINT title);

    CustomToolBar m_bar; // set before the sheet runs; changed only by OK

protected:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnAdd();
    void OnRemove();
    void OnMoveUp() { MoveSelected(-1); }
    void OnMoveDown() { MoveSelected(1); }
    void MoveSelected(int step);
    void PutBack(UINT command);
    void UpdateButtons();

    std::span<const UINT> m_available;
    int m_textOption = CustomToolBar::NoText;
    CCommandsListBox m_availableList;
    CCommandsListBox m_barList;
    CQOIconButton m_addButton;
    CQOIconButton m_removeButton;
    CQOIconButton m_upButton;
    CQOIconButton m_downButton;
};

// What stands on the user's own two bars.
class CToolBarCustomizeSheet : public CPropertySheet {
public:
    CToolBarCustomizeSheet(CWnd* parent, std::span<const UINT> available); // the commands outlive the sheet

    CToolBarCustomizePage* GetPage(int index) const; // null for another than 0 and 1

    BOOL OnInitDialog() override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    void OnPageKey(UINT id);

    std::array<CToolBarCustomizePage, CustomToolBar::Count> m_barPages;
    std::array<CButton, CustomToolBar::Count> m_pageKeys;
};
