#pragma once

// After a change of the monitors each window goes where it last stood on these. The first time it comes into sight.
void ArrangeWindows();
