/** Sets the global variables that React Native provides before an app's script runs. */
import { frameConnection } from "./bridge";
import * as network from "./network";
import { pauseTimersWithApp } from "./timers";

// The `Animated` library uses the variable `global` when it stops an animation.
Object.assign(globalThis, { global: globalThis }, network);
if (frameConnection) pauseTimersWithApp();
