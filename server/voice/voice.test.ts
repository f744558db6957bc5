import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { readWavSamples, synthesizeSpeechFile } from "../../phone/testing/speech";
import { ONBOARDING_INPUT_VALUE_MAP } from "../../src/keyboard-engine/onboardingSteps";
import { startTalvoranServer, type TalvoranServer } from "../startTalvoranServer";
import { splitIntoClips } from "../testing/splitIntoClips";
import { TestClient, type TestSocket } from "../testing/TestClient";
import { SAMPLE_RATE } from "./decodeAudio";
import { RecogniserPool } from "./RecogniserPool";
import { joinWords, RecordingTranscriber } from "./RecordingTranscriber";

const PATH = "/ws/rt_voice_flow";
const SENTENCE = "The meeting starts at ten.";

let server: TalvoranServer;
let client: TestClient;
let socket: TestSocket;

beforeAll(async () => {
  server = await startTalvoranServer();
  client = new TestClient(server);
  socket = await client.openSocket();
});
afterAll(() => server.close());

describe("dictation", () => {
  it("acknowledges each audio clip and returns the transcript", async () => {
    const clips = splitIntoClips(synthesizeSpeechFile(SENTENCE), 1);
    socket.sendDictation("a1", clips);
    const started = await socket.waitForMessage("audio_session_started");
    expect(started.server_t).toBeTypeOf("number");
    for (const index of clips.keys()) {
      expect(await socket.waitForMessage("received_audio_chunk_count")).toEqual({
        index: index + 1,
      });
    }
    await socket.waitForMessage("audio_session_ending");
    const expectedResult = { audio_id: "a1", refined_text: SENTENCE };
    expect(await socket.waitForMessage("refine_completed")).toEqual(expectedResult);
    const { answer_ms, ...debug } = await socket.waitForMessage("debug_info");
    expect(debug).toMatchObject({ audio_id: "a1", action: "dictated" });
    expect(server.accounts.getUsage(client.account.user_id).total_words).toBe(5);
  });

  it.each([
    ["translated", "See you tomorrow.", { output_language: "de" }, "Bis morgen."],
    ["not translated", SENTENCE, { output_language: "de" }, SENTENCE],
    ["rewritten", "Change Friday to Monday.", { selected_text: "By Friday" }, "By Monday"],
    ["unchanged", "What is the weather like today?", { selected_text: "Ten" }, "Ten"],
    ["dictated", SENTENCE, {}, SENTENCE],
  ])(
    'reports the action "%s" when the user says %j with the parameters %j, and returns %j',
    async (action, spokenText, parameters, text) => {
      const isTranslation = "output_language" in parameters;
      const mode = { mode: isTranslation ? "translation" : "ask_anything", parameters };
      socket.sendDictation("a2", splitIntoClips(synthesizeSpeechFile(spokenText)), mode);
      const result = await socket.waitForMessage(
        isTranslation ? "refine_completed" : "refine_selected_text",
      );
      expect(result.refined_text).toBe(text);
      expect((await socket.waitForMessage("debug_info")).action).toBe(action);
    },
  );

  it("doesn't capitalize or punctuate text that is dictated into the middle of a sentence", async () => {
    const cursor_state = { text_before_cursor: "I think ", text_after_cursor: "or eleven." };
    const context = { text_insertion_point: { cursor_state } };
    socket.sendDictation("a5", splitIntoClips(synthesizeSpeechFile(SENTENCE)), undefined, context);
    const { refined_text } = await socket.waitForMessage("refine_completed");
    expect(refined_text).toBe("the meeting starts at ten ");
  });

  it("returns an empty transcript for a silent recording", async () => {
    const wav = synthesizeSpeechFile(SENTENCE).fill(0, 44);
    socket.sendDictation("a3", splitIntoClips(wav));
    expect((await socket.waitForMessage("refine_completed")).refined_text).toBe("");
  });

  it("doesn't lose words when a long recording is split into utterances", async () => {
    const spokenText =
      "It was a long day and I am very tired now. Let me know when you have finished the first part of the work. Please call me back as soon as you can. The weather is beautiful today, so we are going to the park.";
    socket.sendDictation("a4", splitIntoClips(synthesizeSpeechFile(`${spokenText} ${spokenText}`)));
    const { refined_text } = await socket.waitForMessage("refine_completed");
    const splitWords = (text: unknown) =>
      String(text)
        .toLowerCase()
        .match(/[a-z']+/g) ?? [];
    const wrongWords = splitWords(refined_text).filter(
      (word, index) => word !== splitWords(`${spokenText} ${spokenText}`)[index],
    );
    expect(splitWords(refined_text)).toHaveLength(splitWords(spokenText).length * 2);
    expect(wrongWords.length).toBeLessThan(6);
  });

  it.each(["slt", "rms"] as const)(
    "formats a dictated shopping list as a numbered list (speech synthesizer voice: %s)",
    async (voice) => {
      const spokenText =
        "Hi Nora, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, Elias.";
      socket.sendDictation("a2", splitIntoClips(synthesizeSpeechFile(spokenText, voice)));
      const { refined_text } = await socket.waitForMessage("refine_completed");
      expect(refined_text).toBe(ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION);
    },
  );

  it("reports an error for an audio clip that is corrupt, too small, or sent without its size", async () => {
    const [clip = Buffer.alloc(0)] = splitIntoClips(synthesizeSpeechFile(SENTENCE));
    const expectFailure = async (send: () => void) => {
      socket.send({ type: "start_audio", audio_id: "a5" });
      send();
      return socket.waitForMessage("transcription_error");
    };
    const unreadableError = { code: 5000, detail: "Transcript failed to load", audio_id: "a5" };
    expect(await expectFailure(() => socket.socket.send(clip))).toEqual(unreadableError);
    expect(await expectFailure(() => socket.sendClip("a5", clip, clip.length + 1))).toEqual(
      unreadableError,
    );
    expect(await expectFailure(() => socket.sendClip("a5", Buffer.alloc(900, "OggS")))).toEqual(
      unreadableError,
    );
    expect(await expectFailure(() => socket.sendClip("a5", clip.subarray(0, 500)))).toMatchObject({
      code: 90201,
    });
  });

  it("ignores messages with the ID of an unknown recording", async () => {
    socket.sendClip("unknown", Buffer.alloc(900));
    socket.send({ type: "end_audio", audio_id: "unknown" });
    socket.sendDictation("a6", []);
    expect(await socket.waitForMessage("audio_session_started")).toMatchObject({ audio_id: "a6" });
    await socket.waitForMessage("debug_info");
    expect(socket.messages).toEqual([]);
  });

  it("transcribes uploaded WAV and Ogg files", async () => {
    const upload = async (name: string, file: Buffer) => {
      const form = new FormData();
      form.set("audio_id", name);
      form.set("audio_file", new File([new Uint8Array(file)], name));
      form.set("mode", "transcript");
      return client.post("/ai/voice_flow", form);
    };
    const wav = synthesizeSpeechFile(SENTENCE);
    const [ogg = wav] = splitIntoClips(wav, 60);
    for (const [name, file] of Object.entries({ "audio.wav": wav, "audio.ogg": ogg })) {
      const { body } = await upload(name, file);
      expect(body.data).toEqual({ refine_text: SENTENCE });
      expect(body.debug).toMatchObject({ audio_id: name, action: "dictated" });
    }
    expect(await upload("audio.ogg", ogg.subarray(0, 60))).toMatchObject({
      status: 400,
      body: { message: "Transcript failed to load" },
    });
  });
});

it("retries the speech recognition after the recognizer process has crashed", async () => {
  const recogniserPool = new RecogniserPool();
  const samples = readWavSamples(synthesizeSpeechFile(SENTENCE));
  const utterance = recogniserPool.startUtterance(samples);
  utterance.addSamples(samples);
  utterance.process?.kill("SIGSEGV");
  const { words } = await utterance.finish();
  expect(words.map((word) => word.text).join(" ")).toBe("the meeting starts at ten");
  recogniserPool.close();
});

it.each([
  ["2.9 seconds into the recording", 2.9, 0],
  ["after 3.5 seconds of near silence", 3.5, 2],
  ["after 3.5 seconds of background noise", 3.5, 40],
])("recognizes speech that begins %s", async (_, seconds, noiseLevel) => {
  // Use a new pool, whose recogniser processes have not adapted to this voice yet.
  const recogniserPool = new RecogniserPool();
  const speechSamples = readWavSamples(synthesizeSpeechFile(SENTENCE));
  const silentSamples = seconds * SAMPLE_RATE;
  const recording = Int16Array.from(
    { length: silentSamples + speechSamples.length },
    (_, index) => (speechSamples[index - silentSamples] ?? 0) + noiseLevel * Math.sin(index ** 2),
  );
  const transcriber = new RecordingTranscriber(recogniserPool);
  transcriber.addSamples(recording);
  expect(joinWords(await transcriber.finish(() => undefined))).toBe("the meeting starts at ten");
  recogniserPool.close();
});

describe("WebSocket connection", () => {
  it.each([
    [4000, { payload: "" }, {}],
    [4001, { payload: "unreadable" }, {}],
    [4001, { token: "unknown" }, {}],
    [4001, { signature: "wrong" }, {}],
    [4018, { clockOffsetMs: 61_000 }, { server_time: expect.any(Number) }],
  ])("closes with code %i if the app connects with %j", async (code, faults, detail) => {
    const { closed } = await client.openSocket(faults);
    const { code: sentCode, reason } = await closed;
    expect(sentCode).toBe(code);
    expect(JSON.parse(reason)).toEqual({ code, reason: expect.any(String), detail });
  });

  it("closes after receiving a frame larger than 1 MiB", async () => {
    const { socket, closed } = await client.openSocket();
    socket.send(Buffer.alloc(1024 ** 2 + 1));
    expect((await closed).code).toBe(1009);
  });

  it("closes immediately if the account already has ten open connections", async () => {
    const otherClient = new TestClient(server, "crowd@example.com");
    const sockets = await Promise.all(Array.from({ length: 11 }, () => otherClient.openSocket()));
    expect((await Promise.race(sockets.map((testSocket) => testSocket.closed))).code).toBe(4003);
  });

  it("response rules can suppress, add or replace server messages, or close the connection", async () => {
    server.control.addRule({ path: PATH, at: "clip", silent: true });
    server.control.addRule({ path: PATH, at: "result", text: "**Given**" });
    const send = [{ K: "process_mode", V: { web_access: true } }];
    server.control.addRule({ path: PATH, at: "end_audio", send });
    socket.sendDictation("a7", [Buffer.alloc(900), Buffer.alloc(900)]);
    expect(await socket.waitForMessage("received_audio_chunk_count")).toEqual({ index: 2 });
    expect(await socket.waitForMessage("process_mode")).toEqual({ web_access: true });
    expect((await socket.waitForMessage("refine_completed")).refined_text).toBe("**Given**");

    server.control.addRule({ path: PATH, at: "start_audio", close: { code: 3000, reason: "Bye" } });
    socket.sendDictation("a8", []);
    expect(await socket.closed).toEqual({ code: 3000, reason: "Bye" });
  });
});
