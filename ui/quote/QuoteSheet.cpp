/*
 * Makes a CSV text of current quotes and saves it where the user chooses. ExportQuotes asks for
 * the file first and only then calls MakeQuoteSheet, so the quotes are those at the time of
 * saving. That function writes a line for each code it can set up, and MakeLine joins the cells
 * that ToSheetCell has quoted.
 */
#include "ui/quote/QuoteSheet.h"

#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "platform/dlg/common.h"
#include "platform/file/file.h"
#include "shell/AppValues.h"
#include "ui/quote/QuoteFields.h"
#include "ui/quote/QuoteFormatter.h"
#include "util/TextLists.h"

namespace {

constexpr const char* Utf8Mark = "\xEF\xBB\xBF"; // without it spreadsheets take the file for the system's code page

template <class GetText> std::string MakeLine(const std::vector<CString>& fields, GetText getText)
{
    std::string line;
    // The first column is known by its address, so a field listed twice still gets its comma; the
    // loop therefore needs references, not copies.
    for (auto& field : fields)
        line += (&field == fields.data() ? "" : ",") + ToSheetCell(getText(atoi(field)));
    return line + "\r\n";
}

CString GetFieldName(int field)
{
    char name[CQOTitleMgr::FieldNameSize] = {};
    CQOTitleMgr::GetFieldName(field, name);
    return name;
}

}

std::string ToSheetCell(const CString& text)
{
    auto cell = CString(text).Trim();
    // "-0.21%" and "--" pass as they are, while "=1+2" turns into "'=1+2".
    bool isNumber = cell.Std().find_first_not_of("0123456789.,%+-") == std::string::npos;
    if (!isNumber && cell.FindOneOf("=@+-") == 0)
        cell = "'" + cell;
    if (cell.FindOneOf(",\"\r\n") < 0)
        return cell.Std();
    // Quotes inside a quoted cell are doubled: a"b becomes "a""b".
    cell.Replace("\"", "\"\"");
    return "\"" + cell.Std() + "\"";
}

std::string MakeQuoteSheet(const CString& codes, const CString& fields)
{
    auto single = fields;
    single.Replace(":", ",");
    auto columns = SplitText(single, ',');
    auto sheet = Utf8Mark + MakeLine(columns, GetFieldName);
    for (auto& code : SplitText(codes, ',')) {
        CStockKey key;
        if (!key.Setup(code))
            continue;
        // Has to precede the formatter, which reads the state and prices when it is made.
        key.UpdateQuote();
        CString underlyingId;
        GetUnderlyingId(&key, underlyingId);
        CStockKey underlying;
        auto hasUnderlying = !underlyingId.IsEmpty() && underlying.Setup(underlyingId);
        if (hasUnderlying)
            underlying.UpdateQuote();
        QuoteFormatter formatter(&key, hasUnderlying ? &underlying : nullptr);
        formatter.WritePlain();
        sheet += MakeLine(columns, [&](int field) { return formatter.Format(field).text; });
    }
    return sheet;
}

void ExportQuotes(CWnd* owner, const CString& title, const CString& codes, const CString& fields)
{
    CFileDialog dialog(FALSE, "csv", CCheckFileName::MakeFileName(title), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
        "CSV (*.csv)|*.csv||", owner);
    // The owner may be destroyed while the dialog is open, and the messages below need it.
    WindowGuard alive(owner);
    if (qoDoModal(&dialog) != IDOK || !alive)
        return;
    if (WriteWholeFile(dialog.GetPathName(), MakeQuoteSheet(codes, fields)))
        ShowMessageBoxById(owner, texts::Exported, MB_ICONINFORMATION);
    else
        ShowMessageBoxById(owner, texts::NotExported, MB_ICONERROR);
}
