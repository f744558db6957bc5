import { expect, it, vi } from "vitest";
import { synthesizeSpeech } from "../../../phone/testing/speech";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { openDictation, SOCKET_PATH } from "./testing/openDictation";

const SENTENCES = [
  "I will be ten minutes late for the meeting.",
  "Please start without me.",
  "Could you send me the notes.",
];

// Use a long timeout, because the sentences are played in real time.
vi.setConfig({ testTimeout: 60_000 });

const getWords = (text = ""): string[] => text.toLowerCase().match(/[a-z']+/g) ?? [];

/**
 * Returns the proportion of recognized words for each sentence, because the speech recognition may
 * miss some words.
 */
function getRecognizedWordShares(text: string | undefined): number[] {
  const recognizedWords = getWords(text);
  return SENTENCES.map((sentence) => {
    const spokenWords = getWords(sentence);
    return spokenWords.filter((word) => recognizedWords.includes(word)).length / spokenWords.length;
  });
}

it("streams the audio to the server while the user is speaking", async () => {
  const {
    voiceRecorder,
    phone,
    server,
    waitForOutcome,
    readHistoryRow,
    getSentMessages,
    getUploadCount,
  } = await openDictation();
  // Simulate a connection that was lost while the keyboard was idle.
  server.sockets.closeAllConnections();
  await vi.waitFor(() => expect(voiceRecorder.webSocketService.isConnected()).toBe(false));
  await voiceRecorder.startRecording();
  await vi.waitFor(() => {
    expect(getSentMessages().map(({ type }) => type)).toEqual(["start_audio", "set_mode_config"]);
  });
  for (const sentence of SENTENCES)
    await phone.microphone.playSimulatedInput(synthesizeSpeech(sentence));
  await vi.waitFor(() => {
    expect(getSentMessages().map(({ type }) => type)).toContain("set_audio_chunk_info");
  }, 10_000);
  expect(await voiceRecorder.stopRecording()).toBe(true);
  const { status, refinedText } = await waitForOutcome();
  expect(status).toBe("success");
  expect(Math.min(...getRecognizedWordShares(refinedText))).toBeGreaterThan(0.5);
  expect(getUploadCount()).toBe(0);
  const expectedRow = { status: "transcript", text: refinedText };
  await vi.waitFor(async () => expect(await readHistoryRow()).toMatchObject(expectedRow));
});

it("receives the full transcript even if the connection is lost during the recording", async () => {
  const { voiceRecorder, phone, server, waitForOutcome, getUploadCount } = await openDictation();
  server.control.addRule({ path: SOCKET_PATH, at: "clip", drop: true });
  await voiceRecorder.startRecording();
  const [firstSentence = "", ...otherSentences] = SENTENCES;
  await phone.microphone.playSimulatedInput(synthesizeSpeech(firstSentence));
  await vi.waitFor(() => expect(voiceRecorder.webSocketService.sessionId).toBe(""), 10_000);
  for (const sentence of otherSentences)
    await phone.microphone.playSimulatedInput(synthesizeSpeech(sentence));
  await voiceRecorder.stopRecording();
  const { status, refinedText } = await waitForOutcome();
  expect(status).toBe("success");
  expect(Math.min(...getRecognizedWordShares(refinedText))).toBeGreaterThan(0.5);
  expect(getUploadCount()).toBe(1);
});

it.each([
  [VoiceSessionModeEnum.TRANSLATION, "", "Thank you very much.", "Vielen Dank."],
  [VoiceSessionModeEnum.COMMAND, "see **you** at noon", "Make it upper case.", "SEE YOU AT NOON"],
])(
  "in %s mode with the selected text %j, saying %j results in %j",
  async (mode, selectedText, instruction, expectedText) => {
    const { voiceRecorder, phone, waitForOutcome, selectMode, readHistoryRow } =
      await openDictation();
    await selectMode(mode, selectedText);
    await voiceRecorder.startRecording();
    await phone.microphone.playSimulatedInput(synthesizeSpeech(instruction));
    await voiceRecorder.stopRecording();
    expect((await waitForOutcome()).refinedText).toBe(expectedText);
    const expectedRow = { status: "transcript", text: expectedText };
    await vi.waitFor(async () => expect(await readHistoryRow()).toMatchObject(expectedRow));
  },
);

it("receives the transcript over the WebSocket even if the parallel HTTP upload fails", async () => {
  const { voiceRecorder, addResponseRule, waitForOutcome, getUploadCount, useDictation } =
    await openDictation();
  addResponseRule({ at: "clip", silent: true });
  addResponseRule({ text: "Hello.", delay: 4000 });
  addResponseRule({ path: "/ai/voice_flow", at: undefined, status: 500 });
  const statuses = new Set<string>();
  useDictation.subscribe(({ status }) => statuses.add(status));
  await voiceRecorder.startRecording();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await voiceRecorder.stopRecording();
  expect((await waitForOutcome()).refinedText).toBe("Hello.");
  expect(getUploadCount()).toBe(1);
  expect([...statuses]).toEqual(["starting", "recording", "processing", "success"]);
});
