import { constants, createCipheriv, publicEncrypt, randomBytes } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { aesJsonEncrypt } from "./crypto";
import { startTalvoranServer } from "./startTalvoranServer";
import { TestClient } from "./testing/TestClient";

async function setUpServer() {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  return { server, client: new TestClient(server) };
}

it("restores accounts, user records and session tokens after a server restart", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "server-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const first = await startTalvoranServer({ dataFolder });
  const { account } = new TestClient(first);
  const record = await first.accounts.getUserRecord(account.user_id);
  await first.close();
  const second = await startTalvoranServer({ dataFolder });
  onTestFinished(() => second.close());
  expect(second.accounts.findIdByToken(account.refresh_token)).toBe(account.user_id);
  expect(await second.accounts.getUserRecord(account.user_id)).toEqual(record);
  expect(second.signIn({ email: account.email.toUpperCase() }).user_id).toBe(account.user_id);
});

it("saves the target languages, the locale and the completed onboarding in the user record", async () => {
  const { client } = await setUpServer();
  await client.post("/user/update_settings", { "translation_settings.target_languages": ["de"] });
  await client.post("/user/update_settings", { "user_info.locale": "fr-FR" });
  await client.post("/user/update_onboarding", { platform: "android", app_version: "0.1.0" });
  expect((await client.get("/user/get_user_info")).body.data).toMatchObject({
    locale: "fr-FR",
    translation_settings: { target_languages: ["de"] },
    onboarding: { android: { completed: true } },
    email: client.account.email,
    rsa_public_key: expect.stringMatching(/^-----BEGIN PUBLIC KEY-----\n/),
  });
  expect((await client.post("/user/update_settings", { "user_info.email": "x" })).status).toBe(400);
});

it("counts a recording in the usage statistics only once, even if it is submitted twice", async () => {
  const { server, client } = await setUpServer();
  const { user_id } = client.account;
  server.accounts.recordUsage(user_id, "a1", "Four words, and more.", 3);
  server.accounts.recordUsage(user_id, "a1", "Four words, and more.", 3);
  server.accounts.recordUsage(user_id, "a2", "word ".repeat(116), 57);
  const { data } = (await client.post("/user/usage_stats")).body;
  expect(data.voice_transcription).toEqual({
    total_words: 120,
    total_audio_seconds: 60,
    avg_wpm: 120,
    mins_saved: 2,
  });
});

it("stores a separate dictionary for each account", async () => {
  const { server, client } = await setUpServer();
  const otherClient = new TestClient(server, "other@example.com");
  const listWords = async (owner: TestClient) =>
    (await owner.get("/user/dictionary/list")).body.data.words as Record<string, string>[];
  const addWord = (term: string) => client.post("/user/dictionary/add", { term });
  expect((await addWord("Talvoran")).status).toBe(200);
  expect((await addWord(" Morvex ")).status).toBe(200);
  for (const term of ["Morvex", " ", "x".repeat(61)]) {
    expect(await addWord(term)).toMatchObject({ status: 400, body: { message: /\w+/ } });
  }
  const [morvex, talvoran] = await listWords(client);
  expect([morvex?.term, talvoran?.term]).toEqual(["Morvex", "Talvoran"]);
  const id = { user_dictionary_id: morvex?.user_dictionary_id };
  expect((await otherClient.post("/user/dictionary/delete", id)).status).toBe(400);
  expect((await client.post("/user/dictionary/update", { ...id, term: "Talvoran" })).status).toBe(
    400,
  );
  expect((await client.post("/user/dictionary/update", { ...id, term: "Morvex II" })).status).toBe(
    200,
  );
  expect((await client.post("/user/dictionary/delete", id)).status).toBe(200);
  expect((await listWords(client)).map((word) => word.term)).toEqual(["Talvoran"]);
  expect(await listWords(otherClient)).toEqual([]);
});

it("rejects a keyboard settings update that is based on an outdated version (status 409)", async () => {
  const { server, client } = await setUpServer();
  const saveSettings = async (version: number, locale: string) => {
    const enabled_keyboards = [{ id: `ime:${locale}` }];
    const body = { local_updated_at: version, keyboard_settings: { enabled_keyboards } };
    const response = await client.post("/user/set_keyboard_settings", body);
    return { status: response.status, ...response.body.data };
  };
  const syncRequest = { keyboard_settings: { local_updated_at: 0 }, unknown: {} };
  const loadSettings = async () =>
    (await client.post("/user/sync_client_settings", syncRequest)).body.data;
  expect(await loadSettings()).toEqual({ keyboard_settings: { updated_at: 0, data: null } });

  const first = await saveSettings(0, "de");
  expect(first).toMatchObject({ status: 200, keyboard_settings: { enabled_keyboards: [{}] } });
  const conflict = await saveSettings(0, "fr");
  expect(conflict).toMatchObject({
    status: 409,
    code: "CLIENT_SETTINGS_VERSION_CONFLICT",
    server_updated_at: (first as { updated_at?: number }).updated_at,
    server_data: { enabled_keyboards: [{ id: "ime:de" }] },
  });
  const version = (conflict as { server_updated_at?: number }).server_updated_at ?? 0;
  expect((await saveSettings(version, "fr")).status).toBe(200);

  server.control.addRule({ path: "/user/set_keyboard_settings", conflict: true });
  const { keyboard_settings } = (await loadSettings()) as {
    keyboard_settings: { updated_at: number };
  };
  expect((await saveSettings(keyboard_settings.updated_at, "es")).status).toBe(409);
});

it("deleting an account closes its WebSocket connections", async () => {
  const { server, client } = await setUpServer();
  const socket = await client.openSocket();
  await client.post("/user/delete_account", { reason: "" });
  expect((await socket.closed).code).toBe(4404);
  expect((await client.get("/user/get_user_info")).status).toBe(401);
  expect(server.accounts.findIdByEmail(client.email)).toBeNull();
});

it("decrypts telemetry that is encrypted with the default AES key or the server's RSA key", async () => {
  const { server, client } = await setUpServer();
  const report = { event_key: "onboarding_step_viewed", data: { step_id: "ü" } };
  const { rsa_public_key } = await server.accounts.getUserRecord(client.account.user_id);
  for (const info of [
    aesJsonEncrypt(report, "dev-default-aes-key"),
    encryptEnvelope(report, String(rsa_public_key)),
  ]) {
    expect((await client.post("/app/metrics_mp", { info })).status).toBe(200);
    expect(server.control.getLog().at(-1)?.body).toEqual({ info: report });
  }
  expect((await client.post("/app/metrics_mp", { info: "plain" })).status).toBe(400);
});

function encryptEnvelope(value: unknown, publicKey: string) {
  const key = randomBytes(32);
  const cipher = createCipheriv("aes-256-gcm", key, Buffer.alloc(12));
  const encrypted = [cipher.update(JSON.stringify(value)), cipher.final(), cipher.getAuthTag()];
  const padding = constants.RSA_PKCS1_OAEP_PADDING;
  return {
    _encrypted: true,
    _v: 1,
    _type: "json",
    _key: publicEncrypt({ key: publicKey, padding, oaepHash: "sha256" }, key).toString("base64"),
    _data: Buffer.concat(encrypted).toString("base64"),
  };
}
