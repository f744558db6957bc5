/** Returns the build value, or the default if the build value is missing or empty. */
const getBuildValue = (name: string, defaultValue: string) => BUILD_VALUES[name] || defaultValue;

/** The production servers, regardless of which servers this build uses. */
export const PRODUCTION_API_HOST = "https://api.talvoran.example";
export const PRODUCTION_WWW_HOST = "https://www.talvoran.example";

/** Base URLs (scheme, host and optional port) of the servers that this build uses. */
export const TALVORAN_API_HOST = getBuildValue("API_PROJECT_HOST", PRODUCTION_API_HOST);
export const TALVORAN_WWW_HOST = getBuildValue("WWW_PROJECT_HOST", PRODUCTION_WWW_HOST);
export const TALVORAN_STATIC_HOST = getBuildValue(
  "STATIC_PROJECT_HOST",
  "https://static.talvoran.example",
);
/** Website to open when the app uses a test server. */
export const TALVORAN_TRIAL_WWW_HOST = getBuildValue(
  "TRIAL_WWW_HOST",
  "https://test.talvoran.example",
);
/**
 * WebSocket connections to these domains and their subdomains always use TLS. Production builds
 * accept a custom API host only if it belongs to one of these domains.
 */
export const TALVORAN_PRODUCTION_DOMAINS = getBuildValue(
  "PRODUCTION_DOMAINS",
  "talvoran.example,morvex.example",
).split(",");
export const TALVORAN_SUPPORT_EMAIL = getBuildValue("SUPPORT_EMAIL", "support@talvoran.example");

/** The app's page in the app store. */
export const TALVORAN_STORE_PAGE_URL = getBuildValue("STORE_PAGE_URL", "");
export const TALVORAN_APP_VERSION = getBuildValue("APP_VERSION", "0.1.0");
export const TALVORAN_APP_NAME = getBuildValue("APP_NAME", "Talvoran");
/**
 * The main app's package name. If the host app has this ID, the user is typing in the main app
 * itself.
 */
export const TALVORAN_APP_ID = getBuildValue("APP_ID", "com.talvoran.mobile");
export const TALVORAN_API_AES_KEY = getBuildValue("APP_AES_KEY", "");
export const TALVORAN_API_SM3_HASH_KEY = getBuildValue("APP_SM3_HASH_KEY", "");
/** Default AES key for encrypting and decrypting JSON values. */
export const TALVORAN_DEFAULT_AES_KEY = getBuildValue("APP_DEFAULT_AES_KEY", "");
/**
 * AES key (32 hexadecimal digits) for decrypting the feature flags, which are a static file on the
 * server.
 */
export const TALVORAN_METADATA_AES_KEY = getBuildValue("APP_METADATA_AES_KEY", "");
/** Key for file hashes. Not used yet. */
export const TALVORAN_FILE_SHA1_KEY = getBuildValue("APP_FILE_SHA1_KEY", "");
export const TALVORAN_ERROR_REPORTING_DSN = getBuildValue("ERROR_REPORTING_DSN", "");
/** The app's IDs at the attribution service, which reports the ad that led to an installation. */
export const ATTRIBUTION_APP_TOKENS = {
  android: getBuildValue("ATTRIBUTION_APP_TOKEN_ANDROID", ""),
  ios: getBuildValue("ATTRIBUTION_APP_TOKEN_IOS", ""),
};
/** Event tokens for reporting new accounts to the attribution service. */
export const ATTRIBUTION_REGISTER_TOKENS = {
  android: getBuildValue("ATTRIBUTION_REGISTER_TOKEN_ANDROID", ""),
  ios: getBuildValue("ATTRIBUTION_REGISTER_TOKEN_IOS", ""),
};
export const TALVORAN_RUNTIME_ENV = getBuildValue("RUNTIME_ENV", "");
/** Environment of the server that the app uses. "prod" and "main" are production environments. */
export const TALVORAN_HOST_ENV = getBuildValue("HOST_ENV", "prod");
/** Environment that the app was built for. "prod" is a release build. */
export const TALVORAN_BUILD_ENV = getBuildValue("BUILD_ENV", "prod");

export const IS_TALVORAN_PROD_HOST = ["prod", "main"].includes(TALVORAN_HOST_ENV);
export const IS_TALVORAN_TEST_HOST = !IS_TALVORAN_PROD_HOST;
export const IS_TALVORAN_WEBSITE = TALVORAN_RUNTIME_ENV.includes("website");

/** Enables developer features, such as the keyboard's debug panel. */
export const IS_TALVORAN_DEBUG = getBuildValue("APP_DEBUG", "") === "true";

/** Durations in milliseconds. */
export const TIME_UNITS = {
  SECOND: 1000,
  MINUTE: 60 * 1000,
  HOUR: 60 * 60 * 1000,
  DAY: 24 * 60 * 60 * 1000,
} as const;

/** Sizes in bytes. */
export const STORAGE_UNITS = {
  KB: 1024,
  MB: 1024 ** 2,
  GB: 1024 ** 3,
  TB: 1024 ** 4,
} as const;
