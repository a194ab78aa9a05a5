#pragma once

class CPaneWnd;

// Takes the inspector in hand for the pane's chart, or puts it away again.
void ToggleInspectorTool(CPaneWnd& pane);
