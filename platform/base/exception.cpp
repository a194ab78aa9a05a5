/*
 * Builds the text of a file exception from the system's error message and the file name, with a
 * general reason for error 0 and no prefix for an empty name.
 */
#include "platform/base/exception.h"

#include <system_error>

static std::string Describe(int osError, const std::string& fileName)
{
    auto reason = osError ? std::generic_category().message(osError) : std::string("the file cannot be used");
    return fileName.empty() ? reason : fileName + ": " + reason;
}

CFileException::CFileException(Cause cause, int osError, const std::string& fileName)
    : CException(Describe(osError, fileName))
    , m_cause(cause)
    , m_lOsError(osError)
    , m_strFileName(fileName)
{
}
