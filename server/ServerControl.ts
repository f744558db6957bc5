import type { JsonRecord } from "./json";

export type SocketStage = "open" | "start_audio" | "clip" | "end_audio" | "result";

export interface ServerMessage {
  K: string;
  V: JsonRecord;
}

/** Changes coming answers, so that tests and people can see what the apps make of them. */
export interface ResponseRule {
  /** An HTTP path, "*" for all of them, or "/ws/rt_voice_flow". */
  path: string;
  /** Where in a dictation; for the socket only. */
  at?: SocketStage;
  /** Lets so many go by first. */
  skip?: number;
  /** Holds so many times; 0 for ever. */
  times?: number;
  /** Waits so many milliseconds, then goes on. */
  delay?: number;
  /** This reply instead; the request is not carried out. */
  status?: number;
  body?: unknown;
  type?: string;
  /** The stored keyboard settings change just before the write is judged. */
  conflict?: boolean;
  /** Answered without listening. Set it before somebody speaks. */
  text?: string;
  /** No answer to this step. */
  silent?: boolean;
  /** Sent before the answer. */
  send?: ServerMessage[];
  close?: { code?: number; reason?: string };
  /** Cuts the connection. */
  drop?: boolean;
  /** Carries the request out, and then cuts the connection. */
  dropResponse?: boolean;
}

export interface LogEntry {
  number: number;
  time: number;
  path: string;
  status: number | null;
  user_id: string | null;
  signature: "valid" | "wrong" | "missing";
  payload: unknown;
  body?: unknown;
  message?: unknown;
}

const MAX_LOG_ENTRIES = 500;

/** Nothing in it, so the apps show texts of their own. */
const DEFAULT_ONBOARDING_TEXTS = { en: {} };

/** What development and tests can change and see while the server runs. */
export class ServerControl {
  /** Milliseconds added to the server's clock. */
  clockOffsetMs = 0;
  /** Language tag, then name and text. */
  onboardingTexts: JsonRecord = DEFAULT_ONBOARDING_TEXTS;
  #rules: { rule: ResponseRule; skip: number; times: number }[] = [];
  #log: LogEntry[] = [];
  #entryCount = 0;

  constructor(private readonly clock: () => number) {}

  readonly now = (): number => this.clock() + this.clockOffsetMs;

  reset(): void {
    this.clockOffsetMs = 0;
    this.onboardingTexts = DEFAULT_ONBOARDING_TEXTS;
    this.#rules = [];
    this.#log = [];
  }

  addRule(rule: ResponseRule): void {
    this.#rules.push({ rule, skip: rule.skip ?? 0, times: rule.times ?? 1 });
  }

  /** The rule that holds for this step, if there is one; it is used up by that. */
  consumeRule(path: string, stage?: SocketStage): ResponseRule | null {
    for (const entry of this.#findRules(path, stage)) {
      if (entry.skip > 0) {
        entry.skip--;
        continue;
      }
      if (entry.times === 1) this.#rules = this.#rules.filter((other) => other !== entry);
      else if (entry.times > 1) entry.times--;
      return entry.rule;
    }
    return null;
  }

  /** What `take` would answer. */
  peekRule(path: string, stage?: SocketStage): ResponseRule | null {
    return this.#findRules(path, stage).find((entry) => entry.skip === 0)?.rule ?? null;
  }

  #findRules(path: string, stage?: SocketStage) {
    return this.#rules.filter(
      ({ rule }) => rule.at === stage && (rule.path === path || (rule.path === "*" && !stage)),
    );
  }

  addLogEntry(entry: Omit<LogEntry, "number" | "time">): void {
    this.#log.push({ number: ++this.#entryCount, time: this.now(), ...entry });
    if (this.#log.length > MAX_LOG_ENTRIES) this.#log.shift();
  }

  getLog(since = 0): LogEntry[] {
    return this.#log.filter((entry) => entry.number > since);
  }
}
