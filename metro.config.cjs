const { createHash } = require("node:crypto");
const { readFileSync } = require("node:fs");
const { getDefaultConfig, mergeConfig } = require("@react-native/metro-config");
const { withNativeWind } = require("nativewind/metro");
const readBuildValues = require("./scripts/readBuildValues.cjs");

/** Modules that need a browser or Node. */
const BROWSER_OR_NODE_MODULE = /^(react-dom|react-native-web|node:.*)(\/|$)/;
const DEVELOPMENT_ONLY_FOLDER = /(^|\/)(phone|server)\//;
/**
 * The styling engine for class names. Only the main app uses it, because it would make up a quarter
 * of the keyboard's code.
 */
const NATIVEWIND_MODULE = /^nativewind(\/|$)/;
const isKeyboardBundle = () => process.env.BUNDLED_APP === "keyboard";

/**
 * Returns the cache version for Metro. Metro's own cache key covers only the source file, so the
 * version covers everything else that affects Babel's output.
 */
const getCacheVersion = () =>
  createHash("sha256")
    .update(readFileSync(require.resolve("./babel.config.cjs")))
    .update(JSON.stringify([isKeyboardBundle(), readBuildValues()]))
    .digest("hex");

const createMetroConfig = () =>
  mergeConfig(getDefaultConfig(__dirname), {
    cacheVersion: getCacheVersion(),
    // Lets `require.context` find the translation files in a folder.
    transformer: { unstable_allowRequireContext: true },
    resolver: {
      resolveRequest(context, name, platform) {
        if (isKeyboardBundle() && NATIVEWIND_MODULE.test(name)) {
          throw new Error(
            `${context.originModulePath} imports NativeWind, which the keyboard must not contain.`,
          );
        }
        const isProjectFile = !context.originModulePath.includes("/node_modules/");
        if (
          isProjectFile &&
          (BROWSER_OR_NODE_MODULE.test(name) ||
            (name.startsWith(".") && DEVELOPMENT_ONLY_FOLDER.test(name)))
        ) {
          throw new Error(
            `${context.originModulePath} imports "${name}", which doesn't exist on devices.`,
          );
        }
        return context.resolveRequest(context, name, platform);
      },
    },
  });

module.exports = () =>
  isKeyboardBundle()
    ? createMetroConfig()
    : withNativeWind(createMetroConfig(), {
        input: "./src/ui/theme/classes.css",
        // Use the same `rem` size as browsers. Corner radii, for example, are defined in `rem`.
        inlineRem: 16,
        disableTypeScriptGeneration: true,
      });
