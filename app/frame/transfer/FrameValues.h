#pragma once

// What the user has set in his frames lies in the registry: his colors, own bars and notices of fills. With his other
// settings it travels as a file that lies among them.
void WriteFrameValues();
// For the present user, whoever they come from.
void ReadFrameValues();
