import { request } from "node:http";
import { connect } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { aesJsonEncrypt } from "./crypto";
import { type ServerOptions, startTalvoranServer } from "./startTalvoranServer";
import { TestClient } from "./testing/TestClient";

async function setUpServer(options: ServerOptions = {}) {
  const server = await startTalvoranServer(options);
  onTestFinished(() => server.close());
  return { server, client: new TestClient(server) };
}

it("rejects requests with an invalid token, signature, timestamp, path or body", async () => {
  const { server, client } = await setUpServer();
  const path = "/user/usage_stats";
  const getStatus = async (faults: object, requestPath = path, body: unknown = {}) => {
    const response = await client.post(requestPath, body, faults);
    expect(response.body).toMatchObject({ status: response.status === 200 ? "OK" : "ERROR" });
    return response.status;
  };
  expect(await getStatus({})).toBe(200);
  expect(await getStatus({ token: "unknown" })).toBe(401);
  expect(await getStatus({ payload: "unreadable" })).toBe(403);
  expect(await getStatus({ payload: aesJsonEncrypt({}, "dev-request-aes-key") })).toBe(403);
  expect(await getStatus({ signature: "0".repeat(40) })).toBe(403);
  expect(await getStatus({ clockOffsetMs: -61_000 })).toBe(418);
  expect(await getStatus({ clockOffsetMs: 59_000 })).toBe(200);
  expect(await getStatus({}, "/user/nothing")).toBe(404);
  expect(await getStatus({}, "/constructor")).toBe(404);
  expect(await getStatus({}, path, "{")).toBe(400);
  expect(await getStatus({}, path, [])).toBe(400);
  expect(await getStatus({}, path, { text: "x".repeat(1024 ** 2) })).toBe(413);
  server.accounts.signOut(client.account.user_id);
  expect(await getStatus({})).toBe(401);
});

it("if a request's timestamp is wrong, the error response's Date header contains the server's time", async () => {
  const { server, client } = await setUpServer({ clock: () => Date.UTC(2030, 0, 1) });
  server.control.clockOffsetMs = 5000;
  const { headers, body } = await client.post("/user/usage_stats", {}, { clockOffsetMs: 90_000 });
  expect(body.data).toEqual({ error_code: 418004018 });
  expect(headers.get("Date")).toBe("Tue, 01 Jan 2030 00:00:05 GMT");
});

it("accepts cross-origin requests only from web pages on localhost", async () => {
  const { server } = await setUpServer();
  const sendRequest = async (method: string, headers: Record<string, string>) => {
    const response = await fetch(server.url, { method, headers });
    return [response.status, response.headers.get("Access-Control-Allow-Origin")];
  };
  const page = "http://localhost:4500";
  expect(await sendRequest("GET", { Origin: page })).toEqual([200, page]);
  expect(await sendRequest("OPTIONS", { Origin: page })).toEqual([204, page]);
  expect(await sendRequest("GET", { Origin: "http://evil.example" })).toEqual([403, null]);
  expect(await sendRequest("GET", { Origin: "http://localhost.evil.example" })).toEqual([
    403,
    null,
  ]);
  // Simulate DNS rebinding: an attacker's host name that resolves to this computer.
  const reboundStatus = await new Promise((resolve) => {
    const headers = { Host: "evil.example" };
    request(server.url, { headers }, (response) => resolve(response.statusCode)).end();
  });
  expect(reboundStatus).toBe(403);
});

it("rejects sign-ins and control requests from web pages on other localhost ports", async () => {
  const { server } = await setUpServer({ hasControlRoutes: true });
  const body = JSON.stringify({ email: "a@b.c", client_scheme: "talvoran://login" });
  const sendRequest = async (path: string, origin: string) => {
    const headers = { "Content-Type": "application/json", Origin: origin };
    return (await fetch(server.url + path, { method: "POST", headers, body })).status;
  };
  for (const path of ["/login/session", "/_control/account", "/_control/reset"]) {
    expect(await sendRequest(path, "http://localhost:3000")).toBe(403);
    expect(await sendRequest(path, server.url)).toBe(200);
  }
});

