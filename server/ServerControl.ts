import type { JsonRecord } from "./json";

export type SocketStage = "open" | "start_audio" | "clip" | "end_audio" | "result";

export interface ServerMessage {
  K: string;
  V: JsonRecord;
}

/**
 * Changes the next responses of the server, so that tests and developers can see how the apps
 * react.
 */
export interface ResponseRule {
  /** An HTTP path, "*" for all HTTP paths, or "/ws/rt_voice_flow" for the WebSocket. */
  path: string;
  /** The step of a dictation at which the rule applies. Required for the WebSocket. */
  at?: SocketStage;
  /** How many matching requests to ignore before the rule applies. */
  skip?: number;
  /** How often the rule applies: once by default, without limit if this is 0. */
  times?: number;
  /** Delays the response by this many milliseconds. */
  delay?: number;
  /** Sends this status, with `body` and `type`, instead of handling the request. */
  status?: number;
  body?: unknown;
  type?: string;
  /**
   * Changes the stored keyboard settings just before the request is handled, which causes a
   * conflict.
   */
  conflict?: boolean;
  /**
   * The result of the dictation. No speech is recognised. Add the rule before the recording starts.
   */
  text?: string;
  /** Sends no response at this step. */
  silent?: boolean;
  /** Messages that are sent before the response. */
  send?: ServerMessage[];
  close?: { code?: number; reason?: string };
  /** Drops the connection without handling the request. */
  drop?: boolean;
  /** Handles the request, but drops the connection instead of sending the response. */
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

/** Contains no texts, so the apps show their own. */
const DEFAULT_ONBOARDING_TEXTS = { en: {} };

/** Lets tests and developers change the behaviour of the running server and read its log. */
export class ServerControl {
  /** Milliseconds added to the server's clock. */
  clockOffsetMs = 0;
  /** Texts by language tag, then by name. */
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

  /**
   * Returns the rule for this request or step, and counts it as used. Returns null if there is
   * none.
   */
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

  /** Returns the rule that `consumeRule` would return, without using it. */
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
