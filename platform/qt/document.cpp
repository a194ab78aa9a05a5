/*
 * Lays HTML out with a QTextDocument and paints parts of it into a surface. The constructor loads
 * the text and evens out its line heights; SetWidth then wraps it and returns the height, so it
 * comes before painting, finding links and listing text. Positions are counted from the document's
 * top, and Paint moves the wanted stretch to the target's upper edge.
 */
#include "platform/backend/document.h"

#include "platform/backend/painter.h"
#include "platform/qt/application.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextLayout>

namespace {

// A text from outside gets no file of ours into its pictures and styles.
class QuietDocument : public QTextDocument {
    // QTextDocument itself would try to read a local file here; a request gets empty bytes
    // instead.
    QVariant loadResource(int, const QUrl&) override { return QByteArray(); }
};

class Document final : public DocumentBackend {
public:
    explicit Document(const CString& html)
    {
        // Otherwise the merge of formats below would be kept as an undo step.
        m_document.setUndoRedoEnabled(false);
        m_document.setDocumentMargin(Margin);
        m_document.setDefaultFont(MakeFont({ .face = "新細明體", .pixelHeight = DefaultHeight }));
        m_document.setHtml(ToQt(html));
        // Chinese faces have room between their lines already, which the styles' line height would double.
        QTextBlockFormat lines;
        lines.setLineHeight(0, QTextBlockFormat::SingleHeight);
        QTextCursor all(&m_document);
        all.select(QTextCursor::Document);
        // Merging replaces the line height alone; alignment and margins from the HTML stay.
        all.mergeBlockFormat(lines);
    }

    int SetWidth(int width) override
    {
        m_document.setTextWidth(width);
        // Rounded up so that the last line isn't cut: 120.2 gives 121.
        return qCeil(m_document.size().height());
    }

    void Paint(Surface& target, int top) override
    {
        auto image = ViewSurface(target);
        QPainter painter(&image);
        // With top 300, row 300 of the document lands on row 0 of the target. The rectangle below
        // is in document coordinates and keeps the drawing to the visible stretch.
        painter.translate(0, -top);
        m_document.drawContents(&painter, QRectF(0, top, target.Width(), target.Height()));
    }

    CString GetLinkAt(CPoint point) const override
    {
        return FromQt(m_document.documentLayout()->anchorAt(QPointF(point.x, point.y)));
    }

    void ListLines(
        int top, int bottom, const std::function<void(const CRect& place, const CString& text)>& onLine) const override
    {
        // Goes by blocks, so a paragraph wrapped over several lines is reported once, with its
        // whole rectangle.
        for (auto block = m_document.begin(); block.isValid(); block = block.next()) {
            auto place = m_document.documentLayout()->blockBoundingRect(block).toAlignedRect();
            // QRect's bottom is its last row: a block of 20 rows from 80 ends at 99 and is left
            // out for top 100.
            if (place.bottom() >= top && place.top() < bottom && !block.text().isEmpty())
                onLine(FromQt(place), FromQt(block.text()));
        }
    }

private:
    static constexpr int Margin = 8, DefaultHeight = 14;

    QuietDocument m_document;
};

}

std::unique_ptr<DocumentBackend> CreateDocumentBackend(const CString& html)
{
    EnsureApplication();
    return std::make_unique<Document>(html);
}
