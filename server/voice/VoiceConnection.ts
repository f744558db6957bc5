import { setTimeout as wait } from "node:timers/promises";
import type { WebSocket } from "ws";
import { TalvoranWebSocketServerErrorCodeEnum as Code } from "../../src/foundation/protocol";
import { type JsonRecord, parseRecord } from "../json";
import { VOICE_SOCKET_ROUTE } from "../RequestVerifier";
import type { ResponseRule, ServerControl, ServerMessage, SocketStage } from "../ServerControl";
import {
  type DictationOptions,
  type DictationService,
  getDictationErrorMessage,
  parseDictationOptions,
  TRANSCRIPT_FAILED_MESSAGE,
} from "./DictationService";
import { decodeAudio, MAX_RECORDING_SECONDS } from "./decodeAudio";
import { type InsertionPoint, parseInsertionPoint } from "./fitTextToInsertionPoint";
import type { RecordingTranscriber } from "./RecordingTranscriber";
import type { LogFunction } from "./VoiceSockets";

const MIN_CLIP_BYTES = 501;

/** Recording IDs must match this pattern, because they are written to the log. */
const AUDIO_ID_PATTERN = /^[\w-]{1,64}$/;

interface Recording {
  audioId: string;
  options: DictationOptions;
  insertionPoint: InsertionPoint;
  transcriber: RecordingTranscriber;
  clipCount: number;
  /** The size of the next clip. The app sends it in a separate message before the clip. */
  announcedBytes: number | null;
  /**
   * Resolves when all clips received so far have been decoded and passed to the transcriber in
   * order.
   */
  decodeQueue: Promise<void>;
}

/** The WebSocket connection of one app. It transfers one recording after another. */
export class VoiceConnection {
  #recording: Recording | null = null;
  #messageQueue = Promise.resolve();

  constructor(
    private readonly socket: WebSocket,
    private readonly accountId: string,
    private readonly dictation: DictationService,
    private readonly control: ServerControl,
    private readonly log: LogFunction,
  ) {
    socket.on("message", (data: Buffer, isBinary) => {
      // Handle the messages one at a time, even if a test's rule delays a response.
      this.#messageQueue = this.#messageQueue.then(() =>
        isBinary ? this.#handleClip(data) : this.#handleMessage(data),
      );
    });
    socket.on("close", () => this.#discardRecording());
  }

  async #handleMessage(data: Buffer): Promise<void> {
    const message = parseRecord(data.toString());
    const audioId = message?.audio_id;
    this.#logMessage(message);
    if (!message || typeof audioId !== "string" || !AUDIO_ID_PATTERN.test(audioId)) return;

