const buildValues = require("./scripts/build-values.cjs");

/** Puts the build settings in, as the web build does for the browser. */
function withBuildValues({ types }) {
  return {
    visitor: {
      ReferencedIdentifier(path) {
        if (path.node.name === "BUILD_VALUES") path.replaceWith(types.valueToNode(buildValues()));
      },
    },
  };
}

module.exports = {
  presets: [
    ["module:@react-native/babel-preset", { jsxImportSource: "nativewind" }],
    "nativewind/babel",
  ],
  plugins: [withBuildValues],
};
