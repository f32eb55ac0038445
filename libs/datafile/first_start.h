// What a computer needs before the first sequence can be drawn.
#pragma once

// Makes the folder of the data and that of the programs where none have been chosen yet, and offers the data as a file
// server. Whoever installs the suite or starts it calls this. False when there is no right to do so, or no room.
bool MakeSuiteFolders();
