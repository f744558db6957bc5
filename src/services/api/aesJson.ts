import { gcm } from "@noble/ciphers/aes.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, concatBytes, randomBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { base64urlnopad } from "@scure/base";
import { TALVORAN_DEFAULT_AES_KEY } from "../../foundation/configConstants";

const VECTOR_LENGTH = 12;

/** Seals a JSON value into a text that may stand in a header or an address. */
export function aesJsonEncrypt(
  value: unknown,
  key = TALVORAN_DEFAULT_AES_KEY,
  vector = randomBytes(VECTOR_LENGTH),
): string {
  const sealed = cipher(key, vector).encrypt(utf8ToBytes(JSON.stringify(value)));
  return base64urlnopad.encode(concatBytes(vector, sealed));
}

/** Throws for a text that was not sealed under this key. */
export function aesJsonDecrypt(text: string, key = TALVORAN_DEFAULT_AES_KEY): unknown {
  const bytes = base64urlnopad.decode(text);
  const vector = bytes.subarray(0, VECTOR_LENGTH);
  return JSON.parse(bytesToText(cipher(key, vector).decrypt(bytes.subarray(VECTOR_LENGTH))));
}

const cipher = (key: string, vector: Uint8Array) => gcm(sha256(utf8ToBytes(key)), vector);

// Not every script engine of a phone has a text decoder.
const bytesToText = (bytes: Uint8Array) =>
  decodeURIComponent(bytesToHex(bytes).replace(/../g, "%$&"));
