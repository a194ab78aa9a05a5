/*
 * Maps ids to the agents it owns.
 */
#include "unplaced/agents/AgentHolder.h"

bool CQoAgentHolder::Add(std::unique_ptr<CQoAgent> agent)
{
    if (!agent)
        return false;
    int id = agent->GetId();
    // When the id is taken, the new agent is destroyed on return.
    return m_agents.try_emplace(id, std::move(agent)).second;
}

CQoAgent* CQoAgentHolder::Lookup(int id)
{
    auto found = m_agents.find(id);
    if (found == m_agents.end())
        return nullptr;
    if (!found->second->IsClosed())
        return found->second.get();
    // This destroys the agent, so pointers from earlier lookups end here.
    m_agents.erase(found);
    return nullptr;
}

void CQoAgentHolder::NotifyAll()
{
    for (auto& [id, agent] : m_agents)
        agent->Notify();
}
