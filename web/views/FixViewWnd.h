#pragma once

#include "web/views/TextViewWnd.h"

// Puts the fields of a fixed page into the elements "sp001", "sp002" ... of its template. Each field is `fieldWidth`
// bytes, of which the last two give its color.
CString FillFixedPage(const CString& html, std::string_view fields, int fieldWidth);

// Of a link "javascript:...OpenSymbolPage('<symbol>', ...)", which no script runs here; else empty.
CString FindLinkedSymbol(const CString& link);

// A symbol's first fixed page: fields of the quote service in a template of the quote service.
class CFixViewWnd : public CTextViewWnd {
public:
    DECLARE_DYNCREATE(CFixViewWnd)

    void OnInitialView() override;

protected:
    virtual CString GetSymbol() const;
    std::unique_ptr<CStockKey> MakeKey() const override;
    CString ReadBody() override;
    void OnDataNotify(const DataNotify& notify) override;
};

// Its links lead on inside the program.
class CFixViewExWnd : public CFixViewWnd {
public:
    DECLARE_DYNCREATE(CFixViewExWnd)

private:
    LRESULT OnLink(WPARAM address, LPARAM);
    void OpenSymbolPage(const CString& symbol);

    DECLARE_MESSAGE_MAP()
};
