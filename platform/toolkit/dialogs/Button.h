#pragma once

#include "platform/ctl/button.h"
#include "platform/toolkit/core/ImageManager.h"

// Looks of a themed button, for SetXButtonStyle.
constexpr DWORD xtpButtonKeepsPushed = 0x1; // drawn pushed while it is checked: SetChecked
constexpr DWORD xtpButtonFlat = 0x2; // bare, with a thin frame under the mouse
constexpr DWORD xtpButtonThemed = 0x10; // a push button's face
constexpr DWORD xtpButtonFilled = 0x20; // a plain face color
constexpr DWORD xtpButtonUseTheme = 0x1000; // drawn by the theme object

struct CXTButtonState {
    bool isHot = false;
    bool isPushed = false;
    bool isChecked = false;
    bool isDisabled = false;
    bool isFocused = false;
    bool isDefault = false;
};

// Draws the faces of buttons with xtpButtonUseTheme.
class CXTButtonTheme : public CObject {
public:
    DECLARE_DYNCREATE(CXTButtonTheme)

    virtual void DrawFace(CDC* dc, const CRect& rect, const CXTButtonState& state);
    virtual COLORREF GetTextColor(const CXTButtonState& state) const;

    // Of all buttons without a theme of their own.
    static CXTButtonTheme& GetDefaultTheme();
};

// Keeps the theme of one control.
class CXTThemeManagerStyleHost {
public:
    virtual ~CXTThemeManagerStyleHost() = default;

    // Null: the default theme again.
    void SetTheme(std::unique_ptr<CXTButtonTheme> theme);
    CXTButtonTheme& GetTheme() const { return m_theme ? *m_theme : CXTButtonTheme::GetDefaultTheme(); }

protected:
    virtual void OnThemeChanged() { }

private:
    std::unique_ptr<CXTButtonTheme> m_theme;
};

// A push button that paints itself. What stands in it follows the BS_LEFT, BS_TOP ... bits of its style.
class CXTButton : public CButton, public CXTThemeManagerStyleHost {
public:
    DECLARE_DYNCREATE(CXTButton)

    virtual void SetXButtonStyle(DWORD style, BOOL redraw = TRUE);
    DWORD GetXButtonStyle() const { return m_xStyle; }

    // Copied. The hot one shows under the mouse. Null: no picture.
    BOOL SetIcon(CSize size, HICON icon, HICON hotIcon = nullptr, BOOL redraw = TRUE);
    BOOL SetBitmap(CSize size, const Picture& picture, BOOL redraw = TRUE);
    BOOL SetBitmap(CSize size, UINT bitmapId, BOOL redraw = TRUE);
    // For the whole button; several may stand in for the same one.
    CXTPImageManagerIcon* GetButtonImage();
    CSize GetImageSize() const { return m_imageSize; }

    // Between the border and what stands inside.
    int GetBorderGap() const { return m_borderGap; }
    void SetBorderGap(int gap) { m_borderGap = gap; }

    // Where they are drawn; computed unless SetTextAndImagePos fixed them.
    CPoint GetImagePoint();
    void SetTextAndImagePos(CPoint image, CPoint text, BOOL redraw = TRUE);

    void SetChecked(BOOL isChecked);
    BOOL GetChecked() const { return m_isChecked; }
    CString GetButtonText() const;

    // Paints the whole button. itemState has ODS_SELECTED while pushed, ODS_HOTLIGHT, ODS_CHECKED, ODS_DISABLED,
    // ODS_FOCUS.
    void DrawItem(DRAWITEMSTRUCT* draw) override;

protected:
    struct Positions {
        CPoint image;
        CPoint text;
    };
    Positions Arrange(CDC* dc) const;
    CXTButtonState GetFaceState(const DRAWITEMSTRUCT& draw) const;
    virtual void DrawFace(CDC* dc, const CRect& rect, const CXTButtonState& state);
    virtual COLORREF GetTextColor(const CXTButtonState& state);
    void OnThemeChanged() override;

    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    void Paint(CDC& dc);

    DWORD m_xStyle = xtpButtonThemed;
    CXTPImageManager m_images;
    CSize m_imageSize;
    int m_borderGap = 4;
    std::optional<Positions> m_fixedPositions;
    BOOL m_isChecked = FALSE;
    bool m_isHot = false;
};
