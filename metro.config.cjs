const { createHash } = require("node:crypto");
const { readFileSync } = require("node:fs");
const { getDefaultConfig, mergeConfig } = require("@react-native/metro-config");
const { withNativeWind } = require("nativewind/metro");
const readBuildValues = require("./scripts/readBuildValues.cjs");

/** Code that only a browser or the computer can run. */
const NOT_ON_A_PHONE = /^(react-dom|react-native-web|node:.*)(\/|$)/;
const STAND_INS = /(^|\/)(phone|server)\//;
/** Only the main app has class names: their engine would be a quarter of the keyboard's script. */
const STYLING = /^nativewind(\/|$)/;
const isKeyboard = () => process.env.BUNDLED_APP === "keyboard";

/** Metro caches Babel's output by the source file alone; this adds what else the output depends on. */
const getCacheVersion = () =>
  createHash("sha256")
    .update(readFileSync(require.resolve("./babel.config.cjs")))
    .update(JSON.stringify([isKeyboard(), readBuildValues()]))
    .digest("hex");

const config = () =>
  mergeConfig(getDefaultConfig(__dirname), {
    cacheVersion: getCacheVersion(),
    // Finds the tables of texts by their folder.
    transformer: { unstable_allowRequireContext: true },
    resolver: {
      resolveRequest(context, name, platform) {
        if (isKeyboard() && STYLING.test(name)) {
          throw new Error(`${context.originModulePath} brings class names into the keyboard.`);
        }
        const own = !context.originModulePath.includes("/node_modules/");
        if (own && (NOT_ON_A_PHONE.test(name) || (name.startsWith(".") && STAND_INS.test(name)))) {
          throw new Error(`${context.originModulePath} imports "${name}", which no phone has.`);
        }
        return context.resolveRequest(context, name, platform);
      },
    },
  });

module.exports = () =>
  isKeyboard()
    ? config()
    : withNativeWind(config(), {
        input: "./src/ui/theme/classes.css",
        // As in a browser: radii and the like are counted in it.
        inlineRem: 16,
        disableTypeScriptGeneration: true,
      });
