#pragma once

#include "libs/qoUI/Area.h"

class CPageData;
class IAttrSet;

// An arrangement of the cells of a page.
class CLayout : public CArea {
public:
    CLayout();

    void SetSize(int width, int height); // with one cell
    void Clear();
    bool IsEmpty() const { return m_size.cx == 0; }
    CSize GetSize() const { return m_size; }
    void CopyFromPage(const CPageData& page);

    bool Load(IAttrSet* root);
    bool Save(IAttrSet* root) const;
    void DrawPreview(CDC* dc, const CRect& rect) const;

private:
    friend class CPageData;
};

// What the next new page gets; cleared by it.
CLayout& GetNextLayout();
