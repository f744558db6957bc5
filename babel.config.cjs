const readBuildValues = require("./scripts/readBuildValues.cjs");

/** Replaces `BUILD_VALUES` with the build settings, as the web build does. */
function inlineBuildValues({ types }) {
  return {
    visitor: {
      ReferencedIdentifier(path) {
        if (path.node.name === "BUILD_VALUES")
          path.replaceWith(types.valueToNode(readBuildValues()));
      },
    },
  };
}

/**
 * Replaces Vite's `import.meta.glob` for the translation files. Each file is loaded lazily, so
 * unused languages take up no memory.
 */
function replaceImportMetaGlob({ template, types }) {
  const tables = template.expression(`
    ((files) => files.keys().reduce(
      (tables, name) => Object.defineProperty(tables, name, { get: () => files(name) }),
      {},
    ))(require.context(".", false, PATTERN))`);
  return {
    visitor: {
      CallExpression(path) {
        if (path.get("callee").toString() !== "import.meta.glob") return;
        const [pattern] = path.node.arguments;
        if (pattern.value !== "./*.json")
          throw path.buildCodeFrameError("import.meta.glob supports only ./*.json here.");
        path.replaceWith(tables({ PATTERN: types.regExpLiteral("\\.json$") }));
      },
    },
  };
}

/**
 * Babel configuration for one app. The keyboard doesn't need NativeWind, because it has no class
 * names.
 */
module.exports = (api) => {
  const app = api.cache.using(() => process.env.BUNDLED_APP);
  return {
    presets:
      app === "keyboard"
        ? ["module:@react-native/babel-preset"]
        : [
            ["module:@react-native/babel-preset", { jsxImportSource: "nativewind" }],
            "nativewind/babel",
          ],
    plugins: [inlineBuildValues, replaceImportMetaGlob],
  };
};
