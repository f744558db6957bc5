import type { Accounts } from "./Accounts";
import { ApiError } from "./ApiError";
import type { Control, Rule } from "./Control";
import { isRecord, type JsonRecord } from "./json";
import type { ServerKeys } from "./serverKeys";
import type { Dictation } from "./voice/Dictation";
import type { VoiceSockets } from "./voice/VoiceSockets";

/** What the paths work with. */
export interface Backend {
  accounts: Accounts;
  control: Control;
  keys: ServerKeys;
  dictation: Dictation;
  sockets: VoiceSockets;
}

/** One request of a signed-in app, found in order. */
export interface Call {
  /** The account's id. */
  account: string;
  /** Empty for a request without one. */
  body: JsonRecord;
  /** Empty for anything but an upload. */
  form: FormData;
  /** What a test wants of this answer. */
  rule: Rule | null;
}

/** The members of a successful reply; `data` is an empty record when left out. */
export type Reply = { data?: JsonRecord } & JsonRecord;

/** Throws a `Refusal` for what it does not carry out. */
export type RouteHandler = (backend: Backend, call: Call) => Reply | Promise<Reply>;

/** By method and path, "GET /user/get_user_info". */
export type Paths = Record<string, RouteHandler>;

const INCOMPLETE = "The request is incomplete.";

export function textIn(body: JsonRecord, name: string): string {
  const value = body[name];
  if (typeof value !== "string") throw new ApiError(400, INCOMPLETE);
  return value;
}

export function recordIn(body: JsonRecord, name: string): JsonRecord {
  const value = body[name];
  if (!isRecord(value)) throw new ApiError(400, INCOMPLETE);
  return value;
}
