/*
 * Folds capitals and one pair of variant characters into a single form.
 */
#include "libs/text/Search.h"

CString ToSearched(CString text)
{
    text.MakeUpper().Replace("台", "臺");
    return text;
}
