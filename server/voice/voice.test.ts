import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { samplesOf, speechFile } from "../../phone/testing/speech";
import { ONBOARDING_INPUT_VALUE_MAP } from "../../src/keyboard-engine/onboardingSteps";
import { startTalvoranServer, type TalvoranServer } from "../startTalvoranServer";
import { cutIntoClips } from "../testing/cutIntoClips";
import { SignedApp, type TestSocket } from "../testing/SignedApp";
import { SAMPLE_RATE } from "./decodeAudio";
import { Listener, wordsOf } from "./Listener";
import { Recogniser } from "./Recogniser";

const PATH = "/ws/rt_voice_flow";
const SENTENCE = "The meeting starts at ten.";

let server: TalvoranServer;
let app: SignedApp;
let socket: TestSocket;

beforeAll(async () => {
  server = await startTalvoranServer();
  app = new SignedApp(server);
  socket = await app.socket();
});
afterAll(() => server.close());

describe("a dictation", () => {
  it("is acknowledged clip by clip and answered with the words", async () => {
    const clips = cutIntoClips(speechFile(SENTENCE), 1);
    socket.dictate("a1", clips);
    const last = await socket.next("audio_session_started");
    expect(last.server_t).toBeTypeOf("number");
    for (const index of clips.keys()) {
      expect(await socket.next("received_audio_chunk_count")).toEqual({ index: index + 1 });
    }
    await socket.next("audio_session_ending");
    const answer = { audio_id: "a1", refined_text: SENTENCE };
    expect(await socket.next("refine_completed")).toEqual(answer);
    const { answer_ms, ...debug } = await socket.next("debug_info");
    expect(debug).toMatchObject({ audio_id: "a1", action: "dictated" });
    expect(server.accounts.usage(app.account.user_id).total_words).toBe(5);
  });

  it.each([
    ["translated", "See you tomorrow.", { output_language: "de" }, "Bis morgen."],
    ["not translated", SENTENCE, { output_language: "de" }, SENTENCE],
    ["rewritten", "Change Friday to Monday.", { selected_text: "By Friday" }, "By Monday"],
    ["unchanged", "What is the weather like today?", { selected_text: "Ten" }, "Ten"],
    ["dictated", SENTENCE, {}, SENTENCE],
  ])("is %s", async (action, spoken, parameters, text) => {
    const isTranslation = "output_language" in parameters;
    const mode = { mode: isTranslation ? "translation" : "ask_anything", parameters };
    socket.dictate("a2", cutIntoClips(speechFile(spoken)), mode);
    const result = await socket.next(isTranslation ? "refine_completed" : "refine_selected_text");
    expect(result.refined_text).toBe(text);
    expect((await socket.next("debug_info")).action).toBe(action);
  });

  it("fits into the sentence around the caret", async () => {
    const cursor_state = { text_before_cursor: "I think ", text_after_cursor: "or eleven." };
    const context = { text_insertion_point: { cursor_state } };
    socket.dictate("a5", cutIntoClips(speechFile(SENTENCE)), undefined, context);
    const { refined_text } = await socket.next("refine_completed");
    expect(refined_text).toBe("the meeting starts at ten ");
  });

  it("of silence is answered with no words", async () => {
    const wav = speechFile(SENTENCE).fill(0, 44);
    socket.dictate("a3", cutIntoClips(wav));
    expect((await socket.next("refine_completed")).refined_text).toBe("");
  });

  it("loses no word where a long one is cut", async () => {
    const spoken =
      "It was a long day and I am very tired now. Let me know when you have finished the first part of the work. Please call me back as soon as you can. The weather is beautiful today, so we are going to the park.";
    socket.dictate("a4", cutIntoClips(speechFile(`${spoken} ${spoken}`)));
    const { refined_text } = await socket.next("refine_completed");
    const words = (text: unknown) =>
      String(text)
        .toLowerCase()
        .match(/[a-z']+/g) ?? [];
    const wrong = words(refined_text).filter(
      (word, at) => word !== words(`${spoken} ${spoken}`)[at],
    );
    expect(words(refined_text)).toHaveLength(words(spoken).length * 2);
    expect(wrong.length).toBeLessThan(6);
  });

  it.each(["slt", "rms"] as const)("of a letter is written as one, spoken by %s", async (voice) => {
    const spoken =
      "Hi Nora, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, Elias.";
    socket.dictate("a2", cutIntoClips(speechFile(spoken, voice)));
    const { refined_text } = await socket.next("refine_completed");
    expect(refined_text).toBe(ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION);
  });

  it("fails with a reason when a clip is not what was announced", async () => {
    const [clip = Buffer.alloc(0)] = cutIntoClips(speechFile(SENTENCE));
    const failure = async (send: () => void) => {
      socket.send({ type: "start_audio", audio_id: "a5" });
      send();
      return socket.next("transcription_error");
    };
    const unreadable = { code: 5000, detail: "Transcript failed to load", audio_id: "a5" };
    expect(await failure(() => socket.socket.send(clip))).toEqual(unreadable);
    expect(await failure(() => socket.clip("a5", clip, clip.length + 1))).toEqual(unreadable);
    expect(await failure(() => socket.clip("a5", Buffer.alloc(900, "OggS")))).toEqual(unreadable);
    expect(await failure(() => socket.clip("a5", clip.subarray(0, 500)))).toMatchObject({
      code: 90201,
    });
  });

  it("that began on another connection gets no answer, so that it is uploaded", async () => {
    socket.clip("unknown", Buffer.alloc(900));
    socket.send({ type: "end_audio", audio_id: "unknown" });
    socket.dictate("a6", []);
    expect(await socket.next("audio_session_started")).toMatchObject({ audio_id: "a6" });
    await socket.next("debug_info");
    expect(socket.messages).toEqual([]);
  });

  it("is uploaded in either format", async () => {
    const upload = async (name: string, file: Buffer) => {
      const form = new FormData();
      form.set("audio_id", name);
      form.set("audio_file", new File([new Uint8Array(file)], name));
      form.set("mode", "transcript");
      return app.post("/ai/voice_flow", form);
    };
    const wav = speechFile(SENTENCE);
    const [ogg = wav] = cutIntoClips(wav, 60);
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

it("hears an utterance again when the recogniser breaks down", async () => {
  const recogniser = new Recogniser();
  const samples = samplesOf(speechFile(SENTENCE));
  const utterance = recogniser.begin(samples);
  utterance.feed(samples);
  utterance.process?.kill("SIGSEGV");
  const { words } = await utterance.end();
  expect(words.map((word) => word.text).join(" ")).toBe("the meeting starts at ten");
  recogniser.close();
});

it.each([
  ["just before the end of the recording's first piece", 2.9, 0],
  ["after more than a piece of silence, as the phone records it", 3.5, 2],
  ["after more than a piece of a noisy room", 3.5, 40],
])("hears somebody who begins %s", async (_, seconds, noise) => {
  // A new one has not heard the voice before.
  const recogniser = new Recogniser();
  const spoken = samplesOf(speechFile(SENTENCE));
  const silence = seconds * SAMPLE_RATE;
  const recording = Int16Array.from(
    { length: silence + spoken.length },
    (_, at) => (spoken[at - silence] ?? 0) + noise * Math.sin(at ** 2),
  );
  const listener = new Listener(recogniser);
  listener.add(recording);
  expect(wordsOf(await listener.end(() => undefined))).toBe("the meeting starts at ten");
  recogniser.close();
});

describe("the socket", () => {
  it.each([
    [4000, { payload: "" }, {}],
    [4001, { payload: "unreadable" }, {}],
    [4001, { token: "unknown" }, {}],
    [4001, { signature: "wrong" }, {}],
    [4018, { late: 61_000 }, { server_time: expect.any(Number) }],
  ])("closes with %i for %j", async (code, faults, detail) => {
    const { closed } = await app.socket(faults);
    const { code: sent, reason } = await closed;
    expect(sent).toBe(code);
    expect(JSON.parse(reason)).toEqual({ code, reason: expect.any(String), detail });
  });

  it("takes no frame of more than a mebibyte", async () => {
    const { socket, closed } = await app.socket();
    socket.send(Buffer.alloc(1024 ** 2 + 1));
    expect((await closed).code).toBe(1009);
  });

  it("is one of ten at most", async () => {
    const crowd = new SignedApp(server, "crowd@example.com");
    const sockets = await Promise.all(Array.from({ length: 11 }, () => crowd.socket()));
    expect((await Promise.race(sockets.map((each) => each.closed))).code).toBe(4003);
  });

  it("obeys the rules of a test", async () => {
    server.control.addRule({ path: PATH, at: "clip", silent: true });
    server.control.addRule({ path: PATH, at: "result", text: "**Given**" });
    const send = [{ K: "process_mode", V: { web_access: true } }];
    server.control.addRule({ path: PATH, at: "end_audio", send });
    socket.dictate("a7", [Buffer.alloc(900), Buffer.alloc(900)]);
    expect(await socket.next("received_audio_chunk_count")).toEqual({ index: 2 });
    expect(await socket.next("process_mode")).toEqual({ web_access: true });
    expect((await socket.next("refine_completed")).refined_text).toBe("**Given**");

    server.control.addRule({ path: PATH, at: "start_audio", close: { code: 3000, reason: "Bye" } });
    socket.dictate("a8", []);
    expect(await socket.closed).toEqual({ code: 3000, reason: "Bye" });
  });
});
