#pragma once

// Tells the oldest stream version how to make an empty object of each type that is known here. It is called once in a
// process.
void HyxQelRegisterTypes();
