import { getCenter, type Point, startPhone } from "../e2e/PhoneInBrowser";
import { SILENT_MICROPHONE } from "../e2e/playSpeech";
import { goal, rounds, summary } from "./report";

const DICTATIONS = rounds(20);
/** What the phone itself takes to open its microphone. */
const OPENING = 100;
/** How long a finger rests on a button. */
const TOUCH = 60;
/** Long enough to be sent. What is said does not matter here, and making it would keep the phone busy. */
const SPEECH = 1000;

/** From the finger on the button to the first sound that is kept. */
export default async function firstWord(): Promise<void> {
  const phone = await startPhone({ ...SILENT_MICROPHONE, openDelay: OPENING });
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text: "Hi.", times: 0 });
  await phone.write();
  /** When the phone has told the keyboard of it. */
  const tapTime = async () => {
    const log = await phone.page.evaluate(() => window.phone.log());
    return log.findLast(({ name }) => name === "onNativeTouchEnd")?.time ?? Number.NaN;
  };
  const tap = async (button: Point) => {
    await phone.press(button);
    await phone.page.waitForTimeout(TOUCH);
    await phone.lift();
  };

  const button = await phone.key("Tap to speak");
  const times = { first: [] as number[], again: [] as number[] };
  for (let count = 0; count < DICTATIONS; count++) {
    for (const kind of ["first", "again"] as const) {
      await phone.write();
      await phone.page.waitForTimeout(500);
      await tap(button);
      if (kind === "again") {
        await phone.page.waitForTimeout(SPEECH);
        await tap(await getCenter(phone.keyboard.getByTestId("cancel-recording")));
        await tap(button);
      }
      await phone.page.waitForTimeout(SPEECH);
      const start = await tapTime();
      await tap(await phone.key("Tap again to finish"));
      while ((await phone.text()) === "") await phone.page.waitForTimeout(50);
      times[kind].push(firstSound(phone.server.control.log()) - start);
    }
  }
  const figure = (all: number[]) => {
    const { median, p95 } = summary(all);
    return `${median} ms, 95th ${p95}`;
  };
  goal("from the tap to the first sound that is kept", figure(times.first), `${OPENING + 30} ms`);
  goal("the same, right after a cancel", figure(times.again), `${OPENING + 30} ms`);
  await phone.close();
}

/** Of the last dictation, as the app has told the server. */
function firstSound(log: { message?: unknown }[]): number {
  const ends = log.flatMap(({ message }) => {
    const end = (message ?? {}) as Record<string, unknown>;
    return end.type === "end_audio" ? [end] : [];
  });
  // Without a delay, the microphone was open before the session began.
  const [start, opened, heard] = [
    "start_recording_time",
    "record_pressed_to_audio_stream_connected_latency_ms",
    "record_pressed_to_first_audio_sample_latency_ms",
  ].map((field) => Number(ends.at(-1)?.[field] ?? 0));
  return Number(start) - Number(opened) + Number(heard);
}
