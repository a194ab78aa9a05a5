#pragma once

#include "libs/broker/tsobj.h"

namespace oryx {

class CXMLParser;

// One request on its way to the broker and back.
struct TSRequestRecord {
    CString Url;
    std::string Body; // Big5, URL-encoded
    CString BodyForLog; // readable, without its secrets
    int Timeout = 120; // seconds
    TSPatience Patience;
    bool AllowEncryption = false;
    CString UserIdText;
    CString AccountIdsText;
    CString ReplyText; // deciphered
    int Duration = 0; // milliseconds
    int ErrorCode = 0;
    CString ErrorText;
    bool WasSent = false; // something may have reached the broker
    CXMLParser* Request = nullptr;
};

}