it("the server still responds after a thousand malformed requests", async () => {
  const { server, client } = await setUpServer();
  const { port } = new URL(server.url);
  const malformedRequests = [
    "NONSENSE\r\n\r\n",
    "GET http://[ HTTP/1.1\r\nHost: localhost\r\n\r\n",
    "GET /%zz HTTP/1.1\r\nHost: localhost\r\n\r\n",
    'POST /login/session HTTP/1.1\r\nHost: localhost\r\nContent-Length: 3\r\n\r\n{"a',
    "POST /login/session HTTP/1.1\r\nHost: localhost\r\nContent-Length: 900\r\n\r\n{",
    "POST /ai/voice_flow HTTP/1.1\r\nHost: localhost\r\nContent-Type: multipart/form-data\r\nContent-Length: 1\r\n\r\nx",
    "GET /ws/rt_voice_flow?t=x HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n",
    "GET /ws/nothing HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n",
    `GET / HTTP/1.1\r\nHost: localhost\r\nX: ${"x".repeat(20_000)}\r\n\r\n`,
  ];
  for (let round = 0; round < 125; round++) {
    const connections = malformedRequests.map(
      (text) =>
        new Promise((resolve) => {
          const socket = connect(Number(port), "127.0.0.1");
          socket.on("error", resolve).on("close", resolve).resume();
          // In every second round, wait for the responses. In the others, reset the connections at
          // once.
          if (round % 2) socket.end(text);
          else socket.write(text, () => socket.resetAndDestroy());
        }),
    );
    await Promise.all(connections);
  }
  expect((await client.get("/user/get_user_info")).status).toBe(200);
});

it("doesn't log dictated or typed text, tokens or e-mail addresses", async () => {
  const lines: string[] = [];
  const { server, client } = await setUpServer({ log: (line) => lines.push(line) });
  await client.post("/user/dictionary/add?term=secret", { term: "secret" });
  const socket = await client.openSocket();
  server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text: "secret" });
  socket.sendDictation("a1", []);
  socket.send({ type: "start_audio", audio_id: "secret\nsecret" });
  await socket.waitForMessage("debug_info");
  const log = lines.join("\n");
  expect(log).toContain("POST /user/dictionary/add 200");
  expect(log).toContain("recording a1");
  const { refresh_token, access_token, email } = client.account;
  for (const secret of ["secret", refresh_token, access_token, email]) {
    expect(log).not.toContain(secret);
  }
});

it("signing in returns credentials only in a talvoran:// link, never in a link to a website", async () => {
  const { server } = await setUpServer();
  const submitSignIn = async (body: object) => {
    const response = await fetch(`${server.url}/login/session`, {
      method: "POST",
      body: JSON.stringify({ provider: "email", client_scheme: "talvoran://login", ...body }),
    });
    return { status: response.status, body: await response.json() };
  };
  expect((await submitSignIn({ email: "" })).status).toBe(400);
  expect(
    (await submitSignIn({ email: "a@b.c", client_scheme: "https://evil.example" })).status,
  ).toBe(400);
  const { data } = (await submitSignIn({ email: " New+One@Example.com" })).body;
  const link = new URL(data.link);
  expect(link.protocol + link.host).toBe("talvoran:login");
  expect(data.link).toContain("email=new%2Bone%40example.com");
  const accountId = server.accounts.findIdByToken(link.searchParams.get("refresh_token") ?? "");
  expect(accountId).toBe(link.searchParams.get("user_id"));
});

it("returns status 404 for control routes unless they are enabled", async () => {
  const withoutControl = await setUpServer();
  const withControl = await setUpServer({ hasControlRoutes: true });
  const postControl = (url: string, path: string, body: object) =>
    fetch(`${url}/_control/${path}`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
    });
  expect((await postControl(withoutControl.server.url, "clock", { shift: 1 })).status).toBe(404);
  const path = "/user/usage_stats";
  await postControl(withControl.server.url, "rule", {
    path,
    skip: 1,
    times: 2,
    status: 502,
    body: "<p>",
    type: "text/html",
  });
  const statuses = [];
  for (let count = 0; count < 4; count++) {
    statuses.push(
      await withControl.client.post(path).then(
        (response) => response.status,
        () => "HTML",
      ),
    );
  }
  expect(statuses).toEqual([200, "HTML", "HTML", 200]);
  const log = withControl.server.control.getLog();
  expect(log.map((entry) => entry.status)).toEqual([200, 502, 502, 200]);
  expect(log[0]).toMatchObject({
    path,
    signature: "valid",
    user_id: withControl.client.account.user_id,
  });
});
