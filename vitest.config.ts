import { resolve } from "node:path";
import { defineConfig } from "vitest/config";
import readBuildValues from "./scripts/readBuildValues.cjs";

const shared = {
  define: { BUILD_VALUES: JSON.stringify(readBuildValues()), __DEV__: "false" },
};

/**
 * Without this setting, an app that still logs something after its test would fail the whole run.
 */
const disableConsoleIntercept = true;

export default defineConfig({
  test: {
    projects: [
      {
        ...shared,
        // Most tests need no views. Tests that render components select the jsdom environment
        // themselves.
        resolve: { alias: { "react-native": resolve("phone/testing/reactNative.ts") } },
        test: {
          name: "node",
          disableConsoleIntercept,
          include: ["{src,phone,server,scripts}/**/*.test.{ts,tsx}"],
          globalSetup: ["phone/testing/globalSetup.ts"],
          setupFiles: ["phone/testing/setup.ts"],
          // The first test of a file also loads both apps, which can be slow on a busy machine.
          testTimeout: 30_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
      {
        ...shared,
        test: {
          name: "browser",
          disableConsoleIntercept,
          include: ["e2e/**/*.test.ts"],
          globalSetup: ["phone/testing/globalSetup.ts", "e2e/globalSetup.ts"],
          // The browser, the development server and the speech recogniser share a machine that may
          // be busy.
          testTimeout: 180_000,
          hookTimeout: 90_000,
          expect: { poll: { timeout: 10_000 } },
          // Leave some CPU cores free. A simulator mostly waits, for example for speech, but
          // sometimes needs two cores.
          maxWorkers: "75%",
          // Share the browser driver and the server between files. Loading them again for each file
          // would take longer than many of the tests.
          isolate: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
