/*
 * Declares the lookup of providers, headlines and texts over one World, with a mutable map of
 * daily lists and a mutex, so that const methods can share finished lists.
 */
#pragma once

#include "libs/market/demo/World.h"

#include <functional>
#include <map>
#include <mutex>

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
    // The whole day, ascending.
    std::shared_ptr<const std::vector<Headline>> Of(std::string_view provider, int date) const;
    std::vector<Headline> Until(
        std::string_view provider, int date, Moment, const std::function<bool(const Headline&)>& isWanted) const;
    std::vector<NewsDate> Dates(std::string_view provider, Moment) const;
    std::string Text(std::string_view provider, int date, int sequence) const;

    static constexpr int KeptDays = 30;

private:
    std::vector<Headline> Write(std::string_view provider, int date) const;

    // Kept by reference, so the World must outlive the desk.
    const World& m_world;
    mutable std::mutex m_lock;
    // Keyed by provider and date; a shared list stays valid for its holder whatever becomes of the
    // map.
    mutable std::map<std::pair<std::string, int>, std::shared_ptr<const std::vector<Headline>>> m_written;
};

}
