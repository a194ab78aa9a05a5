#pragma once

#include "panes/tick/settings/TickGroups.h"

// A page of the settings sheet or of the wizard that is made of one group.
template <class Page, class Group> class CTickGroupPage : public Page {
public:
    using Page::Page;

    BOOL OnSetActive() override
    {
        if constexpr (requires { m_group.FitToSymbol(); })
            m_group.FitToSymbol();
        return Page::OnSetActive();
    }

private:
    Group m_group { *this };
};
