import { expect, it, vi } from "vitest";
import { TestPhone } from "../testing/phone";

it("hears a sound that is played while the computer's user is still asked", async () => {
  const { microphone } = new TestPhone();
  const close = vi.fn();
  let allow = () => {};
  const answer = new Promise<void>((resolve) => {
    allow = resolve;
  });
  microphone.computer = {
    async open() {
      await answer;
      return { device: { device_id: "", device_name: "Slow", device_type: "" }, close };
    },
  };
  const heard: number[] = [];
  const opening = microphone.open((samples) => heard.push(...samples), vi.fn());
  await microphone.play(new Int16Array(320).fill(1000));
  expect(heard).toContain(1000);
  allow();
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
  (await opening).close();
});
