import type { Accounts } from "./Accounts";
import { ApiError } from "./ApiError";
import { isRecord, type JsonRecord } from "./json";
import type { ResponseRule, ServerControl } from "./ServerControl";
import type { ServerKeys } from "./serverKeys";
import type { DictationService } from "./voice/DictationService";
import type { VoiceSockets } from "./voice/VoiceSockets";

/** The services that the route handlers use. */
export interface ServerServices {
  accounts: Accounts;
  control: ServerControl;
  keys: ServerKeys;
  dictation: DictationService;
  sockets: VoiceSockets;
}

/** A request whose session token and signature have been verified. */
export interface AuthenticatedRequest {
  accountId: string;
  /** Empty if the request has no JSON body. */
  body: JsonRecord;
  /** Empty if the request is not a file upload. */
  form: FormData;
  /** A test's rule that changes the response. Null if there is none. */
  rule: ResponseRule | null;
}

/** Properties of a successful response's JSON body. `data` defaults to an empty object. */
export type RouteResult = { data?: JsonRecord } & JsonRecord;

/** Handles a request. Throws an `ApiError` to reject the request. */
export type RouteHandler = (
  services: ServerServices,
  request: AuthenticatedRequest,
) => RouteResult | Promise<RouteResult>;

/** Route handlers, keyed by method and path, such as "GET /user/get_user_info". */
export type Routes = Record<string, RouteHandler>;

const INCOMPLETE_REQUEST_MESSAGE = "The request is incomplete.";

export function requireString(body: JsonRecord, name: string): string {
  const value = body[name];
  if (typeof value !== "string") throw new ApiError(400, INCOMPLETE_REQUEST_MESSAGE);
  return value;
}

export function requireRecord(body: JsonRecord, name: string): JsonRecord {
  const value = body[name];
  if (!isRecord(value)) throw new ApiError(400, INCOMPLETE_REQUEST_MESSAGE);
  return value;
}
