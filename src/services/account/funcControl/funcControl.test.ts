import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import { withIOSPlatform } from "../../../../phone/testing/withIOSPlatform";
import { aesJsonEncrypt } from "../../../../server/crypto";

const buildConstants = vi.hoisted(() => ({ TALVORAN_BUILD_ENV: "prod", TALVORAN_STATIC_HOST: "" }));
vi.mock("../../../foundation/configConstants", async (load) => ({
  ...(await load<object>()),
  ...buildConstants,
}));

/**
 * The metadata document that the static server returns. If undefined, the server returns an HTML
 * page.
 */
let publishedMetadata: unknown;
const staticServer = createServer((_request, response) =>
  response.end(JSON.stringify(publishedMetadata) ?? "<html>"),
);

beforeAll(async () => {
  await new Promise<void>((resolve) => staticServer.listen(0, "127.0.0.1", resolve));
  buildConstants.TALVORAN_STATIC_HOST = `http://127.0.0.1:${(staticServer.address() as AddressInfo).port}`;
});
afterAll(() => {
  staticServer.close();
});

const load = async () => ({
  ...(await import("./funcControlService")),
  ...(await import("../../api/securityService")),
});
const encrypt = (value: unknown) => aesJsonEncrypt(value, BUILD_VALUES.APP_METADATA_AES_KEY ?? "");

it.each([
  [{ ios: { latest_version: "0.1.0" } }, true],
  [{ ios: { latest_version: "0.1" } }, true],
  [{ ios: { latest_version: "0.0.9" } }, false],
  [{}, true],
  [{ ios: {}, data: encrypt({ ios: { latest_version: "0.0.9" } }) }, false],
])("on iOS, the metadata %j sets jumpBackEnabled to %s", async (document, jumpBackEnabled) => {
  publishedMetadata = document;
  const { funcControlService } = await new TestPhone().loadInApp("main", withIOSPlatform(load));
  expect(await funcControlService.refreshFuncControlInfo()).toEqual({ jumpBackEnabled });
});

it.each<[string, unknown, boolean]>([
  ["trusts the server time from an encrypted metadata response", { data: encrypt({}) }, true],
  ["doesn't trust the server time from an unencrypted metadata response", {}, false],
  [
    "doesn't trust the server time from a metadata response that is encrypted with the wrong key",
    { data: "sealed by somebody else" },
    false,
  ],
  ["doesn't trust the server time from a captive portal's response", undefined, false],
])("%s", async (_, document, isClockTrusted) => {
  publishedMetadata = document;
  const app = await new TestPhone().loadInApp("main", load);
  await app.funcControlService.refreshFuncControlInfo();
  expect(app.securityService.isClockTrusted()).toBe(isClockTrusted);
});

it("keeps the stored feature flags if the downloaded ones can't be parsed", async () => {
  const { funcControlService: service } = await new TestPhone().loadInApp("main", load);
  expect(await service.getFuncControlInfo()).toBeNull();
  publishedMetadata = {};
  expect(await service.refreshFuncControlInfo()).toEqual({});
  for (publishedMetadata of [{ data: "sealed by somebody else" }, null, 5]) {
    expect(await service.refreshFuncControlInfo()).toBeNull();
  }
  expect(await service.getFuncControlInfo()).toEqual({});
});
