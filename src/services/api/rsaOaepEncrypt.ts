import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, concatBytes, hexToBytes, randomBytes } from "@noble/hashes/utils.js";
import { base64 } from "@scure/base";

const HASH_LENGTH = 32;

/**
 * Encrypts a short message, such as a key, under an RSA public key: OAEP with
 * SHA-256 and an empty label (RFC 8017, section 7.1.1). Throws when the text is no such key.
 */
export function rsaOaepEncrypt(message: Uint8Array, publicKey: string): Uint8Array {
  const { modulus, exponent } = readPublicKey(publicKey);
  const length = Math.ceil(modulus.toString(16).length / 2);
  const room = length - 2 * HASH_LENGTH - 2;
  if (message.length > room) throw new Error("The message is too long for this key.");

  const filling = new Uint8Array(room - message.length);
  const data = concatBytes(sha256(new Uint8Array()), filling, new Uint8Array([1]), message);
  const seed = randomBytes(HASH_LENGTH);
  const maskedData = masked(data, seed);
  const padded = concatBytes(masked(seed, maskedData), maskedData);
  return toBytes(power(toNumber(padded), exponent, modulus), length);
}

/** The bytes, mixed with the mask that grows from a seed (MGF1). */
function masked(bytes: Uint8Array, seed: Uint8Array): Uint8Array {
  const result = bytes.slice();
  for (let block = 0; block * HASH_LENGTH < bytes.length; block++) {
    const counter = new Uint8Array([block >> 24, block >> 16, block >> 8, block]);
    sha256(concatBytes(seed, counter)).forEach((byte, index) => {
      const at = block * HASH_LENGTH + index;
      if (at < result.length) result[at] = (result[at] ?? 0) ^ byte;
    });
  }
  return result;
}

const toNumber = (bytes: Uint8Array) => BigInt(`0x${bytesToHex(bytes)}`);
const toBytes = (number: bigint, length: number) =>
  hexToBytes(number.toString(16).padStart(2 * length, "0"));

function power(base: bigint, exponent: bigint, modulus: bigint): bigint {
  let result = 1n;
  let square = base % modulus;
  for (let rest = exponent; rest > 0n; rest >>= 1n) {
    if (rest & 1n) result = (result * square) % modulus;
    square = (square * square) % modulus;
  }
  return result;
}

const SEQUENCE = 0x30;
const BIT_STRING = 0x03;
const INTEGER = 0x02;
/** The algorithm "rsaEncryption" without parameters. */
const RSA_ENCRYPTION = "06092a864886f70d0101010500";

function readPublicKey(pem: string): { modulus: bigint; exponent: bigint } {
  const [, text] = /-----BEGIN PUBLIC KEY-----([^-]+)-----END PUBLIC KEY-----/.exec(pem) ?? [];
  if (!text) throw new Error("This is no public key.");
  const key = new DerReader(new DerReader(base64.decode(text.replace(/\s/g, ""))).take(SEQUENCE));
  if (bytesToHex(key.take(SEQUENCE)) !== RSA_ENCRYPTION) throw new Error("This is no RSA key.");
  // The first byte counts the unused bits at the end: none.
  const numbers = new DerReader(new DerReader(key.take(BIT_STRING).subarray(1)).take(SEQUENCE));
  return { modulus: toNumber(numbers.take(INTEGER)), exponent: toNumber(numbers.take(INTEGER)) };
}

/** Takes one part after the other out of a DER structure. */
class DerReader {
  #at = 0;

  constructor(private readonly bytes: Uint8Array) {}

  take(tag: number): Uint8Array {
    if (this.#byte() !== tag) throw new Error("This key is damaged.");
    let length = this.#byte();
    if (length > 127) {
      const digits = length - 128;
      length = 0;
      for (let digit = 0; digit < digits; digit++) length = length * 256 + this.#byte();
    }
    const start = this.#at;
    this.#at += length;
    if (this.#at > this.bytes.length) throw new Error("This key is damaged.");
    return this.bytes.subarray(start, this.#at);
  }

  #byte(): number {
    const byte = this.bytes[this.#at++];
    if (byte === undefined) throw new Error("This key is damaged.");
    return byte;
  }
}
