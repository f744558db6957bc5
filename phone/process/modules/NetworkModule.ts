import { randomBytes } from "node:crypto";
import { request as requestHttp } from "node:http";
import { request as requestHttps } from "node:https";
import { WebSocket } from "ws";
import readBuildValues from "../../../scripts/readBuildValues.cjs";
import type { Emit } from "../../contract";
import type { FormPart, HttpRequest, NetworkEvent, NetworkModuleSpec } from "../../network";
import type { DataFolder } from "../DataFolder";
import { FileSystemModule } from "./FileSystemModule";

const { STATIC_PROJECT_HOST: STATIC_HOST } = readBuildValues();

/**
 * Sends the HTTP requests and opens the WebSockets of one app. Responses are sent as events,
 * because waiting for them would delay later calls to this module.
 */
export class NetworkModule implements NetworkModuleSpec {
  #isOnline = true;
  readonly #connections = new Map<number, { abort(): void; socket?: WebSocket }>();
  readonly #fileSystem: FileSystemModule;

  constructor(
    private readonly data: DataFolder,
    private readonly emit: Emit,
  ) {
    this.#fileSystem = new FileSystemModule(data);
  }

  async request(id: number, { method, url, headers, body }: HttpRequest) {
    if (!this.#isOnline) return this.#emitEvent({ id, type: "failed" });
    const form = Array.isArray(body) ? await encodeForm(body, this.#fileSystem) : null;
    const sendRequest = url.startsWith("https:") ? requestHttps : requestHttp;
    const outgoingRequest = sendRequest(this.#resolveUrl(url), {
      method,
      headers: { ...Object.fromEntries(headers), ...form?.headers },
      // Use a new connection for each request, because the server may have just closed the previous
      // one.
      agent: false,
    });
    this.#connections.set(id, { abort: () => outgoingRequest.destroy() });
    const handleFailure = () => this.#endConnection({ id, type: "failed" });
    outgoingRequest.on("error", handleFailure);
    outgoingRequest.on("response", (response) => {
      const chunks: Buffer[] = [];
      response.on("data", (chunk) => chunks.push(chunk));
      response.on("error", handleFailure);
      response.on("end", () =>
        this.#endConnection({
          id,
          type: "reply",
          status: response.statusCode ?? 0,
          statusText: response.statusMessage ?? "",
          headers: pairHeaders(response.rawHeaders),
          body: new Uint8Array(Buffer.concat(chunks)),
        }),
      );
    });
    outgoingRequest.end(form?.bytes ?? body);
  }

  /**
   * Redirects requests for static files to the current address of the development server. Its port
   * may differ from the port in `STATIC_PROJECT_HOST`.
   */
  #resolveUrl(url: string): string {
    const serverUrl = this.data.get("shared", "TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST");
    const isStatic = STATIC_HOST && url.startsWith(`${STATIC_HOST}/`);
    return isStatic && serverUrl ? url.replace(STATIC_HOST, String(serverUrl)) : url;
  }

  async openSocket(id: number, url: string) {
    if (!this.#isOnline) return this.#emitEvent({ id, type: "failed" });
    const socket = new WebSocket(url, { perMessageDeflate: false });
    this.#connections.set(id, { abort: () => socket.terminate(), socket });
    socket.on("open", () => this.#emitEvent({ id, type: "open" }));
    socket.on("message", (data: Buffer, isBinary) =>
      this.#emitEvent({
        id,
        type: "message",
        data: isBinary ? new Uint8Array(data) : String(data),
      }),
    );
    socket.on("error", () => this.#endConnection({ id, type: "failed" }));
    socket.on("close", (code, reason) =>
      this.#endConnection({ id, type: "close", code, reason: String(reason) }),
    );
  }

  async send(id: number, data: string | Uint8Array) {
    this.#connections.get(id)?.socket?.send(data);
  }

  async close(id: number, code?: number, reason?: string) {
    const connection = this.#connections.get(id);
    this.#connections.delete(id);
    if (connection?.socket?.readyState === WebSocket.OPEN) connection.socket.close(code, reason);
    else connection?.abort();
  }

  async setOnline(online: boolean) {
    this.#isOnline = online;
    if (!online)
      for (const id of [...this.#connections.keys()]) this.#endConnection({ id, type: "failed" });
  }

  disconnect() {
    for (const { abort } of this.#connections.values()) abort();
    this.#connections.clear();
  }

  #emitEvent(event: NetworkEvent): void {
    this.emit("network", event);
  }

  /** Emits the final event of a request or socket. Ignores all later events. */
  #endConnection(event: NetworkEvent): void {
    const connection = this.#connections.get(event.id);
    if (!connection) return;
    this.#connections.delete(event.id);
    connection.abort();
    this.#emitEvent(event);
  }
}

function pairHeaders(rawHeaders: string[]): [string, string][] {
  const result: [string, string][] = [];
  for (let index = 0; index + 1 < rawHeaders.length; index += 2) {
    result.push([rawHeaders[index] as string, rawHeaders[index + 1] as string]);
  }
  return result;
}

/**
 * Encodes a form as multipart data. The returned content type includes the boundary, unlike the one
 * that the app has set.
 */
async function encodeForm(parts: FormPart[], fileSystem: FileSystemModule) {
  const boundary = `phone-${randomBytes(16).toString("hex")}`;
  const chunks: Uint8Array[] = [];
  for (const { name, value } of parts) {
    const lines = [
      `--${boundary}`,
      `content-disposition: form-data; name="${escapeFormName(name)}"`,
    ];
    if (typeof value !== "string") {
      lines[1] += `; filename="${encodeURIComponent(value.name.replaceAll("/", "_"))}"`;
      lines.push(`content-type: ${value.type.replace(/[\r\n]/g, "")}`);
    }
    const content =
      typeof value === "string" ? Buffer.from(value) : await fileSystem.read(value.uri);
    chunks.push(Buffer.from(`${lines.join("\r\n")}\r\n\r\n`), content, Buffer.from("\r\n"));
  }
  chunks.push(Buffer.from(`--${boundary}--\r\n`));
  return {
    headers: { "content-type": `multipart/form-data; boundary=${boundary}` },
    bytes: Buffer.concat(chunks),
  };
}

const escapeFormName = (name: string) => name.replace(/["\r\n]/g, encodeURIComponent);
