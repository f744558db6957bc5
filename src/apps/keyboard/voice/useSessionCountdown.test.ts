// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../phone/testing/renderHook";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { useDictation } from "../../../services/voice/dictation";
import { useSessionCountdown } from "./useSessionCountdown";

const { RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

it("counts down the last minute of a recording, even if the device's clock changes", async () => {
  vi.useFakeTimers({ toFake: ["Date", "performance", "setInterval", "clearInterval"] });
  const hook = renderHook(useSessionCountdown);
  const expectCountdown = (expected: string) => expect.poll(() => hook.current).toBe(expected);
  const recordingDeadlineTime = Date.now() + 60_000;
  useDictation.setState({ isRemote: true, status: RECORDING, recordingDeadlineTime });
  await expectCountdown("");
  useDictation.setState({ shouldShowWarning: true });
  await expectCountdown("01:00");
  vi.setSystemTime(0);
  vi.advanceTimersByTime(18_000);
  await expectCountdown("00:42");
  useDictation.setState({ status: PROCESSING });
  await expectCountdown("");
});
