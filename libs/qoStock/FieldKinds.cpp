/*
 * Tells which kind of value a field number stands for. The kinds are written down as runs of
 * neighbouring numbers, and the compiler spreads these into an array with one element per number.
 * GetFieldKind is therefore a bounds check and a single read, with no search and no set-up call
 * before it.
 */
#include "libs/qoStock/FieldKinds.h"

#include <array>

namespace {

// One more than the highest number the array holds. The last run ends at 1004, so a run beyond
// 1007 needs a larger limit here first.
constexpr int FieldLimit = 1008;

// Both ends belong to the run: { 6, 11, FieldKind::Price } covers six fields, and a single field
// has first equal to last.
struct Run {
    int first;
    int last;
    FieldKind kind;
};

// The runs ascend and do not overlap. The lookup does not depend on the order, but if two runs
// shared a number, the later one would win without any message. Numbers between the runs, such as
// 4 or 44 to 46, get no kind from this table.
constexpr Run Runs[] = {
    { 1, 2, FieldKind::Text }, { 3, 3, FieldKind::Day }, { 5, 5, FieldKind::Code }, { 6, 11, FieldKind::Price },
    { 12, 12, FieldKind::Code }, { 13, 16, FieldKind::Volume }, { 17, 21, FieldKind::Price }, { 22, 26, FieldKind::Volume },
    { 27, 31, FieldKind::Price }, { 32, 36, FieldKind::Volume }, { 37, 38, FieldKind::Count }, { 39, 39, FieldKind::Price },
    { 40, 43, FieldKind::Volume }, { 47, 47, FieldKind::Seconds }, { 48, 50, FieldKind::Price }, { 51, 52, FieldKind::Volume },
    { 53, 53, FieldKind::Code }, { 54, 60, FieldKind::Count }, { 61, 65, FieldKind::Volume }, { 66, 66, FieldKind::Number },
    { 71, 71, FieldKind::Code }, { 72, 75, FieldKind::Volume }, { 77, 77, FieldKind::Price }, { 78, 78, FieldKind::Change },
    { 79, 79, FieldKind::Percent }, { 80, 80, FieldKind::Integer }, { 81, 81, FieldKind::Text }, { 82, 85, FieldKind::Price },
    { 96, 97, FieldKind::Volume }, { 98, 98, FieldKind::Count }, { 99, 100, FieldKind::Text }, { 101, 102, FieldKind::Volume },
    { 103, 104, FieldKind::Price }, { 106, 107, FieldKind::Volume }, { 109, 109, FieldKind::Text }, { 110, 112, FieldKind::Integer },
    { 115, 115, FieldKind::Volume }, { 117, 119, FieldKind::Average }, { 122, 123, FieldKind::Count }, { 124, 126, FieldKind::Text },
    { 128, 128, FieldKind::Integer }, { 129, 132, FieldKind::Number }, { 134, 136, FieldKind::Text }, { 145, 148, FieldKind::Number },
    { 153, 154, FieldKind::Volume },
    { 155, 157, FieldKind::Text }, { 158, 160, FieldKind::Number }, { 161, 161, FieldKind::Percent }, { 162, 163, FieldKind::Volume },
    { 164, 164, FieldKind::Text }, { 165, 166, FieldKind::Count }, { 168, 168, FieldKind::Text }, { 169, 169, FieldKind::Integer },
    { 170, 171, FieldKind::Price }, { 176, 176, FieldKind::Integer }, { 177, 177, FieldKind::Number }, { 184, 184, FieldKind::Text },
    { 186, 186, FieldKind::Integer }, { 188, 191, FieldKind::Text }, { 193, 193, FieldKind::Price }, { 194, 194, FieldKind::Volume },
    { 195, 195, FieldKind::Price }, { 196, 196, FieldKind::Volume }, { 197, 197, FieldKind::Text }, { 198, 198, FieldKind::Integer },
    { 199, 204, FieldKind::Percent }, { 206, 206, FieldKind::Number }, { 207, 208, FieldKind::Text }, { 210, 210, FieldKind::Price },
    { 211, 211, FieldKind::Integer }, { 214, 217, FieldKind::Number }, { 219, 219, FieldKind::Number }, { 225, 225, FieldKind::Number },
    { 226, 228, FieldKind::Price }, { 229, 229, FieldKind::Volume }, { 231, 235, FieldKind::Price }, { 236, 240, FieldKind::Volume },
    { 241, 245, FieldKind::Price }, { 246, 250, FieldKind::Volume }, { 251, 252, FieldKind::Price }, { 254, 254, FieldKind::Count },
    { 255, 256, FieldKind::Volume }, { 258, 258, FieldKind::Text }, { 259, 260, FieldKind::Volume }, { 268, 268, FieldKind::Price },
    { 269, 269, FieldKind::Change }, { 270, 270, FieldKind::Percent }, { 272, 273, FieldKind::Number }, { 311, 311, FieldKind::Count },
    { 347, 354, FieldKind::Volume }, { 357, 357, FieldKind::Price }, { 380, 382, FieldKind::Text }, { 385, 386, FieldKind::Text },
    { 393, 393, FieldKind::Code }, { 397, 401, FieldKind::Price }, { 402, 406, FieldKind::Volume }, { 407, 411, FieldKind::Price },
    { 412, 416, FieldKind::Volume }, { 467, 467, FieldKind::Seconds }, { 468, 468, FieldKind::Price }, { 469, 470, FieldKind::Volume },
    { 473, 473, FieldKind::Code }, { 476, 476, FieldKind::Number }, { 479, 479, FieldKind::Change }, { 480, 480, FieldKind::Percent },
    { 511, 514, FieldKind::Price }, { 515, 517, FieldKind::Volume }, { 644, 644, FieldKind::Number }, { 670, 674, FieldKind::Price },
    { 675, 679, FieldKind::Volume }, { 680, 684, FieldKind::Price }, { 685, 699, FieldKind::Volume }, { 714, 714, FieldKind::Integer },
    { 722, 723, FieldKind::Count }, { 794, 801, FieldKind::Volume }, { 826, 826, FieldKind::Code }, { 827, 831, FieldKind::Price },
    { 832, 836, FieldKind::Volume }, { 837, 841, FieldKind::Price }, { 842, 846, FieldKind::Volume }, { 847, 847, FieldKind::Seconds },
    { 848, 848, FieldKind::Price }, { 849, 849, FieldKind::Volume }, { 850, 854, FieldKind::Price }, { 855, 860, FieldKind::Volume },
    { 861, 861, FieldKind::Change }, { 862, 862, FieldKind::Seconds }, { 863, 863, FieldKind::Change }, { 864, 864, FieldKind::Percent },
    { 865, 865, FieldKind::Code }, { 867, 867, FieldKind::Price }, { 871, 872, FieldKind::Code }, { 960, 960, FieldKind::Volume },
    { 976, 976, FieldKind::Number }, { 1001, 1004, FieldKind::Volume },
};

// Evaluated at compile time, where an index outside the array is an error: a run that reaches 1008
// stops the build instead of writing past the end.
constexpr auto Kinds = [] {
    // The braces zero the elements, so a number in no run keeps the enumerator whose value is 0.
    // Putting another enumerator at 0 changes what the gaps return.
    std::array<FieldKind, FieldLimit> kinds {};
    for (auto& run : Runs) {
        for (int field = run.first; field <= run.last; ++field)
            kinds[static_cast<std::size_t>(field)] = run.kind;
    }
    return kinds;
}();

}

// The range is tested before the cast, since a negative number would become a huge index. 7 gives
// Price from the run 6 to 11, while -1 and 1008 give Unknown.
FieldKind GetFieldKind(int field)
{
    return field >= 0 && field < FieldLimit ? Kinds[static_cast<std::size_t>(field)] : FieldKind::Unknown;
}
