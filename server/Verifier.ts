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

/** How far the phone's clock may be off, in milliseconds. */
const CLOCK_TOLERANCE = 60_000;

export const VOICE_SOCKET = `/ws${VOICE_SOCKET_PATH}`;

export interface Proof {
  account: string | null;
  /** The opened payload, or the socket's credential without its token. */
  payload: JsonRecord | null;
  signature: "valid" | "wrong" | "missing";
  clockIsOff: boolean;
}

/** Looks who has built a request, and when. */
export class Verifier {
  constructor(
    private readonly accounts: Accounts,
    private readonly keys: ServerKeys,
    private readonly now: () => number,
  ) {}

  request(path: string, headers: NodeJS.Dict<string | string[]>): Proof {
    const token = /^Bearer (.+)$/.exec(String(headers.authorization ?? ""))?.[1];
    const account = token ? this.accounts.withToken(token) : null;
    const sealed = headers[textOf(PAYLOAD_HEADER).toLowerCase()];
    if (!sealed) return { account, payload: null, signature: "missing", clockIsOff: false };

    const payload = this.#open(sealed, this.keys.request);
    const version = String(headers[textOf(APP_VERSION_HEADER).toLowerCase()] ?? "");
    const time = payload?.[textOf(PAYLOAD_FIELDS.REQ_TIME)];
    const signature = payload?.[textOf(PAYLOAD_FIELDS.SIGNATURE)];
    const signed = path.replace(/\/$/, "");
    const isValid =
      FIELD_NAMES.every((name) => payload?.[name] !== undefined) &&
      version !== "" &&
      signature === this.#sign(time, version, signed, account);
    return this.#proof(account, payload, isValid, time);
  }

  socket(query: URLSearchParams): Proof {
    const sealed = query.get("t");
    if (!sealed) return { account: null, payload: null, signature: "missing", clockIsOff: false };

    const credential = this.#open(sealed, this.keys.default);
    const { token, ...payload } = credential ?? {};
    const account = typeof token === "string" ? this.accounts.withToken(token) : null;
    const version = query.get("v") ?? "";
    const isValid = payload.s === this.#sign(payload.t, version, VOICE_SOCKET, account);
    return this.#proof(account, credential && payload, isValid, payload.t);
  }

  #proof(account: string | null, payload: JsonRecord | null, isSigned: boolean, time: unknown) {
    const hasTime = typeof time === "number";
    return {
      account,
      payload,
      signature: isSigned && hasTime ? "valid" : "wrong",
      clockIsOff: hasTime && Math.abs(time - this.now()) > CLOCK_TOLERANCE,
    } as const;
  }

  #sign(time: unknown, version: string, path: string, account: string | null): string {
    const text = [time, version, path, account ?? ""].join(":");
    return sha1Encrypt(text, `${time}:${this.keys.signature}`);
  }

  #open(sealed: string | string[], key: string): JsonRecord | null {
    try {
      const value = aesJsonDecrypt(String(sealed), key);
      return isRecord(value) ? value : null;
    } catch {
      return null;
    }
  }
}

export const textOf = (digits: string) => Buffer.from(digits, "hex").toString("latin1");

const FIELD_NAMES = Object.entries(PAYLOAD_FIELDS).map(([name, text]) =>
  name === "CLIENT_MARKER" ? text : textOf(text),
);
