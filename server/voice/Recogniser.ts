import { type ChildProcess, fork } from "node:child_process";
import { availableParallelism } from "node:os";
import { join } from "node:path";
import { type Grammar, type Heard, NOT_INSTALLED, type ToRecogniser } from "./recogniserMessages";

/** The packages that it needs are not installed. */
export class RecogniserMissing extends Error {}

/** A process is kept so long for the next utterance; the last one for good. */
const IDLE_MILLISECONDS = 30_000;

/** An utterance may be what crashes the library, so it is not tried for ever. */
const ATTEMPTS = 2;

const MOST_PROCESSES = availableParallelism();

/** What is spoken without a break; it is recognised while it still comes in. */
export class Utterance {
  readonly sent: ToRecogniser[] = [];
  attempts = 0;
  process: ChildProcess | null = null;
  resolve: (heard: Heard) => void = () => {};
  reject: (reason: Error) => void = () => {};
  readonly #answer = new Promise<Heard>((resolve, reject) => {
    this.resolve = resolve;
    this.reject = reject;
  });

  constructor(voice: Int16Array, grammar?: Grammar) {
    // Whoever ends the utterance hears of a failure.
    this.#answer.catch(() => {});
    this.#send({ type: "begin", voice, grammar });
  }

  feed(samples: Int16Array): void {
    this.#send({ type: "feed", samples });
  }

  end(): Promise<Heard> {
    this.#send({ type: "end" });
    return this.#answer;
  }

  #send(message: ToRecogniser): void {
    this.sent.push(message);
    this.process?.send(message);
  }
}

/** Gives each utterance a process; when every core has one, the next ones wait. */
export class Recogniser {
  readonly #busy = new Map<ChildProcess, Utterance>();
  readonly #idle = new Map<ChildProcess, ReturnType<typeof setTimeout>>();
  readonly #waiting: Utterance[] = [];
  #isMissing = false;
  #isClosed = false;

  /** The model takes a moment to load: call this as soon as somebody may speak. */
  warmUp(): void {
    const hasRoom = !this.#isMissing && this.#busy.size < MOST_PROCESSES;
    if (hasRoom && this.#idle.size === 0) this.#rest(this.#start());
  }

  begin(voice: Int16Array, grammar?: Grammar): Utterance {
    const utterance = new Utterance(voice, grammar);
    this.#place(utterance);
    return utterance;
  }

  close(): void {
    this.#isClosed = true;
    for (const process of [...this.#busy.keys(), ...this.#idle.keys()]) process.kill();
  }

  #place(utterance: Utterance): void {
    if (this.#isMissing) {
      utterance.reject(new RecogniserMissing());
      return;
    }
    const [idle] = this.#idle.keys();
    if (!idle && this.#busy.size >= MOST_PROCESSES) {
      this.#waiting.push(utterance);
      return;
    }
    const process = idle ?? this.#start();
    clearTimeout(this.#idle.get(process));
    this.#idle.delete(process);
    this.#busy.set(process, utterance);
    utterance.process = process;
    utterance.attempts++;
    for (const message of utterance.sent) process.send(message);
  }

  #start(): ChildProcess {
    const process = fork(join(import.meta.dirname, "recogniserProcess.ts"), {
      cwd: import.meta.dirname,
      execArgv: ["--import", "tsx"],
      serialization: "advanced",
    });
    process.on("message", (heard: Heard) => {
      this.#busy.get(process)?.resolve(heard);
      this.#busy.delete(process);
      const next = this.#waiting.shift();
      this.#rest(process);
      if (next) this.#place(next);
    });
    process.on("error", () => {
      // Otherwise it says so itself when it has ended, and what it missed is sent again.
      if (process.pid === undefined) this.#ended(process, null);
    });
    process.on("exit", (code) => this.#ended(process, code));
    return process;
  }

  #rest(process: ChildProcess): void {
    const stop = setTimeout(() => {
      if (this.#busy.size + this.#idle.size === 1) return;
      this.#idle.delete(process);
      process.kill();
    }, IDLE_MILLISECONDS);
    this.#idle.set(process, stop);
  }

  #ended(process: ChildProcess, code: number | null): void {
    const utterance = this.#busy.get(process);
    clearTimeout(this.#idle.get(process));
    this.#idle.delete(process);
    this.#busy.delete(process);
    if (code === NOT_INSTALLED) this.#isMissing = true;
    const unheard = utterance ? [utterance, ...this.#waiting.splice(0)] : this.#waiting.splice(0);
    for (const each of unheard) {
      each.process = null;
      if (this.#isClosed || each.attempts === ATTEMPTS)
        each.reject(new Error("Nothing was heard."));
      else this.#place(each);
    }
  }
}
