#pragma once

class CWnd;

// Asks the user for his own choice of news sources; all windows follow it.
void ChooseNewsSources(CWnd* parent);
