#pragma once

// Tells assistive tools of our windows.
void InstallAccessibility();
