import { expect, it, vi } from "vitest";
import { speech } from "../../../phone/testing/speech";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { openDictation, SOCKET } from "./testing/openDictation";

const SENTENCES = [
  "I will be ten minutes late for the meeting.",
  "Please start without me.",
  "Could you send me the notes.",
];

// They are spoken at the speed of speech.
vi.setConfig({ testTimeout: 60_000 });

const wordsOf = (text = ""): string[] => text.toLowerCase().match(/[a-z']+/g) ?? [];

/** Of each sentence, the share of its words that came back. A recogniser mishears some. */
function heard(text: string | undefined): number[] {
  const found = wordsOf(text);
  return SENTENCES.map((sentence) => {
    const spoken = wordsOf(sentence);
    return spoken.filter((word) => found.includes(word)).length / spoken.length;
  });
}

it("turns three spoken sentences into text, streamed while they are spoken", async () => {
  const { session, phone, server, outcome, row, sent, uploads } = await openDictation();
  // Nobody has dictated for a while, and the connection is gone.
  server.sockets.closeAll();
  await vi.waitFor(() => expect(session.webSocketService.isConnected()).toBe(false));
  await session.startRecording();
  await vi.waitFor(() => {
    expect(sent().map(({ type }) => type)).toEqual(["start_audio", "set_mode_config"]);
  });
  for (const sentence of SENTENCES) await phone.microphone.play(speech(sentence));
  await vi.waitFor(() => {
    expect(sent().map(({ type }) => type)).toContain("set_audio_chunk_info");
  }, 10_000);
  expect(await session.stopRecording()).toBe(true);
  const { status, refinedText } = await outcome();
  expect(status).toBe("success");
  expect(Math.min(...heard(refinedText))).toBeGreaterThan(0.5);
  expect(uploads()).toBe(0);
  const written = { status: "transcript", text: refinedText };
  await vi.waitFor(async () => expect(await row()).toMatchObject(written));
});

it("loses no word when the connection breaks in the middle", async () => {
  const { session, phone, server, outcome, uploads } = await openDictation();
  server.control.addRule({ path: SOCKET, at: "clip", drop: true });
  await session.startRecording();
  const [first = "", ...others] = SENTENCES;
  await phone.microphone.play(speech(first));
  await vi.waitFor(() => expect(session.webSocketService.sessionId).toBe(""), 10_000);
  for (const sentence of others) await phone.microphone.play(speech(sentence));
  await session.stopRecording();
  const { status, refinedText } = await outcome();
  expect(status).toBe("success");
  expect(Math.min(...heard(refinedText))).toBeGreaterThan(0.5);
  expect(uploads()).toBe(1);
});

it.each([
  [VoiceSessionModeEnum.TRANSLATION, "", "Thank you very much.", "Vielen Dank."],
  [VoiceSessionModeEnum.COMMAND, "see **you** at noon", "Make it upper case.", "SEE YOU AT NOON"],
])("%s: %j and %j become %j", async (mode, selected, spoken, expected) => {
  const { session, phone, outcome, useMode, row } = await openDictation();
  await useMode(mode, selected);
  await session.startRecording();
  await phone.microphone.play(speech(spoken));
  await session.stopRecording();
  expect((await outcome()).refinedText).toBe(expected);
  const written = { status: "transcript", text: expected };
  await vi.waitFor(async () => expect(await row()).toMatchObject(written));
});

it("waits for the socket when the upload beside it is refused", async () => {
  const { session, answer, outcome, uploads, useDictation } = await openDictation();
  answer({ at: "clip", silent: true });
  answer({ text: "Hello.", delay: 4000 });
  answer({ path: "/ai/voice_flow", at: undefined, status: 500 });
  const shown = new Set<string>();
  useDictation.subscribe(({ status }) => shown.add(status));
  await session.startRecording();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await session.stopRecording();
  expect((await outcome()).refinedText).toBe("Hello.");
  expect(uploads()).toBe(1);
  expect([...shown]).toEqual(["starting", "recording", "processing", "success"]);
});
