/*
 * Tests the order in which an owner's features are called and who gets a command or a message.
 * Three probes write their names into one shared log and give fixed answers: early 0, a 2 and b 3.
 * Each check compares the log since the last Take with the calls it expects, so a call too many
 * shows as well as one too few.
 */
#include "shell/Feature.h"

#include <gtest/gtest.h>

namespace {

using Log = std::vector<std::string>;
constexpr UINT Command = 7, Question = WM_USER + 1;

class CProbe : public CFeature {
public:
    using Owner = Log;
    using Features = CFeatures<CProbe>;

    CProbe(Log& log, const char* name, LRESULT answer)
        : m_log(log)
        , m_name(name)
        , m_answer(answer)
    {
    }
    void Note() { m_log.push_back(m_name); }
    // Noted before it answers, so the log also shows who was asked and said no.
    bool Works() { return Note(), m_answer != 0; }

private:
    LRESULT OnQuestion(WPARAM, LPARAM) { return Note(), m_answer; }

    Log& m_log;
    const char* m_name;
    LRESULT m_answer;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CProbe, CFeature)
ON_COMMAND(Command, Note)
ON_MESSAGE(Question, OnQuestion)
ON_MESSAGE(WM_TIMER, OnQuestion)
END_MESSAGE_MAP()

struct IRole {
    virtual ~IRole() = default;
};
struct CB : CProbe, IRole {
    explicit CB(Log& log)
        : CProbe(log, "b", 3)
    {
    }
};
struct CA : CProbe {
    explicit CA(Log& log)
        : CProbe(log, "a", 2)
    {
    }
};
struct CEarly : CProbe {
    explicit CEarly(Log& log)
        : CProbe(log, "early", 0)
    {
    }
};
// CB is registered before CA, yet the tests expect a before b: registration order doesn't count.
// The -1 puts CEarly ahead of both.
REGISTER_FEATURE(CB)
REGISTER_FEATURE(CA)
REGISTER_FEATURE(CEarly, -1)

struct Features : testing::Test {
    Features() { features.Create(log); }
    // Empties the log as it hands it over.
    Log Take() { return std::exchange(log, {}); }

    Log log;
    CProbe::Features features;
};

}

TEST_F(Features, HooksRunByOrderThenByName)
{
    features.Tell(&CProbe::Note);
    EXPECT_EQ(Take(), (Log { "early", "a", "b" }));
    features.TellInReverse(&CProbe::Note);
    EXPECT_EQ(Take(), (Log { "b", "a", "early" }));
    // Ask stops at the first yes: early says no, a says yes, and b is not reached.
    EXPECT_EQ(features.Ask(&CProbe::Works), features.Find<CA>());
    EXPECT_EQ(Take(), (Log { "early", "a" }));
    // RunStep stops at the first no, which is early's.
    EXPECT_FALSE(features.RunStep(&CProbe::Works));
    EXPECT_EQ(Take(), Log { "early" });
    // A feature can be found by an interface that CProbe knows nothing of; a type that none of
    // them has gives null.
    EXPECT_EQ(features.Find<IRole>(), features.Find<CB>());
    EXPECT_EQ(features.Find<CWnd>(), nullptr);
}

TEST_F(Features, ACommandGoesToOneAndAMessageToAll)
{
    EXPECT_TRUE(features.RouteCommand(Command, CN_COMMAND, nullptr, nullptr));
    EXPECT_FALSE(features.RouteCommand(Command + 1, CN_COMMAND, nullptr, nullptr));
    LRESULT result = 0;
    // RouteMessage leaves commands alone: the one note in the log is from RouteCommand above,
    // where early took the command and the others never saw it.
    EXPECT_FALSE(features.RouteMessage({ WM_COMMAND, Command, 0 }, result));
    EXPECT_EQ(Take(), Log { "early" });

    // All three hear the timer, but their answers 2 and 3 don't count and the message stays open
    // to others.
    EXPECT_FALSE(features.RouteMessage({ WM_TIMER, 0, 0 }, result));
    EXPECT_EQ(result, 0);
    EXPECT_EQ(Take().size(), 3u);
    EXPECT_TRUE(features.RouteMessage({ Question, 0, 0 }, result));
    // The first answer other than 0 is kept, a's 2 and not b's 3, though b is still called.
    EXPECT_EQ(result, 2);
    EXPECT_EQ(Take().size(), 3u);

    // Adds three more to the three that the fixture made, so six note the question.
    features.Create(log); // messages come while an owner still makes its features
    EXPECT_TRUE(features.RouteMessage({ Question, 0, 0 }, result));
    EXPECT_EQ(Take().size(), 6u);
}
