/** The build settings, put into the bundles by each build. */
declare const BUILD_VALUES: Record<string, string>;
