#pragma once

#include "platform/xml/dom.h"

// Reads one of the user's settings files, which the program will write again. False, with an empty document, when it is
// missing, damaged or has another root: the defaults hold then. Nothing is lost by that: a damaged file is put aside,
// and one whose "Version" says that a newer program wrote it is copied before it is read. Of one that only
// holds stray bytes the rest is read, and takes its place.
bool LoadUserFile(XmlDocument& document, const CString& path, std::string_view rootName = {});
