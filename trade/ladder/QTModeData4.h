#pragma once

#include "platform/afx.h"

#include <map>

// What a quick-trade window is set to. Its owner keeps one, and hands it to the ladder again after every change.
class CQTModeData4 {
public:
    enum ColorItem {
        BuyColumn,
        BidColumn,
        PriceColumn,
        AskColumn,
        SellColumn,
        TradeAtBid,
        TradeAtAsk,
        KeyboardBuyPrice,
        KeyboardSellPrice,
        OwnBuyTotal,
        MarketBidTotal,
        TradeTime,
        OwnSellTotal,
        MarketAskTotal,
        ColorItemCount,
    };
    struct ItemColor {
        COLORREF background = 0, text = 0;
        int item = 0;

        bool operator==(const ItemColor&) const = default;
    };
    enum MitPrice { MitMarket = -1, MitRangeMarket = -2, MostBetterTicks = 10 };
    static constexpr int PresetCount = 8, MostQuantity = 499, MostSpreadTicks = 3, MostSpreadOrders = 10;

    CQTModeData4();

    int index = 0; // of its entry in the file, which other windows share
    CString client; // who has set it, in a form that names nobody; empty: anybody
    int locksMatchPrice = 1;
    int ordersByDoubleClick = 1;
    int cancelsByRightClick = 0;
    int skipsConfirmation = 0;
    int laysOrders = 0; // one click, several orders; see GetSpreadOrder
    int spreadTicks = 1, spreadCount = 1;
    int showsSideBar = 1;
    int isTopMost = 1;
    int isCentred = 1; // the last price stays in the middle of the ladder

    int lastDeal = 99; // a GX_DEAL; 99: none
    CString lastSymbol;
    int lastDay = 0; // of that contract, yyyymmdd
    int lastQuantity = 0, lastOffset = 4, lastCondition = 32, lastTradeType = 0, lastOrderType = 0;

    int isKeyboardOn = 0;
    std::vector<int> hotKeys { 0, 1, 2, 3, 4, 5, 6, 7, 8 }; // rows of the keyboard page

    int isShown = 0, left = 0, top = 0, width = 0, height = 0;
    int fontSize = 1; // from the largest
    std::vector<CString> futures, stocks; // of the side bars, the last used first
    int isMitOn = 0;

    const std::vector<int>& GetVol() const { return m_quantities; }
    void SetVol(std::vector<int> quantities); // without its zeros
    int GetSpreadOrder() const { return isKeyboardOn ? 0 : laysOrders; }
    static bool IsMITAllowed(); // to the user
    bool IsMITEnabled() const { return isMitOn && IsMITAllowed(); }
    // What a touched order is sent at: a MitPrice, or so many ticks better than the touch price. Others are ignored.
    int GetMITPrice(bool isBuy) const { return isBuy ? m_mitBuyPrice : m_mitSellPrice; }
    void SetMITPrice(int price, bool isBuy);

    const std::vector<ItemColor>& GetColors() const { return m_colors; }
    ItemColor GetItemColor(int item) const; // the default where there is none
    void SetItemColor(const ItemColor& color);
    void ResetColors();
    static ItemColor GetDefaultColor(int item);

    // One click and no question hold only for the client who wanted them.
    CQTModeData4 For(const CString& client) const;
    void CopyOrderOptions(const CQTModeData4& other);
    // What its window was set to since `before`, and what it traded last.
    void TakeChanges(const CQTModeData4& before, const CQTModeData4& now);

    // In the user's data folder. What a file lacks stays as it is.
    static constexpr auto FileName = "QTBarSetting.xml";
    void Load(const CString& folder, int entry);
    bool Save(const CString& folder) const; // the entries of other windows stay
    // Only what has changed since `known` was read or written: the user may have imported others since.
    void SaveChanges(const CString& folder, CQTModeData4& known) const;
    static std::vector<CQTModeData4> LoadAll(const CString& folder); // the one that was saved last at the end
    CString FormatEntry() const;
    // The entries that send orders without a confirmation, by their index.
    static std::map<int, CQTModeData4> LoadUnconfirmed(const CString& folder);

    // The form of earlier versions, one for all windows.
    void LoadFromRegistry();
    void SaveToRegistry() const;

private:
    void ReadEntry(const class XmlNode& entry);
    void LimitSpread();
    void ReadColors(const XmlNode& set);

    std::vector<int> m_quantities { 1, 2, 3, 5, 10, 15, 20, 50 };
    std::vector<ItemColor> m_colors;
    int m_mitBuyPrice = MitMarket, m_mitSellPrice = MitMarket;
};
