#pragma once

#include "platform/afx.h"
#include "platform/ctl/edit.h"

// The flat controls of order forms and order dialogs. Sizes are pixels.

enum class Tone { Plain, Dim, Accent, Buy, Sell, Warning };
Tone ToneOfSide(int side);

struct TradeLook {
    COLORREF back, band, field, border, text, dim, accent, buy, sell, warning;

    static const TradeLook Light, Blue, Dark;
    static const TradeLook& Around(const CWnd& window); // as its frame

    COLORREF TextOf(Tone tone) const;
    static COLORREF FillOf(Tone tone); // under white text
};

COLORREF Blend(COLORREF base, COLORREF tint, int percent);

enum class FormFont { Small, Normal, Strong, Large };
CFont& GetFormFont(FormFont font);
int MeasureFormText(const CString& text, FormFont font = FormFont::Normal);
void DrawFormText(CDC& dc, const CString& text, CRect rect, COLORREF color, FormFont font = FormFont::Normal,
    UINT alignment = DT_LEFT);

// A window that holds such controls.
class IFormSurface {
public:
    virtual const TradeLook& GetLook() const = 0;
    virtual COLORREF GetBackAt(CPoint point) const = 0;

protected:
    ~IFormSurface() = default;
};

// Has parts, numbered from 0, that can be pointed at and clicked. The parent is an IFormSurface.
class CFormControl : public CWnd {
public:
    static constexpr int Height = 30;

    using CWnd::Create;
    BOOL Create(CWnd& parent, UINT id, bool takesTab = true);
    void Show(bool isShown) { ShowWindow(isShown ? SW_SHOWNA : SW_HIDE); }
    bool IsShown() const { return GetStyle() & WS_VISIBLE; }
    bool HasFocus() const;
    virtual void Focus() { SetFocus(); }
    virtual bool OnKey(UINT /*key*/, bool /*isRepeated*/) { return false; }
    virtual CRect GetPartRect(int) const { return GetArea(); }

protected:
    virtual void Draw(CDC& dc, const TradeLook& look) = 0;
    virtual int CountParts() const { return 1; }
    virtual void OnClick(int part) = 0;
    // Whether the second half of a double click counts as a click.
    virtual bool CountsSecondClick() const { return false; }

    const TradeLook& GetLook() const;
    CRect GetArea() const;
    bool IsHot(int part) const { return m_hot == part && IsWindowEnabled(); }
    void DrawBox(CDC& dc, const CRect& rect, COLORREF fill, COLORREF border) const;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    int PartAt(CPoint point) const;
    void SetHot(int part);
    void Paint();
    void OnRelease(CPoint point);

    int m_hot = -1;
    int m_pressed = -1;
};

class CFormButton : public CFormControl {
public:
    enum class Face { Outline, Filled, Link };

    std::function<void()> onClick;

    void Set(const CString& text, Face face = Face::Outline, Tone tone = Tone::Plain);
    bool OnKey(UINT key, bool isRepeated) override;

private:
    void Draw(CDC& dc, const TradeLook& look) override;
    void OnClick(int) override;

    Face m_face = Face::Outline;
    Tone m_tone = Tone::Plain;
};

struct FormChoice {
    int value = 0;
    CString text;
    Tone tone = Tone::Accent;

    bool operator==(const FormChoice&) const = default;
};

class CChoiceBox : public CFormControl {
public:
    enum class Face { Segments, Tabs, List };

    std::function<void(int value)> onChoice; // the box shows it only when it is then Set
    std::function<void()> onEmpty; // it was clicked and has nothing to choose from

    void SetFace(Face face) { m_face = face; }
    void Set(std::vector<FormChoice> choices, int value, const CString& textWithout = {});
    int GetValue() const { return m_value; }
    int GetNaturalWidth() const;
    CRect GetPartRect(int part) const override;
    bool OnKey(UINT key, bool isRepeated) override;

private:
    void Draw(CDC& dc, const TradeLook& look) override;
    void DrawList(CDC& dc, const TradeLook& look);
    int CountParts() const override { return m_face == Face::List ? 1 : static_cast<int>(m_choices.size()); }
    void OnClick(int part) override;
    int GetIndex() const;

    Face m_face = Face::List;
    std::vector<FormChoice> m_choices;
    int m_value = 0;
    CString m_textWithout;
};

// Drops the choices under the window, or that part of it; none when the user takes none, or the window is gone.
std::optional<int> PickChoice(CWnd& window, const std::vector<FormChoice>& choices, int current, CRect under = {});
std::optional<double> ParseEntry(const CString& text); // none unless all of it is a number; 0050 is a code
void DrawStepMark(CDC& dc, const CRect& rect, bool isPlus, COLORREF color);

// A text field with a note behind the text, and perhaps buttons for down, up and more.
class CEntryBox : public CFormControl {
public:
    enum Part { Down, Up, More };

    std::function<void()> onEdit; // by the user
    std::function<void(int steps)> onStep; // set before Create, as the next
    std::function<void()> onMore;

    BOOL Create(CWnd& parent, UINT id, bool isNumber);
    void SetText(const CString& text);
    CString GetText() const;
    std::optional<double> GetNumber() const { return ParseEntry(GetText()); }
    void SetNote(const CString& note);
    void Fix(bool isFixed); // it shows its text and takes no other
    void HideButtons() { m_hasButtons = false; }
    CEdit& GetEdit() { return *m_edit; }
    void Focus() override;
    bool OnKey(UINT key, bool isRepeated) override;
    CRect GetPartRect(int part) const override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    void Draw(CDC& dc, const TradeLook& look) override;
    int CountParts() const override { return More + 1; }
    void OnClick(int part) override;
    bool CountsSecondClick() const override { return true; }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    CRect GetInner() const;
    void PlaceEdit();

    std::unique_ptr<CEdit> m_edit;
    CBrush m_fieldBrush;
    CString m_note;
    bool m_isNumber = false;
    bool m_isFixed = false;
    bool m_hasButtons = true;
    bool m_isSetting = false;
};

// Rows of texts, under captions when the columns have any.
class CFormTable : public CFormControl {
public:
    static constexpr int RowHeight = 28;

    struct Column {
        CString caption;
        UINT alignment = DT_LEFT;
    };
    struct Cell {
        Cell(CString shown = {}, Tone itsTone = Tone::Plain, bool isOn = false)
            : text(std::move(shown))
            , tone(itsTone)
            , isMarked(isOn)
        {
        }

        CString text;
        Tone tone;
        bool isMarked;
    };
    using Row = std::vector<Cell>;

    std::function<void(int row, int column, bool isDouble)> onPick;

    void Set(std::vector<Column> columns, std::vector<Row> rows);
    CSize GetNaturalSize() const;
    void CentreOn(int row);
    CRect GetCellRect(int row, int column) const;
    bool OnKey(UINT key, bool isRepeated) override;

private:
    void Draw(CDC& dc, const TradeLook& look) override;
    void OnClick(int) override { }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnScroll(UINT code);
    void Pick(CPoint point, bool isDouble);
    int GetHeadHeight() const;
    int GetPageRows() const;
    void ScrollTo(int top);

    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
    std::vector<int> m_widths;
    int m_top = 0;
    int m_pickedRow = -1, m_pickedColumn = 0;
};
