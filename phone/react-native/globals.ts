/** What React Native puts in place before an app's script runs. */
import { frameConnection } from "./bridge";
import * as network from "./network";
import { pauseTimersWithApp } from "./timers";

// Animations that are stopped look for the first of these.
Object.assign(globalThis, { global: globalThis }, network);
if (frameConnection) pauseTimersWithApp();
