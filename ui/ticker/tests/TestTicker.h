/*
 * Gives tests a marquee with predictable content and a real window to hold it. TakeNextItem hands
 * out numbered items until the supply runs out, and the public fields let a test see how often it
 * was asked and which text was released last.
 */
#pragma once

#include "libs/controls/FontRef.h"
#include "shell/AppValues.h"
#include "ui/ticker/Marquee.h"

// A ticker whose items are 100 pixels wide, in a window that gives it colors.

class ColoredWindow : public CWnd, public IColorSetOwner {
public:
    ColoredWindow()
    {
        // Applied before the window exists, so that a request for colors during creation finds a
        // style.
        colors.ApplyStyle(0);
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 0, 0, 400, 40, nullptr, nullptr);
    }
    ~ColoredWindow() override { DestroyWindow(); }
    CColorSet* GetOwnColorSet() override { return &colors; }

    CColorSet colors;
};

class Headline : public CMarqueeItem {
public:
    static constexpr int Width = 100, Gap = 20;

    explicit Headline(const CString& text)
        : CMarqueeItem({ .leading = Gap })
        , text(text)
    {
        m_cells = { { .text = text, .part = 1 } };
    }
    // 80 pixels, which the leading gap of 20 brings to Width.
    CSize MeasureCell(CDC&, CFontRef&, const MarqueeCell&) const override { return { Width - Gap, 16 }; }

    CString text;
};

class Ticker : public CMarquee {
public:
    std::unique_ptr<CMarqueeItem> TakeNextItem() override
    {
        ++asked;
        // Refused requests count too: with available at 2, the third call returns null and leaves
        // asked at 3.
        return asked > available ? nullptr : std::make_unique<Headline>("item" + std::to_string(asked));
    }
    MarqueeFonts GetFonts() const override { return { &font, &font }; }
    void OnBackgroundMenu(CPoint) override { }
    // The cast holds because TakeNextItem makes nothing but Headline items.
    void OnItemReleased(const CMarqueeItem& item, int) override { opened = static_cast<const Headline&>(item).text; }

    mutable CFontRef font { std::make_unique<CFont>() };
    int asked = 0;
    int available = 1000;
    CString opened;
};
