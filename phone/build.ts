import { readFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { build, type InlineConfig, type Plugin, type Rolldown } from "vite";
import readBuildValues from "../scripts/readBuildValues.cjs";

const PROJECT_ROOT = resolve(import.meta.dirname, "..");
const REACT_NATIVE_FOLDER = resolve(PROJECT_ROOT, "phone/react-native");
/** The default folder for the built web pages. `npm start` uses another one. */
export const WEB_BUILD_FOLDER = resolve(PROJECT_ROOT, ".build/web");

/**
 * Libraries with separate code for browsers. They get "web" as `Platform.OS`, because on "android"
 * they would look for native modules.
 */
const WEB_PLATFORM_LIBRARY_PATTERN =
  /node_modules\/react-native-(gesture-handler|reanimated|worklets)\//;

/**
 * React Navigation hooks whose web versions are made for websites: they change the browser's title
 * and history, and ignore Android's back button. The simulator uses their native versions.
 */
const NATIVE_NAVIGATION_HOOKS = ["./useBackButton", "./useDocumentTitle", "./useLinking"];

/** Files of react-native-web that the simulator replaces with its own. */
const REACT_NATIVE_WEB_REPLACEMENTS: Record<string, string> = {
  "/modules/useElementLayout": "useElementLayout.ts",
  "/modules/usePressEvents/PressResponder": "PressResponder.ts",
  "/VirtualizedList/VirtualizedListCellRenderer": "ListCell.tsx",
  "/exports/Modal/ModalFocusTrap": "ModalFocusTrap.ts",
  "/exports/RefreshControl": "RefreshControl.tsx",
  "/exports/ScrollView/ScrollViewBase": "ScrollViewBase.tsx",
};

/**
 * Creates a check that fails the build if any of these library files is unused. Otherwise, its
 * replacement or patch would silently be missing.
 */
function createMissingFileCheck(names: string[]) {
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

/**
 * Resolves "react-native" to the simulator's version in `phone/react-native`. Also replaces some
 * files of react-native-web and React Navigation.
 */
function reactNativePlugin(): Plugin {
  const { markUsed, buildEnd } = createMissingFileCheck([
    ...Object.keys(REACT_NATIVE_WEB_REPLACEMENTS),
    ...NATIVE_NAVIGATION_HOOKS,
  ]);
  return {
    buildEnd,
    name: "simulator-react-native",
    enforce: "pre",
    resolveId(source, importer = "") {
      if (source === "react-native") {
        return resolve(
          REACT_NATIVE_FOLDER,
          WEB_PLATFORM_LIBRARY_PATTERN.test(importer) ? "webPlatform.ts" : "index.ts",
        );
      }
      if (
        importer.includes("/@react-navigation/native/") &&
        NATIVE_NAVIGATION_HOOKS.includes(source)
      ) {
        markUsed(source);
        return resolve(dirname(importer), `${source}.native.js`);
      }
      const isInReactNativeWeb = importer.includes("node_modules/react-native-web/dist/");
      if (!source.startsWith(".") || !isInReactNativeWeb) return null;
      const modulePath = resolve(dirname(importer), source).replace(/(\/index)?(\.js)?$/, "");
      const replacedModule = Object.keys(REACT_NATIVE_WEB_REPLACEMENTS).find((name) =>
        modulePath.endsWith(name),
      );
      if (!replacedModule) return null;
      markUsed(replacedModule);
      return resolve(REACT_NATIVE_FOLDER, REACT_NATIVE_WEB_REPLACEMENTS[replacedModule] as string);
    },
  };
}

/** Patches that make library code behave as on Android. */
const LIBRARY_PATCHES: [file: string, pattern: RegExp, replacement: string][] = [
  [
    "/createReactDOMStyle.js",
    /var SYSTEM_FONT_STACK = '.*';/,
    "var SYSTEM_FONT_STACK = 'var(--system-font)';",
  ],
  // Clips the content of views that have a filter, as on Android.
  [
    "/StyleSheet/preprocess.js",
    /var nextStyle = \{\};/,
    "var nextStyle = style.filter ? {overflow: 'hidden'} : {};",
  ],
  // Makes `measure` call back immediately. The reported position includes transforms, because that
  // is where the user sees the view.
  [
    "/exports/UIManager/index.js",
    /measureLayout\(node, null, callback\);/,
    `if (!node) return;
    const {width, height, left, top} = getBoundingClientRect(node);
    callback(node.offsetLeft, node.offsetTop, width, height, left, top);`,
  ],
  // Shows a modal from its first frame, as on Android.
  [
    "/Modal/ModalAnimation.js",
    /isRendering \? getAnimationStyle\(animationType, visible\) : styles\.hidden/,
    "getAnimationStyle(animationType, visible)",
  ],
  // Suppresses the warning that native animations are not available in browsers.
  [
    "/NativeAnimatedHelper.js",
    /var _warnedMissingNativeAnimated = false;/,
    "var _warnedMissingNativeAnimated = true;",
  ],
  // Applies animated styles directly to the element, if possible without a re-render (see
  // `animatedStyle.ts`).
  [
    "/Animated/useAnimatedProps.js",
    /node\.setNativeView\(instance\);[\s\S]*?scheduleUpdate\(\);/,
    `node.setNativeView(instance);
    commitAnimatedStyle(instance, node);
    onUpdateRef.current = () => {
      if (!applyAnimatedStyle(instance, node)) scheduleUpdate();`,
  ],
  // Uses the safe area of the simulated phone, which is a CSS variable in `frame.css`. The
  // browser's own `env(safe-area-inset-…)` refers to the browser window.
  [
    "/NativeSafeAreaProvider.web.js",
    /return `.*\(safe-area-inset-.*`;/,
    "return `var(--safe-area-inset-${side}, 0px)`;",
  ],
  // In a vertical scroll view, leaves only vertical movements to the browser, so that the views
  // inside can handle horizontal swipes.
  [
    "/exports/ScrollView/index.js",
    /baseVertical: _objectSpread\(_objectSpread\(\{\}, commonStyle\), \{\}, \{/,
    "baseVertical: _objectSpread(_objectSpread({}, commonStyle), {}, {touchAction: 'pan-y',",
  ],
  // Delays the callback of `stopAnimation`, because Android runs animations outside the JS thread.
  [
    "/Animated/nodes/AnimatedValue.js",
    /callback\(this\.__getValue\(\)\);/,
    "setTimeout(callback, 50, this.__getValue());",
  ],
  // Passes the result of `onShouldBlockNativeResponder` to `touchEmulation.ts`, which decides
  // whether a scroll view may take over the touch.
  [
    "/react-native/PanResponder/index.js",
    /return (config\.onShouldBlockNativeResponder == null.*);/,
    "return setScrollBlocked($1);",
  ],
  // In lists with `getItemLayout`, checks `onEndReached` again after rendering, as React Native
  // does. Users can scroll to the end of a list before its last rows are rendered.
  [
    "/react-native/VirtualizedList/index.js",
    /var hiPriInProgress = this\._hiPriInProgress;/,
    "$& if (this.props.getItemLayout) this._maybeCallOnEdgeReached();",
  ],
  // Clips truncated text only at its end. Otherwise, the tops and bottoms of tall letters would be
  // cut off, too.
  [
    "/exports/Text/index.js",
    /overflow: 'hidden',(\s*textOverflow[\s\S]*?)overflow: 'clip',/,
    "overflowX: 'clip',$1overflow: 'clip', overflowClipMargin: 4,",
  ],
  // Prevents text in a row from shrinking unless `flexShrink` is set, as in React Native.
  [
    "/exports/Text/index.js",
    /display: 'inline',/,
    "display: 'inline', flexShrink: 0, maxWidth: '100%',",
  ],
  // Removes the accessibility role "dialog" from the modal, because the modal's content may be a
  // dialog with its own label.
  ["/Modal/ModalContent.js", /role: active \? 'dialog' : null,/, ""],
  // Sets the image's original size with a CSS class instead of an inline style, so that the app's
  // own styles can override it.
  [
    "/exports/Image/index.js",
    /imageSizeStyle, style,/,
    "imageSizeStyle && StyleSheet.create({own: imageSizeStyle}).own, style,",
  ],
  // Makes each screen scroll separately. Otherwise, the browser would scroll the whole document.
  ["/stack/lib/module/views/Stack/CardContent.js", /typeof document === 'undefined'/, "true"],
];

function libraryPatchPlugin(): Plugin {
  const { markUsed, buildEnd } = createMissingFileCheck(LIBRARY_PATCHES.map(([file]) => file));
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
 * Imports PNG images together with their dimensions. React Native displays an image in its original
 * size unless a style overrides it.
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

/** Entry point of the main app's iframe. Tests can replace it to display their own components. */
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
