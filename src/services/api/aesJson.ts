import { gcm } from "@noble/ciphers/aes.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, concatBytes, randomBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { base64urlnopad } from "@scure/base";
import { TALVORAN_DEFAULT_AES_KEY } from "../../foundation/configConstants";

const IV_LENGTH = 12;

/** Encrypts a JSON value with AES. The result can be used in headers and URLs. */
export function aesJsonEncrypt(
  value: unknown,
  key = TALVORAN_DEFAULT_AES_KEY,
  iv = randomBytes(IV_LENGTH),
): string {
  const encrypted = createCipher(key, iv).encrypt(utf8ToBytes(JSON.stringify(value)));
  return base64urlnopad.encode(concatBytes(iv, encrypted));
}

/** Decrypts a string from `aesJsonEncrypt`. Throws if it was encrypted with another key. */
export function aesJsonDecrypt(text: string, key = TALVORAN_DEFAULT_AES_KEY): unknown {
  const bytes = base64urlnopad.decode(text);
  const iv = bytes.subarray(0, IV_LENGTH);
  return JSON.parse(decodeUtf8(createCipher(key, iv).decrypt(bytes.subarray(IV_LENGTH))));
}

const createCipher = (key: string, iv: Uint8Array) => gcm(sha256(utf8ToBytes(key)), iv);

// Used instead of `TextDecoder`, because some JavaScript engines don't have it.
const decodeUtf8 = (bytes: Uint8Array) =>
  decodeURIComponent(bytesToHex(bytes).replace(/../g, "%$&"));
