/// <reference types="vite/types/importMeta.d.ts" />

/** The build settings. Each build replaces this identifier with their values. */
declare const BUILD_VALUES: Partial<Record<string, string>>;

/** Set by the entry file of the running app. */
declare var __IS_MAIN__: true | undefined;
declare var __IS_KEYBOARD__: true | undefined;

/** Measures elapsed time, regardless of changes to the device's clock. */
declare var performance: { now(): number };
