#pragma once

#include "libs/orders/forms/FormControls.h"
#include "platform/toolkit/notice/PopupControl.h"
#include "trade/notices/ReportContent.h"

#include <deque>

// A card for each report of an order, in one stack in the corner of the frame's screen: what the user doesn't expect
// before all others, then newest first. The fills of one order share a card. It shows fewer cards where there is less
// room, but of several always the newest that the user expects.
class CActPopupControl : public CXTPPopupControl {
public:
    enum Item : int { CloseAllItem = 6698, DetailsItem = 6701, CloseItem = 6702 };
    static constexpr std::size_t MostShown = 3;

    explicit CActPopupControl(std::function<void(const COrder&)> openDetails);

    // For that many seconds; 0, or one that the user doesn't expect: until it is closed.
    void Add(CWnd* owner, const COrder& report, int seconds);
    void CloseAll();
    void CloseThose(const std::function<bool(const COrder&)>& areMeant);
    std::size_t CountCards() const { return m_cards.size(); }

private:
    struct Card {
        static constexpr int Untold = -1; // it came while the mouse kept all in place

        COrder report;
        bool isAverage = false; // its price
        DWORD staysMs = 0, seenMs = 0;
        int top = Untold, bottom = 0; // as it was drawn last; 0 when it was only counted
    };

    std::deque<Card>::iterator FindNewestExpected();
    void ShowCards();
    void ShowRest();
    void LayOut(std::size_t shown);
    int AddCard(Card& card, int top);
    int AddFooter(int top, std::size_t hidden);
    CXTPPopupItem* AddText(
        const CRect& place, const CString& text, Tone tone, FormFont font, UINT alignment = 0, int id = 0);
    std::vector<CRect> ListPlaces() const; // of the notice and of each card in it
    void GiveWay() override;
    void OnClick(CXTPPopupItem* item) override;
    void Notify(int, LPARAM) override { }

    std::function<void(const COrder&)> m_openDetails;
    std::deque<Card> m_cards; // from the top
    const TradeLook* m_look = &TradeLook::Light;
    std::vector<CRect> m_keptClear; // when they were laid out
    int m_day = 0; // likewise
    DWORD m_lastTick = 0;
    bool m_isOutdated = false; // while the mouse is over it, nothing moves
};
