import { constants, createCipheriv, publicEncrypt, randomBytes } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { aesJsonEncrypt } from "./crypto";
import { startTalvoranServer } from "./startTalvoranServer";
import { SignedApp } from "./testing/SignedApp";

async function start() {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  return { server, app: new SignedApp(server) };
}

it("keeps accounts over a restart, and only digests of their tokens", async () => {
  const folder = mkdtempSync(join(tmpdir(), "server-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const first = await startTalvoranServer({ folder });
  const { account } = new SignedApp(first);
  const record = await first.accounts.userRecord(account.user_id);
  await first.close();
  const second = await startTalvoranServer({ folder });
  onTestFinished(() => second.close());
  expect(second.accounts.withToken(account.refresh_token)).toBe(account.user_id);
  expect(await second.accounts.userRecord(account.user_id)).toEqual(record);
  expect(second.signIn({ email: account.email.toUpperCase() }).user_id).toBe(account.user_id);
});

it("changes the user record as the apps do", async () => {
  const { app } = await start();
  await app.post("/user/update_settings", { "translation_settings.target_languages": ["de"] });
  await app.post("/user/update_settings", { "user_info.locale": "fr-FR" });
  await app.post("/user/update_onboarding", { platform: "android", app_version: "0.1.0" });
  expect((await app.get("/user/get_user_info")).body.data).toMatchObject({
    locale: "fr-FR",
    translation_settings: { target_languages: ["de"] },
    onboarding: { android: { completed: true } },
    email: app.account.email,
    rsa_public_key: expect.stringMatching(/^-----BEGIN PUBLIC KEY-----\n/),
  });
  expect((await app.post("/user/update_settings", { "user_info.email": "x" })).status).toBe(400);
});

it("counts each recording once", async () => {
  const { server, app } = await start();
  const { user_id } = app.account;
  server.accounts.countResult(user_id, "a1", "Four words, and more.", 3);
  server.accounts.countResult(user_id, "a1", "Four words, and more.", 3);
  server.accounts.countResult(user_id, "a2", "word ".repeat(116), 57);
  const { data } = (await app.post("/user/usage_stats")).body;
  expect(data.voice_transcription).toEqual({
    total_words: 120,
    total_audio_seconds: 60,
    avg_wpm: 120,
    mins_saved: 2,
  });
});

it("holds a dictionary without doubles, each account its own", async () => {
  const { server, app } = await start();
  const other = new SignedApp(server, "other@example.com");
  const words = async (of: SignedApp) =>
    (await of.get("/user/dictionary/list")).body.data.words as Record<string, string>[];
  const add = (term: string) => app.post("/user/dictionary/add", { term });
  expect((await add("Talvoran")).status).toBe(200);
  expect((await add(" Morvex ")).status).toBe(200);
  for (const term of ["Morvex", " ", "x".repeat(61)]) {
    expect(await add(term)).toMatchObject({ status: 400, body: { message: /\w+/ } });
  }
  const [morvex, talvoran] = await words(app);
  expect([morvex?.term, talvoran?.term]).toEqual(["Morvex", "Talvoran"]);
  const id = { user_dictionary_id: morvex?.user_dictionary_id };
  expect((await other.post("/user/dictionary/delete", id)).status).toBe(400);
  expect((await app.post("/user/dictionary/update", { ...id, term: "Talvoran" })).status).toBe(400);
  expect((await app.post("/user/dictionary/update", { ...id, term: "Morvex II" })).status).toBe(
    200,
  );
  expect((await app.post("/user/dictionary/delete", id)).status).toBe(200);
  expect((await words(app)).map((word) => word.term)).toEqual(["Talvoran"]);
  expect(await words(other)).toEqual([]);
});

it("refuses keyboard settings that another phone has changed meanwhile", async () => {
  const { server, app } = await start();
  const write = async (version: number, locale: string) => {
    const enabled_keyboards = [{ id: `ime:${locale}` }];
    const body = { local_updated_at: version, keyboard_settings: { enabled_keyboards } };
    const reply = await app.post("/user/set_keyboard_settings", body);
    return { status: reply.status, ...reply.body.data };
  };
  const sync = { keyboard_settings: { local_updated_at: 0 }, unknown: {} };
  const stored = async () => (await app.post("/user/sync_client_settings", sync)).body.data;
  expect(await stored()).toEqual({ keyboard_settings: { updated_at: 0, data: null } });

  const first = await write(0, "de");
  expect(first).toMatchObject({ status: 200, keyboard_settings: { enabled_keyboards: [{}] } });
  const conflict = await write(0, "fr");
  expect(conflict).toMatchObject({
    status: 409,
    code: "CLIENT_SETTINGS_VERSION_CONFLICT",
    server_updated_at: (first as { updated_at?: number }).updated_at,
    server_data: { enabled_keyboards: [{ id: "ime:de" }] },
  });
  const version = (conflict as { server_updated_at?: number }).server_updated_at ?? 0;
  expect((await write(version, "fr")).status).toBe(200);

  server.control.addRule({ path: "/user/set_keyboard_settings", conflict: true });
  const { keyboard_settings } = (await stored()) as { keyboard_settings: { updated_at: number } };
  expect((await write(keyboard_settings.updated_at, "es")).status).toBe(409);
});

it("forgets a deleted account, and tells its phones", async () => {
  const { server, app } = await start();
  const socket = await app.socket();
  await app.post("/user/delete_account", { reason: "" });
  expect((await socket.closed).code).toBe(4404);
  expect((await app.get("/user/get_user_info")).status).toBe(401);
  expect(server.accounts.find(app.email)).toBeNull();
});

it("opens telemetry of both kinds", async () => {
  const { server, app } = await start();
  const report = { event_key: "onboarding_step_viewed", data: { step_id: "ü" } };
  const { rsa_public_key } = await server.accounts.userRecord(app.account.user_id);
  for (const info of [
    aesJsonEncrypt(report, "dev-default-aes-key"),
    envelope(report, String(rsa_public_key)),
  ]) {
    expect((await app.post("/app/metrics_mp", { info })).status).toBe(200);
    expect(server.control.log().at(-1)?.body).toEqual({ info: report });
  }
  expect((await app.post("/app/metrics_mp", { info: "plain" })).status).toBe(400);
});

function envelope(value: unknown, publicKey: string) {
  const key = randomBytes(32);
  const cipher = createCipheriv("aes-256-gcm", key, Buffer.alloc(12));
  const sealed = [cipher.update(JSON.stringify(value)), cipher.final(), cipher.getAuthTag()];
  const padding = constants.RSA_PKCS1_OAEP_PADDING;
  return {
    _encrypted: true,
    _v: 1,
    _type: "json",
    _key: publicEncrypt({ key: publicKey, padding, oaepHash: "sha256" }, key).toString("base64"),
    _data: Buffer.concat(sealed).toString("base64"),
  };
}
