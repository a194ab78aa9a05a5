#pragma once

#include "platform/xml/dom.h"

class CWnd;

// What may come in from files and peers that aren't the program itself: settings, pages, lists, prepared orders, the
// cloud's copies. Later the program reads all of it as its own. Judging costs no more than the size of what is judged.

constexpr std::size_t LargestImportedFile = 16 << 20;
constexpr std::size_t LongestImportedText = 64 << 10; // a list's symbols: eight thousand

bool IsPlainName(std::string_view name); // of one file, without folders
bool IsBounded(const XmlDocument& document); // no reader needs long for its lists

// Whether settings bring such a file, and leave with it: "Data/SysParam.xml", below the user's folder.
bool IsSettingsFile(std::string_view name);
bool IsSystemFileStore(std::string_view name); // the user's copies of delivered pages lie together in it
bool MayComeIn(std::string_view name, std::string_view content); // as that file

// Tells the user what an import has left out.
void ShowLeftOut(CWnd* parent, const std::vector<CString>& names);
CString JoinSomeNames(const std::vector<CString>& names, const char* separator); // an import may bring any number
