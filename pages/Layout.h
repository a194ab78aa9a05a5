#pragma once

#include "libs/controls/Area.h"

class CPageData;
class IAttrSet;

// An arrangement of the cells of a page.
class CLayout : public CArea {
public:
    static constexpr int DefaultSide = 1000;

    CLayout();

    void SetSize(int width, int height); // with one cell
    void SetGrid(CSize size, int count); // cells in even rows
    void Clear();
    bool IsEmpty() const { return m_size.cx == 0; }
    CSize GetSize() const { return m_size; }
    bool IsTiled() const; // valid, and the cells share the whole area without lying over one another
    void CopyFromPage(const CPageData& page);

    bool Load(IAttrSet* root);
    bool Save(IAttrSet* root) const;
    void DrawPreview(CDC* dc, const CRect& rect) const;

private:
    friend class CPageData;
};

// What the next new page gets; cleared by it.
CLayout& GetNextLayout();
