import { randomBytes } from "node:crypto";
import { request as requestPlain } from "node:http";
import { request as requestSecure } from "node:https";
import { WebSocket } from "ws";
import buildValues from "../../../scripts/build-values.cjs";
import type { Emit } from "../../contract";
import type { FormPart, HttpRequest, NetworkEvent, NetworkModuleSpec } from "../../network";
import type { DataFolder } from "../DataFolder";
import { FileSystemModule } from "./FileSystemModule";

const { STATIC_PROJECT_HOST: STATIC_HOST } = buildValues();

/**
 * One app's requests and sockets. No call waits for an answer here, since the
 * next one would wait with it: answers come as events.
 */
export class NetworkModule implements NetworkModuleSpec {
  #online = true;
  readonly #open = new Map<number, { cut(): void; socket?: WebSocket }>();
  readonly #files: FileSystemModule;

  constructor(
    private readonly data: DataFolder,
    private readonly emit: Emit,
  ) {
    this.#files = new FileSystemModule(data);
  }

  async request(id: number, { method, url, headers, body }: HttpRequest) {
    if (!this.#online) return this.#tell({ id, type: "failed" });
    const form = Array.isArray(body) ? await encodeForm(body, this.#files) : null;
    const send = url.startsWith("https:") ? requestSecure : requestPlain;
    const outgoing = send(this.#find(url), {
      method,
      headers: { ...Object.fromEntries(headers), ...form?.headers },
      // A connection of its own: one that is used again may just have been closed by the server.
      agent: false,
    });
    this.#open.set(id, { cut: () => outgoing.destroy() });
    const failed = () => this.#end({ id, type: "failed" });
    outgoing.on("error", failed);
    outgoing.on("response", (reply) => {
      const chunks: Buffer[] = [];
      reply.on("data", (chunk) => chunks.push(chunk));
      reply.on("error", failed);
      reply.on("end", () =>
        this.#end({
          id,
          type: "reply",
          status: reply.statusCode ?? 0,
          statusText: reply.statusMessage ?? "",
          headers: pairs(reply.rawHeaders),
          body: new Uint8Array(Buffer.concat(chunks)),
        }),
      );
    });
    outgoing.end(form?.bytes ?? body);
  }

  /** The makers' static documents lie on the phone's own server, whatever port that has found free. */
  #find(url: string): string {
    const server = this.data.get("shared", "TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST");
    const isStatic = STATIC_HOST && url.startsWith(`${STATIC_HOST}/`);
    return isStatic && server ? url.replace(STATIC_HOST, String(server)) : url;
  }

  async openSocket(id: number, url: string) {
    if (!this.#online) return this.#tell({ id, type: "failed" });
    const socket = new WebSocket(url, { perMessageDeflate: false });
    this.#open.set(id, { cut: () => socket.terminate(), socket });
    socket.on("open", () => this.#tell({ id, type: "open" }));
    socket.on("message", (data: Buffer, isBinary) =>
      this.#tell({ id, type: "message", data: isBinary ? new Uint8Array(data) : String(data) }),
    );
    socket.on("error", () => this.#end({ id, type: "failed" }));
    socket.on("close", (code, reason) =>
      this.#end({ id, type: "close", code, reason: String(reason) }),
    );
  }

  async send(id: number, data: string | Uint8Array) {
    this.#open.get(id)?.socket?.send(data);
  }

  async close(id: number, code?: number, reason?: string) {
    const running = this.#open.get(id);
    this.#open.delete(id);
    if (running?.socket?.readyState === WebSocket.OPEN) running.socket.close(code, reason);
    else running?.cut();
  }

  async setOnline(online: boolean) {
    this.#online = online;
    if (!online) for (const id of [...this.#open.keys()]) this.#end({ id, type: "failed" });
  }

  disconnect() {
    for (const { cut } of this.#open.values()) cut();
    this.#open.clear();
  }

  #tell(event: NetworkEvent): void {
    this.emit("network", event);
  }

  /** The last word about an id: what its connection may still say is dropped. */
  #end(event: NetworkEvent): void {
    const running = this.#open.get(event.id);
    if (!running) return;
    this.#open.delete(event.id);
    running.cut();
    this.#tell(event);
  }
}

function pairs(raw: string[]): [string, string][] {
  const result: [string, string][] = [];
  for (let at = 0; at + 1 < raw.length; at += 2) {
    result.push([raw[at] as string, raw[at + 1] as string]);
  }
  return result;
}

/** Every form goes out with its boundary, whatever content type the app has named. */
async function encodeForm(parts: FormPart[], files: FileSystemModule) {
  const boundary = `phone-${randomBytes(16).toString("hex")}`;
  const chunks: Uint8Array[] = [];
  for (const { name, value } of parts) {
    const lines = [`--${boundary}`, `content-disposition: form-data; name="${quotable(name)}"`];
    if (typeof value !== "string") {
      lines[1] += `; filename="${encodeURIComponent(value.name.replaceAll("/", "_"))}"`;
      lines.push(`content-type: ${value.type.replace(/[\r\n]/g, "")}`);
    }
    const content = typeof value === "string" ? Buffer.from(value) : await files.read(value.uri);
    chunks.push(Buffer.from(`${lines.join("\r\n")}\r\n\r\n`), content, Buffer.from("\r\n"));
  }
  chunks.push(Buffer.from(`--${boundary}--\r\n`));
  return {
    headers: { "content-type": `multipart/form-data; boundary=${boundary}` },
    bytes: Buffer.concat(chunks),
  };
}

const quotable = (name: string) => name.replace(/["\r\n]/g, encodeURIComponent);
