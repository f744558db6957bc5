import * as v from "valibot";
import { expect, it, test, vi } from "vitest";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";
import type { ResponseRule } from "../../../server/ServerControl";
import type { ApiRequestOptions, ResponseSchema } from "./apiTypes";
import { createResponseSchema } from "./responseSchemas";

const loadModules = async () => {
  const { initI18n } = await import("../../i18n/initI18n");
  const { MAIN_LOCALE_FILES_MAP } = await import("../../locales/main/localeFilesMap");
  initI18n(MAIN_LOCALE_FILES_MAP, "main");
  return {
    ...(await import("./requestService")),
    ...(await import("./securityService")),
    ...(await import("./middlewares/talvoranResponseLogoutMiddleware")),
    ...(await import("../../foundation/storage/sharedStorageService")),
  };
};

async function openApp() {
  const { phone, server, auth } = await openSignedInPhone();
  const app = await phone.loadInApp("main", loadModules);
  const fetchUsage = (options?: ApiRequestOptions, schema?: ResponseSchema<unknown>) =>
    app.requestService.fetch(
      "/user/usage_stats",
      { method: "POST", params: {}, ...options },
      schema,
    );
  return { ...app, phone, server, auth, fetchUsage };
}

const UNKNOWN_ERROR_MESSAGE =
  "Something went wrong, please try again. If this issue persists, contact us via email.";
const TOKEN_LIMIT_MESSAGE =
  "Your input has reached the model's token limit. If you believe this is an error, please contact us at support@talvoran.example";

