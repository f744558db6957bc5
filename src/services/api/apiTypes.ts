import type { GenericSchema } from "valibot";
import type { FetchOptions } from "../../foundation/native/network";
import type { Middleware } from "./MiddlewareManager";
import type { TalvoranAPIService } from "./TalvoranAPIService";

/** The user for whom a request is sent, and the token that authenticates the request. */
export interface ApiAuthInfo {
  userId?: string;
  token?: string;
}

export interface ApiRequestOptions extends FetchOptions {
  /**
   * Query parameters, or the JSON body of a POST request. Ignored if a POST request has a `body`.
   */
  params?: Record<string, unknown>;
  parse?: "json" | "blob" | "text";
  /** A new request with the same ID aborts the previous one. */
  taskId?: string;
  /** Timeout in milliseconds. The default is 30 seconds; 0 disables the timeout. */
  timeout?: number;
  /**
   * Keeps the `taskId` after the response has arrived, so that the caller can still abort the
   * stream.
   */
  streaming?: boolean;
  /** Names of the request middlewares to skip. */
  disableMiddlewares?: string[];
  /** The URL of the page that sends the request. */
  fromUrl?: string;

  // Set by `TalvoranAPIService`, the request middlewares and `createAuthRequestOptions`.
  url?: string;
  extraData?: { authInfo?: ApiAuthInfo };
}

/** The properties that every response of the server can have. */
export interface ApiReplyEnvelope<Data = unknown> {
  /** Any value other than "OK" is an error, even if the HTTP status is 200. */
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

/**
 * Validates the body of a successful response and converts it to `Body`. Unknown properties are
 * allowed.
 */
export type ResponseSchema<Body> = GenericSchema<unknown, Body>;

/**
 * The result of a successful or failed request. Never log, store or report the whole result,
 * because `options` contains the user's token.
 */
export type ApiResult<Body = unknown> = RawApiResult &
  ({ success: true; data: Body } | { success: false });

/** The result of a request while the response middlewares process it. */
export interface RawApiResult {
  success: boolean;
  /**
   * The response body, even after an error. Null if there was no response. Null or an empty object
   * if the body was invalid.
   */
  data: unknown;
  /** The error message for the user, or "" after a success. */
  message: string;
  error: unknown;
  options: ApiRequestOptions;
  apiService: TalvoranAPIService;
  /** Undefined if the server didn't respond. */
  response?: Response;
}

export interface PaginatedResult<Item> {
  data: Item[];
  pagination: { current: number; total: number; pageSize: number; totalPage: number };
  success: boolean;
}

export type RequestMiddleware = Middleware<ApiRequestOptions>;
export type ResponseMiddleware = Middleware<RawApiResult>;
