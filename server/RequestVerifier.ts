import {
  APP_VERSION_HEADER,
  PAYLOAD_FIELDS,
  PAYLOAD_HEADER,
  VOICE_SOCKET_PATH,
} from "../src/foundation/protocol";
import type { Accounts } from "./Accounts";
import { aesJsonDecrypt, sha1Encrypt } from "./crypto";
import { isRecord, type JsonRecord } from "./json";
import type { ServerKeys } from "./serverKeys";

/** Maximum difference between a request's timestamp and the server's time. */
const MAX_CLOCK_SKEW_MS = 60_000;

export const VOICE_SOCKET_ROUTE = `/ws${VOICE_SOCKET_PATH}`;

export interface RequestVerification {
  accountId: string | null;
  /**
   * Decrypted payload of an HTTP request, or decrypted credentials of a WebSocket connection
   * (without the session token). Null if missing or unreadable.
   */
  payload: JsonRecord | null;
  signature: "valid" | "wrong" | "missing";
  hasClockSkew: boolean;
}

/** Checks the session token, signature and timestamp of HTTP requests and WebSocket connections. */
export class RequestVerifier {
  constructor(
    private readonly accounts: Accounts,
    private readonly keys: ServerKeys,
    private readonly now: () => number,
  ) {}

  verifyRequest(path: string, headers: NodeJS.Dict<string | string[]>): RequestVerification {
    const token = /^Bearer (.+)$/.exec(String(headers.authorization ?? ""))?.[1];
    const accountId = token ? this.accounts.findIdByToken(token) : null;
    const encrypted = headers[convertHexToString(PAYLOAD_HEADER).toLowerCase()];
    if (!encrypted) return { accountId, payload: null, signature: "missing", hasClockSkew: false };

    const payload = this.#decryptRecord(encrypted, this.keys.request);
    const version = String(headers[convertHexToString(APP_VERSION_HEADER).toLowerCase()] ?? "");
    const time = payload?.[convertHexToString(PAYLOAD_FIELDS.REQ_TIME)];
    const signature = payload?.[convertHexToString(PAYLOAD_FIELDS.SIGNATURE)];
    const signedPath = path.replace(/\/$/, "");
    const isSignatureValid =
      PAYLOAD_FIELD_NAMES.every((name) => payload?.[name] !== undefined) &&
      version !== "" &&
      signature === this.#createSignature(time, version, signedPath, accountId);
    return this.#createVerification(accountId, payload, isSignatureValid, time);
  }

  verifySocket(query: URLSearchParams): RequestVerification {
    const encrypted = query.get("t");
    if (!encrypted)
      return { accountId: null, payload: null, signature: "missing", hasClockSkew: false };

    const credential = this.#decryptRecord(encrypted, this.keys.default);
    const { token, ...payload } = credential ?? {};
    const accountId = typeof token === "string" ? this.accounts.findIdByToken(token) : null;
    const version = query.get("v") ?? "";
    const isSignatureValid =
      payload.s === this.#createSignature(payload.t, version, VOICE_SOCKET_ROUTE, accountId);
    return this.#createVerification(accountId, credential && payload, isSignatureValid, payload.t);
  }

  #createVerification(
    accountId: string | null,
    payload: JsonRecord | null,
    isSignatureValid: boolean,
    time: unknown,
  ) {
    const hasTime = typeof time === "number";
    return {
      accountId,
      payload,
      signature: isSignatureValid && hasTime ? "valid" : "wrong",
      hasClockSkew: hasTime && Math.abs(time - this.now()) > MAX_CLOCK_SKEW_MS,
    } as const;
  }

  #createSignature(time: unknown, version: string, path: string, accountId: string | null): string {
    const text = [time, version, path, accountId ?? ""].join(":");
    return sha1Encrypt(text, `${time}:${this.keys.signature}`);
  }

  #decryptRecord(encrypted: string | string[], key: string): JsonRecord | null {
    try {
      const value = aesJsonDecrypt(String(encrypted), key);
      return isRecord(value) ? value : null;
    } catch {
      return null;
    }
  }
}

export const convertHexToString = (hex: string) => Buffer.from(hex, "hex").toString("latin1");

const PAYLOAD_FIELD_NAMES = Object.entries(PAYLOAD_FIELDS).map(([name, text]) =>
  name === "CLIENT_MARKER" ? text : convertHexToString(text),
);
