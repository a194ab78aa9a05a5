#pragma once

#include "libs/orders/forms/FormControls.h"
#include "libs/orders/Order.h"
#include "platform/dlg/dialog.h"

struct SentOrder;

CString DescribeWait(const COrder& order); // for the next opening

// The frame of the order dialogs: a headline, a body, notes, and the buttons IDOK and IDCANCEL.
class CTradeDialog : public CDialog, public IFormSurface {
public:
    static constexpr int Margin = 16;

    CTradeDialog(const CString& title, CWnd* parent);

    void SetHeadline(const CString& text, Tone tone = Tone::Plain);
    void SetNotes(const CString& notes); // for the warning color; before the dialog is laid out, or of the same size
    void SetButtons(const CString& ok, Tone tone, bool hasCancel = true);

    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    const TradeLook& GetLook() const override { return TradeLook::Around(*this); }
    COLORREF GetBackAt(CPoint point) const override;

protected:
    // Sizes and centres the dialog; answers where the body is, lower than asked where the screen has no room.
    CRect LayOut(CSize body);
    void SetCaption(const CString& text, const CRect& rect); // of the body's field
    CFormButton& GetOKButton() { return m_ok; }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint();

    CString m_title, m_headline, m_caption, m_notes, m_okText;
    Tone m_headlineTone = Tone::Plain, m_okTone = Tone::Accent;
    bool m_hasCancel = true;
    CFormButton m_ok, m_cancel;
    CRect m_captionRect, m_notesRect;
    int m_footerTop = 0;
};

// One whose body is a table.
class CTableDialog : public CTradeDialog {
public:
    using CTradeDialog::CTradeDialog;
    static constexpr UINT TableId = 100;

    std::vector<CFormTable::Column> columns { {}, {} };
    std::vector<CFormTable::Row> rows;

    void AddFact(const CString& label, const CString& value, Tone tone = Tone::Plain); // nothing for an empty value
    BOOL OnInitDialog() override;

protected:
    void ShowTable(); // as the dialog stands now

private:
    CFormTable m_table;
};

// What became of orders that the broker didn't simply accept.
class COutcomeDialog : public CTableDialog {
public:
    // The occasion is what sent them, when the user didn't.
    COutcomeDialog(const std::vector<COrder>& orders, AUTH_OPTION action, const CString& occasion = {});
    // Beside: it takes no key and stops nothing, since the user does something else by now.
    void Show(CWnd* owner, bool isBeside);
    bool IsRead() const { return m_isClosed; } // by the user, not by the end of the program
    void Reveal(bool isHis); // or hides it, unread; neither while the program waits for an answer
    void PutAway();
    void GiveWay(const std::vector<COrder>& next); // when the user has ordered anew what was refused
    // Closes one that stands beside that window, unless it has just come. False: there is none.
    static bool PutOneAway(const CWnd& window);
    CTime GetTime() const { return m_time; }

    void Follow(const SentOrder& settled);
    bool IsSettled() const { return m_isSettled; } // one of them, since
    const std::vector<COrder>& GetOrders() const { return m_orders; }

private:
    void OnOK() override;
    void OnCancel() override;
    void Describe();

    std::vector<COrder> m_orders;
    CTime m_time;
    AUTH_OPTION m_action;
    CString m_occasion;
    bool m_isBeside = false, m_isClosed = false;
    bool m_isSettled = false;
};

CString DescribeAccount(const COrder& order); // with its holder, where the broker names him
CString DescribeOrderKind(const COrder& order); // session, order type, position effect and condition
CString DescribeProduct(const COrder& order);
// What the order costs or brings, on credit its value; none where no price of today tells. One that waits for a price
// is filled about there.
std::optional<double> EstimateAmount(const COrder& order, CStockKey* key, double touchPrice = 0);
CString GetAmountCaption(const COrder& order);
CString FormatAmount(const COrder& order, double amount);

bool ConfirmOrders(const std::vector<SentOrder>& orders, const std::vector<CString>& warnings, CWnd* parent);
