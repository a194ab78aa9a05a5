#pragma once

class CMultiPaneDataSet;

// Carries one cell, as a page file stores it, to another page or another run of the program. A failure sets the last
// error.
class CPageClipboard {
public:
    static bool IsAvailable();
    static bool CopyCell(const CMultiPaneDataSet& cell);
    static bool PasteCell(CMultiPaneDataSet& cell); // what can't be read is taken off the clipboard
};
