import { gcm } from "@noble/ciphers/aes.js";
import { randomBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { base64 } from "@scure/base";
import { reportFailure } from "../../foundation/errorReporting";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { readUserInfo } from "../auth/userInfo";
import { aesJsonEncrypt } from "./aesJson";
import { rsaOaepEncrypt } from "./rsaOaepEncrypt";
import { sendMetrics } from "./sendMetrics";

/** A value that only the server can decrypt. */
export interface EncryptedEnvelope {
  _encrypted: true;
  _v: 1;
  /** "str" if the encrypted value is a string, "json" if it was serialized as JSON. */
  _type: "str" | "json";
  /** The AES key for `_data`, encrypted with the server's public key. */
  _key: string;
  _data: string;
}

export interface EncryptOptions {
  /**
   * Whether to encrypt the value with the app's own key if the server's key can't be used. The
   * default is true.
   */
  fallback?: boolean;
  /** Identifies the caller in error reports. */
  context?: string;
}

interface EncryptionFailure {
  reason: "missing_public_key" | "node_crypto_error";
  context: string;
  fallback_enabled: boolean;
  fallback_used: boolean;
  has_public_key: boolean;
  error_message?: string;
}

/** A constant initialization vector is safe here, because each envelope has a new key. */
const FIXED_IV = new Uint8Array(12);

/** Encrypts telemetry with the server's public key, which is part of the account data. */
export class RSACryptoService {
  #publicKey: string | null = null;
  #enabled = false;

  setConfig(publicKey: string | null, enabled: boolean): void {
    this.#publicKey = publicKey;
    this.#enabled = enabled;
  }

  clear(): void {
    this.setConfig(null, false);
  }

  /**
   * Encrypts a value with the server's public key and returns the envelope. If that key can't be
   * used, encrypts the value with the app's own key, or returns it unchanged if `fallback` is
   * false.
   */
  async encryptValue(value: unknown, options: EncryptOptions = {}): Promise<unknown> {
    const { fallback = true, context = "" } = options;
    if (value === null || value === undefined || isEncryptedEnvelope(value)) return value;
    const publicKey = this.#enabled ? this.#publicKey : null;
    let encryptionError: unknown;
    if (publicKey !== null) {
      try {
        return this.rsaAesEncrypt(value, publicKey);
      } catch (error) {
        encryptionError = error;
      }
    }
    const fallbackValue = fallback ? aesJsonEncrypt(value) : value;
    fireAndForget(
      this.trackEncryptionFailure({
        reason: publicKey === null ? "missing_public_key" : "node_crypto_error",
        context,
        fallback_enabled: fallback,
        fallback_used: fallback,
        has_public_key: publicKey !== null,
        ...(encryptionError instanceof Error && { error_message: encryptionError.message }),
      }),
    );
    return fallbackValue;
  }

  /**
   * Encrypts a value for the owner of `publicKey`. Throws if the key is invalid or the value can't
   * be converted to JSON.
   */
  rsaAesEncrypt(value: unknown, publicKey: string): EncryptedEnvelope {
    const isText = typeof value === "string";
    const key = randomBytes(32);
    const plaintext = utf8ToBytes(isText ? value : JSON.stringify(value));
    return {
      _encrypted: true,
      _v: 1,
      _type: isText ? "str" : "json",
      _key: base64.encode(rsaOaepEncrypt(key, publicKey)),
      _data: base64.encode(gcm(key, FIXED_IV).encrypt(plaintext)),
    };
  }

  /**
   * Reports an encryption failure to the server. This report is encrypted with the app's own key,
   * which is always available.
   */
  async trackEncryptionFailure(data: EncryptionFailure): Promise<void> {
    console.error("[RSACryptoService trackEncryptionFailure] triggered", data);
    try {
      const userInfo = await readUserInfo();
      if (!userInfo?.user_id) return;
      const encryptedReport = aesJsonEncrypt({
        event_key: "error_monitoring_rsa_encryption_failed",
        client_user_id: userInfo.client_user_id || userInfo.user_id,
        data,
      });
      await sendMetrics(encryptedReport);
    } catch (error) {
      reportFailure("[RSACryptoService trackEncryptionFailure] failed", error);
    }
  }
}

export const rsaCryptoService = new RSACryptoService();

export const rsaEncryptValue = (value: unknown, options?: EncryptOptions) =>
  rsaCryptoService.encryptValue(value, options);

export function isEncryptedEnvelope(value: unknown): value is EncryptedEnvelope {
  if (typeof value !== "object" || value === null) return false;
  const { _encrypted, _v, _type, _key, _data }: { [field in keyof EncryptedEnvelope]?: unknown } =
    value;
  return (
    _encrypted === true &&
    _v === 1 &&
    (_type === "str" || _type === "json") &&
    typeof _key === "string" &&
    typeof _data === "string"
  );
}
