/** The module "react-native" for Node tests. It has no views, but its animated values work. */
import { createRequire } from "node:module";

export * from "../react-native/system";

const require = createRequire(import.meta.url);

// Load the library only when a test uses it, because most tests do not.
export const Animated = new Proxy<Record<string, unknown>>(
  {},
  {
    get(target, name: string) {
      target[name] ??=
        require("react-native-web/dist/cjs/vendor/react-native/Animated/AnimatedImplementation")[
          name
        ];
      return target[name];
    },
  },
);

export const Easing = { linear: (progress: number) => progress };

/** Node tests also import modules that create styles, although nothing is rendered. */
export const StyleSheet = { create: <Styles>(styles: Styles) => styles };

/** Without a screen, there is no log box to hide messages from. */
export const LogBox = { ignoreLogs() {} };

// Node has no animation frames. `setTimeout` is looked up at each call, so that tests can replace
// it.
globalThis.requestAnimationFrame ??= (callback) =>
  setTimeout(() => callback(performance.now()), 16) as unknown as number;
globalThis.cancelAnimationFrame ??= (frameId) => clearTimeout(frameId);
