#pragma once

#include "libs/text/Texts.h"
#include "platform/xml/dom.h"

#include <optional>

class CMultiPageData;

// The files of documents: pages, links and layouts. What fails sets the last error.

namespace page_error {

enum : UINT {
    ReadFailed = texts::FileNotRead,
    BadLink = 35051,
    BadStructure = 35052,
    BadLinkFile = 35053,
    BadPage = 35054,
    BadLayout = 35055,
    BadDocument = 35056,
    ModuleNotAllowed = 35057,
    BadWebPath = 35058,
    BadSystemFile = 35059,
    LoginNeeded = 35060,
    PageNotWritten = 35061,
    LinkNotWritten = texts::LinkNotWritten,
    LayoutNotWritten = 35063,
};

bool Fail(UINT error); // always false

}

bool LoadSystemFile(const CString& name, XmlDocument& document);
std::optional<std::string> ReadOwnSystemFile(const CString& name); // the user's copy, if he has one
// 0 without a date. A user who has no copy of his own has the delivered one.
struct SystemPageDates {
    int delivered;
    int own;
};
SystemPageDates ReadSystemPageDates(const CString& name);
// From the store of this run, else from the disk. Of a damaged page the whole cells at its start are taken: `isCutOff`.
bool LoadDocumentFile(const CString& path, XmlDocument& document, bool& isCutOff);
bool ParseDocument(std::string_view text, XmlDocument& document, bool& isCutOff);
std::string ToFileText(const XmlDocument& document);

bool ReadPagesOf(const XmlDocument& document, CMultiPageData& pages, bool isSystem);
std::string WritePages(const CMultiPageData& pages); // empty when it fails
void MakeOwnPage(CMultiPageData& pages); // of a delivered one
std::string WriteAsOwnPage(CMultiPageData pages);
