import { fetch } from "../../foundation/native/network";
import { getTalvoranAPIHost } from "./apiHost";
import type { ApiReplyEnvelope, ApiRequestOptions, ApiResult, PaginatedResult } from "./apiTypes";
import { bytesToBase64 } from "./base64";
import { MiddlewareManager } from "./MiddlewareManager";
import { talvoranRequestSecurityMiddleware } from "./middlewares/talvoranRequestSecurityMiddleware";
import { talvoranResponseErrorMiddleware } from "./middlewares/talvoranResponseErrorMiddleware";

export class TalvoranAPIService {
  /** The calls that a later one with the same task id aborts. */
  readonly taskMap = new Map<string, AbortController>();
  readonly request = new MiddlewareManager<ApiRequestOptions>();
  readonly response = new MiddlewareManager<ApiResult<unknown>>();

  constructor() {
    this.request.use(talvoranRequestSecurityMiddleware());
    this.response.use(talvoranResponseErrorMiddleware());
  }

  /** Never throws: every failure is a result with a message to show. */
  async fetch<Body = ApiReplyEnvelope>(
    path: string,
    options: ApiRequestOptions = {},
  ): Promise<ApiResult<Body>> {
    const result: ApiResult<unknown> = {
      success: true,
      data: null,
      message: "",
      error: "",
      options,
      apiService: this,
    };
    try {
      result.options = withParams(await this.#prepare(path, options));
      await this.#send(result);
    } catch (error) {
      fail(result, error);
    }
    const handled = await this.response.apply(result).catch((error) => fail(result, error));
    // What the server answers is known to the caller alone.
    return handled as ApiResult<Body>;
  }

  /** For replies that hold one page of a list. */
  async fetchPaginationData<Item>(
    path: string,
    options?: ApiRequestOptions,
  ): Promise<PaginatedResult<Item>> {
    const { data } = await this.fetch<ApiReplyEnvelope<Item[]>>(path, options);
    const page = data?.status === "OK" ? data : null;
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

  async #prepare(path: string, options: ApiRequestOptions): Promise<ApiRequestOptions> {
    const base = await getTalvoranAPIHost();
    const url = path.startsWith("http") ? path : `${base}${path.startsWith("/") ? "" : "/"}${path}`;
    return this.request.apply(
      { ...options, url, fromUrl: options.fromUrl ?? "" },
      { blacklist: options.disableMiddlewares },
    );
  }

  async #send(result: ApiResult<unknown>): Promise<void> {
    const { url = "", parse = "json", taskId, timeout, signal, streaming } = result.options;
    const call = new AbortController();
    const abort = () => call.abort();
    if (taskId) {
      this.taskMap.get(taskId)?.abort();
      this.taskMap.set(taskId, call);
    }
    if (signal?.aborted) abort();
    else signal?.addEventListener("abort", abort);
    let timedOut = false;
    const timer =
      timeout &&
      setTimeout(() => {
        timedOut = true;
        abort();
      }, timeout);
    try {
      result.response = await fetch(url, { ...result.options, signal: call.signal });
      result.data = await readBody(result.response, parse);
    } catch (error) {
      throw timedOut ? timeoutError() : error;
    } finally {
      // A later call may have taken the task id over.
      if (taskId && !streaming && this.taskMap.get(taskId) === call) this.taskMap.delete(taskId);
      if (timer) clearTimeout(timer);
      signal?.removeEventListener("abort", abort);
    }
  }
}

/** Parameters become the body of a POST that has none, else the query. */
function withParams(options: ApiRequestOptions): ApiRequestOptions {
  const { params, method = "GET", body, url = "" } = options;
  if (!params) return options;
  if (method.toUpperCase() === "POST") return { ...options, body: body ?? JSON.stringify(params) };
  const query = Object.entries(params)
    .filter(([, value]) => value !== null && value !== undefined)
    .map((pair) => pair.map((part) => encodeURIComponent(String(part))).join("="))
    .join("&");
  return query ? { ...options, url: `${url}${url.includes("?") ? "&" : "?"}${query}` } : options;
}

async function readBody(response: Response, parse: string): Promise<unknown> {
  if (parse === "json") return parseReply(await response.text());
  if (parse === "text") return response.text();
  if (parse !== "blob") return null;
  const contentType = response.headers.get("Content-Type") ?? "";
  const bytes = new Uint8Array(await response.arrayBuffer());
  return { base64: `data:${contentType};base64,${bytesToBase64(bytes)}`, contentType };
}

function parseReply(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // The engine's own message quotes the reply, which may hold somebody's words.
    throw new SyntaxError("The reply is not JSON.");
  }
}

const timeoutError = () => Object.assign(new Error("Request timeout"), { name: "TimeoutError" });

function fail(result: ApiResult<unknown>, error: unknown): ApiResult<unknown> {
  // Only the failure: the result holds the credential.
  console.warn("[TalvoranAPIService] A request failed:", error);
  result.success = false;
  result.error = error;
  if (error instanceof Error) result.message = error.message;
  else if (typeof error === "string") result.message = error;
  return result;
}
