#pragma once

#include "libs/alerts/AlertHit.h"

#include <optional>
#include <variant>

// Messages that the data service pushes, as the program reads them. No windows here: they are read on a worker.

// A file of the user was changed in the cloud.
struct CloudUserDataItem {
    CString AppID;
    CString UserID;
    CString FileType;
    CString LastUpdate;

    bool IsSymbolList() const { return FileType.CompareNoCase("SymbolList.xml") == 0; }
};

struct StrategyStoreData {
    int type = 0; // 1 carries a hit
    std::shared_ptr<WVSymbolAlertCenterDataItem> hit;
};

struct XSMarketData {
    int type = 0;
};

using PushMsgData = std::variant<std::monostate, CloudUserDataItem, StrategyStoreData, XSMarketData>;
PushMsgData ReadPushMsg(const CString& text); // by its root element; nothing for others

// A sensor of the user at the server. What the text lacks keeps its initial value.
std::shared_ptr<WVSymbolAlertCenterDataItem> ReadAlertTriggerRecord(const std::string& json);

// A message for the board.
struct SystemMessage;
std::optional<SystemMessage> ReadSystemMessage(const CString& text);
