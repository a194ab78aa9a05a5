#pragma once

// In which characters the modules' own texts and pictures answer. The program's texts are a library of their own.
void SetSimplifiedResources(bool areSimplified);
bool HasSimplifiedResources();
