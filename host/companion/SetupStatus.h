#pragma once

// How far the installation of the companion program is, in a file that its installer writes too.
enum class SetupProgress { NoFile, Begin, Download, Setup, End };

SetupProgress ReadSetupProgress(); // NoFile without the file
void WriteSetupProgress(SetupProgress progress); // any thread
// At the start of the program: what an earlier one was doing has ended with it.
void ForgetOldSetup();
