import {
  constants,
  createCipheriv,
  createDecipheriv,
  createHash,
  createHmac,
  type KeyObject,
  privateDecrypt,
  randomBytes,
} from "node:crypto";

const IV_LENGTH = 12;
const AUTH_TAG_LENGTH = 16;

/** Returns the HMAC-SHA1 signature of an HTTP request or WebSocket connection. */
export const sha1Encrypt = (message: string, key: string): string =>
  createHmac("sha1", key).update(message).digest("hex");

export const sha256 = (text: string): Buffer => createHash("sha256").update(text).digest();

/** Encrypts a JSON value with AES-256-GCM. The result can be used in headers and URLs. */
export function aesJsonEncrypt(value: unknown, key: string): string {
  const iv = randomBytes(IV_LENGTH);
  const cipher = createCipheriv("aes-256-gcm", sha256(key), iv);
  const encrypted = [cipher.update(JSON.stringify(value), "utf8"), cipher.final()];
  return Buffer.concat([iv, ...encrypted, cipher.getAuthTag()]).toString("base64url");
}

/**
 * Decrypts a value that was encrypted with `aesJsonEncrypt`. Throws if the key is wrong or the data
 * is corrupt.
 */
export function aesJsonDecrypt(text: string, key: string): unknown {
  const bytes = Buffer.from(text, "base64url");
  const iv = bytes.subarray(0, IV_LENGTH);
  return JSON.parse(decrypt(bytes.subarray(IV_LENGTH), sha256(key), iv));
}

/**
 * Decrypts a telemetry envelope. Its content is encrypted with a random AES key, and that key is
 * encrypted with the server's public RSA key.
 */
export function decryptEnvelope(envelope: Record<string, unknown>, privateKey: KeyObject): unknown {
  const key = privateDecrypt(
    { key: privateKey, padding: constants.RSA_PKCS1_OAEP_PADDING, oaepHash: "sha256" },
    Buffer.from(String(envelope._key), "base64"),
  );
  const encrypted = Buffer.from(String(envelope._data), "base64");
  const text = decrypt(encrypted, key, Buffer.alloc(IV_LENGTH));
  return envelope._type === "json" ? JSON.parse(text) : text;
}

function decrypt(encrypted: Buffer, key: Buffer, iv: Buffer): string {
  if (encrypted.length < AUTH_TAG_LENGTH) throw new Error("The encrypted data is too short.");
  const decipher = createDecipheriv("aes-256-gcm", key, iv, { authTagLength: AUTH_TAG_LENGTH });
  decipher.setAuthTag(encrypted.subarray(-AUTH_TAG_LENGTH));
  return (
    decipher.update(encrypted.subarray(0, -AUTH_TAG_LENGTH), undefined, "utf8") +
    decipher.final("utf8")
  );
}
