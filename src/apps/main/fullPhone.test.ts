// @vitest-environment jsdom

import { expect, it, onTestFinished, vi } from "vitest";
import { filesWith } from "../../../phone/testing/filesWith";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

vi.mock("./shell/navigation/navigationRef", () => ({ navigationRef: { isReady: () => false } }));

const load = async () => ({
  ...(await import("../../foundation/native/FileSystemModule")),
  ...(await import("../../services/history/voiceHistoryService")),
  ...(await import("../../services/history/voiceHistoryState")),
  ...(await import("../../services/voice/keyboardInputContext")),
  ...(await import("../../ui/overlays/GlobalToast")),
  ...(await import("../../ui/overlays/runWithErrorToast")),
  ...(await import("./screens/history/shareAudioFile")),
  ...(await import("./screens/keyboards/keyboardList")),
  ...(await import("./shell/signIn/signIn")),
  ...(await import("./shell/signIn/signInRequest")),
  ...(await import("./shell/startup/startRuntime")),
});
type App = Awaited<ReturnType<typeof load>>;

/** Each as somebody begins it while there is room, and what they do once there is none. */
const ASKED: Record<string, (app: App) => Promise<() => void>> = {
  "a keyboard less": async (app) => () => app.keyboardListActions.remove("voice"),
  "a recording to share": async ({ FileSystemModule: files, ...app }) => {
    const path = `${files.getConstants().documents}/record_audio.ogg`;
    await files.write(path, "sound");
    const row = await app.voiceHistoryService.addHistory({ audio_local_path: path });
    return () => app.runWithErrorToast(app.shareAudioFile(row));
  },
  "another person": async ({ signInRequest, signIn }) => {
    await signInRequest.begin();
    const link = { user_id: "2", email: "b@example.com", access_token: "a", refresh_token: "r" };
    return () => void signIn(link);
  },
};

it.each(Object.keys(ASKED))("a full phone tells that it has no room for %s", async (what) => {
  const { phone } = await signedInPhone();
  const app = await phone.run("main", load);
  app.startRuntime();
  const told: string[] = [];
  app.setToastHost({
    show: () => {},
    close: () => {},
    closeAll: () => {},
    isActive: () => false,
    renderVariant: (variant, message) => {
      told.push(`${variant}: ${message}`);
      return () => null as never;
    },
  });
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  onTestFinished(() => error.mockRestore());
  const ask = await ASKED[what]?.(app);
  phone.settings.change({ diskSize: 0 });
  ask?.();
  await expect.poll(() => told).toEqual([expect.stringContaining("error: Something went wrong")]);
});

it.each<[string, (app: App, id: string) => Promise<unknown>]>([
  ["a dictation", ({ voiceHistoryActions }, id) => voiceHistoryActions.deleteHistoryItem(id)],
  ["all of them", ({ voiceHistoryActions }) => voiceHistoryActions.deleteAllHistory()],
])("a full phone lets people make room by deleting %s", async (_, remove) => {
  const { phone, auth } = await signedInPhone();
  const app = await phone.run("main", load);
  const { voiceHistoryService: history } = app;
  const { id } = await history.addHistory({ user_id: auth.user_id, refined_text: "Hello." });
  await app.storeKeyboardInputContext({ textBeforeCursor: "Hello." });
  phone.settings.change({ diskSize: 0 });
  await remove(app, id);
  expect(await history.repository.getAll()).toEqual([]);
  expect(filesWith(phone.folder, "Hello.")).toEqual([]);
});
