#pragma once

#include "platform/gdi/picture.h"
#include "platform/toolkit/core/XtDefs.h"

#include <map>
#include <span>

enum XTPImageState { xtpImageNormal, xtpImageDisabled, xtpImageHot, xtpImagePressed };

// One picture in its states; those that were not given are made of the normal one.
class CXTPImageManagerIcon {
public:
    CSize GetSize() const { return m_pictures[xtpImageNormal].Size(); }
    void Draw(CDC* dc, CPoint at, XTPImageState state = xtpImageNormal);
    // Scaled to that size.
    void Draw(CDC* dc, const CRect& rect, XTPImageState state = xtpImageNormal);

private:
    friend class CXTPImageManager;
    const Picture& Find(XTPImageState state, CDC& dc, CPoint at);

    Picture m_pictures[4];
    std::map<std::pair<XTPImageState, bool>, Picture> m_derived; // by state and dark ground
};

// The icons of commands, in several sizes. Counted, because the bars and docking panes of a frame share one.
class CXTPImageManager : public CObject {
public:
    DECLARE_DYNCREATE(CXTPImageManager)

    void AddRef() { ++m_references; }
    void Release();

    // The strip with the number of a tool bar: its n-th image belongs to the n-th command there.
    BOOL SetIcons(UINT barId, XTPImageState state = xtpImageNormal);
    // The same with another strip. An empty size: as high as the strip, and square.
    BOOL SetIconsByBitmap(CBitmap& strip, UINT barId, CSize size = {}, XTPImageState state = xtpImageNormal);
    BOOL SetIconsByBitmap(
        CBitmap& strip, std::span<const UINT> ids, CSize size = {}, XTPImageState state = xtpImageNormal);
    BOOL SetIcon(HICON icon, UINT id, XTPImageState state = xtpImageNormal);
    BOOL SetPicture(const Picture& picture, UINT id, XTPImageState state = xtpImageNormal);
    void RemoveAll() { m_icons.clear(); }

    // The smallest one of at least that width, else the largest; 0: any. Asks the process-wide one when it has none
    // itself.
    CXTPImageManagerIcon* GetImage(UINT id, int width = 0);
    bool Contains(UINT id) const { return m_icons.contains(id); }

private:
    int m_references = 1;
    std::map<UINT, std::map<int, CXTPImageManagerIcon>> m_icons; // by command, by width
};

CXTPImageManager* XTPImageManager();
