import { once } from "node:events";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { WebSocketServer } from "ws";
import { TestPhone } from "../testing/TestPhone";

const loadNetwork = () => import("../../src/foundation/native/network");

interface ReceivedRequest {
  method?: string;
  headers: IncomingHttpHeaders;
  body: string;
}

/**
 * Starts a server that responds with status 418, or with 204 for "/empty" and 999 for "/unknown".
 * It never responds to "/late".
 */
async function startTestServer() {
  const receivedRequests: ReceivedRequest[] = [];
  const httpServer = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const { method, headers } = request;
    receivedRequests.push({ method, headers, body: Buffer.concat(chunks).toString() });
    if (request.url === "/late") return;
    const status = { "/empty": 204, "/unknown": 999 }[request.url ?? ""] ?? 418;
    response.writeHead(status, {
      date: "Sat, 09 Aug 2025 00:40:00 GMT",
    });
    response.end(request.url === "/empty" ? undefined : '{"tea": "ü"}');
  });
  const socketServer = new WebSocketServer({ server: httpServer });
  httpServer.listen(0, "127.0.0.1");
  await once(httpServer, "listening");
  onTestFinished(() => {
    for (const socket of socketServer.clients) socket.terminate();
    httpServer.closeAllConnections();
    httpServer.close();
  });
  const host = `127.0.0.1:${(httpServer.address() as AddressInfo).port}`;
  return { url: `http://${host}`, socketUrl: `ws://${host}`, receivedRequests, socketServer };
}

it("fetch sends the given headers, and returns the headers and body of the response", async () => {
  const { url, receivedRequests } = await startTestServer();
  const { fetch } = await new TestPhone().loadInApp("main", loadNetwork);
  const response = await fetch(url, {
    method: "post",
    headers: { "Content-Type": "application/json", "X-Own": "1" },
    body: '"ü"',
  });
  expect(receivedRequests[0]).toMatchObject({
    method: "POST",
    headers: { "content-type": "application/json", "x-own": "1" },
    body: '"ü"',
  });
  expect([response.ok, response.status, response.headers.get("Date")]).toEqual([
    false,
    418,
    "Sat, 09 Aug 2025 00:40:00 GMT",
  ]);
  expect(await response.json()).toEqual({ tea: "ü" });
  expect(await (await fetch(`${url}/empty`)).text()).toBe("");
  await expect(fetch(`${url}/unknown`)).rejects.toThrow("status");
});

it("fetch sends a form with its files, and adds the boundary to the content type", async () => {
  const { url, receivedRequests } = await startTestServer();
  const phone = new TestPhone();
  const { fetch, FormData, files } = await phone.loadInApp("keyboard", async () => ({
    ...(await loadNetwork()),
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
  const [request] = receivedRequests;
  // React Native's type of `FormData` has no methods to read the form, so use `unknown` here.
  const formData: unknown = await new Response(request?.body, {
    headers: { "Content-Type": request?.headers["content-type"] ?? "" },
  }).formData();
  const parts = new Map(formData as Iterable<[string, string | File]>);
  expect([...parts.keys()]).toEqual(["mode", "audio"]);
  const file = parts.get("audio") as File;
  expect([file.name, file.type, await file.text()]).toEqual(["a.ogg", "audio/ogg", "sound"]);
});

it("fetch rejects with AbortError when aborted, and with TypeError when offline or without a server", async () => {
  const { url, receivedRequests } = await startTestServer();
  const phone = new TestPhone();
  const main = await phone.loadInApp("main", loadNetwork);
  const otherPhone = await new TestPhone().loadInApp("main", loadNetwork);
  const networkError = { name: "TypeError", message: "Network request failed" };

  const abortController = new AbortController();
  const abortedRequest = main.fetch(`${url}/late`, { signal: abortController.signal });
  await expect.poll(() => receivedRequests.length).toBe(1);
  abortController.abort();
  await expect(abortedRequest).rejects.toMatchObject({ name: "AbortError" });
  await expect(main.fetch(url, { signal: abortController.signal })).rejects.toMatchObject({
    name: "AbortError",
  });

  await expect(main.fetch("http://127.0.0.1:1")).rejects.toMatchObject(networkError);

  const pendingRequest = main.fetch(`${url}/late`);
  await expect.poll(() => receivedRequests.length).toBe(2);
  phone.settings.update({ online: false });
  await expect(pendingRequest).rejects.toMatchObject(networkError);
  await expect(main.fetch(url)).rejects.toMatchObject(networkError);
  expect((await otherPhone.fetch(url)).status).toBe(418);
  expect(receivedRequests.length).toBe(3);

  phone.settings.update({ online: true });
  expect((await main.fetch(url)).status).toBe(418);
});

it("WebSocket sends and receives text and binary data, and reports the close code and reason", async () => {
  const { socketUrl, socketServer } = await startTestServer();
  const phone = new TestPhone();
  const { WebSocket } = await phone.loadInApp("keyboard", loadNetwork);

  async function openSocket() {
    const socket = new WebSocket(socketUrl);
    const closed = new Promise((resolve) => {
      socket.onclose = ({ code, reason }) => resolve([code, reason]);
    });
    const [peer] = await once(socketServer, "connection");
    return { socket, closed, peer };
  }

  const connection = await openSocket();
  const messages: unknown[] = [];
  connection.socket.onmessage = ({ data }) => messages.push(data);
  connection.peer.on("message", (data: Buffer, isBinary: boolean) =>
    connection.peer.send(data, { binary: isBinary }),
  );
  connection.socket.onopen = () => {
    connection.socket.send("hello");
    connection.socket.send(new Uint8Array([1, 255]));
  };
  await expect.poll(() => messages).toEqual(["hello", new Uint8Array([1, 255])]);
  // Simulate a server that doesn't respond to the close request.
  connection.peer.pause();
  connection.socket.close(3001, "Client initiated disconnect");
  expect(await connection.closed).toEqual([3001, "Client initiated disconnect"]);

  // Close a socket before it is open.
  const unopenedSocket = new WebSocket(socketUrl);
  unopenedSocket.close();
  const [peer] = await once(socketServer, "connection");
  await once(peer, "close");

  const rejectedConnection = await openSocket();
  rejectedConnection.peer.close(4018, "clock");
  expect(await rejectedConnection.closed).toEqual([4018, "clock"]);

  const interruptedConnection = await openSocket();
  phone.settings.update({ online: false });
  expect(await interruptedConnection.closed).toEqual([1006, ""]);
  const offlineSocket = new WebSocket(socketUrl);
  await new Promise((resolve) => {
    offlineSocket.onclose = resolve;
  });
  expect(offlineSocket.readyState).toBe(3);
});
