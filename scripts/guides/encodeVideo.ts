import type { Page } from "playwright-core";
import { createWebM } from "./createWebM";
import type { RecordedFrame } from "./ScreenRecorder";

interface Size {
  width: number;
  height: number;
}

/** Duration of the extra copy of the last frame. */
const LAST_FRAME_DURATION_MS = 40;

/** Encodes the frames as a WebM video, with the browser's video encoder. */
export async function encodeVideo(
  page: Page,
  frames: RecordedFrame[],
  size: Size,
): Promise<Buffer> {
  const last = frames.at(-1);
  if (!last) throw new Error("The recording has no frames.");
  // WebKit ends a video as soon as its last frame begins, so append a short copy of the last frame
  // for WebKit to skip.
  const shortenedLast = { ...last, duration: last.duration - LAST_FRAME_DURATION_MS };
  const encodedFrames = [
    ...frames.slice(0, -1),
    shortenedLast,
    { ...last, duration: LAST_FRAME_DURATION_MS },
  ];
  const pictures = encodedFrames.map(({ picture, duration }) => ({
    picture: picture.toString("base64"),
    duration,
  }));
  const blocks = await page.evaluate(
    async ([pictures, { width, height }]) => {
      const blocks: { data: string; time: number; isKey: boolean }[] = [];
      const encoder = new VideoEncoder({
        output: (chunk) => {
          const bytes = new Uint8Array(chunk.byteLength);
          chunk.copyTo(bytes);
          const data = Array.from(bytes, (byte) => String.fromCharCode(byte)).join("");
          const isKey = chunk.type === "key";
          blocks.push({ data: btoa(data), time: chunk.timestamp / 1000, isKey });
        },
        error: (error) => {
          throw error;
        },
      });
      encoder.configure({
        codec: "vp09.00.30.08",
        width,
        height,
        bitrateMode: "quantizer",
      });
      // A higher quantizer makes the file smaller and the quality worse. TypeScript doesn't know
      // this option yet.
      const quality: object = { vp9: { quantizer: 18 } };
      const canvas = new OffscreenCanvas(width, height);
      const context = canvas.getContext("2d");
      let time = 0;
      for (const { picture, duration } of pictures) {
        const bytes = Uint8Array.from(atob(picture), (letter) => letter.charCodeAt(0));
        const bitmap = await createImageBitmap(new Blob([bytes]));
        context?.drawImage(bitmap, 0, 0, width, height);
        const frame = new VideoFrame(canvas, { timestamp: time * 1000, duration: duration * 1000 });
        encoder.encode(frame, { keyFrame: time === 0, ...quality });
        frame.close();
        time += duration;
      }
      await encoder.flush();
      return blocks;
    },
    [pictures, size] as const,
  );
  const duration = frames.reduce((sum, frame) => sum + frame.duration, 0);
  return createWebM({
    ...size,
    duration,
    blocks: blocks.map((block) => ({ ...block, data: Buffer.from(block.data, "base64") })),
  });
}
