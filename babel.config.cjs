const readBuildValues = require("./scripts/readBuildValues.cjs");

/** Puts the build settings in, as the web build does for the browser. */
function withBuildValues({ types }) {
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
 * Finds the tables of texts in a folder, as Vite does for the browser. Each table is loaded
 * when it is first read, so the other languages take no memory.
 */
function withTables({ template, types }) {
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
        if (pattern.value !== "./*.json") throw path.buildCodeFrameError("Only ./*.json is known.");
        path.replaceWith(tables({ PATTERN: types.regExpLiteral("\\.json$") }));
      },
    },
  };
}

/** For one app at a time: the keyboard has no class names. */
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
    plugins: [withBuildValues, withTables],
  };
};
