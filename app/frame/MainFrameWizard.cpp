#include "app/frame/MainFrame.h"

#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/View.h"
#include "pages/wizard/WizardPropertySheet.h"

// A new page of one pane, of the kind that the user chose among the new pages.
LRESULT CMainFrame::OnNewPane(WPARAM mode, LPARAM)
{
    if (!IsPaneModeOffered(static_cast<int>(mode)))
        return 0;
    WindowGuard alive(this);
    CWizardPropertySheet wizard(this);
    wizard.StartWith(static_cast<int>(mode));
    if (!wizard.Run() || !alive || !OpenNewPage("Blank", 0))
        return 0;
    auto* view = GetActiveDocView();
    auto* page = view ? dynamic_cast<CPageViewWnd*>(view->GetContentWnd()) : nullptr;
    if (auto* cell = page ? page->GetActiveCell() : nullptr)
        cell->TakeWizardResult(wizard, false);
    FollowActivePane();
    return 0;
}
