/*
 * Stores columns of numbers that copies can share, and keeps a pool that turns texts into numbers.
 * Append finds the block of the next record and writes in place, unless a copy may hold that
 * record; then it first replaces the block with one of its own. Truncate raises m_written so that
 * Append can tell, and the copy constructor sets it to the maximum.
 */
#include "libs/market/Records.h"

#include <algorithm>
#include <cassert>
#include <deque>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace market {
namespace {

// The deque does not move its texts as it grows, so the views used as keys and the references that
// Text returns stay valid after the lock is released.
struct TextPool {
    std::shared_mutex lock;
    std::deque<std::string> texts;
    std::unordered_map<std::string_view, int32_t> numbers;
};

TextPool& Pool()
{
    static TextPool pool;
    return pool;
}

}

SetLayout::SetLayout(std::initializer_list<int> fields)
{
    assert(fields.size() <= MaxFields);
    for (int field : fields) {
        m_fields[m_count++] = int16_t(field);
        // The count is already one higher here: the first column is stored as 1, which leaves 0 to
        // mean no column.
        m_columns[field] = uint8_t(m_count);
    }
}

const std::string& Records::Text(int32_t number)
{
    static const std::string none;
    auto& pool = Pool();
    std::shared_lock lock(pool.lock);
    return number >= 0 && number < std::ssize(pool.texts) ? pool.texts[number] : none;
}

int32_t Records::TextNumber(std::string_view text)
{
    auto& pool = Pool();
    {
        std::shared_lock lock(pool.lock);
        if (auto found = pool.numbers.find(text); found != pool.numbers.end())
            return found->second;
    }
    std::unique_lock lock(pool.lock);
    // Another thread may have added the text between the two locks; without this second look it
    // could get two numbers.
    if (auto found = pool.numbers.find(text); found != pool.numbers.end())
        return found->second;
    auto number = int32_t(pool.texts.size());
    pool.numbers.emplace(pool.texts.emplace_back(text), number);
    return number;
}

void Records::Reset(const SetLayout& layout, SymbolNo symbol, int32_t date)
{
    *this = {};
    m_layout = &layout;
    m_symbol = symbol;
    m_date = date;
}

Records::Records(const Records& other)
    : cursor(other.cursor)
    , revision(other.revision)
    , m_layout(other.m_layout)
    , m_symbol(other.m_symbol)
    , m_date(other.m_date)
    , m_size(other.m_size)
    , m_written(std::numeric_limits<int>::max())
    , m_blocks(other.m_blocks)
{
}

void Records::Truncate(int size)
{
    m_written = std::max(m_written, m_size);
    m_size = std::min(m_size, size);
}

void Records::Append(const int32_t* values)
{
    // Record 40, for example, falls in block 1 with room for 64 records, at offset 8.
    auto place = PlaceOf(m_size);
    size_t length = size_t(place.capacity) * m_layout->FieldCount();
    if (place.block == std::ssize(m_blocks))
        m_blocks.push_back(std::make_shared_for_overwrite<int32_t[]>(length));
    auto& block = m_blocks[place.block];
    if (m_size < m_written && block.use_count() > 1) {
        auto own = std::make_shared_for_overwrite<int32_t[]>(length);
        std::copy_n(block.get(), length, own.get());
        block = own;
    }
    int32_t* cell = block.get() + place.offset;
    for (int column = 0; column < m_layout->FieldCount(); ++column, cell += place.capacity)
        *cell = values[column];
    ++m_size;
}

}
