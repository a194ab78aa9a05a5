#pragma once

#include "libs/text/Texts.h"
#include "platform/res/texts.h"

class CWnd;

constexpr DialogText BadFileName { texts::BadName,
    "名稱不可為空白，前後不可有空格或句點，也不可包含下列字元:\n\\ / : * ? \" < > |" };

class CCheckFileName {
public:
    // Tells the user, over the window, why a name can't be a file's. Flag 1: of something else that is named like one.
    static BOOL IsValidName(CWnd* window, const CString& name);
    static bool IsFileName(std::string_view name);
    static CString MakeFileName(std::string_view title); // with "_" for what no name may hold
};
