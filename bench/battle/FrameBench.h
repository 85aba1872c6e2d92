#pragma once

// What is seen of a battle. They start the game anew: whoever needs its tables comes first.
void AddFrameRatios();
