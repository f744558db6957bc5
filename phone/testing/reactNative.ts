/** The module "react-native" for tests in Node: no views, but animated values. */
import { createRequire } from "node:module";

export * from "../react-native/system";

const require = createRequire(import.meta.url);

// Loaded when a test first needs it: most never do.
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

/** Modules of views are loaded also where nobody draws them. */
export const StyleSheet = { create: <Styles>(styles: Styles) => styles };

/** Warnings over a screen that nobody draws. */
export const LogBox = { ignoreLogs() {} };

// Node draws no pictures. The timer is looked up late, so that a test can replace it.
globalThis.requestAnimationFrame ??= (callback) =>
  setTimeout(() => callback(performance.now()), 16) as unknown as number;
globalThis.cancelAnimationFrame ??= (frameId) => clearTimeout(frameId);
