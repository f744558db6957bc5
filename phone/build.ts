import { readFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { build, type InlineConfig, type Plugin, type Rolldown } from "vite";
import readBuildValues from "../scripts/readBuildValues.cjs";

const PROJECT_ROOT = resolve(import.meta.dirname, "..");
const REACT_NATIVE_FOLDER = resolve(PROJECT_ROOT, "phone/react-native");
/** The folder of the built pages. Tests load them from here. */
export const WEB_BUILD_FOLDER = resolve(PROJECT_ROOT, ".build/web");

/**
 * Libraries that have separate code for browsers. They must see the platform "web", because on
 * "android" they would look for native modules.
 */
const LIBRARIES_WITH_WEB_CODE =
  /node_modules\/react-native-(gesture-handler|reanimated|worklets)\//;

/**
 * React Navigation hooks that use the browser's address bar and history. The simulator needs their
 * native versions.
 */
const HOOKS_WITH_NATIVE_VERSION = ["./useBackButton", "./useDocumentTitle", "./useLinking"];

/** Files of react-native-web that the simulator replaces with its own. */
const REPLACED_MODULES: Record<string, string> = {
  "/modules/useElementLayout": "useElementLayout.ts",
  "/modules/usePressEvents/PressResponder": "PressResponder.ts",
  "/VirtualizedList/VirtualizedListCellRenderer": "ListCell.tsx",
  "/exports/Modal/ModalFocusTrap": "ModalFocusTrap.ts",
  "/exports/RefreshControl": "RefreshControl.tsx",
  "/exports/ScrollView/ScrollViewBase": "ScrollViewBase.tsx",
};

/**
 * Creates a check that fails the build if a library file that the simulator replaces or patches is
 * missing.
 */
function createUsageCheck(names: string[]) {
  const unused = new Set(names);
  return {
    markUsed: (name: string) => unused.delete(name),
    buildEnd(error?: Error) {
      if (error || unused.size === 0) return;
      throw new Error(
        `Library files to replace or patch are missing: ${[...unused].join(", ")}. Have the libraries changed?`,
      );
    },
  };
}

/** Resolves "react-native" to the simulator's version in `phone/react-native`. */
function reactNativePlugin(): Plugin {
  const { markUsed, buildEnd } = createUsageCheck([
    ...Object.keys(REPLACED_MODULES),
    ...HOOKS_WITH_NATIVE_VERSION,
  ]);
  return {
    buildEnd,
    name: "simulator-react-native",
    enforce: "pre",
    resolveId(source, importer = "") {
      if (source === "react-native") {
        return resolve(
          REACT_NATIVE_FOLDER,
          LIBRARIES_WITH_WEB_CODE.test(importer) ? "webPlatform.ts" : "index.ts",
        );
      }
      if (
        importer.includes("/@react-navigation/native/") &&
        HOOKS_WITH_NATIVE_VERSION.includes(source)
      ) {
        markUsed(source);
        return resolve(dirname(importer), `${source}.native.js`);
      }
      const isInReactNativeWeb = importer.includes("node_modules/react-native-web/dist/");
      if (!source.startsWith(".") || !isInReactNativeWeb) return null;
      const modulePath = resolve(dirname(importer), source).replace(/(\/index)?(\.js)?$/, "");
      const replacedModule = Object.keys(REPLACED_MODULES).find((name) =>
        modulePath.endsWith(name),
      );
      if (!replacedModule) return null;
      markUsed(replacedModule);
      return resolve(REACT_NATIVE_FOLDER, REPLACED_MODULES[replacedModule] as string);
    },
  };
}

/** Changes to library code that make it behave as on Android. */
const LIBRARY_PATCHES: [file: string, pattern: RegExp, replacement: string][] = [
  [
    "/createReactDOMStyle.js",
    /var SYSTEM_FONT_STACK = '.*';/,
    "var SYSTEM_FONT_STACK = 'var(--system-font)';",
  ],
  // On Android, a view with a filter clips its content.
  [
    "/StyleSheet/preprocess.js",
    /var nextStyle = \{\};/,
    "var nextStyle = style.filter ? {overflow: 'hidden'} : {};",
  ],
  // On Android, `measure` calls back at once. The position includes transforms, so that it is where
  // the user sees and touches the view.
  [
    "/exports/UIManager/index.js",
    /measureLayout\(node, null, callback\);/,
    `if (!node) return;
    const {width, height, left, top} = getBoundingClientRect(node);
    callback(node.offsetLeft, node.offsetTop, width, height, left, top);`,
  ],
  // On Android, a modal is visible from its first frame.
  [
    "/Modal/ModalAnimation.js",
    /isRendering \? getAnimationStyle\(animationType, visible\) : styles\.hidden/,
    "getAnimationStyle(animationType, visible)",
  ],
  // Suppresses the warning that browsers have no native animations.
  [
    "/NativeAnimatedHelper.js",
    /var _warnedMissingNativeAnimated = false;/,
    "var _warnedMissingNativeAnimated = true;",
  ],
  // Applies animated styles directly to the element, without a re-render (see `animatedStyle.ts`).
  [
    "/Animated/useAnimatedProps.js",
    /node\.setNativeView\(instance\);[\s\S]*?scheduleUpdate\(\);/,
    `node.setNativeView(instance);
    commitAnimatedStyle(instance, node);
    onUpdateRef.current = () => {
      if (!applyAnimatedStyle(instance, node)) scheduleUpdate();`,
  ],
  // The safe area of the simulated phone is a CSS variable in `frame.css`. The browser's own
  // `env(safe-area-inset-…)` refers to the browser window.
  [
    "/NativeSafeAreaProvider.web.js",
    /return `.*\(safe-area-inset-.*`;/,
    "return `var(--safe-area-inset-${side}, 0px)`;",
  ],
  // In a vertical list, the browser handles only vertical movements. Horizontal swipes belong to
  // the views in the list.
  [
    "/exports/ScrollView/index.js",
    /baseVertical: _objectSpread\(_objectSpread\(\{\}, commonStyle\), \{\}, \{/,
    "baseVertical: _objectSpread(_objectSpread({}, commonStyle), {}, {touchAction: 'pan-y',",
  ],
  // Android runs animations outside the JS thread, so `stopAnimation` reports the final value a
  // little later.
  [
    "/Animated/nodes/AnimatedValue.js",
    /callback\(this\.__getValue\(\)\);/,
    "setTimeout(callback, 50, this.__getValue());",
  ],
  // On Android, `onShouldBlockNativeResponder` decides whether a scroll view may take over the
  // touch (see `touchEmulation.ts`).
  [
    "/react-native/PanResponder/index.js",
    /return (config\.onShouldBlockNativeResponder == null.*);/,
    "return setScrollBlocked($1);",
  ],
  // A fast scroll can reach the end of a list before its last rows are rendered. React Native then
  // checks `onEndReached` again after rendering.
  [
    "/react-native/VirtualizedList/index.js",
    /var hiPriInProgress = this\._hiPriInProgress;/,
    "$& if (this.props.getItemLayout) this._maybeCallOnEdgeReached();",
  ],
  // Truncated text is clipped only at its end. The library would also clip the tops and bottoms of
  // tall letters.
  [
    "/exports/Text/index.js",
    /overflow: 'hidden',(\s*textOverflow[\s\S]*?)overflow: 'clip',/,
    "overflowX: 'clip',$1overflow: 'clip', overflowClipMargin: 4,",
  ],
  // As in React Native, a text in a row shrinks only if `flexShrink` is set.
  [
    "/exports/Text/index.js",
    /display: 'inline',/,
    "display: 'inline', flexShrink: 0, maxWidth: '100%',",
  ],
  // On Android, the modal itself has no accessibility role. Its content may be a dialog with its
  // own label.
  ["/Modal/ModalContent.js", /role: active \? 'dialog' : null,/, ""],
  // Puts the image's own size into a CSS class. As an inline style, it would override a size from
  // `className`.
  [
    "/exports/Image/index.js",
    /imageSizeStyle, style,/,
    "imageSizeStyle && StyleSheet.create({own: imageSizeStyle}).own, style,",
  ],
  // Keeps the scrolling within the page. Otherwise, a long page would scroll like a browser
  // document.
  ["/stack/lib/module/views/Stack/CardContent.js", /typeof document === 'undefined'/, "true"],
];

function libraryPatchPlugin(): Plugin {
  const { markUsed, buildEnd } = createUsageCheck(LIBRARY_PATCHES.map(([file]) => file));
  return {
    buildEnd,
    name: "simulator-library-patches",
    transform(code, id) {
      if (!id.includes("/node_modules/")) return null;
      const patches = LIBRARY_PATCHES.filter(([file]) => id.endsWith(file));
      return patches.reduce((patchedCode, [file, pattern, replacement]) => {
        markUsed(file);
        if (!pattern.test(patchedCode))
          throw new Error(`Cannot patch ${id}, because its code has changed.`);
        return patchedCode.replace(pattern, replacement);
      }, code);
    },
  };
}

/**
 * Imports images with their dimensions, because React Native displays an image in its original size
 * unless a style changes that.
 */
function imageSizePlugin(): Plugin {
  return {
    name: "simulator-image-sizes",
    enforce: "pre",
    load(id) {
      if (!id.endsWith(".png")) return null;
      const image = readFileSync(id);
      const dimensions = `width: ${image.readUInt32BE(16)}, height: ${image.readUInt32BE(20)}`;
      const code = `import uri from ${JSON.stringify(`${id}?url`)};\nexport default { uri, ${dimensions} };`;
      return { code, moduleType: "js" };
    },
  };
}

const RESOLVED_EXTENSIONS = [
  ".web.js",
  ".web.ts",
  ".web.tsx",
  ".mjs",
  ".js",
  ".ts",
  ".tsx",
  ".json",
];

/**
 * The script that runs in the main app's iframe. Tests can replace it to show their own pages in
 * the app.
 */
const MAIN_APP_ENTRY = resolve(PROJECT_ROOT, "src/apps/main/index.ts");

function createWebConfig(outputFolder: string, mainAppEntry = MAIN_APP_ENTRY): InlineConfig {
  return {
    configFile: false,
    root: resolve(PROJECT_ROOT, "phone/page"),
    logLevel: "warn",
    clearScreen: false,
    plugins: [
      reactNativePlugin(),
      libraryPatchPlugin(),
      imageSizePlugin(),
      react({ jsxImportSource: "nativewind" }),
    ],
    resolve: { extensions: RESOLVED_EXTENSIONS, alias: { "the-main-app": mainAppEntry } },
    define: {
      "process.env.NODE_ENV": JSON.stringify("production"),
      BUILD_VALUES: JSON.stringify(readBuildValues()),
      __DEV__: "false",
    },
    build: {
      outDir: outputFolder,
      emptyOutDir: true,
      minify: false,
      reportCompressedSize: false,
      chunkSizeWarningLimit: 10_000,
      rolldownOptions: {
        input: ["index", "main", "keyboard"].map((name) =>
          resolve(PROJECT_ROOT, `phone/page/${name}.html`),
        ),
        moduleTypes: { ".js": "jsx" },
      },
    },
  };
}

export async function buildWeb(
  outputFolder = WEB_BUILD_FOLDER,
  mainAppEntry?: string,
): Promise<void> {
  await build(createWebConfig(outputFolder, mainAppEntry));
}

/** Rebuilds the pages after every change. `onBuilt` is called after each successful build. */
export async function watchWeb(
  outputFolder: string,
  onBuilt: () => void,
  onError: (error: Error) => void,
): Promise<void> {
  const config = createWebConfig(outputFolder);
  config.build = { ...config.build, watch: {} };
  const watcher = (await build(config)) as Rolldown.RolldownWatcher;
  watcher.on("event", (event) => {
    if (event.code === "BUNDLE_END") onBuilt();
    if (event.code === "ERROR") onError(event.error);
    if ("result" in event) void event.result?.close();
  });
}
