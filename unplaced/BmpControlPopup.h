#pragma once

#include "platform/gdi/picture.h"
#include "platform/toolkit/bars/ControlPopup.h"

// A pop-up with a picture of any size for its face.
class CBmpControlPopup : public CXTPControlPopup {
public:
    DECLARE_DYNCREATE(CBmpControlPopup)

    CSize GetSize(CDC* dc) override;
    void Draw(CDC* dc) override;

private:
    Picture m_face;
};
