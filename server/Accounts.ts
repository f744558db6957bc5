import {
  createPrivateKey,
  createPublicKey,
  generateKeyPair,
  type KeyObject,
  randomBytes,
  randomUUID,
} from "node:crypto";
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { sha256 } from "./crypto";
import { isRecord, type JsonRecord } from "./json";
import { Sqlite } from "./Sqlite";

export interface Usage {
  total_words: number;
  total_audio_seconds: number;
  avg_wpm: number;
  mins_saved: number;
}

export interface DictionaryWord {
  user_dictionary_id: string;
  term: string;
  auto: boolean;
}

export interface KeyboardSettings {
  version: number;
  settings: JsonRecord | null;
}

/** What a sign-in page hands to the app. */
export interface SignIn {
  user_id: string;
  email: string;
  access_token: string;
  refresh_token: string;
}

const TABLES = `
  CREATE TABLE IF NOT EXISTS accounts (
    id TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, record TEXT NOT NULL,
    usage TEXT, output_languages TEXT NOT NULL DEFAULT '{}',
    keyboard_settings TEXT, keyboard_version INTEGER NOT NULL DEFAULT 0);
  CREATE TABLE IF NOT EXISTS tokens (
    hash BLOB PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE);
  CREATE TABLE IF NOT EXISTS results (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, audio_id TEXT NOT NULL,
    words INTEGER NOT NULL, seconds REAL NOT NULL, PRIMARY KEY (account, audio_id));
  CREATE TABLE IF NOT EXISTS dictionary (
    number INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE,
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    term TEXT NOT NULL, auto INTEGER NOT NULL DEFAULT 0, UNIQUE (account, term));
  CREATE TABLE IF NOT EXISTS surveys (
    id TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    type TEXT NOT NULL, answers TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS feedback (
    id INTEGER PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    record TEXT NOT NULL, audio_size INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS server (name TEXT PRIMARY KEY, value TEXT NOT NULL);
`;

/** Words a minute that people type on a phone. */
const TYPING_SPEED = 40;

/** Everything the server keeps, by the id of the account it belongs to. */
export class Accounts {
  readonly #database: Sqlite;
  #privateKey: Promise<KeyObject> | undefined;

  /** Without a folder all is kept in memory. */
  constructor(
    folder: string | undefined,
    private readonly now: () => number,
  ) {
    if (folder) mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.#database = new Sqlite(folder ? join(folder, "talvoran.sqlite") : ":memory:");
    this.#database.pragma("journal_mode = WAL");
    this.#database.pragma("foreign_keys = ON");
    this.#database.exec(TABLES);
  }

  close(): void {
    this.#database.close();
  }

  /** Makes the account when the address is new. */
  signIn(email: string): SignIn {
    const address = email.trim().toLowerCase();
    const user_id = this.find(address) ?? this.#create(address);
    const [access_token, refresh_token] = [newToken(), newToken()];
    // Requests carry the refresh token alone, so the other one need not be known again.
    this.#run("INSERT INTO tokens VALUES (?, ?)", sha256(refresh_token), user_id);
    return { user_id, email: address, access_token, refresh_token };
  }

  signOut(id: string): void {
    this.#run("DELETE FROM tokens WHERE account = ?", id);
  }

  delete(id: string): void {
    this.#run("DELETE FROM accounts WHERE id = ?", id);
  }

  deleteAll(): void {
    this.#run("DELETE FROM accounts");
  }

  find(email: string): string | null {
    return this.#value("SELECT id FROM accounts WHERE email = ?", email.trim().toLowerCase());
  }

  withToken(token: string): string | null {
    return this.#value("SELECT account FROM tokens WHERE hash = ?", sha256(token));
  }

  exists(id: string): boolean {
    return this.#value("SELECT id FROM accounts WHERE id = ?", id) !== null;
  }

  /** Opens telemetry. It takes a while to make, so that waits until somebody needs it. */
  get privateKey(): Promise<KeyObject> {
    this.#privateKey ??= this.#loadKey();
    return this.#privateKey;
  }

