import { expect, it, vi } from "vitest";
import { TestPhone } from "../testing/TestPhone";

it("records a sample sentence even while the browser is still asking for microphone permission", async () => {
  const { microphone } = new TestPhone();
  const close = vi.fn();
  let grantAccess = () => {};
  const accessGranted = new Promise<void>((resolve) => {
    grantAccess = resolve;
  });
  microphone.computerSource = {
    async open() {
      await accessGranted;
      return { device: { device_id: "", device_name: "Slow", device_type: "" }, close };
    },
  };
  const receivedSamples: number[] = [];
  const opening = microphone.open((samples) => receivedSamples.push(...samples), vi.fn());
  await microphone.playSimulatedInput(new Int16Array(320).fill(1000));
  expect(receivedSamples).toContain(1000);
  grantAccess();
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
  (await opening).close();
});
