// @vitest-environment jsdom

import { expect, it, onTestFinished, vi } from "vitest";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";

vi.mock("./shell/navigation/navigationRef", () => ({ navigationRef: { isReady: () => false } }));

const loadModules = async () => ({
  ...(await import("../../foundation/native/FileSystemModule")),
  ...(await import("../../services/history/voiceHistoryService")),
  ...(await import("../../services/history/voiceHistoryState")),
  ...(await import("../../services/voice/keyboardInputContext")),
  ...(await import("../../ui/overlays/GlobalToast")),
  ...(await import("../../ui/overlays/runWithErrorToast")),
  ...(await import("./screens/history/shareAudioFile")),
  ...(await import("./screens/keyboards/keyboardList")),
  ...(await import("./shell/signIn/signIn")),
  ...(await import("./shell/signIn/signInAttempt")),
  ...(await import("./shell/startup/startRuntime")),
});
type App = Awaited<ReturnType<typeof loadModules>>;

/**
 * Each entry prepares a user action while there is still free storage, and returns a function that
 * performs the action. The test fills the storage in between.
 */
const USER_ACTIONS: Record<string, (app: App) => Promise<() => void>> = {
  "removing a keyboard": async (app) => () => app.keyboardListActions.remove("voice"),
  "sharing a recording": async ({ FileSystemModule: fileSystem, ...app }) => {
    const path = `${fileSystem.getConstants().documents}/record_audio.ogg`;
    await fileSystem.write(path, "sound");
    const row = await app.voiceHistoryService.addHistory({ audio_local_path: path });
    return () => app.runWithErrorToast(app.shareAudioFile(row));
  },
  "signing in as another user": async ({ signInAttempt, signIn }) => {
    await signInAttempt.start();
    const signInLink = {
      user_id: "2",
      email: "b@example.com",
      access_token: "a",
      refresh_token: "r",
    };
    return () => void signIn(signInLink);
  },
};

it.each(Object.keys(USER_ACTIONS))(
  "%s shows an error toast if the storage is full",
  async (actionName) => {
    const { phone } = await openSignedInPhone();
    const app = await phone.loadInApp("main", loadModules);
    app.startRuntime();
    const toasts: string[] = [];
    app.setToastController({
      show: () => {},
      close: () => {},
      closeAll: () => {},
      isActive: () => false,
      renderVariant: (variant, message) => {
        toasts.push(`${variant}: ${message}`);
        return () => null as never;
      },
    });
    const error = vi.spyOn(console, "error").mockImplementation(() => {});
    onTestFinished(() => error.mockRestore());
    const runAction = await USER_ACTIONS[actionName]?.(app);
    phone.settings.update({ diskSize: 0 });
    runAction?.();
    await expect
      .poll(() => toasts)
      .toEqual([expect.stringContaining("error: Something went wrong")]);
  },
);

it.each<[string, (app: App, id: string) => Promise<unknown>]>([
  ["one dictation", ({ voiceHistoryActions }, id) => voiceHistoryActions.deleteHistoryItem(id)],
  ["all dictations", ({ voiceHistoryActions }) => voiceHistoryActions.deleteAllHistory()],
])("deletes %s even if the storage is full", async (_, deleteDictations) => {
  const { phone, auth } = await openSignedInPhone();
  const app = await phone.loadInApp("main", loadModules);
  const { voiceHistoryService: history } = app;
  const { id } = await history.addHistory({ user_id: auth.user_id, refined_text: "Hello." });
  await app.storeKeyboardInputContext({ textBeforeCursor: "Hello." });
  phone.settings.update({ diskSize: 0 });
  await deleteDictations(app, id);
  expect(await history.repository.getAll()).toEqual([]);
  expect(findFilesContaining(phone.folder, "Hello.")).toEqual([]);
});
