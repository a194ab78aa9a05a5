#pragma once

#include "panes/tick/TickChildWnd.h"

// A table of the Hong Kong page: it has an open frame, and a click on it ends what a drawing tool is doing beside it.
template <class Base> class HKTable : public Base {
public:
    using Base::Base;

    bool IgnoresToolSync() const override { return true; }

    void OnDraw(CDC* dc) override
    {
        CRect client;
        this->GetClientRect(&client);
        Base::OnDraw(dc);
        this->DrawOpenFrame(dc, client);
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_LBUTTONDOWN)
            this->EndPageToolMode();
        return Base::WindowProc(message, wParam, lParam);
    }
};

namespace hk_color {

constexpr int BidTitle = 365, AskTitle = 366, BidPrice = 367, AskPrice = 368;

}
