#pragma once

#include "unplaced/agents/Agent.h"

#include <map>
#include <memory>

// Owns agents, one of each id.
class CQoAgentHolder {
public:
    bool Add(std::unique_ptr<CQoAgent> agent); // false for none and for an id that is taken
    CQoAgent* Lookup(int id); // an agent that has closed is gone from then on
    void Remove(int id) { m_agents.erase(id); }
    void NotifyAll();

private:
    std::map<int, std::unique_ptr<CQoAgent>> m_agents;
};
