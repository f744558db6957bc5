import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { startTalvoranServer } from "../server/startTalvoranServer";
import { openPhone } from "./openPhone";

it("requests from simulated apps fail while the simulated phone is offline", async () => {
  const server = createServer((_, response) => response.writeHead(401).end("no")).listen(0);
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const serverUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.show("main"));
  const fetchInApp = () =>
    phone.mainApp.locator("body").evaluate(
      (_, url) =>
        fetch(url, { headers: { Authorization: "Bearer x" } }).then(
          (response) => [response.status, response.headers.has("Date")],
          (error) => String(error),
        ),
      serverUrl,
    );
  expect(await fetchInApp()).toEqual([401, true]);
  await phone.page.getByRole("switch", { name: "Network" }).click();
  expect(await fetchInApp()).toBe("TypeError: Network request failed");
  // Only the simulated phone is offline. The simulator's page must still reach its own server.
  await phone.page.evaluate(() => window.phone.storage.set("key", 1));
  expect(await phone.page.evaluate(() => window.phone.storage.get("key"))).toBe(1);
});

it("the keyboard opens a WebSocket connection to the server with a valid signature", async () => {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  const phone = await openPhone();
  const auth = server.signIn({ email: "ada@example.com" });
  await phone.page.evaluate(
    async ([url, auth]) => {
      await window.phone.storage.set("userInfo", { auth });
      await window.phone.storage.set("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", url);
    },
    [server.url, auth] as const,
  );
  await phone.openNote();
  const getSocketCalls = () =>
    phone.page.evaluate(() =>
      window.phone
        .log()
        .filter(({ app, name }) => app === "keyboard" && name === "NetworkModule.openSocket"),
    );
  await expect.poll(getSocketCalls, { timeout: 5000 }).toHaveLength(1);
  const hasVerifiedConnection = () =>
    server.control
      .getLog()
      .some(({ path, signature }) => path === "/ws/rt_voice_flow" && signature === "valid");
  await expect.poll(hasVerifiedConnection).toBe(true);
});
