import type { Accounts } from "./Accounts";
import { ApiError } from "./ApiError";
import { isRecord, type JsonRecord } from "./json";
import type { ResponseRule, ServerControl } from "./ServerControl";
import type { ServerKeys } from "./serverKeys";
import type { DictationService } from "./voice/DictationService";
import type { VoiceSockets } from "./voice/VoiceSockets";

/** What the paths work with. */
export interface ServerServices {
  accounts: Accounts;
  control: ServerControl;
  keys: ServerKeys;
  dictation: DictationService;
  sockets: VoiceSockets;
}

/** One request of a signed-in app, found in order. */
export interface AuthenticatedRequest {
  /** The account's id. */
  accountId: string;
  /** Empty for a request without one. */
  body: JsonRecord;
  /** Empty for anything but an upload. */
  form: FormData;
  /** What a test wants of this answer. */
  rule: ResponseRule | null;
}

/** The members of a successful reply; `data` is an empty record when left out. */
export type RouteResult = { data?: JsonRecord } & JsonRecord;

/** Throws a `Refusal` for what it does not carry out. */
export type RouteHandler = (
  services: ServerServices,
  request: AuthenticatedRequest,
) => RouteResult | Promise<RouteResult>;

/** By method and path, "GET /user/get_user_info". */
export type Routes = Record<string, RouteHandler>;

const INCOMPLETE_MESSAGE = "The request is incomplete.";

export function requireString(body: JsonRecord, name: string): string {
  const value = body[name];
  if (typeof value !== "string") throw new ApiError(400, INCOMPLETE_MESSAGE);
  return value;
}

export function requireRecord(body: JsonRecord, name: string): JsonRecord {
  const value = body[name];
  if (!isRecord(value)) throw new ApiError(400, INCOMPLETE_MESSAGE);
  return value;
}
