// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { DEFAULT_USER_USAGE } from "../account/usage/userUsageService";

const load = async () => ({
  ...(await import("./useInitVoiceRecorder")),
  ...(await import("./dictation")),
  ...(await import("./voiceRecorderStore")),
  ...(await import("../account/usage/userUsageState")),
  ...(await import("../../foundation/darwinEventBusService")),
});

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

it("asks for the usage figures once after a dictation, in the app that ran it", async () => {
  const phone = new TestPhone();
  const [main, keyboard] = [await phone.run("main", load), await phone.run("keyboard", load)];
  const asks: string[] = [];
  for (const [name, app] of Object.entries({ main, keyboard })) {
    vi.spyOn(app.userUsageActions, "refreshUserUsage").mockImplementation(async () => {
      asks.push(name);
      return DEFAULT_USER_USAGE;
    });
    renderHook(app.useInitVoiceRecorder);
  }
  main.darwinEventBusService.addListener("onVoiceRecorderStateUpdate", main.syncVoiceRecorderState);
  const seenByMain = (status: VoiceRecorderStatusEnum) =>
    vi.waitFor(() => expect(main.useDictation.getState().status).toBe(status));

  const id = keyboard.beginDictation() ?? "";
  for (const step of ["heard", "written"] as const) keyboard.dispatchDictation(step, id);
  await seenByMain(SUCCESS);
  keyboard.dispatchDictation("rested", id);
  await seenByMain(IDLE);
  expect(asks).toEqual(["keyboard"]);
});
