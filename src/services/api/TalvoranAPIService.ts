import { base64 } from "@scure/base";
import * as v from "valibot";
import { fetch } from "../../foundation/native/network";
import { createAuthGuard } from "../auth/authChanges";
import { getTalvoranAPIHost } from "./apiHost";
import type {
  ApiOutcome,
  ApiReplyEnvelope,
  ApiRequestOptions,
  ApiResult,
  PaginatedResult,
  ReplyReader,
} from "./apiTypes";
import { MiddlewareManager } from "./MiddlewareManager";
import { talvoranRequestSecurityMiddleware } from "./middlewares/talvoranRequestSecurityMiddleware";
import { talvoranResponseErrorMiddleware } from "./middlewares/talvoranResponseErrorMiddleware";
import { envelopeOf } from "./replies";

/** One call that is never answered must not hold up those that wait for it. */
const TIMEOUT = 30_000;

export class TalvoranAPIService {
  /** The calls that a later one with the same task id aborts. */
  readonly taskMap = new Map<string, AbortController>();
  readonly request = new MiddlewareManager<ApiRequestOptions>();
  readonly response = new MiddlewareManager<ApiOutcome>();

  constructor() {
    this.request.use(talvoranRequestSecurityMiddleware());
    this.response.use(talvoranResponseErrorMiddleware());
  }

  /**
   * Never throws: every failure is a result with a message to show. A reply that
   * does not fit the reader is one, as a reply that is no JSON is.
   */
  async fetch<Body = unknown>(
    path: string,
    options: ApiRequestOptions = {},
    reader?: ReplyReader<Body>,
  ): Promise<ApiResult<Body>> {
    const result: ApiOutcome = {
      success: true,
      data: null,
      message: "",
      error: "",
      options,
      apiService: this,
    };
    const isSamePerson = createAuthGuard();
    try {
      result.options = withParams(await this.#prepare(path, options));
      // It would tell the server of one person under the name of another.
      if (!isSamePerson()) throw new Error("Somebody else is signed in by now.");
      await this.#send(result);
      if (reader && isGood(result)) readReply(reader, result);
    } catch (error) {
      fail(result, error);
    }
    const handled = await this.response.apply(result).catch((error) => fail(result, error));
    return handled as ApiResult<Body>;
  }

  /** For replies that hold one page of a list. */
  async fetchPaginationData<Item>(
    path: string,
    options?: ApiRequestOptions,
  ): Promise<PaginatedResult<Item>> {
    const data = envelopeOf((await this.fetch(path, options)).data) as ApiReplyEnvelope<Item[]>;
    const page = data.status === "OK" ? data : null;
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

  async #send(result: ApiOutcome): Promise<void> {
    const { url = "", parse = "json", taskId, signal, streaming } = result.options;
    const { timeout = TIMEOUT } = result.options;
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

/** What refuses says so in words of its own. */
const isGood = ({ response, data }: ApiOutcome) =>
  response?.ok && (envelopeOf(data).status || "OK") === "OK";

function readReply(reader: ReplyReader<unknown>, result: ApiOutcome): void {
  const { success, output, issues } = v.safeParse(reader, result.data);
  // What does not fit goes: its message is that of a success.
  result.data = success ? output : null;
  if (success) return;
  // Only where it does not fit: the reply may hold somebody's words.
  throw new Error(`The reply does not fit at "${v.getDotPath(issues[0])}".`);
}

async function readBody(response: Response, parse: string): Promise<unknown> {
  if (parse === "json") return parseReply(await response.text());
  if (parse === "text") return response.text();
  if (parse !== "blob") return null;
  const contentType = response.headers.get("Content-Type") ?? "";
  const bytes = new Uint8Array(await response.arrayBuffer());
  return { base64: `data:${contentType};base64,${base64.encode(bytes)}`, contentType };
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

function fail(result: ApiOutcome, error: unknown): ApiOutcome {
  // Only the failure: the result holds the credential.
  console.warn("[TalvoranAPIService] A request failed:", error);
  result.success = false;
  result.error = error;
  if (error instanceof Error) result.message = error.message;
  else if (typeof error === "string") result.message = error;
  return result;
}
