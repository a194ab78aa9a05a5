#pragma once

#include "platform/ctl/listbox.h"

// Commands, each shown with its picture as on a tool bar.
class CCommandsListBox : public CListBox {
public:
    DECLARE_DYNCREATE(CCommandsListBox)

    static constexpr UINT Separator = 0;

    int InsertCommand(int row, UINT command); // -1: at the end
    UINT GetCommand(int row) const { return static_cast<UINT>(GetItemData(row)); }
    std::vector<UINT> GetCommands() const;
    UINT TakeSelected(); // the selection stays where it is, or moves up to the last row

    void DrawItem(DRAWITEMSTRUCT* draw) override;

protected:
    void PreSubclassWindow() override;
};
