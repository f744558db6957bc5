import { base64 } from "@scure/base";
import * as v from "valibot";
import { fetch } from "../../foundation/native/network";
import { createSameAuthCheck } from "../auth/authChanges";
import { getTalvoranAPIHost } from "./apiHost";
import type {
  ApiReplyEnvelope,
  ApiRequestOptions,
  ApiResult,
  PaginatedResult,
  RawApiResult,
  ResponseSchema,
} from "./apiTypes";
import { MiddlewareManager } from "./MiddlewareManager";
import { talvoranRequestSecurityMiddleware } from "./middlewares/talvoranRequestSecurityMiddleware";
import { talvoranResponseErrorMiddleware } from "./middlewares/talvoranResponseErrorMiddleware";
import { getResponseEnvelope } from "./responseSchemas";

/**
 * Default timeout. Without one, a request that never gets a response would block its caller
 * forever.
 */
const DEFAULT_TIMEOUT_MS = 30_000;

export class TalvoranAPIService {
  /**
   * Abort controllers of running requests, keyed by `taskId`. A new request with the same ID aborts
   * the previous one.
   */
  readonly taskMap = new Map<string, AbortController>();
  readonly request = new MiddlewareManager<ApiRequestOptions>();
  readonly response = new MiddlewareManager<RawApiResult>();

  constructor() {
    this.request.use(talvoranRequestSecurityMiddleware());
    this.response.use(talvoranResponseErrorMiddleware());
  }

  /**
   * Sends a request. Never rejects: after an error, `success` is false, and `message` contains an
   * error message for the user. A response that isn't JSON or doesn't match the schema counts as an
   * error.
   */
  async fetch<Body = unknown>(
    path: string,
    options: ApiRequestOptions = {},
    schema?: ResponseSchema<Body>,
  ): Promise<ApiResult<Body>> {
    const result: RawApiResult = {
      success: true,
      data: null,
      message: "",
      error: "",
      options,
      apiService: this,
    };
    const isSameAuth = createSameAuthCheck();
    try {
      result.options = addParams(await this.#prepareRequest(path, options));
      // Never send the previous user's data with the next user's token.
      if (!isSameAuth()) throw new Error("The user signed out before the request was sent.");
      await this.#sendRequest(result);
      if (schema && isSuccessfulResponse(result)) validateResponse(schema, result);
    } catch (error) {
      markAsFailed(result, error);
    }
    const handledResult = await this.response
      .apply(result)
      .catch((error) => markAsFailed(result, error));
    return handledResult as ApiResult<Body>;
  }

  /** Requests one page of a list. After an error, the list is empty and `success` is false. */
  async fetchPaginationData<Item>(
    path: string,
    options?: ApiRequestOptions,
  ): Promise<PaginatedResult<Item>> {
    const envelope = getResponseEnvelope(
      (await this.fetch(path, options)).data,
    ) as ApiReplyEnvelope<Item[]>;
    const page = envelope.status === "OK" ? envelope : null;
    return {
      data: page?.data ?? [],
      pagination: {
        current: page?.current_page ?? 0,
        total: page?.total_count ?? 0,
        pageSize: page?.current_page_size ?? 0,
        totalPage: page?.total_page ?? 0,
      },
      success: page !== null,
    };
  }

  async abort(taskId: string): Promise<true> {
    this.taskMap.get(taskId)?.abort();
    this.taskMap.delete(taskId);
    return true;
  }

  async #prepareRequest(path: string, options: ApiRequestOptions): Promise<ApiRequestOptions> {
    const apiHost = await getTalvoranAPIHost();
    const url = path.startsWith("http")
      ? path
      : `${apiHost}${path.startsWith("/") ? "" : "/"}${path}`;
    return this.request.apply(
      { ...options, url, fromUrl: options.fromUrl ?? "" },
      { blacklist: options.disableMiddlewares },
    );
  }

  async #sendRequest(result: RawApiResult): Promise<void> {
    const { url = "", parse = "json", taskId, signal, streaming } = result.options;
    const { timeout = DEFAULT_TIMEOUT_MS } = result.options;
    const abortController = new AbortController();
    const abort = () => abortController.abort();
    if (taskId) {
      this.taskMap.get(taskId)?.abort();
      this.taskMap.set(taskId, abortController);
    }
    if (signal?.aborted) abort();
    else signal?.addEventListener("abort", abort);
    let hasTimedOut = false;
    const timer =
      timeout &&
      setTimeout(() => {
        hasTimedOut = true;
        abort();
      }, timeout);
    try {
      result.response = await fetch(url, { ...result.options, signal: abortController.signal });
      result.data = await readBody(result.response, parse);
    } catch (error) {
      throw hasTimedOut ? createTimeoutError() : error;
    } finally {
      // Delete the entry only if it still belongs to this request, because a newer request may use
      // the same task ID.
      if (taskId && !streaming && this.taskMap.get(taskId) === abortController)
        this.taskMap.delete(taskId);
      if (timer) clearTimeout(timer);
      signal?.removeEventListener("abort", abort);
    }
  }
}

/**
 * Adds `params` as query parameters, or as the JSON body of a POST request. If a POST request
 * already has a body, `params` are ignored.
 */
function addParams(options: ApiRequestOptions): ApiRequestOptions {
  const { params, method = "GET", body, url = "" } = options;
  if (!params) return options;
  if (method.toUpperCase() === "POST") return { ...options, body: body ?? JSON.stringify(params) };
  const query = Object.entries(params)
    .filter(([, value]) => value !== null && value !== undefined)
    .map((pair) => pair.map((part) => encodeURIComponent(String(part))).join("="))
    .join("&");
  return query ? { ...options, url: `${url}${url.includes("?") ? "&" : "?"}${query}` } : options;
}

/**
 * Returns whether the server reports success. Only then does the response have to match the schema.
 */
const isSuccessfulResponse = ({ response, data }: RawApiResult) =>
  response?.ok && (getResponseEnvelope(data).status || "OK") === "OK";

function validateResponse(schema: ResponseSchema<unknown>, result: RawApiResult): void {
  const { success, output, issues } = v.safeParse(schema, result.data);
  // Discard the invalid data. Otherwise, its `message` (possibly a success message) would be shown
  // as the error.
  result.data = success ? output : null;
  if (success) return;
  // Include only the path of the invalid property in the error, because the response may contain
  // dictated text.
  throw new Error(`The response has an invalid value at "${v.getDotPath(issues[0])}".`);
}

async function readBody(response: Response, parse: string): Promise<unknown> {
  if (parse === "json") return parseJson(await response.text());
  if (parse === "text") return response.text();
  if (parse !== "blob") return null;
  const contentType = response.headers.get("Content-Type") ?? "";
  const bytes = new Uint8Array(await response.arrayBuffer());
  return { base64: `data:${contentType};base64,${base64.encode(bytes)}`, contentType };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // Don't include the original error message, because it quotes the response, which may contain
    // dictated text.
    throw new SyntaxError("The response is not JSON.");
  }
}

const createTimeoutError = () =>
  Object.assign(new Error("Request timeout"), { name: "TimeoutError" });

function markAsFailed(result: RawApiResult, error: unknown): RawApiResult {
  // Log only the error, because `result` contains the user's token.
  console.warn("[TalvoranAPIService] A request failed:", error);
  result.success = false;
  result.error = error;
  if (error instanceof Error) result.message = error.message;
  else if (typeof error === "string") result.message = error;
  return result;
}
