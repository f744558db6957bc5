import { expect, it } from "vitest";
import { aesJsonDecrypt, aesJsonEncrypt, sha1Encrypt } from "./crypto";

const TIME = 1754700000000;

it.each([
  ["HTTP requests", "/user/usage_stats", "00bf8ec255cf37003b1b9b5e494a6d9b65eb6bf4"],
  ["WebSocket connections", "/ws/rt_voice_flow", "ae5a897e57a84ef6fd57a2c819557bacc01ca51a"],
])("sha1Encrypt computes the same signature as the apps for %s", (_, path, signature) => {
  const key = `${TIME}:dev-request-hash-key`;
  expect(sha1Encrypt(`${TIME}:0.1.0:${path}:u42`, key)).toBe(signature);
});

it("aesJsonDecrypt decrypts data from the apps and throws if the data is corrupt", () => {
  const key = "dev-default-aes-key";
  const encrypted = "AAECAwQFBgcICQoLJetI7as8BQFJXL_KJPIlHzQbXVmSCv8h8jEklb6TWMI";
  expect(aesJsonDecrypt(encrypted, key)).toEqual({ a: "ü", n: 1 });
  expect(aesJsonDecrypt(aesJsonEncrypt([null, "x"], ""), "")).toEqual([null, "x"]);
  for (const damaged of [encrypted.replace("J", "K"), encrypted.slice(0, 20), ""]) {
    expect(() => aesJsonDecrypt(damaged, key)).toThrow();
  }
});
