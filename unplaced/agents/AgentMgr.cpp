/*
 * The list is emptied first, so agents may remove themselves while closing.
 */
#include "unplaced/agents/AgentMgr.h"

void CQoAgentMgr::CloseAll(int code)
{
    for (auto* agent : std::exchange(m_agents, {}))
        agent->Close(code);
}
