#pragma once

#include "platform/afx.h"

// Does something of its own beside the pages, known by an id.
class CQoAgent : public CObject {
    DECLARE_DYNCREATE(CQoAgent)
public:
    virtual int GetId() const { return 0; }
    virtual int Notify() { return 0; }
    virtual int Close(int code);

    bool IsClosed() const { return m_isClosed; }

private:
    bool m_isClosed = false;
};
