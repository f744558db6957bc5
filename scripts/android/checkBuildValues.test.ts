import { createRequire } from "node:module";
import { afterEach, expect, test, vi } from "vitest";
import { checkBuildValues } from "./checkBuildValues.mjs";

const PRODUCTION_VALUES = {
  API_PROJECT_HOST: "https://api.talvoran.example",
  WWW_PROJECT_HOST: "https://www.talvoran.example",
  STATIC_PROJECT_HOST: "https://static.talvoran.example",
  STORE_PAGE_URL: "https://store.example/talvoran",
  APP_AES_KEY: "a",
  APP_SM3_HASH_KEY: "b",
  APP_DEFAULT_AES_KEY: "c",
  APP_METADATA_AES_KEY: "d",
  APP_FILE_SHA1_KEY: "e",
};

const setEnvironment = (values: Record<string, string | undefined>) => {
  for (const [name, value] of Object.entries(values)) vi.stubEnv(name, value);
};
afterEach(() => vi.unstubAllEnvs());

test.each([
  ["a host is missing", "prod", { API_PROJECT_HOST: undefined }, "API_PROJECT_HOST"],
  ["a key is empty", "prod", { APP_AES_KEY: "" }, "APP_AES_KEY"],
  [
    "a key has its development value",
    "prod",
    { APP_DEFAULT_AES_KEY: "dev-default-aes-key" },
    "APP_DEFAULT_AES_KEY",
  ],
  ["BUILD_ENV is empty and a key is missing", "", { APP_AES_KEY: undefined }, "APP_AES_KEY"],
])("a production build fails if %s", (_, BUILD_ENV, values, name) => {
  setEnvironment({ ...PRODUCTION_VALUES, BUILD_ENV });
  checkBuildValues();
  setEnvironment(values);
  expect(checkBuildValues).toThrow(`needs its own ${name}.`);
});

test("a development build needs no environment variables", checkBuildValues);

test("changing a build value invalidates Metro's cache", () => {
  const getConfig = createRequire(import.meta.url)("../../metro.config.cjs");
  setEnvironment({ BUNDLED_APP: "keyboard" });
  const { cacheVersion } = getConfig();
  expect(getConfig().cacheVersion).toBe(cacheVersion);
  setEnvironment(PRODUCTION_VALUES);
  expect(getConfig().cacheVersion).not.toBe(cacheVersion);
});
