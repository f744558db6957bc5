import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { openPhone } from "./phone";

it("sends the apps' requests past the browser's rules, until the phone's network is off", async () => {
  const server = createServer((_, response) => response.writeHead(401).end("no")).listen(0);
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const phone = await openPhone();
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
