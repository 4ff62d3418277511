#pragma once

// Tells the oldest stream version how to make an empty object of each type that is known here. Once for the process.
void HyxQelRegisterTypes();
