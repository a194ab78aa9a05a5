#pragma once

#include "news/pane/settings/NewsGroups.h"

// Pages of the settings sheet or of the wizard, each made of one group.

template <class Page> class CNewsContentPage : public Page {
public:
    using Page::Page;

private:
    CNewsContentGroup m_content { *this };
};

template <class Page> class CNewsFilterPage : public Page {
public:
    using Page::Page;

    BOOL OnSetActive() override
    {
        m_filters.FollowContent();
        return Page::OnSetActive();
    }

private:
    CNewsFilterGroup m_filters { *this };
};
