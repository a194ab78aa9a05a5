/*
 * Creates folders, answering FALSE at once for a null or empty path.
 */
#include "libs/files/Folders.h"

#include "platform/file/path.h"

BOOL gfnBuildFolders(const char* path)
{
    return path && *path && CreateFolder(path);
}
