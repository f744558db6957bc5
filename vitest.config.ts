import { resolve } from "node:path";
import { defineConfig } from "vitest/config";
import readBuildValues from "./scripts/readBuildValues.cjs";

const shared = {
  define: { BUILD_VALUES: JSON.stringify(readBuildValues()), __DEV__: "false" },
};

/** What an app still says after its test would otherwise fail the whole run. */
const disableConsoleIntercept = true;

export default defineConfig({
  test: {
    projects: [
      {
        ...shared,
        // Logic needs no views; a test that draws asks for jsdom itself.
        resolve: { alias: { "react-native": resolve("phone/testing/reactNative.ts") } },
        test: {
          name: "node",
          disableConsoleIntercept,
          include: ["{src,phone,server,scripts}/**/*.test.{ts,tsx}"],
          globalSetup: ["phone/testing/globalSetup.ts"],
          setupFiles: ["phone/testing/setup.ts"],
          // The first test of a file also loads both apps, which takes long on a busy machine.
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
          // Browser, server and recogniser share a machine that may be busy.
          testTimeout: 180_000,
          hookTimeout: 90_000,
          expect: { poll: { timeout: 10_000 } },
          // Phones mostly wait, for speech above all, but each takes two cores at times.
          maxWorkers: "75%",
          // Loading browser driver and server anew for each file would take longer than many a test.
          isolate: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
