#pragma once

// While no quotes arrive, prices must not look live: color sets fade towards the background of panes. Holds for every
// style that is applied from then on.
void DimColors(bool isDimmed);
