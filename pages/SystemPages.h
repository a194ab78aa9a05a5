#pragma once

#include "platform/text/string.h"

class CMultiPageData;

// Reads a delivered page as the user has it. When an update has brought a newer one, or his copy can't be read, the
// delivered one takes its place: what he has made there becomes a page of his own first, and he is told.
bool ReadSystemPages(const CString& name, CMultiPageData& pages);
// As it was delivered. What has begun as another page stays his copy: without one it would begin so again.
bool RestoreDeliveredPage(const CString& name);
// As the menus call it, else as the user's copy does.
CString GetSystemPageTitle(const CString& name);
// The same for pages that an update no longer brings: nothing leads to them any more.
void KeepWithdrawnPages();
