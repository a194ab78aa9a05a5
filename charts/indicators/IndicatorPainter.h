#pragma once

#include "charts/engine/Plot.h"

class CTASubBase;

// All its lines in their shapes, the bars first.
void PaintIndicator(const CTASubBase& indicator, const Plot& plot, const ValueScale& sideScale);

int GetBlockColor(double direction); // its id
