import { expect, it } from "vitest";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";

it("keeps trying to stop the native recorder if the first attempts fail", async () => {
  const phone = new FaultyPhone();
  const { Recording, microphoneRecorderService } = await phone.loadInApp("keyboard", async () => ({
    ...(await import("./Recording")),
    ...(await import("../../audio/microphoneRecorderService")),
  }));
  const { data: files } = await microphoneRecorderService.startRecording();
  if (!files) throw new Error("The recording hasn't started.");
  const recording = new Recording("audio", files, false);
  phone.failCallsFor(500, "QVAudioRecorderModule");
  expect(await recording.stop()).toMatchObject({ errorCode: -10004 });
  await expect.poll(() => phone.isRecording).toBe(false);
});
