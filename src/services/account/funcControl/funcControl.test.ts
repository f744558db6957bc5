import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { onIOS } from "../../../../phone/testing/onIOS";
import { TestPhone } from "../../../../phone/testing/phone";
import { aesJsonEncrypt } from "../../../../server/crypto";

const build = vi.hoisted(() => ({ TALVORAN_BUILD_ENV: "prod", TALVORAN_STATIC_HOST: "" }));
vi.mock("../../../foundation/configConstants", async (load) => ({
  ...(await load<object>()),
  ...build,
}));

/** What the makers have published. */
let published: unknown;
const host = createServer((_request, response) =>
  response.end(JSON.stringify(published) ?? "<html>"),
);

beforeAll(async () => {
  await new Promise<void>((resolve) => host.listen(0, "127.0.0.1", resolve));
  build.TALVORAN_STATIC_HOST = `http://127.0.0.1:${(host.address() as AddressInfo).port}`;
});
afterAll(() => {
  host.close();
});

const load = async () => ({
  ...(await import("./funcControlService")),
  ...(await import("../../api/securityService")),
});
const seal = (value: unknown) => aesJsonEncrypt(value, BUILD_VALUES.APP_METADATA_AES_KEY ?? "");

it.each([
  [{ ios: { latest_version: "0.1.0" } }, true],
  [{ ios: { latest_version: "0.1" } }, true],
  [{ ios: { latest_version: "0.0.9" } }, false],
  [{}, true],
  [{ ios: {}, data: seal({ ios: { latest_version: "0.0.9" } }) }, false],
])("on iOS %j switches jumping back: %s", async (document, jumpBackEnabled) => {
  published = document;
  const { funcControlService } = await new TestPhone().run("main", onIOS(load));
  expect(await funcControlService.refreshFuncControlInfo()).toEqual({ jumpBackEnabled });
});

it.each<[string, unknown, boolean]>([
  ["the makers' document", { data: seal({}) }, true],
  ["a document that anybody could have written", {}, false],
  ["what somebody else has sealed", { data: "sealed by somebody else" }, false],
  ["a hotel's page to sign in on", undefined, false],
])("%s tells the time: %s", async (_, document, isTold) => {
  published = document;
  const app = await new TestPhone().run("main", load);
  await app.funcControlService.refreshFuncControlInfo();
  expect(app.securityService.isClockTrusted()).toBe(isTold);
});

it("on Android nothing is switched, and what cannot be opened changes nothing", async () => {
  const { funcControlService: service } = await new TestPhone().run("main", load);
  expect(await service.getFuncControlInfo()).toBeNull();
  published = {};
  expect(await service.refreshFuncControlInfo()).toEqual({});
  for (published of [{ data: "sealed by somebody else" }, null, 5]) {
    expect(await service.refreshFuncControlInfo()).toBeNull();
  }
  expect(await service.getFuncControlInfo()).toEqual({});
});
