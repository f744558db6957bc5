import { type ChildProcess, fork } from "node:child_process";
import { availableParallelism } from "node:os";
import { join } from "node:path";
import {
  type Grammar,
  NOT_INSTALLED_EXIT_CODE,
  type RecogniserMessage,
  type RecognitionResult,
} from "./recogniserMessages";

/** Thrown if the packages for speech recognition are not installed. */
export class RecogniserMissingError extends Error {}

/**
 * How long an idle recogniser process is kept running. The last remaining process is never stopped.
 */
const IDLE_TIMEOUT_MS = 30_000;

/**
 * Maximum number of attempts to recognise an utterance. Prevents endless retries if the utterance
 * itself crashes the process.
 */
const MAX_RECOGNITION_ATTEMPTS = 2;

const MAX_PROCESSES = availableParallelism();

/**
 * A section of a recording, usually from one pause to the next. It is recognised while its audio is
 * still arriving.
 */
export class Utterance {
  readonly sentMessages: RecogniserMessage[] = [];
  attempts = 0;
  process: ChildProcess | null = null;
  resolve: (result: RecognitionResult) => void = () => {};
  reject: (reason: Error) => void = () => {};
  readonly #result = new Promise<RecognitionResult>((resolve, reject) => {
    this.resolve = resolve;
    this.reject = reject;
  });

  constructor(voice: Int16Array, grammar?: Grammar) {
    // Prevents an unhandled rejection if recognition fails before `finish()` is called.
    this.#result.catch(() => {});
    this.#send({ type: "begin", voice, grammar });
  }

  addSamples(samples: Int16Array): void {
    this.#send({ type: "feed", samples });
  }

  finish(): Promise<RecognitionResult> {
    this.#send({ type: "end" });
    return this.#result;
  }

  #send(message: RecogniserMessage): void {
    this.sentMessages.push(message);
    this.process?.send(message);
  }
}

/**
 * Recognises speech in child processes, with one utterance per process at a time. There is at most
 * one process per CPU core, and further utterances are queued.
 */
export class RecogniserPool {
  readonly #activeUtterances = new Map<ChildProcess, Utterance>();
  readonly #idleTimers = new Map<ChildProcess, ReturnType<typeof setTimeout>>();
  readonly #queuedUtterances: Utterance[] = [];
  #isRecogniserMissing = false;
  #isClosed = false;

  /**
   * Starts a recogniser process in advance, because loading the speech model takes a moment. Call
   * this when the user is likely to speak soon.
   */
  warmUp(): void {
    const canStartProcess =
      !this.#isRecogniserMissing && this.#activeUtterances.size < MAX_PROCESSES;
    if (canStartProcess && this.#idleTimers.size === 0) this.#addIdleProcess(this.#startProcess());
  }

  startUtterance(voiceSample: Int16Array, grammar?: Grammar): Utterance {
    const utterance = new Utterance(voiceSample, grammar);
    this.#assignProcess(utterance);
    return utterance;
  }

  close(): void {
    this.#isClosed = true;
    for (const process of [...this.#activeUtterances.keys(), ...this.#idleTimers.keys()])
      process.kill();
  }

  #assignProcess(utterance: Utterance): void {
    if (this.#isRecogniserMissing) {
      utterance.reject(new RecogniserMissingError());
      return;
    }
    const [idleProcess] = this.#idleTimers.keys();
    if (!idleProcess && this.#activeUtterances.size >= MAX_PROCESSES) {
      this.#queuedUtterances.push(utterance);
      return;
    }
    const process = idleProcess ?? this.#startProcess();
    clearTimeout(this.#idleTimers.get(process));
    this.#idleTimers.delete(process);
    this.#activeUtterances.set(process, utterance);
    utterance.process = process;
    utterance.attempts++;
    for (const message of utterance.sentMessages) process.send(message);
  }

  #startProcess(): ChildProcess {
    const process = fork(join(import.meta.dirname, "recogniserProcess.ts"), {
      cwd: import.meta.dirname,
      execArgv: ["--import", "tsx"],
      serialization: "advanced",
    });
    process.on("message", (result: RecognitionResult) => {
      this.#activeUtterances.get(process)?.resolve(result);
      this.#activeUtterances.delete(process);
      const next = this.#queuedUtterances.shift();
      this.#addIdleProcess(process);
      if (next) this.#assignProcess(next);
    });
    process.on("error", () => {
      // A process that could not be started has no ID and emits no "exit" event. In all other
      // cases, the "exit" listener sends the utterance to another process.
      if (process.pid === undefined) this.#handleProcessExit(process, null);
    });
    process.on("exit", (code) => this.#handleProcessExit(process, code));
    return process;
  }

  #addIdleProcess(process: ChildProcess): void {
    const idleTimer = setTimeout(() => {
      if (this.#activeUtterances.size + this.#idleTimers.size === 1) return;
      this.#idleTimers.delete(process);
      process.kill();
    }, IDLE_TIMEOUT_MS);
    this.#idleTimers.set(process, idleTimer);
  }

  #handleProcessExit(process: ChildProcess, code: number | null): void {
    const utterance = this.#activeUtterances.get(process);
    clearTimeout(this.#idleTimers.get(process));
    this.#idleTimers.delete(process);
    this.#activeUtterances.delete(process);
    if (code === NOT_INSTALLED_EXIT_CODE) this.#isRecogniserMissing = true;
    const unfinished = utterance
      ? [utterance, ...this.#queuedUtterances.splice(0)]
      : this.#queuedUtterances.splice(0);
    for (const pendingUtterance of unfinished) {
      pendingUtterance.process = null;
      if (this.#isClosed || pendingUtterance.attempts === MAX_RECOGNITION_ATTEMPTS)
        pendingUtterance.reject(new Error("Speech recognition has failed."));
      else this.#assignProcess(pendingUtterance);
    }
  }
}
