import { readFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { build, type InlineConfig, type Plugin, type Rolldown } from "vite";
import readBuildValues from "../scripts/readBuildValues.cjs";

const PROJECT_ROOT = resolve(import.meta.dirname, "..");
const REACT_NATIVE_FOLDER = resolve(PROJECT_ROOT, "phone/react-native");
/** Where the tests find the pages. */
export const WEB_BUILD_FOLDER = resolve(PROJECT_ROOT, ".build/web");

/** Libraries with code of their own for browsers, which the platform "android" would mislead. */
const LIBRARIES_WITH_WEB_CODE =
  /node_modules\/react-native-(gesture-handler|reanimated|worklets)\//;

/** Hooks of React Navigation that would work with the browser's address and history, not with the phone's. */
const HOOKS_WITH_NATIVE_VERSION = ["./useBackButton", "./useDocumentTitle", "./useLinking"];

/** Files of react-native-web that the phone replaces. */
const REPLACED_MODULES: Record<string, string> = {
  "/modules/useElementLayout": "useElementLayout.ts",
  "/modules/usePressEvents/PressResponder": "PressResponder.ts",
  "/VirtualizedList/VirtualizedListCellRenderer": "ListCell.tsx",
  "/exports/Modal/ModalFocusTrap": "ModalFocusTrap.ts",
  "/exports/RefreshControl": "RefreshControl.tsx",
  "/exports/ScrollView/ScrollViewBase": "ScrollViewBase.tsx",
};

/** Fails a build in which a library's file is no longer where the phone changes it. */
function createUsageCheck(names: string[]) {
  const unused = new Set(names);
  return {
    markUsed: (name: string) => unused.delete(name),
    buildEnd(error?: Error) {
      if (error || unused.size === 0) return;
      throw new Error(`A library has changed: it has no ${[...unused].join(", ")} any more.`);
    },
  };
}

/** Resolves "react-native" to the phone's own version of it. */
function reactNativePlugin(): Plugin {
  const { markUsed, buildEnd } = createUsageCheck([
    ...Object.keys(REPLACED_MODULES),
    ...HOOKS_WITH_NATIVE_VERSION,
  ]);
  return {
    buildEnd,
    name: "react-native-of-the-phone",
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

/** Lines of the libraries that the phone has otherwise. */
const LIBRARY_PATCHES: [file: string, pattern: RegExp, replacement: string][] = [
  [
    "/createReactDOMStyle.js",
    /var SYSTEM_FONT_STACK = '.*';/,
    "var SYSTEM_FONT_STACK = 'var(--system-font)';",
  ],
  // A phone cuts off what lies outside of a view with a filter.
  [
    "/StyleSheet/preprocess.js",
    /var nextStyle = \{\};/,
    "var nextStyle = style.filter ? {overflow: 'hidden'} : {};",
  ],
  // A phone answers at once, and with the place where the fingers find the view.
  [
    "/exports/UIManager/index.js",
    /measureLayout\(node, null, callback\);/,
    `if (!node) return;
    const {width, height, left, top} = getBoundingClientRect(node);
    callback(node.offsetLeft, node.offsetTop, width, height, left, top);`,
  ],
  // A phone shows a modal from its first frame on.
  [
    "/Modal/ModalAnimation.js",
    /isRendering \? getAnimationStyle\(animationType, visible\) : styles\.hidden/,
    "getAnimationStyle(animationType, visible)",
  ],
  // It would complain that a browser has no native animations.
  [
    "/NativeAnimatedHelper.js",
    /var _warnedMissingNativeAnimated = false;/,
    "var _warnedMissingNativeAnimated = true;",
  ],
  [
    "/Animated/useAnimatedProps.js",
    /node\.setNativeView\(instance\);[\s\S]*?scheduleUpdate\(\);/,
    `node.setNativeView(instance);
    commitAnimatedStyle(instance, node);
    onUpdateRef.current = () => {
      if (!applyAnimatedStyle(instance, node)) scheduleUpdate();`,
  ],
  // The browser's own safe area ends where its window does; the phone's is in the frame's style.
  [
    "/NativeSafeAreaProvider.web.js",
    /return `.*\(safe-area-inset-.*`;/,
    "return `var(--safe-area-inset-${side}, 0px)`;",
  ],
  // Across a list, a finger belongs to whoever is under it.
  [
    "/exports/ScrollView/index.js",
    /baseVertical: _objectSpread\(_objectSpread\(\{\}, commonStyle\), \{\}, \{/,
    "baseVertical: _objectSpread(_objectSpread({}, commonStyle), {}, {touchAction: 'pan-y',",
  ],
  // Where a movement was stopped is known to a phone's own side, and told a little later.
  [
    "/Animated/nodes/AnimatedValue.js",
    /callback\(this\.__getValue\(\)\);/,
    "setTimeout(callback, 50, this.__getValue());",
  ],
  // A phone asks whether the finger may still scroll.
  [
    "/react-native/PanResponder/index.js",
    /return (config\.onShouldBlockNativeResponder == null.*);/,
    "return setScrollBlocked($1);",
  ],
  // A quick finger may come to the end before the last rows are drawn: a phone's list looks again then.
  [
    "/react-native/VirtualizedList/index.js",
    /var hiPriInProgress = this\._hiPriInProgress;/,
    "$& if (this.props.getItemLayout) this._maybeCallOnEdgeReached();",
  ],
  // What is too long is cut at its end, not at the heads and feet of tall letters.
  [
    "/exports/Text/index.js",
    /overflow: 'hidden',(\s*textOverflow[\s\S]*?)overflow: 'clip',/,
    "overflowX: 'clip',$1overflow: 'clip', overflowClipMargin: 4,",
  ],
  // In a row, a phone's text only gives way to its neighbours when it is told to.
  [
    "/exports/Text/index.js",
    /display: 'inline',/,
    "display: 'inline', flexShrink: 0, maxWidth: '100%',",
  ],
  // A phone's window is nothing by itself: what is drawn in it may be a dialog, and has a name then.
  ["/Modal/ModalContent.js", /role: active \? 'dialog' : null,/, ""],
  // A class name, too, gives a picture another size than its own.
  [
    "/exports/Image/index.js",
    /imageSizeStyle, style,/,
    "imageSizeStyle && StyleSheet.create({own: imageSizeStyle}).own, style,",
  ],
  // Long pages would scroll as a browser's whole document does.
  ["/stack/lib/module/views/Stack/CardContent.js", /typeof document === 'undefined'/, "true"],
];

function libraryPatchPlugin(): Plugin {
  const { markUsed, buildEnd } = createUsageCheck(LIBRARY_PATCHES.map(([file]) => file));
  return {
    buildEnd,
    name: "lines-of-the-phone",
    transform(code, id) {
      if (!id.includes("/node_modules/")) return null;
      const patches = LIBRARY_PATCHES.filter(([file]) => id.endsWith(file));
      return patches.reduce((patchedCode, [file, pattern, replacement]) => {
        markUsed(file);
        if (!pattern.test(patchedCode)) throw new Error(`A library has changed: look at ${id}.`);
        return patchedCode.replace(pattern, replacement);
      }, code);
    },
  };
}

/** A picture has its own size until a style gives it another, as on a phone. */
function imageSizePlugin(): Plugin {
  return {
    name: "sizes-of-pictures",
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

/** The script that the main app's frame runs; a test may put its own pages into the app. */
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

/** Builds again at every change, and calls back after each build that worked. */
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
