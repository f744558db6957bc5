import { expect, it, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

const loadModules = async () => ({
  ...(await import("./securityService")),
  ...(await import("./aesJson")),
  ...(await import("./DeviceInfoModule")),
  storage: (await import("../../foundation/storage/sharedStorageService")).sharedStorageService,
});

it("signs requests in the format that the server expects", async () => {
  const phone = new TestPhone();
  const { securityService, aesJsonDecrypt } = await phone.loadInApp("main", loadModules);
  await securityService.setAPIFetchTimeDiff(5000);
  vi.spyOn(Date, "now").mockReturnValue(1_754_699_995_000);
  const headers = await securityService.getAPIEncryptHeaders(
    "http://127.0.0.1:4600/user/usage_stats/?page=2",
    { headers: { "content-type": "text/plain" }, extraData: { authInfo: { userId: "u42" } } },
  );
  vi.restoreAllMocks();
  const payload = aesJsonDecrypt(headers.get("X-Talvoran-Payload") ?? "", "dev-request-aes-key");
  expect(payload).toEqual({
    build_env: "dev",
    client_domain: "",
    client_path: "",
    random: expect.stringMatching(/^[1-9]\d{5}$/),
    req_time: 1_754_700_000_000,
    signature: "00bf8ec255cf37003b1b9b5e494a6d9b65eb6bf4",
    device_id: phone.backend.deviceId,
    e400198dadccc61ecf60f269941f7045145394ae: { a: "" },
  });
  expect(headers.get("Content-Type")).toBe("text/plain");
  expect(headers.get("X-Talvoran-App-Version")).toBe("0.1.0");
});

it.each([Number.NaN, 0])(
  "uses the device's time if the server sends the invalid time %s",
  async (time) => {
    const { securityService } = await new TestPhone().loadInApp("main", loadModules);
    await securityService.setAPIFetchTimeDiffByServerTime(time);
    expect(securityService.getTrustedTime()).toBeGreaterThan(1_754_700_000_000);
    expect(await securityService.getAPIFetchTimestamp()).toBeGreaterThan(1_754_700_000_000);
  },
);

it.each([
  ["no ID", null],
  ["an invalid ID", 42],
])(
  "the main app and the keyboard use the same new device ID if %s is stored",
  async (_, storedId) => {
    const phone = new TestPhone();
    await phone.backendModules.call("StorageModule", "set", [
      "shared",
      { TALVORAN_DEVICE_ID: storedId },
    ]);
    vi.spyOn(phone.backend, "deviceId", "get").mockReturnValue(" ");
    const main = await phone.loadInApp("main", loadModules);
    const keyboard = await phone.loadInApp("keyboard", loadModules);
    const deviceIds = await Promise.all(
      [main, main, keyboard, keyboard].map((app) => app.DeviceInfoModule.getDeviceId()),
    );
    expect(deviceIds[0]).toMatch(/^[\da-f]{8}-[\da-f]{4}-4/);
    expect(new Set(deviceIds)).toEqual(new Set([await main.storage.getItem("TALVORAN_DEVICE_ID")]));
  },
);
