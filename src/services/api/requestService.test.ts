import * as v from "valibot";
import { expect, it, test, vi } from "vitest";
import { signedInPhone } from "../../../phone/testing/signedInPhone";
import type { Rule } from "../../../server/Control";
import type { ApiRequestOptions, ReplyReader } from "./apiTypes";
import { responseWith } from "./replies";

const load = async () => {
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

async function start() {
  const { phone, server, auth } = await signedInPhone();
  const app = await phone.run("main", load);
  const usage = (options?: ApiRequestOptions, reader?: ReplyReader<unknown>) =>
    app.requestService.fetch(
      "/user/usage_stats",
      { method: "POST", params: {}, ...options },
      reader,
    );
  return { ...app, phone, server, auth, usage };
}

const UNKNOWN =
  "Something went wrong, please try again. If this issue persists, contact us via email.";
const TOKEN_LIMIT =
  "Your input has reached the model's token limit. If you believe this is an error, please contact us at support@talvoran.example";

test.each<{
  name: string;
  rule: Omit<Rule, "path">;
  options?: ApiRequestOptions;
  reader?: ReplyReader<unknown>;
  message: string;
}>([
  { name: "200", rule: {}, message: "" },
  { name: "200 without a status word", rule: { status: 200, body: { data: 1 } }, message: "" },
  {
    name: "200 with an error word",
    rule: { status: 200, body: { status: "ERROR", message: "No usage yet" } },
    message: "No usage yet",
  },
  {
    name: "200 with an error word alone",
    rule: { status: 200, body: { status: "ERROR" } },
    message: `(1002) ${UNKNOWN}`,
  },
  {
    name: "200 with an error word and the text of a success",
    rule: { status: 200, body: { status: "ERROR", message: "success" } },
    message: `(1002) ${UNKNOWN}`,
  },
  {
    name: "200 without what was asked for",
    rule: { status: 200, body: { status: "OK", message: "Here you are", data: null } },
    reader: responseWith(v.string()),
    message: `(1003) ${UNKNOWN}`,
  },
  {
    name: "200 with neither a status word nor what was asked for",
    rule: { status: 200, body: { status: null, data: null } },
    reader: responseWith(v.string()),
    message: `(1003) ${UNKNOWN}`,
  },
  {
    name: "200 with an empty body",
    rule: { status: 200, body: "" },
    message: `(1003) ${UNKNOWN}`,
  },
  {
    name: "HTML from a gateway",
    rule: { status: 502, body: "<h1>Bad gateway</h1>", type: "text/html" },
    message: `(1002) ${UNKNOWN}`,
  },
  { name: "401", rule: { status: 401, body: { message: "Who?" } }, message: "Who?" },
  {
    name: "403",
    rule: { status: 403, body: { detail: { msg: "Not you" } } },
    message: "Not you",
  },
  {
    name: "a message that is empty",
    rule: { status: 400, body: { message: "", detail: "Too short" } },
    message: "Too short",
  },
  {
    name: "a detail that is no text",
    rule: { status: 400, body: { detail: [{ msg: "Too short" }] } },
    message: `(1002) ${UNKNOWN}`,
  },
  { name: "413", rule: { status: 413, body: { message: "Too long" } }, message: TOKEN_LIMIT },
  {
    name: "silence",
    rule: { delay: 1000 },
    options: { timeout: 50 },
    message: "Poor internet connection",
  },
  { name: "a lost connection", rule: { drop: true }, message: `(1003) ${UNKNOWN}` },
])("a call that ends in $name says so", async ({ rule, options, reader, message }) => {
  const { server, usage } = await start();
  server.control.addRule({ path: "/user/usage_stats", ...rule });
  const result = await usage(options, reader);
  expect(result).toMatchObject({ success: message === "", message });
});

it("tells a phone without network from an unreachable server", async () => {
  const { phone, server, usage } = await start();
  phone.settings.change({ online: false });
  expect(await usage()).toMatchObject({ success: false, message: "No internet connection" });
  phone.settings.change({ online: true });
  expect(await usage()).toMatchObject({ success: true });
  await server.close();
  expect(await usage()).toMatchObject({ success: false, message: `(1003) ${UNKNOWN}` });
});

it("follows the server's clock after a refusal", async () => {
  const { server, usage, securityService } = await start();
  server.control.shift = 90_000;
  expect(await usage()).toMatchObject({ success: false, response: { status: 418 } });
  expect(Math.abs((await securityService.getAPIFetchTimeDiff()) - 90_000)).toBeLessThan(2000);
  expect(await usage()).toMatchObject({ success: true });
});

it.each([
  ["the server", {}, true],
  ["a hotel's page to sign in on", { status: 200, body: "<html>", type: "text/html" }, false],
])("%s tells the time: %s", async (_, rule, isTold) => {
  const { server, usage, securityService } = await start();
  server.control.addRule({ path: "/user/usage_stats", ...rule });
  await usage();
  expect(securityService.isClockTrusted()).toBe(isTold);
});

it("sends nothing for somebody who is not signed in", async () => {
  const { server, usage, sharedStorageService } = await start();
  await sharedStorageService.removeItem("userInfo");
  expect(await usage()).toMatchObject({ success: false, message: "Please login" });
  expect(server.control.log()).toEqual([]);
});

it("gives credential and signature to the server in use alone", async () => {
  const { server, auth, requestService } = await start();
  const other = await signedInPhone();
  const path = `${other.server.url}/user/usage_stats`;
  await requestService.fetch(path, { method: "POST", params: {} });
  await requestService.fetch(`${server.url}/user/usage_stats`, { method: "POST", params: {} });
  expect(other.server.control.log()).toMatchObject([{ signature: "missing", payload: null }]);
  expect(server.control.log()).toMatchObject([{ signature: "valid", user_id: auth.user_id }]);
});

it("aborts the earlier call of a task, and the caller's own", async () => {
  const { server, usage, requestService } = await start();
  const aborted = { success: false, message: "manual aborted request." };
  server.control.addRule({ path: "/user/usage_stats", delay: 300, times: 3 });
  const first = usage({ taskId: "usage" });
  await expect.poll(() => requestService.taskMap.size).toBe(1);
  const second = usage({ taskId: "usage" });
  expect(await first).toMatchObject(aborted);
  // The end of the first has left the second its place.
  expect(requestService.taskMap.size).toBe(1);
  await requestService.abort("usage");
  expect(await second).toMatchObject(aborted);

  const caller = new AbortController();
  const third = usage({ signal: caller.signal });
  caller.abort();
  expect(await third).toMatchObject(aborted);
});

it("signs out when the credential still stored is refused, and for no other", async () => {
  const { server, auth, usage, requestService, ...app } = await start();
  const logout = vi.fn();
  requestService.response.use(app.talvoranResponseLogoutMiddleware(logout));
  const refusal = { path: "/user/usage_stats", status: 401 };
  server.control.addRule({ ...refusal, delay: 300 });
  const late = usage();
  await expect.poll(() => server.control.next(refusal.path)).toBeNull();
  const next = { auth: { ...auth, refresh_token: "of another sign-in" } };
  await app.sharedStorageService.setItem("userInfo", next);
  expect(await late).toMatchObject({ response: { status: 401 } });
  expect(logout).not.toHaveBeenCalled();
  server.control.addRule(refusal);
  await usage();
  expect(logout).toHaveBeenCalledOnce();
});

it("puts parameters into the query or the body", async () => {
  const { server, requestService } = await start();
  const params = { category: "a b&c", page: null, size: undefined, ids: [1, 2] };
  const got = await requestService.fetch("user/dictionary/list", { params });
  expect(got.options.url).toBe(`${server.url}/user/dictionary/list?category=a%20b%26c&ids=1%2C2`);
  expect(got.success).toBe(true);
  await requestService.fetch("/user/dictionary/add", { method: "post", params: { term: "Ada" } });
  expect(server.control.log().at(-1)).toMatchObject({ status: 200, body: { term: "Ada" } });
});
