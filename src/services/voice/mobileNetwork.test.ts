import { appendFileSync } from "node:fs";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { MobileNetwork } from "./testing/MobileNetwork";
import { openDictation } from "./testing/openDictation";

afterEach(() => void vi.useRealTimers());

const UPLOAD = { path: "/ai/voice_flow", at: undefined };

/** A keyboard that reaches the server through a mobile network. The test advances its clock. */
async function open() {
  const app = await openDictation();
  const network = new MobileNetwork();
  await app.setTalvoranAPIHost(await network.start(app.server.url));
  const { webSocketService } = app.session;
  webSocketService.reconnect();
  await vi.waitFor(() => expect(webSocketService.isConnected()).toBe(true));
  vi.useFakeTimers({ now: Date.now() });
  return { ...app, network };
}

type App = Awaited<ReturnType<typeof open>>;

it.each<[string, (milliseconds: number) => unknown]>([
  ["idle", advanceTime],
  // Only the clock goes on: timers and performance.now() stand still.
  ["asleep", (milliseconds) => vi.setSystemTime(Date.now() + milliseconds)],
])("streams a dictation although the network dropped its connection while %s", async (_, wait) => {
  const { session, server, network, answer, uploads } = await open();
  await wait(5 * 60_000);
  server.control.shift = 5 * 60_000;
  network.dropSilently();
  answer({ text: "Streamed." });
  answer({ ...UPLOAD, text: "Uploaded." });
  await runTimersUntil(session.startRecording());
  await advanceTime(1000);
  await runTimersUntil(session.stopRecording());
  await vi.waitFor(() => expect(session.state.status).toBe("success"), 10_000);
  expect(session.state.refinedText).toBe("Streamed.");
  expect(uploads()).toBe(0);
});

it("tries to connect once for a recording while the server is down", async () => {
  const { session, network } = await open();
  network.isServerDown = true;
  network.closeAll();
  await vi.waitFor(() => expect(session.webSocketService.isConnected()).toBe(false));
  const before = network.opened.length;
  await runTimersUntil(session.startRecording());
  for (let clip = 0; clip < 5; clip++) {
    await advanceTime(3000);
    await vi.waitFor(() => expect(session.webSocketService.isConnecting()).toBe(false));
  }
  expect(network.opened.length - before).toBe(1);
});

/** Much more than the buffers of a connection take. */
const LONG_RECORDING_BYTES = 20_000_000;

it.each<[string, (app: App) => unknown]>([
  ["its text arrives over the socket", () => {}],
  ["it is cancelled", ({ session }) => session.cancelRecording()],
  ["the keyboard is closed", ({ session }) => session.leave()],
])("stops uploading a recording when %s", async (_, end) => {
  const app = await open();
  const { session, network, answer, voiceHistoryService } = app;
  answer({ at: "clip", silent: true });
  answer({ text: "Streamed.", delay: 1000 });
  await runTimersUntil(session.startRecording());
  await advanceTime(1000);
  await runTimersUntil(session.stopRecording());
  const path = voiceHistoryService.lastHistory?.audio_local_path ?? "";
  appendFileSync(path, Buffer.alloc(LONG_RECORDING_BYTES));
  network.isStalled = true;
  const before = network.opened.length;
  await advanceTime(3000);
  await vi.waitFor(() => expect(network.opened.length).toBeGreaterThan(before));
  const upload = network.opened[before];

  await runTimersUntil(Promise.resolve(end(app)));
  await vi.waitFor(() => expect(session.state.status).not.toBe("processing"), 10_000);
  network.resume();
  await vi.waitFor(() => expect(upload?.destroyed).toBe(true), 10_000);
  expect(upload?.bytesRead).toBeLessThan(LONG_RECORDING_BYTES);
});
