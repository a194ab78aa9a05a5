/*
 * Leaves text alone in the traditional edition and otherwise converts it to simplified characters.
 */
#include "libs/qoCommon/EditionText.h"

#include "libs/qoCommon/Common.h"
#include "platform/text/simplified.h"

CString ToEditionText(const CString& text)
{
    return IsTraditionChinese() ? text : CString(ToSimplified(text));
}
