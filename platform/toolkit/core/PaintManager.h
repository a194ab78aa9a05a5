#pragma once

#include "platform/toolkit/core/XtDefs.h"
#include "platform/win/scheme.h"

// How bars, menus and their controls look. Themes override single operations; those that take `draw` only measure
// without it. Selected, pressed and checked are numbers: selected 1 = by the mouse, 2 = by the keyboard.
class CXTPPaintManager : public CObject {
public:
    DECLARE_DYNAMIC(CXTPPaintManager)

    CXTPPaintManager();

    // The look of all bars without a paint manager of their own from now on; owned by the toolkit. Null: the default.
    static void SetCustomTheme(CXTPPaintManager* theme);
    // 6: ribbon, 5: office.
    virtual int GetCurrentTheme() const { return 0; }

    // Programs may rebuild them at any time, so nobody keeps them or their measures.
    CFont* GetRegularFont() { return &m_regularFont; } // bars and menus with their fields and lists
    CFont* GetIconFont() { return &m_iconFont; } // reports, tips
    CFont* GetRegularBoldFont() { return &m_boldFont; }
    void SetFont(const LOGFONT& font);

    COLORREF GetColor(int index) const { return m_colors.Get(index); }

    // Colors and sizes anew, after the fonts or the scheme changed.
    virtual void RefreshMetrics();

    // ---- Controls
    virtual CSize DrawControl(CDC* dc, CXTPControl* control, BOOL draw); // decides by the bar
    virtual CSize DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw);
    virtual CSize DrawControlPopupParent(CDC* dc, CXTPControl* control, BOOL draw);
    // A control's face; sets the color for its text.
    virtual void DrawControlEntry(CDC* dc, CXTPControl* control);
    virtual void DrawControlEntry(CDC* dc, CRect rect, BOOL isEnabled, int selected, int pressed, int checked,
        BOOL isPoppedUp, XTPBarPosition position);
    // The bare state rectangle, also of chosen rows in lists.
    virtual void DrawRectangle(CDC* dc, CRect rect, int selected, int pressed, BOOL isEnabled, int checked,
        BOOL isPoppedUp, XTPBarType type, XTPBarPosition position);
    // The color of a text upon that rectangle.
    virtual COLORREF GetRectangleTextColor(int selected, int pressed, BOOL isEnabled, int checked, BOOL isPoppedUp,
        XTPBarType type, XTPBarPosition position);
    virtual CSize DrawControlComboBox(CDC* dc, CXTPControlComboBox* combo, BOOL draw);
    virtual CSize DrawControlEdit(CDC* dc, CXTPControl* edit, BOOL draw);
    virtual COLORREF GetControlEditBackColor(CXTPControl* control);

    // ---- Bars
    virtual void FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar);
    virtual CSize DrawCommandBarGripper(CDC* dc, CXTPCommandBar* bar, BOOL draw);
    virtual CRect GetCommandBarBorders(CXTPCommandBar* bar);
    virtual CSize DrawCommandBarSeparator(CDC* dc, CXTPCommandBar* bar, CXTPControl* control, BOOL draw);
    virtual void FillDockBar(CDC* dc, const CRect& rect, BOOL isVertical); // behind the bars
    virtual void FillStatusBar(CDC* dc, const CRect& rect);
    virtual void DrawFloatingFrame(CDC* dc, const CRect& rect, const CRect& caption, const CString& title);

    // ---- What overrides call
    // The caption without its key, in the color that DrawControlEntry set; the size it takes.
    CSize DrawControlText(
        CDC* dc, CXTPControl* control, CRect rect, BOOL draw, UINT format = DT_SINGLELINE | DT_VCENTER | DT_CENTER);
    void Rectangle(CDC* dc, CRect rect, int borderIndex, int fillIndex);
    // Where icons stand in pop-ups, without the captions.
    int GetPopupBarGripperWidth(CXTPCommandBar* bar);
    int GetPopupBarTextPadding() const { return 6; }
    void DrawDropDownGlyph(CDC* dc, const CRect& rect, COLORREF color);
    // "CONTEXTTABBLUE" (5 states; 3 hot, 4 checked), "CONTEXTTABSEPARATOR". False for unknown names.
    virtual bool DrawThemeImage(CDC* dc, const CRect& rect, std::string_view name, int state);

    // A command as a row of a list, as it looks on a tool bar.
    void DrawListRow(CDC* dc, CXTPControl* control, const CRect& rect, BOOL isSelected);
    int GetListRowHeight();

protected:
    void DrawIcon(CDC* dc, CXTPControl* control, const CRect& rect);

    CXTPColorTable m_colors;
    CFont m_regularFont;
    CFont m_iconFont;
    CFont m_boldFont;
};

// The current theme of the process; made when there is none.
CXTPPaintManager* XTPPaintManager();

// A theme's color that a program may replace.
class CXTPPaintManagerColor {
public:
    CXTPPaintManagerColor(COLORREF standard = 0)
        : m_standard(standard)
    {
    }
    CXTPPaintManagerColor(XTPColor role)
        : m_role(role)
    {
    }
    operator COLORREF() const;
    CXTPPaintManagerColor& operator=(COLORREF color)
    {
        m_custom = color;
        return *this;
    }
    bool IsDefaultValue() const { return m_custom == CLR_DEFAULT; }

private:
    COLORREF m_standard = 0;
    std::optional<XTPColor> m_role; // in its place
    COLORREF m_custom = CLR_DEFAULT;
};
