import type { IncomingMessage, ServerResponse } from "node:http";
import { setTimeout as wait } from "node:timers/promises";
import { CLOCK_REJECTION_CODE, CLOCK_REJECTION_FIELD } from "../src/foundation/protocol";
import { ApiError } from "./ApiError";
import type { Rule } from "./Control";
import type { Backend, Call } from "./calls";
import { CONTROL_PATHS } from "./controlPaths";
import { isAllowed, isOwnPage } from "./isLoopback";
import { type JsonRecord, parseRecord } from "./json";
import { openTelemetry } from "./openTelemetry";
import { openSession, pageAt, staticDocument } from "./pages";
import { RequestContext } from "./RequestContext";
import { PATHS } from "./routes";
import { type Proof, textOf, type Verifier } from "./Verifier";
import type { Say } from "./voice/VoiceSockets";

const JSON_LIMIT = 1024 ** 2;
const UPLOAD_LIMIT = 24 * 1024 ** 2;

/** Whoever may ask here can sign in as anybody. */
const isForOwnPages = (path: string) => path.startsWith("/_control/") || path === "/login/session";

const UNVERIFIED = "This request could not be verified";

/** Answers every request that is not a socket's. */
export class HttpServer {
  constructor(
    private readonly backend: Backend,
    private readonly verifier: Verifier,
    private readonly hasControl: boolean,
    private readonly simulatorPort: number | undefined,
    private readonly say: Say,
  ) {}

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const started = performance.now();
    const exchange = new RequestContext(request, response, this.backend.control.now);
    try {
      await this.#route(exchange);
    } catch (error) {
      if (error instanceof ApiError) exchange.refuse(error);
      else if (!request.destroyed || request.complete) {
        // The error itself may hold what somebody has written.
        exchange.refuse(new ApiError(500, "Something went wrong on the server."));
      }
    }
    const took = Math.round(performance.now() - started);
    const sizes = `${exchange.received} ${exchange.sent}`;
    const { method, path } = exchange;
    if (!path.startsWith("/_control/")) {
      this.say(`${method} ${path} ${response.statusCode} ${took} ms ${sizes}`);
    }
  }

  async #route(exchange: RequestContext): Promise<void> {
    const { request, method, path, query } = exchange;
    if (!isAllowed(request.headers))
      throw new ApiError(403, "This server answers this computer only.");
    exchange.allowOrigin();
    if (method === "OPTIONS") return exchange.preflight();
    if (isForOwnPages(path) && !isOwnPage(request.headers))
      throw new ApiError(403, "This address answers the server's own pages only.");

    const isUpload = /^multipart\/form-data/i.test(request.headers["content-type"] ?? "");
    const bytes = await exchange.read(isUpload ? UPLOAD_LIMIT : JSON_LIMIT);
    if (path.startsWith("/_control/")) return this.#steer(exchange, bytes);

    const page = method === "GET" ? pageAt(path, query) : null;
    if (page) return exchange.show(page, this.simulatorPort);
    if (path === "/mobile/app/metadata.json") {
      if (await this.#intervene(exchange, this.backend.control.take(path))) return;
      return exchange.send(200, staticDocument(this.backend.keys.metadata));
    }
    if (path === "/login/session" && method === "POST") {
      return exchange.succeed({ data: openSession(this.backend.accounts, readJson(bytes)) });
    }
    return this.#call(exchange, bytes, isUpload);
  }

  /** A signed request of an app. */
  async #call(exchange: RequestContext, bytes: Buffer | null, isUpload: boolean): Promise<void> {
    const { method, path, request, response } = exchange;
    const proof = this.verifier.request(path, request.headers);
    const rule = this.backend.control.take(path);
    let content: Pick<Call, "body" | "form"> = { body: {}, form: new FormData() };
    try {
      if (await this.#intervene(exchange, rule)) return;
      const account = judge(proof);
      const carryOut = PATHS[`${method} ${path}`];
      if (!carryOut) throw new ApiError(404, "This address does not exist.");
      if (isUpload) content = { ...content, form: await readForm(bytes, request) };
      else if (method === "POST") content = { ...content, body: readJson(bytes) };
      const reply = await carryOut(this.backend, { account, ...content, rule });
      if (rule?.dropResponse) return void request.socket.destroy();
      exchange.succeed(reply);
    } catch (error) {
      if (error instanceof ApiError) exchange.refuse(error);
      else throw error;
    } finally {
      this.backend.control.record({
        path,
        status: response.statusCode,
        user_id: proof.account,
        signature: proof.signature,
        payload: proof.payload,
        body: await this.#legible(content),
      });
    }
  }

  /** True when the rule leaves nothing to carry out. */
  async #intervene(exchange: RequestContext, rule: Rule | null): Promise<boolean> {
    if (rule?.delay) await wait(rule.delay);
    const { socket } = exchange.request;
    // What is called off on its way never arrives.
    if (rule?.drop || socket.destroyed) socket.destroy();
    else if (rule?.status) exchange.replace(rule.status, rule.body, rule.type);
    else return false;
    return true;
  }

  /** The body as the log for tests shows it. */
  async #legible({ body, form }: Pick<Call, "body" | "form">): Promise<JsonRecord> {
    if (body.info) {
      const { accounts, keys } = this.backend;
      return { info: openTelemetry(body.info, await accounts.privateKey, keys.default) };
    }
    const fields = [...form].map(([name, value]) => [
      name,
      typeof value === "string" ? value : { name: value.name, type: value.type, size: value.size },
    ]);
    return { ...body, ...Object.fromEntries(fields) };
  }

  async #steer(exchange: RequestContext, bytes: Buffer | null): Promise<void> {
    const { method, path, query, request } = exchange;
    const steer = CONTROL_PATHS[`${method} ${path}`];
    if (!this.hasControl || !steer) throw new ApiError(404, "This address does not exist.");
    // No page can send this type to another origin without asking first.
    if (method === "POST" && !/^application\/json/.test(request.headers["content-type"] ?? "")) {
      throw new ApiError(400, "The body has to be application/json.");
    }
    const body = method === "POST" ? readJson(bytes) : {};
    exchange.send(200, steer(this.backend, body, query) ?? {});
  }
}

/** The account of a request that may be carried out. */
function judge({ account, payload, clockIsOff, signature }: Proof): string {
  if (!account) throw new ApiError(401, "Sign in to continue");
  if (!payload) throw new ApiError(403, UNVERIFIED);
  if (clockIsOff) {
    const code = Number(textOf(CLOCK_REJECTION_CODE));
    throw new ApiError(418, "The clock of this phone is off.", {
      [textOf(CLOCK_REJECTION_FIELD)]: code,
    });
  }
  if (signature !== "valid") throw new ApiError(403, UNVERIFIED);
  return account;
}

function readJson(bytes: Buffer | null): JsonRecord {
  if (!bytes) throw new ApiError(413, "This request is too large.");
  const body = parseRecord(bytes.toString());
  if (!body) throw new ApiError(400, "This request could not be read.");
  return body;
}

async function readForm(bytes: Buffer | null, request: IncomingMessage): Promise<FormData> {
  if (!bytes) throw new ApiError(413, "This file is too large.");
  const headers = { "Content-Type": request.headers["content-type"] ?? "" };
  const form = new Response(new Uint8Array(bytes), { headers }).formData().catch(() => {
    throw new ApiError(400, "This request could not be read.");
  });
  // React Native's types, which tests bring along, know less of a form.
  return form as Promise<unknown> as Promise<FormData>;
}
