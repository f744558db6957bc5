import type { GenericSchema } from "valibot";
import type { FetchOptions } from "../../foundation/native/network";
import type { Middleware } from "./MiddlewareManager";
import type { TalvoranAPIService } from "./TalvoranAPIService";

/** The user whose token is sent with a request. */
export interface ApiAuthInfo {
  userId?: string;
  token?: string;
}

export interface ApiRequestOptions extends FetchOptions {
  /** Sent as the query, or in a POST request without a `body` as the JSON body. */
  params?: Record<string, unknown>;
  parse?: "json" | "blob" | "text";
  /** A later request with the same ID aborts this one. */
  taskId?: string;
  /** In milliseconds. The default is 30 seconds; 0 means no timeout. */
  timeout?: number;
  /** Keeps the `taskId` in use after the response, so that the request can still be aborted. */
  streaming?: boolean;
  /** The names of request middlewares to skip. */
  disableMiddlewares?: string[];
  /** The URL of the page that sends the request. */
  fromUrl?: string;

  // Set by `TalvoranAPIService` and the request middlewares.
  url?: string;
  extraData?: { authInfo?: ApiAuthInfo };
}

/** The members that any response body of the server can have. */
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
 * The result of a request, also after an error. Never log, store or report a whole result, because
 * `options` contains the user's token.
 */
export type ApiResult<Body = unknown> = RawApiResult &
  ({ success: true; data: Body } | { success: false });

/** The result that the response middlewares receive and change. */
export interface RawApiResult {
  success: boolean;
  /** The response body, even after an error. Null if no valid body was received. */
  data: unknown;
  /** After an error, the text for the user. */
  message: string;
  error: unknown;
  options: ApiRequestOptions;
  apiService: TalvoranAPIService;
  /** Missing if the server didn't respond. */
  response?: Response;
}

export interface PaginatedResult<Item> {
  data: Item[];
  pagination: { current: number; total: number; pageSize: number; totalPage: number };
  success: boolean;
}

export type RequestMiddleware = Middleware<ApiRequestOptions>;
export type ResponseMiddleware = Middleware<RawApiResult>;
