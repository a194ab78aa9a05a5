#pragma once

#include "libs/market/World.h"

namespace market {

// Headlines and texts of the demo market: the same for the same seed and date.
class NewsDesk {
public:
    explicit NewsDesk(const World& world)
        : m_world(world)
    {
    }

    std::vector<NewsProvider> Providers() const;
    std::vector<NewsCategory> Categories() const;
    std::vector<Headline> Of(std::string_view provider, int date) const; // the whole day, ascending
    std::vector<Headline> Until(std::string_view provider, int date, Moment) const;
    std::vector<NewsDate> Dates(std::string_view provider, Moment) const;
    std::string Text(std::string_view provider, int date, int sequence) const;

    static constexpr int KeptDays = 30;

private:
    const World& m_world;
};

}
