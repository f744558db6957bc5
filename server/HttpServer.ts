import type { IncomingMessage, ServerResponse } from "node:http";
import { setTimeout as wait } from "node:timers/promises";
import { CLOCK_REJECTION_CODE, CLOCK_REJECTION_FIELD } from "../src/foundation/protocol";
import { ApiError } from "./ApiError";
import { CONTROL_ROUTES } from "./controlRoutes";
import { decryptTelemetry } from "./decryptTelemetry";
import { type JsonRecord, parseRecord } from "./json";
import { createAppMetadata, findPage, handleSignInForm } from "./pages";
import { RequestContext } from "./RequestContext";
import {
  convertHexToString,
  type RequestVerification,
  type RequestVerifier,
} from "./RequestVerifier";
import type { AuthenticatedRequest, ServerServices } from "./RouteHandler";
import { isLocalRequest, isSameOrigin } from "./requestOrigin";
import { ROUTES } from "./routes";
import type { ResponseRule } from "./ServerControl";
import type { LogFunction } from "./voice/VoiceSockets";

const MAX_JSON_BYTES = 1024 ** 2;
const MAX_UPLOAD_BYTES = 24 * 1024 ** 2;

/**
 * Returns whether to reject requests for this path from other origins. Otherwise, any local website
 * could sign in to any account.
 */
const isSameOriginOnly = (path: string) =>
  path.startsWith("/_control/") || path === "/login/session";

const UNVERIFIED_REQUEST_MESSAGE = "This request could not be verified";

/** Handles all HTTP requests. WebSocket connections are handled by `VoiceSockets`. */
export class HttpServer {
  constructor(
    private readonly services: ServerServices,
    private readonly verifier: RequestVerifier,
    private readonly hasControlRoutes: boolean,
    private readonly simulatorPort: number | undefined,
    private readonly log: LogFunction,
  ) {}

