/*
 * Decodes a GIF into complete pictures, one per frame. The reader walks the file byte by byte:
 * header and palette first, then blocks until an unknown mark or the end. An extension leaves its
 * disposal, delay and transparent color in members, which the following images use. Every image is
 * unpacked, drawn on a shared canvas and copied out as a frame, after which the canvas is prepared
 * for the next one. Running out of bytes throws EndOfFile, which ends the reading but keeps the
 * finished frames.
 */
#include "libs/controls/Gif.h"

#include <algorithm>
#include <array>
#include <optional>

namespace {

constexpr int LargestEdge = 4096;
constexpr int ShortestDelayMs = 20;

struct EndOfFile { };

class GifReader {
public:
    explicit GifReader(ResourceBytes file)
        : m_file(file)
    {
    }

    std::vector<GifFrame> Read()
    {
        try {
            ReadAll();
        } catch (const EndOfFile&) {
            // What came before is still good.
        }
        return std::move(m_frames);
    }

private:
    using Palette = std::array<std::uint32_t, 256>;

    int Byte()
    {
        if (m_at >= m_file.size())
            throw EndOfFile();
        return static_cast<int>(m_file[m_at++]);
    }
    int Word()
    {
        int low = Byte();
        // Low byte first: 0x40, 0x01 make 320. The low byte is read in a statement of its own
        // because the operands of | have no fixed order.
        return low | Byte() << 8;
    }

    Palette ReadPalette(int flags)
    {
        Palette palette {};
        // The low three bits give the size, from 2 colors for 0 to 256 for 7. Entries beyond it
        // stay zero.
        for (int color = 0; color < 2 << (flags & 7); ++color) {
            int red = Byte(), green = Byte(), blue = Byte();
            palette[color] = ToPixel(RGB(red, green, blue));
        }
        return palette;
    }

    // Joins a chain of blocks, each led by its length, up to the one of length zero. If the file
    // ends within the chain, the image it belongs to yields no frame.
    std::vector<std::uint8_t> ReadBlocks()
    {
        std::vector<std::uint8_t> data;
        while (int size = Byte()) {
            while (size--)
                data.push_back(static_cast<std::uint8_t>(Byte()));
        }
        return data;
    }

    void ReadAll()
    {
        for (char expected : { 'G', 'I', 'F', '8' }) {
            if (Byte() != expected)
                return;
        }
        m_at += 2;
        int width = Word(), height = Word(), flags = Byte();
        // Skips the background color index and the pixel aspect ratio.
        m_at += 2;
        if (width <= 0 || height <= 0 || width > LargestEdge || height > LargestEdge)
            return;
        if (flags & 0x80)
            m_palette = ReadPalette(flags);
        m_canvas = std::make_shared<Surface>(width, height, 1, false);
        for (;;) {
            switch (Byte()) {
            case 0x21:
                ReadExtension();
                break;
            case 0x2C:
                ReadImage();
                break;
            default:
                return;
            }
        }
    }

    void ReadExtension()
    {
        if (Byte() != 0xF9) {
            ReadBlocks();
            return;
        }
        auto control = ReadBlocks();
        if (control.size() < 4)
            return;
        // The flags 0x09 mean disposal 2 and a transparent color.
        m_disposal = control[0] >> 2 & 7;
        // The file counts in hundredths of a second: 10 gives 100 ms, while 0 and 1 are raised to
        // 20 ms.
        m_delayMs = std::max(ShortestDelayMs, (control[1] | control[2] << 8) * 10);
        m_clear = control[0] & 1 ? std::optional<int>(control[3]) : std::nullopt;
    }

    void ReadImage()
    {
        int left = Word(), top = Word(), width = Word(), height = Word(), flags = Byte();
        // An image's own palette replaces the common one for this image alone.
        auto palette = flags & 0x80 ? ReadPalette(flags) : m_palette;
        int codeSize = Byte();
        auto pixels
            = Unpack(ReadBlocks(), codeSize, static_cast<std::size_t>(width) * static_cast<std::size_t>(height));

        // Disposal 3 wants the canvas back as it was, so it is copied before anything is drawn.
        auto before = m_disposal == 3 ? std::make_shared<Surface>(*m_canvas) : nullptr;
        bool isInterlaced = flags & 0x40;
        auto rows = RowOrder(height, isInterlaced);
        for (std::size_t at = 0; at < pixels.size(); ++at) {
            int x = left + static_cast<int>(at) % width, y = top + rows[at / width];
            // Images may reach past the canvas; the excess is dropped. Left and top can't be
            // negative, as they come from unsigned words. An empty m_clear equals no color, so
            // then every pixel is drawn.
            if (x < m_canvas->Width() && y < m_canvas->Height() && m_clear != pixels[at])
                m_canvas->Row(y)[x] = palette[pixels[at]];
        }
        // The frame needs its own copy, since drawing goes on upon the canvas.
        m_frames.push_back({ std::make_shared<Surface>(*m_canvas), m_delayMs });
        if (before)
            m_canvas = before;
        else if (m_disposal == 2) {
            // Disposal 2 empties the image's rectangle, cut to the canvas: with a canvas 100 wide,
            // left 90 and width 30, ten pixels are cleared in a row.
            for (int y = top; y < std::min(top + height, m_canvas->Height()); ++y)
                std::fill_n(m_canvas->Row(y) + std::min(left, m_canvas->Width()),
                    std::clamp(m_canvas->Width() - left, 0, width), 0);
        }
    }

