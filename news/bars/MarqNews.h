/*
 * Joins the marquee, which draws and scrolls, to the ticker interface through which a pane
 * controls it. Lists enter the buffer by AddNews or ReloadNews and leave it one headline at a time
 * through TakeNextItem.
 */
#pragma once

#include "news/bars/MarqNewsBuffer.h"
#include "news/model/NewsTicker.h"
#include "ui/ticker/Marquee.h"

// The headlines of a news pane as a ticker. A click opens the text.
class CMarqNews : public CMarquee, public INewsTicker {
public:
    DECLARE_DYNCREATE(CMarqNews)

    BOOL Create(CWnd* pane, UINT id) override;
    // Keeps only the pointer, so the settings must outlive the ticker or be replaced before they
    // go.
    void SetModeData(const CModeData* settings) override { m_settings = settings; }
    // Queues only what is new since the last list, whereas ReloadNews starts over.
    void AddNews(const CNewsArray* news) override { m_news.Update(news); }
    void ReloadNews(const CNewsArray* news) override;
    void SetSpeed(int speed) override { SetStoredSpeed(speed); }
    void Suspend(bool isSuspended) override { CMarquee::Suspend(isSuspended); }
    void SetHold(bool isHeld) override { CMarquee::SetHold(isHeld); }
    void OnFontChanged() override { RemeasureAndRedraw(); }
    void Printing(CDC* dc) override { PaintTo(*dc); }

private:
    std::unique_ptr<CMarqueeItem> TakeNextItem() override;
    MarqueeFonts GetFonts() const override;
    void OnBackgroundMenu(CPoint screen) override;
    void OnItemReleased(const CMarqueeItem& item, int part) override;
    bool OnItemMenu(const CMarqueeItem&, int, CPoint) override { return true; } // a headline has none

    // Null until the pane has set it, which GetFonts allows for.
    const CModeData* m_settings = nullptr;
    CMarqNewsBuffer m_news;
};
