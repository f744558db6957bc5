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

/** The keyed digest that signs requests and sockets. */
export const sha1Encrypt = (message: string, key: string): string =>
  createHmac("sha1", key).update(message).digest("hex");

export const sha256 = (text: string): Buffer => createHash("sha256").update(text).digest();

/** Seals a JSON value into a text that may stand in a header or an address. */
export function aesJsonEncrypt(value: unknown, key: string): string {
  const iv = randomBytes(IV_LENGTH);
  const cipher = createCipheriv("aes-256-gcm", sha256(key), iv);
  const encrypted = [cipher.update(JSON.stringify(value), "utf8"), cipher.final()];
  return Buffer.concat([iv, ...encrypted, cipher.getAuthTag()]).toString("base64url");
}

/** Throws for a text that was not sealed under this key. */
export function aesJsonDecrypt(text: string, key: string): unknown {
  const bytes = Buffer.from(text, "base64url");
  const iv = bytes.subarray(0, IV_LENGTH);
  return JSON.parse(decrypt(bytes.subarray(IV_LENGTH), sha256(key), iv));
}

/** What telemetry comes in: the content under a key of its own, and that key under ours. */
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
  if (encrypted.length < AUTH_TAG_LENGTH) throw new Error("Too short to be sealed.");
  const decipher = createDecipheriv("aes-256-gcm", key, iv, { authTagLength: AUTH_TAG_LENGTH });
  decipher.setAuthTag(encrypted.subarray(-AUTH_TAG_LENGTH));
  return (
    decipher.update(encrypted.subarray(0, -AUTH_TAG_LENGTH), undefined, "utf8") +
    decipher.final("utf8")
  );
}
