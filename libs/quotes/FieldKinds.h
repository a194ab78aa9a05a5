#pragma once

// How a quote field is shown.
enum class FieldKind {
    Unknown,
    Price,
    Volume,
    Count,
    Percent,
    Code,
    Text,
    Number,
    Seconds,
    Day,
    Change,
    Average,
    Integer
};

FieldKind GetFieldKind(int field);
