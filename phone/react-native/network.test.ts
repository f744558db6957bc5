import { once } from "node:events";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { WebSocketServer } from "ws";
import { TestPhone } from "../testing/phone";

const load = () => import("../../src/foundation/native/network");

interface Seen {
  method?: string;
  headers: IncomingHttpHeaders;
  body: string;
}

/** Answers "/late" never, and everything else with a refusal that carries a date. */
async function startServer() {
  const seen: Seen[] = [];
  const http = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const { method, headers } = request;
    seen.push({ method, headers, body: Buffer.concat(chunks).toString() });
    if (request.url === "/late") return;
    const status = { "/empty": 204, "/unknown": 999 }[request.url ?? ""] ?? 418;
    response.writeHead(status, {
      date: "Sat, 09 Aug 2025 00:40:00 GMT",
    });
    response.end(request.url === "/empty" ? undefined : '{"tea": "ü"}');
  });
  const sockets = new WebSocketServer({ server: http });
  http.listen(0, "127.0.0.1");
  await once(http, "listening");
  onTestFinished(() => {
    for (const socket of sockets.clients) socket.terminate();
    http.closeAllConnections();
    http.close();
  });
  const host = `127.0.0.1:${(http.address() as AddressInfo).port}`;
  return { url: `http://${host}`, socketUrl: `ws://${host}`, seen, sockets };
}

it("sends headers as given and reads every header and body of the reply", async () => {
  const { url, seen } = await startServer();
  const { fetch } = await new TestPhone().run("main", load);
  const reply = await fetch(url, {
    method: "post",
    headers: { "Content-Type": "application/json", "X-Own": "1" },
    body: '"ü"',
  });
  expect(seen[0]).toMatchObject({
    method: "POST",
    headers: { "content-type": "application/json", "x-own": "1" },
    body: '"ü"',
  });
  expect([reply.ok, reply.status, reply.headers.get("Date")]).toEqual([
    false,
    418,
    "Sat, 09 Aug 2025 00:40:00 GMT",
  ]);
  expect(await reply.json()).toEqual({ tea: "ü" });
  expect(await (await fetch(`${url}/empty`)).text()).toBe("");
  await expect(fetch(`${url}/unknown`)).rejects.toThrow("status");
});

it("sends a form with its files and its own boundary", async () => {
  const { url, seen } = await startServer();
  const phone = new TestPhone();
  const { fetch, FormData, files } = await phone.run("keyboard", async () => ({
    ...(await load()),
    files: (await import("../../src/foundation/native/FileSystemModule")).FileSystemModule,
  }));
  const path = join(files.getConstants().documents, "a b.ogg");
  await files.write(path, "sound");
  const form = new FormData();
  form.append("mode", "voice");
  form.append("audio", { uri: `file://${encodeURI(path)}`, name: "a.ogg", type: "audio/ogg" });
  await fetch(url, {
    method: "POST",
    headers: { "Content-Type": "multipart/form-data" },
    body: form,
  });
  const [request] = seen;
  // React Native's types of a form, which rule here, have no way to read one.
  const received: unknown = await new Response(request?.body, {
    headers: { "Content-Type": request?.headers["content-type"] ?? "" },
  }).formData();
  const parts = new Map(received as Iterable<[string, string | File]>);
  expect([...parts.keys()]).toEqual(["mode", "audio"]);
  const file = parts.get("audio") as File;
  expect([file.name, file.type, await file.text()]).toEqual(["a.ogg", "audio/ogg", "sound"]);
});

it("tells an abort, an unreachable server and a phone without network apart", async () => {
  const { url, seen } = await startServer();
  const phone = new TestPhone();
  const main = await phone.run("main", load);
  const elsewhere = await new TestPhone().run("main", load);
  const unreachable = { name: "TypeError", message: "Network request failed" };

  const caller = new AbortController();
  const aborted = main.fetch(`${url}/late`, { signal: caller.signal });
  await expect.poll(() => seen.length).toBe(1);
  caller.abort();
  await expect(aborted).rejects.toMatchObject({ name: "AbortError" });
  await expect(main.fetch(url, { signal: caller.signal })).rejects.toMatchObject({
    name: "AbortError",
  });

  await expect(main.fetch("http://127.0.0.1:1")).rejects.toMatchObject(unreachable);

  const pending = main.fetch(`${url}/late`);
  await expect.poll(() => seen.length).toBe(2);
  phone.settings.change({ online: false });
  await expect(pending).rejects.toMatchObject(unreachable);
  await expect(main.fetch(url)).rejects.toMatchObject(unreachable);
  expect((await elsewhere.fetch(url)).status).toBe(418);
  expect(seen.length).toBe(3);

  phone.settings.change({ online: true });
  expect((await main.fetch(url)).status).toBe(418);
});

it("carries text and bytes over a socket, and tells who closed it", async () => {
  const { socketUrl, sockets } = await startServer();
  const phone = new TestPhone();
  const { WebSocket } = await phone.run("keyboard", load);

  async function open() {
    const socket = new WebSocket(socketUrl);
    const closed = new Promise((resolve) => {
      socket.onclose = ({ code, reason }) => resolve([code, reason]);
    });
    const [peer] = await once(sockets, "connection");
    return { socket, closed, peer };
  }

  const own = await open();
  const messages: unknown[] = [];
  own.socket.onmessage = ({ data }) => messages.push(data);
  own.peer.on("message", (data: Buffer, isBinary: boolean) =>
    own.peer.send(data, { binary: isBinary }),
  );
  own.socket.onopen = () => {
    own.socket.send("hello");
    own.socket.send(new Uint8Array([1, 255]));
  };
  await expect.poll(() => messages).toEqual(["hello", new Uint8Array([1, 255])]);
  // A peer that never answers the close.
  own.peer.pause();
  own.socket.close(3001, "Client initiated disconnect");
  expect(await own.closed).toEqual([3001, "Client initiated disconnect"]);

  // Before it is open, too.
  const early = new WebSocket(socketUrl);
  early.close();
  const [peer] = await once(sockets, "connection");
  await once(peer, "close");

  const refused = await open();
  refused.peer.close(4018, "clock");
  expect(await refused.closed).toEqual([4018, "clock"]);

  const cut = await open();
  phone.settings.change({ online: false });
  expect(await cut.closed).toEqual([1006, ""]);
  const none = new WebSocket(socketUrl);
  await new Promise((resolve) => {
    none.onclose = resolve;
  });
  expect(none.readyState).toBe(3);
});
