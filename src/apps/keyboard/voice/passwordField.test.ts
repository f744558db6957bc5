// @vitest-environment jsdom
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { finish, pass } from "../../../../phone/testing/fakeTime";
import { filesWith } from "../../../../phone/testing/filesWith";
import {
  openVoiceKeyboard,
  startToneServer,
  type VoiceKeyboard,
} from "./testing/openVoiceKeyboard";

const PASSWORD = 7;
const nextTurn = setImmediate;

afterEach(() => void vi.useRealTimers());

/** Speaks until the server has written the text, or failed. */
async function dictate(keyboard: VoiceKeyboard, whileRecording = () => {}, afterStop = () => {}) {
  keyboard.tap();
  await pass(1000);
  whileRecording();
  await pass(1000);
  keyboard.tap();
  await pass(0);
  afterStop();
  while (["recording", "processing"].includes(keyboard.shown().status)) {
    await pass(50);
    // The network needs real time.
    await new Promise((resolve) => nextTurn(resolve));
  }
  await pass(100);
}

type Act = (keyboard: VoiceKeyboard, hide: () => void) => Promise<void>;

it.each<[string, boolean, Act]>([
  ["while it is recorded", false, (keyboard, hide) => dictate(keyboard, hide)],
  ["while its text is awaited", false, (keyboard, hide) => dictate(keyboard, undefined, hide)],
  [
    "after it has failed",
    true,
    async (keyboard, hide) => {
      await dictate(keyboard);
      hide();
      await pass(100);
    },
  ],
])("keeps nothing of a dictation whose field becomes a password field %s", async (...row) => {
  const [_, fails, act] = row;
  const server = await startToneServer();
  vi.useFakeTimers({ now: Date.now() });
  const keyboard = await openVoiceKeyboard(server);
  const answer = fails ? { drop: true, times: 0 } : { text: "Open sesame." };
  server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", ...answer });
  server.control.addRule({ path: "/ai/voice_flow", ...answer });
  const { phone } = keyboard;
  await act(keyboard, () => {
    phone.text.keyboardType = PASSWORD;
    phone.hostWrites("> ");
  });
  expect(phone.text.text).toBe(fails ? "> " : "> Open sesame.");
  expect(await finish(keyboard.voiceHistoryService.repository.getAll())).toEqual([]);
  phone.blurField();
  await pass(1000);
  expect(readdirSync(join(phone.folder, "documents/audio"))).toEqual([]);
  expect(filesWith(phone.folder, "sesame")).toEqual([]);
  keyboard.kill();
});

it("leaves a written dictation in the history when its field becomes a password field later", async () => {
  const server = await startToneServer();
  vi.useFakeTimers({ now: Date.now() });
  const keyboard = await openVoiceKeyboard(server);
  server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text: "Ada" });
  await dictate(keyboard);
  keyboard.phone.text.keyboardType = PASSWORD;
  keyboard.phone.hostWrites("");
  await pass(5000);
  const rows = await finish(keyboard.voiceHistoryService.repository.getAll());
  expect(rows).toMatchObject([{ refined_text: "Ada" }]);
  keyboard.kill();
});
