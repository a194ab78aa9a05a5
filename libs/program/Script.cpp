/*
 * Adapts text to the language of the program: it comes back unchanged for Traditional Chinese,
 * otherwise in simplified characters and, on request, with other words.
 */
#include "libs/program/Script.h"

#include "libs/program/Common.h"
#include "platform/res/module.h"
#include "platform/text/simplified.h"

#include <sstream>

CString InUsersScript(const CString& text)
{
    return IsTraditionChinese() ? text : CString(ToSimplified(text.Std()));
}

CString InUsersWords(const CString& text)
{
    constexpr UINT WordsId = 148;
    if (IsTraditionChinese())
        return text;
    auto result = InUsersScript(text);
    std::istringstream words(std::string(FindResourceText(ResourceKind::File, WordsId)));
    // Pairs apply in file order to text already simplified, so a later pair also sees what an
    // earlier one put in.
    for (std::string ours, theirs; std::getline(words, ours, '\t') && std::getline(words, theirs);)
        result.Replace(ours.c_str(), theirs.c_str());
    return result;
}
