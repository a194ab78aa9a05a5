/*
 * Keeps the look of a tab strip in one object: colors, margins, font, side, layout and scheme are
 * stored here, and the virtual methods measure and draw tabs. The inline setters only store their
 * value; none of them measures or repaints, so the caller sees to that. Derived classes change the
 * look by overriding the virtual methods and read the protected fields directly.
 */
#pragma once

#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/core/XtDefs.h"

class CXTPTabManager;
class CXTPTabManagerItem;

enum XTPTabPosition { xtpTabTop, xtpTabLeft, xtpTabBottom, xtpTabRight };
enum XTPTabLayout { xtpTabAutoSize, xtpTabFixed };
constexpr int xtpTabColorCustom = 32; // the four colors of the color set

struct XTPTABCOLORS {
    CXTPPaintManagerColor normal { xtpColorSite };
    CXTPPaintManagerColor pressed { xtpColorPressed };
    CXTPPaintManagerColor hot { xtpColorHot };
    CXTPPaintManagerColor selected { xtpColorCaption };
    CXTPPaintManagerColor text { xtpColorDimText };
    CXTPPaintManagerColor selectedText { xtpColorBarText };
    CXTPPaintManagerColor disabledText { xtpColorDisabledText };
    CXTPPaintManagerColor border { xtpColorSeparator };
    CXTPPaintManagerColor strip { xtpColorSite };
};

// How tabs look: flat rectangles in the given colors.
class CXTPTabPaintManager : public CObject {
public:
    DECLARE_DYNCREATE(CXTPTabPaintManager)

    // Known to callers: 1, 3, 6, 9. All look alike.
    void SetAppearance(int appearance) { m_appearance = appearance; }
    int GetAppearance() const { return m_appearance; }
    void SetLayout(int layout) { m_layout = layout; }
    int GetLayout() const { return m_layout; }
    void SetColor(int scheme) { m_colorScheme = scheme; }
    int GetColor() const { return m_colorScheme; }
    void SetPosition(XTPTabPosition position) { m_position = position; }
    XTPTabPosition GetPosition() const { return m_position; }
    // Tells which way the strip runs: tabs at the left or right are stacked, those at the top or
    // bottom stand in a row.
    BOOL IsVertical() const { return m_position == xtpTabLeft || m_position == xtpTabRight; }

    // Does nothing here; a derived class that keeps sizes worked out from the settings can renew
    // them in its override.
    virtual void RefreshMetrics() { }

    // Hands out the member itself, so a caller's change takes hold at once and unannounced. The
    // reference lives no longer than this object.
    XTPTABCOLORS& GetColorSet() { return m_colors; }
    // Room at both ends of the strip and inside a tab.
    CRect& GetHeaderMargin() { return m_headerMargin; }
    CRect& GetButtonMargin() { return m_buttonMargin; }
    CFont* GetFont(); // the bars' regular font unless one was set
    void SetFont(const LOGFONT& font);
    void ShowIcons(BOOL show) { m_showsIcons = show; }

    virtual int GetTabHeight(CXTPTabManager* manager);
    virtual int GetTabLength(CDC* dc, CXTPTabManager* manager, CXTPTabManagerItem* item);
    virtual void DrawTab(CDC* dc, CXTPTabManager* manager, CXTPTabManagerItem* item, const CRect& rect,
        int state); // 0 normal, 1 hot, 2 pressed, 3 selected
    virtual void FillStrip(CDC* dc, CXTPTabManager* manager, const CRect& strip);
    virtual void DrawNavigateButton(CDC* dc, const CRect& rect, int kind, BOOL isEnabled, BOOL isHot, BOOL isPressed);

protected:
    int m_appearance = 0;
    int m_layout = xtpTabAutoSize;
    int m_colorScheme = 0;
    XTPTabPosition m_position = xtpTabTop;
    XTPTABCOLORS m_colors;
    // Left, top, right and bottom are four separate distances, not the corners of an area. Width()
    // and Height() mean nothing here: for the button margin, 8 and 8 add 16 to a tab's width,
    // while Width() would give 0.
    CRect m_headerMargin { 3, 2, 3, 0 };
    CRect m_buttonMargin { 8, 3, 8, 3 };
    int m_fixedWidth = 90;
    BOOL m_showsIcons = TRUE;
    BOOL m_isSelectedBold = FALSE;
    CFont m_font;
};
