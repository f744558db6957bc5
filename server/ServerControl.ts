import type { JsonRecord } from "./json";

export type SocketStage = "open" | "start_audio" | "clip" | "end_audio" | "result";

export interface ServerMessage {
  K: string;
  V: JsonRecord;
}

/**
 * Changes the server's response to certain requests, so that tests and developers can see how the
 * apps react.
 */
export interface ResponseRule {
  /** The HTTP path to match, "*" for all HTTP paths, or "/ws/rt_voice_flow" for the WebSocket. */
  path: string;
  /** The step of a dictation at which the rule applies. Required for the WebSocket. */
  at?: SocketStage;
  /** How many matching requests to skip before the rule applies. */
  skip?: number;
  /** How many requests the rule applies to: 1 by default, 0 for no limit. */
  times?: number;
  /** Delays the response by this many milliseconds. */
  delay?: number;
  /**
   * Responds with this HTTP status, `body` and content type (`type`) instead of handling the
   * request.
   */
  status?: number;
  body?: unknown;
  type?: string;
  /**
   * Increases the version of the stored keyboard settings just before the request is handled, so
   * that the request fails with a version conflict.
   */
  conflict?: boolean;
  /**
   * The text to return instead of the recognised speech. Add the rule before the recording starts.
   */
  text?: string;
  /** Suppresses the server's response at this step. */
  silent?: boolean;
  /** Additional messages to send before the response. */
  send?: ServerMessage[];
  close?: { code?: number; reason?: string };
  /** Drops the connection without handling the request. */
  drop?: boolean;
  /** Handles the request, then drops the connection without responding. */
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

/** Empty, so that the apps display their built-in onboarding texts. */
const DEFAULT_ONBOARDING_TEXTS = { en: {} };

/** Lets tests and developers change the behaviour of the running server and read its log. */
export class ServerControl {
  /** Difference between the server's clock and the real time, in milliseconds. */
  clockOffsetMs = 0;
  /** Onboarding texts, keyed by language tag and name. */
  onboardingTexts: JsonRecord = DEFAULT_ONBOARDING_TEXTS;
  #rules: { rule: ResponseRule; skip: number; times: number }[] = [];
  #log: LogEntry[] = [];
  #entryCount = 0;

  constructor(private readonly clock: () => number) {}

  readonly now = (): number => this.clock() + this.clockOffsetMs;

  resetToDefaults(): void {
    this.clockOffsetMs = 0;
    this.onboardingTexts = DEFAULT_ONBOARDING_TEXTS;
    this.#rules = [];
    this.#log = [];
  }

  addRule(rule: ResponseRule): void {
    this.#rules.push({ rule, skip: rule.skip ?? 0, times: rule.times ?? 1 });
  }

  /**
   * Returns the rule for this request or dictation step, or null if none applies. Counts the
   * request towards `skip` and `times`.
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

  /** Like `consumeRule`, but doesn't count the request. */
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
