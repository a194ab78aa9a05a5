#pragma once

#include "trade/views/BucketOrderMgr.h"
#include "trade/views/TradeHost.h"

// A window with one trade page and the buckets.
class PageHost : public CWnd, public TradeHost {
public:
    explicit PageHost(CSize size, int group = 0)
        : TradeHost(static_cast<CWnd&>(*this))
        , m_place({}, size)
        , m_group(group)
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, m_place, nullptr, 0);
    }
    ~PageHost() override { DestroyWindow(); }

    template <class View> View& Open()
    {
        if (auto* shown = GetWindow(GW_CHILD))
            shown->DestroyWindow();
        auto* view = new View;
        view->SetPlace({ View::GetThisClass()->m_lpszClassName, "bar" });
        view->SetQotViewFace(this);
        view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, m_place, this, 1);
        view->SetViewData(0);
        view->SendMessage(WM_INITIALUPDATE);
        return *view;
    }

    CBucketOrderMgr* GetBucketOrderMgr() override { return &store; }
    int GetGroupIndex() override { return m_group; }

    CBucketOrderMgr store;

private:
    CRect m_place;
    int m_group;
};
