import { expect, it } from "vitest";
import { RoughPhone } from "../../../../phone/testing/RoughPhone";

it("ends a recording at the next attempt after the recorder has kept failing", async () => {
  const phone = new RoughPhone();
  const { Recording, microphoneRecorderService } = await phone.run("keyboard", async () => ({
    ...(await import("./Recording")),
    ...(await import("../../audio/microphoneRecorderService")),
  }));
  const { data: files } = await microphoneRecorderService.startRecording();
  if (!files) throw new Error("The recording does not start.");
  const recording = new Recording("audio", files, false);
  phone.trouble = (step) => ({ fails: step === "QVAudioRecorderModule.stopRecording" });
  await expect(recording.end()).rejects.toThrow();
  phone.trouble = () => ({});
  await recording.end();
  expect(phone.isRecording).toBe(false);
});
