/** A missing or empty build setting takes its default. */
const getBuildValue = (name: string, defaultValue: string) => BUILD_VALUES[name] || defaultValue;

/** What everybody uses, also where a build or a member of staff has chosen another server. */
export const PRODUCTION_API_HOST = "https://api.talvoran.example";
export const PRODUCTION_WWW_HOST = "https://www.talvoran.example";

/** Scheme, host and optional port; request paths are appended. */
export const TALVORAN_API_HOST = getBuildValue("API_PROJECT_HOST", PRODUCTION_API_HOST);
export const TALVORAN_WWW_HOST = getBuildValue("WWW_PROJECT_HOST", PRODUCTION_WWW_HOST);
export const TALVORAN_STATIC_HOST = getBuildValue(
  "STATIC_PROJECT_HOST",
  "https://static.talvoran.example",
);
/** The website of trial servers. */
export const TALVORAN_TRIAL_WWW_HOST = getBuildValue(
  "TRIAL_WWW_HOST",
  "https://test.talvoran.example",
);
/**
 * Servers under these names are reached by secure sockets. A production build accepts a custom
 * API host only under them.
 */
export const TALVORAN_PRODUCTION_DOMAINS = getBuildValue(
  "PRODUCTION_DOMAINS",
  "talvoran.example,morvex.example",
).split(",");
export const TALVORAN_SUPPORT_EMAIL = getBuildValue("SUPPORT_EMAIL", "support@talvoran.example");

/** Where the system's own shop has this app. */
export const TALVORAN_STORE_PAGE_URL = getBuildValue("STORE_PAGE_URL", "");
export const TALVORAN_APP_VERSION = getBuildValue("APP_VERSION", "0.1.0");
export const TALVORAN_APP_NAME = getBuildValue("APP_NAME", "Talvoran");
/** As the keyboard sees the main app when it types into it. */
export const TALVORAN_APP_ID = getBuildValue("APP_ID", "com.talvoran.mobile");
export const TALVORAN_API_AES_KEY = getBuildValue("APP_AES_KEY", "");
export const TALVORAN_API_SM3_HASH_KEY = getBuildValue("APP_SM3_HASH_KEY", "");
/** Seals whatever has no key of its own. */
export const TALVORAN_DEFAULT_AES_KEY = getBuildValue("APP_DEFAULT_AES_KEY", "");
/** Opens the static document; 32 hexadecimal digits. */
export const TALVORAN_METADATA_AES_KEY = getBuildValue("APP_METADATA_AES_KEY", "");
/** For digests of files. */
export const TALVORAN_FILE_SHA1_KEY = getBuildValue("APP_FILE_SHA1_KEY", "");
export const TALVORAN_ERROR_REPORTING_DSN = getBuildValue("ERROR_REPORTING_DSN", "");
/** The app's account with the service that tells what led to an installation. */
export const ATTRIBUTION_APP_TOKENS = {
  android: getBuildValue("ATTRIBUTION_APP_TOKEN_ANDROID", ""),
  ios: getBuildValue("ATTRIBUTION_APP_TOKEN_IOS", ""),
};
/** Its name for somebody's first sign-in. */
export const ATTRIBUTION_REGISTER_TOKENS = {
  android: getBuildValue("ATTRIBUTION_REGISTER_TOKEN_ANDROID", ""),
  ios: getBuildValue("ATTRIBUTION_REGISTER_TOKEN_IOS", ""),
};
export const TALVORAN_RUNTIME_ENV = getBuildValue("RUNTIME_ENV", "");
/** The server environment: "prod" and "main" are production. */
export const TALVORAN_HOST_ENV = getBuildValue("HOST_ENV", "prod");
/** The build's own environment: "prod" is a release. */
export const TALVORAN_BUILD_ENV = getBuildValue("BUILD_ENV", "prod");

export const IS_TALVORAN_PROD_HOST = ["prod", "main"].includes(TALVORAN_HOST_ENV);
export const IS_TALVORAN_TEST_HOST = !IS_TALVORAN_PROD_HOST;
export const IS_TALVORAN_WEBSITE = TALVORAN_RUNTIME_ENV.includes("website");

/** Adds aids for developers. */
export const IS_TALVORAN_DEBUG = getBuildValue("APP_DEBUG", "") === "true";

/** In milliseconds. */
export const TIME_UNITS = {
  SECOND: 1000,
  MINUTE: 60 * 1000,
  HOUR: 60 * 60 * 1000,
  DAY: 24 * 60 * 60 * 1000,
} as const;

/** In bytes. */
export const STORAGE_UNITS = {
  KB: 1024,
  MB: 1024 ** 2,
  GB: 1024 ** 3,
  TB: 1024 ** 4,
} as const;
