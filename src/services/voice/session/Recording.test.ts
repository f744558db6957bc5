import { expect, it } from "vitest";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";

it("ends a recording and closes the microphone although the recorder fails for a while", async () => {
  const phone = new FaultyPhone();
  const { Recording, microphoneRecorderService } = await phone.loadInApp("keyboard", async () => ({
    ...(await import("./Recording")),
    ...(await import("../../audio/microphoneRecorderService")),
  }));
  const { data: files } = await microphoneRecorderService.startRecording();
  if (!files) throw new Error("The recording does not start.");
  const recording = new Recording("audio", files, false);
  phone.failFor(500, "QVAudioRecorderModule");
  expect(await recording.end()).toMatchObject({ errorCode: -10004 });
  await expect.poll(() => phone.isRecording).toBe(false);
});
