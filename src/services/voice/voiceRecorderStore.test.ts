import { expect, it, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { withIOSPlatform } from "../../../phone/testing/withIOSPlatform";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";

const { IDLE, RECORDING } = VoiceRecorderStatusEnum;
const STORAGE_KEY = "voiceRecorderState";

const loadModules = async () => ({
  ...(await import("./dictation")),
  ...(await import("./updateKeyboardAppErrorState")),
  ...(await import("./voiceRecorderStore")),
  ...(await import("../../foundation/darwinEventBusService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
});

/** Opens both apps. The main app displays the states that the keyboard publishes. */
async function openBothApps(loadKeyboardModules = loadModules) {
  const phone = new TestPhone();
  const keyboard = await phone.loadInApp("keyboard", loadKeyboardModules);
  const main = await phone.loadInApp("main", loadModules);
  const receivedStatuses: string[] = [];
  main.useVoiceRecorderState.subscribe(({ status }) => receivedStatuses.push(status));
  main.darwinEventBusService.addListener("onVoiceRecorderStateUpdate", main.syncVoiceRecorderState);
  const readStoredState = () => main.readVoiceRecorderState();
  return { phone, keyboard, main, receivedStatuses, readStoredState };
}

it("the main app receives every status change of a dictation in the keyboard, even if storage is slow", async () => {
  // Simulate iOS, because audio levels aren't published on Android.
  const { keyboard, receivedStatuses, readStoredState } = await openBothApps(
    withIOSPlatform(loadModules),
  );
  const storedValues: unknown[] = [];
  const setItem = keyboard.sharedStorageService.setItem.bind(keyboard.sharedStorageService);
  keyboard.sharedStorageService.setItem = async (key, value) => {
    await new Promise((resolve) => setTimeout(resolve, 30));
    storedValues.push(value);
    await setItem(key, value);
  };
  const audioId = keyboard.beginDictation() ?? "";
  keyboard.dispatchDictation("recordingStarted", audioId);
  for (let level = 0; level < 100; level++) {
    keyboard.dispatchDictation("recordingUpdated", audioId, { audioRipplesData: [level] });
  }
  keyboard.dispatchDictation("recordingStopped", audioId);
  keyboard.dispatchDictation("textReceived", audioId, { refinedText: "Hello." });
  keyboard.dispatchDictation("reset", audioId);
  await vi.waitFor(async () => expect(await readStoredState()).toMatchObject({ status: IDLE }));
  await vi.waitFor(() =>
    expect(receivedStatuses).toEqual(["recording", "processing", "success", "idle"]),
  );
  expect(storedValues.length).toBeLessThan(7);
});

it.each([
  ["aren't shared with the main app on Android, where the keyboard records", loadModules, 0],
  [
    "are shared with the keyboard on iOS, where the main app records",
    withIOSPlatform(loadModules),
    20,
  ],
])("audio levels %s", async (_, loadKeyboardModules, expectedWrites) => {
  const { phone, keyboard, readStoredState } = await openBothApps(loadKeyboardModules);
  const audioId = keyboard.beginDictation() ?? "";
  keyboard.dispatchDictation("recordingStarted", audioId);
  for (let level = 0; level < 20; level++) {
    keyboard.dispatchDictation("recordingUpdated", audioId, { audioRipplesData: [level] });
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  keyboard.dispatchDictation("recordingUpdated", audioId, { shouldShowWarning: true });
  await vi.waitFor(async () =>
    expect(await readStoredState()).toMatchObject({ shouldShowWarning: true }),
  );
  const writeCount = phone
    .getLogEntries()
    .filter(({ name }) => name === "StorageModule.set").length;
  // The start and the warning are also written. On a busy machine, some audio levels are skipped.
  expect(writeCount).toBeGreaterThan(expectedWrites / 2);
  expect(writeCount).toBeLessThan(expectedWrites + 4);
});

it("never stores a dictated password in the state shared by the main app and the keyboard", async () => {
  const { keyboard, readStoredState } = await openBothApps();
  const dictatePassword = () => {
    const audioId = keyboard.beginDictation() ?? "";
    keyboard.dispatchDictation("recordingStarted", audioId, {
      field: { keyboardType: 7, textBeforeCursor: "The word:" },
    });
    keyboard.dispatchDictation("textReceived", audioId, { refinedText: "Open sesame." });
  };
  let markRowSaved = () => {};
  dictatePassword();
  keyboard.delayPublishingOutcomeUntil(new Promise<void>((resolve) => (markRowSaved = resolve)));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect((await readStoredState())?.status).toBe("recording");
  markRowSaved();
  await vi.waitFor(async () => expect((await readStoredState())?.status).toBe("success"));
  expect(JSON.stringify(await readStoredState())).not.toMatch(/sesame|The word/);
});

it("a restarted keyboard overwrites the outdated dictation state that it stored before it was killed", async () => {
  const { phone, keyboard, readStoredState } = await openBothApps();
  const lastStateOfKilledKeyboard = { timestamp: 1, status: RECORDING, audioId: "gone" };
  await keyboard.sharedStorageService.setItem(STORAGE_KEY, lastStateOfKilledKeyboard);
  const restartedKeyboard = await phone.loadInApp("keyboard", loadModules);
  restartedKeyboard.publishVoiceRecorderState();
  await vi.waitFor(async () => expect(await readStoredState()).toMatchObject({ status: IDLE }));
  restartedKeyboard.beginDictation();
  await vi.waitFor(async () =>
    expect(await readStoredState()).toMatchObject({ status: RECORDING }),
  );
  await restartedKeyboard.syncVoiceRecorderState();
  expect(restartedKeyboard.useDictation.getState().isRemote).toBe(undefined);
});

it("the main app reports an error to the keyboard if it can't use the microphone", async () => {
  const { main, readStoredState } = await openBothApps();
  await main.sharedStorageService.setItem(STORAGE_KEY, {
    timestamp: 1,
    audioId: "a",
    status: RECORDING,
  });
  await main.updateKeyboardAppErrorState("Microphone in use");
  expect(await readStoredState()).toMatchObject({
    audioId: "a",
    status: "error",
    errorType: "audio_failed",
    errorDetails: { code: -30002, message: "Microphone in use" },
  });
});
