/** What React Native puts in place before an app's script runs. */
import * as network from "./network";

Object.assign(globalThis, network);