    if (message.type === "start_audio") return this.#startRecording(audioId, message);
    // Ignore messages about a recording that was started on another connection. The app will upload
    // it instead.
    const recording = this.#recording;
    if (recording?.audioId !== audioId) return;
    if (message.type === "set_mode_config") {
      recording.options = parseDictationOptions(message.mode, message.parameters);
    }
    if (message.type === "set_audio_chunk_info") recording.announcedBytes = Number(message.size);
    if (message.type === "end_audio") return this.#endRecording(recording);
  }

  async #startRecording(audioId: string, { audio_context }: JsonRecord): Promise<void> {
    this.#discardRecording();
    this.dictation.recogniserPool.warmUp();
    this.#recording = {
      audioId,
      options: parseDictationOptions("transcript", null),
      insertionPoint: parseInsertionPoint(audio_context),
      transcriber: this.dictation.createTranscriber(),
      clipCount: 0,
      announcedBytes: null,
      decodeQueue: Promise.resolve(),
    };
    await this.#respondAtStage("start_audio", {
      K: "audio_session_started",
      V: { audio_id: audioId, server_t: this.control.now() },
    });
  }

  async #handleClip(data: Buffer): Promise<void> {
    this.#logMessage({ size: data.length });
    const recording = this.#recording;
    if (!recording) return;
    const { announcedBytes } = recording;
    recording.announcedBytes = null;
    if (data.length < MIN_CLIP_BYTES) {
      return this.#failRecording(recording, "Audio clip is too small", Code.AUDIO_CHUNK_TOO_SMALL);
    }
    if (announcedBytes !== data.length)
      return this.#failRecording(recording, TRANSCRIPT_FAILED_MESSAGE);

    recording.clipCount++;
    if (getTextOverride(this.control.peekRule(VOICE_SOCKET_ROUTE, "result")) === undefined) {
      const samples = Promise.all([decodeAudio(data), recording.decodeQueue]);
      recording.decodeQueue = samples.then(
        ([samples]) => this.#transcribeClip(recording, samples),
        (error) => this.#failRecording(recording, getDictationErrorMessage(error)),
      );
    }
    await this.#respondAtStage("clip", {
      K: "received_audio_chunk_count",
      V: { index: recording.clipCount },
    });
  }

  #transcribeClip(recording: Recording, samples: Int16Array | null): void {
    if (recording !== this.#recording) return;
    if (samples) recording.transcriber.addSamples(samples);
    else this.#failRecording(recording, TRANSCRIPT_FAILED_MESSAGE);
    if (recording.transcriber.durationSeconds > MAX_RECORDING_SECONDS) {
      this.#failRecording(recording, "This recording is too long");
    }
  }

  async #endRecording(recording: Recording): Promise<void> {
    const receivedAt = performance.now();
    const { audioId } = recording;
    await this.#respondAtStage("end_audio", {
      K: "audio_session_ending",
      V: { audio_id: audioId },
    });
    await recording.decodeQueue;
    // Stop if the recording has failed or the connection has been closed in the meantime.
    if (recording !== this.#recording) return;
    this.#recording = null;
    // Don't wait for the result, because that would delay the messages of the next recording.
    void this.#sendResult(recording, receivedAt);
  }

  async #sendResult(recording: Recording, receivedAt: number): Promise<void> {
    const { audioId, transcriber, options, clipCount } = recording;
    const rule = this.control.consumeRule(VOICE_SOCKET_ROUTE, "result");
    const request = {
      ...recording,
      accountId: this.accountId,
      receivedAt,
      textOverride: getTextOverride(rule),
    };
    const result = await this.dictation.processDictation(request).catch((error) => {
      this.#sendError(audioId, getDictationErrorMessage(error));
    });
    if (!result) return;
    const durationMs = Math.round(performance.now() - receivedAt);
    const seconds = transcriber.durationSeconds.toFixed(1);
    this.log(
      `recording ${audioId}, ${clipCount} clips, ${seconds} s, answered after ${durationMs} ms`,
    );
    const messageType =
      options.mode === "ask_anything" ? "refine_selected_text" : "refine_completed";
    await this.#respondWithRule(rule, {
      K: messageType,
      V: { audio_id: audioId, refined_text: result.text },
    });
    if (!rule?.silent) this.#send({ K: "debug_info", V: result.debug });
  }

  #failRecording(recording: Recording, detail: string, code = Code.UNKNOWN_ERROR): void {
    if (recording !== this.#recording) return;
    this.#discardRecording();
    this.#sendError(recording.audioId, detail, code);
  }

  #sendError(audioId: string, detail: string, code = Code.UNKNOWN_ERROR): void {
    this.#send({ K: "transcription_error", V: { code, detail, audio_id: audioId } });
  }

  #discardRecording(): void {
    this.#recording?.transcriber.cancel();
    this.#recording = null;
  }

  #respondAtStage(stage: SocketStage, response: ServerMessage): Promise<void> {
    return this.#respondWithRule(this.control.consumeRule(VOICE_SOCKET_ROUTE, stage), response);
  }

  async #respondWithRule(rule: ResponseRule | null, response: ServerMessage): Promise<void> {
    for (const message of rule?.send ?? []) this.#send(message);
    if (rule?.delay) await wait(rule.delay);
    if (rule?.drop) this.socket.terminate();
    else if (rule?.close) this.socket.close(rule.close.code, rule.close.reason);
    else if (!rule?.silent) this.#send(response);
  }

  #send(message: ServerMessage): void {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(JSON.stringify(message));
  }

  #logMessage(message: unknown): void {
    const { accountId } = this;
    const entry = { status: null, user_id: accountId, signature: "valid", payload: null } as const;
    this.control.addLogEntry({ path: VOICE_SOCKET_ROUTE, ...entry, message });
  }
}

/**
 * Returns the text that a test has set as the result. Returns an empty string if the test
 * suppresses the response, to avoid unnecessary speech recognition.
 */
const getTextOverride = (rule: ResponseRule | null): string | undefined =>
  rule?.text ?? (rule?.drop || rule?.close || rule?.silent ? "" : undefined);
