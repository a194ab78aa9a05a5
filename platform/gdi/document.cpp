/*
 * Renders a laid-out HTML text into a picture of its own and copies that into a device context,
 * leaving layout, painting and link lookup to the backend.
 */
#include "platform/gdi/document.h"

#include "platform/backend/document.h"
#include "platform/gdi/context.h"
#include "platform/gdi/recorder.h"

CHtmlDocument::CHtmlDocument(const CString& html)
    : m_backend(CreateDocumentBackend(html))
{
}

// Defined here because unique_ptr needs the complete DocumentBackend to delete it.
CHtmlDocument::~CHtmlDocument() = default;

int CHtmlDocument::SetWidth(int width)
{
    return m_backend->SetWidth(width);
}

void CHtmlDocument::Draw(CDC& dc, const CRect& place, int top)
{
    auto* context = dc.GetSafeHdc();
    if (!context || place.IsRectEmpty())
        return;
    constexpr bool IsOpaque = false;
    Surface picture(place.Width(), place.Height(), std::max(1, context->Unit()), IsOpaque);
    m_backend->Paint(picture, top);
    dc.DrawSurface(place.left, place.top, picture);
    if (!IsRecordingTexts)
        return;
    m_backend->ListLines(top, top + place.Height(), [&](const CRect& line, const CString& text) {
        // From document to target: with `top` 100 and place.top 20, a line at 130 lands at 50.
        auto shown = line + CPoint(place.left, place.top - top);
        AddDrawnText(*context, text, context->ToPixels(shown & place), context->state.textColor);
    });
}

CString CHtmlDocument::GetLinkAt(CPoint point) const
{
    return m_backend->GetLinkAt(point);
}
