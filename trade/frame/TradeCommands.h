#pragma once

#include "platform/base/constants.h"

// The commands of trading in a main frame.
namespace trade_command {

enum : UINT {
    OrderBar = 5069,
    ChooseBroker = 5070,
    ReportBar = 5074,
    TradeBook = 5077,
    OrderFolder = 5079,
    OrderBarAtTop = 5085,
    OrderBarAtBottom = 5086,
    ReportAtLeft = 5087, // then right, top and bottom
    ReportAtBottom = 5090,
    ReportFloating = 5091,
    TradeMessages = 5092,
    MiniTrade = 6265,
    OverseasQuotes = 6274,
    KeyboardOrder = 6296,
    ShowTradeWorkspace = 6470,
    ShowReportWorkspace = 6471,
    BrokerPlugin = 6499,
    FirstBrokerPage = 9615,
    LastBrokerPage = 9617,
    FirstMenuItem = 9780,
    LastMenuItem = 9979,
    FirstBrokerItem = 11101,
    LastBrokerItem = 11118,
    // From the menus of the configuration
    MenuQuickTrade = 15001,
    MenuMiniTrade = 15002,
    MenuStrategies = 15007,
    MenuStockAccount = 15008,
    MenuFutOptAccount = 15009,
    MenuOverseasAccount = 15010,
    MenuOverseasOrders = 15011, // followed by the next
    MenuSmartOrders = 15012,
    Research = 26095,
    BuyLots = 26551,
    SellLots = 26552,
    BuyOddLot = 26553,
    SellOddLot = 26554,
    Buy = 26555,
    Sell = 26556,
    ServicePage = 29451,
};

}

// To the frame manager: each shows or hides its window.
constexpr UINT WM_FRAMEMGR_TRADEBOOK = WM_USER + 0x1c4;
constexpr UINT WM_FRAMEMGR_ORDERFOLDER = WM_USER + 0x1c7;
constexpr UINT WM_FRAMEMGR_TRADEMESSAGES = WM_USER + 0x1ca;
