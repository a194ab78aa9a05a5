/*
 * Tells a page link from other text by parsing it, so that the message names the page's native
 * path instead of its address.
 */
#include "app/frame/pagefiles/FileError.h"

#include "libs/program/Common.h"
#include "platform/file/path.h"
#include "shell/LinkUrl.h"

void ShowFileError(CWnd* parent, UINT textId, const CString& file)
{
    char reason[256] = {};
    qoGetErrString(reason, sizeof reason);
    CLinkUrl link;
    bool isPage = link.Parse(file) && link.GetKind() == LinkPage;
    qoShowMessage(parent, textId, MB_ICONEXCLAMATION, isPage ? CString(ToNativePath(link.GetPath())) : file, reason);
}
