/*
 * Closing merely sets a flag, which the holder checks at lookup.
 */
#include "unplaced/agents/Agent.h"

IMPLEMENT_DYNCREATE(CQoAgent, CObject)

int CQoAgent::Close(int)
{
    m_isClosed = true;
    return 1;
}
