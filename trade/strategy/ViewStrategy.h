/*
 * Declares the scrolling page of strategy tiles. It owns the gallery, and the tiles own their
 * place and buttons; the page does the layout, the painting and the hit tests for them and passes
 * on what is picked.
 */
#pragma once

#include "platform/toolkit/dialogs/TipWindow.h"
#include "trade/strategy/StrategyGallery.h"
#include "trade/views/ViewFooterBase.h"

// The strategies for one outlook as tiles. What the user picks goes to the order page of the group.
class CViewStrategy : public CViewStrategyBaseFooter {
public:
    DECLARE_DYNCREATE(CViewStrategy)

    void DoPropExchange(CXTPPropExchange* exchange) override;
    void OnInitialUpdate() override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    void LayOut(CRect area) override;
    void PaintBackground(CDC& dc, const CRect& area) override;
    void Pick(CStrategyPane& tile, bool compares);
    void ShowButtonTip(const CWnd& button);
    // Takes a point in the window, which it moves by the scroll position; null between or below
    // the tiles.
    CStrategyPane* FindTile(CPoint point) const;

    int OnCreate(CREATESTRUCT* create);
    void OnStrategyButton(UINT id);
    LRESULT OnDisclaim(WPARAM, LPARAM);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT keys, short delta, CPoint screen);

    // Empty until DoPropExchange has loaded it, which is also how a second load is recognized.
    StrategyGallery m_gallery;
    CXTTipWindow m_buttonTip;
    // Kept per page object, so the disclaimer comes once for each page.
    bool m_hasDisclaimed = false;

    DECLARE_MESSAGE_MAP()
};
