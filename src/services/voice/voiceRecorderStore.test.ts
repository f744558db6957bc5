import { expect, it, vi } from "vitest";
import { onIOS } from "../../../phone/testing/onIOS";
import { TestPhone } from "../../../phone/testing/phone";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";

const { IDLE, RECORDING } = VoiceRecorderStatusEnum;
const KEY = "voiceRecorderState";

const load = async () => ({
  ...(await import("./dictation")),
  ...(await import("./updateKeyboardAppErrorState")),
  ...(await import("./voiceRecorderStore")),
  ...(await import("../../foundation/darwinEventBusService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
});

/** Both apps; the main one follows what the keyboard tells. */
async function open(loadKeyboard = load) {
  const phone = new TestPhone();
  const keyboard = await phone.run("keyboard", loadKeyboard);
  const main = await phone.run("main", load);
  const seen: string[] = [];
  main.useVoiceRecorderState.subscribe(({ status }) => seen.push(status));
  main.darwinEventBusService.addListener("onVoiceRecorderStateUpdate", main.syncVoiceRecorderState);
  const stored = () => main.readVoiceRecorderState();
  return { phone, keyboard, main, seen, stored };
}

it("tells the other app each state in time, though storage is slow, and not every level", async () => {
  // Only there do levels cross.
  const { keyboard, seen, stored } = await open(onIOS(load));
  const written: unknown[] = [];
  const write = keyboard.sharedStorageService.setItem.bind(keyboard.sharedStorageService);
  keyboard.sharedStorageService.setItem = async (key, value) => {
    await new Promise((resolve) => setTimeout(resolve, 30));
    written.push(value);
    await write(key, value);
  };
  const id = keyboard.beginDictation() ?? "";
  keyboard.dispatchDictation("heard", id);
  for (let level = 0; level < 100; level++) {
    keyboard.dispatchDictation("listened", id, { audioRipplesData: [level] });
  }
  keyboard.dispatchDictation("stopped", id);
  keyboard.dispatchDictation("written", id, { refinedText: "Hello." });
  keyboard.dispatchDictation("rested", id);
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ status: IDLE }));
  await vi.waitFor(() => expect(seen).toEqual(["recording", "processing", "success", "idle"]));
  expect(written.length).toBeLessThan(7);
});

it.each([
  ["stay in the keyboard, which hears and draws them", load, 0],
  ["cross on iOS, where the main app hears them", onIOS(load), 20],
])("the levels of a recording %s", async (_, loadThere, most) => {
  const { phone, keyboard, stored } = await open(loadThere);
  const id = keyboard.beginDictation() ?? "";
  keyboard.dispatchDictation("heard", id);
  for (let level = 0; level < 20; level++) {
    keyboard.dispatchDictation("listened", id, { audioRipplesData: [level] });
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  keyboard.dispatchDictation("listened", id, { shouldShowWarning: true });
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ shouldShowWarning: true }));
  const writes = phone.log().filter(({ name }) => name === "StorageModule.set").length;
  // The start and the warning; a busy phone passes over some levels.
  expect(writes).toBeGreaterThan(most / 2);
  expect(writes).toBeLessThan(most + 4);
});

it("tells of a text only once its row is written, and keeps what is no business of the other app", async () => {
  const { keyboard, stored } = await open();
  const dictatePassword = () => {
    const id = keyboard.beginDictation() ?? "";
    keyboard.dispatchDictation("heard", id, {
      field: { keyboardType: 7, textBeforeCursor: "The word:" },
    });
    keyboard.dispatchDictation("written", id, { refinedText: "Open sesame." });
  };
  let finishRow = () => {};
  dictatePassword();
  keyboard.publishAfter(new Promise<void>((resolve) => (finishRow = resolve)));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect((await stored())?.status).toBe("recording");
  finishRow();
  await vi.waitFor(async () => expect((await stored())?.status).toBe("success"));
  expect(JSON.stringify(await stored())).not.toMatch(/sesame|The word/);
});

it("takes what a killed keyboard has left for a rest, and reads back nothing of its own", async () => {
  const { phone, keyboard, stored } = await open();
  const killed = { timestamp: 1, status: RECORDING, audioId: "gone" };
  await keyboard.sharedStorageService.setItem(KEY, killed);
  const next = await phone.run("keyboard", load);
  next.publishVoiceRecorderState();
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ status: IDLE }));
  next.beginDictation();
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ status: RECORDING }));
  await next.syncVoiceRecorderState();
  expect(next.useDictation.getState().isRemote).toBe(undefined);
});

it("shows the keyboard that the main app could not use the microphone", async () => {
  const { main, stored } = await open();
  await main.sharedStorageService.setItem(KEY, { timestamp: 1, audioId: "a", status: RECORDING });
  await main.updateKeyboardAppErrorState("Microphone in use");
  expect(await stored()).toMatchObject({
    audioId: "a",
    status: "error",
    errorType: "audio_failed",
    errorDetails: { code: -30002, message: "Microphone in use" },
  });
});
