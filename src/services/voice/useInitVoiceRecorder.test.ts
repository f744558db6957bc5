// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { DEFAULT_USER_USAGE } from "../account/usage/userUsageService";

const loadModules = async () => ({
  ...(await import("./useInitVoiceRecorder")),
  ...(await import("./dictation")),
  ...(await import("./voiceRecorderStore")),
  ...(await import("../account/usage/userUsageState")),
  ...(await import("../../foundation/darwinEventBusService")),
});

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

it("after a dictation, only the app that recorded it refreshes the usage statistics", async () => {
  const phone = new TestPhone();
  const [main, keyboard] = [
    await phone.loadInApp("main", loadModules),
    await phone.loadInApp("keyboard", loadModules),
  ];
  const refreshingApps: string[] = [];
  for (const [appName, app] of Object.entries({ main, keyboard })) {
    vi.spyOn(app.userUsageActions, "refreshUserUsage").mockImplementation(async () => {
      refreshingApps.push(appName);
      return DEFAULT_USER_USAGE;
    });
    renderHook(app.useInitVoiceRecorder);
  }
  main.darwinEventBusService.addListener("onVoiceRecorderStateUpdate", main.syncVoiceRecorderState);
  const waitForStatusInMainApp = (status: VoiceRecorderStatusEnum) =>
    vi.waitFor(() => expect(main.useDictation.getState().status).toBe(status));

  const audioId = keyboard.beginDictation() ?? "";
  for (const event of ["recordingStarted", "textReceived"] as const)
    keyboard.dispatchDictation(event, audioId);
  await waitForStatusInMainApp(SUCCESS);
  keyboard.dispatchDictation("reset", audioId);
  await waitForStatusInMainApp(IDLE);
  expect(refreshingApps).toEqual(["keyboard"]);
});
