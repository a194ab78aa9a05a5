#include "platform/ctl/numberinput.h"

#include "platform/ctl/edit.h"
#include "platform/ctl/remark.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"
#include "platform/text/number.h"

void TakeNumber(
    CWnd& field, CString& input, const std::function<bool(const CString& whole)>& accepts, const CString& complaint)
{
    HideRemark();
    bool isKey = MbLen(input) <= 2;
    input = ToPlainNumber(input);
    int start = 0, end = 0;
    field.SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    CString old;
    field.GetWindowText(old);
    CString whole = old.Left(start) + input + old.Mid(end);
    bool isSeparator = input == "." || input == ",";
    // What is no number stays to be seen: without its separator the digits behind it would join those before.
    bool isOfNone = isKey && (isSeparator || (IsPlainNumber(input) && !accepts(old)));
    auto limit = static_cast<int>(field.SendMessage(EM_GETLIMITTEXT));
    // A number that is cut is another number.
    bool isTooLong = MbLen(whole) > limit;
    if (input.IsEmpty() || (!isTooLong && (isOfNone || accepts(whole))))
        return;
    input.Empty();
    if (isKey)
        return;
    CRect place;
    field.GetWindowRect(&place);
    ShowRemark(field, { place.left, place.bottom + 2 },
        isTooLong ? CString(FormatText(dialog_text::Length, limit)) : complaint);
}
