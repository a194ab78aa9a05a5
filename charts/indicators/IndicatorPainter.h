#pragma once

#include "charts/engine/Plot.h"

class CTASubBase;

// Its bars, blocks and shades, and then what is drawn over them.
void PaintAreas(const CTASubBase& indicator, const Plot& plot, const ValueScale& sideScale);
void PaintStrokes(const CTASubBase& indicator, const Plot& plot, const ValueScale& sideScale);

int GetBlockColor(double direction); // its id
