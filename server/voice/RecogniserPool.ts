import { type ChildProcess, fork } from "node:child_process";
import { availableParallelism } from "node:os";
import { join } from "node:path";
import {
  type Grammar,
  NOT_INSTALLED_EXIT_CODE,
  type RecogniserMessage,
  type RecognitionResult,
} from "./recogniserMessages";

/** The packages for speech recognition are not installed. */
export class RecogniserMissingError extends Error {}

/**
 * How long an idle process is kept for the next utterance. If it is the only process, it is always
 * kept.
 */
const IDLE_TIMEOUT_MS = 30_000;

/** An utterance may make the recogniser crash, so it is not retried forever. */
const MAX_ATTEMPTS = 2;

const MAX_PROCESSES = availableParallelism();

/** A piece of speech without a long pause. It is recognised while its audio is still arriving. */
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
    // Prevents an unhandled rejection. The caller of `finish()` receives the error.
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
 * Recognises each utterance in its own process. There is at most one process per core; further
 * utterances are queued.
 */
export class RecogniserPool {
  readonly #activeUtterances = new Map<ChildProcess, Utterance>();
  readonly #idleTimers = new Map<ChildProcess, ReturnType<typeof setTimeout>>();
  readonly #queuedUtterances: Utterance[] = [];
  #isMissing = false;
  #isClosed = false;

  /**
   * Starts a process in advance, because loading the model takes a moment. Call this when the user
   * may be about to speak.
   */
  warmUp(): void {
    const canStartProcess = !this.#isMissing && this.#activeUtterances.size < MAX_PROCESSES;
    if (canStartProcess && this.#idleTimers.size === 0) this.#keepIdle(this.#startProcess());
  }

  startUtterance(voice: Int16Array, grammar?: Grammar): Utterance {
    const utterance = new Utterance(voice, grammar);
    this.#assignProcess(utterance);
    return utterance;
  }

  close(): void {
    this.#isClosed = true;
    for (const process of [...this.#activeUtterances.keys(), ...this.#idleTimers.keys()])
      process.kill();
  }

  #assignProcess(utterance: Utterance): void {
    if (this.#isMissing) {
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
      this.#keepIdle(process);
      if (next) this.#assignProcess(next);
    });
    process.on("error", () => {
      // Without a process ID, the process has never started. Otherwise, "exit" follows when the
      // process ends, and the utterance is sent to another process.
      if (process.pid === undefined) this.#handleExit(process, null);
    });
    process.on("exit", (code) => this.#handleExit(process, code));
    return process;
  }

  #keepIdle(process: ChildProcess): void {
    const idleTimer = setTimeout(() => {
      if (this.#activeUtterances.size + this.#idleTimers.size === 1) return;
      this.#idleTimers.delete(process);
      process.kill();
    }, IDLE_TIMEOUT_MS);
    this.#idleTimers.set(process, idleTimer);
  }

  #handleExit(process: ChildProcess, code: number | null): void {
    const utterance = this.#activeUtterances.get(process);
    clearTimeout(this.#idleTimers.get(process));
    this.#idleTimers.delete(process);
    this.#activeUtterances.delete(process);
    if (code === NOT_INSTALLED_EXIT_CODE) this.#isMissing = true;
    const unfinished = utterance
      ? [utterance, ...this.#queuedUtterances.splice(0)]
      : this.#queuedUtterances.splice(0);
    for (const pendingUtterance of unfinished) {
      pendingUtterance.process = null;
      if (this.#isClosed || pendingUtterance.attempts === MAX_ATTEMPTS)
        pendingUtterance.reject(new Error("Speech recognition has failed."));
      else this.#assignProcess(pendingUtterance);
    }
  }
}
