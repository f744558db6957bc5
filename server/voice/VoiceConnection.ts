import { setTimeout as wait } from "node:timers/promises";
import type { WebSocket } from "ws";
import { TalvoranWebSocketServerErrorCodeEnum as Code } from "../../src/foundation/protocol";
import type { Control, Rule, ServerMessage, SocketMoment } from "../Control";
import { type JsonRecord, parseRecord } from "../json";
import { VOICE_SOCKET } from "../Verifier";
import { type Dictation, type DictationOptions, readWish, reasonOf, UNREADABLE } from "./Dictation";
import { decodeAudio, LONGEST_RECORDING } from "./decodeAudio";
import { type Place, readPlace } from "./fitIntoText";
import type { Listener } from "./Listener";
import type { Say } from "./VoiceSockets";

const SMALLEST_CLIP = 501;

/** Safe to write to a log. */
const AUDIO_ID = /^[\w-]{1,64}$/;

interface Recording {
  audioId: string;
  wish: DictationOptions;
  place: Place;
  listener: Listener;
  clips: number;
  /** Bytes of the clip that has been announced. */
  announced: number | null;
  /** Clips are decoded one after another. */
  decoded: Promise<void>;
}

/** One phone's socket: it carries many recordings, one after another. */
export class VoiceConnection {
  #recording: Recording | null = null;
  #turn = Promise.resolve();

  constructor(
    private readonly socket: WebSocket,
    private readonly account: string,
    private readonly dictation: Dictation,
    private readonly control: Control,
    private readonly say: Say,
  ) {
    socket.on("message", (data: Buffer, isBinary) => {
      // A rule may hold one message up, and the next ones must not overtake it.
      this.#turn = this.#turn.then(() => (isBinary ? this.#clip(data) : this.#read(data)));
    });
    socket.on("close", () => this.#drop());
  }

  async #read(data: Buffer): Promise<void> {
    const message = parseRecord(data.toString());
    const audioId = message?.audio_id;
    this.#record(message);
    if (!message || typeof audioId !== "string" || !AUDIO_ID.test(audioId)) return;

    if (message.type === "start_audio") return this.#start(audioId, message);
    // The phone uploads a recording that was begun on another connection.
    const recording = this.#recording;
    if (recording?.audioId !== audioId) return;
    if (message.type === "set_mode_config") {
      recording.wish = readWish(message.mode, message.parameters);
    }
    if (message.type === "set_audio_chunk_info") recording.announced = Number(message.size);
    if (message.type === "end_audio") return this.#end(recording);
  }

  async #start(audioId: string, { audio_context }: JsonRecord): Promise<void> {
    this.#drop();
    this.dictation.recogniser.warmUp();
    this.#recording = {
      audioId,
      wish: readWish("transcript", null),
      place: readPlace(audio_context),
      listener: this.dictation.listen(),
      clips: 0,
      announced: null,
      decoded: Promise.resolve(),
    };
    await this.#step("start_audio", {
      K: "audio_session_started",
      V: { audio_id: audioId, server_t: this.control.now() },
    });
  }

  async #clip(data: Buffer): Promise<void> {
    this.#record({ size: data.length });
    const recording = this.#recording;
    if (!recording) return;
    const { announced } = recording;
    recording.announced = null;
    if (data.length < SMALLEST_CLIP) {
      return this.#fail(recording, "Audio clip is too small", Code.AUDIO_CHUNK_TOO_SMALL);
    }
    if (announced !== data.length) return this.#fail(recording, UNREADABLE);

    recording.clips++;
    if (givenBy(this.control.next(VOICE_SOCKET, "result")) === undefined) {
      const samples = Promise.all([decodeAudio(data), recording.decoded]);
      recording.decoded = samples.then(
        ([samples]) => this.#hear(recording, samples),
        (error) => this.#fail(recording, reasonOf(error)),
      );
    }
    await this.#step("clip", { K: "received_audio_chunk_count", V: { index: recording.clips } });
  }

  #hear(recording: Recording, samples: Int16Array | null): void {
    if (recording !== this.#recording) return;
    if (samples) recording.listener.add(samples);
    else this.#fail(recording, UNREADABLE);
    if (recording.listener.seconds > LONGEST_RECORDING) {
      this.#fail(recording, "This recording is too long");
    }
  }

  async #end(recording: Recording): Promise<void> {
    const since = performance.now();
    const { audioId } = recording;
    await this.#step("end_audio", { K: "audio_session_ending", V: { audio_id: audioId } });
    await recording.decoded;
    // It failed, or the connection is gone.
    if (recording !== this.#recording) return;
    this.#recording = null;
    // The next recording may begin before this one is answered.
    void this.#answer(recording, since);
  }

  async #answer(recording: Recording, since: number): Promise<void> {
    const { audioId, listener, wish, clips } = recording;
    const rule = this.control.take(VOICE_SOCKET, "result");
    const question = { ...recording, account: this.account, since, given: givenBy(rule) };
    const answer = await this.dictation.answer(question).catch((error) => {
      this.#sendError(audioId, reasonOf(error));
    });
    if (!answer) return;
    const took = Math.round(performance.now() - since);
    const seconds = listener.seconds.toFixed(1);
    this.say(`recording ${audioId}, ${clips} clips, ${seconds} s, answered after ${took} ms`);
    const kind = wish.mode === "ask_anything" ? "refine_selected_text" : "refine_completed";
    await this.#follow(rule, { K: kind, V: { audio_id: audioId, refined_text: answer.text } });
    if (!rule?.silent) this.#send({ K: "debug_info", V: answer.debug });
  }

  #fail(recording: Recording, detail: string, code = Code.UNKNOWN_ERROR): void {
    if (recording !== this.#recording) return;
    this.#drop();
    this.#sendError(recording.audioId, detail, code);
  }

  #sendError(audioId: string, detail: string, code = Code.UNKNOWN_ERROR): void {
    this.#send({ K: "transcription_error", V: { code, detail, audio_id: audioId } });
  }

  #drop(): void {
    this.#recording?.listener.cancel();
    this.#recording = null;
  }

  #step(moment: SocketMoment, answer: ServerMessage): Promise<void> {
    return this.#follow(this.control.take(VOICE_SOCKET, moment), answer);
  }

  async #follow(rule: Rule | null, answer: ServerMessage): Promise<void> {
    for (const message of rule?.send ?? []) this.#send(message);
    if (rule?.delay) await wait(rule.delay);
    if (rule?.drop) this.socket.terminate();
    else if (rule?.close) this.socket.close(rule.close.code, rule.close.reason);
    else if (!rule?.silent) this.#send(answer);
  }

  #send(message: ServerMessage): void {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(JSON.stringify(message));
  }

  #record(message: unknown): void {
    const { account } = this;
    const entry = { status: null, user_id: account, signature: "valid", payload: null } as const;
    this.control.record({ path: VOICE_SOCKET, ...entry, message });
  }
}

/** The text that a test wants. For an answer that never leaves nobody has to listen. */
const givenBy = (rule: Rule | null): string | undefined =>
  rule?.text ?? (rule?.drop || rule?.close || rule?.silent ? "" : undefined);