  async handleRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const startedAt = performance.now();
    const context = new RequestContext(request, response, this.services.control.now);
    try {
      await this.#routeRequest(context);
    } catch (error) {
      if (error instanceof ApiError) context.sendError(error);
      else if (!request.destroyed || request.complete) {
        // Don't send the error itself, because it may contain text that the user has typed or
        // dictated.
        context.sendError(new ApiError(500, "Something went wrong on the server."));
      }
    }
    const durationMs = Math.round(performance.now() - startedAt);
    const byteCounts = `${context.receivedBytes} ${context.sentBytes}`;
    const { method, path } = context;
    if (!path.startsWith("/_control/")) {
      this.log(`${method} ${path} ${response.statusCode} ${durationMs} ms ${byteCounts}`);
    }
  }

  async #routeRequest(context: RequestContext): Promise<void> {
    const { request, method, path, query } = context;
    if (!isLocalRequest(request.headers))
      throw new ApiError(403, "This server accepts only requests from this computer.");
    context.setCorsHeaders();
    if (method === "OPTIONS") return context.sendPreflightResponse();
    if (isSameOriginOnly(path) && !isSameOrigin(request.headers))
      throw new ApiError(403, "Only the server's own pages can use this path.");

    const isUpload = /^multipart\/form-data/i.test(request.headers["content-type"] ?? "");
    const bytes = await context.readBody(isUpload ? MAX_UPLOAD_BYTES : MAX_JSON_BYTES);
    if (path.startsWith("/_control/")) return this.#handleControlRequest(context, bytes);

    const page = method === "GET" ? findPage(path, query) : null;
    if (page) return context.sendPage(page, this.simulatorPort);
    if (path === "/mobile/app/metadata.json") {
      if (await this.#applyResponseRule(context, this.services.control.consumeRule(path))) return;
      return context.sendJson(200, createAppMetadata(this.services.keys.metadata));
    }
    if (path === "/login/session" && method === "POST") {
      return context.sendSuccess({
        data: handleSignInForm(this.services.accounts, parseJsonBody(bytes)),
      });
    }
    return this.#handleApiRequest(context, bytes, isUpload);
  }

  /** Handles a signed API request from one of the apps. */
  async #handleApiRequest(
    context: RequestContext,
    bytes: Buffer | null,
    isUpload: boolean,
  ): Promise<void> {
    const { method, path, request, response } = context;
    const verification = this.verifier.verifyRequest(path, request.headers);
    const rule = this.services.control.consumeRule(path);
    let content: Pick<AuthenticatedRequest, "body" | "form"> = { body: {}, form: new FormData() };
    try {
      if (await this.#applyResponseRule(context, rule)) return;
      const accountId = requireVerifiedAccount(verification);
      const handleRoute = ROUTES[`${method} ${path}`];
      if (!handleRoute) throw new ApiError(404, "This path does not exist.");
      if (isUpload) content = { ...content, form: await parseFormBody(bytes, request) };
      else if (method === "POST") content = { ...content, body: parseJsonBody(bytes) };
      const result = await handleRoute(this.services, { accountId, ...content, rule });
      if (rule?.dropResponse) return void request.socket.destroy();
      context.sendSuccess(result);
    } catch (error) {
      if (error instanceof ApiError) context.sendError(error);
      else throw error;
    } finally {
      this.services.control.addLogEntry({
        path,
        status: response.statusCode,
        user_id: verification.accountId,
        signature: verification.signature,
        payload: verification.payload,
        body: await this.#formatBodyForLog(content),
      });
    }
  }

  /**
   * Applies a `ResponseRule` to a request. Returns true if the request needs no further handling,
   * because the rule has sent the response or the connection is closed.
   */
  async #applyResponseRule(context: RequestContext, rule: ResponseRule | null): Promise<boolean> {
    if (rule?.delay) await wait(rule.delay);
    const { socket } = context.request;
    // Don't handle the request if the client has closed the connection during the delay.
    if (rule?.drop || socket.destroyed) socket.destroy();
    else if (rule?.status) context.sendRuleResponse(rule.status, rule.body, rule.type);
    else return false;
    return true;
  }

  /**
   * Returns the request body for the log that tests read. Decrypts telemetry, and replaces each
   * file with its name, type and size.
   */
  async #formatBodyForLog({
    body,
    form,
  }: Pick<AuthenticatedRequest, "body" | "form">): Promise<JsonRecord> {
    if (body.info) {
      const { accounts, keys } = this.services;
      return { info: decryptTelemetry(body.info, await accounts.privateKey, keys.default) };
    }
    const fields = [...form].map(([name, value]) => [
      name,
      typeof value === "string" ? value : { name: value.name, type: value.type, size: value.size },
    ]);
    return { ...body, ...Object.fromEntries(fields) };
  }

  async #handleControlRequest(context: RequestContext, bytes: Buffer | null): Promise<void> {
    const { method, path, query, request } = context;
    const handleRoute = CONTROL_ROUTES[`${method} ${path}`];
    if (!this.hasControlRoutes || !handleRoute)
      throw new ApiError(404, "This path does not exist.");
    // Browsers send a preflight request before a page of another origin can post JSON.
    if (method === "POST" && !/^application\/json/.test(request.headers["content-type"] ?? "")) {
      throw new ApiError(400, "The content type must be application/json.");
    }
    const body = method === "POST" ? parseJsonBody(bytes) : {};
    context.sendJson(200, handleRoute(this.services, body, query) ?? {});
  }
}

/** Returns the account ID if the request is valid. Otherwise, throws the error to respond with. */
function requireVerifiedAccount({
  accountId,
  payload,
  hasClockSkew,
  signature,
}: RequestVerification): string {
  if (!accountId) throw new ApiError(401, "Sign in to continue");
  if (!payload) throw new ApiError(403, UNVERIFIED_REQUEST_MESSAGE);
  if (hasClockSkew) {
    const code = Number(convertHexToString(CLOCK_REJECTION_CODE));
    throw new ApiError(418, "The clock of this device is wrong.", {
      [convertHexToString(CLOCK_REJECTION_FIELD)]: code,
    });
  }
  if (signature !== "valid") throw new ApiError(403, UNVERIFIED_REQUEST_MESSAGE);
  return accountId;
}

function parseJsonBody(bytes: Buffer | null): JsonRecord {
  if (!bytes) throw new ApiError(413, "This request is too large.");
  const body = parseRecord(bytes.toString());
  if (!body) throw new ApiError(400, "The request body must be a JSON object.");
  return body;
}

async function parseFormBody(bytes: Buffer | null, request: IncomingMessage): Promise<FormData> {
  if (!bytes) throw new ApiError(413, "This file is too large.");
  const headers = { "Content-Type": request.headers["content-type"] ?? "" };
  const form = new Response(new Uint8Array(bytes), { headers }).formData().catch(() => {
    throw new ApiError(400, "The form data could not be read.");
  });
  // The cast is necessary because this project also loads React Native's type of `FormData`, which
  // lacks some members.
  return form as Promise<unknown> as Promise<FormData>;
}
