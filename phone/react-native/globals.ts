/** What React Native puts in place before an app's script runs. */
import * as network from "./network";

// Animations that are stopped look for the first of these.
Object.assign(globalThis, { global: globalThis }, network);
