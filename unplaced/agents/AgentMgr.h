#pragma once

#include "unplaced/agents/Agent.h"

#include <vector>

// The agents to close at the end; others own them.
class CQoAgentMgr {
public:
    void Add(CQoAgent* agent) { m_agents.push_back(agent); }
    void Remove(CQoAgent* agent) { std::erase(m_agents, agent); }
    void CloseAll(int code);

private:
    std::vector<CQoAgent*> m_agents;
};
