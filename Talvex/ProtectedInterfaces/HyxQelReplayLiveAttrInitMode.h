#pragma once

// How a replayed run sets live attributes up.
enum HyxQelReplayLiveAttrInitMode : int { LiveAttrNo = 0, LiveAttrAuto = 1, LiveAttrAlways = 2 };
