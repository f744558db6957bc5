/// <reference types="vite/types/importMeta.d.ts" />

/** The build settings, put into the bundles by each build. */
declare const BUILD_VALUES: Partial<Record<string, string>>;

/** Set by the entry of the app that runs. */
declare var __IS_MAIN__: true | undefined;
declare var __IS_KEYBOARD__: true | undefined;

/** Goes on evenly, whatever is done to the phone's clock. */
declare var performance: { now(): number };
