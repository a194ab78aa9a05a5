#pragma once

#include "platform/afx.h"
#include "platform/ctl/button.h"
#include "platform/ctl/static.h"

#include <array>

// What stands above a chart of bill rates: its title, the date of the data, and a button for each of the five terms.
// A chosen term reaches the parent as the WM_COMMAND of its button.
class CTermStrip : public CWnd {
public:
    static constexpr int TermCount = 5;

    void SetTerm(int term);
    int GetTerm() const { return m_term; }
    void SetDataDate(const CString& date);
    void SetFonts(CFont* text, CFont* title); // the owner's; a null title font: the other
    void SetColors(COLORREF back, COLORREF text);
    int GetNeededHeight() const { return m_neededHeight; } // at its present width
    void PrintTo(CDC* dc);

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    struct Kind {
        UINT titleText, dateText;
        UINT firstButton, titleId, dateId, labelId;
        bool tellsAtTab; // else only when the button is pressed
    };
    // Of the texts, in their fonts.
    struct Sizes {
        CSize title, date, label;
        std::array<CSize, TermCount> terms;
        CSize gap, titleGap; // two digits
    };
    struct Places {
        CRect title, date, label;
        std::array<CRect, TermCount> buttons;
        int height = 0;
    };

    explicit CTermStrip(Kind kind)
        : m_kind(kind)
    {
    }
    virtual Places Arrange(const Sizes& sizes, int width) const = 0;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT, int, int) { Layout(); }
    BOOL OnEraseBkgnd(CDC* dc);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    void Layout();

    Kind m_kind;
    CStatic m_title, m_date, m_label;
    std::array<CButton, TermCount> m_buttons;
    CFont *m_textFont = nullptr, *m_titleFont = nullptr;
    CBrush m_backBrush;
    COLORREF m_back = RGB(255, 255, 255), m_text = 0;
    int m_term = 0;
    int m_neededHeight = 0;

    DECLARE_MESSAGE_MAP()
};

// Of the cumulative rates; its distances follow the font.
class CbtnWnd : public CTermStrip {
public:
    DECLARE_DYNCREATE(CbtnWnd)
    static constexpr UINT FirstButton = 11090;

    CbtnWnd();
    void OnColorChanged(); // takes those of the frame

private:
    Places Arrange(const Sizes& sizes, int width) const override;
};

// Of the rates by session; its distances are fixed.
class CCtrlWnd : public CTermStrip {
public:
    DECLARE_DYNCREATE(CCtrlWnd)
    static constexpr UINT FirstButton = 3203;

    CCtrlWnd();

private:
    Places Arrange(const Sizes& sizes, int width) const override;
};