test.each<{
  name: string;
  rule: Omit<ResponseRule, "path">;
  options?: ApiRequestOptions;
  schema?: ResponseSchema<unknown>;
  message: string;
}>([
  { name: "status 200", rule: {}, message: "" },
  { name: "a body without a status", rule: { status: 200, body: { data: 1 } }, message: "" },
  {
    name: "status 200 with an error in the body",
    rule: { status: 200, body: { status: "ERROR", message: "No usage yet" } },
    message: "No usage yet",
  },
  {
    name: "status 200 with an error, no message",
    rule: { status: 200, body: { status: "ERROR" } },
    message: `(1002) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  {
    name: "an error with the message success",
    rule: { status: 200, body: { status: "ERROR", message: "success" } },
    message: `(1002) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  {
    name: "status 200 without the requested data",
    rule: { status: 200, body: { status: "OK", message: "Here you are", data: null } },
    schema: createResponseSchema(v.string()),
    message: `(1003) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  {
    name: "a body without a status and data",
    rule: { status: 200, body: { status: null, data: null } },
    schema: createResponseSchema(v.string()),
    message: `(1003) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  {
    name: "status 200 with an empty body",
    rule: { status: 200, body: "" },
    message: `(1003) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  {
    name: "an HTML page from a gateway",
    rule: { status: 502, body: "<h1>Bad gateway</h1>", type: "text/html" },
    message: `(1002) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  { name: "status 401", rule: { status: 401, body: { message: "Who?" } }, message: "Who?" },
  {
    name: "status 403",
    rule: { status: 403, body: { detail: { msg: "Not you" } } },
    message: "Not you",
  },
  {
    name: "an error text in `detail`",
    rule: { status: 400, body: { message: "", detail: "Too short" } },
    message: "Too short",
  },
  {
    name: "an object list in `detail`",
    rule: { status: 400, body: { detail: [{ msg: "Too short" }] } },
    message: `(1002) ${UNKNOWN_ERROR_MESSAGE}`,
  },
  {
    name: "status 413",
    rule: { status: 413, body: { message: "Too long" } },
    message: TOKEN_LIMIT_MESSAGE,
  },
  {
    name: "a timeout",
    rule: { delay: 1000 },
    options: { timeout: 50 },
    message: "Poor internet connection",
  },
  { name: "a lost connection", rule: { drop: true }, message: `(1003) ${UNKNOWN_ERROR_MESSAGE}` },
])(
  "for $name, fetch() returns the error message $message (empty if successful)",
  async ({ rule, options, schema, message }) => {
    const { server, fetchUsage } = await openApp();
    server.control.addRule({ path: "/user/usage_stats", ...rule });
    const result = await fetchUsage(options, schema);
    expect(result).toMatchObject({ success: message === "", message });
  },
);

it("returns different error messages for an offline device and an unreachable server", async () => {
  const { phone, server, fetchUsage } = await openApp();
  phone.settings.update({ online: false });
  expect(await fetchUsage()).toMatchObject({ success: false, message: "No internet connection" });
  phone.settings.update({ online: true });
  expect(await fetchUsage()).toMatchObject({ success: true });
  await server.close();
  expect(await fetchUsage()).toMatchObject({
    success: false,
    message: `(1003) ${UNKNOWN_ERROR_MESSAGE}`,
  });
});

it("if a request is rejected because the device's clock is wrong, signs the next one with the server's time", async () => {
  const { server, fetchUsage, securityService } = await openApp();
  server.control.clockOffsetMs = 90_000;
  expect(await fetchUsage()).toMatchObject({ success: false, response: { status: 418 } });
  expect(Math.abs((await securityService.getAPIFetchTimeDiff()) - 90_000)).toBeLessThan(2000);
  expect(await fetchUsage()).toMatchObject({ success: true });
});

it.each([
  ["trusts the Date header of a response from the API server", {}, true],
  [
    "doesn't trust the Date header of a response from a captive portal",
    { status: 200, body: "<html>", type: "text/html" },
    false,
  ],
])("%s", async (_, rule, isClockTrusted) => {
  const { server, fetchUsage, securityService } = await openApp();
  server.control.addRule({ path: "/user/usage_stats", ...rule });
  await fetchUsage();
  expect(securityService.isClockTrusted()).toBe(isClockTrusted);
});

it("sends no request if the user isn't signed in", async () => {
  const { server, fetchUsage, sharedStorageService } = await openApp();
  await sharedStorageService.removeItem("userInfo");
  expect(await fetchUsage()).toMatchObject({ success: false, message: "Please login" });
  expect(server.control.getLog()).toEqual([]);
});

it("sends credentials and signatures only to the current API host", async () => {
  const { server, auth, requestService } = await openApp();
  const otherSetup = await openSignedInPhone();
  const url = `${otherSetup.server.url}/user/usage_stats`;
  await requestService.fetch(url, { method: "POST", params: {} });
  await requestService.fetch(`${server.url}/user/usage_stats`, { method: "POST", params: {} });
  expect(otherSetup.server.control.getLog()).toMatchObject([
    { signature: "missing", payload: null },
  ]);
  expect(server.control.getLog()).toMatchObject([{ signature: "valid", user_id: auth.user_id }]);
});

it("aborts a request when another request with the same task ID starts", async () => {
  const { server, fetchUsage, requestService } = await openApp();
  const abortedResult = { success: false, message: "manual aborted request." };
  server.control.addRule({ path: "/user/usage_stats", delay: 300, times: 3 });
  const firstRequest = fetchUsage({ taskId: "usage" });
  await expect.poll(() => requestService.taskMap.size).toBe(1);
  const secondRequest = fetchUsage({ taskId: "usage" });
  expect(await firstRequest).toMatchObject(abortedResult);
  // The first request must not delete the second request's entry when it ends.
  expect(requestService.taskMap.size).toBe(1);
  await requestService.abort("usage");
  expect(await secondRequest).toMatchObject(abortedResult);

  const abortController = new AbortController();
  const thirdRequest = fetchUsage({ signal: abortController.signal });
  abortController.abort();
  expect(await thirdRequest).toMatchObject(abortedResult);
});

it("signs the user out only if the API server itself rejects the current token", async () => {
  const { server, auth, fetchUsage, requestService, ...app } = await openApp();
  const logout = vi.fn();
  requestService.response.use(app.talvoranResponseLogoutMiddleware(logout));
  const unauthorizedRule = {
    path: "/user/usage_stats",
    status: 401,
    body: { status: "ERROR" },
  };
  server.control.addRule({ ...unauthorizedRule, delay: 300 });
  const lateRequest = fetchUsage();
  await expect.poll(() => server.control.peekRule(unauthorizedRule.path)).toBeNull();
  const nextUserInfo = { auth: { ...auth, refresh_token: "of another sign-in" } };
  await app.sharedStorageService.setItem("userInfo", nextUserInfo);
  expect(await lateRequest).toMatchObject({ response: { status: 401 } });
  server.control.addRule({ ...unauthorizedRule, type: "text/html", body: "<h1>Gateway</h1>" });
  await fetchUsage();
  expect(logout).not.toHaveBeenCalled();
  server.control.addRule(unauthorizedRule);
  await fetchUsage();
  expect(logout).toHaveBeenCalledOnce();
});

it("sends parameters in the query of GET requests and in the body of POST requests", async () => {
  const { server, requestService } = await openApp();
  const params = { category: "a b&c", page: null, size: undefined, ids: [1, 2] };
  const result = await requestService.fetch("user/dictionary/list", { params });
  expect(result.options.url).toBe(
    `${server.url}/user/dictionary/list?category=a%20b%26c&ids=1%2C2`,
  );
  expect(result.success).toBe(true);
  await requestService.fetch("/user/dictionary/add", { method: "post", params: { term: "Ada" } });
  expect(server.control.getLog().at(-1)).toMatchObject({ status: 200, body: { term: "Ada" } });
});
