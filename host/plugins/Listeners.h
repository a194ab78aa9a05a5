#pragma once

#include <algorithm>
#include <vector>

// Objects of plug-ins, in the order in which they came, each once.
template <class Listener> class Listeners {
public:
    bool Add(Listener* listener)
    {
        if (!listener || std::ranges::find(m_list, listener) != m_list.end())
            return false;
        m_list.push_back(listener);
        return true;
    }
    bool Remove(Listener* listener)
    {
        std::erase(m_list, listener);
        return listener != nullptr;
    }
    // One may leave while they are told.
    template <class... Parameters, class... Arguments>
    void Tell(void (Listener::*operation)(Parameters...), Arguments... arguments) const
    {
        for (auto* listener : std::vector(m_list)) {
            if (std::ranges::find(m_list, listener) != m_list.end())
                (listener->*operation)(arguments...);
        }
    }

private:
    std::vector<Listener*> m_list;
};
