/*
 * Scope guards for a context's selected object, its colors and its raster mode. The base keeps a
 * plain pointer, so the context must outlive the guard; guards nested in one scope unwind in
 * reverse order. Each derived guard asks HasContext on the way in and again on the way out, as the
 * handle may be gone by then.
 */
#pragma once

#include "platform/gdi/dc.h"

// Select on construction, select the old value back at the end of the scope. Null contexts and objects do nothing.

class CDCHandler {
public:
    explicit CDCHandler(CDC* dc)
        : m_dc(dc)
    {
    }
    CDCHandler(const CDCHandler&) = delete;
    CDCHandler& operator=(const CDCHandler&) = delete;

protected:
    bool HasContext() const { return m_dc && m_dc->GetSafeHdc(); }

    CDC* m_dc;
};

template <class T> class CContextObjHandler : public CDCHandler {
public:
    CContextObjHandler(CDC* dc, T* object)
        : CDCHandler(dc)
    {
        // m_old stays null when nothing was selected, and the destructor then leaves the context
        // alone.
        if (HasContext() && object && object->GetSafeHandle())
            m_old = m_dc->SelectObject(object->GetSafeHandle());
    }
    ~CContextObjHandler()
    {
        if (m_old && HasContext())
            m_dc->SelectObject(m_old);
    }

private:
    HGDIOBJ m_old = nullptr;
};

class CColorText : public CDCHandler {
public:
    // The base is built before m_old, so HasContext can be asked here already.
    CColorText(CDC* dc, COLORREF color)
        : CDCHandler(dc)
        , m_old(HasContext() ? dc->SetTextColor(color) : 0)
    {
    }
    ~CColorText()
    {
        if (HasContext())
            m_dc->SetTextColor(m_old);
    }
    // Leaves m_old as it is, so that the destructor still restores the color from before the
    // guard.
    void SetTextColor(COLORREF color)
    {
        if (HasContext())
            m_dc->SetTextColor(color);
    }

private:
    COLORREF m_old;
};

class CColorBk : public CDCHandler {
public:
    CColorBk(CDC* dc, COLORREF color)
        : CDCHandler(dc)
        , m_old(HasContext() ? dc->SetBkColor(color) : 0)
    {
    }
    ~CColorBk()
    {
        if (HasContext())
            m_dc->SetBkColor(m_old);
    }
    void SetBkColor(COLORREF color)
    {
        if (HasContext())
            m_dc->SetBkColor(color);
    }

private:
    COLORREF m_old;
};

class CROP2 : public CDCHandler {
public:
    CROP2(CDC* dc, int mode)
        : CDCHandler(dc)
        , m_old(HasContext() ? dc->SetROP2(mode) : 0)
    {
    }
    ~CROP2()
    {
        if (HasContext())
            m_dc->SetROP2(m_old);
    }

private:
    int m_old;
};
