/*
 * Converts text to simplified characters unless the program runs in traditional Chinese.
 */
#include "libs/qoCommon/Script.h"

#include "libs/qoCommon/Common.h"
#include "platform/text/simplified.h"

CString InUsersScript(const CString& text)
{
    return IsTraditionChinese() ? text : CString(ToSimplified(text.Std()));
}
