import type { GenericSchema } from "valibot";
import type { FetchOptions } from "../../foundation/native/network";
import type { Middleware } from "./MiddlewareManager";
import type { TalvoranAPIService } from "./TalvoranAPIService";

/** Whose credential a call carries. */
export interface ApiAuthInfo {
  userId?: string;
  token?: string;
}

export interface ApiRequestOptions extends FetchOptions {
  /** The JSON body of a POST without a body, else the query. */
  params?: Record<string, unknown>;
  parse?: "json" | "blob" | "text";
  /** A later call with the same id aborts this one. */
  taskId?: string;
  /** In milliseconds; half a minute unless given. */
  timeout?: number;
  /** Keeps the task id in use after the call has ended. */
  streaming?: boolean;
  /** Names of request middlewares to leave out. */
  disableMiddlewares?: string[];
  /** The page that the request is made for. */
  fromUrl?: string;

  // Set on the way.
  url?: string;
  extraData?: { authInfo?: ApiAuthInfo };
}

/** The body of the server's replies, as far as every caller may meet it. */
export interface ApiReplyEnvelope<Data = unknown> {
  /** Any other word than "OK" is a failure, also under a good HTTP status. */
  status?: string;
  data?: Data;
  message?: unknown;
  detail?: unknown;
  msg?: unknown;
  error?: unknown;
  current_page?: number;
  total_count?: number;
  current_page_size?: number;
  total_page?: number;
}

/** Says what a good reply holds, and turns it into our type. What it does not name passes. */
export type ResponseSchema<Body> = GenericSchema<unknown, Body>;

/**
 * How every call ends; none throws. `options` holds the credential: never log,
 * store or report a whole result.
 */
export type ApiResult<Body = unknown> = RawApiResult &
  ({ success: true; data: Body } | { success: false });

/** On its way through the response middlewares. */
export interface RawApiResult {
  success: boolean;
  /** Also for a failing reply; null when no body was read. */
  data: unknown;
  /** On failure the text to show. */
  message: string;
  error: unknown;
  options: ApiRequestOptions;
  apiService: TalvoranAPIService;
  /** Absent when no reply came. */
  response?: Response;
}

export interface PaginatedResult<Item> {
  data: Item[];
  pagination: { current: number; total: number; pageSize: number; totalPage: number };
  success: boolean;
}

export type RequestMiddleware = Middleware<ApiRequestOptions>;
export type ResponseMiddleware = Middleware<RawApiResult>;
