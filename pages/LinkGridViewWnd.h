/*
 * Gives modules made of links their common window; a derived class supplies the grid, or takes the
 * plain one, and says what a choice does.
 */
#pragma once

#include "pages/ChildViewWnd.h"
#include "ui/LinkGrid.h"

// A module that is a grid of links.
class CLinkGridViewWnd : public CChildViewWnd {
public:
    BOOL PreTranslateMessage(MSG* message) override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;

protected:
    explicit CLinkGridViewWnd(std::unique_ptr<CQOLinkGridWnd> grid = std::make_unique<CQOLinkGridWnd>())
        : m_grid(std::move(grid))
    {
    }

    // Called with a copy of the item, so the grid may be changed here.
    virtual void OnChosen(const CQOLinkGridWnd::Item& item) = 0;
    CQOLinkGridWnd& Grid() { return *m_grid; }
    // A derived class with its own OnCreate must call this one first, as it makes the grid's
    // window.
    int OnCreate(const CREATESTRUCT* create);

private:
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT, UINT) { m_grid->HandleKey(key); }
    void OnChoice(NMHDR* header, LRESULT* result);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnUpdateDisabled(CCmdUI* command) { command->Enable(FALSE); }

    std::unique_ptr<CQOLinkGridWnd> m_grid;

    DECLARE_MESSAGE_MAP()
};
