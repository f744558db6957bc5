/** Returns the default if the build value is missing or empty. */
const getBuildValue = (name: string, defaultValue: string) => BUILD_VALUES[name] || defaultValue;

/**
 * Addresses of the production servers. They stay the same if the build or a member of staff selects
 * another server.
 */
export const PRODUCTION_API_HOST = "https://api.talvoran.example";
export const PRODUCTION_WWW_HOST = "https://www.talvoran.example";

/** Base URLs: scheme, host and optional port. Request paths are appended to them. */
export const TALVORAN_API_HOST = getBuildValue("API_PROJECT_HOST", PRODUCTION_API_HOST);
export const TALVORAN_WWW_HOST = getBuildValue("WWW_PROJECT_HOST", PRODUCTION_WWW_HOST);
export const TALVORAN_STATIC_HOST = getBuildValue(
  "STATIC_PROJECT_HOST",
  "https://static.talvoran.example",
);
/** The website that belongs to test servers. */
export const TALVORAN_TRIAL_WWW_HOST = getBuildValue(
  "TRIAL_WWW_HOST",
  "https://test.talvoran.example",
);
/**
 * WebSocket connections to hosts under these domains always use TLS. A production build accepts a
 * custom API host only if it is under one of them.
 */
export const TALVORAN_PRODUCTION_DOMAINS = getBuildValue(
  "PRODUCTION_DOMAINS",
  "talvoran.example,morvex.example",
).split(",");
export const TALVORAN_SUPPORT_EMAIL = getBuildValue("SUPPORT_EMAIL", "support@talvoran.example");

/** URL of the app's page in the app store. */
export const TALVORAN_STORE_PAGE_URL = getBuildValue("STORE_PAGE_URL", "");
export const TALVORAN_APP_VERSION = getBuildValue("APP_VERSION", "0.1.0");
export const TALVORAN_APP_NAME = getBuildValue("APP_NAME", "Talvoran");
/**
 * The main app's ID, which the keyboard receives as host app ID when the user types in the main
 * app.
 */
export const TALVORAN_APP_ID = getBuildValue("APP_ID", "com.talvoran.mobile");
export const TALVORAN_API_AES_KEY = getBuildValue("APP_AES_KEY", "");
export const TALVORAN_API_SM3_HASH_KEY = getBuildValue("APP_SM3_HASH_KEY", "");
/** Default key for encrypting and decrypting JSON values. */
export const TALVORAN_DEFAULT_AES_KEY = getBuildValue("APP_DEFAULT_AES_KEY", "");
/** Decrypts the static file with the feature flags. Has 32 hexadecimal digits. */
export const TALVORAN_METADATA_AES_KEY = getBuildValue("APP_METADATA_AES_KEY", "");
/** Key for hashes of files. The apps don't use it yet. */
export const TALVORAN_FILE_SHA1_KEY = getBuildValue("APP_FILE_SHA1_KEY", "");
export const TALVORAN_ERROR_REPORTING_DSN = getBuildValue("ERROR_REPORTING_DSN", "");
/** The app's IDs at the attribution service, which reports what led a user to install the app. */
export const ATTRIBUTION_APP_TOKENS = {
  android: getBuildValue("ATTRIBUTION_APP_TOKEN_ANDROID", ""),
  ios: getBuildValue("ATTRIBUTION_APP_TOKEN_IOS", ""),
};
/** Event tokens that report a user's first sign-in to the attribution service. */
export const ATTRIBUTION_REGISTER_TOKENS = {
  android: getBuildValue("ATTRIBUTION_REGISTER_TOKEN_ANDROID", ""),
  ios: getBuildValue("ATTRIBUTION_REGISTER_TOKEN_IOS", ""),
};
export const TALVORAN_RUNTIME_ENV = getBuildValue("RUNTIME_ENV", "");
/** Environment of the server; "prod" and "main" are production. */
export const TALVORAN_HOST_ENV = getBuildValue("HOST_ENV", "prod");
/** Environment of this build; "prod" is a release. */
export const TALVORAN_BUILD_ENV = getBuildValue("BUILD_ENV", "prod");

export const IS_TALVORAN_PROD_HOST = ["prod", "main"].includes(TALVORAN_HOST_ENV);
export const IS_TALVORAN_TEST_HOST = !IS_TALVORAN_PROD_HOST;
export const IS_TALVORAN_WEBSITE = TALVORAN_RUNTIME_ENV.includes("website");

/** Turns on features for developers, such as the keyboard's debug panel. */
export const IS_TALVORAN_DEBUG = getBuildValue("APP_DEBUG", "") === "true";

/** Lengths of time in milliseconds. */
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
