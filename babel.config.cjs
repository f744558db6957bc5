const readBuildValues = require("./scripts/readBuildValues.cjs");

/** Inserts the build settings in place of `BUILD_VALUES`, as the web build does. */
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
 * Finds the translation files in a folder, in place of Vite's `import.meta.glob`. Each file is
 * loaded when it is first read, so the other languages need no memory.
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
 * Configures the build of one app. The keyboard doesn't need NativeWind, because it has no class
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
