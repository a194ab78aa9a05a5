#include "trade/views/BucketTabs.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "trade/views/BucketPage.h"

IMPLEMENT_DYNAMIC(CBuketTabControl, CTradePageTabs)

namespace {

constexpr UINT MenuButton = 6946;
constexpr int MenuButtonWidth = 16;

}

BEGIN_MESSAGE_MAP(CBuketTabControl, CTradePageTabs)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_RBUTTONDOWN()
ON_BN_CLICKED(MenuButton, OnMenuButton)
END_MESSAGE_MAP()

CBuketTabControl::CBuketTabControl()
{
    GetPaintManager()->GetHeaderMargin().left += MenuButtonWidth;
}

int CBuketTabControl::OnCreate(CREATESTRUCT* create)
{
    return CTradePageTabs::OnCreate(create) == -1
            || !m_menuButton.Create("", WS_CHILD | WS_VISIBLE, CRect(), this, MenuButton)
        ? -1
        : 0;
}

void CBuketTabControl::OnSize(UINT type, int width, int height)
{
    CTradePageTabs::OnSize(type, width, height);
    m_menuButton.MoveWindow(0, 0, MenuButtonWidth, GetStripThickness());
}

void CBuketTabControl::OnMenuButton()
{
    auto button = CXTPWindowRect(&m_menuButton);
    if (m_menu && m_target)
        CXTPCommandBars::TrackPopupMenu(m_menu, TPM_RIGHTBUTTON, button.left, button.bottom, m_target, &button);
}

// The menu that follows is about the tab under the mouse.
void CBuketTabControl::OnRButtonDown(UINT, CPoint point)
{
    SetSelectedItem(HitTest(point));
}

// ---- Buckets ------------------------------------------------------------------------------------------------------

void CBuketTabControl::InsertBucket(int index, const CBucketTabItem& bucket, const CString& pageXml)
{
    index = std::clamp(index, 0, GetItemCount());
    m_keys.insert(m_keys.begin() + index, bucket.Key);
    InsertPage(index, bucket.Name, pageXml);
}

void CBuketTabControl::RemoveBucket(int index)
{
    if (!GetItem(index))
        return;
    m_keys.erase(m_keys.begin() + index);
    RemovePage(index);
}

void CBuketTabControl::ClearBuckets()
{
    m_keys.clear();
    Clear();
}

void CBuketTabControl::FollowOrder(const std::vector<CBucketTabItem*>& buckets)
{
    for (int to = 0; to < std::ssize(buckets); ++to) {
        int from = FindBucket(buckets[to]->Key);
        if (from < 0 || from == to)
            continue;
        auto key = std::move(m_keys[from]);
        m_keys.erase(m_keys.begin() + from);
        m_keys.insert(m_keys.begin() + to, std::move(key));
        MovePage(from, to);
    }
}

int CBuketTabControl::FindBucket(const CString& key) const
{
    auto found = std::ranges::find(m_keys, key);
    return found == m_keys.end() ? -1 : static_cast<int>(found - m_keys.begin());
}

CString CBuketTabControl::GetBucketKey(int index) const
{
    return index >= 0 && index < std::ssize(m_keys) ? m_keys[index] : CString();
}

void CBuketTabControl::OnPageCreated(int index, CViewBase& page)
{
    if (auto* rows = dynamic_cast<IBucketPage*>(&page))
        rows->ShowBucket(GetBucketKey(index));
}
