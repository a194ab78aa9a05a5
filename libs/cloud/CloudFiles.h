#pragma once

#include "libs/orders/BrokerCalls.h"

#include <optional>

// A file of the user as the cloud has it.
struct CloudCopy {
    int version = 0; // grows with each change; 0: the cloud has none
    std::string content;
};

// The user's files at the broker that he is logged in to. Answers come on the UI thread, never within the call.
class CloudFiles : private BrokerCalls {
public:
    enum class Outcome { Stored, Conflict, Failed }; // Conflict: another program was faster
    // Without a copy the broker didn't answer, or keeps no files.
    using OnFetched = std::function<void(std::optional<CloudCopy>, bool keepsFiles)>;
    using OnStored = std::function<void(Outcome, int version)>;

    // The broker and his name of the user, who may be a client of two; fit for a file's name. Empty: nobody is logged
    // in.
    static CString GetOwner();
    // False: nobody is logged in, and there will be no answer.
    bool Fetch(const CString& name, OnFetched onFetched);
    bool Store(const CString& name, const CloudCopy& onVersion, OnStored onStored); // in place of that version
    bool IsOwnerHere() const; // of what was fetched last: else another one may have signed in, whose cloud is his own
    void CallLater(UINT milliseconds, std::function<void()> function);

private:
    bool Ask(std::vector<CString> parameters, Receiver receiver);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    CString m_service, m_user; // of what was fetched last
    std::function<void()> m_later;
};
