#include "services/CmdSvrMgr.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

// A service with one request, which answers with its query.
struct EchoService : RwCmdSvr::IRwCmdService, RwCmdSvr::IRwCmdRequest {
    IRwCmdRequest* CreateRequest(RwCmdSvr::IRwCmdServiceEvent*) override { return this; }
    unsigned long GetID() const override { return 7; }
    void SetMode(int) override { }
    void SetService(const char* name) override { calls += name; }
    void SetCommand(const char* name) override { calls += std::string(".") + name; }
    void SetParam(const char*) override { }
    void SetBody(const char* bytes, int length) override { body.assign(bytes, static_cast<std::size_t>(length)); }
    void SetInterval(int) override { }
    int Start() override { return calls += " start", 1; }
    void Stop() override { calls += " stop"; }
    void Cancel() override { calls += " cancel"; }
    void Release() override { calls += " release"; }
    int GetResult(int, char** text, int* length, int) override
    {
        *length = static_cast<int>(body.size());
        *text = static_cast<char*>(std::memcpy(new char[body.size()], body.data(), body.size()));
        return 1;
    }

    std::string calls, body;
};

}

TEST(CCmdSvrMgr, MakesNoRequestWithoutAServiceOrAListener)
{
    RwCmdSvr::IRwCmdServiceEvent events;
    CCmdSvrMgr unserved(nullptr);
    unserved.Init(&events);
    EXPECT_EQ(unserved.CreateRequest(), 0u);
    EXPECT_FALSE(unserved.AddSortRequest(0, true, "query", 1, 10'000));
    EXPECT_FALSE(unserved.StartRequest(0));

    EchoService service;
    EXPECT_EQ(CCmdSvrMgr(&service).CreateRequest(), 0u);
}

TEST(CCmdSvrMgr, EndsEachRequestOnce)
{
    RwCmdSvr::IRwCmdServiceEvent events;
    EchoService service;
    {
        CCmdSvrMgr requests(&service);
        requests.Init(&events);
        auto id = requests.CreateRequest();
        CString result;
        EXPECT_TRUE(requests.AddSortRequest(id, true, "skipped", 1, 10'000));
        EXPECT_FALSE(requests.GetRequestResult(id, 0, result));
        EXPECT_TRUE(requests.AddSortRequest(id, false, "query", 1, 10'000) && requests.StartRequest(id));
        EXPECT_TRUE(requests.GetRequestResult(id, 0, result));
        EXPECT_EQ(result, "query");
        EXPECT_TRUE(requests.StopRequest(id) && requests.RemoveRequest(id));
        EXPECT_FALSE(requests.HasRequest(id) || requests.RemoveRequest(id));
        requests.CreateRequest();
    }
    EXPECT_EQ(service.calls, "FqSort.Sort start stop release cancel release");
}
