/** The module "react-native" for Node tests. It has no views, but its animated values work. */
import { createRequire } from "node:module";

export * from "../react-native/system";

const require = createRequire(import.meta.url);

// Load the `Animated` library only when a test uses it, because most tests don't.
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

/**
 * Returns the styles unchanged. Node tests render nothing, but they import modules that create
 * styles.
 */
export const StyleSheet = { create: <Styles>(styles: Styles) => styles };

/** Does nothing, because there is no log box in Node tests. */
export const LogBox = { ignoreLogs() {} };

// Node has no animation frames. Look up `setTimeout` at each call, because tests can replace it
// with a fake.
globalThis.requestAnimationFrame ??= (callback) =>
  setTimeout(() => callback(performance.now()), 16) as unknown as number;
globalThis.cancelAnimationFrame ??= (frameId) => clearTimeout(frameId);
