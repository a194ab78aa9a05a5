#include "libs/program/Script.h"

#include "libs/program/Common.h"
#include "platform/text/simplified.h"

CString InUsersScript(const CString& text)
{
    return IsTraditionChinese() ? text : CString(ToSimplified(text.Std()));
}
