import { constants, generateKeyPairSync, privateDecrypt, randomBytes } from "node:crypto";
import { expect, it } from "vitest";
import { aesJsonDecrypt, aesJsonEncrypt } from "./aesJson";
import { rsaOaepEncrypt } from "./rsaOaepEncrypt";

// The expected ciphertext for the value and the initialization vector below.
const ENCRYPTED = "AAECAwQFBgcICQoLJetI7as8BQFJXL_KJPIlHzQbXVmSCv8h8jEklb6TWMI";

it("AES-encrypted JSON can only be decrypted with the correct key", () => {
  const value = { a: "ü", n: 1 };
  const iv = Uint8Array.from({ length: 12 }, (_, index) => index);
  expect(aesJsonEncrypt(value, undefined, iv)).toBe(ENCRYPTED);
  expect(aesJsonDecrypt(ENCRYPTED)).toEqual(value);
  expect(aesJsonEncrypt(value)).not.toBe(aesJsonEncrypt(value));
  expect(() => aesJsonDecrypt(ENCRYPTED, "another key")).toThrow();
  expect(() => aesJsonDecrypt(ENCRYPTED.slice(1))).toThrow();
});

it("RSA-encrypted messages can be decrypted with the private key", () => {
  for (const modulusLength of [1024, 2048, 3072]) {
    const { publicKey, privateKey } = generateKeyPairSync("rsa", {
      modulusLength,
      publicKeyEncoding: { type: "spki", format: "pem" },
      privateKeyEncoding: { type: "pkcs8", format: "pem" },
    });
    for (const length of [0, 32, modulusLength / 8 - 66]) {
      const message = randomBytes(length);
      const options = {
        key: privateKey,
        padding: constants.RSA_PKCS1_OAEP_PADDING,
        oaepHash: "sha256",
      };
      const encrypted = rsaOaepEncrypt(message, publicKey);
      expect(encrypted.length).toBe(modulusLength / 8);
      expect(privateDecrypt(options, encrypted)).toEqual(message);
    }
    expect(() => rsaOaepEncrypt(randomBytes(modulusLength / 8 - 65), publicKey)).toThrow(
      "too long",
    );
  }
});

it("rsaOaepEncrypt() rejects strings that aren't RSA public keys", () => {
  const { publicKey } = generateKeyPairSync("ec", {
    namedCurve: "P-256",
    publicKeyEncoding: { type: "spki", format: "pem" },
    privateKeyEncoding: { type: "pkcs8", format: "pem" },
  });
  for (const key of ["", "no key", publicKey, publicKey.replace(/M/, "A")]) {
    expect(() => rsaOaepEncrypt(new Uint8Array(32), key)).toThrow();
  }
});
