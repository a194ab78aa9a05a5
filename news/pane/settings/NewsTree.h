#pragma once

#include "modules/qoRSS/MutiTreeCtrl.h"
#include "platform/gdi/imagelist.h"

// Sources or categories of news to tick.
class CNewsTree : public CMutiTreeCtrl {
public:
    struct Entry {
        CString code, parent, name; // a parent that isn't there leaves it at the top
    };

    // Before the service has told of any entry, all that was ticked counts as it is.
    void Fill(const std::vector<Entry>& entries, const std::vector<CString>& ticked);
    std::vector<CString> GetTicked() const; // with the parents of some that are
    void Clear(); // all ticks
    bool HasTicks() const { return !GetTicked().empty(); }

private:
    void CreateCheckImages();

    CImageList m_boxes;
    std::vector<std::pair<HTREEITEM, CString>> m_items;
    std::vector<CString> m_awaited; // ticked, though there are no entries yet
};
