import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { startTalvoranServer } from "../server/startTalvoranServer";
import { openPhone } from "./phone";

it("sends the apps' requests past the browser's rules, until the phone's network is off", async () => {
  const server = createServer((_, response) => response.writeHead(401).end("no")).listen(0);
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.show("main"));
  const ask = () =>
    phone.main.locator("body").evaluate(
      (_, address) =>
        fetch(address, { headers: { Authorization: "Bearer x" } }).then(
          (reply) => [reply.status, reply.headers.has("Date")],
          (error) => String(error),
        ),
      address,
    );
  expect(await ask()).toEqual([401, true]);
  await phone.page.getByRole("switch", { name: "Network" }).click();
  expect(await ask()).toBe("TypeError: Network request failed");
  // The phone itself still reaches its process.
  await phone.page.evaluate(() => window.phone.storage.set("key", 1));
  expect(await phone.page.evaluate(() => window.phone.storage.get("key"))).toBe(1);
});

it("has the keyboard's own connection too", async () => {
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
  await phone.write();
  const sockets = () =>
    phone.page.evaluate(() =>
      window.phone
        .log()
        .filter(({ app, name }) => app === "keyboard" && name === "NetworkModule.openSocket"),
    );
  await expect.poll(sockets, { timeout: 5000 }).toHaveLength(1);
  const isVerified = () =>
    server.control
      .log()
      .some(({ path, signature }) => path === "/ws/rt_voice_flow" && signature === "valid");
  await expect.poll(isVerified).toBe(true);
});
