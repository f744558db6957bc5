import { appendFileSync } from "node:fs";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { MobileNetwork } from "./testing/MobileNetwork";
import { openDictation } from "./testing/openDictation";

afterEach(() => void vi.useRealTimers());

const UPLOAD_RULE = { path: "/ai/voice_flow", at: undefined };

/**
 * Opens a keyboard that is connected to the server through a simulated mobile network. Uses fake
 * timers.
 */
async function openWithMobileNetwork() {
  const app = await openDictation();
  const network = new MobileNetwork();
  await app.setTalvoranAPIHost(await network.start(app.server.url));
  const { webSocketService } = app.voiceRecorder;
  webSocketService.reconnect();
  await vi.waitFor(() => expect(webSocketService.isConnected()).toBe(true));
  vi.useFakeTimers({ now: Date.now() });
  return { ...app, network };
}

type App = Awaited<ReturnType<typeof openWithMobileNetwork>>;

it.each<[string, (durationMs: number) => unknown]>([
  ["the app was idle", advanceTime],
  // While a device sleeps, only `Date.now()` advances. Timers and `performance.now()` stop.
  ["the device was asleep", (durationMs) => vi.setSystemTime(Date.now() + durationMs)],
])(
  "reconnects for the next dictation if the network silently dropped the connection while %s",
  async (_, wait) => {
    const { voiceRecorder, server, network, addResponseRule, getUploadCount } =
      await openWithMobileNetwork();
    await wait(5 * 60_000);
    server.control.clockOffsetMs = 5 * 60_000;
    network.stallOpenConnections();
    addResponseRule({ text: "Streamed." });
    addResponseRule({ ...UPLOAD_RULE, text: "Uploaded." });
    await runTimersUntil(voiceRecorder.startRecording());
    await advanceTime(1000);
    await runTimersUntil(voiceRecorder.stopRecording());
    await vi.waitFor(() => expect(voiceRecorder.state.status).toBe("success"), 10_000);
    expect(voiceRecorder.state.refinedText).toBe("Streamed.");
    expect(getUploadCount()).toBe(0);
  },
);

it("tries to reconnect only once during a recording while the server is down", async () => {
  const { voiceRecorder, network } = await openWithMobileNetwork();
  network.isServerDown = true;
  network.closeAllConnections();
  await vi.waitFor(() => expect(voiceRecorder.webSocketService.isConnected()).toBe(false));
  const previousCount = network.phoneSockets.length;
  await runTimersUntil(voiceRecorder.startRecording());
  for (let clip = 0; clip < 5; clip++) {
    await advanceTime(3000);
    await vi.waitFor(() => expect(voiceRecorder.webSocketService.isConnecting()).toBe(false));
  }
  expect(network.phoneSockets.length - previousCount).toBe(1);
});

/**
 * Larger than the buffers of a connection, so that the upload can't finish while the network is
 * stalled.
 */
const LONG_RECORDING_BYTES = 20_000_000;

it.each<[string, (app: App) => unknown]>([
  ["the transcript arrives over the WebSocket", () => {}],
  ["the user cancels the dictation", ({ voiceRecorder }) => voiceRecorder.cancelRecording()],
  ["the keyboard is hidden", ({ voiceRecorder }) => voiceRecorder.cancelDictationOnKeyboardHide()],
])("aborts the HTTP upload of a recording when %s", async (_, endDictation) => {
  const app = await openWithMobileNetwork();
  const { voiceRecorder, network, addResponseRule, voiceHistoryService } = app;
  addResponseRule({ at: "clip", silent: true });
  addResponseRule({ text: "Streamed.", delay: 1000 });
  await runTimersUntil(voiceRecorder.startRecording());
  await advanceTime(1000);
  await runTimersUntil(voiceRecorder.stopRecording());
  const path = voiceHistoryService.lastHistory?.audio_local_path ?? "";
  appendFileSync(path, Buffer.alloc(LONG_RECORDING_BYTES));
  network.isStalled = true;
  const previousCount = network.phoneSockets.length;
  await advanceTime(3000);
  await vi.waitFor(() => expect(network.phoneSockets.length).toBeGreaterThan(previousCount));
  const uploadSocket = network.phoneSockets[previousCount];

  await runTimersUntil(Promise.resolve(endDictation(app)));
  await vi.waitFor(() => expect(voiceRecorder.state.status).not.toBe("processing"), 10_000);
  network.resumeStalledConnections();
  await vi.waitFor(() => expect(uploadSocket?.destroyed).toBe(true), 10_000);
  expect(uploadSocket?.bytesRead).toBeLessThan(LONG_RECORDING_BYTES);
});
