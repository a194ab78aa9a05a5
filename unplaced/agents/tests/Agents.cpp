/*
 * Checks the holder and the closing list together, with agents that count their notifications in
 * one shared number.
 */
#include "unplaced/agents/AgentHolder.h"
#include "unplaced/agents/AgentMgr.h"

#include <gtest/gtest.h>

namespace {

struct Counter : CQoAgent {
    Counter(int id, int& notified)
        : id(id)
        , notified(notified)
    {
    }
    int GetId() const override { return id; }
    int Notify() override { return ++notified; }

    int id;
    int& notified;
};

}

TEST(Agents, AreKnownByTheirIdUntilTheyClose)
{
    int notified = 0;
    CQoAgentHolder holder;
    CQoAgentMgr closing;
    EXPECT_FALSE(holder.Add(nullptr));
    for (int id : { 1, 2 })
        EXPECT_TRUE(holder.Add(std::make_unique<Counter>(id, notified)));
    // The refused duplicate is gone, so the round below counts 2 and not 3.
    EXPECT_FALSE(holder.Add(std::make_unique<Counter>(2, notified)));
    holder.NotifyAll();
    EXPECT_EQ(notified, 2);

    closing.Add(holder.Lookup(1));
    closing.Add(holder.Lookup(2));
    // Agent 2 leaves the list and therefore stays open.
    closing.Remove(holder.Lookup(2));
    closing.CloseAll(0);
    // This lookup erases the closed agent and so frees id 1 for the next Add.
    EXPECT_EQ(holder.Lookup(1), nullptr);
    EXPECT_NE(holder.Lookup(2), nullptr);
    EXPECT_TRUE(holder.Add(std::make_unique<Counter>(1, notified)));
    holder.Remove(2);
    EXPECT_EQ(holder.Lookup(2), nullptr);
}
