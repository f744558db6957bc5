const { getDefaultConfig, mergeConfig } = require("@react-native/metro-config");
const { withNativeWind } = require("nativewind/metro");

/** Code that only a browser or the computer can run. */
const NOT_ON_A_PHONE = /^(react-dom|react-native-web|node:.*)(\/|$)/;
const STAND_INS = /(^|\/)(phone|server)\//;
/** Only the main app has class names: their engine would be a quarter of the keyboard's script. */
const STYLING = /^nativewind(\/|$)/;
const isKeyboard = () => process.env.TALVORAN_APP === "keyboard";

const config = () =>
  mergeConfig(getDefaultConfig(__dirname), {
    // What was compiled for one app does not serve the other.
    cacheVersion: isKeyboard() ? "keyboard" : "main",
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
