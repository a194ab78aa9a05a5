#include "app/frame/autoplay/AutoPlayFeature.h"

#include "app/frame/menus/FrameMenus.h"
#include "pages/AutoPlay.h"
#include "pages/dialogs/PageListDialogs.h"
#include "pages/pane/UserAtWork.h"
#include "platform/doc/mdi.h"
#include "platform/win/keyboardstays.h"
#include "services/StockMgr.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"

namespace {

constexpr int TicksPerSecond = 2;

CAutoPlayStore* GetStore()
{
    auto* hub = GetSymbolHub();
    return hub ? dynamic_cast<CAutoPlayStore*>(hub->GetAutoPlayList()) : nullptr;
}

}

REGISTER_FEATURE(CAutoPlayFeature)

BEGIN_MESSAGE_MAP(CAutoPlayFeature, CFrameFeature)
ON_COMMAND(AutoPlay, OnAutoPlay)
ON_WM_TIMER()
ON_MESSAGE(WM_PANE_COUNTDOWN, OnTick)
END_MESSAGE_MAP()

void CAutoPlayFeature::OnAutoPlay()
{
    auto* store = GetStore();
    if (!store)
        return;
    Stop();
    CAutoPlayDlg dialog(*store, Frame().FrameNumber(), FrameWnd());
    if (!Frame().RunModal(dialog))
        return;
    m_position = Position();
    FrameWnd()->SetTimer(m_timer, 1000 / TicksPerSecond);
}

bool CAutoPlayFeature::Stop()
{
    if (!std::exchange(m_position, {}))
        return false;
    FrameWnd()->KillTimer(m_timer);
    return true;
}

void CAutoPlayFeature::OnTimer(UINT_PTR id)
{
    if (id == m_timer)
        FrameWnd()->PostMessage(WM_PANE_COUNTDOWN);
}

LRESULT CAutoPlayFeature::OnTick(WPARAM, LPARAM)
{
    auto* store = GetStore();
    auto* pages = store ? &store->GetList(store->GetListIndex(Frame().FrameNumber())) : nullptr;
    if (!pages || pages->empty() || !FrameWnd()->IsWindowEnabled() || FrameWnd()->IsIconic())
        Stop();
    if (!m_position)
        return 0;
    // What the user types, chooses or drags is meant for the page that he sees.
    auto& pageArea = *static_cast<CMDIFrameWnd&>(Frame().GetFrameWnd()).GetClientWindow();
    if (IsUserAtWork(pageArea) || --m_position->ticksLeft > 0)
        return 1;
    auto page = (*pages)[m_position->next++ % pages->size()];
    m_position->ticksLeft = page.seconds * TicksPerSecond;
    KeyboardStays elsewhere(pageArea);
    Frame().OpenUrl(Frame().GetFeatures().Find<CFrameMenus>()->ExpandMenuSymbol(page.address));
    return 1;
}
