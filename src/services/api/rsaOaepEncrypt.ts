import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, concatBytes, hexToBytes, randomBytes } from "@noble/hashes/utils.js";
import { base64 } from "@scure/base";

const HASH_LENGTH = 32;

/**
 * Encrypts a short message, such as a key, with an RSA public key in PEM format. Uses OAEP with
 * SHA-256 and an empty label (RFC 8017, section 7.1.1). Throws if the key is invalid.
 */
export function rsaOaepEncrypt(message: Uint8Array, publicKey: string): Uint8Array {
  const { modulus, exponent } = parsePublicKey(publicKey);
  const modulusLength = Math.ceil(modulus.toString(16).length / 2);
  const maxMessageLength = modulusLength - 2 * HASH_LENGTH - 2;
  if (message.length > maxMessageLength) throw new Error("The message is too long for this key.");

  const padding = new Uint8Array(maxMessageLength - message.length);
  const dataBlock = concatBytes(sha256(new Uint8Array()), padding, new Uint8Array([1]), message);
  const seed = randomBytes(HASH_LENGTH);
  const maskedDataBlock = applyMask(dataBlock, seed);
  const encodedMessage = concatBytes(applyMask(seed, maskedDataBlock), maskedDataBlock);
  return bigIntToBytes(modPow(bytesToBigInt(encodedMessage), exponent, modulus), modulusLength);
}

/** XORs the bytes with an MGF1 mask derived from the seed. */
function applyMask(bytes: Uint8Array, seed: Uint8Array): Uint8Array {
  const result = bytes.slice();
  for (let blockIndex = 0; blockIndex * HASH_LENGTH < bytes.length; blockIndex++) {
    const counter = new Uint8Array([
      blockIndex >> 24,
      blockIndex >> 16,
      blockIndex >> 8,
      blockIndex,
    ]);
    sha256(concatBytes(seed, counter)).forEach((byte, index) => {
      const offset = blockIndex * HASH_LENGTH + index;
      if (offset < result.length) result[offset] = (result[offset] ?? 0) ^ byte;
    });
  }
  return result;
}

const bytesToBigInt = (bytes: Uint8Array) => BigInt(`0x${bytesToHex(bytes)}`);
const bigIntToBytes = (number: bigint, length: number) =>
  hexToBytes(number.toString(16).padStart(2 * length, "0"));

function modPow(base: bigint, exponent: bigint, modulus: bigint): bigint {
  let result = 1n;
  let square = base % modulus;
  for (let remainingExponent = exponent; remainingExponent > 0n; remainingExponent >>= 1n) {
    if (remainingExponent & 1n) result = (result * square) % modulus;
    square = (square * square) % modulus;
  }
  return result;
}

const SEQUENCE_TAG = 0x30;
const BIT_STRING_TAG = 0x03;
const INTEGER_TAG = 0x02;
/** The algorithm identifier for "rsaEncryption" without parameters, in DER format. */
const RSA_ALGORITHM_IDENTIFIER = "06092a864886f70d0101010500";

function parsePublicKey(pem: string): { modulus: bigint; exponent: bigint } {
  const [, encodedKey] =
    /-----BEGIN PUBLIC KEY-----([^-]+)-----END PUBLIC KEY-----/.exec(pem) ?? [];
  if (!encodedKey) throw new Error("The text is not a PEM public key.");
  const keyReader = new DerReader(
    new DerReader(base64.decode(encodedKey.replace(/\s/g, ""))).readElement(SEQUENCE_TAG),
  );
  if (bytesToHex(keyReader.readElement(SEQUENCE_TAG)) !== RSA_ALGORITHM_IDENTIFIER)
    throw new Error("The key is not an RSA key.");
  // Skip the first byte of the bit string. It contains the number of unused bits at the end, which
  // is 0 here.
  const numbersReader = new DerReader(
    new DerReader(keyReader.readElement(BIT_STRING_TAG).subarray(1)).readElement(SEQUENCE_TAG),
  );
  return {
    modulus: bytesToBigInt(numbersReader.readElement(INTEGER_TAG)),
    exponent: bytesToBigInt(numbersReader.readElement(INTEGER_TAG)),
  };
}

/** Reads the elements of a DER structure one after another. */
class DerReader {
  #offset = 0;

  constructor(private readonly bytes: Uint8Array) {}

  readElement(tag: number): Uint8Array {
    if (this.#readByte() !== tag) throw new Error("The key has an invalid DER structure.");
    let length = this.#readByte();
    if (length > 127) {
      const lengthByteCount = length - 128;
      length = 0;
      for (let index = 0; index < lengthByteCount; index++)
        length = length * 256 + this.#readByte();
    }
    const start = this.#offset;
    this.#offset += length;
    if (this.#offset > this.bytes.length) throw new Error("The key has an invalid DER structure.");
    return this.bytes.subarray(start, this.#offset);
  }

  #readByte(): number {
    const byte = this.bytes[this.#offset++];
    if (byte === undefined) throw new Error("The key has an invalid DER structure.");
    return byte;
  }
}
