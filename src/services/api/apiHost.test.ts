import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished, vi } from "vitest";
import type { AppName } from "../../../phone/contract";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";

const buildConstants = vi.hoisted(() => ({ apiHost: "https://api.talvoran.example" }));
vi.mock("../../foundation/configConstants", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  TALVORAN_BUILD_ENV: "prod",
  get TALVORAN_API_HOST() {
    return buildConstants.apiHost;
  },
}));

const loadModules = async () => ({
  ...(await import("./apiHost")),
  ...(await import("./requestService")),
  ...(await import("../voice/socket/TalvoranWebSocketService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
});

it.each([
  ["https://test-api.talvoran.example", true],
  ["https://morvex.example:8443", true],
  ["http://api.talvoran.example", false],
  ["https://evil-talvoran.example", false],
  ["https://talvoran.example.evil.example", false],
  ["https://talvoran.example@evil.example", false],
  ["https://evil.example/.talvoran.example", false],
  ["https://evil.example\\.talvoran.example", false],
  ["https://evil.example#.talvoran.example", false],
  ["https://evil.example\n.talvoran.example", false],
  ["https://evil.example.", false],
  ["https://", false],
])("a production build accepts the custom API host %j: %s", async (host, isAccepted) => {
  const { phone } = await openSignedInPhone();
  const { setTalvoranAPIHost, getTalvoranAPIHost, sharedStorageService } = await phone.loadInApp(
    "main",
    loadModules,
  );
  const expectedHost = isAccepted ? host : buildConstants.apiHost;
  // Older versions could store hosts that aren't allowed, so write the host directly to storage.
  await sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
  expect(await getTalvoranAPIHost()).toBe(expectedHost);
  await setTalvoranAPIHost("");
  const storePromise = setTalvoranAPIHost(host);
  if (isAccepted) await storePromise;
  else await expect(storePromise).rejects.toThrow("does not accept");
  expect(await getTalvoranAPIHost()).toBe(expectedHost);
});

it.each<AppName>(["main", "keyboard"])(
  "sends no credentials to a stored API host that isn't allowed (%s app, production build)",
  async (appName) => {
    const received: (string | undefined)[] = [];
    const otherServer = createServer(({ url }, response) => {
      received.push(url);
      response.end("{}");
    }).on("upgrade", ({ url }, socket) => {
      received.push(url);
      socket.destroy();
    });
    await new Promise<void>((resolve) => otherServer.listen(0, "127.0.0.1", resolve));
    onTestFinished(() => void otherServer.close());

    const { phone, server, auth } = await openSignedInPhone();
    buildConstants.apiHost = server.url;
    const app = await phone.loadInApp(appName, loadModules);
    const { port } = otherServer.address() as AddressInfo;
    const host = `http://127.0.0.1:${port}`;
    await app.sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
    const { success } = await app.requestService.fetch("/user/get_user_info");
    expect(success).toBe(true);
    const socket = new app.TalvoranWebSocketService({ apiPath: "/rt_voice_flow" });
    onTestFinished(() => socket.disconnect());
    socket.updateUserToken({ userId: auth.user_id, token: auth.refresh_token });
    await socket.connect();
    await expect.poll(() => socket.isConnected()).toBe(true);
    expect(received).toEqual([]);
  },
);
