/*
 * Measures how long Qt takes to fill a cell and draw one short text into it, for numbers and for
 * Chinese names. Both benchmarks give their face, texts and alignment to one loop, which paints
 * into an image in memory.
 */
#include "platform/qt/application.h"

#include <benchmark/benchmark.h>

#include <QFont>
#include <QImage>
#include <QPainter>

// The same cells as in gdi/bench, filled and written by Qt alone: what the masks of gdi/ save.

namespace {

void DrawCells(benchmark::State& state, const char* face, const QStringList& texts, int alignment)
{
    EnsureApplication();
    QImage image(1000, 800, QImage::Format_RGB32);
    QFont font(face);
    font.setPixelSize(13);
    QPainter painter(&image);
    painter.setFont(font);
    painter.setPen(QColor(255, 80, 80));
    int index = 0;
    for (auto _ : state) {
        // Ten columns of 80 and forty rows of 18 pixels: index 23 lands at 240, 36, and index 400
        // is at the top left again.
        QRect cell(index % 10 * 80, index / 10 % 40 * 18, 76, 18);
        painter.fillRect(cell, Qt::black);
        painter.drawText(cell, alignment | Qt::AlignVCenter | Qt::TextSingleLine, texts[index % texts.size()]);
        ++index;
    }
}

void PlainNumberCell(benchmark::State& state)
{
    DrawCells(state, "Liberation Sans", { "1085.00", "23.45", "105.5", "17,302" }, Qt::AlignRight);
}
BENCHMARK(PlainNumberCell);

void PlainChineseNameCell(benchmark::State& state)
{
    DrawCells(state, "Noto Sans CJK TC", { "台甲電", "代工", "甲級金控", "乙級電信" }, Qt::AlignLeft);
}
BENCHMARK(PlainChineseNameCell);

}
