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

export interface UsageStatistics {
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

/** The credentials that the sign-in page passes to the main app. */
export interface Credentials {
  user_id: string;
  email: string;
  access_token: string;
  refresh_token: string;
}

const CREATE_TABLES_SQL = `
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

/**
 * Average typing speed on a phone. It is used to estimate how much time users save by dictating.
 */
const AVERAGE_TYPING_WORDS_PER_MINUTE = 40;

/** The server's SQLite database. All parameters named `id` are account IDs. */
export class Accounts {
  readonly #database: Sqlite;
  #privateKey: Promise<KeyObject> | undefined;

  /** Without a `dataFolder`, the data is kept only in memory. */
  constructor(
    dataFolder: string | undefined,
    private readonly now: () => number,
  ) {
    if (dataFolder) mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
    this.#database = new Sqlite(dataFolder ? join(dataFolder, "talvoran.sqlite") : ":memory:");
    this.#database.pragma("journal_mode = WAL");
    this.#database.pragma("foreign_keys = ON");
    this.#database.exec(CREATE_TABLES_SQL);
  }

  close(): void {
    this.#database.close();
  }

  /**
   * Returns new credentials for the account with this e-mail address. Creates the account if
   * necessary.
   */
  signIn(email: string): Credentials {
    const canonicalEmail = email.trim().toLowerCase();
    const user_id = this.findIdByEmail(canonicalEmail) ?? this.#createAccount(canonicalEmail);
    const [access_token, refresh_token] = [createToken(), createToken()];
    // Requests contain only the refresh token, so the access token doesn't have to be stored.
    this.#runStatement("INSERT INTO tokens VALUES (?, ?)", sha256(refresh_token), user_id);
    return { user_id, email: canonicalEmail, access_token, refresh_token };
  }

  signOut(id: string): void {
    this.#runStatement("DELETE FROM tokens WHERE account = ?", id);
  }

  delete(id: string): void {
    this.#runStatement("DELETE FROM accounts WHERE id = ?", id);
  }

  deleteAll(): void {
    this.#runStatement("DELETE FROM accounts");
  }

  findIdByEmail(email: string): string | null {
    return this.#selectValue("SELECT id FROM accounts WHERE email = ?", email.trim().toLowerCase());
  }

  findIdByToken(token: string): string | null {
    return this.#selectValue("SELECT account FROM tokens WHERE hash = ?", sha256(token));
  }

  exists(id: string): boolean {
    return this.#selectValue("SELECT id FROM accounts WHERE id = ?", id) !== null;
  }

  /**
   * The RSA key that decrypts telemetry. It is loaded on first use, because generating a new key is
   * slow.
   */
  get privateKey(): Promise<KeyObject> {
    this.#privateKey ??= this.#loadPrivateKey();
    return this.#privateKey;
  }

  async getUserRecord(id: string): Promise<JsonRecord> {
    const email = this.#selectValue("SELECT email FROM accounts WHERE id = ?", id);
    const publicKey = createPublicKey(await this.privateKey);
    const rsa_public_key = publicKey.export({ type: "spki", format: "pem" });
    return { email, rsa_public_key, ...this.#getStoredUserRecord(id) };
  }

  updateUserRecord(id: string, changes: JsonRecord): void {
    const record = { ...this.#getStoredUserRecord(id), ...changes };
    this.#runStatement("UPDATE accounts SET record = ? WHERE id = ?", JSON.stringify(record), id);
  }

  finishOnboarding(id: string, platform: string): void {
    const { onboarding } = this.#getStoredUserRecord(id);
    this.updateUserRecord(id, {
      onboarding: { ...(isRecord(onboarding) ? onboarding : {}), [platform]: { completed: true } },
    });
  }

  // Usage statistics

  /** Returns the statistics that were set with `setUsage`, plus all recordings since then. */
  getUsage(id: string): UsageStatistics {
    const baseUsage = this.#selectJson<UsageStatistics>(
      "SELECT usage FROM accounts WHERE id = ?",
      id,
    );
    const recordedUsage = this.#database
      .prepare<[string], { results: number; words: number; seconds: number }>(
        `SELECT count(*) AS results, total(words) AS words, total(seconds) AS seconds
         FROM results WHERE account = ?`,
      )
      .get(id);
    if (baseUsage && !recordedUsage?.results) return baseUsage;
    const words = (baseUsage?.total_words ?? 0) + (recordedUsage?.words ?? 0);
    const seconds = (baseUsage?.total_audio_seconds ?? 0) + (recordedUsage?.seconds ?? 0);
    const minutes = seconds / 60;
    return {
      total_words: words,
      total_audio_seconds: Math.round(seconds),
      avg_wpm: minutes ? Math.round(words / minutes) : 0,
      mins_saved: Math.max(0, Math.round(words / AVERAGE_TYPING_WORDS_PER_MINUTE - minutes)),
    };
  }

  setUsage(id: string, usage: UsageStatistics): void {
    this.#runStatement("DELETE FROM results WHERE account = ?", id);
    this.#runStatement("UPDATE accounts SET usage = ? WHERE id = ?", JSON.stringify(usage), id);
  }

  /**
   * Adds a recording to the usage statistics, unless it has already been counted. The apps can send
   * a recording twice: over the WebSocket and as an upload.
   */
  recordUsage(id: string, audioId: string, text: string, seconds: number): void {
    const words = [...WORD_SEGMENTER.segment(text)].filter((segment) => segment.isWordLike).length;
    const sql = "INSERT INTO results VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING";
    if (this.exists(id)) this.#runStatement(sql, id, audioId, words, seconds);
  }

  // Dictionary

  getDictionary(id: string): DictionaryWord[] {
    return this.#database
      .prepare<[string], { id: string; term: string; auto: number }>(
        "SELECT id, term, auto FROM dictionary WHERE account = ? ORDER BY number DESC",
      )
      .all(id)
      .map((row) => ({ user_dictionary_id: row.id, term: row.term, auto: row.auto === 1 }));
  }

  addWord(id: string, term: string, auto = false): void {
    const sql = "INSERT INTO dictionary (id, account, term, auto) VALUES (?, ?, ?, ?)";
    this.#runStatement(sql, randomUUID(), id, term, auto ? 1 : 0);
  }

  /** Returns false if the account has no word with this ID. */
  updateWord(id: string, wordId: string, term: string): boolean {
    return this.#runStatement(
      "UPDATE dictionary SET term = ? WHERE id = ? AND account = ?",
      term,
      wordId,
      id,
    );
  }

  deleteWord(id: string, wordId: string): boolean {
    return this.#runStatement("DELETE FROM dictionary WHERE id = ? AND account = ?", wordId, id);
  }

  // Settings

  getOutputLanguages(id: string): JsonRecord {
    return this.#selectJson("SELECT output_languages FROM accounts WHERE id = ?", id) ?? {};
  }

  setOutputLanguages(id: string, map: JsonRecord): void {
    this.#runStatement(
      "UPDATE accounts SET output_languages = ? WHERE id = ?",
      JSON.stringify(map),
      id,
    );
  }

  getKeyboardSettings(id: string): KeyboardSettings {
    return {
      version: this.#selectValue("SELECT keyboard_version FROM accounts WHERE id = ?", id) ?? 0,
      settings: this.#selectJson("SELECT keyboard_settings FROM accounts WHERE id = ?", id),
    };
  }

  setKeyboardSettings(id: string, settings: JsonRecord): KeyboardSettings {
    const { updated_at: _, ...storedSettings } = settings;
    const version = Math.max(this.now(), this.getKeyboardSettings(id).version + 1);
    this.#runStatement(
      "UPDATE accounts SET keyboard_settings = ?, keyboard_version = ? WHERE id = ?",
      JSON.stringify(storedSettings),
      version,
      id,
    );
    return { version, settings: storedSettings };
  }

  // Surveys and feedback

  getSurveys(id: string, type: string): JsonRecord[] {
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
    this.#runStatement("INSERT INTO surveys VALUES (?, ?, ?, ?)", surveyId, id, type, text);
    return surveyId;
  }

  deleteSurveys(id: string): void {
    this.#runStatement("DELETE FROM surveys WHERE account = ?", id);
  }

  addFeedback(id: string, record: JsonRecord, audioSize: number): void {
    const sql = "INSERT INTO feedback (account, record, audio_size) VALUES (?, ?, ?)";
    this.#runStatement(sql, id, JSON.stringify(record), audioSize);
  }

  #createAccount(email: string): string {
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
    this.#runStatement(sql, id, email, JSON.stringify(record));
    return id;
  }

  #getStoredUserRecord(id: string): JsonRecord {
    return this.#selectJson("SELECT record FROM accounts WHERE id = ?", id) ?? {};
  }

  async #loadPrivateKey(): Promise<KeyObject> {
    const readStoredKey = () =>
      this.#selectValue<string>("SELECT value FROM server WHERE name = 'rsa'");
    const storedKey = readStoredKey();
    if (storedKey) return createPrivateKey(storedKey);
    const { privateKey } = await promisify(generateKeyPair)("rsa", { modulusLength: 2048 });
    const newKey = privateKey.export({ type: "pkcs8", format: "pem" });
    // Another server with the same data folder may have stored a key in the meantime.
    this.#runStatement("INSERT INTO server VALUES ('rsa', ?) ON CONFLICT DO NOTHING", newKey);
    return createPrivateKey(readStoredKey() ?? newKey);
  }

  /** Runs a statement and returns whether it has changed any rows. */
  #runStatement(sql: string, ...values: unknown[]): boolean {
    return this.#database.prepare(sql).run(...values).changes > 0;
  }

  #selectValue<Value>(sql: string, ...values: unknown[]): Value | null {
    return (
      (this.#database
        .prepare(sql)
        .pluck()
        .get(...values) as Value | undefined) ?? null
    );
  }

  #selectJson<Value = JsonRecord>(sql: string, ...values: unknown[]): Value | null {
    return JSON.parse(this.#selectValue<string>(sql, ...values) ?? "null");
  }
}

/** Splits texts into words, even in languages that are written without spaces. */
const WORD_SEGMENTER = new Intl.Segmenter("en", { granularity: "word" });

const createToken = () => randomBytes(32).toString("base64url");
