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

const VECTOR_LENGTH = 12;
const TAG_LENGTH = 16;

/** The keyed digest that signs requests and sockets. */
export const sha1Encrypt = (message: string, key: string): string =>
  createHmac("sha1", key).update(message).digest("hex");

export const sha256 = (text: string): Buffer => createHash("sha256").update(text).digest();

/** Seals a JSON value into a text that may stand in a header or an address. */
export function aesJsonEncrypt(value: unknown, key: string): string {
  const vector = randomBytes(VECTOR_LENGTH);
  const cipher = createCipheriv("aes-256-gcm", sha256(key), vector);
  const sealed = [cipher.update(JSON.stringify(value), "utf8"), cipher.final()];
  return Buffer.concat([vector, ...sealed, cipher.getAuthTag()]).toString("base64url");
}

/** Throws for a text that was not sealed under this key. */
export function aesJsonDecrypt(text: string, key: string): unknown {
  const bytes = Buffer.from(text, "base64url");
  const vector = bytes.subarray(0, VECTOR_LENGTH);
  return JSON.parse(unseal(bytes.subarray(VECTOR_LENGTH), sha256(key), vector));
}

/** What telemetry comes in: the content under a key of its own, and that key under ours. */
export function openEnvelope(envelope: Record<string, unknown>, privateKey: KeyObject): unknown {
  const key = privateDecrypt(
    { key: privateKey, padding: constants.RSA_PKCS1_OAEP_PADDING, oaepHash: "sha256" },
    Buffer.from(String(envelope._key), "base64"),
  );
  const sealed = Buffer.from(String(envelope._data), "base64");
  const text = unseal(sealed, key, Buffer.alloc(VECTOR_LENGTH));
  return envelope._type === "json" ? JSON.parse(text) : text;
}

function unseal(sealed: Buffer, key: Buffer, vector: Buffer): string {
  if (sealed.length < TAG_LENGTH) throw new Error("Too short to be sealed.");
  const decipher = createDecipheriv("aes-256-gcm", key, vector, { authTagLength: TAG_LENGTH });
  decipher.setAuthTag(sealed.subarray(-TAG_LENGTH));
  return (
    decipher.update(sealed.subarray(0, -TAG_LENGTH), undefined, "utf8") + decipher.final("utf8")
  );
}