  async userRecord(id: string): Promise<JsonRecord> {
    const email = this.#value("SELECT email FROM accounts WHERE id = ?", id);
    const publicKey = createPublicKey(await this.privateKey);
    const rsa_public_key = publicKey.export({ type: "spki", format: "pem" });
    return { email, rsa_public_key, ...this.#record(id) };
  }

  changeUserRecord(id: string, change: JsonRecord): void {
    const record = { ...this.#record(id), ...change };
    this.#run("UPDATE accounts SET record = ? WHERE id = ?", JSON.stringify(record), id);
  }

  finishOnboarding(id: string, platform: string): void {
    const { onboarding } = this.#record(id);
    this.changeUserRecord(id, {
      onboarding: { ...(isRecord(onboarding) ? onboarding : {}), [platform]: { completed: true } },
    });
  }

  // Use

  /** The recordings that came in since are counted on top of the figures that were set. */
  usage(id: string): Usage {
    const set = this.#json<Usage>("SELECT usage FROM accounts WHERE id = ?", id);
    const counted = this.#database
      .prepare<[string], { results: number; words: number; seconds: number }>(
        `SELECT count(*) AS results, total(words) AS words, total(seconds) AS seconds
         FROM results WHERE account = ?`,
      )
      .get(id);
    if (set && !counted?.results) return set;
    const words = (set?.total_words ?? 0) + (counted?.words ?? 0);
    const seconds = (set?.total_audio_seconds ?? 0) + (counted?.seconds ?? 0);
    const minutes = seconds / 60;
    return {
      total_words: words,
      total_audio_seconds: Math.round(seconds),
      avg_wpm: minutes ? Math.round(words / minutes) : 0,
      mins_saved: Math.max(0, Math.round(words / TYPING_SPEED - minutes)),
    };
  }

  setUsage(id: string, usage: Usage): void {
    this.#run("DELETE FROM results WHERE account = ?", id);
    this.#run("UPDATE accounts SET usage = ? WHERE id = ?", JSON.stringify(usage), id);
  }

  /** A recording may come in twice, over the socket and again by an upload. */
  countResult(id: string, audioId: string, text: string, seconds: number): void {
    const words = [...WORDS.segment(text)].filter((each) => each.isWordLike).length;
    const sql = "INSERT INTO results VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING";
    if (this.exists(id)) this.#run(sql, id, audioId, words, seconds);
  }

  // Dictionary

  dictionary(id: string): DictionaryWord[] {
    return this.#database
      .prepare<[string], { id: string; term: string; auto: number }>(
        "SELECT id, term, auto FROM dictionary WHERE account = ? ORDER BY number DESC",
      )
      .all(id)
      .map((row) => ({ user_dictionary_id: row.id, term: row.term, auto: row.auto === 1 }));
  }

  addWord(id: string, term: string, auto = false): void {
    const sql = "INSERT INTO dictionary (id, account, term, auto) VALUES (?, ?, ?, ?)";
    this.#run(sql, randomUUID(), id, term, auto ? 1 : 0);
  }

  /** False when the account has no such word. */
  changeWord(id: string, wordId: string, term: string): boolean {
    return this.#run(
      "UPDATE dictionary SET term = ? WHERE id = ? AND account = ?",
      term,
      wordId,
      id,
    );
  }

  deleteWord(id: string, wordId: string): boolean {
    return this.#run("DELETE FROM dictionary WHERE id = ? AND account = ?", wordId, id);
  }

  // Settings

  outputLanguages(id: string): JsonRecord {
    return this.#json("SELECT output_languages FROM accounts WHERE id = ?", id) ?? {};
  }

  setOutputLanguages(id: string, map: JsonRecord): void {
    this.#run("UPDATE accounts SET output_languages = ? WHERE id = ?", JSON.stringify(map), id);
  }

  keyboardSettings(id: string): KeyboardSettings {
    return {
      version: this.#value("SELECT keyboard_version FROM accounts WHERE id = ?", id) ?? 0,
      settings: this.#json("SELECT keyboard_settings FROM accounts WHERE id = ?", id),
    };
  }

  setKeyboardSettings(id: string, settings: JsonRecord): KeyboardSettings {
    const { updated_at: _, ...stored } = settings;
    const version = Math.max(this.now(), this.keyboardSettings(id).version + 1);
    this.#run(
      "UPDATE accounts SET keyboard_settings = ?, keyboard_version = ? WHERE id = ?",
      JSON.stringify(stored),
      version,
      id,
    );
    return { version, settings: stored };
  }

  // Surveys and feedback

  surveys(id: string, type: string): JsonRecord[] {
    return this.#database
      .prepare<[string, string], { id: string }>(
        "SELECT id FROM surveys WHERE account = ? AND type = ?",
      )
      .all(id, type)
      .map((row) => ({ survey_id: row.id, survey_type: type }));
  }

  addSurvey(id: string, type: string, answers: unknown): string {
    const surveyId = randomUUID();
    const text = JSON.stringify(answers ?? null);
    this.#run("INSERT INTO surveys VALUES (?, ?, ?, ?)", surveyId, id, type, text);
    return surveyId;
  }

  deleteSurveys(id: string): void {
    this.#run("DELETE FROM surveys WHERE account = ?", id);
  }

  addFeedback(id: string, record: JsonRecord, audioSize: number): void {
    const sql = "INSERT INTO feedback (account, record, audio_size) VALUES (?, ?, ?)";
    this.#run(sql, id, JSON.stringify(record), audioSize);
  }

  #create(email: string): string {
    const id = randomUUID();
    const record = {
      user_id: id,
      client_user_id: randomUUID(),
      created_at: new Date(this.now()).toISOString(),
      locale: "",
      onboarding: {},
      translation_settings: { target_languages: [] },
      adjust_user_key: randomUUID(),
    };
    const sql = "INSERT INTO accounts (id, email, record) VALUES (?, ?, ?)";
    this.#run(sql, id, email, JSON.stringify(record));
    return id;
  }

  #record(id: string): JsonRecord {
    return this.#json("SELECT record FROM accounts WHERE id = ?", id) ?? {};
  }

  async #loadKey(): Promise<KeyObject> {
    const stored = () => this.#value<string>("SELECT value FROM server WHERE name = 'rsa'");
    const text = stored();
    if (text) return createPrivateKey(text);
    const { privateKey } = await promisify(generateKeyPair)("rsa", { modulusLength: 2048 });
    const made = privateKey.export({ type: "pkcs8", format: "pem" });
    // Another server may have kept one in the same folder meanwhile.
    this.#run("INSERT INTO server VALUES ('rsa', ?) ON CONFLICT DO NOTHING", made);
    return createPrivateKey(stored() ?? made);
  }

  /** Whether anything has changed. */
  #run(sql: string, ...values: unknown[]): boolean {
    return this.#database.prepare(sql).run(...values).changes > 0;
  }

  #value<Value>(sql: string, ...values: unknown[]): Value | null {
    return (
      (this.#database
        .prepare(sql)
        .pluck()
        .get(...values) as Value | undefined) ?? null
    );
  }

  #json<Value = JsonRecord>(sql: string, ...values: unknown[]): Value | null {
    return JSON.parse(this.#value<string>(sql, ...values) ?? "null");
  }
}

/** Also finds the words of languages without blanks. */
const WORDS = new Intl.Segmenter("en", { granularity: "word" });

const newToken = () => randomBytes(32).toString("base64url");