    // Maps the rows as stored to rows of the picture. Interlaced, a height of 10 gives 0, 8, 4, 2,
    // 6, 1, 3, 5, 7, 9.
    static std::vector<int> RowOrder(int height, bool isInterlaced)
    {
        std::vector<int> rows;
        static constexpr int Passes[][2] = { { 0, 8 }, { 4, 8 }, { 2, 4 }, { 1, 2 } };
        if (!isInterlaced) {
            for (int row = 0; row < height; ++row)
                rows.push_back(row);
            return rows;
        }
        for (auto& [first, step] : Passes) {
            for (int row = first; row < height; row += step)
                rows.push_back(row);
        }
        return rows;
    }

    // Each code stands for a row of pixels: that of an earlier code and one more.
    static std::vector<std::uint8_t> Unpack(const std::vector<std::uint8_t>& data, int codeSize, std::size_t count)
    {
        constexpr int MostCodes = 4096;
        std::vector<std::uint8_t> pixels;
        if (codeSize < 2 || codeSize > 8)
            return pixels;
        struct Entry {
            std::int16_t before;
            std::uint8_t last;
            std::uint8_t first;
        };
        std::array<Entry, MostCodes> entries {};
        // With codeSize 8 the colors are 0 to 255, clear is 256, end is 257, and new codes start
        // at 258 with 9 bits.
        int clear = 1 << codeSize, end = clear + 1, next = end + 1, bits = codeSize + 1, previous = -1;
        for (int code = 0; code < clear; ++code)
            entries[code] = { -1, static_cast<std::uint8_t>(code), static_cast<std::uint8_t>(code) };

        std::uint32_t buffer = 0;
        int buffered = 0;
        for (std::uint8_t byte : data) {
            // Codes are packed from the low bit up. Fewer than 12 bits are left over before a byte
            // is added, so 32 bits suffice.
            buffer |= static_cast<std::uint32_t>(byte) << buffered;
            buffered += 8;
            while (buffered >= bits) {
                int code = static_cast<int>(buffer & ((1u << bits) - 1));
                buffer >>= bits;
                buffered -= bits;
                if (code == clear) {
                    // Old entries needn't be wiped: codes above next are refused until they are
                    // defined again.
                    next = end + 1;
                    bits = codeSize + 1;
                    previous = -1;
                    continue;
                }
                if (code == end || code > next || (code == next && previous < 0) || pixels.size() >= count)
                    return pixels;
                // A code may be the very one about to be defined. Its row is then the previous row
                // plus that row's first pixel: after A it stands for AA.
                auto first = entries[code == next ? previous : code].first;
                if (previous >= 0 && next < MostCodes) {
                    entries[next++] = { static_cast<std::int16_t>(previous), first, entries[previous].first };
                    // Codes widen as soon as next no longer fits, from 9 to 10 bits at 512, and
                    // stay at 12 once the table is full.
                    if (next == 1 << bits && bits < 12)
                        ++bits;
                }
                auto start = pixels.size();
                // The chain runs from the last pixel to the first, hence the reversal. It ends
                // because an entry refers to a lower code and the plain colors to -1.
                for (int part = code; part >= 0; part = entries[part].before)
                    pixels.push_back(entries[part].last);
                std::reverse(pixels.begin() + start, pixels.end());
                previous = code;
            }
        }
        pixels.resize(std::min(pixels.size(), count));
        return pixels;
    }

    ResourceBytes m_file;
    std::size_t m_at = 0;
    Palette m_palette {};
    std::shared_ptr<Surface> m_canvas;
    int m_disposal = 0;
    // Holds for images that come before the first control block.
    int m_delayMs = 100;
    std::optional<int> m_clear;
    std::vector<GifFrame> m_frames;
};

}

std::vector<GifFrame> DecodeGif(ResourceBytes file)
{
    return GifReader(file).Read();
}
