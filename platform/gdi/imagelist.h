#pragma once

#include "platform/gdi/dc.h"

#include <vector>

// Pictures of one size, cut from strips. A strip that does not exist gives an empty list.
class CImageList : public CObject {
public:
    DECLARE_DYNAMIC(CImageList)

    CImageList();
    ~CImageList() override;

    BOOL Create(int width, int height, UINT flags, int initial, int grow);
    BOOL Create(int width, int height) { return Create(width, height, ILC_COLOR32, 0, 0); }
    // A bitmap resource, cut into cells of that width.
    BOOL Create(UINT bitmapId, int width, int grow, COLORREF mask);
    BOOL DeleteImageList();
    HIMAGELIST GetSafeHandle() const { return m_hImageList; }
    operator HIMAGELIST() const { return m_hImageList; }
    BOOL Attach(HIMAGELIST list);
    HIMAGELIST Detach();
    static CImageList* FromHandle(HIMAGELIST list);

    // The index of the first new image; -1 when nothing was added. Pixels of the mask color become clear.
    int Add(CBitmap* bitmap, COLORREF mask);
    int Add(CBitmap* bitmap, CBitmap* mask = nullptr);
    int Add(HICON icon);
    BOOL Remove(int index); // -1: all
    int GetImageCount() const;
    CSize GetImageSize() const;

    // ILD_BLEND50 mixes in the selection color.
    BOOL Draw(CDC* dc, int index, POINT at, UINT style);
    void DrawDisabled(CDC* dc, int index, POINT at);
    HICON ExtractIcon(int index) const; // for the caller to destroy

    HIMAGELIST m_hImageList = nullptr;
};
